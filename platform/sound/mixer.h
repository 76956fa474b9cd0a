/// Adds up everything that sounds and hands it to the loudspeakers.
///
/// With a sound device, its thread mixes whenever the device is hungry. Without one, while it takes nothing, and with
/// the virtual clock, each heartbeat mixes what the clock says has passed: sounds take as long and end as surely as
/// when they are heard.
#pragma once

#include "NumberTypes.h"
#include <filesystem>
#include <mutex>
#include <span>
#include <vector>

inline constexpr u32 MixerRate = 32'000; ///< samples a second

/// Discs and players keep their volumes low, so that much can sound at once: all is heard so many times louder. What is
/// then too loud is held down as a whole.
inline constexpr f32 Loudness = 5;

/// Before that. 32,767 is the loudest that can be heard.
struct StereoSample {
    f32 left = 0, right = 0;
};
struct OutputSample {
    s16 left = 0, right = 0;
};

class SoundSource {
public:
    /// Adds the next samples. Runs under the mixer's lock, on any thread.
    virtual void addTo(std::span<StereoSample> out) = 0;

protected:
    ~SoundSource() = default;
};

/// A machine without a sound device gets one line in the log, and plays on in silence.
void startMixer();
/// False when the device hangs, and keeps its thread.
bool stopMixer();
void addSoundSource(SoundSource* source);
void removeSoundSource(SoundSource* source);
/// Held while mixing. Whoever else takes it only copies: the sound device must never wait for real work.
std::mutex& mixerLock();
/// For a source that breaks off in the middle of a wave, under the lock: its last sample dies away without a click.
void letRingOut(StereoSample last);

/// The next samples of all sources.
void mix(std::span<OutputSample> out);

/// Keeps what is mixed from now on: in a WAV file that is whole at every heartbeat, or without one for takeRecording.
void startRecording(const std::filesystem::path& file = {});
void stopRecording();
/// What was mixed since the last call.
std::vector<OutputSample> takeRecording();
