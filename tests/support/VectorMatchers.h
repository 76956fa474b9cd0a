/// Compares points and directions:  EXPECT_THAT(lamp->GetPosition(), IsAt(1, 2, 3));
/// The tolerance allows for the errors of the trigonometric tables.
#pragma once

#include "Math_Z.h"
#include <gmock/gmock.h>

MATCHER_P3(IsAt, x, y, z, "") {
    const Vec3f got{arg.x, arg.y, arg.z};
    *result_listener << "which is (" << got.x << ", " << got.y << ", " << got.z << ")";
    return (got - Vec3f(f32(x), f32(y), f32(z))).GetNorm() < 6e-3f;
}
/// The same with a vector.
inline auto IsAt(const Vec3f& expected) { return IsAt(expected.x, expected.y, expected.z); }
