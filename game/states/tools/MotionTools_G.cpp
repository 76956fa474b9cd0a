#include "MotionTools_G.h"
#include "AnimTools_G.h"
#include "Creatures_G.h"
#include "EffectTools_G.h"
#include "LevelData_G.h"
#include "Message_G.h"
#include "PlayerMove_G.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"

namespace {

constexpr f32 Creeping = 0.33f;  // a hero who is slower than this fraction of his full speed stops
constexpr f32 FastestFall = -10; // units a second

Vec3f Pull(const CreaturesMove_G* c, f32 dt) { return c->down * (dt * c->Agent->GetRunningGravity()); }

/// The cosine of the angle between two directions as seen from above. 1 when one of them has no horizontal part.
f32 LevelCosine(Vec3f a, Vec3f b) { return a.CHNormalize() && b.CHNormalize() ? a * b : 1; }

Vec3f SnapToAxes(const CreaturesMove_G* c, const Vec3f& force) {
    constexpr f32 Lengthwise = 0.707f;
    const Vec3f front = c->GetFront();
    const Vec3f axis = Abs(front * force) > Lengthwise ? front : c->GetRot() * VEC3F_LEFT;
    return axis * (axis * force > 0 ? force.GetNorm() : -force.GetNorm());
}

Vec3f Grip(const CreaturesMove_G* c, const Vec3f& velocity, const Vec3f& wanted, f32 dt) {
    const f32 grip = c->GetGroundGrip();
    if (grip >= 1) return wanted;
    return grip > 0 ? FastSmooth(velocity, wanted, 1 / (1 - grip * grip * grip), dt) : velocity;
}

/// The speed that presses the creature onto the ground when it goes downhill, so that it doesn't hop.
f32 SlopeHold(const CreaturesMove_G* c) {
    if (!PST_TOOLS_IsGroundUnderFeetNow(c)) return 0;
    const Vec3f &normal = c->GroundNormal, &speed = c->VerySmoothEffectiveSpeed;
    return Max(0.0f, normal.x * speed.x + normal.z * speed.z);
}

void SinkOrFloat(const CreaturesMove_G* c, Vec3f& velocity, bool pushed, f32 dt) {
    // If something above has stopped the creature, it really rose more slowly than its state had asked for. Continue
    // with the lower speed.
    velocity.y = Min(c->TotalSpeed.y, c->EffectiveSpeed.y);
    if (pushed) {
        velocity.y = -dt * c->Agent->GetRunningGravity();
    } else if (const f32 depth = PST_TOOLS_GetWaterDepth(c); depth > 0) {
        velocity.y += dt * depth * c->GetPlayerPP(Slot::Buoyancy);
        velocity.y = FastSmooth(velocity.y, 0.0f, c->GetPlayerPP(Slot::WaterDamping), dt);
    } else {
        velocity += Pull(c, dt);
    }
    velocity.y = Max(velocity.y, FastestFall);
}

bool IsHeldByCutscene(const CreaturesMove_G* c) {
    if (!c->AsPlayer() || !RtcScriptAgent_G::IsPlayingRtc) return false;
    if (c->GetCommandType() == CommandType::GotoAbsPos) return false; // he walks where the cutscene has sent him
    const LevelData_G* level = CurrentLevel();
    const RtcScriptAgent_G* cutscene = ScriptMgr().GetRtcScriptAgent();
    const LevelRtc* playing = level && cutscene ? level->GetRtc(cutscene->GetRtcName()) : nullptr;
    return !playing || (playing->kind != LevelRtc::PlayerActive && playing->kind != LevelRtc::PlayerActiveOwnCamera);
}

/// What differs between a walk and a dash.
struct Stride {
    Vec3f force;
    f32 fullSpeed;
    bool snapToAxes, neverCreeps, pushed;
};

void UpdateGroundSpeed(CreaturesMove_G* c, f32 dt, const Stride& stride) {
    Vec3f wanted = stride.force * (stride.fullSpeed * c->GetGroundStickyness());
    if (stride.snapToAxes) wanted = SnapToAxes(c, wanted);
    Vec3f velocity = c->TotalSpeed;
    velocity.y = wanted.y = 0;
    if (stride.neverCreeps && Max(velocity.HGetNorm(), wanted.HGetNorm()) < Creeping * stride.fullSpeed)
        velocity = wanted = VEC3F_NULL;
    c->SetWatchTotalSpeed(velocity);
    velocity = Grip(c, velocity, wanted, dt);

    if (c->IsOnGround())
        velocity.y = -SlopeHold(c);
    else
        SinkOrFloat(c, velocity, stride.pushed, dt);
    c->SetTotalSpeed(IsHeldByCutscene(c) ? VEC3F_NULL : velocity);
}

void DuckUnderCeiling(CreaturesMove_G* c, f32 dt) {
    constexpr f32 Ankles = 0.05f, Headroom = 0.45f, FastestPush = 10;
    constexpr ColMasks Ceilings = {WALLCOLFLAGS.Include & ~ColKind::Walls, 0};
    const Vec3f position = c->GetPos();
    ColLineResult_Z ceiling;
    if (c->CastLine(Segment_Z::Along(position + VEC3F_UP * Ankles, VEC3F_UP, Headroom), ceiling, Ceilings))
        c->SetMyPos(position + VEC3F_DOWN * Min(Headroom - ceiling.Dist, FastestPush * dt));
}

} // namespace

void PST_TOOLS_InitNormalState(CreaturesMove_G* c) {
    c->EnableFlag(MoverFlag::SticksToGround);
    c->LandAnim = Anim::None;
}

void BeginTimedState(CreaturesMove_G* c, s32 anim) {
    PST_TOOLS_InitNormalState(c);
    StartTimedAnim(c, anim);
}

void InitAirborneState(CreaturesMove_G* c) {
    PST_TOOLS_InitNormalState(c);
    c->DisableFlag(MoverFlag::SticksToGround);
}

// ---- Speeds

void PST_TOOLS_UpdateWalkSpeed(CreaturesMove_G* c, f32 dt, f32 speedFactor, bool snapToAxes) {
    UpdateGroundSpeed(c, dt,
                      {.force = c->RunForce,
                       .fullSpeed = speedFactor * c->GetRunSpeed(),
                       .snapToAxes = snapToAxes,
                       .neverCreeps = c->AsPlayer() != nullptr,
                       .pushed = c->HasEvent(CreatureEvent::NoDecor)});
}

void PST_TOOLS_UpdateDashSpeed(PlayerMove_G* c, f32 dt, bool snapToAxes) {
    const f32 length = c->DashForce.GetNorm();
    UpdateGroundSpeed(c, dt,
                      {.force = length < StickTouched ? c->GetFront() : c->DashForce / length,
                       .fullSpeed = c->GetDashSpeed(),
                       .snapToAxes = snapToAxes,
                       .neverCreeps = true,
                       .pushed = false});
}

void PST_TOOLS_UpdateJumpSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed, bool reverseFacing) {
    Vec3f velocity = hSpeed == VEC3F_NULL ? c->RunForce * c->GetRunSpeed() : hSpeed;
    velocity.y = Min(c->TotalSpeed.y, c->EffectiveSpeed.y);
    velocity += Pull(c, dt);
    velocity.y = Max(velocity.y, FastestFall);
    StopCreeping(c, velocity);
    c->SetTotalSpeed(velocity);
    c->SetWatchTotalSpeed(reverseFacing ? -c->TotalSpeed : c->TotalSpeed);
    if (velocity.y > 0) DuckUnderCeiling(c, dt);
}

void PST_TOOLS_ForceHSpeed(CreaturesMove_G* c, f32 dt, const Vec3f& hSpeed, bool reverseFacing) {
    Vec3f velocity = Vec3f(hSpeed.x, c->TotalSpeed.y, hSpeed.z) + Pull(c, dt);
    velocity.y = Max(velocity.y, FastestFall);
    c->SetTotalSpeed(velocity);
    c->SetWatchTotalSpeed(reverseFacing ? -velocity : velocity);
    c->SetRunForce(VEC3F_NULL);
}

void PST_TOOLS_ResetHSpeed(CreaturesMove_G* c, f32 dt) {
    c->SetTotalSpeed({0, c->TotalSpeed.y, 0});
    c->SetWatchTotalSpeed(c->TotalSpeed);
    c->SetRunForce(VEC3F_NULL);
    PST_TOOLS_UpdateWalkSpeed(c, dt);
}

void PST_TOOLS_ResetSpeed(CreaturesMove_G* c) {
    c->SetTotalSpeed(VEC3F_NULL);
    c->SetRunForce(VEC3F_NULL);
}

void PressOntoGround(CreaturesMove_G* c) {
    constexpr f32 Speed = 3;
    c->SetTotalSpeed(VEC3F_DOWN * Speed);
}

void StandStill(CreaturesMove_G* c, f32 dt) {
    PST_TOOLS_ResetHSpeed(c, dt);
    PST_TOOLS_ManageEffects(c, dt);
}

void Brake(CreaturesMove_G* c, f32 dt) {
    const f32 left = 1 - RatioOrZero(c->TimeInState, c->StateDuration);
    PST_TOOLS_ForceHSpeed(c, dt, c->StateDir * (left * left));
    PST_TOOLS_ManageEffects(c, dt, Gait::Running);
}

void TurnRound(CreaturesMove_G* c) {
    c->StateDir = Facing(c);
    c->SetMyPositionToFaceNow(c->Position - c->StateDir);
}

void StopCreeping(CreaturesMove_G* c, Vec3f& velocity) {
    if (c->AsPlayer() && velocity.HGetNorm() < Creeping * c->GetRunSpeed()) velocity.x = velocity.z = 0;
}

Vec3f Facing(const CreaturesMove_G* c) {
    Vec3f front;
    c->GetPersoHDir(front);
    return front;
}

f32 Pace(const CreaturesMove_G* c) { return c->WatchTotalSpeed.HGetNorm(); }

bool WantsToGo(const CreaturesMove_G* c) {
    constexpr f32 Firmly = 0.3f;
    return c->RunForce.GetNorm() > Firmly;
}

bool PointsBack(const CreaturesMove_G* c, const Vec3f& direction) {
    constexpr f32 Behind = -0.2f; // the cosine of the angle beyond which a direction points back
    return LevelCosine(direction, Facing(c)) < Behind;
}

bool RunsIntoWall(PlayerMove_G* c, f32 cosine) {
    constexpr f32 LeastSpeed = 0.2f; // the hit counts only above this speed, as a fraction of the dash speed
    const Vec3f &now = c->EffectiveSpeed, &before = c->PreviousEffectiveSpeed;
    // Take the faster of the last two movements, because the wall cuts the last one short.
    const Vec3f& coming = now.HGetNorm() > before.HGetNorm() ? now : before;
    return c->WallHitThisFrame && coming.HGetNorm() > LeastSpeed * c->GetDashSpeed() &&
           LevelCosine(coming, c->LastWallNormal) < -cosine;
}

// ---- Ground and water

bool PST_TOOLS_IsGroundUnderFeetNow(const CreaturesMove_G* c) {
    return c->GroundDist <= c->GetPlayerPP(Slot::GroundReach) && c->IsOnGround();
}

bool PST_TOOLS_IsGroundUnderFeet(const CreaturesMove_G* c) { return c->GroundUnderFeet; }

bool PST_TOOLS_IsFalling(const CreaturesMove_G* c, bool checkSpeed) {
    if (PST_TOOLS_IsGroundUnderFeetNow(c)) return false;
    return !checkSpeed || c->TotalSpeed.y <= -c->GetPlayerPP(Slot::FallingSpeed);
}

f32 PST_TOOLS_GetWaterDepth(const CreaturesMove_G* c) {
    if (GroundMaterialOf(c->GroundFlags) != GroundMaterial::Water) return 0;
    return Max(c->GetDepthValue() - c->GetPlayerPP(Slot::BuoyancyDepth), 0.0f);
}

f32 PST_TOOLS_GetRealWaterDepth(const CreaturesMove_G* c) {
    return GroundMaterialOf(c->GroundFlags) == GroundMaterial::Water ? c->GetDepthValue() : 0;
}

// ---- What the creature touches

bool PST_TOOLS_GetCreatureCollisionRay(CreaturesMove_G* c, const Segment_Z& segment, ColLineResult_Z& result) {
    return c->CastLine(segment, result, WALLCOLFLAGS.With(PrimitiveFlag::Liquid));
}

bool PST_TOOLS_DoesGrab(const CreaturesMove_G* c) { return c->HasFlag(MoverFlag::Clinging); }

bool PST_TOOLS_ManagePlatForm(PlayerMove_G* c) {
    Agent_Z* platform = AgentOf(c->GetLink().node.Get());
    if (!platform || !platform->IsKind(AgentKind::TimedPlatform)) return false;
    c->Agent->Send(msg_contact_in, platform);
    return true;
}

bool PST_TOOLS_IsCloseEnemyNb(const CreaturesMove_G* c, s32 n) { return c->CloseEnemyNb <= n; }
