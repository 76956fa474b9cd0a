/// Jumps. A state gives a jump's height, length and speed. From these, PST_TOOLS_DynamicJump computes the gravity and
/// the horizontal speed that the jump needs, and stores them in CreatureJump. For most of the hero's jumps, height,
/// length and speed are tuning values on the disc: see Slot::JumpHeight.
#pragma once

#include "Math_Z.h"
#include "Slot_G.h"

class CreaturesMove_G;

/// The fraction of its horizontal speed that an ordinary jump has lost when it lands.
constexpr f32 UsualJumpLoss = 0.1f;

// ---- Taking off
/// Starts a jump that takes length / speed seconds and ends `rise` above its start. On the way it loses the fraction
/// `loss` of its horizontal speed.
void PST_TOOLS_DynamicJump(CreaturesMove_G* c, f32 height, f32 length, f32 speed, f32 loss = UsualJumpLoss,
                           f32 rise = 0);
/// Starts a jump with the creature's tuning values: this slot is the height, and the next two are length and speed.
void StartTunedJump(CreaturesMove_G* c, Slot height);
/// Starts a jump to a point. Also sets `JumpDir` and the horizontal speed.
void PST_TOOLS_DynamicJumpGoto(CreaturesMove_G* c, const Vec3f& target, f32 height, f32 speed);

/// Each frame applies its whole gravity before it moves the creature, so jumps lose some height: the longer the frames,
/// the more. Jumps were tuned with frames of the length TunedFrame. With shorter frames they would be higher, so
/// gravity acts for longer when a jump starts. This function answers how much longer, in seconds. With longer frames,
/// gravity acts for a shorter time, and the answer is below 0.
f32 GetExtraFall();

// ---- One frame in the air
/// Moves a jumping creature for one frame. The run force, which follows the stick, decides direction and distance,
/// unless `useJumpDir` is set. `hover`: the creature sinks only slowly. `reverseFacing`: it flies backwards; no jump
/// uses that today.
void PST_TOOLS_UpdateDynamicJumpSpeed(CreaturesMove_G* c, f32 dt, bool useJumpDir, bool reverseFacing, bool hover);
/// Moves a creature for one frame of a jump. By default, the creature ignores the stick and keeps its direction. With
/// `brake` above 0, pulling the stick back slows the creature. With `steer` above 0, the stick changes its direction:
/// the greater `steer`, the more.
void PST_TOOLS_UpdateDynamicConstraintJumpSpeed(CreaturesMove_G* c, f32 dt, bool setFacing, bool useJumpDir,
                                                f32 brake = 0, f32 steer = 0);
/// Whether the hero bumps his head on the way up.
bool PST_TOOLS_CheckCeil(CreaturesMove_G* c);
/// Predicts where the creature will be in `first`, `first + step`... seconds. The horizontal distance usually comes out
/// too long, because the formula leaves out `JumpDecayTime`, a factor that is usually below 1. Don't correct this: the
/// distance from which the hero can catch a rope or a spot depends on it.
void PST_TOOLS_GetNextJumpPositions(const CreaturesMove_G* c, s32 count, Vec3f* out, f32 first, f32 step);

/// False in the first moments of a state. The ground that the creature touches then is the ground that it jumps from,
/// so it can't land yet.
bool HasTakenOff(const CreaturesMove_G* c);
bool TouchesDown(const CreaturesMove_G* c);
/// Updates `JumpTopHeight`. Landing hurts the hero when he has dropped too far from there.
void WatchJumpTop(CreaturesMove_G* c);
/// Sets `JumpDescending` once the creature comes down.
void WatchDescent(CreaturesMove_G* c);
