/// Jumps are given by where they lead, not by how they take off: from a height, a length and a speed follow their own
/// gravity and a level speed that fades on the way. The numbers stay in the creature (CreatureJump) until the next
/// jump. Those of the hero's jumps are tuning values on the disc: see Slot::JumpHeight.
#pragma once

#include "Math_Z.h"
#include "Slot_G.h"

class CreaturesMove_G;

/// The share of its level speed that an ordinary jump has lost when it lands.
constexpr f32 UsualJumpLoss = 0.1f;

// ---- Taking off
/// It takes length / speed seconds, and ends `rise` above its start.
void PST_TOOLS_DynamicJump(CreaturesMove_G* c, f32 height, f32 length, f32 speed, f32 loss = UsualJumpLoss,
                           f32 rise = 0);
/// As the creature is tuned: by this slot and the two that follow it, length and speed.
void StartTunedJump(CreaturesMove_G* c, Slot height);
/// Also sets `JumpDir` and the level speed.
void PST_TOOLS_DynamicJumpGoto(CreaturesMove_G* c, const Vec3f& target, f32 height, f32 speed);

// ---- One frame in the air
/// The stick steers it and says how far it goes, unless `useJumpDir`. `hover`: it sinks only slowly. `reverseFacing` is
/// for who flies backwards; in such a jump nobody does today.
void PST_TOOLS_UpdateDynamicJumpSpeed(CreaturesMove_G* c, f32 dt, bool useJumpDir, bool reverseFacing, bool hover);
/// It keeps its direction. With any `brake`, pulling back slows it; the stick bends it by `steer` a second.
void PST_TOOLS_UpdateDynamicConstraintJumpSpeed(CreaturesMove_G* c, f32 dt, bool setFacing, bool useJumpDir,
                                                f32 brake = 0, f32 steer = 0);
/// Whether a rising player's head meets something.
bool PST_TOOLS_CheckCeil(CreaturesMove_G* c);
/// Where it will be in `first`, `first + step`... seconds. The level reach is divided by `JumpDecayTime`, which makes
/// it longer than the jump; how far from a rope he may catch it rests on that.
void PST_TOOLS_GetNextJumpPositions(const CreaturesMove_G* c, s32 count, Vec3f* out, f32 first, f32 step);

/// No state lands in its first moments: it is still taking off.
bool HasTakenOff(const CreaturesMove_G* c);
bool TouchesDown(const CreaturesMove_G* c);
/// Keeps `JumpTopHeight`, from which a landing is judged.
void WatchJumpTop(CreaturesMove_G* c);
/// Sets `JumpDescending` once it comes down.
void WatchDescent(CreaturesMove_G* c);
