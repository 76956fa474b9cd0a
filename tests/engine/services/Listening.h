/// Tones for tests to play, and measurements of the mixer's output.
#pragma once

#include "SoundWriter.h"
#include "mixer.h"
#include <cmath>
#include <numbers>

/// A plain tone. `level` is its peak in the mixer's output at full volume.
inline Samples Sine(double hertz, size_t count, f32 level = 0.5f) {
    Samples samples(count);
    for (size_t i = 0; i < count; ++i)
        samples[i] = level / Loudness * f32(std::sin(2 * std::numbers::pi * hertz * double(i) / SampleRate));
    return samples;
}

/// The left or the right side of a recording.
struct Heard {
    Heard(const std::vector<OutputSample>& recording, s16 OutputSample::*side) {
        for (const OutputSample& sample : recording) samples.push_back(sample.*side / 32768.0);
    }

    double Peak() const {
        double peak = 0;
        for (const double sample : samples) peak = std::max(peak, std::abs(sample));
        return peak;
    }
    /// The pitch of a plain tone, in Hz.
    double Pitch() const {
        std::vector<size_t> rises;
        for (size_t i = 1; i < samples.size(); ++i)
            if (samples[i - 1] < 0 && samples[i] >= 0) rises.push_back(i);
        return rises.size() < 2 ? 0 : double(rises.size() - 1) * MixerRate / double(rises.back() - rises.front());
    }
    /// The largest click in a tone of that pitch. Each sample of a pure tone follows from the two before it; a click is
    /// the difference from that value.
    double WorstClick(double hertz) const {
        const double weight = 2 * std::cos(2 * std::numbers::pi * hertz / MixerRate);
        double worst = 0;
        for (size_t i = 2; i < samples.size(); ++i)
            worst = std::max(worst, std::abs(samples[i] - weight * samples[i - 1] + samples[i - 2]));
        return worst;
    }

    std::vector<double> samples;
};

/// Everything that was recorded since takeRecording was last called.
struct Recording {
    std::vector<OutputSample> all = takeRecording();
    Heard left{all, &OutputSample::left}, right{all, &OutputSample::right};
};
