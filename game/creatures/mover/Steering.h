/// Turning a direction by no more than an angle. Not from the tables: who turns a little in every frame would add up
/// their error, and drift.
#pragma once

#include "Math_Z.h"

/// Unit vectors. Between opposite ones it turns about the vertical.
inline Vec3f TurnTowards(const Vec3f& from, const Vec3f& to, f32 maxAngle) {
    const f32 cosine = from * to;
    if (std::atan2((from ^ to).GetNorm(), cosine) <= maxAngle) return to;
    Vec3f side = to - from * cosine;
    if (!side.CNormalize()) side = VEC3F_UP ^ from;
    Vec3f turned = from * std::cos(maxAngle) + side * std::sin(maxAngle);
    turned.Normalize();
    return turned;
}

/// About the vertical, from -pi to pi; positive from the front towards +x.
inline f32 YawBetween(const Vec3f& from, const Vec3f& to) {
    return std::atan2(from.z * to.x - from.x * to.z, from.x * to.x + from.z * to.z);
}

inline Quat YawRotation(f32 yaw) { return {0, std::sin(yaw / 2), 0, std::cos(yaw / 2)}; }
