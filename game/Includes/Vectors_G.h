/// Small vector operations that the whole game uses.
#pragma once

#include "Math_Z.h"

/// Answers `v` with length 1. If it is too short to have a direction, it stays as it is.
inline Vec3f Unit(Vec3f v) {
    v.CNormalize();
    return v;
}

inline Vec3f Level(const Vec3f& v) { return {v.x, 0, v.z}; }
