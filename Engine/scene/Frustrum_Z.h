/// What a camera sees: planes for culling, and an outline on the ground, from which an occluder cuts away what walls
/// hide.
/// The camera looks along +Z in camera space. Plane normals are unit vectors that point into the view.
#pragma once

#include "Box_Z.h"
#include "StaticArray_Z.h"

class Node_Z;
struct ClipSphere_Z;
struct DrawInfo_Z;

/// The six planes of a view.
struct FrustrumPlane_Z {
    enum Plane { Left, Right, Bottom, Top, Near, Far, NbPlanes };
    static constexpr s32 NbSides = 4; ///< Left, Right, Bottom and Top: the planes that go through the eye

    Vec3f Local[NbPlanes]; ///< normals in camera space
    Vec3f World[NbPlanes]; ///< normals in world space
    f32 Dist[NbPlanes];    ///< World[i] * point - Dist[i] is the distance of a point from plane i, positive inside

    /// `tx`, `ty`: tangents of half the horizontal and vertical angles.
    void BuildFrustrum(const Mat4x4& camera, const Vec3f& eye, f32 tx, f32 ty, f32 nearClip, f32 farClip);
    /// Updates the planes after a change of the eye or of a clip distance. After a change of direction, call
    /// BuildFrustrum.
    void BuildPlane(const Vec3f& eye, f32 nearClip, f32 farClip);
};

/// The culling data of a camera. The viewport builds it (Viewport_Z::UpdateFrustrum).
struct Frustrum_Z {
    FrustrumPlane_Z View;
    f32 Near = 0.1f;
    f32 Far = 60.0f;
    f32 OccludedFar = 60.0f; ///< how far the view reaches: to `Far`, or less with an occluder
    Vec2f OccludedMin = VEC2F_NULL, OccludedMax = VEC2F_NULL; ///< bounds of the occluded view, seen from above
    f32 FarHalfWidth = 0, FarHalfHeight = 0, FarDist = 60.0f; ///< the far end of the view, in camera space
    /// The near corners, then the far ones: upper left, lower left, lower right, upper right.
    Vec3f Corners[8] = {};
    Vec2fRect_Z Ground = {VEC2F_NULL, VEC2F_NULL}; ///< bounds of the corners, seen from above
};

/// The outline of a view on the ground (x, z): the eye, then the far corners.
struct Frustrum2D_Z {
    Vec2f Points[6]; ///< closed: after the last corner, the eye is repeated
    s32 Count = 0;
};

/// The outline of a view on the ground after an occluder has cut away what its walls hide. It is a fan of rays from the
/// eye.
struct OccludedFrustum_Z {
    static constexpr s32 MaxPoints = 96; ///< including the apex, which is the eye
    using Crossings = StaticArray_Z<f32, MaxPoints>;

    Vec2f Points[MaxPoints + 1]; ///< the apex, the boundary, then the apex again
    s32 NbPoints = 0;
    Vec2f Edges[MaxPoints];    ///< from each point to the next
    Vec2f FromApex[MaxPoints]; ///< from the apex to each point
    f32 ScreenPos[MaxPoints];  ///< where each boundary point appears on the screen line (ScreenOrigin), 0 to 1
    Vec2f Direction;           ///< the direction of the view on the ground
    Vec3f Eye;
    /// The screen line: from a point on the first ray to one on the last, both one unit from the apex.
    Vec2f ScreenOrigin, ScreenDirection;

    /// Finds where the outline crosses the line with this z. `out` gets the x of each crossing, in ascending order.
    void GetPtsOnLineY(f32 z, Crossings& out) const { GetCrossings(&Vec2f::y, &Vec2f::x, z, out); }
    /// Does the same for the line with this x; `out` gets the z of each crossing.
    void GetPtsOnLineX(f32 x, Crossings& out) const { GetCrossings(&Vec2f::x, &Vec2f::y, x, out); }

private:
    void GetCrossings(f32 Vec2f::*across, f32 Vec2f::*along, f32 line, Crossings& out) const;
};

// ---- Culling. These answer false when the thing is surely outside the view. Otherwise, the flags tell roughly which
// planes it crosses (ClipFlag).

/// Tests a box. `m` takes the box into camera space; `scale` is the scale that `m` contains.
bool BoxVsFrustrumAndFlags(const Frustrum_Z& frustrum, const Mat4x4& m, const Box_Z& box, u32& clipFlags, f32 scale);
/// Tests the node's bounding sphere in world space. If it is in view, also fills in the clip sphere and the
/// local-to-camera matrix of `info`.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, DrawInfo_Z& info, const Node_Z* node);
/// Tests a sphere. `m` takes the sphere into camera space; `scale` is the scale that `m` contains.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& m, const Sphere_Z& sphere, ClipSphere_Z& clip,
                      f32 scale);
/// Tests a sphere that is already in camera space.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Sphere_Z& sphere, u32& clipFlags);
