#include "Speech.h"
#include "Tone.h"
#include <span>
#include <utility>

namespace {

constexpr f32 Level = 0.55f;
constexpr size_t LipsPerSecond = 30;

/// A vowel is known by the two pitches at which the mouth rings.
struct Vowel {
    char letter;
    f32 low, high; ///< Hz
    f32 opening;
};
constexpr Vowel Vowels[] = {{'A', 850, 1400, 1},   {'E', 550, 2000, 0.8f}, {'I', 350, 2500, 0.6f},
                            {'O', 520, 950, 0.9f}, {'U', 360, 800, 0.65f}, {'Y', 380, 2100, 0.6f}};

/// One wave of the voice as it sounds through that mouth.
Samples GetWave(const Vowel& vowel, f32 pitch) {
    constexpr f32 Highest = 3500, Width = 160; // Hz
    const auto rings = [](f32 at, f32 centre) { return 1 / (1 + (at - centre) * (at - centre) / (Width * Width)); };
    Samples wave(256);
    f32 sum = 0;
    for (f32 harmonic = 1; harmonic * pitch < Highest; ++harmonic) {
        const f32 at = harmonic * pitch;
        const f32 level = (harmonic == 1 ? 0.7f : 0) + rings(at, vowel.low) + 0.3f * rings(at, vowel.high);
        for (size_t i = 0; i < wave.size(); ++i)
            wave[i] += level * std::sin(FullTurn * harmonic * f32(i) / f32(wave.size()));
        sum += level;
    }
    for (f32& sample : wave) sample /= sum;
    return wave;
}

/// `bend`: the part by which the pitch rises meanwhile.
void AddSyllable(Samples& out, const Vowel& vowel, f32 pitch, f32 bend, f32 seconds) {
    const Samples wave = GetWave(vowel, pitch);
    const size_t count = ToSamples(seconds), size = wave.size();
    f32 place = 0;
    for (size_t i = 0; i < count; ++i) {
        const f32 time = f32(i) / f32(count), arch = std::sin(HalfTurn * std::pow(time, 0.7f));
        place = std::fmod(place + f32(size) * pitch * (1 + bend * time) / SampleRate, f32(size));
        const f32 before = wave[size_t(place)], after = wave[(size_t(place) + 1) % size];
        out.push_back(Level * vowel.opening * arch * (before + (after - before) * (place - std::floor(place))));
    }
}

/// The first of each run of vowels; a word without any is hummed.
std::vector<const Vowel*> GetSyllables(const std::string& word) {
    std::vector<const Vowel*> syllables;
    bool afterVowel = false;
    for (const char letter : ToUpper(word)) {
        const Vowel* vowel = std::ranges::find(Vowels, letter, &Vowel::letter);
        if (!std::exchange(afterVowel, vowel != std::end(Vowels)) && afterVowel) syllables.push_back(vowel);
    }
    if (syllables.empty()) syllables.push_back(std::ranges::find(Vowels, 'U', &Vowel::letter));
    return syllables;
}

/// The mouth is as far open as the voice is loud.
std::string GetLips(const Samples& samples) {
    std::string lips(samples.size() * LipsPerSecond / SampleRate + 1, 0);
    for (size_t i = 0; i < samples.size(); ++i) {
        char& opening = lips[i * LipsPerSecond / SampleRate];
        opening = char(Max(u8(opening), TruncToU8(Abs(samples[i]) / (0.8f * Level) * 255)));
    }
    return lips;
}

} // namespace

Samples Voice::Say(SourceLine& line) const {
    // Half tones above the voice's own pitch: a scale in which nothing sounds wrong.
    constexpr f32 Steps[] = {0, 2, 4, 0, -3, 2};
    Samples out;
    do {
        const std::string word = line.Word("what is said");
        const char mark = word.empty() ? ' ' : word.back();
        const bool endsSentence = mark == '.' || mark == '!' || mark == '?';
        const std::vector<const Vowel*> syllables = GetSyllables(word);
        for (size_t i = 0; i < syllables.size(); ++i) {
            // A word always has the same tune. A question goes up at its end, what is settled goes down.
            const f32 step = Steps[(Name_Z(word.c_str()).GetID() + i) % std::size(Steps)];
            const bool isLast = endsSentence && i + 1 == syllables.size();
            const f32 bend = !isLast ? -0.04f : mark == '?' ? 0.35f : mark == '!' ? 0.15f : -0.2f;
            AddSyllable(out, *syllables[i], pitch * std::exp2(step / 12), bend, (isLast ? 1.7f : 1) / pace);
        }
        const f32 pause = line.AtEnd() ? 0.3f : endsSentence ? 2.2f : mark == ',' ? 1.2f : 0.2f;
        out.resize(out.size() + ToSamples(pause / pace));
    } while (!line.AtEnd());
    return out;
}

Voice ReadVoice(SourceLine& line) {
    Voice voice{.pitch = Clamp(ReadPitch(line), 60.0f, 1000.0f)};
    if (line.Take("pace")) voice.pace = line.Number("the syllables a second", 2, 20);
    return voice;
}

void AddSpeech(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes) {
    for (const std::filesystem::path& file : ListSources(folder, ".txt")) {
        std::vector<SourceLine> lines = ReadSource(file, mistakes);
        if (lines.empty()) continue;
        if (!lines[0].Take("bank")) lines[0].Fail("spoken lines begin with \"bank\" and its path");
        const std::string path = lines[0].Word("the bank's path") + ".SGC";
        lines[0].CheckEnd();

        BankWriter bank;
        Voice voice;
        for (SourceLine& line : std::span(lines).subspan(1)) {
            if (line.Take("voice")) {
                voice = ReadVoice(line);
                line.CheckEnd();
                continue;
            }
            const std::string name = "TT " + std::to_string(s32(line.Number("the line's number", 0, 99'999)));
            if (std::ranges::count(bank.lines, name, &BankWriter::Line::name)) line.Fail("that number is taken");
            if (bank.lines.size() == BankWriter::MaxLines) return line.Fail("the bank is full");
            const Samples samples = voice.Say(line);
            bank.lines.push_back({name, samples, GetLips(samples)});
            disc.spoken[std::atoi(line.GetWords()[0].c_str())] = f32(samples.size()) / SampleRate;
        }
        disc.AddFile(path, bank.ToBytes(), lines[0]);
    }
}
