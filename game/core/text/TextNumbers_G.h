/// Numbers in the words of scripts and levels. As much of a word counts as is a number; a word that is none gives 0.
#pragma once

#include "NumberTypes.h"
#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <limits>

/// The nearest that fits.
inline s32 IntIn(const char* word) {
    using Limits = std::numeric_limits<s32>;
    return s32(std::clamp<long>(std::strtol(word, nullptr, 10), Limits::min(), Limits::max()));
}

/// Always finite.
inline f32 RealIn(const char* word) {
    const f32 value = std::strtof(word, nullptr);
    return std::isfinite(value) ? value : 0;
}
