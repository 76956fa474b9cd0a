/// Small steps with vectors that the whole game takes.
#pragma once

#include "Math_Z.h"

/// Of length 1; what is too short to have a direction stays as it is.
inline Vec3f Unit(Vec3f v) {
    v.CNormalize();
    return v;
}

inline Vec3f Level(const Vec3f& v) { return {v.x, 0, v.z}; }
