/// Calculations that the cameras share.
#pragma once

#include "Smooth_Z.h"
#include "Vectors_G.h"

constexpr f32 CameraDegree = Pi / 180;

/// The horizontal direction at right angles to `v`. A positive turn around it lifts `v`.
inline Vec3f SideOf(const Vec3f& v) { return Unit(v ^ VEC3F_UP); }

/// `v` without its component along `normal`, which may have any length.
Vec3f ConstrainTangentSpace(const Vec3f& v, Vec3f normal);
/// The same, but only when `v` points against `normal`.
Vec3f ConstrainInsideTangentSpace(const Vec3f& v, const Vec3f& normal);

/// Limits the angles at which a direction may point down and up, in radians.
void CAM_LimitAngle(Vec3f& direction, f32 downLimit, f32 upLimit);

/// `Smooth`, but with a change of at most `maxSpeed` per second.
f32 CAM_SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32 maxSpeed);
Vec3f CAM_SpeedSmooth(const Vec3f& from, const Vec3f& to, f32 rate, f32 dt, f32 maxSpeed);

/// Smooths towards `lead`, which itself moves to the target at `maxSpeed`. The result is never farther above or below
/// the target than `maxAbove` and `maxBelow`.
f32 SpeedSmooth(f32 from, f32 to, f32 rate, f32 dt, f32& lead, f32 maxSpeed, f32 maxAbove, f32 maxBelow);
