#include "clock.h"
#include "mixer.h"
#include <algorithm>
#include <cmath>
#include <gtest/gtest.h>

namespace {

/// A tone of one kilohertz.
struct Tone : SoundSource {
    f32 level = 0;
    u32 at = 0;
    void addTo(std::span<StereoSample> out) override {
        for (StereoSample& sum : out) sum.left += level * std::sin(f32(at++) * 6.2831853f * 1000 / MixerRate);
    }
};

} // namespace

TEST(Mixer, WhatIsTooLoudIsHeldDownWithoutBeingCutOff) {
    startClock(ClockMode::Virtual, 50);
    startMixer();
    Tone tone;
    addSoundSource(&tone);
    f32 before = 0;
    for (f32 level : {100.0f, 3000.0f, 10'000.0f, 100'000.0f}) {
        tone.level = level;
        std::vector<OutputSample> second(MixerRate);
        mix(second);
        // Of a tone that is cut off, nearly all is as loud as its peak.
        f32 peak = 0, power = 0;
        for (const OutputSample& sample : std::span(second).last(3200)) {
            peak = std::max(peak, std::abs(f32(sample.left)));
            power += f32(sample.left) * f32(sample.left) / 3200;
        }
        EXPECT_NEAR(std::sqrt(power) / peak, std::sqrt(0.5f), 0.02f) << level;
        EXPECT_GT(peak, std::exchange(before, peak)) << level;
    }
    removeSoundSource(&tone);
    stopMixer();
}
