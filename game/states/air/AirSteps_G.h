/// Functions that the jumping states share, including those on ice. `landing` is the animation that ends a jump.
#pragma once

#include "Name_Z.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

constexpr Name_Z DoubleJumpSparks("FX_DoubleJump");

void BeginDrop(CreaturesMove_G* c);
/// Plays a sound at a random pitch, because players hear it so often.
void SoundJump(CreaturesMove_G* c, s32 sound, f32 lowestPitch = 0.9f, f32 pitchRange = 0.2f);
/// Plays the sound of a jump. While the cheat Fart is on, a jump of the hero also plays Sound::Puff.
void SoundTakeOff(CreaturesMove_G* c);
/// Makes the hero flail once he has dropped so far that his landing will hurt. The state must have called BeginDrop.
void WatchDrop(CreaturesMove_G* c);
/// Cleans up in the last call of a jump's state. Always returns false, so that the state can return it.
bool EndJump(CreaturesMove_G* c);
/// Lets the hero catch ledges, but only on the way down.
void ReachForEdges(PlayerMove_G* c, s32 landing);
bool HasRoomForDoubleJump(const CreaturesMove_G* c, f32 heightAboveGround);
/// Plays the sparks of a double jump. They stay where the hero took off.
void SparkAtSpine(CreaturesMove_G* c);

bool CheckGrab(CreaturesMove_G* c);
/// Checks whether the hero is caught in a chase. The states at a ledge, on a springboard and in an escape jump call
/// this in place of CheckHits: most other hits don't stop him there.
bool CheckCaughtInChase(CreaturesMove_G* c);
bool CheckBall(CreaturesMove_G* c, PCommand_Z& command);
bool CheckPole(PlayerMove_G* c, PCommand_Z& command);

/// Asks the mover to start the landing animation as soon as the creature touches the ground, a frame before the state
/// notices. If the creature is on the ground and the mover hasn't done so, starts the animation here and answers true.
bool AwaitLanding(CreaturesMove_G* c, s32 landing);
bool CheckWhereItLands(CreaturesMove_G* c);
void SoundLanding(CreaturesMove_G* c);
bool IsLandingOver(const CreaturesMove_G* c, s32 landing);
