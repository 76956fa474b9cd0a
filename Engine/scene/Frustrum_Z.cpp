/*
 * Builds the planes of a view, tests boxes and spheres against them, and finds where an occluded
 * outline crosses a line along x or z. BuildFrustrum sets the normals and leaves the distances to
 * BuildPlane, so the tests need it to have run first. A test stops as soon as it finds the shape
 * outside, so its flags are complete only when it answers true. A shape that just touches a plane
 * from outside still counts as in view.
 */
#include "Frustrum_Z.h"
#include "DrawInfo_Z.h"
#include "Node_Z.h"
#include <algorithm>
#include <cmath>

void FrustrumPlane_Z::BuildFrustrum(const Mat4x4& camera, const Vec3f& eye, f32 tx, f32 ty, f32 nearClip, f32 farClip) {
    // A point is inside the left plane when x + tx * z is positive: with tx = 1 and z = 10, that
    // is right of x = -10. Normalizing turns the products into distances, which the tests compare
    // with a radius or reach.
    Local[Left] = {1, 0, tx};
    Local[Right] = {-1, 0, tx};
    Local[Bottom] = {0, 1, ty};
    Local[Top] = {0, -1, ty};
    Local[Near] = VEC3F_FRONT;
    Local[Far] = VEC3F_BACK;
    for (s32 i = 0; i < NbPlanes; ++i) {
        Local[i].Normalize();
        World[i] = camera.MulWithoutTrans(Local[i]);
    }
    BuildPlane(eye, nearClip, farClip);
}

void FrustrumPlane_Z::BuildPlane(const Vec3f& eye, f32 nearClip, f32 farClip) {
    for (s32 i = 0; i < NbPlanes; ++i) Dist[i] = World[i] * eye;
    Dist[Near] += nearClip;
    // The far normal points back towards the eye, so the clip distance is subtracted. With the eye
    // at the origin and a far clip of 60, Dist is -60, and a point 50 ahead gets -50 + 60 = 10.
    Dist[Far] -= farClip;
}

void OccludedFrustum_Z::GetCrossings(f32 Vec2f::*across, f32 Vec2f::*along, f32 line, Crossings& out) const {
    out.Empty();
    for (s32 i = 0; i < NbPoints; ++i) {
        const Vec2f &a = Points[i], &b = Points[i + 1 < NbPoints ? i + 1 : 0];
        const f32 from = a.*across, to = b.*across;
        // An edge includes its upper end, but not its lower one. So where the outline passes through a corner, it
        // counts once.
        if ((line > from) == (line > to)) continue;
        // The ends differ here, so the divisor isn't zero. For z = 1, an edge from (2, 0) to (6,
        // 4) gives 2 + 1/4 * 4 = 3.
        const f32 crossing = a.*along + (line - from) / (to - from) * (b.*along - a.*along);
        out.Insert(s32(std::lower_bound(out.begin(), out.end(), crossing) - out.begin()), crossing);
    }
}

// ---- Culling

/// How far the box reaches to each side of its centre along a direction.
static f32 Reach(const Box_Z& box, const Vec3f& direction) {
    return box.HalfExtents.x * std::abs(box.Axis[0] * direction) +
           box.HalfExtents.y * std::abs(box.Axis[1] * direction) +
           box.HalfExtents.z * std::abs(box.Axis[2] * direction);
}

bool BoxVsFrustrumAndFlags(const Frustrum_Z& frustrum, const Mat4x4& m, const Box_Z& source, u32& clipFlags,
                           f32 scale) {
    clipFlags = 0;
    Box_Z box;
    box.MatMulHasScale(source, m, scale, 1.0f / scale);

    for (s32 side = 0; side < FrustrumPlane_Z::NbSides; ++side) {
        const Vec3f& normal = frustrum.View.Local[side];
        const f32 reach = Reach(box, normal), distance = box.Centre * normal;
        if (distance < -reach) return false;
        if (distance < reach) clipFlags |= ClipFlag::Side;
    }
    const f32 reach = Reach(box, VEC3F_FRONT);
    if (box.Centre.z < -reach) return false;
    if (box.Centre.z < reach) clipFlags |= ClipFlag::Near;
    if (box.Centre.z > frustrum.Far + reach) return false;

    // Project the box and the view onto each axis of the box. If they don't overlap on one of the axes, the box is out
    // of view. The reach of the view is measured from the middle of its far end.
    const Vec3f toEnd = Vec3f(0, 0, frustrum.Far) - box.Centre;
    const f32 halfExtents[3] = {box.HalfExtents.x, box.HalfExtents.y, box.HalfExtents.z};
    for (s32 i = 0; i < 3; ++i) {
        const Vec3f& axis = box.Axis[i];
        const f32 away = axis * toEnd;
        // The view reaches towards the box by half its far end or, if the eye lies on that side,
        // by FarDist along the axis. With the axis along +z, Far and FarDist 60 and the box centre
        // at z = 10, away is 50 and the reach 60, so the box stays.
        const f32 forward = away > 0 ? axis.z : away < 0 ? -axis.z : 0.0f;
        const f32 viewReach =
            std::max(frustrum.FarHalfWidth * std::abs(axis.x) + frustrum.FarHalfHeight * std::abs(axis.y),
                     frustrum.FarDist * std::max(0.0f, forward));
        if (std::abs(away) > halfExtents[i] + viewReach) return false;
    }
    return true;
}

bool SphereVsFrustrum(const Frustrum_Z& frustrum, DrawInfo_Z& info, const Node_Z* node) {
    const Sphere_Z& sphere = node->GetWorldSphere();
    const FrustrumPlane_Z& planes = frustrum.View;
    info.clip.flags = 0;
    for (s32 i = 0; i < FrustrumPlane_Z::NbPlanes; ++i) {
        // Once SetOccludedFarClip has shortened the view, Dist puts the far plane at the walls.
        // The tests in camera space still use frustrum.Far.
        const f32 distance = planes.World[i] * sphere.Centre - planes.Dist[i];
        if (distance < -sphere.Radius) return false;
        if (distance < sphere.Radius) info.clip.flags |= i == FrustrumPlane_Z::Near ? ClipFlag::Near : ClipFlag::Side;
    }
    info.localToCamera = info.worldToCamera * node->GetWorldMatrix();
    info.clip.sphere = {info.worldToCamera * sphere.Centre, sphere.Radius};
    return true;
}

bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& m, const Sphere_Z& sphere, ClipSphere_Z& clip,
                      f32 scale) {
    clip.sphere = {m * sphere.Centre, sphere.Radius * scale};
    return SphereVsFrustrum(frustrum, clip.sphere, clip.flags);
}

bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Sphere_Z& sphere, u32& clipFlags) {
    clipFlags = 0;
    const f32 z = sphere.Centre.z, radius = sphere.Radius;
    // With Near 0.1 and radius 1, a centre at z = -1 is out (1.1 > 1), while one at z = -0.5 stays
    // and gets the Near flag below.
    if (frustrum.Near - z > radius || frustrum.Far - z < -radius) return false;
    for (s32 side = 0; side < FrustrumPlane_Z::NbSides; ++side) {
        const f32 distance = frustrum.View.Local[side] * sphere.Centre;
        if (distance < -radius) return false;
        if (distance < radius) clipFlags |= ClipFlag::Side;
    }
    if (frustrum.Near - z > -radius) clipFlags |= ClipFlag::Near;
    if (frustrum.Far - z < radius) clipFlags |= ClipFlag::Far;
    return true;
}
