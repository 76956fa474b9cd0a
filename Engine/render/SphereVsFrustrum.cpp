/*
 * Tests a sphere against the view volume, in world space for a node or in camera space for a
 * sphere given directly. Each test stops at the first plane that has the sphere wholly outside,
 * and otherwise flags the planes that cut it. The outputs beside the flags are complete only when
 * the node version returns true.
 */
#include "DrawInfo_Z.h"
#include "Frustrum_Z.h"
#include "Node_Z.h"

bool SphereVsFrustrum(const Frustrum_Z& frustrum, DrawInfo_Z& info, const Node_Z* node) {
    const Sphere_Z& sphere = node->GetWorldSphere();
    const FrustrumPlane_Z& planes = frustrum.View;
    info.clip.flags = 0;
    for (s32 i = 0; i < FrustrumPlane_Z::NbPlanes; ++i) {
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
    // The caller's `scale` must match the one in `m`, since the matrix moves only the centre.
    clip.sphere = {m * sphere.Centre, sphere.Radius * scale};
    return SphereVsFrustrum(frustrum, clip.sphere, clip.flags);
}

bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Sphere_Z& sphere, u32& clipFlags) {
    clipFlags = 0;
    const f32 z = sphere.Centre.z, radius = sphere.Radius;
    if (frustrum.Near - z > radius || frustrum.Far - z < -radius) return false;
    for (s32 side = 0; side < FrustrumPlane_Z::NbSides; ++side) {
        // The side planes pass through the camera, so no plane distance is subtracted.
        const f32 distance = frustrum.View.Local[side] * sphere.Centre;
        if (distance < -radius) return false;
        if (distance < radius) clipFlags |= ClipFlag::Side;
    }
    if (frustrum.Near - z > -radius) clipFlags |= ClipFlag::Near;
    if (frustrum.Far - z < radius) clipFlags |= ClipFlag::Far;
    return true;
}
