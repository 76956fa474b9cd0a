/// The tests by which the special moves begin; the everyday states ask them through Transitions_G.h.
#pragma once

#include "Carry_G.h"
#include "EnemyTests_G.h"
#include "Holds_G.h"
#include "Surfaces_G.h"

class CreaturesMove_G;

/// Draws a falling creature towards the nearest springboard, or else the nearest thing to carry.
void PST_TOOLS_CheckMagnet(CreaturesMove_G* c, f32 dt);

/// A player holds a glider, and falls or is lifted.
bool PST_DoesFly(CreaturesMove_G* c);
