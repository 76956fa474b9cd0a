/// What the states of carrying share.
#pragma once

#include "IT_Carrying.h"
#include "StateTools_G.h"

/// Starts a state of carrying: stops the creature and starts the animation for its load. `StateDuration` is the length
/// of that animation. False when the hands are empty.
bool BeginCarryMove(CreaturesMove_G* c, CarryMove move);
/// The radius of the sphere around the load.
f32 GetLoadRadius(const CreaturesMove_G* c);

// ---- Changes of state, like those of Transitions_G.h
/// Drops the load and asks for that state.
bool DropFor(CreaturesMove_G* c, State next);
/// When the load is gone, or the level has hidden it.
bool CheckLoadLost(CreaturesMove_G* c);
bool CheckPutDown(CreaturesMove_G* c, PCommand_Z& command);
/// A cover takes the hit in the hero's place. He drops any other load.
bool CheckCarrierHit(CreaturesMove_G* c);
bool CheckEnemyCarrierHit(CreaturesMove_G* c);
