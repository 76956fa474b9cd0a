/// The tests that tell whether a special move starts. Transitions_G.h turns many of them into changes of state.
#pragma once

#include "Carry_G.h"
#include "EnemyTests_G.h"
#include "Holds_G.h"
#include "Surfaces_G.h"

class CreaturesMove_G;

/// Pulls a falling creature towards a springboard nearby, or else towards a thing nearby that can be carried.
void PST_TOOLS_CheckMagnet(CreaturesMove_G* c);

/// Whether the hero holds a glider, and is off the ground or in an updraft that can lift him.
bool PST_DoesFly(CreaturesMove_G* c);
