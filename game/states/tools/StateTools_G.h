/// Includes what most files with states need.
#pragma once

#include "AnimTools_G.h"
#include "Creatures_G.h"
#include "EffectTools_G.h"
#include "HitTests_G.h"
#include "JumpTools_G.h"
#include "MotionTools_G.h"
#include "PlayerMove_G.h"
#include "Sound_G.h"
#include "SpecialMoves_G.h"
#include "StateFuncs_G.h"
#include "Transitions_G.h"
