#include "Tone.h"
#include "Exact_Z.h"
#include "adpcm.h"
#include <algorithm>

struct Instrument {
    /// One of the sine waves that make up the tone.
    struct Partial {
        f32 ratio = 0, level = 0;
        f32 decay = 1; ///< how fast it dies away: 2 is twice as fast as 1
    };
    const char* word;
    f32 rise;            ///< seconds until a tone reaches its full level
    f32 ring;            ///< how long a struck note of a tune sounds, in seconds; 0: notes are held
    f32 touch;           ///< level of the noise that the hammer, the finger or the breath makes at the beginning
    Partial partials[8]; ///< without any, the instrument makes noise around the pitch
};

namespace {

// clang-format off
constexpr Instrument Instruments[] = {
    {"sine",     0.004f, 1.0f,  0, {{1, 1}}},
    {"reed",     0.01f,  0.5f,  0, {{1, 0.65f}, {3, 0.2f}, {5, 0.1f}, {7, 0.05f}}},
    {"buzz",     0.005f, 0.5f,  0, {{1, 0.48f}, {2, 0.24f}, {3, 0.16f}, {4, 0.12f}}},
    {"noise",    0.003f, 0.2f,  0, {}},
    {"musicbox", 0.003f, 2.4f, 0.06f, {{1, 0.78f}, {2, 0.1f, 1.6f}, {3, 0.06f, 2}, {4, 0.1f, 2.2f}, {6.27f, 0.06f, 3.5f}, {9.1f, 0.03f, 6}}},
    {"bell",     0.002f, 3.0f, 0.03f, {{1, 0.54f}, {2, 0.2f, 1.4f}, {2.76f, 0.17f, 1.8f}, {5.4f, 0.1f, 3.2f}, {8.9f, 0.03f, 5}}},
    {"marimba",  0.003f, 0.8f, 0.1f, {{1, 0.8f}, {2, 0.05f, 2}, {3.93f, 0.2f, 2.2f}, {6.6f, 0.05f, 3.5f}, {9.2f, 0.05f, 5}}},
    {"wood",     0.001f, 0.15f, 0.06f, {{1, 0.6f}, {1.58f, 0.25f, 1.6f}, {2.71f, 0.15f, 2.5f}}},
    {"harp",     0.004f, 2.0f, 0.06f, {{1, 0.6f}, {2, 0.25f, 1.3f}, {3, 0.14f, 1.7f}, {4, 0.09f, 2.1f}, {5, 0.06f, 2.5f}, {6, 0.04f, 3}, {8, 0.025f, 4}}},
    {"bass",     0.012f, 2.6f, 0.05f, {{1, 0.62f}, {2, 0.3f, 1.1f}, {3, 0.16f, 1.4f}, {4, 0.09f, 1.8f}, {5, 0.05f, 2.3f}, {7, 0.03f, 3}}},
    {"flute",    0.06f,  0,    0.06f, {{1, 0.78f}, {2, 0.18f}, {3, 0.11f}, {4, 0.05f}, {5, 0.03f}, {6, 0.015f}}},
    {"pad",      0.6f,   0,    0, {{1, 0.5f}, {1.004f, 0.3f}, {1.997f, 0.15f}, {3.005f, 0.09f}, {4.01f, 0.05f}, {5.02f, 0.035f}, {7.01f, 0.02f}}},
};
// clang-format on

/// How far a struck tone has died away at its end, as a power of e.
constexpr f32 Decay = 5;
constexpr f32 TouchPitch = 4000, TouchSeconds = 0.03f;
/// The pitch of a sine wave is updated once in this many samples.
constexpr size_t Step = 32;

/// The angle by which the tone's wave advances with each sample, at the sample `at`.
f32 GetSpeed(const Tone& tone, size_t at) {
    const f32 time = f32(at) / SampleRate;
    const f32 glide = tone.endPitch > 0 ? ExactPow(tone.endPitch / tone.pitch, time / tone.seconds) : 1;
    return FullTurn / SampleRate * tone.pitch * glide *
           (1 + tone.wobbleDepth * ExactSin(FullTurn * tone.wobbleRate * time));
}

/// Adds a sine wave: the height of a point that goes round a circle, which shrinks by the factor `keep` with each
/// sample.
void AddPartial(Samples& out, const Tone& tone, const Instrument::Partial& partial, f32 keep) {
    constexpr f32 Highest = 0.45f * FullTurn, Unheard = 1e-5f;
    f32 x = partial.level, y = 0;
    f32 angle = 0, c = keep, s = 0;
    for (size_t at = 0; at < out.size() && std::abs(x) + std::abs(y) > Unheard; at += Step) {
        if (const f32 now = partial.ratio * GetSpeed(tone, at); now != angle)
            angle = now, c = keep * ExactCos(angle), s = keep * ExactSin(angle);
        const f32 level = angle < Highest ? 1 : 0;
        for (f32 *sample = &out[at], *end = sample + std::min(Step, out.size() - at); sample < end; ++sample) {
            *sample += level * y;
            const f32 nextX = x * c - y * s;
            y = x * s + y * c, x = nextX;
        }
    }
}

/// Fills `out` with random noise, filtered to the octave around the pitch.
void AddNoise(Samples& out, const Tone& tone, f32 keep) {
    u32 chance = u32(tone.pitch) + u32(out.size());
    f32 low = 0, band = 0, level = 1, peak = 0;
    for (size_t at = 0; at < out.size(); ++at, level *= keep) {
        const f32 speed = std::min(GetSpeed(tone, at), 1.0f); // at higher speeds, the filter would whistle
        chance = chance * 1664525 + 1013904223;
        low += speed * band;
        band += speed * (f32(s32(chance)) / f32(1u << 31) - low - 0.8f * band);
        peak = std::max(peak, std::abs(out[at] = level * band));
    }
    for (f32& sample : out) sample /= peak;
}

} // namespace

Samples Tone::Play() const {
    Samples out(ToSamples(seconds));
    const bool isHeld = holds || instrument->ring == 0;
    const auto keep = [&](f32 speed) { return isHeld ? 1 : ExactExp(-Decay * speed / f32(out.size())); };
    if (instrument->partials[0].level == 0) AddNoise(out, *this, keep(1));
    for (const Instrument::Partial& partial : instrument->partials)
        AddPartial(out, *this, partial, keep(partial.decay));
    if (instrument->touch > 0)
        MixInto(out, PlayNoise(TouchPitch, Min(TouchSeconds, seconds), false), 0, instrument->touch);

    // A held tone fades out as quickly as it fades in.
    const size_t in = std::min(ToSamples(rise < 0 ? instrument->rise : rise), out.size() / 2);
    const size_t fade = isHeld ? in : out.size() / 8;
    for (size_t i = 0; i < in; ++i) out[i] *= f32(i) / f32(in);
    for (size_t i = 0; i < fade; ++i) out[out.size() - 1 - i] *= f32(i) / f32(fade);
    return out;
}

Tone Tone::AsNote() const {
    constexpr f32 VibratoRate = 5.3f, VibratoDepth = 0.004f;
    Tone note = *this;
    if (instrument->ring == 0) note.wobbleRate = VibratoRate, note.wobbleDepth = VibratoDepth;
    note.seconds = instrument->ring > 0 ? instrument->ring : seconds + instrument->rise;
    return note;
}

Samples PlayNoise(f32 pitch, f32 seconds, bool holds) {
    static const Instrument* const Noise = std::ranges::find(Instruments, std::string_view("noise"), &Instrument::word);
    const f32 rise = holds ? seconds / 3 : -1;
    return Tone{.instrument = Noise, .pitch = pitch, .seconds = seconds, .rise = rise, .holds = holds}.Play();
}

const Instrument* TakeInstrument(SourceLine& line) {
    for (const Instrument& instrument : Instruments)
        if (line.Take(instrument.word)) return &instrument;
    return nullptr;
}

std::optional<f32> PitchOfNote(const std::string& note) {
    const size_t step = std::string_view("C.D.EF.G.A.B").find(note[0]);
    if (note.size() < 2 || step == std::string::npos || !std::isalpha(u8(note[0]))) return {};
    const std::string sign = note.substr(1, note.size() - 2);
    const s32 octave = note.back() - '0', change = sign == "#" ? 1 : sign == "b" ? -1 : 0;
    if (octave < 0 || octave > 8 || (change == 0 && !sign.empty())) return {};
    constexpr s32 A4 = 4 * 12 + 9;
    return 440 * ExactPow(2, f32(12 * octave + s32(step) + change - A4) / 12);
}

f32 ReadPitch(SourceLine& line) {
    const std::string word = line.AtEnd() ? "" : SourceLine(line).Word("a pitch");
    const std::optional<f32> note = PitchOfNote(word);
    if (!note && std::isalpha(u8(word[0]))) line.Fail("a pitch must be a note or a number, not " + word);
    if (!note) return line.Number("a pitch", 20, 12'000);
    line.Word("a pitch");
    return *note;
}

void MixInto(Samples& sum, const Samples& what, size_t at, f32 level, bool wraps) {
    for (size_t done = 0; done < what.size() && !sum.empty() && (wraps || at < sum.size());) {
        at %= sum.size();
        const size_t count = std::min(what.size() - done, sum.size() - at);
        f32* to = &sum[at];
        for (const f32 *from = &what[done], *end = from + count; from < end;) *to++ += level * *from++;
        done += count, at += count;
    }
}

void BeginSoftly(std::initializer_list<Samples*> channels) {
    constexpr size_t Latest = SampleRate / 20;
    const size_t length = (*channels.begin())->size();
    size_t best = 0;
    f32 least = INFINITY;
    for (size_t at = 0; at < std::min(Latest, length); ++at) {
        f32 loudest = 0;
        for (const Samples* channel : channels)
            for (size_t i = 0; i < AdpcmFrameSamples; ++i)
                loudest = std::max(loudest, std::abs((*channel)[(at + i) % length]));
        if (loudest < least) least = loudest, best = at;
    }
    for (Samples* channel : channels) std::ranges::rotate(*channel, channel->begin() + s32(best));
}

void CheckLevel(const Samples& samples, SourceLine& line) {
    f32 peak = 0;
    for (const f32 sample : samples) peak = Max(peak, Abs(sample));
    if (peak > 1) line.Fail("it is too loud: the levels add up to " + std::to_string(peak).substr(0, 4));
}
