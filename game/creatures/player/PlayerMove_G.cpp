// A player's lifecycle, and what a frame does only for him.
#include "PlayerMove_G.h"
#include "ActiveMissions_G.h"
#include "AnimTools_G.h"
#include "DebugSwitches_G.h"
#include "Flags_G.h"
#include "LevelAgent_G.h"
#include "MissionManager_G.h"
#include "MotionTools_G.h"
#include "PhysicWorld_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Springboards_G.h"
#include "StateTable_G.h"
#include "V_RaftMove.h"

// ---- Lifecycle

void PlayerMove_G::Reset() {
    StopSpeeded();
    StopFlashing();
    HideSignsOn({});
    StartAnew<PlayerHolds, PlayerRides, PlayerLink, PlayerCarry, PlayerFate, PlayerPlace, PlayerLook, PlayerSpeech>(
        *this);
    MoveToRequested = Repulsed = false;
    RepulseSpeed = VEC3F_NULL;
    Stealth = {};
    FriendsMove_G::Reset();
    if (Agent) Agent->RemoveLinkedObject(RaftSpoon); // usually done when he leaves the raft, but a reset skips that
}

void PlayerMove_G::ActionOnActivate() {
    StopSpeeded();
    StopFlashing();
}

Player_G* PlayerMove_G::GetPlayer() const { return AgentCast<Player_G>(GetAgent().Get()); }

s32 PlayerMove_G::GetPlayerId() const {
    const Player_G* player = GetPlayer();
    return player ? player->GetPlayerId() : -1;
}

f32 PlayerMove_G::GetDepthAdd() const { return GetPlayerPP(Slot::WaterDamping); }

f32 PlayerMove_G::GetRunSpeed() {
    const Player_G* boosted = Speeded ? GetPlayer() : nullptr;
    return FriendsMove_G::GetRunSpeed() * (boosted ? boosted->RunSpeedFactor : 1);
}

f32 PlayerMove_G::GetDashSpeed() {
    const bool chased = IsMissionActive(MISSION_TYPE::CHASE);
    return GetRunSpeed() * GetPlayerPP(chased ? Slot::ChaseDashFactor : Slot::DashFactor);
}

/// In the air, he follows the stick twice as fast.
CreaturesMove_G::Response PlayerMove_G::GetResponse() const {
    constexpr f32 InTheAir = 0.01f;
    return {.haste = HeightAboveGround > InTheAir ? 2.0f : 1.0f, .acceleration = GetPlayerPP(Slot::Acceleration)};
}

// ---- States

void PlayerMove_G::RunState(State state, f32 dt, PCommand_Z& command) {
    if (HeroFunc* function = GetStateInfos(state).heroFunction)
        function(this, dt, command);
    else
        FriendsMove_G::RunState(state, dt, command);
}

void PlayerMove_G::ForceCurrentState(State state) {
    FriendsMove_G::ForceCurrentState(state);
    HideSignsOn({});
    static_cast<PlayerHolds&>(*this) = {};
}

void PlayerMove_G::StartMissionInteractiveState() {
    const Player_G* player = UpdateFastPtrs() ? GetPlayer() : nullptr;
    if (!player) return;
    if (player->IsIAControlled()) return SetCurrentState(State::INIT); // keep the orders that steer him

    ResetCommandStack();
    // Cutscenes can call this function twice in a frame. If the first call has sent the hero to CHECKPOINT, the second
    // one leaves him there.
    if (!GetCarried().IsValid() && !IsOnBall() && !IsInState(SP_ROPE)) {
        if (CurrentState == State::DEATHEND) {
            Request(State::CHECKPOINT);
        } else if (CurrentState == State::WAITRTC ||
                   (CurrentState != State::CHECKPOINT && !IsMissionActive(MISSION_TYPE::CHASE))) {
            // When a cutscene ends during a chase, he keeps his state and runs on. But if the cutscene has held him
            // still (WAITRTC), he always needs a new state.
            Request(State::INIT);
        }
    }
    Node->UnHide(false);
}

void PlayerMove_G::PutAt(const Vec3f& position, const Quat& rotation) {
    if (V_RaftMove* raft = V_RAFT::RiddenBy(*this)) raft->SetControllingPlayer(nullptr);
    const bool isOnHisFeet = IsInState(SP_GROUNDMOVE) || CurrentState == State::INIT || GetCarried().IsValid();
    if (!isOnHisFeet && !IsInState(SP_NOCONTROL | SP_NOGROUNDNEEDED)) {
        ForceCurrentState(State::WAIT);
        GroundFlags = 0; // otherwise he would go on sliding
    }
    SetMyFuturePosAndRot(position, rotation);
    PST_TOOLS_ResetSpeed(this);
    SetWatchTotalSpeed(rotation * VEC3F_FRONT); // otherwise he would turn back to where he was running
}

void PlayerMove_G::SetMyFuturePosAndRotToCheckPoint() {
    Player_G* player = GetPlayer();
    if (!player) return;
    SetMyFuturePosAndRot(player->CheckPointPos, player->CheckPointRot);
    SetRunForce(VEC3F_NULL);
    SetWatchTotalSpeed(player->CheckPointRot * VEC3F_FRONT);
    Missions().PlayerToCheckPoint(*player);
}

// ---- A frame

void PlayerMove_G::Update(f32 dt) {
    Player_G* player = GetPlayer();
    if (!player || !UpdateFastPtrs()) return;

    // Find out what hurts him before his state runs.
    UpdateFxVolume();
    if (!LevelAgent().PlayerInteractionsFreezed()) {
        CheckHazards();
        if (!IsSpared() && !player->HasFennimar()) CheckImpactVolumes();
    }
    FriendsMove_G::Update(dt);

    if (!player->HasFennimar()) GetCollectNear(*player);
    Stealth.Update(*this, dt);
    UpdateRepulsion(*player, dt);
    if (gDebug.ActiveTeleport) UpdateDebugTeleport(*player, dt);
    NoteFirmPlace();
}

bool PlayerMove_G::BeginFrame(f32 dt, PCommand_Z& command) {
    UpdateDialog(dt);
    UpdateFire(dt);
    // This may open the pause menu.
    ReadPad(dt, command);
    if (ScriptMgr().IsPaused()) return false;

    UpdateFlashing(dt);
    if (GroundMarkOf(GroundFlags) == GroundMark::Wets)
        SurfaceTime = 0;
    else if (SurfaceTime >= 0)
        SurfaceTime += dt;
    RescueFromNothing();
    RescueIfStuck(dt);
    PST_TOOLS_ManagePlatForm(this);
    CatchSpringboard(this, command);
    if (RopeCatchTimer > 0) RopeCatchTimer -= dt;
    if (JustLeftTimer > 0) JustLeftTimer = command.Buttons[Button::Context].JustPressed ? 0 : JustLeftTimer - dt;
    ReleaseStaleHolds();
    FallIfHoldVanished();
    CatchHolds(command);
    KeepApartOnRope(dt);
    return true;
}

void PlayerMove_G::Act(f32 dt, PCommand_Z& command) {
    DoCommand(dt, command);
    if (IsInDeepWater()) ForceCurrentState(State::IMPACTWATER);
}

void PlayerMove_G::EndFrame(f32 dt) {
    UpdateWaterEffects();
    if (Player_G* player = GetPlayer())
        for (f32& timer : player->PowerUpTimers) timer -= dt;
}

void PlayerMove_G::EndStep(f32 turned, f32 dt) {
    Lean(turned, dt);
    OrientPelvisFromGround(dt);
    OrientHead(dt);
    PressOnPhysics(dt);
    SetDrawn(!gDebug.PlayerInvisible);
}

/// Frees a hero who falls but stays where he is: first he flails, then he jumps free.
void PlayerMove_G::RescueIfStuck(f32 dt) {
    constexpr f32 FlailsAfter = 0.2f, JumpsAfter = 0.5f; // seconds
    // Both limits are relative to his height. He is falling when he sinks faster than Falling, per second. He is stuck
    // while he stays near the place where the fall began: Somewhere2 is the square of the distance that still counts as
    // near.
    constexpr f32 Falling = 0.5f, Somewhere2 = 0.05f;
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

void PlayerMove_G::StartAnimBlindageIfNeeded() {
    if (!std::exchange(FallGuardAnim, true)) Agent->SetAnim(Anim::Teeter, OverlayLayer);
}

void PlayerMove_G::StopAnimBlindageIfNeeded() {
    if (std::exchange(FallGuardAnim, false)) Agent->ClearAnim(OverlayLayer, true);
}

/// Whether he must leap out of deep water. Not while he is already doing so, is on a raft, or in somebody's hand.
bool PlayerMove_G::IsInDeepWater() const {
    constexpr f32 Sinking = -0.05f;
    if (GroundKindOf(GroundFlags) != GroundKind::DeepWater || DepthValue <= 0 || IsInState(SP_NOCONTROL) ||
        LevelAgent().PlayerInteractionsFreezed())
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

/// Presses down what he stands on, with his weight and the force of a landing.
void PlayerMove_G::PressOnPhysics(f32 dt) {
    constexpr f32 Mass = 1.5f, Gravity = 9.81f, Reach = 0.05f, ShortestStep = 0.001f;
    constexpr u32 FieldFlags = FieldFlag::Impact | FieldFlag::OfCreature;
    const f32 braking = dt > ShortestStep ? Max((EffectiveSpeed.y - PreviousEffectiveSpeed.y) / dt, 0.0f) : 0;
    if (PhysicWorld_G* physics = PhysicWorld())
        physics->AddForceField(Node, GetPos(), VEC3F_DOWN, Mass * (Gravity + braking), 0, Reach, FieldFlags);
}
