/*
 * Measures how deeply a sphere overlaps another sphere, a box or a triangle, and offers cheaper
 * checks that rule out distant boxes. The box tests turn the sphere's centre into the axes of the
 * box and take the part that sticks out beyond its half extents. The length of that part decides
 * between a miss, a push along it, and a push through the nearest face. No state is kept between
 * calls, and the penetration means something only after a test has answered true.
 */
#include "Contact_G.h"
#include <algorithm>

bool CompColSphereVSSphere(const Sphere_Z& a, const Sphere_Z& b, PENETRATION& out) {
    const Vec3f way = a.Centre - b.Centre;
    // Equal centres give no direction to push along, and the division by the distance would fail.
    if (!SphereVsSphere(a, b) || way.GetNorm2() <= 0) return false;
    const f32 distance = way.GetNorm();
    out.Depth = a.Radius + b.Radius - distance;
    out.Normal = way / distance;
    out.Point = a.Centre + out.Normal * (a.Radius - out.Depth / 2);
    return true;
}

static Vec3f InBox(const Vec3f& point, const FastBox_Z& box) {
    return box.RotT.MulWithoutTrans(point - Vec3f(box.Centre));
}

/// The vector from the box's nearest point to `local`, which is in the axes of the box.
static Vec3f Beyond(const Vec3f& local, const FastBox_Z& box) {
    const Vec3f half(box.HalfExtents);
    // With a half extent of 1, a coordinate of 1.5 leaves 0.5 and one of -0.3 leaves 0. A point
    // inside gives the null vector.
    return local - Max(-half, Min(local, half));
}

/// Finds the way out for a sphere whose centre is inside the box, or nearly inside: through the nearest face.
static void LeaveByNearestFace(const Vec3f& local, f32 radius, const FastBox_Z& box, PENETRATION& out) {
    const f32 place[] = {local.x, local.y, local.z};
    const f32 gaps[] = {box.HalfExtents.x - Abs(local.x), box.HalfExtents.y - Abs(local.y),
                        box.HalfExtents.z - Abs(local.z)};
    const s32 axis = s32(std::min_element(gaps, gaps + 3) - gaps);
    out.Normal = box.Rot.Row(axis) * f32((place[axis] > 0) - (place[axis] < 0));
    // A gap is slightly negative if the centre is just outside, and the sum still holds. With
    // radius 0.5 and gaps of 0.1, 2 and 3, the sphere leaves along the first axis with depth 0.6.
    out.Depth = radius + gaps[axis];
}

bool DynSphereVsBox(const Sphere_Z& sphere, const FastBox_Z& box, PENETRATION& out) {
    constexpr f32 NearlyInside = 0.01f;
    const Vec3f local = InBox(sphere.Centre, box), beyond = Beyond(local, box);
    // Negated so that a NaN in the position counts as a miss.
    if (!(beyond.GetNorm2() <= sphere.Radius * sphere.Radius)) return false;
    // Inside the box `beyond` is null, and close to a face it is too short to give a reliable
    // direction.
    if (const f32 distance = beyond.GetNorm(); distance > NearlyInside) {
        out.Depth = sphere.Radius - distance;
        out.Normal = box.Rot.MulWithoutTrans(beyond / distance);
    } else {
        LeaveByNearestFace(local, sphere.Radius, box, out);
    }
    // The middle of the overlap: with radius 1 and depth 0.2, it is 0.9 from the centre, towards
    // the box.
    out.Point = sphere.Centre - out.Normal * (sphere.Radius - out.Depth / 2);
    return true;
}

bool SphereVsFastTriPen(const Sphere_Z& sphere, const CollisionFastTriangle_Z& triangle, PENETRATION& out,
                        bool onlyTest) {
    if (triangle.Degenerate) return false;
    const f32 height = triangle.GetPlaneDistance(sphere.Centre);
    if (height >= sphere.Radius || !SphereVsSphere(sphere, {triangle.Centre, triangle.Radius})) return false;
    out.Depth = 0;
    return CompSphereVsFastTriPen(sphere, triangle, out, onlyTest, height);
}

static Sphere_Z Around(const FastBox_Z& box) { return {Vec3f(box.Centre), box.BoundRadius}; }

bool FastSphereClipVsBox(const Sphere_Z& sphere, const FastBox_Z& box) {
    return SphereVsSphere(sphere, Around(box)) &&
           Beyond(InBox(sphere.Centre, box), box).GetNorm2() <= sphere.Radius * sphere.Radius;
}

bool FastBoxClipVsBox(const FastBox_Z& a, const FastBox_Z& b) {
    // The sphere around a long, thin box reaches far beyond its sides, so one direction alone
    // would let many distant pairs through.
    return FastSphereClipVsBox(Around(a), b) && FastSphereClipVsBox(Around(b), a);
}
