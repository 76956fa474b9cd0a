/// Functions with which states set a creature's speed on the ground and in a fall, and look at the ground below it. A
/// state usually calls one of the speed functions in every frame. These call CreaturesMove_G::SetTotalSpeed.
#pragma once

#include "Collision_Z.h"

class CreaturesMove_G;
class PlayerMove_G;

/// What a creature can bump its head on, and climb on.
constexpr ColMasks WALLCOLFLAGS = {
    ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::LodBoxes | PrimitiveFlag::Solid, 0};

/// Most states call this first. From then on the creature follows the ground down slopes and steps.
void PST_TOOLS_InitNormalState(CreaturesMove_G* c);
/// Like PST_TOOLS_InitNormalState, for a state that lasts as long as an animation. Starts that animation, too: see
/// CheckTimeUp.
void BeginTimedState(CreaturesMove_G* c, s32 anim);
/// For a state that leaves the ground: the creature doesn't follow the ground.
void InitAirborneState(CreaturesMove_G* c);

// ---- Speeds
/// Moves the creature as its run force says. `speedFactor` and `snapToAxes` (it only moves forwards, backwards or
/// sideways) are for states that hold a creature back. There are none today.
void PST_TOOLS_UpdateWalkSpeed(CreaturesMove_G* c, f32 dt, f32 speedFactor = 1, bool snapToAxes = false);
void PST_TOOLS_UpdateDashSpeed(PlayerMove_G* c, f32 dt, bool snapToAxes = false);
/// Moves a falling creature: gravity pulls it down, and the run force steers it. `hSpeed` is a horizontal speed to use
/// instead of the run force. With `reverseFacing`, the creature faces backwards. No caller uses these two today.
void PST_TOOLS_UpdateJumpSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed = VEC3F_NULL,
                               bool reverseFacing = false);
/// Sets the horizontal speed, whatever the stick says. Gravity still acts.
void PST_TOOLS_ForceHSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed, bool reverseFacing = false);
/// Stops the creature, but lets it fall.
void PST_TOOLS_ResetHSpeed(CreaturesMove_G* c, f32 dt);
void PST_TOOLS_ResetSpeed(CreaturesMove_G* c);
/// Presses a creature onto the ground when it has landed after being thrown.
void PressOntoGround(CreaturesMove_G* c);
/// For a frame in which the creature stands still: stops it, and updates its dust.
void StandStill(CreaturesMove_G* c, f32 dt);
/// Slows the creature from the velocity `StateDir` to a stop within `StateDuration`, with the dust of a run.
void Brake(CreaturesMove_G* c, f32 dt);
/// Turns the creature round at once, and sets `StateDir` to where it faced before.
void TurnRound(CreaturesMove_G* c);
/// Removes the horizontal part of a hero's velocity if it is less than a third of his run speed.
void StopCreeping(CreaturesMove_G* c, Vec3f& velocity);

/// The horizontal direction in which the creature faces. If it faces straight up or down, answers up or down instead.
Vec3f Facing(const CreaturesMove_G* c);
/// A recent horizontal speed of the creature. It decides whether the creature walks or runs.
f32 Pace(const CreaturesMove_G* c);
/// Fractions of the run speed at which a creature starts and stops walking and running. In between, it continues as it
/// is.
constexpr f32 StartsWalking = 0.05f, StopsWalking = 0.025f, StartsRunning = 0.71f, StopsRunning = 0.66f;
/// How far the stick must be pushed, from 0 to 1, to count as touched and as pushed all the way. Also used for the run
/// force, which follows the stick.
constexpr f32 StickTouched = 0.1f, FullStick = 0.95f;
/// Whether the creature is steered firmly enough to cut a stop or a landing short.
bool WantsToGo(const CreaturesMove_G* c);
/// Whether the creature would have to turn round to go that way.
bool PointsBack(const CreaturesMove_G* c, const Vec3f& direction);
/// Whether the hero has just run into a wall at some speed. `cosine` says how squarely: 1 is head-on.
bool RunsIntoWall(PlayerMove_G* c, f32 cosine);
/// `value` / `whole`, or 0 when `whole` isn't positive: tuning values may be 0.
inline f32 RatioOrZero(f32 value, f32 whole) { return whole > 0 ? value / whole : 0; }

// ---- Ground and water
bool PST_TOOLS_IsGroundUnderFeetNow(const CreaturesMove_G* c);
/// Whether the creature counts as standing: see `GroundUnderFeet`.
bool PST_TOOLS_IsGroundUnderFeet(const CreaturesMove_G* c);
/// Whether there is no ground under the creature's feet. `checkSpeed`: it must also drop fast enough.
bool PST_TOOLS_IsFalling(const CreaturesMove_G* c, bool checkSpeed);
/// How far the creature has sunk below the depth at which water begins to lift it; 0 above that depth.
f32 PST_TOOLS_GetWaterDepth(const CreaturesMove_G* c);
/// How far the creature is below the surface.
f32 PST_TOOLS_GetRealWaterDepth(const CreaturesMove_G* c);

// ---- What the creature touches
/// Finds the nearest wall, ground or water on a line.
bool PST_TOOLS_GetCreatureCollisionRay(CreaturesMove_G* c, const Segment_Z& segment, ColLineResult_Z& result);
bool PST_TOOLS_DoesGrab(const CreaturesMove_G* c);
/// Tells a timed platform that the hero is on it. False when he isn't on one.
bool PST_TOOLS_ManagePlatForm(PlayerMove_G* c);
/// Whether the creature is among the `n` nearest to the hero. Those that the camera doesn't see count as farther away.
bool PST_TOOLS_IsCloseEnemyNb(const CreaturesMove_G* c, s32 n);
