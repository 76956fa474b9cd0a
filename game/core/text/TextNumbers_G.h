/// Functions that read the numbers in scripts and levels. Only the number at the beginning of a word counts; a word
/// without one gives 0.
#pragma once

#include "NumberTypes.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

/// Reads a whole number. If it is too large or too small for an s32, answers the largest or the smallest s32.
inline s32 IntIn(const char* word) {
    using Limits = std::numeric_limits<s32>;
    return s32(std::clamp<long>(std::strtol(word, nullptr, 10), Limits::min(), Limits::max()));
}

/// Always finite.
inline f32 RealIn(const char* word) {
    const f32 value = std::strtof(word, nullptr);
    return std::isfinite(value) ? value : 0;
}
