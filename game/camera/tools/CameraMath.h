/// The arithmetic that the cameras share.
#pragma once

#include "Smooth_Z.h"
#include "Vectors_G.h"

constexpr f32 CameraDegree = Pi / 180;

/// Level, and upright on `v`: a positive turn about it lifts `v`.
inline Vec3f SideOf(const Vec3f& v) { return Unit(v ^ VEC3F_UP); }

/// `v` without its part along `normal`, which may have any length.
Vec3f ConstrainTangentSpace(const Vec3f& v, Vec3f normal);
/// The same, but only when `v` goes against `normal`.
Vec3f ConstrainInsideTangentSpace(const Vec3f& v, const Vec3f& normal);

/// Limits how far a direction points down and up, in radians.
void CAM_LimitAngle(Vec3f& direction, f32 downLimit, f32 upLimit);

/// `Smooth`, but no faster than `maxSpeed` a second.
f32 CAM_SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32 maxSpeed);
Vec3f CAM_SpeedSmooth(const Vec3f& from, const Vec3f& to, f32 rate, f32 dt, f32 maxSpeed);

/// Follows `lead`, which runs ahead to the target at `maxSpeed`; yet it is never left farther above or below the target
/// than allowed.
f32 SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32& lead, f32 maxSpeed, f32 maxAbove, f32 maxBelow);
