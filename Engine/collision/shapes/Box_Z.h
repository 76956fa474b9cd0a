/// Boxes: oriented ones in space, and the rectangle on the ground.
#pragma once

#include "Sphere_Z.h"

struct FastBox_Z;

struct Box_Z {
    Vec3f Axis[3]; ///< unit, at right angles to each other
    Vec3f Centre;
    Vec3f HalfExtents; ///< along the axes
    f32 BoundRadius;   ///< the length of HalfExtents

    static constexpr u32 FileSize = 64;
    /// Three rows, each with an axis and one coordinate of the centre; then half extents, bounding radius.
    void Load(DataReader_Z& in);
    Box_Z& operator=(const FastBox_Z& box);
    Box_Z() = default;
    Box_Z(const Box_Z&) = default;
    Box_Z& operator=(const Box_Z&) = default;

    Sphere_Z GetSphere() const { return {Centre, HalfExtents.GetNorm()}; }
    /// The point in the box's own coordinates.
    Vec3f ToLocal(const Vec3f& p) const;
    /// Points on its faces count as inside.
    bool Inside(const Vec3f& p) const;
    /// The four corners of the +Axis[1] face, then those of the opposite face in the same order.
    void GetVtx(Vec3f (&out)[8]) const;

    /// Sets the box to `src`, transformed by a matrix that scales by `scale` in all directions. `src` may be this box.
    void MatMulHasScale(const Box_Z& src, const Mat4x4& m, f32 scale, f32 invScale);
    /// The box, transformed by a matrix with one scale for all axes.
    Box_Z operator*(const Mat4x4& m) const;
    /// The box, transformed by a matrix that scales x, y and z differently. Only exact when the box's own axes are
    /// parallel to x, y and z, in this order.
    Box_Z MatMulNonUniformScale(const Mat4x4& m) const;
};

/// A box as the tests for rigid bodies need it: with its rotation in both directions.
struct FastBox_Z {
    Mat4x4 Rot;  ///< rows 0 to 2: the axes; all else 0
    Mat4x4 RotT; ///< its transpose
    Vec4f Centre;
    Vec4f HalfExtents;
    f32 BoundRadius;

    void Set(const Vec3f& axis0, const Vec3f& axis1, const Vec3f& axis2, const Vec3f& centre, const Vec3f& halfExtents);
    FastBox_Z& operator=(const Box_Z& box);
    FastBox_Z() = default;
    FastBox_Z(const FastBox_Z&) = default;
    FastBox_Z& operator=(const FastBox_Z&) = default;
    /// The corners, in the order of `Box_Z::GetVtx`.
    void GetVtx(Vec3f (&out)[8]) const;
};

/// A rectangle on the ground plane: x and z of the world.
struct Vec2fRect_Z {
    Vec2f Min, Max;

    /// Points on its edges count as inside.
    constexpr bool Inside(const Vec2f& p) const { return Min.x <= p.x && p.x <= Max.x && Min.y <= p.y && p.y <= Max.y; }
};
