/// The format in which the console stores sound: frames of 8 bytes for 14 samples. A frame's first byte names one of
/// eight predictors and a scale. Each nibble after it, the high one first, corrects what is predicted from the last two
/// samples.
#pragma once

#include "NumberTypes.h"
#include <algorithm>
#include <array>

inline constexpr u32 AdpcmFrameBytes = 8, AdpcmFrameSamples = 14;

/// For each predictor, the weights of the last sample and of the one before it; 2048 stands for 1.
using AdpcmCoefficients = std::array<s16, 16>;

struct AdpcmHistory {
    s16 last = 0, beforeLast = 0;

    /// The prediction for the next sample, times 2048.
    s64 predict(const AdpcmCoefficients& weights, u32 predictor) const {
        return s64{weights[2 * predictor]} * last + s64{weights[2 * predictor + 1]} * beforeLast;
    }
    /// The next sample. `correction`: from -8 to 7.
    s16 decode(const AdpcmCoefficients& weights, u8 header, s32 correction) {
        const s64 sum = correction * (2048 << (header & 15)) + predict(weights, header >> 4 & 7);
        beforeLast = last;
        return last = s16(std::clamp<s64>(sum >> 11, -32768, 32767));
    }
};
