#include "mixer.h"
#include "auxiliary_ram.h"
#include "clock.h"
#include "console_os.h"
#include "host_settings.h"

#include <SDL.h>
#include <algorithm>
#include <bit>
#include <cmath>
#include <fstream>
#include <functional>
#include <utility>

namespace {

constexpr size_t BlockSize = 256;
constexpr u16 DeviceBuffer = 512;    ///< samples: 16 ms
constexpr f32 RingOutDecay = 0.985f; ///< each sample

/// Holds down what is louder than its bend, and lets go within half a second.
class Limiter {
public:
    OutputSample operator()(const StereoSample& sum) {
        constexpr f32 Release = 0.9998f, Bend = 0.6f * Loudest;
        level = std::max({std::abs(sum.left) * Loudness, std::abs(sum.right) * Loudness, level * Release, Bend});
        f32 gain = Loudness;
        if (level > Bend) gain *= (Bend + (Loudest - Bend) * std::tanh((level - Bend) / (Loudest - Bend))) / level;
        return {s16(sum.left * gain), s16(sum.right * gain)};
    }

private:
    static constexpr f32 Loudest = 32'767;
    f32 level = 0;
};

struct Mixer {
    // Under the lock.
    std::vector<SoundSource*> sources;
    StereoSample ringing;
    Limiter limiter;
    bool isMono = false;
    bool records = false;
    std::vector<OutputSample> recorded;

    // The main thread's.
    bool started = false;
    SDL_AudioDeviceID device = 0;
    u64 mixedUntil = 0; ///< samples of the clock, while there is no device
    std::ofstream wav;
    u32 wavBytes = 0;
} mixer;

u64 samplesOfTheClock() { return ticks() * (MixerRate / 1000) / (TicksPerSecond / 1000); }

void mixBlock(std::span<OutputSample> out) {
    StereoSample block[BlockSize];
    const std::span<StereoSample> sums(block, out.size());
    std::lock_guard guard(mixerLock());
    for (StereoSample& sum : sums) {
        if (std::abs(mixer.ringing.left) + std::abs(mixer.ringing.right) < 1) break;
        sum = mixer.ringing = {mixer.ringing.left * RingOutDecay, mixer.ringing.right * RingOutDecay};
    }
    for (SoundSource* source : mixer.sources) source->addTo(sums);
    if (mixer.isMono)
        for (StereoSample& sum : sums) sum.left = sum.right = (sum.left + sum.right) / 2;
    std::ranges::transform(sums, out.begin(), std::ref(mixer.limiter));
    if (mixer.records) mixer.recorded.insert(mixer.recorded.end(), out.begin(), out.end());
}

void feedDevice(void*, Uint8* bytes, int size) {
    mix({reinterpret_cast<OutputSample*>(bytes), size_t(size) / sizeof(OutputSample)});
}

void openDevice() {
    SDL_AudioSpec wanted = {};
    wanted.freq = MixerRate;
    wanted.format = AUDIO_S16SYS;
    wanted.channels = 2;
    wanted.samples = DeviceBuffer;
    wanted.callback = feedDevice;
    if (SDL_InitSubSystem(SDL_INIT_AUDIO) == 0) mixer.device = SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0);
    if (mixer.device == 0) return reportProblem("No sound device (%s): playing in silence\n", SDL_GetError());
    SDL_PauseAudioDevice(mixer.device, 0);
}

/// Appends what was recorded, and tells the header.
void writeWav() {
    static_assert(std::endian::native == std::endian::little);
    const std::vector<OutputSample> samples = takeRecording();
    const auto write = [](const auto& array) {
        mixer.wav.write(reinterpret_cast<const char*>(std::data(array)), std::ssize(array) * sizeof array[0]);
    };
    const auto tag = [](const char(&text)[5]) { return u32(text[0] | text[1] << 8 | text[2] << 16 | text[3] << 24); };
    constexpr u32 PcmStereo = 1 | 2 << 16, SampleBytesAndBits = 4 | 16 << 16;
    mixer.wavBytes += u32(samples.size() * sizeof(OutputSample));
    const u32 header[] = {tag("RIFF"),   36 + mixer.wavBytes, tag("WAVE"), tag("fmt "),   16, PcmStereo, MixerRate,
                          MixerRate * 4, SampleBytesAndBits,  tag("data"), mixer.wavBytes};
    mixer.wav.seekp(0);
    write(header);
    mixer.wav.seekp(0, std::ios::end);
    write(samples);
    mixer.wav.flush();
}

void keepUpWithTheClock() {
    if (mixer.started && mixer.device == 0) {
        OutputSample unheard[BlockSize];
        for (const u64 now = samplesOfTheClock(); mixer.mixedUntil < now;) {
            const size_t count = std::min<u64>(now - mixer.mixedUntil, BlockSize);
            mixBlock({unheard, count});
            mixer.mixedUntil += count;
        }
    }
    if (mixer.wav.is_open()) writeWav();
}

} // namespace

void startMixer() {
    stopMixer();
    mixer.started = true;
    mixer.ringing = {};
    mixer.limiter = {};
    mixer.isMono = hostSettings().soundMode == SoundMode::Mono;
    if (!isClockVirtual()) openDevice();
    mixer.mixedUntil = samplesOfTheClock();
    addHeartbeat(keepUpWithTheClock);
}

void stopMixer() {
    if (mixer.device != 0) SDL_CloseAudioDevice(std::exchange(mixer.device, 0));
    mixer.started = false;
}

void addSoundSource(SoundSource* source) {
    std::lock_guard guard(mixerLock());
    mixer.sources.push_back(source);
}

void removeSoundSource(SoundSource* source) {
    std::lock_guard guard(mixerLock());
    std::erase(mixer.sources, source);
}

// Voices read auxiliary RAM while they are mixed.
std::mutex& mixerLock() { return auxiliaryRamLock(); }

void letRingOut(StereoSample last) {
    mixer.ringing.left += last.left;
    mixer.ringing.right += last.right;
}

void mix(std::span<OutputSample> out) {
    for (size_t done = 0; done < out.size(); done += BlockSize)
        mixBlock(out.subspan(done, std::min(BlockSize, out.size() - done)));
}

void startRecording(const std::filesystem::path& file) {
    stopRecording();
    if (!file.empty()) {
        mixer.wav.open(file, std::ios::binary);
        mixer.wavBytes = 0;
        if (!mixer.wav) return reportUnwritten(file);
    }
    std::lock_guard guard(mixerLock());
    mixer.records = true;
}

void stopRecording() {
    if (mixer.wav.is_open()) {
        writeWav();
        mixer.wav.close();
    }
    std::lock_guard guard(mixerLock());
    mixer.records = false;
    mixer.recorded.clear();
}

std::vector<OutputSample> takeRecording() {
    std::lock_guard guard(mixerLock());
    return std::exchange(mixer.recorded, {});
}
