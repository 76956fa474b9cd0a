/// Turns directions by limited angles. These functions don't use the tables for sine and cosine: with a small turn in
/// every frame, the errors would add up.
#pragma once

#include "Exact_Z.h"
#include "Math_Z.h"

/// Turns `from` towards `to`, by at most `maxAngle`. Both are unit vectors. If they are opposite, turns to the left.
inline Vec3f TurnTowards(const Vec3f& from, const Vec3f& to, f32 maxAngle) {
    const f32 cosine = from * to;
    if (ExactAtan2((from ^ to).GetNorm(), cosine) <= maxAngle) return to;
    Vec3f side = to - from * cosine;
    if (!side.CNormalize()) side = VEC3F_UP ^ from;
    Vec3f turned = from * ExactCos(maxAngle) + side * ExactSin(maxAngle);
    turned.Normalize();
    return turned;
}

/// The angle around the vertical axis, from -pi to pi; positive from the front towards +x.
inline f32 YawBetween(const Vec3f& from, const Vec3f& to) {
    return ExactAtan2(from.z * to.x - from.x * to.z, from.x * to.x + from.z * to.z);
}

inline Quat YawRotation(f32 yaw) { return {0, ExactSin(yaw / 2), 0, ExactCos(yaw / 2)}; }
