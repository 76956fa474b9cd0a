/// The real roots of polynomials, in closed form. The first coefficient is the constant term, the last one that of the
/// highest power. The functions answer the number of roots, which are in no particular order.
#pragma once

#include "Math_Z.h"

s32 SolveCubic(const double (&c)[4], double (&roots)[3]);
s32 SolveQuartic(const double (&c)[5], double (&roots)[4]);

/// How far along a line it first hits a torus around the Y axis. `radius`: from the axis to the middle of the tube.
/// Negative when that point lies behind the origin, or when there is none.
f32 FirstHitOfTorus(const Vec3f& origin, const Vec3f& direction, f32 radius, f32 tubeRadius);
