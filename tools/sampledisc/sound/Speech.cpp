#include "Speech.h"
#include "Exact_Z.h"
#include "Language_Z.h"
#include "Tone.h"
#include <cstring>
#include <regex>
#include <utility>

namespace {

constexpr f32 Level = 0.57f;
constexpr size_t LipsPerSecond = 30;
constexpr f32 LettersPerSecond = 13; ///< how fast a child reads

/// A vowel is recognised by the two pitches at which the mouth rings.
struct Vowel {
    char letter;
    f32 low, high; ///< Hz
    f32 opening;
};
constexpr Vowel Vowels[] = {{'A', 850, 1400, 1},   {'E', 550, 2000, 0.8f}, {'I', 350, 2500, 0.6f},
                            {'O', 520, 950, 0.9f}, {'U', 360, 800, 0.65f}, {'Y', 380, 2100, 0.6f}};

/// The noise that the breath makes before a vowel. Letters that aren't listed, such as L and M, make no noise.
struct Consonant {
    const char* letters; ///< as GetSounds writes it
    f32 pitch;           ///< Hz
    f32 seconds;         ///< includes the moment of silence before a pop
    f32 level;
    bool pops = false;
};
/// The longest come first, because the first one that fits is used.
constexpr Consonant Consonants[] = {
    {"SCH", 2600, 0.06f, 0.2f},      {"SH", 2600, 0.06f, 0.2f},       {"CH", 2800, 0.05f, 0.22f, true},
    {"PH", 4200, 0.05f, 0.12f},      {"TH", 4200, 0.05f, 0.12f},      {"F", 4200, 0.05f, 0.12f},
    {"V", 4200, 0.04f, 0.07f},       {"S", 4900, 0.06f, 0.2f},        {"X", 4900, 0.06f, 0.2f},
    {"Z", 4900, 0.05f, 0.14f},       {"T", 3900, 0.04f, 0.4f, true},  {"D", 3300, 0.03f, 0.2f, true},
    {"K", 1900, 0.045f, 0.4f, true}, {"C", 1900, 0.045f, 0.4f, true}, {"Q", 1900, 0.045f, 0.4f, true},
    {"G", 1600, 0.035f, 0.2f, true}, {"P", 900, 0.04f, 0.4f, true},   {"B", 700, 0.03f, 0.2f, true},
};

struct Syllable {
    std::vector<const Consonant*> consonants;
    const Vowel* vowel = std::ranges::find(Vowels, 'U', &Vowel::letter);
    f32 pitch = 0, bend = 0;                    ///< Hz, and the fraction by which it rises during the vowel
    f32 consonantScale = 1;                     ///< for the length of the consonants; at most 1
    f32 untilVowel = 0, ofVowel = 0, pause = 0; ///< seconds

    /// Sets how long the syllable lasts without its pause. The consonants get a part of this time, and the vowel the
    /// rest.
    void Last(f32 seconds) {
        constexpr f32 MostOfIt = 0.4f;
        f32 wanted = 0;
        for (const Consonant* consonant : consonants) wanted += consonant->seconds;
        consonantScale = Min(MostOfIt * seconds / Max(wanted, 0.001f), 1.0f);
        untilVowel = wanted * consonantScale;
        ofVowel = seconds - untilVowel;
    }
    size_t GetLength() const { return ToSamples(untilVowel) + ToSamples(ofVowel) + ToSamples(pause); }
};

/// One wave of the voice as it sounds through the mouth that says the vowel.
Samples GetWave(const Vowel& vowel, f32 pitch) {
    constexpr f32 Highest = 3500, Width = 160; // Hz: the highest overtone, and how wide each resonance is
    const auto rings = [](f32 at, f32 centre) { return 1 / (1 + (at - centre) * (at - centre) / (Width * Width)); };
    Samples wave(256);
    f32 sum = 0;
    for (f32 harmonic = 1; harmonic * pitch < Highest; ++harmonic) {
        const f32 at = harmonic * pitch;
        const f32 level = (harmonic == 1 ? 0.7f : 0) + rings(at, vowel.low) + 0.3f * rings(at, vowel.high);
        for (size_t i = 0; i < wave.size(); ++i)
            wave[i] += level * ExactSin(FullTurn * harmonic * f32(i) / f32(wave.size()));
        sum += level;
    }
    for (f32& sample : wave) sample /= sum;
    return wave;
}

void AddVowel(Samples& out, const Syllable& syllable) {
    const Samples wave = GetWave(*syllable.vowel, syllable.pitch);
    const size_t count = ToSamples(syllable.ofVowel), size = wave.size();
    f32 place = 0;
    for (size_t i = 0; i < count; ++i) {
        const f32 time = f32(i) / f32(count), arch = ExactSin(HalfTurn * ExactPow(time, 0.7f));
        const f32 pitch = syllable.pitch * (1 + syllable.bend * time);
        place = std::fmod(place + f32(size) * pitch / SampleRate, f32(size));
        const f32 before = wave[size_t(place)], after = wave[(size_t(place) + 1) % size];
        out.push_back(Level * syllable.vowel->opening * arch *
                      (before + (after - before) * (place - std::floor(place))));
    }
}

/// Adds the noise of a consonant. A pop is short, and comes after a moment in which the mouth is closed.
void AddConsonant(Samples& out, const Consonant& consonant, f32 start, f32 seconds) {
    constexpr f32 PopSeconds = 0.025f;
    const f32 silence = consonant.pops ? Max(seconds - PopSeconds, 0.0f) : 0;
    const Samples breath = PlayNoise(consonant.pitch, seconds - silence, !consonant.pops);
    MixInto(out, breath, ToSamples(start + silence), consonant.level);
}

void AddSyllable(Samples& out, const Syllable& syllable) {
    constexpr f32 Overlap = 1.3f;
    f32 start = f32(out.size()) / SampleRate;
    out.resize(out.size() + ToSamples(syllable.untilVowel));
    AddVowel(out, syllable);
    for (const Consonant* consonant : syllable.consonants) {
        AddConsonant(out, *consonant, start, consonant->seconds * syllable.consonantScale * Overlap);
        start += consonant->seconds * syllable.consonantScale;
    }
    out.resize(out.size() + ToSamples(syllable.pause));
}

/// How letters are spoken, in one language or in all. Letters that aren't listed are spoken as they are written.
struct Spelling {
    const char *written, *nextLetters; ///< `written` counts only before one of `nextLetters`; if empty, anywhere
    const char* sounds;
    s32 language = AnyLanguage;

    static constexpr s32 AnyLanguage = -1;
};
/// The longest come first, because the first one that fits is used.
constexpr Spelling Spellings[] = {
    {"SCI", "AOU", "SH", LangItalian},
    {"CI", "AOU", "CH", LangItalian},
    {"GI", "AOU", "DSH", LangItalian},
    {"SC", "EI", "SH", LangItalian},
    {"CH", "", "K", LangItalian},
    {"GH", "", "G", LangItalian},
    {"CH", "", "SH", LangFrench},
    {"QU", "", "Q"},
    {"C", "EI", "CH", LangItalian},
    {"G", "EI", "DSH", LangItalian},
    {"C", "EIY", "S"},
};

/// The letters of a word in capitals, without accents.
std::string GetLetters(const std::string& word) {
    // The letters that UTF-8 writes as 0xC3 and one more byte. The small letters come in the same order as the
    // capitals.
    constexpr char Plain[] = "AAAAAAACEEEEIIIIDNOOOOO OUUUUYTS";
    std::string letters;
    for (size_t i = 0; i < word.size(); ++i) {
        const bool isAccented = u8(word[i]) == 0xC3 && i + 1 < word.size();
        const char letter = isAccented ? Plain[u8(word[++i]) % 32] : char(std::toupper(u8(word[i])));
        if (std::isalnum(u8(letter))) letters += letter;
    }
    return letters;
}

/// A syllable for each group of vowels. A word without vowels is hummed.
std::vector<Syllable> GetSyllables(const std::string& letters) {
    std::vector<Syllable> syllables;
    Syllable next;
    bool afterVowel = false;
    for (size_t i = 0; i < letters.size(); ++i) {
        const Vowel* vowel = std::ranges::find(Vowels, letters[i], &Vowel::letter);
        if (std::exchange(afterVowel, vowel != std::end(Vowels)) && afterVowel) continue;
        if (afterVowel) {
            next.vowel = vowel;
            syllables.push_back(std::exchange(next, {}));
            continue;
        }
        const auto isNext = [&](const Consonant& known) {
            return letters.compare(i, std::strlen(known.letters), known.letters) == 0;
        };
        const Consonant* consonant = std::ranges::find_if(Consonants, isNext);
        if (consonant == std::end(Consonants)) continue;
        i += std::strlen(consonant->letters) - 1;
        if (next.consonants.empty() || next.consonants.back() != consonant) next.consonants.push_back(consonant);
    }
    if (syllables.empty()) syllables.emplace_back();
    return syllables;
}

/// Reads the words up to the end of the line. A punctuation mark after a space, as in French, is added to the word
/// before it.
std::vector<std::string> ReadWords(SourceLine& line) {
    std::vector<std::string> words;
    do {
        const std::string word = line.Word("what is said");
        if (words.empty() || !GetLetters(word).empty())
            words.push_back(word);
        else
            words.back() += word;
    } while (!line.AtEnd());
    return words;
}

/// How wide the mouth opens: the louder the sound, the wider. The voice's own level makes no difference, so a soft
/// voice opens the mouth as wide as a loud one.
std::string GetLips(const Samples& samples, const Voice& voice) {
    std::string lips(samples.size() * LipsPerSecond / SampleRate + 1, 0);
    for (size_t i = 0; i < samples.size(); ++i) {
        char& opening = lips[i * LipsPerSecond / SampleRate];
        opening = char(Max(u8(opening), TruncToU8(Abs(samples[i]) / (0.8f * Level * voice.level) * 255)));
    }
    return lips;
}

struct LineOfBank {
    s32 text;
    Voice voice;
    SpokenLine spoken;
};

BankWriter PlayBank(const std::vector<LineOfBank>& lines) {
    BankWriter bank;
    for (const auto& [text, voice, spoken] : lines) {
        Samples samples = spoken.play();
        samples.resize(spoken.length);
        bank.lines.push_back({"TT " + std::to_string(text), samples, GetLips(samples, voice)});
    }
    return bank;
}

} // namespace

std::string GetSounds(const std::string& word, s32 language) {
    const std::string letters = GetLetters(word);
    std::string sounds;
    for (size_t i = 0; i < letters.size();) {
        const auto isNext = [&](const Spelling& known) {
            const size_t length = std::strlen(known.written);
            return (known.language == Spelling::AnyLanguage || known.language == language) &&
                   letters.compare(i, length, known.written) == 0 &&
                   (!*known.nextLetters ||
                    (i + length < letters.size() && std::strchr(known.nextLetters, letters[i + length])));
        };
        const Spelling* spelling = std::ranges::find_if(Spellings, isNext);
        const bool isKnown = spelling != std::end(Spellings);
        sounds += isKnown ? spelling->sounds : letters.substr(i, 1);
        i += isKnown ? std::strlen(spelling->written) : 1;
    }
    return sounds;
}

SpokenLine Voice::Read(SourceLine& line, s32 language) const {
    // Semitones relative to the voice's own pitch: a scale in which nothing sounds wrong.
    constexpr f32 Steps[] = {0, 2, 4, 0, -3, 2};
    std::vector<Syllable> all;
    const std::vector<std::string> words = ReadWords(line);
    for (const std::string& word : words) {
        const size_t markAt = word.find_last_of(",.!?");
        const char mark = markAt == std::string::npos ? ' ' : word[markAt];
        const bool endsSentence = mark == '.' || mark == '!' || mark == '?';
        std::vector<Syllable> syllables = GetSyllables(GetSounds(word, language));
        for (size_t i = 0; i < syllables.size(); ++i) {
            // The word decides the tune. A question rises at its end, and a statement falls.
            const f32 step = Steps[(Name_Z(word.c_str()).GetID() + i) % std::size(Steps)];
            const bool isLast = endsSentence && i + 1 == syllables.size();
            syllables[i].bend = !isLast ? -0.04f : mark == '?' ? 0.35f : mark == '!' ? 0.15f : -0.2f;
            syllables[i].pitch = pitch * ExactPow(2, step / 12);
            syllables[i].Last((isLast ? 1.7f : 1) / pace);
        }
        const f32 pause = &word == &words.back() ? 0.3f : endsSentence ? 2.2f : mark == ',' ? 1.2f : 0.2f;
        syllables.back().pause = pause / pace;
        all.insert(all.end(), syllables.begin(), syllables.end());
    }
    size_t length = 0;
    for (const Syllable& syllable : all) length += syllable.GetLength();
    const auto play = [all, level = level] {
        Samples out;
        for (const Syllable& syllable : all) AddSyllable(out, syllable);
        for (f32& sample : out) sample *= level;
        return out;
    };
    return {length, play};
}

Voice ReadVoice(SourceLine& line) {
    Voice voice{.pitch = Clamp(ReadPitch(line), 60.0f, 1000.0f)};
    if (line.Take("pace")) voice.pace = line.Number("the syllables a second", 2, 20);
    if (line.Take("level")) voice.level = line.Number("the level", 0.05f, 1);
    return voice;
}

std::string GetSpokenText(const std::string& text) {
    static const std::regex Signs(R"(\^...|STR_\w+|[~*|]|²)");
    return std::regex_replace(text, Signs, " ");
}

void AddSpeech(const std::filesystem::path& file, DiscContents& disc, Mistakes& mistakes) {
    std::map<s32, std::vector<LineOfBank>> banks;
    for (const auto& [language, texts] : disc.declared.languages)
        banks[language]; // the game opens a language's bank even if nobody speaks
    std::vector<SourceLine> source;
    if (std::filesystem::exists(file)) source = ReadSource(file, mistakes);
    Voice voice;
    for (SourceLine& line : source) {
        if (line.Take("voice")) {
            voice = ReadVoice(line);
            line.CheckEnd();
            continue;
        }
        while (line.HasMore()) {
            const s32 number = s32(line.Number("the text's number", 0, 99'999));
            if (disc.spoken.contains(number)) line.Fail("that text is spoken already");
            for (const auto& [language, texts] : disc.declared.languages) {
                if (!texts.contains(number)) continue;
                const std::string text = GetSpokenText(texts.at(number));
                SourceLine words = line.Saying(text);
                SpokenLine spoken = voice.Read(words, language);
                // The subtitle is shown as long as the line lasts, and there must be time to read it.
                spoken.length = std::max(spoken.length, ToSamples(f32(text.size()) / LettersPerSecond));
                banks[language].push_back({number, voice, spoken});
                disc.spoken[number] = Max(disc.spoken[number], f32(spoken.length) / SampleRate);
            }
            if (!disc.spoken.contains(number)) line.Fail("no text " + std::to_string(number));
        }
    }
    for (const auto& [language, lines] : banks) {
        SourceLine first(GetShownName(file), 1, "", mistakes);
        if (lines.size() > BankWriter::MaxLines) first.Fail("a bank has no room for so many lines");
        char path[32];
        std::snprintf(path, sizeof path, "MUSIC/DIALOG/%02d.SGC", language);
        disc.AddFile(
            path, [lines](SourceLine&) { return PlayBank(lines).ToBytes(); }, first);
    }
}
