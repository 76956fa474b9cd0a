/*
 * Decodes ADPCM sound from auxiliary RAM and adds it, resampled and panned, to the mixer's sums.
 * Level, pan, ratio, muting and start or stop first go into a voice's `set`, and stay unheard
 * until MIXUpdateSettings hands them to its Playback. Addresses and decoder state go there at
 * once, under the mixer's lock. The mixer calls Processor::addTo, which draws samples through the
 * Reader of each sounding voice. AXInit comes first, and a voice needs its addresses and
 * coefficients before the MIXUpdateSettings that starts it.
 */
#include "voices.h"
#include "auxiliary_ram.h"
#include "clock.h"
#include "event_log.h"
#include "mixer.h"

#include <cmath>
#include <numbers>

namespace {

constexpr u32 One = 1 << 16; ///< a whole sample; positions between two samples are fractions of it
constexpr f32 HighestRatio = 4;
/// With each sample, the gain covers this fraction of the distance to its new value. A jump would click.
constexpr f32 GainGlide = 1.0f / 128;

/// The settings of a voice. Only the main thread uses them.
struct Channel {
    bool runs = false, muted = false;
    s32 level = 0;
    u32 pan = PanCentre, frontPan = PanFront;
    u32 step = One;
    bool operator==(const Channel&) const = default;

    MixedSample gain() const {
        if (muted) return {};
        // The power of all sides together is the same for every pan.
        const auto toAngle = [](u32 value) {
            const f32 side = std::clamp((f32(value) - PanCentre) / (PanRight - PanCentre), -1.0f, 1.0f);
            return (side + 1) * std::numbers::pi_v<f32> / 4;
        };
        // The unsigned subtraction needs frontPan <= PanFront, which MIXSetSPan ensures.
        const f32 angle = toAngle(pan), turn = toAngle(PanFront - frontPan);
        // The level counts tenths of a decibel: 0 gives a factor of 1, and -200 gives 0.1.
        const f32 loudness = std::pow(10.0f, f32(level) / 200);
        const f32 front = loudness * std::cos(turn), back = loudness * std::sin(turn);
        return {front * std::cos(angle), front * std::sin(angle), back * std::cos(angle), back * std::sin(angle)};
    }
};

/// Turns the bytes at a voice's addresses into samples.
struct Reader {
    AXAddresses at;
    AdpcmCoefficients coefficients = {};
    AdpcmHistory history, loopHistory;
    bool hasLoopHistory = false;
    bool ended = false;

    f32 next(std::span<const u8> memory) {
        // Addresses count nibbles, 16 to a frame, and the first two hold the header. An address on
        // them moves to the first sample: 32 becomes 34.
        if (at.current % 16 < 2) at.current = at.current / 16 * 16 + 2;
        ended |= at.current / 2 >= memory.size();
        if (ended) return 0;
        const u8 byte = memory[at.current / 2];
        // Even addresses take the high nibble, and the shift back keeps its sign. Of the byte
        // 0xA7, the even address yields -6 and the odd one 7.
        const s32 correction = s8(at.current % 2 ? byte << 4 : byte) >> 4;
        const s16 sample = history.decode(coefficients, memory[at.current / 16 * AdpcmFrameBytes], correction);
        // `end` is inclusive: its sample is still played before the jump to the loop or the end.
        if (at.current < at.end) {
            ++at.current;
        } else if (at.loops) {
            at.current = at.loop;
            // Without a loop history, decoding goes on from the last two samples before the jump.
            if (hasLoopHistory) history = loopHistory;
        } else {
            ended = true;
        }
        return sample;
    }
};

/// What is being played. Shared with the sound device, and protected by the mixer's lock.
struct Playback {
    Reader reader;
    bool sounds = false;
    u32 step = One, between = 0;
    f32 before = 0, after = 0; ///< the two samples around the current position
    MixedSample gain = {}, wantedGain = {};

    void addTo(std::span<MixedSample> out, std::span<const u8> memory) {
        for (MixedSample& sum : out) {
            // At ratio 1.5, step is 98304. From 0, the first pass reads one sample and leaves
            // 32768, halfway between two; the next reads two and leaves 0. A step of 0 holds the
            // position.
            for (between += step; between >= One; between -= One) before = after, after = reader.next(memory);
            const f32 sample = before + (after - before) * (f32(between) / One);
            for (size_t i = 0; i < SpeakerCount; ++i) {
                gain[i] += (wantedGain[i] - gain[i]) * GainGlide;
                sum[i] += sample * gain[i];
            }
        }
        // A gain that is this close to its new value has arrived. Otherwise, a gain that approaches zero would become a
        // tiny number, and computing with such numbers is very slow.
        constexpr f32 Arrived = 1e-5f;
        for (size_t i = 0; i < SpeakerCount; ++i)
            if (std::abs(wantedGain[i] - gain[i]) < Arrived) gain[i] = wantedGain[i];
    }

    // Hands the current value to the mixer to fade out. Call it under the mixer's lock, and before
    // `gain` or `after` is reset. A second call does nothing.
    void fallSilent() {
        MixedSample last = gain;
        for (f32& side : last) side *= after;
        if (sounds) letRingOut(last);
        sounds = false;
    }
};

} // namespace

// `set` is what the program asked for, `heard` what Playback last received. A difference between
// them marks the voice for the next MIXUpdateSettings.
struct AXVPB {
    bool taken = false;
    void (*dropped)(AXVPB*) = nullptr;
    Channel set, heard;
    Playback playback;
};

namespace {

struct Processor : SoundSource {
    AXVPB voices[VoiceCount];
    u32 limit = VoiceCount;
    void (*frameCallback)() = nullptr;

    void addTo(std::span<MixedSample> out) override {
        for (AXVPB& voice : voices) {
            if (!voice.playback.sounds) continue;
            voice.playback.addTo(out, auxiliaryRam());
            if (voice.playback.reader.ended) voice.playback.fallSilent();
        }
    }
} processor;

s32 numberOf(const AXVPB* voice) { return s32(voice - processor.voices); }

void runFrameCallback() {
    if (processor.frameCallback) processor.frameCallback();
}

void logChange(const AXVPB& voice) {
    const Channel& now = voice.set;
    const char* what = now.runs == voice.heard.runs ? "set" : now.runs ? "start" : "stop";
    logEvent(LogKind::Voices, "voice %d %s level %d pan %u ratio %.4f%s", numberOf(&voice), what, now.level, now.pan,
             f32(now.step) / One, now.muted ? " muted" : "");
}

} // namespace

void AXInit() {
    // Removing the source first means that no other thread mixes the voices while they are reset,
    // and that a repeated AXInit doesn't add it twice.
    removeSoundSource(&processor);
    std::ranges::fill(processor.voices, AXVPB());
    startMixer();
    addSoundSource(&processor);
    addHeartbeat(runFrameCallback);
}

void AXQuit() {
    // A hanging device thread can outlive stopMixer, so the source has to be gone before.
    removeSoundSource(&processor);
    stopMixer();
    processor.frameCallback = nullptr;
    processor.limit = VoiceCount;
}

void AXRegisterCallback(void (*callback)()) { processor.frameCallback = callback; }

AXVPB* AXAcquireVoice(void (*dropped)(AXVPB*)) {
    if (u32(std::ranges::count(processor.voices, true, &AXVPB::taken)) >= processor.limit) return nullptr;
    // This always finds a voice, because the limit never exceeds VoiceCount.
    AXVPB* voice = std::ranges::find(processor.voices, false, &AXVPB::taken);
    voice->taken = true;
    voice->dropped = dropped;
    return voice;
}

void AXFreeVoice(AXVPB* voice) {
    logEvent(LogKind::Voices, "voice %d free", numberOf(voice));
    std::lock_guard guard(mixerLock());
    voice->playback.fallSilent();
    *voice = AXVPB();
}

void AXSetVoiceAddr(AXVPB* voice, const AXAddresses& addresses) {
    std::lock_guard guard(mixerLock());
    Playback& playback = voice->playback;
    playback.fallSilent();
    playback.before = playback.after = 0;
    playback.reader.at = addresses;
    playback.reader.ended = false;
    // If the voice is still set to run, this makes it differ from `heard`, so the next
    // MIXUpdateSettings starts it at the new address.
    voice->heard.runs = false;
}

void AXSetVoiceAdpcm(AXVPB* voice, const AdpcmCoefficients& coefficients, AdpcmHistory history) {
    std::lock_guard guard(mixerLock());
    voice->playback.reader.coefficients = coefficients;
    voice->playback.reader.history = history;
}

void AXSetVoiceAdpcmLoop(AXVPB* voice, AdpcmHistory history) {
    std::lock_guard guard(mixerLock());
    voice->playback.reader.loopHistory = history;
    voice->playback.reader.hasLoopHistory = true;
}

void AXSetVoiceSrcRatio(AXVPB* voice, f32 ratio) {
    // Rounds to the nearest 1/65536 and caps the ratio at 4. Zero, negative ratios and NaN all
    // give 0.
    voice->set.step = ratio > 0 ? u32(std::min(ratio, HighestRatio) * One + 0.5f) : 0;
}

void AXSetVoiceState(AXVPB* voice, bool runs) { voice->set.runs = runs; }

bool isVoiceRunning(const AXVPB* voice) {
    std::lock_guard guard(mixerLock());
    // A start or stop counts here at once, even before MIXUpdateSettings. A sound that has reached
    // its end counts as stopped although `runs` is still set.
    return voice->set.runs && !voice->playback.reader.ended;
}

u32 currentAddress(const AXVPB* voice) {
    std::lock_guard guard(mixerLock());
    return voice->playback.reader.at.current;
}

void MIXInitChannel(AXVPB* voice, u32 pan) {
    MIXUnMute(voice);
    MIXSetInput(voice, 0);
    MIXSetPan(voice, pan);
    MIXSetSPan(voice, PanFront);
}

void MIXSetInput(AXVPB* voice, s32 level) { voice->set.level = std::min(level, 0); }
void MIXSetPan(AXVPB* voice, u32 pan) { voice->set.pan = std::min(pan, PanRight); }
void MIXSetSPan(AXVPB* voice, u32 pan) {
    // The loudspeakers are checked at the time of the call, so a later change of device only
    // counts from the next call on.
    voice->set.frontPan = hasSpeakersBehind() ? std::min(pan, PanFront) : PanFront;
}
void MIXMute(AXVPB* voice) { voice->set.muted = true; }
void MIXUnMute(AXVPB* voice) { voice->set.muted = false; }

void MIXUpdateSettings() {
    // Logging happens before the lock is taken, so that the sound device doesn't wait for it.
    for (const AXVPB& voice : processor.voices)
        if (voice.set != voice.heard) logChange(voice);

    std::lock_guard guard(mixerLock());
    for (AXVPB& voice : processor.voices) {
        if (voice.set == voice.heard) continue;
        Playback& playback = voice.playback;
        playback.step = voice.set.step;
        playback.wantedGain = voice.set.gain();
        if (!voice.set.runs) {
            // The reader keeps its position, so a later start without new addresses goes on from
            // here.
            playback.fallSilent();
        } else if (!playback.sounds) {
            // A new sound starts at full gain; `after` is still 0 then. A sound that goes on after a stop begins in the
            // middle of a wave. It fades in, so that it doesn't click.
            playback.gain = playback.after == 0 ? playback.wantedGain : MixedSample();
            playback.sounds = true;
        }
        voice.heard = voice.set;
    }
}

void dropVoice(u32 number) {
    if (number >= VoiceCount || !processor.voices[number].taken) return;
    AXVPB* voice = &processor.voices[number];
    if (voice->dropped) voice->dropped(voice);
    // The callback may have freed the voice itself, so `taken` is checked again.
    if (voice->taken) AXFreeVoice(voice);
}

// A lower limit takes no voice away; it only makes AXAcquireVoice answer null until enough are
// free.
void limitVoices(u32 count) { processor.limit = std::min(count, VoiceCount); }
