/*
 * Lets a player board a raft, steer it and be carried by it. Before a step, the pilot's stick is
 * smoothed into JoyForce. After the step, the raft bounces off walls if its kind does, then gains
 * or loses its pilot, and finally moves him to the seat and chooses his animation. Raft and rider
 * are tied together twice, by Pilot here and by the rider's state, and UpdatePlayerControl and
 * CarryPilot keep the two in agreement.
 */
#include "V_RaftMove.h"
#include "Anim_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include "Smooth_Z.h"
#include "States_G.h"
#include "World_Z.h"
#include <algorithm>

static bool IsRafting(const PlayerMove_G& creature) {
    return creature.CurrentState == State::RAFT || creature.CurrentState == State::RAFT_FRAPPE;
}

static const Player_G* PlayerOf(const PlayerMove_G& creature) { return AgentCast<Player_G>(creature.GetAgent().Get()); }

V_RaftMove* V_RaftMove::Of(Agent_Z* agent) {
    const IT_DYNBASE_G* item = AgentCast<IT_DYNBASE_G>(agent);
    PhysicObj_G* body = item ? item->GetBody() : nullptr;
    // BodyKind is what makes the cast valid, so only a V_RaftMove may carry the kind Raft.
    return body && body->BodyKind == BodyKind_G::Raft ? static_cast<V_RaftMove*>(body) : nullptr;
}

void V_RaftMove::SetUpBody() {
    AssumeMass();
    ContactCoefs = {.grip = 0, .friction = 0};
    FarSleepDistance = NearAwakeDistance = 15;
    BodyKind = BodyKind_G::Raft;
    TrackContactNormal = HeightStabilized = HRDepth = SwimFx = ActSetB = ActKeepAgent = true;
}

void V_RaftMove::Init() {
    PhysicObj_G::Init();
    SetUpBody();
    DYN_SPECIALSPH rider;
    rider.LocalSphere = {{0, 0.16f, 0}, 0.15f};
    SpecialSpheres.Add(rider);
}

void V_RaftMove::Reset() {
    PhysicObj_G::Reset();
    SetUpBody();
    // Overwrites just the RaftRide part of the body, so a field that is added there is reset
    // without a line here.
    static_cast<RaftRide&>(*this) = {};
    for (DYN_SPECIALSPH& rider : SpecialSpheres) rider.Active = false;
}

bool V_RaftMove::IsBeingHit() const {
    constexpr f32 SpinsFor = 1.5f;
    // A negative BurnTimer means that there is no hit; from 0 up to 1.5 the raft counts as being
    // hit.
    return BurnTimer >= 0 && BurnTimer < SpinsFor;
}

// ---- Its pilot

PlayerMove_G* V_RaftMove::GetDriverMove() const { return Pilot.Get(); }

Vec3f V_RaftMove::GetControllingPlayerPos() const {
    // The seat turns and tilts with the raft. For the book it is 0.13 in front of the origin and
    // 0.075 below it.
    return State.Pos + State.Rot * (VEC3F_UP * Kind->PersoHeight + VEC3F_FRONT * Kind->PersoFront);
}

// Null releases the pilot but leaves his state as it is. A ridden raft must not fall asleep,
// because the steps also carry its pilot.
void V_RaftMove::SetControllingPlayer(PlayerMove_G* creature) {
    NeverSleep = creature != nullptr;
    if (!creature) {
        Pilot = {};
        return;
    }
    if (!IsControlledByPlayer()) {
        MountBlend = 0;
        // Remembers how far he is from the seat, so that CarryPilot can slide him there instead of
        // letting him jump. If the raft already has a pilot, the slide isn't started again.
        MountOffset = creature->GetPos() - GetControllingPlayerPos();
    }
    Pilot = Handle_Z<PlayerMove_G>(creature->GetHandle());
    creature->SetExtCurrentState(::State::RAFT);
}

void V_RaftMove::ForceControlledByPlayer(PlayerMove_G* creature) {
    SetControllingPlayer(creature);
    // Skips the slide: the pilot sits in the seat from the next step on.
    MountBlend = 1;
    WakeMe();
}

PlayerMove_G* V_RaftMove::GetPlayerMove() const {
    PlayerMove_G* nearest = nullptr;
    f32 least = std::numeric_limits<f32>::max();
    for (const Player_G* player : Player_G::instances) {
        PlayerMove_G* mover = player->GetPlayerMove();
        // Someone who is already on a raft can't be taken over by this one.
        if (!mover || IsRafting(*mover)) continue;
        if (const f32 distance2 = (mover->GetPos() - GetPos()).GetNorm2(); distance2 <= least)
            nearest = mover, least = distance2;
    }
    return nearest;
}

void V_RaftMove::GetDriverCommand(PCommand_Z& out) const {
    const PlayerMove_G* pilot = GetDriverMove();
    // `out` stays untouched without a pilot, so the caller has to pass a command that is already
    // in a valid state.
    if (!pilot) return;
    out = pilot->LastCommand;
    // A locked player keeps his raft, but his sticks count as released.
    if (const Player_G* player = PlayerOf(*pilot); player && player->RaftFlags[RaftFlag::Locked])
        out.Stick = out.CameraStick = out.WantedMove = VEC3F_NULL;
}

// ---- Before a step

void V_RaftMove::BeforeUpdate(f32 dt) {
    ComputePlayerJoyForce(dt);
    // The rider's sphere only takes part while somebody sits there.
    for (DYN_SPECIALSPH& rider : SpecialSpheres) rider.Active = IsControlledByPlayer();
}

void V_RaftMove::ComputePlayerJoyForce(f32 dt) {
    constexpr f32 Rate = 1.5f;
    const PlayerMove_G* pilot = GetDriverMove();
    if (!pilot) return;
    PCommand_Z pad;
    GetDriverCommand(pad);
    const Player_G* player = PlayerOf(*pilot);
    // The power-up turns the stick round for people only; a player under the computer's control
    // steers as usual.
    const bool inverted = player && player->PowerUpTimers[PowerUp::Inversion] > 0 && !player->IsIAControlled();
    JoyForce = Smooth(JoyForce, inverted ? -pad.WantedMove : pad.WantedMove, Rate, dt);
}

// ---- After a step

void V_RaftMove::AfterUpdate(f32 dt) {
    if (Kind->HasRebound) Rebound(dt);
    UpdatePlayerControl();
    // Read after UpdatePlayerControl, which may have seated or released somebody in this very
    // step.
    PlayerMove_G* pilot = GetDriverMove();
    UseWaterFlow = pilot || !Immobile;
    if (!pilot) return;
    CarryPilot(*pilot, dt);
    // From now on, nothing but other rigid bodies bumps into the raft, until its agent is reset.
    if (Node_Z* own = GetNode().Get()) own->DisableFlag(NodeFlag::Collides);
    SlowDepth = Kind->HasNonPlanarAccuracte;
}

// A negative ReboundTimer means that the raft is ready to bounce. A steep contact then adds a
// speed of 0.25 away from the wall and starts the timer. Until the timer has run out, further
// contacts give no push, so a raft that stays at a wall isn't accelerated in each step.
// ReboundNormal is kept for the same time, because ChooseForcedAnim needs it.
void V_RaftMove::Rebound(f32 dt) {
    constexpr f32 Steep = 0.75f, Kick = 0.25f;
    // The horizontal part of a unit normal exceeds 0.75 when the surface is steeper than about 49
    // degrees, so floors and gentle slopes don't count.
    if (ReboundTimer < 0 && ContactNormal.HGetNorm() > Steep) {
        State.Speed += ContactNormal * Kick;
        ReboundNormal = ContactNormal;
        ReboundTimer = ReboundDuration;
    } else if ((ReboundTimer -= dt) < 0) {
        ReboundNormal = VEC3F_NULL;
    }
}

void V_RaftMove::UpdatePlayerControl() {
    if (const PlayerMove_G* pilot = GetDriverMove()) {
        // With several players, as in a race, nobody leaves his raft.
        if (!IsRafting(*pilot) && ScriptMgr().GetNbPlayer() <= 1) SetControllingPlayer(nullptr);
        // A raft that has just lost its pilot looks for a new one in the next step at the
        // earliest.
        return;
    }
    PlayerMove_G* player = GetPlayerMove();
    PlayerKnown = player != nullptr;
    if (!player) return;
    // MayBoard reads this distance, so it must be set first.
    PlayerDistance = (player->GetPos() - State.Pos).GetNorm();
    if (MayBoard(*player)) SetControllingPlayer(player);
}

// The player must be near, not too high above the raft, alive and with nothing in his hands, and
// no obstacle may stand between him and the raft.
bool V_RaftMove::MayBoard(const PlayerMove_G& player) const {
    constexpr f32 Reach = 0.4f, Highest = 0.15f, LineHeight = 0.05f, GetsAwayFor = 0.5f;
    constexpr ColMasks Obstacles = {ColKind::Patches | ColKind::Mesh | ColKind::LodBoxes | PrimitiveFlag::Solid,
                                    PrimitiveFlag::Liquid};
    const Vec3f place = player.GetPos();
    if (PlayerDistance >= Reach || place.y - State.Pos.y >= Highest || player.GetCarried().IsValid()) return false;

    const ::State doing = player.CurrentState;
    const bool jumpsOff = doing == ::State::RAFTEXITJUMP || doing == ::State::RAFTEXITDOUBLEJUMP;
    if (ScriptMgr().PlayerSave.IsPlayerDead() || doing == ::State::DROWN ||
        (jumpsOff && player.TimeInState <= GetsAwayFor))
        return false;

    Vec3f towards = State.Pos - place;
    const World_Z* level = GetWorld();
    ColLineResult_Z hit;
    // Each of these lets him board: there is no level to test, he stands exactly at the raft's
    // origin, the line meets nothing, or what it meets is the raft itself.
    return !level || !towards.CNormalize() ||
           !level->GetCollisionLines(Segment_Z::Along(place + VEC3F_UP * LineHeight, towards, PlayerDistance), hit,
                                     Obstacles) ||
           hit.Node == GetNode().Get();
}

void V_RaftMove::CarryPilot(PlayerMove_G& pilot, f32 dt) {
    constexpr f32 EffortRate = 5, MountRate = 5; // how much PaddleEffort and MountBlend change in a second
    // At a rate of 5, the effort goes from 0 to 1 in 0.2 seconds of sprinting and falls back
    // equally fast.
    PaddleEffort = Clamp(PaddleEffort + (pilot.RaftSprintTime > 0 ? dt : -dt) * EffortRate, 0.0f, 1.0f);
    if (const Player_G* player = PlayerOf(pilot); player && player->PowerUpTimers[PowerUp::Speed] > 0) PaddleEffort = 1;
    MountBlend = Min(MountBlend + MountRate * dt, 1.0f);

    pilot.RaftForcedAnim = ChooseForcedAnim();
    // The offset shrinks as MountBlend grows: a player who boarded 0.4 from the seat is still 0.2
    // away when it is 0.5, and sits there when it reaches 1.
    pilot.SetMyFuturePosAndRot(GetControllingPlayerPos() + MountOffset * (1 - MountBlend), State.Rot);
    // With several players, UpdatePlayerControl keeps a pilot whose state has changed; here he is
    // put back into the rafting state.
    if (!IsRafting(pilot)) pilot.SetExtCurrentState(::State::RAFT);
    // Without the stick the result is 0, even if the raft is still turning. A turn of 0.8 with the
    // stick at half gives 0.4.
    pilot.RaftSteer = Clamp(State.RotSpeed.y * JoyForce.GetNorm(), -1.0f, 1.0f);
    pilot.CurrentRaft = Handle_Z<V_RaftMove>(GetHandle());
}

// The order is the priority: boarding hides a hit, and a hit hides a bounce.
s32 V_RaftMove::ChooseForcedAnim() const {
    if (MountBlend < 1) return GetRiderAnim(RaftAnim::Atterit);
    if (IsBeingHit()) return GetRiderAnim(RaftAnim::Impact);
    if (ReboundTimer <= 0) return Anim::None;

    struct Push {
        Vec3f towards;
        RaftAnim anim;
    };
    static constexpr Push Pushes[] = {{VEC3F_FRONT, RaftAnim::RepousseBack},
                                      {VEC3F_LEFT, RaftAnim::RepousseLeft},
                                      {VEC3F_RIGHT, RaftAnim::RepousseRight},
                                      {VEC3F_BACK, RaftAnim::RepousseFront}};
    // The share is the dot product of the direction, turned with the raft, and the wall's normal.
    // If the wall is behind, the normal points to the front, the shares are 1, 0, 0 and -1, and
    // RepousseBack wins. Between equal shares, the first in the table is taken.
    const auto share = [&](const Push& push) { return State.Rot * push.towards * ReboundNormal; };
    return GetRiderAnim(std::ranges::max_element(Pushes, {}, share)->anim);
}
