/// Real roots in closed form. Coefficients start with the constant one; roots come in no order; the answer is their
/// number.
#pragma once

#include "Math_Z.h"

s32 SolveCubic(const double (&c)[4], double (&roots)[3]);
s32 SolveQuartic(const double (&c)[5], double (&roots)[4]);

/// How far along a line it first meets a ring around the Y axis, whose tube has its middle at `radius`. Negative when
/// that lies behind the origin, or nowhere.
f32 FirstHitOfTorus(const Vec3f& origin, const Vec3f& direction, f32 radius, f32 tubeRadius);
