/*
 * Prepares triangles for contact tests and finds how deep a sphere is in one. `ComputeOptims` has
 * to run whenever the corners change, because the penetration test reads the edges, dot products,
 * `Det` and normal that it stores. That test looks for the triangle's nearest point, extends it
 * backwards into a slab, and writes to the caller's record only when the new contact is deep
 * enough to replace the old one.
 */
#include "CollisionFastTriangle_Z.h"

void CollisionFastTriangle_Z::ComputeOptims() {
    E0 = V1 - V0, E1 = V2 - V0, E2 = E1 - E0;
    Vec4f normal(E0 ^ E1);
    Degenerate = !normal.ANormalize();
    Normal = Vec3f(normal);
    PlaneDist = Normal * V0;
    a00 = E0 * E0, a01 = E0 * E1, a11 = E1 * E1;
    // This is the squared length of E0 ^ E1, so a triangle without area gets 0. `Abs` keeps
    // rounding from making it negative.
    Det = Abs(a00 * a11 - a01 * a01);

    Vec3f inward[3] = {Normal ^ E0, Normal ^ E2, E1 ^ Normal};
    for (s32 i = 0; i < 3; ++i) {
        inward[i].CNormalize();
        // The dot product with (point - V0), plus `w`, gives the distance from the edge. For
        // corners (0,0,0), (1,0,0), (0,1,0) the second `w` is about 0.71.
        EdgePlane[i] = Vec4f(inward[i], i == 1 ? -inward[i] * E0 : 0);
    }
    Centre = (V0 + V1 + V2) / 3;
    Radius = std::sqrt(Max((V0 - Centre).GetNorm2(), Max((V1 - Centre).GetNorm2(), (V2 - Centre).GetNorm2())));
}

static Vec3f GetNearestOnEdge(const Vec3f& from, const Vec3f& way, const Vec3f& point) {
    const f32 along = (point - from) * way, length2 = way.GetNorm2();
    // Both values carry the edge's length as a factor, so no root is needed. An edge of length 0
    // returns `from` before the division.
    return along <= 0 ? from : along >= length2 ? from + way : from + way * (along / length2);
}

static Vec3f GetNearestPoint(const CollisionFastTriangle_Z& triangle, const Vec3f& point) {
    // The nearest point of the triangle's plane is V0 + (E0 s + E1 t) / Det.
    const Vec3f offset = triangle.V0 - point;
    const f32 b0 = offset * triangle.E0, b1 = offset * triangle.E1;
    const f32 s = triangle.a01 * b1 - triangle.a11 * b0, t = triangle.a01 * b0 - triangle.a00 * b1;
    // `s` and `t` are still multiplied by `Det`, so the division waits until `Det` is known to be
    // above 0.
    if (s >= 0 && t >= 0 && s + t <= triangle.Det && triangle.Det > 0)
        return triangle.V0 + (triangle.E0 * s + triangle.E1 * t) / triangle.Det;

    Vec3f nearest = GetNearestOnEdge(triangle.V0, triangle.E0, point);
    for (const Vec3f& other :
         {GetNearestOnEdge(triangle.V0, triangle.E1, point), GetNearestOnEdge(triangle.V1, triangle.E2, point)})
        if ((other - point).GetNorm2() < (nearest - point).GetNorm2()) nearest = other;
    return nearest;
}

bool CompSphereVsFastTriPen(const Sphere_Z& sphere, const CollisionFastTriangle_Z& triangle, PENETRATION& deepest,
                            bool onlyTest, f32 planeDist) {
    constexpr f32 Thickness = 0.2f, InSlab = 0.0001f;
    const bool inFront = planeDist > 0;
    Vec3f way = sphere.Centre - GetNearestPoint(triangle, sphere.Centre);
    const f32 sunk = inFront ? 0 : Clamp(way * triangle.Normal, -Thickness, Thickness);
    // Measures from the slab instead of the face. With the centre 0.5 behind the middle and a
    // radius of 0.4, `sunk` is -0.2, the distance 0.3 and the depth 0.1, and the way out is
    // through the back.
    way -= triangle.Normal * sunk;
    const f32 distance = way.GetNorm();
    if (!(distance <= sphere.Radius)) return false;
    if (onlyTest) return true;

    // The triangle counts as a slab that reaches down to `Thickness` behind its plane. If the sphere's centre is inside
    // this slab, the way out is through the front.
    const bool inside = inFront ? distance == 0 : distance < InSlab;
    const f32 depth = inside ? sphere.Radius + Abs(sunk) : sphere.Radius - distance;
    const Vec3f normal = inside ? triangle.Normal : way / distance;
    // On equal depth, a contact from the front replaces the earlier one, but a contact from behind
    // does not.
    if (inFront ? depth >= deepest.Depth : depth > deepest.Depth)
        deepest = {depth, sphere.Centre - normal * sphere.Radius, normal};
    return true;
}
