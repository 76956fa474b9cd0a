// How a body finds water, floats and drifts.
#include "GameParticleMgr_G.h"
#include "PhysicObj_G.h"
#include "PhysicWorld_G.h"
#include "Surface_Z.h"
#include "Trigo_Z.h"

void PhysicObj_G::SetDepthOrigin(f32 height) {
    if (Asleep && ReachesWater() && height < DepthOrigin) { // its water sinks
        SleepTimer = 0;
        WakeMe();
    }
    DepthOrigin = height;
    DepthFound = true;
}

void PhysicObj_G::SetNoDepthFound() {
    if (TestStreamGroundUnderFeed()) DepthFound = true;
    DepthOrigin = Dry;
}

/// Finds the water above or below `point`. Only water made of patches counts. It flows as fast as its texture moves.
WaterSurface PhysicObj_G::FindWater(const Vec3f& point) const {
    constexpr f32 Above = 5, Length = 50;
    constexpr u64 Flows = PrimitiveFlag::Liquid | PrimitiveFlag::NoObstacle;
    ColLineResult_Z hit;
    if (!LookDown(point + VEC3F_UP * Above, Length, {ColKind::Patches | PrimitiveFlag::Liquid, 0}, hit)) return {};
    WaterSurface found = {Vec3f(hit.Point), Vec3f(hit.Normal)};
    Surface_Z* surface = hit.Flags & Flows ? Surface_Z::Of(hit.Node) : nullptr;
    if (Vec3f drift; surface && surface->GetMapAnimVector(u32(hit.Index), drift))
        found.flow = hit.Node->GetWorldRotation() * drift;
    return found;
}

/// The height of the waves: small ones on top of longer ones. Both move diagonally.
static f32 GetWaveHeight(const Vec3f& point, f32 time) {
    const auto wave = [&](f32 height, f32 frequency) {
        return height * O_Cos(std::fmod(frequency * (point.x + point.z + time), 2 * Pi));
    };
    return wave(0.0025f, 5) + wave(0.005f, 2.5f);
}

WaterSurface PhysicObj_G::GetWorldDepthOrigin(const Vec3f& point) const {
    WaterSurface water = !HRDepth ? WaterSurface{{0, GetDepthOrigin(), 0}} : SlowDepth ? FindWater(point) : Water;
    const f32 time = World ? World->GetTime() : 0;
    const f32 level = point.y - (point - water.point) * water.normal / water.normal.y;
    water.point = {point.x, level + GetWaveHeight(point, time), point.z};
    return water;
}

void PhysicObj_G::AddWaterForces() {
    InWater = false;
    /// How much higher than GetDepthOrigin the surface of sloping water may be at the body. A body without HRDepth
    /// takes all water to be level.
    constexpr f32 SlopeOfWater = 1;
    if (ReachesWater(HRDepth ? SlopeOfWater : 0)) ComputeWaterArchimede();
}

void PhysicObj_G::ComputeWaterArchimede() {
    if (GetDepthOrigin() < WaterSurface::NoWater) return;
    if (HRDepth) Water = FindWater(State.Pos);

    Vec3f corners[8];
    f32 top = Dry;
    for (s32 i = 0; i < 8; ++i) {
        const Vec3f local((i & 1 ? BoundMax : BoundMin).x, (i & 2 ? BoundMax : BoundMin).y,
                          (i & 4 ? BoundMax : BoundMin).z);
        corners[i] = State.Pos + State.Rot * local;
        top = Max(top, corners[i].y);
    }
    for (const Vec3f& corner : corners) WaterArchimedePoint(corner, top - corner.y);
    if (Himmobile) Forces.Force += Vec3f(StartPos.x - State.Pos.x, 0, StartPos.z - State.Pos.z) * Mass;
}

/// Adds the water's lift and resistance at one corner of the body's box. `belowTop` is how far this corner is below the
/// box's highest corner. The lift is greatest when the highest corner is under water, too.
void PhysicObj_G::WaterArchimedePoint(const Vec3f& corner, f32 belowTop) {
    constexpr f32 WaterWeight = 1000 * BodyGravity, MaxAcceleration = 50;
    constexpr f32 DragAlong = 100, DampingAcross = 5; // resistance along the water's surface, and at right angles to it
    const WaterSurface water = GetWorldDepthOrigin(corner);
    const f32 depth = Min(water.point.y - corner.y, belowTop);
    if (!(depth > 0)) return;
    InWater = true;
    const Vec3f through = GetLocalSpeed3(corner) - (UseWaterFlow ? water.flow : VEC3F_NULL);

    const Vec3f lift =
        Shortened(VEC3F_UP * (BuoyancyScale * WaterWeight * Volume * depth / (4 * belowTop)), MaxAcceleration * Mass);

    const Vec3f across = water.normal * (through * water.normal), along = through - across;
    const f32 resistance = DragAlong * Mass * depth * ((corner - State.Pos) ^ through).GetNorm();
    const Vec3f drag = Shortened(along * -resistance, lift.GetNorm()) - across * (DampingAcross * Mass);
    AddForce(corner, lift + Shortened(drag, MaxAcceleration * Mass));
}

void PhysicObj_G::WaterEffects() {
    constexpr f32 AboveWater = 0.0075f;
    GameParticleMgr_G* particles = SwimFx ? ParticleMgr() : nullptr;
    if (!particles) return;
    const Name_Z rings("FX_RAFT");
    const Vec3f place = GetWorldDepthOrigin(State.Pos).point + VEC3F_UP * AboveWater;
    const bool swims = InWater && place.y - AboveWater < State.Pos.y + Radius;
    if (swims)
        particles->PlayParticle(rings, GetNode().Get(), false, &place);
    else if (SwimEffectsOn)
        particles->StopParticle(rings, GetNode().Get());
    SwimEffectsOn = swims;
}
