/// The speeds that states give a creature on the ground and in a fall, and what they ask about the ground.
/// A state calls one of the speed functions in every frame; they end in CreaturesMove_G::SetTotalSpeed.
#pragma once

#include "Collision_Z.h"

class CreaturesMove_G;
class PlayerMove_G;

/// What a head bumps into, and a climber holds on to.
constexpr ColMasks WALLCOLFLAGS = {
    ColKind::Patches | ColKind::Walls | ColKind::Mesh | ColKind::LodBoxes | PrimitiveFlag::Solid, 0};

/// Most states begin with it: the creature follows the ground down slopes and steps.
void PST_TOOLS_InitNormalState(CreaturesMove_G* c);
/// The same for a state that lasts as long as an animation, which it starts: see CheckTimeUp.
void BeginTimedState(CreaturesMove_G* c, s32 anim);
/// And for one that leaves the ground.
void InitAirborneState(CreaturesMove_G* c);

// ---- Speeds
/// As the run force says. `speedFactor` and `snapToAxes` (only forwards, backwards or to a side) are for states that
/// hold a creature back; the game has none today.
void PST_TOOLS_UpdateWalkSpeed(CreaturesMove_G* c, f32 dt, f32 speedFactor = 1, bool snapToAxes = false);
void PST_TOOLS_UpdateDashSpeed(PlayerMove_G* c, f32 dt, bool snapToAxes = false);
/// A fall under the creature's own gravity. Without `hSpeed` the run force steers it; that and `reverseFacing` are for
/// who is pushed over an edge, which doesn't happen today.
void PST_TOOLS_UpdateJumpSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed = VEC3F_NULL,
                               bool reverseFacing = false);
/// Whatever the stick says.
void PST_TOOLS_ForceHSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed, bool reverseFacing = false);
/// It stands still, but may fall.
void PST_TOOLS_ResetHSpeed(CreaturesMove_G* c, f32 dt);
void PST_TOOLS_ResetSpeed(CreaturesMove_G* c);
/// For who has been thrown and lies where he landed.
void PressOntoGround(CreaturesMove_G* c);
/// All that a state does in a frame in which the creature stands still.
void StandStill(CreaturesMove_G* c, f32 dt);
/// From the speed `StateDir` to rest within `StateDuration`, with the dust of a run.
void Brake(CreaturesMove_G* c, f32 dt);
/// At once; `StateDir` is where it looked before.
void TurnRound(CreaturesMove_G* c);
/// A player whose level speed is below a third of his run speed has none.
void StopCreeping(CreaturesMove_G* c, Vec3f& velocity);

/// Where it looks, level unless that is straight up or down.
Vec3f Facing(const CreaturesMove_G* c);
/// Its level speed as of the last frame, by which it walks or runs.
f32 Pace(const CreaturesMove_G* c);
/// Shares of the run speed; between them it goes on as it is.
constexpr f32 StartsWalking = 0.05f, StopsWalking = 0.025f, StartsRunning = 0.71f, StopsRunning = 0.66f;
/// Of the stick, or of the run force that follows it: it is touched at all, and pushed as far as it goes.
constexpr f32 StickTouched = 0.1f, FullStick = 0.95f;
/// Whether it is steered firmly enough to cut a stop or a landing short.
bool WantsToGo(const CreaturesMove_G* c);
/// Whether it would have to turn round to go that way.
bool PointsBack(const CreaturesMove_G* c, const Vec3f& direction);
/// Whether it has just run into a wall at some speed, more squarely than that cosine says.
bool RunsIntoWall(PlayerMove_G* c, f32 cosine);
/// 0 where the data leaves nothing to divide by.
inline f32 RatioOrZero(f32 value, f32 whole) { return whole > 0 ? value / whole : 0; }

// ---- Ground and water
bool PST_TOOLS_IsGroundUnderFeetNow(const CreaturesMove_G* c);
/// Also for a moment after it has left it.
bool PST_TOOLS_IsGroundUnderFeet(const CreaturesMove_G* c);
/// `checkSpeed`: not before it drops fast enough.
bool PST_TOOLS_IsFalling(const CreaturesMove_G* c, bool checkSpeed);
/// Below the depth from which water lifts it.
f32 PST_TOOLS_GetWaterDepth(const CreaturesMove_G* c);
f32 PST_TOOLS_GetRealWaterDepth(const CreaturesMove_G* c);

// ---- What it touches
/// The nearest wall, ground or water on a line.
bool PST_TOOLS_GetCreatureCollisionRay(CreaturesMove_G* c, const Segment_Z& segment, ColLineResult_Z& result);
bool PST_TOOLS_DoesGrab(const CreaturesMove_G* c);
/// Tells a timed platform that he stands on it; false when he stands on none.
bool PST_TOOLS_ManagePlatForm(PlayerMove_G* c);
/// Whether it is among the `n` creatures nearest to the hero.
bool PST_TOOLS_IsCloseEnemyNb(const CreaturesMove_G* c, s32 n);
