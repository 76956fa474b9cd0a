/// Adds up all sounds and sends them to the loudspeakers.
///
/// With a sound device, the device's thread mixes whenever the device needs samples. Without a device, while the device
/// takes no samples, and with the virtual clock, the main thread mixes instead: at each heartbeat (clock.h), it mixes
/// the samples for the time that has passed. Nobody hears these samples, but the sounds still end on time.
#pragma once

#include "NumberTypes.h"
#include <array>
#include <filesystem>
#include <mutex>
#include <span>
#include <vector>

inline constexpr u32 MixerRate = 32'000; ///< samples a second

/// Volumes on discs and in the settings are low, so that many sounds fit in at once. The mixer makes everything louder
/// by this factor, and lowers the whole sum when it is too loud.
inline constexpr f32 Loudness = 5;

/// The loudspeakers. What comes from no direction, such as a film's sound, only uses those in front.
enum : u8 { FrontLeft, FrontRight, BackLeft, BackRight, SpeakerCount };
/// One sample for each loudspeaker, before Loudness is applied. Afterwards, 32,767 is the loudest.
using MixedSample = std::array<f32, SpeakerCount>;

struct OutputSample {
    s16 left = 0, right = 0;
};

class SoundSource {
public:
    /// Adds the next samples. Runs under the mixer's lock, on any thread.
    virtual void addTo(std::span<MixedSample> out) = 0;

protected:
    ~SoundSource() = default;
};

/// Starts the mixer. In real time, it also opens the sound device. If there is none, the log says so in one line, and
/// the program continues in silence.
void startMixer();
/// False when the device hangs; its thread then keeps running.
bool stopMixer();
void addSoundSource(SoundSource* source);
void removeSoundSource(SoundSource* source);
/// The lock that is held while mixing. Hold it only briefly, for example to copy something: the sound device must never
/// wait long.
std::mutex& mixerLock();
/// For a source that stops in the middle of a wave: fades its last sample out, so that there is no click. Call it under
/// the lock.
void letRingOut(const MixedSample& last);
/// Whether the sound device has loudspeakers behind the listener. If not, sources may only use those in front.
bool hasSpeakersBehind();

/// Mixes the next samples of all sources. `pairs` is the number of entries in `out` for each sample: 1, or 3 for six
/// loudspeakers. These are the front, the centre and the bass (both silent), and the back.
void mix(std::span<OutputSample> out, size_t pairs = 1);

/// Starts to record what is mixed. While it records, there is no surround sound. With `file`, the samples go into a
/// WAV file, which is valid after every heartbeat. Without it, takeRecording answers them.
void startRecording(const std::filesystem::path& file = {});
void stopRecording();
/// What was mixed since the last call.
std::vector<OutputSample> takeRecording();
