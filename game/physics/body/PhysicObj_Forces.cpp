/*
 * Adds up the forces and torques that act on a body. The methods only change the sums in Forces
 * and, for a burning field, BurnRate. They read State but leave it alone, so the order in which
 * they are called doesn't matter.
 */
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"

/// Above this speed, in units or radians per second, friction doesn't grow any further.
constexpr f32 MaxFrictionSpeed = 10;

void PhysicObj_G::AddForce(const Vec3f& point, const Vec3f& force) {
    Forces.Force += force;
    Forces.Torque += (point - State.Pos) ^ force;
}

void PhysicObj_G::AddForceLimited(const Vec3f& point, const Vec3f& force) {
    Forces.Force += force;
    Forces.Torque += Shortened(point - State.Pos, Radius) ^ force;
}

void PhysicObj_G::Damping() {
    constexpr f32 LostPerSecond = 0.001f; // the fraction of its speed that a body loses in a second
    const f32 factor = LostPerSecond * Mass;
    Forces.Force -= Shortened(State.Speed, MaxFrictionSpeed) * factor;
    Forces.Torque -= Shortened(State.RotSpeed, MaxFrictionSpeed) * factor;
}

void PhysicObj_G::AirFriction(f32 linear, f32 angular) {
    // The capped speed counts twice: at speed 4 the drag has a factor of 4 * 4 = 16, and from
    // speed 10 on it stays at 100.
    LinearAirFriction(linear * Min(State.Speed.GetNorm(), MaxFrictionSpeed), angular);
}

void PhysicObj_G::LinearAirFriction(f32 linear, f32 angular) {
    const f32 area = Radius * Radius * AirFrictionFactor;
    Forces.Force -= Shortened(State.Speed, MaxFrictionSpeed) * (linear * area);
    // The inertia cancels out when this torque becomes an acceleration, so the spin slows at the
    // same rate about each axis.
    Forces.Torque -= InertiaW * Shortened(State.RotSpeed, MaxFrictionSpeed) * (angular * area * InvMass);
}

f32 PhysicObj_G::ComputeForceFieldsMax(f32 maxValue, u32 ignoreMask) {
    if (!World) return 0;
    const std::optional<FieldForce> push = World->GetForceFieldFromList(*this, FieldList);
    if (NoMagnet) ignoreMask |= FieldFlag::Magnet;
    if (!push || (push->flags & ignoreMask)) return 0;
    if (push->flags & FieldFlag::Burns) BurnRate = push->value;
    // With a value of 50 and a `maxValue` of 20, the force is scaled by 0.4, but the answer is
    // still 50.
    AddForceLimited(push->point, push->force * (push->value > maxValue ? maxValue / push->value : 1));
    return push->value;
}
