/// Sine, cosine and so on, with the same results on every system. In the C library's float functions, the last bit
/// depends on its version and on the processor; these functions compute in double precision and round once.
/// Code that moves something or builds a disc must call these functions or those of Trigo_Z.h, which are less exact,
/// but also give the same results on every system.
#pragma once

#include "NumberTypes.h"
#include <cmath>

inline f32 ExactSin(f32 angle) { return f32(std::sin(double(angle))); }
inline f32 ExactCos(f32 angle) { return f32(std::cos(double(angle))); }
/// The angle of the vector (x, y), in [-pi, pi]; y comes first.
inline f32 ExactAtan2(f32 y, f32 x) { return f32(std::atan2(double(y), double(x))); }
inline f32 ExactExp(f32 value) { return f32(std::exp(double(value))); }
inline f32 ExactLog(f32 value) { return f32(std::log(double(value))); }
inline f32 ExactPow(f32 base, f32 exponent) { return f32(std::pow(double(base), double(exponent))); }
