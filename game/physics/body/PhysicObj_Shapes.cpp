/*
 * Collects a body's solid shapes from its node and derives its bounds, mass and inertia from them.
 * InitDynDur fills the lists in the body's axes, and LocalizeDynDur writes the placed copies to
 * the world lists, which DoesTouchSphere reads. A shape has the same index in both lists, so they
 * must grow together, and the world lists are out of date after a move until LocalizeDynDur runs
 * again.
 */
#include "BodyMass.h"
#include "Lod_Z.h"
#include "PhysicObj_G.h"
#include <algorithm>

void PhysicObj_G::InitDynDur() {
    HardSpheresLocal.Empty(), HardBoxesLocal.Empty();
    HardSpheres.Empty(), HardBoxes.Empty();
    const Lod_Z* lod = Lod_Z::Of(GetNode().Get());
    if (!lod) return;
    // Each shape needs an entry in two lists: in the body's axes ("Local") and in the world's. If the heap has no room
    // for the first entry, leave out the second one, too.
    for (s32 i = 0; const SphereCol_Z* sphere = lod->ItSphere(i, u32(PrimitiveFlag::Solid), 0);)
        if (HardSpheresLocal.Add(sphere->Shape) >= 0) HardSpheres.Add();
    // ItBox moves `i` on by itself, and a null result ends the loop.
    for (s32 i = 0; const BoxCol_Z* box = lod->ItBox(i, u32(PrimitiveFlag::Solid), 0);)
        if (HardBoxesLocal.Add(box->Shape) >= 0) HardBoxes.Add();
}

/// Calls `visit` with each sphere, and with each corner of a box as a sphere of radius 0.
template <class Visit>
static void ForEachExtreme(const BodyShapes& shapes, Visit visit) {
    for (const Sphere_Z& sphere : shapes.HardSpheresLocal) visit(sphere);
    // Special spheres widen the bounds and the radius even while they are inactive, but
    // UpdateMasse doesn't count them.
    for (const DYN_SPECIALSPH& special : shapes.SpecialSpheres) visit(special.LocalSphere);
    for (const Box_Z& box : shapes.HardBoxesLocal) {
        Vec3f corners[8];
        box.GetVtx(corners);
        for (const Vec3f& corner : corners) visit(Sphere_Z(corner, 0));
    }
}

void PhysicObj_G::UpdateObjectDimensions() {
    constexpr f32 LeastRadius = 0.01f;
    // The bounds start inside out, so the first shape replaces both. Without shapes they stay that
    // way, which the check after the loop detects.
    BoundMin = VEC3F_ONE * 100000, BoundMax = -BoundMin;
    ForEachExtreme(*this, [&](const Sphere_Z& extreme) {
        BoundMin = Min(BoundMin, extreme.Centre - VEC3F_ONE * extreme.Radius);
        BoundMax = Max(BoundMax, extreme.Centre + VEC3F_ONE * extreme.Radius);
    });
    if (BoundMin.x > BoundMax.x) BoundMin = BoundMax = VEC3F_NULL;
    BoundCenter = (BoundMin + BoundMax) * 0.5f;
    Radius = LeastRadius;
    // This needs a second pass, because BoundCenter is known only after the first. For spheres of
    // radius 1 at x = 0 and x = 4, the bounds run from -1 to 5, the centre is 2 and Radius becomes
    // 2 + 1 = 3.
    ForEachExtreme(*this, [&](const Sphere_Z& extreme) {
        Radius = Max(Radius, (extreme.Centre - BoundCenter).GetNorm() + extreme.Radius);
    });
}

void PhysicObj_G::UpdateMasse() {
    constexpr f32 LeastMass = 1e-6f;
    Volume = VolumeOf(HardSpheresLocal, HardBoxesLocal);
    // A body without shapes has no volume. The least mass keeps InvMass finite.
    Mass = Max(Volume * Density, LeastMass);
    InvMass = 1 / Mass;
    const BodyInertia inertia = InertiaOf(HardSpheresLocal, HardBoxesLocal, Mass);
    Inertia = inertia.tensor, InvInertia = inertia.inverse;
}

void PhysicObj_G::LocalizeDynDur() {
    Mat3x3 rotation;
    State.Rot.GetMatrix(rotation);
    const auto placed = [&](const Sphere_Z& local) {
        return Sphere_Z(State.Pos + rotation * local.Centre, local.Radius);
    };
    for (s32 i = 0; i < HardSpheres.GetSize(); ++i) HardSpheres[i] = placed(HardSpheresLocal[i]);
    for (DYN_SPECIALSPH& special : SpecialSpheres) {
        if (!special.Active) continue;
        special.WorldSphere = placed(special.LocalSphere);
        special.WorldSpin = rotation * special.LocalSpin;
    }
    for (s32 i = 0; i < HardBoxes.GetSize(); ++i) {
        const Box_Z& local = HardBoxesLocal[i];
        // A rotation keeps lengths, so the half extents are passed on unchanged.
        HardBoxes[i].Set(rotation * local.Axis[0], rotation * local.Axis[1], rotation * local.Axis[2],
                         State.Pos + rotation * local.Centre, local.HalfExtents);
    }
}

bool PhysicObj_G::DoesTouchSphere(const Sphere_Z& sphere) const {
    return std::ranges::any_of(HardSpheres, [&](const Sphere_Z& own) { return SphereVsSphere(own, sphere); }) ||
           std::ranges::any_of(HardBoxes, [&](const FastBox_Z& own) { return FastSphereClipVsBox(sphere, own); });
}
