/// Turning a direction by no more than an angle. Not from the tables: who turns a little in every frame would add up
/// their error, and drift.
#pragma once

#include "Exact_Z.h"
#include "Math_Z.h"

/// Unit vectors. Between opposite ones it turns about the vertical.
inline Vec3f TurnTowards(const Vec3f& from, const Vec3f& to, f32 maxAngle) {
    const f32 cosine = from * to;
    if (ExactAtan2((from ^ to).GetNorm(), cosine) <= maxAngle) return to;
    Vec3f side = to - from * cosine;
    if (!side.CNormalize()) side = VEC3F_UP ^ from;
    Vec3f turned = from * ExactCos(maxAngle) + side * ExactSin(maxAngle);
    turned.Normalize();
    return turned;
}

/// About the vertical, from -pi to pi; positive from the front towards +x.
inline f32 YawBetween(const Vec3f& from, const Vec3f& to) {
    return ExactAtan2(from.z * to.x - from.x * to.z, from.x * to.x + from.z * to.z);
}

inline Quat YawRotation(f32 yaw) { return {0, ExactSin(yaw / 2), 0, ExactCos(yaw / 2)}; }
