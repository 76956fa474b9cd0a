#include "mixer.h"
#include "auxiliary_ram.h"
#include "clock.h"
#include "console_os.h"
#include "host_settings.h"

#include <SDL.h>
#include <algorithm>
#include <atomic>
#include <bit>
#include <cmath>
#include <fstream>
#include <functional>
#include <memory>
#include <semaphore>
#include <string_view>
#include <thread>
#include <utility>

namespace {

constexpr size_t BlockSize = 256;
constexpr u16 DeviceBuffer = 512;    ///< samples: 16 ms
constexpr f32 RingOutDecay = 0.985f; ///< a sound that rings out gets weaker by this factor with each sample
/// If the sound device takes nothing for this many samples (half a second), the mixer goes on without it.
constexpr u64 Patience = MixerRate / 2;
/// If it takes nothing for this many seconds, it counts as lost.
constexpr u32 SecondsUntilLost = 10;

/// Lowers sound that is louder than `Bend`, and returns to the full volume within half a second.
class Limiter {
public:
    /// Answers the factor for the next sample.
    f32 operator()(const MixedSample& sum) {
        constexpr f32 Release = 0.9998f, Bend = 0.6f * Loudest;
        level = std::max(level * Release, Bend);
        for (const f32 side : sum) level = std::max(level, std::abs(side) * Loudness);
        f32 gain = Loudness;
        if (level > Bend) gain *= (Bend + (Loudest - Bend) * std::tanh((level - Bend) / (Loudest - Bend))) / level;
        return gain;
    }

private:
    static constexpr f32 Loudest = 32'767;
    f32 level = 0;
};

/// Two signals: `unwanted` tells serveDevice to stop, and `closed` is its answer. That may take long, because
/// serveDevice may hang for as long as a sound server does.
struct Device {
    std::counting_semaphore<> unwanted{0}, closed{0};
};

struct Mixer {
    // Protected by mixerLock().
    std::vector<SoundSource*> sources;
    MixedSample ringing = {};
    Limiter limiter;
    bool isMono = false;
    std::atomic<bool> records = false;
    std::vector<OutputSample> recorded;
    bool isTaken = false; ///< true: a sound device takes the samples and sets the pace; false: the clock does
    u64 mixedUntil = 0;   ///< in samples since the clock started

    std::atomic<size_t> pairs = 1; ///< the sound device's loudspeakers, as for mix()

    // Only the main thread uses these.
    bool started = false;
    std::shared_ptr<Device> device;
    std::ofstream wav;
    u32 wavBytes = 0;
} mixer;

u64 samplesOfTheClock() { return ticks() * (MixerRate / 1000) / (TicksPerSecond / 1000); }

/// Does the work of mix() for at most BlockSize samples. Call it while you hold mixerLock().
void mixBlock(std::span<OutputSample> out, size_t pairs = 1) {
    MixedSample block[BlockSize] = {};
    const std::span<MixedSample> sums(block, out.size() / pairs);
    for (MixedSample& sum : sums) {
        f32 rest = 0;
        for (const f32 side : mixer.ringing) rest += std::abs(side);
        if (rest < 1) break;
        for (f32& side : mixer.ringing) side *= RingOutDecay;
        sum = mixer.ringing;
    }
    for (SoundSource* source : mixer.sources) source->addTo(sums);
    if (mixer.isMono)
        for (MixedSample& sum : sums) sum[FrontLeft] = sum[FrontRight] = (sum[FrontLeft] + sum[FrontRight]) / 2;
    for (auto to = out.begin(); const MixedSample& sum : sums) {
        const f32 gain = mixer.limiter(sum);
        to[0] = {s16(sum[FrontLeft] * gain), s16(sum[FrontRight] * gain)};
        if (pairs > 1) to[1] = {}, to[2] = {s16(sum[BackLeft] * gain), s16(sum[BackRight] * gain)};
        if (mixer.records) mixer.recorded.push_back(to[0]);
        to += std::ptrdiff_t(pairs);
    }
}

/// Mixes the samples for the time that has passed on the clock. Nobody hears them. Call under the lock.
void followTheClock() {
    OutputSample unheard[BlockSize];
    for (const u64 now = samplesOfTheClock(); mixer.mixedUntil < now;) {
        const size_t count = std::min<u64>(now - mixer.mixedUntil, BlockSize);
        mixBlock({unheard, count});
        mixer.mixedUntil += count;
    }
}

/// Gives the sound device its next samples. After a pause, they start at the last value that the device took and glide
/// to the new sound, because a jump would click.
void feedDevice(void* lastTaken, Uint8* bytes, int size) {
    const std::span out(reinterpret_cast<OutputSample*>(bytes), size_t(size) / sizeof(OutputSample));
    const std::span last(static_cast<OutputSample*>(lastTaken), mixer.pairs);
    bool comesBack;
    {
        std::lock_guard guard(mixerLock());
        comesBack = !std::exchange(mixer.isTaken, true);
        if (comesBack) followTheClock();
        mixer.mixedUntil = samplesOfTheClock();
    }
    mix(out, last.size());
    if (comesBack) {
        const auto glide = [](s16 from, s16 to, f32 rest) { return s16(f32(to) + f32(from - to) * rest); };
        f32 rest = 1;
        for (size_t i = 0; i < out.size(); ++i) {
            const OutputSample& from = last[i % last.size()];
            out[i] = {glide(from.left, out[i].left, rest), glide(from.right, out[i].right, rest)};
            if (&from == &last.back()) rest *= RingOutDecay;
        }
    }
    std::ranges::copy(out.last(last.size()), last.begin());
}

void sayNothing(const char* file, int line, const char* function, int error, const char* format, ...) {}

/// Silences ALSA. Without a device, it would write many lines to the terminal, and one line of ours is enough.
void hushAlsa() {
    void* const alsa = SDL_LoadObject("libasound.so.2");
    void* const setHandler = alsa ? SDL_LoadFunction(alsa, "snd_lib_error_set_handler") : nullptr;
    if (setHandler) reinterpret_cast<int (*)(decltype(&sayNothing))>(setHandler)(sayNothing);
}

/// Opens the sound device, and opens it again after it was lost. Runs on a thread of its own.
void serveDevice(const std::shared_ptr<Device>& device) {
    hushAlsa();
    const char* driver = nullptr; // null: the first one that works
    for (bool isOver = false; !isOver;) {
        OutputSample lastTaken[3];
        SDL_AudioSpec wanted = {};
        wanted.freq = MixerRate;
        wanted.format = AUDIO_S16SYS;
        wanted.samples = DeviceBuffer;
        wanted.callback = feedDevice;
        wanted.userdata = lastTaken;
        const bool hasDriver = SDL_AudioInit(driver) == 0;
        const auto open = [&](u8 pairs) {
            mixer.pairs = pairs;
            wanted.channels = 2 * pairs;
            return hasDriver ? SDL_OpenAudioDevice(nullptr, 0, &wanted, nullptr, 0) : 0;
        };
        // Surround sound always needs six channels: of four, PulseAudio would take the last two for the centre and the
        // bass. Without a sound server, SDL can't tell how many loudspeakers there are, so just try.
        SDL_AudioSpec usual = {};
        const bool surrounds = hostSettings().soundMode == SoundMode::Surround &&
                               (SDL_GetDefaultAudioInfo(nullptr, &usual, 0) != 0 || usual.channels >= 4);
        SDL_AudioDeviceID id = surrounds ? open(3) : 0;
        if (id == 0) id = open(1);
        const bool wasNeverThere = id == 0 && !driver; // if true, don't try again: libpulse may complain each time
        if (id != 0)
            SDL_PauseAudioDevice(id, 0);
        else if (wasNeverThere)
            reportProblem("No sound device (%s): playing in silence\n", SDL_GetError());
        // Later attempts only use the sound server. With ALSA, the program would take the device, which the server
        // needs when it comes back. PipeWire may also run for videos alone; SDL would then wait for its sound for ever.
        if (!driver) {
            const char* const used = SDL_GetCurrentAudioDriver();
            driver = used && std::string_view(used) == "pipewire" ? "pipewire" : "pulseaudio";
        }

        // With SDL 3 below it, SDL 2 says "playing" even when the device is gone.
        const bool hadDevices = SDL_GetNumAudioDevices(0) > 0;
        u32 idleSeconds = 0;
        const auto isLost = [&] {
            return SDL_GetAudioDeviceStatus(id) != SDL_AUDIO_PLAYING || idleSeconds >= SecondsUntilLost ||
                   (hadDevices && SDL_GetNumAudioDevices(0) <= 0);
        };
        do {
            isOver = device->unwanted.try_acquire_for(std::chrono::seconds(1));
            std::lock_guard guard(mixerLock());
            idleSeconds = mixer.isTaken ? 0 : idleSeconds + 1;
        } while (!isOver && (wasNeverThere || !isLost()));
        SDL_CloseAudioDevice(id);
        SDL_AudioQuit();
        std::lock_guard guard(mixerLock());
        mixer.isTaken = false;
        mixer.pairs = 1;
    }
    device->closed.release();
}

/// Appends what was recorded to the WAV file, and updates its header.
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
    if (mixer.started) {
        std::lock_guard guard(mixerLock());
        const u64 now = samplesOfTheClock();
        if (mixer.isTaken && now > mixer.mixedUntil + Patience) {
            mixer.isTaken = false;
            // Don't catch up on hours if the whole program was stopped.
            mixer.mixedUntil = now - Patience;
        }
        if (!mixer.isTaken) followTheClock();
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
    mixer.mixedUntil = samplesOfTheClock();
    if (!isClockVirtual()) {
        mixer.device = std::make_shared<Device>();
        std::thread(serveDevice, mixer.device).detach();
    }
    addHeartbeat(keepUpWithTheClock);
}

bool stopMixer() {
    const std::chrono::milliseconds patience(std::exchange(mixer.started, false) ? 500 : 0);
    if (!mixer.device) return true;
    mixer.device->unwanted.release();
    if (!mixer.device->closed.try_acquire_for(patience)) return false;
    mixer.device.reset();
    return true;
}

void addSoundSource(SoundSource* source) {
    std::lock_guard guard(mixerLock());
    mixer.sources.push_back(source);
}

void removeSoundSource(SoundSource* source) {
    std::lock_guard guard(mixerLock());
    std::erase(mixer.sources, source);
}

// The same lock as for auxiliary RAM, because voices read that while they are mixed.
std::mutex& mixerLock() { return auxiliaryRamLock(); }

void letRingOut(const MixedSample& last) {
    std::ranges::transform(mixer.ringing, last, mixer.ringing.begin(), std::plus());
}

bool hasSpeakersBehind() { return mixer.pairs > 1 && !mixer.records; }

void mix(std::span<OutputSample> out, size_t pairs) {
    for (size_t done = 0; done < out.size(); done += BlockSize * pairs) {
        std::lock_guard guard(mixerLock());
        mixBlock(out.subspan(done, std::min(BlockSize * pairs, out.size() - done)), pairs);
    }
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
