/// The steps that jumps are made of, on any ground. A `landing` is the animation that a jump ends with.
#pragma once

#include "Name_Z.h"

class CreaturesMove_G;
class PlayerMove_G;
struct PCommand_Z;

constexpr Name_Z DoubleJumpSparks("FX_DoubleJump");

void BeginDrop(CreaturesMove_G* c);
/// Never twice at the same pitch: he jumps a thousand times.
void SoundJump(CreaturesMove_G* c, s32 sound, f32 lowestPitch = 0.9f, f32 pitchRange = 0.2f);
/// With a puff for a player who has bought himself one.
void SoundTakeOff(CreaturesMove_G* c);
/// He flails once the landing is going to hurt. `StateCount` is that overlay.
void WatchDrop(CreaturesMove_G* c);
/// For the last call of a jump; false.
bool EndJump(CreaturesMove_G* c);
/// Only on the way down.
void ReachForEdges(PlayerMove_G* c, s32 landing);
bool HasRoomForDoubleJump(const CreaturesMove_G* c, f32 heightAboveGround);
/// The sparks of a second jump, which stay where he took off.
void SparkAtSpine(CreaturesMove_G* c);

bool CheckGrab(CreaturesMove_G* c);
/// The one hit that counts even at a ledge, on a springboard and in an escape.
bool CheckCaughtInChase(CreaturesMove_G* c);
bool CheckBall(CreaturesMove_G* c, PCommand_Z& command);
bool CheckPole(PlayerMove_G* c, PCommand_Z& command);

/// As a rule the step that meets the ground starts the landing, a frame before the state knows. True when it hasn't.
bool AwaitLanding(CreaturesMove_G* c, s32 landing);
bool CheckWhereItLands(CreaturesMove_G* c);
void SoundLanding(CreaturesMove_G* c);
bool IsLandingOver(const CreaturesMove_G* c, s32 landing);
