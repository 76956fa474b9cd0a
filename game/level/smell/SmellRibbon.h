/// Draws the smell trail: ribbons that waver along a curve, with sparkles.
#pragma once

#include "Math_Z.h"

class Spline_Z;
struct DrawInfo_Z;

/// `path` is in world space, and drawn in more detail near `hero`. `strength` goes from 0 to 1.
void DrawSmelloSpline(const DrawInfo_Z& info, const Spline_Z& path, const Vec3f& hero, f32 time, f32 strength);
