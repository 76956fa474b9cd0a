/// The shapes of line casts and sweeps.
#pragma once

#include "Math_Z.h"

constexpr f32 NoLength = 1e-6f; ///< a vector of this length or less has no direction

/// A ray of finite length.
struct Segment_Z {
    Vec3f Origin;
    f32 Length;
    Vec3f Direction; ///< unit; null when both ends are equal

    Segment_Z() = default;
    Segment_Z(const Vec3f& from, const Vec3f& to);
    static Segment_Z Along(const Vec3f& origin, const Vec3f& direction, f32 length) {
        Segment_Z segment;
        segment.Origin = origin, segment.Direction = direction, segment.Length = length;
        return segment;
    }
    Vec3f At(f32 distance) const { return Origin + Direction * distance; }
    Vec3f GetEnd() const { return At(Length); }
};
/// The matrix must scale all axes equally.
Segment_Z operator*(const Mat4x4& m, const Segment_Z& s);

/// A sphere moving along a segment.
struct Capsule_Z : Segment_Z {
    f32 Radius;

    Capsule_Z() = default;
    Capsule_Z(const Vec3f& from, const Vec3f& to, f32 radius) : Segment_Z(from, to), Radius(radius) {}
};
/// The matrix must scale all axes equally.
Capsule_Z operator*(const Mat4x4& m, const Capsule_Z& c);

/// The distance between the infinite lines through both segments. Unless they are parallel, its sign tells on which
/// side they pass each other.
f32 DistLineLine(const Segment_Z& a, const Segment_Z& b);

/// Whether a point is in a polygon on the ground plane, whose last point is joined to the first. Points on the right
/// and the upper edges count as inside, those on the other edges don't.
bool IsPointInNPoly(const Vec2f& point, const Vec2f* polygon, s32 count);
