/*
 * Moves and scales boxes, and tests points and spheres against them. A test takes the point into
 * the box's own axes, where each coordinate is compared with its half extent. This needs
 * perpendicular axes of unit length, so the transforms divide the scale out of the axes and put it
 * into the half extents.
 */
#include "Box_Z.h"
#include "Collision_Z.h"
#include "DataReader_Z.h"

void Box_Z::Load(DataReader_Z& in) {
    f32 centre[3];
    for (s32 i = 0; i < 3; ++i) {
        Axis[i] = in.V3();
        centre[i] = in.F32();
    }
    Centre.Set(centre[0], centre[1], centre[2]);
    HalfExtents = in.V3();
    BoundRadius = in.F32();
}

Vec3f Box_Z::ToLocal(const Vec3f& p) const {
    Vec3f way = p - Centre;
    return {way * Axis[0], way * Axis[1], way * Axis[2]};
}

bool Box_Z::Inside(const Vec3f& p) const {
    Vec3f local = ToLocal(p);
    return Abs(local.x) <= HalfExtents.x && Abs(local.y) <= HalfExtents.y && Abs(local.z) <= HalfExtents.z;
}

// Corners 0 to 3 are on the positive y side; corner i + 4 lies across from corner i on the
// negative side.
void Box_Z::GetVtx(Vec3f (&out)[8]) const {
    static constexpr Vec3f Sides[8] = {{1, 1, 1},  {1, 1, -1},  {-1, 1, -1},  {-1, 1, 1},
                                       {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}, {-1, -1, 1}};
    const Vec3f x = Axis[0] * HalfExtents.x, y = Axis[1] * HalfExtents.y, z = Axis[2] * HalfExtents.z;
    for (s32 i = 0; i < 8; ++i) out[i] = Centre + x * Sides[i].x + y * Sides[i].y + z * Sides[i].z;
}

void Box_Z::MatMulHasScale(const Box_Z& src, const Mat4x4& m, f32 scale, f32 invScale) {
    for (s32 i = 0; i < 3; ++i) Axis[i] = m.MulWithoutTrans(src.Axis[i]) * invScale;
    Centre = m * src.Centre;
    HalfExtents = src.HalfExtents * scale;
    BoundRadius = src.BoundRadius * scale;
}

Box_Z Box_Z::operator*(const Mat4x4& m) const {
    Box_Z out;
    // One row stands for all three, so the matrix must scale evenly, and not by 0.
    f32 scale = m.Row(0).GetNorm();
    out.MatMulHasScale(*this, m, scale, 1.0f / scale);
    return out;
}

Box_Z Box_Z::MatMulNonUniformScale(const Mat4x4& m) const {
    Box_Z out;
    const Vec3f scale(m.Row(0).GetNorm(), m.Row(1).GetNorm(), m.Row(2).GetNorm());
    out.Axis[0] = m.MulWithoutTrans(Axis[0]) / scale.x;
    out.Axis[1] = m.MulWithoutTrans(Axis[1]) / scale.y;
    out.Axis[2] = m.MulWithoutTrans(Axis[2]) / scale.z;
    out.Centre = m * Centre;
    out.HalfExtents.Set(HalfExtents.x * scale.x, HalfExtents.y * scale.y, HalfExtents.z * scale.z);
    // No single factor fits the old radius: half extents 1, 2, 3 scaled by 2, 1, 1 become 2, 2, 3,
    // with the root of 17 as radius.
    out.BoundRadius = out.HalfExtents.GetNorm();
    return out;
}

bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box) {
    const Vec3f local = box.ToLocal(sphere.Centre), half = box.HalfExtents;
    // How far the centre is beyond the faces, 0 between them. With half extents of 1, a centre at
    // (4, 5, 0) is (3, 4, 0) outside, so a sphere of radius 5 just touches, which counts.
    const Vec3f outside(Max(Abs(local.x) - half.x, 0.0f), Max(Abs(local.y) - half.y, 0.0f),
                        Max(Abs(local.z) - half.z, 0.0f));
    return outside.GetNorm2() <= sphere.Radius * sphere.Radius;
}

// The caller must set report.Dist first: it is the limit going in and the new distance coming out.
// A contact beyond it leaves the report unchanged and answers false.
bool SphereVsBox(const Sphere_Z& sphere, const Box_Z& box, CollisionReport_Z& report) {
    constexpr f32 OnSurface2 = 1e-5f;
    const Vec3f place = box.ToLocal(sphere.Centre);
    const f32 local[3] = {place.x, place.y, place.z};
    const f32 half[3] = {box.HalfExtents.x, box.HalfExtents.y, box.HalfExtents.z};
    Vec3f way = VEC3F_NULL; // from the box to the centre
    for (s32 i = 0; i < 3; ++i) way += box.Axis[i] * (local[i] - Clamp(local[i], -half[i], half[i]));
    const f32 distance2 = way.GetNorm2();
    if (distance2 > sphere.Radius * sphere.Radius) return false;

    // Below about 0.003 the way is too short to give a reliable direction, so such a centre is
    // treated as inside.
    if (distance2 > OnSurface2) {
        const f32 distance = std::sqrt(distance2);
        if (distance > report.Dist) return false;
        report.Dist = distance;
        report.Normal = Vec4f(way / distance);
        report.Point = Vec4f(sphere.Centre - way);
        return true;
    }

    // The centre is inside: out through the nearest face.
    s32 axis = 0;
    for (s32 i = 1; i < 3; ++i)
        if (half[i] - Abs(local[i]) < half[axis] - Abs(local[axis])) axis = i;
    const f32 depth = half[axis] - Abs(local[axis]);
    if (depth + sphere.Radius > report.Dist) return false;
    const f32 side = local[axis] > 0 ? 1.0f : local[axis] < 0 ? -1.0f : 0.0f;
    const Vec3f normal = box.Axis[axis] * side;
    // The way along the normal until the sphere only touches the face: half extent 1, local 0.75
    // and radius 0.5 give 0.25 + 0.5 = 0.75.
    report.Dist = depth + sphere.Radius;
    report.Normal = Vec4f(normal);
    report.Point = Vec4f(sphere.Centre - normal * (sphere.Radius + depth * 0.5f));
    return true;
}

Box_Z& Box_Z::operator=(const FastBox_Z& box) {
    for (s32 i = 0; i < 3; ++i) Axis[i] = box.Rot.Row(i);
    Centre = Vec3f(box.Centre);
    HalfExtents = Vec3f(box.HalfExtents);
    BoundRadius = box.BoundRadius;
    return *this;
}

void FastBox_Z::Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre,
                    const Vec3f& halfExtents) {
    Rot = {};
    Rot.SetRow(0, axis0);
    Rot.SetRow(1, axis1);
    Rot.SetRow(2, axis2);
    Rot.Transp(RotT);
    Centre = Vec4f(centre, 0.0f);
    HalfExtents = Vec4f(halfExtents, 0.0f);
    BoundRadius = halfExtents.GetNorm();
}

FastBox_Z& FastBox_Z::operator=(const Box_Z& box) {
    Set(box.Axis[0], box.Axis[1], box.Axis[2], box.Centre, box.HalfExtents);
    // Must come after Set, which has just worked out a radius from the half extents; the box's own
    // radius replaces it.
    BoundRadius = box.BoundRadius;
    return *this;
}

void FastBox_Z::GetVtx(Vec3f (&out)[8]) const {
    Box_Z box;
    box = *this;
    box.GetVtx(out);
}
