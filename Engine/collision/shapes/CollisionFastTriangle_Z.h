/// A triangle in world space. Holds everything that tests with spheres and boxes need, computed in advance.
#pragma once

#include "Collision_Z.h"

struct CollisionFastTriangle_Z {
    Vec3f V0, V1, V2; ///< the front is the side of (V1 - V0) x (V2 - V0)

    /// Computes everything else from the corners.
    void ComputeOptims();
    /// Negative behind the triangle.
    f32 GetPlaneDistance(const Vec3f& point) const { return Normal * point - PlaneDist; }

    Vec3f Normal; ///< unit
    f32 PlaneDist;
    bool Degenerate; ///< it has no normal: leave it out
    Vec3f Centre;    ///< of the corners
    f32 Radius;
    Vec3f E0, E1, E2; ///< V0 to V1, V0 to V2, V1 to V2
    /// For each of the edges V0 V1, V1 V2 and V2 V0: the normal that points into the triangle. `w` is the distance of
    /// V0 from the edge, so it is 0 for the first and the last.
    Vec4f EdgePlane[3];
    f32 a00, a01, a11; ///< dot products of E0 and E1 with themselves and each other
    f32 Det;
};

/// Whether the sphere touches the triangle, which counts as a slab 0.2 thick behind its plane. `planeDist`: the
/// distance of the sphere's centre from that plane. Unless `onlyTest`, a deeper contact replaces the one in `deepest`.
bool CompSphereVsFastTriPen(const Sphere_Z& sphere, const CollisionFastTriangle_Z& triangle, PENETRATION& deepest,
                            bool onlyTest, f32 planeDist);
