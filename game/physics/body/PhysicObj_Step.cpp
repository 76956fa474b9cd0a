// A body's part in the step of its group (GroupStep.h).
#include "IT_DYNBASE_G.h"
#include "PhysicObj_G.h"

/// An upper bound for the speed of the body's points within Radius of its position. If its shapes aren't centred there,
/// some points can be faster.
static f32 SurfaceSpeedOf(const PhysicObj_G& body) {
    return body.State.Speed.GetNorm() + body.Radius * body.State.RotSpeed.GetNorm();
}

/// Stops a body whose speed isn't finite: the speed would spread to everything that the body touches.
void PhysicObj_G::StopIfLost() {
    if (!std::isfinite(State.Speed.GetNorm2() + State.RotSpeed.GetNorm2())) Stop();
}

void PhysicObj_G::ProbeGround(f32 dt) {
    constexpr f32 Period = 0.1f, Depth = 50;
    if (GroundLineFound && !ProbeGroundAlways) return;
    GroundProbeTimer -= dt;
    if (GroundLineFound && GroundProbeTimer >= 0) return;
    GroundProbeTimer = Period;
    ColLineResult_Z hit;
    if (LookDown(State.Pos, Depth, {GroundProbeMask, 0}, hit)) GroundLineFound = true;
    GroundFlags = hit.Flags;
}

void PhysicObj_G::InitUpdateDT(f32 dt) {
    constexpr f32 LookAhead = 0.05f, MaxMargin = 1;
    NeedsRegroup = true;
    StopIfLost();
    ProbeGround(dt);
    Margin = Min(BaseMargin + LookAhead * SurfaceSpeedOf(*this), MaxMargin);
    ForcedSleep = ExplodeRequest = false;
    BeforeUpdate(dt);
    Rolling = BodyContact = ExploTouchHit = false;
    GroundNode = {};
    ImpactStrength = CreatureImpact = 0;
}

f32 PhysicObj_G::GetTimeStep(bool contacts, f32 dt) {
    constexpr f32 Longest = 0.02f, Shortest = 0.01f, Finest = 0.0025f; // lengths of a sub-step, in seconds
    constexpr f32 Still = 0.01f, Lengthening = 2;
    const f32 longestWay = Max(0.75f * Radius, 0.05f); // how far a body should move in one sub-step, at most
    if (FixedStep) return Longest;
    f32 wanted = Longest;
    if (const f32 pace = State.Speed.GetNorm(); contacts && pace > Still)
        wanted = Clamp(longestWay / pace, FineStep ? Finest : Shortest, Longest);
    return TimeStep = wanted < TimeStep ? wanted : FastSmooth(TimeStep, wanted, Lengthening, dt);
}

void PhysicObj_G::UpdateWorldInertia() {
    Mat3x3 toWorld, toBody;
    State.Rot.GetMatrix(toWorld);
    State.Rot.Conjugate().GetMatrix(toBody);
    InvInertiaW = toWorld * InvInertia * toBody;
    InertiaW = toWorld * Inertia * toBody;
}

void PhysicObj_G::LimitSpeed() {
    StopIfLost();
    if (MaxSpeed <= 0) return;
    State.Speed = Shortened(State.Speed, MaxSpeed);
    State.RotSpeed = Shortened(State.RotSpeed, MaxSpeed);
}

void PhysicObj_G::ComputeIntegratorAccel() {
    if (TrackContactNormal) {
        ContactNormal = VEC3F_NULL;
        for (const Contact_G& contact : GetContacts()) ContactNormal += contact.Normal * contact.Depth;
        if (ContactNormal.GetNorm2() > 1e-6f) ContactNormal.Normalize();
    }
    Forces = {};
    GetForces();
    State.Accel = Forces.Force * InvMass;
    State.RotAccel = InvInertiaW * (Forces.Torque - (State.RotSpeed ^ (InertiaW * State.RotSpeed)));
}

void PhysicObj_G::Integration1a(f32 h) {
    State.Speed += State.Accel * h;
    State.RotSpeed += State.RotAccel * h;
    LimitSpeed();
}

void PhysicObj_G::Integration1b(f32 h) {
    // At lower speeds, the body doesn't move, or doesn't turn.
    constexpr f32 LeastSpeed = 0.01f, LeastSpin = 0.1f;
    StopIfLost();
    if (State.Speed.GetNorm() > LeastSpeed) State.Pos += State.Speed * h;
    if (const f32 spin = State.RotSpeed.GetNorm(); spin > LeastSpin)
        State.Rot = Quat(std::fmod(h * spin, 4 * Pi), State.RotSpeed / spin) * State.Rot;
    State.Rot.Normalize();
}

void PhysicObj_G::ExitIntegrator(f32 dt) {
    // Seconds without contact until HadBodyContact is cleared, and the rate at which FastSmooth changes Activity.
    constexpr f32 ClearAfter = 1, ActivityRate = 1.1f;
    UpdateEngineWorldPos();
    NoContactTimer = BodyContact ? 0 : NoContactTimer + dt;
    if (NoContactTimer > ClearAfter) HadBodyContact = false;
    if (ExplodeOnContact && (BodyContact || ExploTouchHit)) ExplodeRequest = true;
    AfterUpdate(dt);
    PlayDynamicsSound(dt);
    if (IT_DYNBASE_G* item = GetItem()) {
        item->UpdateReplaceObject();
        item->PlayParticles();
    }
    Activity = FastSmooth(Activity, SurfaceSpeedOf(*this), ActivityRate, dt);
    Burn(dt);
    if (CanExplode && ExplodeRequest && !Exploded) Explode();
    WaterEffects();
}
