/// What a camera sees: the planes for culling, and the outline on the ground that occluders cut.
/// Camera space looks along +Z. Plane normals are unit vectors that point into the view.
#pragma once

#include "Box_Z.h"
#include "StaticArray_Z.h"

class Node_Z;
struct ClipSphere_Z;
struct DrawInfo_Z;

/// The six planes of a view.
struct FrustrumPlane_Z {
    enum Plane { Left, Right, Bottom, Top, Near, Far, NbPlanes };
    static constexpr s32 NbSides = 4; ///< the planes through the eye come first

    Vec3f Local[NbPlanes]; ///< normals in camera space
    Vec3f World[NbPlanes]; ///< normals in world space
    f32 Dist[NbPlanes];    ///< a point lies World[i] * point - Dist[i] inside of plane i

    /// `tx`, `ty`: tangents of half the horizontal and vertical angles.
    void BuildFrustrum(const Mat4x4& camera, const Vec3f& eye, f32 tx, f32 ty, f32 nearClip, f32 farClip);
    /// The eye or a clip distance has changed, the direction has not.
    void BuildPlane(const Vec3f& eye, f32 nearClip, f32 farClip);
};

/// The culling data of a camera. The viewport builds it every frame (Viewport_Z::UpdateFrustrum).
struct Frustrum_Z {
    FrustrumPlane_Z View;
    f32 Near = 0.1f;
    f32 Far = 60.0f;
    f32 OccludedFar = 60.0f; ///< nothing is to be seen beyond: Far, or what the occluder leaves
    Vec2f OccludedMin = VEC2F_NULL, OccludedMax = VEC2F_NULL; ///< ground bounds of the occluded view
    f32 FarHalfWidth = 0, FarHalfHeight = 0, FarDist = 60.0f; ///< the view's end, in camera space
    /// Near, then far: upper left, lower left, lower right, upper right.
    Vec3f Corners[8] = {};
    Vec2fRect_Z Ground = {VEC2F_NULL, VEC2F_NULL}; ///< around the corners, seen from above
};

/// The outline of a view on the ground (x, z): the eye, then far corners.
struct Frustrum2D_Z {
    Vec2f Points[6]; ///< the one after the last is the eye again
    s32 Count = 0;
};

/// The same outline after an occluder has cut its walls out of it: a fan of rays from the eye.
struct OccludedFrustum_Z {
    static constexpr s32 MaxPoints = 96; ///< with the apex
    using Crossings = StaticArray_Z<f32, MaxPoints>;

    Vec2f Points[MaxPoints + 1]; ///< apex, then the boundary; the apex again behind the last
    s32 NbPoints = 0;
    Vec2f Edges[MaxPoints];    ///< from each point to the next
    Vec2f FromApex[MaxPoints]; ///< from the apex to each point
    f32 ScreenPos[MaxPoints];  ///< where the ray to each boundary point crosses the screen line, 0 to 1
    Vec2f Direction;           ///< the view's, level
    Vec3f Eye;
    Vec2f ScreenOrigin, ScreenDirection; ///< the screen line: from the first ray to the last, a unit from the apex

    /// Where the outline crosses a line of the grid, in ascending order: x for a given z, and z for a given x.
    void GetPtsOnLineY(f32 z, Crossings& out) const { GetCrossings(&Vec2f::y, &Vec2f::x, z, out); }
    void GetPtsOnLineX(f32 x, Crossings& out) const { GetCrossings(&Vec2f::x, &Vec2f::y, x, out); }

private:
    void GetCrossings(f32 Vec2f::*across, f32 Vec2f::*along, f32 line, Crossings& out) const;
};

// ---- Culling. False when the thing lies outside the view; otherwise the flags tell which planes it crosses
// (ClipFlag).

/// `m` takes the box into camera space and scales by `scale`.
bool BoxVsFrustrumAndFlags(const Frustrum_Z& frustrum, const Mat4x4& m, const Box_Z& box, u32& clipFlags, f32 scale);
/// The node's bounding sphere, in the world. For what is seen it fills in the draw's clip sphere and local-to-camera
/// matrix.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, DrawInfo_Z& info, const Node_Z* node);
/// `m` takes the sphere into camera space; `scale` is that of its radius.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Mat4x4& m, const Sphere_Z& sphere, ClipSphere_Z& clip,
                      f32 scale);
/// The sphere is in camera space already.
bool SphereVsFrustrum(const Frustrum_Z& frustrum, const Sphere_Z& sphere, u32& clipFlags);
