/// What line casts and sweeps ask with.
#pragma once

#include "Math_Z.h"

constexpr f32 NoLength = 1e-6f; ///< of a way or a raw normal: too short to have a direction

/// A ray of finite length.
struct Segment_Z {
    Vec3f Origin;
    f32 Length;
    Vec3f Direction; ///< unit; two equal points leave it null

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
/// The matrix scales uniformly.
Segment_Z operator*(const Mat4x4& m, const Segment_Z& s);

/// A sphere moving along a segment.
struct Capsule_Z : Segment_Z {
    f32 Radius;

    Capsule_Z() = default;
    Capsule_Z(const Vec3f& from, const Vec3f& to, f32 radius) : Segment_Z(from, to), Radius(radius) {}
};
/// The matrix scales uniformly.
Capsule_Z operator*(const Mat4x4& m, const Capsule_Z& c);

/// Between the endless lines through both segments. Unless they are parallel, its sign tells on which side they pass.
f32 DistLineLine(const Segment_Z& a, const Segment_Z& b);

/// On the ground plane; the polygon closes itself. Of its edges the right and the upper ones belong to it.
bool IsPointInNPoly(const Vec2f& point, const Vec2f* polygon, s32 count);
