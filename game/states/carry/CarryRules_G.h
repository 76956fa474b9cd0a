/// The steps that the states of carrying share.
#pragma once

#include "IT_Carrying.h"
#include "StateTools_G.h"

/// Begins a state that stands still for as long as the load's animation takes; false when the hands are empty.
bool BeginCarryMove(CreaturesMove_G* c, CarryMove move);
/// Of the sphere around what it carries.
f32 GetLoadRadius(const CreaturesMove_G* c);

// ---- Ways out, like those of Transitions_G.h
/// Drops the load, and asks for that state.
bool DropFor(CreaturesMove_G* c, State next);
/// The load is gone, or the level has hidden it.
bool CheckLoadLost(CreaturesMove_G* c);
bool CheckPutDown(CreaturesMove_G* c, PCommand_Z& command);
/// A cover takes the hit in his place; any other load is lost.
bool CheckCarrierHit(CreaturesMove_G* c);
bool CheckEnemyCarrierHit(CreaturesMove_G* c);
