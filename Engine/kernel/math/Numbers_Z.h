/// Conversions and small helpers for numbers.
#pragma once

#include "NumberTypes.h"
#include <cmath>
#include <limits>

/// Truncates toward zero. A value outside the range of `Int` gives the nearest end of it; NaN gives 0.
template <class Int>
constexpr Int TruncTo(f32 value) {
    // The smallest float that is too large: 2^digits.
    constexpr f32 Above = f32(u64(1) << std::numeric_limits<Int>::digits);
    constexpr f32 Lowest = f32(std::numeric_limits<Int>::min());
    if (value != value) return 0;
    if (value >= Above) return std::numeric_limits<Int>::max();
    if (value <= Lowest) return std::numeric_limits<Int>::min();
    return Int(value);
}
constexpr s32 TruncToS32(f32 value) { return TruncTo<s32>(value); }
constexpr u32 TruncToU32(f32 value) { return TruncTo<u32>(value); }
constexpr s16 TruncToS16(f32 value) { return TruncTo<s16>(value); }
constexpr s8 TruncToS8(f32 value) { return TruncTo<s8>(value); }
constexpr u8 TruncToU8(f32 value) { return TruncTo<u8>(value); }

template <class T>
constexpr T Min(T a, T b) {
    return a < b ? a : b;
}
template <class T>
constexpr T Max(T a, T b) {
    return a > b ? a : b;
}
template <class T>
constexpr T Clamp(T value, T low, T high) {
    return value <= low ? low : (value >= high ? high : value);
}
inline f32 Abs(f32 value) { return std::fabs(value); }

/// Rounds up to a multiple of `to`, which is a power of two.
constexpr u32 AlignUp(u32 value, u32 to) { return (value + to - 1) & ~(to - 1); }
