/// The tests by which the special moves begin; the everyday states ask them through Transitions_G.h.
#pragma once

#include "Carry_G.h"
#include "Holds_G.h"
#include "Surfaces_G.h"

class CreaturesMove_G;
struct PCommand_Z;

/// Draws a falling creature towards the nearest springboard, or else the nearest thing to carry.
void PST_TOOLS_CheckMagnet(CreaturesMove_G* c, f32 dt);

// To build: gliders.
inline bool PST_DoesFly(CreaturesMove_G* c) { return false; }

// To build: what enemies notice, and their attacks.
inline bool PST_TOOLS_DoesNotice(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesLostObjective(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesNearAttack(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackBounce(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackThrow(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackCharge(CreaturesMove_G* c) { return false; }
inline bool PST_TOOLS_DoesAttackThief(CreaturesMove_G* c) { return false; }
