// The forces that move a raft in each sub-step. Those that are computed here are multiplied by the raft's mass, so
// their constants suit a raft of any mass.
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "States_G.h"
#include "V_RaftMove.h"
#include "Vectors_G.h"

void V_RaftMove::GetForces() {
    constexpr f32 KeelDepth = 0.2f, KeelWeight = 10, MaxFieldAcceleration = 150;
    constexpr f32 RopeLength = 0.5f, RopePull = 20, RopeDamping = 5, WhirlLever = 0.05f;
    const PlayerMove_G* pilot = GetDriverMove();
    if (pilot && pilot->CurrentState != ::State::RAFT_FRAPPE && InWater) {
        PilotagePlayerRame();
        PilotagePlayerTourne();
    }
    AddWeight();
    AirFriction(0.01f, 1);

    // Turn the raft upright, as a heavy keel would.
    const Vec3f below = State.Rot * VEC3F_DOWN;
    AddForce(State.Pos + below * KeelDepth, VEC3F_DOWN * (Mass * KeelWeight * (1 - Abs(below.y))));

    Damping();
    AddWaterForces();
    ComputeForceFieldsMax(MaxFieldAcceleration * Mass);
    if (Immobile && !pilot)
        Forces.Force +=
            (Shortened(ImmobilePoint - State.Pos, RopeLength) * RopePull - State.Speed * RopeDamping) * Mass;
    if (Whirlpool)
        for (const Vec3f& side : {VEC3F_FRONT, VEC3F_BACK, VEC3F_RIGHT, VEC3F_LEFT})
            TourbillonPnt(State.Pos + side * WhirlLever, 0.25f);
}

/// Adds the force with which the pilot paddles, and the force away from what has pushed the raft back.
void V_RaftMove::PilotagePlayerRame() {
    constexpr f32 Gain = 10, UpstreamGain = 40, ReboundSpeed = 0.5f, ReboundGain = 25;
    const Vec3f front = Unit(Level(State.Rot * VEC3F_FRONT)), stick = Level(JoyForce), flow = Level(Water.flow);
    const f32 pace = std::lerp(Kind->ForwardSpeed, Kind->ForwardSpeedDash, PaddleEffort);
    const f32 leastUpstream = std::lerp(Kind->MinUpStreamSpeed, Kind->MinUpStreamSpeedDash, PaddleEffort);
    // After the raft has been pushed back, the pilot regains control slowly.
    const f32 recovered = 1 - Max(ReboundTimer, 0.0f) / ReboundDuration, say = recovered * recovered;

    // Paddling against the current still gives a minimum speed.
    const f32 along = (stick * pace + flow) * front, upstream = Max(-(Unit(flow) * front), 0.0f);
    const f32 ahead = std::lerp(along, Max(along, leastUpstream), upstream);

    // The pilot's stroke drives the raft towards the forward speed `ahead`. The more the stroke's direction differs
    // from the stick's, the weaker it is. The stick also pushes the raft a little by itself.
    const Vec3f stroke = (front * ahead - State.Speed) * (stick.GetNorm() * (Gain + UpstreamGain * upstream));
    Vec3f push = (stroke * Max(Unit(stroke) * Unit(stick), 0.0f) + stick) * say;

    push -= ContactNormal * Min(push * ContactNormal, 0.0f);
    push += ReboundNormal * ((1 - say) * ReboundGain * ReboundNormal.GetNorm() *
                             (ReboundNormal * (ReboundNormal * ReboundSpeed - State.Speed)));
    Forces.Force += Level(push) * Mass;
}

/// Turns the raft in the direction of the stick, or makes it spin for a moment after it has been hurt.
void V_RaftMove::PilotagePlayerTourne() {
    constexpr f32 Least = 0.001f, Strength = 5;
    const Vec3f stick = IsBeingHit() ? State.Rot * VEC3F_RIGHT : JoyForce;
    if (Level(stick).GetNorm2() < Least) return;
    const Vec3f goal = Unit(stick), front = Unit(Level(State.Rot * VEC3F_FRONT)), axis = goal ^ front;
    if (axis.GetNorm() < Least) return;

    const f32 sine = goal * front < 0 ? 1 : axis.GetNorm();
    const Vec3f lever = Unit(Level(axis ^ goal)) * Radius;
    const Vec3f force = stick * (Mass * Strength * sine * Kind->RotationSpeed);
    AddForce(State.Pos + lever, force);
    AddForce(State.Pos - lever, -force);
}

/// Adds a part of the whirlpool's force, at one point of the raft. Paddling hard weakens the pull, but not the drag.
void V_RaftMove::TourbillonPnt(const Vec3f& point, f32 share) {
    constexpr f32 Reach = 1.5f, Grip = 20, Drag = 10, Steepness = 10, MachineEffort = 0.75f;
    const PlayerMove_G* pilot = GetDriverMove();
    const Player_G* player = pilot ? AgentCast<Player_G>(pilot->GetAgent().Get()) : nullptr;
    const f32 effort = player && player->IsIAControlled() ? MachineEffort : PaddleEffort;

    const Vec3f inwards = Level(WhirlCentre - point);
    const f32 distance = inwards.GetNorm(), nearness = Clamp(Reach - distance, 0.0f, 1.0f);
    const Vec3f swirl = Shortened(inwards * Steepness, 1) + Unit(inwards ^ VEC3F_UP) * Min(distance, 1.0f);
    AddForce(point, (swirl * (Grip * (1 - std::sqrt(effort))) - State.Speed * Drag) * (Mass * nearness * share));
}
