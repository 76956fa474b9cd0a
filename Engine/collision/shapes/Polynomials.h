/// The real roots of polynomials, in closed form. The first coefficient is the constant term, the last one that of the
/// highest power. SolveCubic and SolveQuartic answer the number of roots.
#pragma once

#include "Math_Z.h"

/// The first root is the largest.
s32 SolveCubic(const double (&c)[4], double (&roots)[3]);
/// The roots are in no particular order.
s32 SolveQuartic(const double (&c)[5], double (&roots)[4]);

/// The distance along a line to the first point where it meets a torus. The torus lies around the Y axis, with its
/// centre at (0, 0, 0). `radius`: from the axis to the middle of the tube. The answer is negative when the first point
/// lies behind `origin`, or when the line misses the torus.
f32 FirstHitOfTorus(const Vec3f& origin, const Vec3f& direction, f32 radius, f32 tubeRadius);
