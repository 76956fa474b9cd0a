// What a frame does only for those who are played.
#include "AnimTools_G.h"
#include "CreaturesMove_G.h"
#include "Flags_G.h"
#include "LevelAgent_G.h"
#include "MotionTools_G.h"
#include "PhysicWorld_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Springboards_G.h"
#include "States_G.h"

/// Before his state runs.
void CreaturesMove_G::Update_Runner(f32 dt, PCommand_Z& command) {
    UpdateFlashing(dt);
    if (GroundMarkOf(GroundFlags) == GroundMark::Wets)
        SurfaceTime = 0;
    else if (SurfaceTime >= 0)
        SurfaceTime += dt;
    RescueIfStuck(dt);
    PST_TOOLS_ManagePlatForm(this);
    CatchSpringboard(this, command);
    if (RopeCatchTimer > 0) RopeCatchTimer -= dt;
    if (PointJumpCatchTimer > 0) PointJumpCatchTimer -= dt;
    ReleaseStaleHolds();
    CatchHolds(command);
    KeepApartOnRope(dt);
}

/// After it.
void CreaturesMove_G::EndPlayerFrame(f32 dt) {
    UpdateWaterEffects();
    if (Player_G* player = GetPlayer())
        for (f32& timer : player->PowerUpTimers) timer -= dt;
}

/// Who falls and gets nowhere is wedged: he flails, and then jumps free.
void CreaturesMove_G::RescueIfStuck(f32 dt) {
    constexpr f32 FlailsAfter = 0.2f, JumpsAfter = 0.5f; // seconds
    constexpr f32 Falling = 0.5f, Somewhere2 = 0.05f;    // in his heights: a second; squared
    const Vec3f here = GetPos();
    const f32 height = Agent->GetPersoHeight();
    const bool falling = speed.y < -Falling * height && !IsInState(SP_ROPE | SP_POLE) && !IsWallClimbing() &&
                         CurrentState != State::FLY && CurrentState != State::FLYLAND;
    if (!falling || (here - FallStartPos).GetNorm2() > Somewhere2 * height * height) {
        FallStartPos = here;
        FallStuckTime = 0;
        StopAnimBlindageIfNeeded();
        return;
    }
    FallStuckTime += dt;
    if (IsOnGround() || IsInState(SP_NOUNSTICK)) return;
    if (FallStuckTime > FlailsAfter) StartAnimBlindageIfNeeded();
    if (FallStuckTime > JumpsAfter) {
        ForceCurrentState(State::DEGAGJUMP);
        FallStartPos = here;
        FallStuckTime = 0;
    }
}

void CreaturesMove_G::StartAnimBlindageIfNeeded() {
    if (!std::exchange(FallGuardAnim, true)) Agent->SetAnim(Anim::Teeter, OverlayLayer);
}

void CreaturesMove_G::StopAnimBlindageIfNeeded() {
    if (std::exchange(FallGuardAnim, false)) Agent->ClearAnim(OverlayLayer, true);
}

/// And not on his way out of it, on a raft, or in somebody's hand.
bool CreaturesMove_G::IsInDeepWater() const {
    constexpr f32 Sinking = -0.05f;
    if (GroundKindOf(GroundFlags) != GroundKind::DeepWater || DepthValue <= 0 || IsInState(SP_NOCONTROL) ||
        ScriptMgr().GetLevelAgent().PlayerInteractionsFreezed())
        return false;
    switch (CurrentState) {
    case State::CAUGHTBYHUMAN:
    case State::RAFT:
    case State::RAFT_FRAPPE: return false;
    case State::RAFTEXITJUMP:
    case State::RAFTEXITDOUBLEJUMP: return TotalSpeed.y < Sinking;
    case State::IMPACTWATER: return JumpDescending;
    default: return true;
    }
}

/// His weight, and the force of a landing, on what he stands on.
void CreaturesMove_G::PressOnPhysics(f32 dt) {
    constexpr f32 Mass = 1.5f, Gravity = 9.81f, Reach = 0.05f, ShortestStep = 0.001f;
    constexpr u32 FieldFlags = FieldFlag::Impact | FieldFlag::OfCreature;
    const f32 braking = dt > ShortestStep ? Max((EffectiveSpeed.y - PreviousEffectiveSpeed.y) / dt, 0.0f) : 0;
    if (PhysicWorld_G* physics = ScriptMgr().GetPhysicWorld())
        physics->AddForceField(Node, GetPos(), VEC3F_DOWN, Mass * (Gravity + braking), 0, Reach, FieldFlags);
}
