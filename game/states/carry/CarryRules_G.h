/// Functions that the carrying states share.
#pragma once

#include "IT_Carrying.h"
#include "StateTools_G.h"

/// Starts a carrying state: stops the creature and starts the animation for its load. `StateDuration` is the length of
/// that animation. False when the hands are empty.
bool BeginCarryMove(CreaturesMove_G* c, CarryMove move);
/// The radius of the sphere around the load.
f32 GetLoadRadius(const CreaturesMove_G* c);

// ---- Changes of state, like those of Transitions_G.h
/// Drops the load and asks for that state.
bool DropFor(CreaturesMove_G* c, State next);
/// Goes back to WAIT when the load is gone or hidden.
bool CheckLoadLost(CreaturesMove_G* c);
bool CheckPutDown(CreaturesMove_G* c, PCommand_Z& command);
/// Checks whether the hero is hit. If so, he drops his load, unless it is a cover that protects him:
/// - A cover (a thing to hide under) protects him from any hit, but breaks.
/// - A cover that is also a shield doesn't break, but protects him only from attacks.
bool CheckCarrierHit(CreaturesMove_G* c);
bool CheckEnemyCarrierHit(CreaturesMove_G* c);
