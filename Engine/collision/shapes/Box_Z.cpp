/*
 * Loads, tests and transforms boxes that can be turned any way, and converts them between a plain
 * form and one that holds its axes as a matrix along with the transpose. The tests compare
 * projections on the axes with the half extents, which only works while the axes have unit length.
 * The transforms therefore take the scale out of the axes and put it into the extents.
 */
#include "Box_Z.h"
#include "DataReader_Z.h"

void Box_Z::Load(DataReader_Z& in) {
    f32 centre[3];
    // The centre is interleaved with the axes in the data: one component of it follows each axis.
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
    // A point exactly on a face counts as inside.
    return Abs(local.x) <= HalfExtents.x && Abs(local.y) <= HalfExtents.y && Abs(local.z) <= HalfExtents.z;
}

void Box_Z::GetVtx(Vec3f (&out)[8]) const {
    // The four corners on the positive side of axis 1 go round in a ring, and the other four
    // repeat that order, so corner i + 4 is across from corner i.
    static constexpr Vec3f Sides[8] = {{1, 1, 1},  {1, 1, -1},  {-1, 1, -1},  {-1, 1, 1},
                                       {1, -1, 1}, {1, -1, -1}, {-1, -1, -1}, {-1, -1, 1}};
    const Vec3f x = Axis[0] * HalfExtents.x, y = Axis[1] * HalfExtents.y, z = Axis[2] * HalfExtents.z;
    for (s32 i = 0; i < 8; ++i) out[i] = Centre + x * Sides[i].x + y * Sides[i].y + z * Sides[i].z;
}

// `invScale` must be 1 / `scale`, or the axes lose their unit length.
void Box_Z::MatMulHasScale(const Box_Z& src, const Mat4x4& m, f32 scale, f32 invScale) {
    for (s32 i = 0; i < 3; ++i) Axis[i] = m.MulWithoutTrans(src.Axis[i]) * invScale;
    Centre = m * src.Centre;
    HalfExtents = src.HalfExtents * scale;
    BoundRadius = src.BoundRadius * scale;
}

Box_Z Box_Z::operator*(const Mat4x4& m) const {
    Box_Z out;
    // The first row stands for all three, so the matrix must scale evenly.
    f32 scale = m.Row(0).GetNorm();
    out.MatMulHasScale(*this, m, scale, 1.0f / scale);
    return out;
}

Box_Z Box_Z::MatMulNonUniformScale(const Mat4x4& m) const {
    Box_Z out;
    const Vec3f scale(m.Row(0).GetNorm(), m.Row(1).GetNorm(), m.Row(2).GetNorm());
    // Each axis is divided by the scale of the matrix row with the same index, which gives unit
    // length when the box's axes line up with the matrix's own.
    out.Axis[0] = m.MulWithoutTrans(Axis[0]) / scale.x;
    out.Axis[1] = m.MulWithoutTrans(Axis[1]) / scale.y;
    out.Axis[2] = m.MulWithoutTrans(Axis[2]) / scale.z;
    out.Centre = m * Centre;
    out.HalfExtents.Set(HalfExtents.x * scale.x, HalfExtents.y * scale.y, HalfExtents.z * scale.z);
    // No single factor fits the radius here, so it is derived anew: extents (1, 2, 2) scaled by
    // (2, 1, 1) take it from 3 to about 3.46.
    out.BoundRadius = out.HalfExtents.GetNorm();
    return out;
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
    // Must follow `Set`, which derives a radius from the extents; the source's own may differ, as
    // `Load` reads it separately.
    BoundRadius = box.BoundRadius;
    return *this;
}

void FastBox_Z::GetVtx(Vec3f (&out)[8]) const {
    Box_Z box;
    box = *this;
    box.GetVtx(out);
}
