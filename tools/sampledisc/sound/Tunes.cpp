#include "Tunes.h"
#include "Exact_Z.h"
#include "Tone.h"
#include <cstring>
#include <span>
#include <sstream>

namespace {

constexpr f32 Rounding = 0.02f; ///< how many beats a bar may be off, so that notes of 0.33 fit

struct Note {
    f32 start, beats;
    f32 pitch;
};

/// A note, a rest, a bar line or the name of a phrase.
struct Word {
    std::string text;
    SourceLine* line; ///< the line that contains it; only valid while the tune is read
};

struct Part {
    const Instrument* instrument;
    f32 level = 0.2f, side = 0;
    f32 transposed = 1; ///< a factor for the pitch
    std::vector<Note> notes{};
    f32 beats = 0;
};

class Tune {
public:
    void Read(std::vector<SourceLine>& lines);
    MusicWriter Play() const;

    std::string name;

private:
    void ReadHead(SourceLine& line);
    void ReadPart(SourceLine& line);
    void ReadNote(const Word& source, SourceLine& line, size_t depth = 0);
    void AddEcho(MusicWriter& music, f32 samplesPerBeat) const;

    f32 tempo = 90, beatsPerBar = 4;
    f32 echo = 0;
    bool loops = true;
    std::map<std::string, std::vector<Word>> phrases;
    std::vector<Part> parts;
};

/// tune NAME [tempo T] [beats B] [echo E] [once]
void Tune::ReadHead(SourceLine& line) {
    if (!line.Take("tune")) return line.Fail("a tune must begin with \"tune\" and its name");
    name = line.Word("the tune's name");
    if (line.Take("tempo")) tempo = line.Number("the tempo", 20, 400);
    if (line.Take("beats")) beatsPerBar = line.Number("the beats of a bar", 1, 16);
    if (line.Take("echo")) echo = line.Number("the echo", 0, 0.6f);
    loops = !line.Take("once");
    line.CheckEnd();
}

/// part INSTRUMENT [level L] [side S] [transposed HALFTONES]
void Tune::ReadPart(SourceLine& line) {
    Part& part = parts.emplace_back(Part{TakeInstrument(line)});
    const std::string meant = line.SuggestNext();
    if (!part.instrument) return line.Fail("no instrument " + line.Word("an instrument") + meant);
    if (line.Take("level")) part.level = line.Number("the level", 0, 1);
    if (line.Take("side")) part.side = line.Number("the side", -1, 1);
    if (line.Take("transposed")) part.transposed = ExactPow(2, line.Number("the half tones", -36, 36) / 12);
    line.CheckEnd();
}

/// Reads a note such as "E5", a chord such as "C5+E5:2", a rest such as "-:0.5", a bar line, or a phrase. `line`: the
/// line of the part that uses it. `depth`: through how many phrases the part does so.
void Tune::ReadNote(const Word& source, SourceLine& line, size_t depth) {
    Part& part = parts.back();
    const std::string& word = source.text;
    const auto fail = [&](const std::string& what) {
        source.line->Fail(what);
        line.Silence();
    };
    if (const auto phrase = phrases.find(word); phrase != phrases.end()) {
        if (depth == phrases.size()) return fail("the phrase " + word + " contains itself");
        for (const Word& inner : phrase->second)
            if (!line.IsFailed()) ReadNote(inner, line, depth + 1);
        return;
    }
    if (word == "|") {
        const f32 bars = std::round(part.beats / beatsPerBar);
        if (Abs(part.beats - bars * beatsPerBar) > Rounding)
            line.Fail("bar " + std::to_string(s32(bars)) + " has too few or too many beats");
        part.beats = bars * beatsPerBar;
        return;
    }
    const size_t colon = std::strcspn(word.c_str(), ":");
    const f32 beats = colon < word.size() ? std::strtof(&word[colon + 1], nullptr) : 1;
    if (!(beats > 0 && beats <= 1000)) return fail("how long is " + word + "?");
    std::istringstream chord(word.substr(0, colon));
    for (std::string note; chord.str() != "-" && std::getline(chord, note, '+');) {
        const std::optional<f32> pitch = PitchOfNote(note);
        if (!pitch) return fail(word + " is neither a note nor a phrase");
        part.notes.push_back({part.beats, beats, *pitch * part.transposed});
    }
    part.beats += beats;
}

void Tune::Read(std::vector<SourceLine>& lines) {
    ReadHead(lines[0]);
    std::vector<SourceLine*> heads; // the first line of each part
    for (SourceLine& line : std::span(lines).subspan(1)) {
        if (line.Take("phrase")) {
            // Earlier phrases in this one are replaced by their notes.
            const std::string phrase = line.Word("the phrase's name");
            std::vector<Word> words;
            while (!line.AtEnd()) {
                const std::string word = line.Word("a note");
                const std::vector<Word> more = phrases.contains(word) ? phrases[word] : std::vector{Word{word, &line}};
                words.insert(words.end(), more.begin(), more.end());
            }
            if (PitchOfNote(phrase)) line.Fail(phrase + " can't be a phrase's name, because it is a note");
            if (std::ranges::count(words, phrase, &Word::text)) line.Fail("the phrase " + phrase + " contains itself");
            if (!PitchOfNote(phrase)) phrases[phrase] = words;
        } else if (line.Take("part")) {
            ReadPart(line);
            heads.push_back(&line);
        } else if (parts.empty()) {
            line.Fail("notes belong below a \"part\"");
        } else {
            while (!line.AtEnd()) ReadNote({line.Word("a note"), &line}, line);
        }
    }
    // A wrong note has no length, so the parts can't be compared.
    if (std::ranges::any_of(lines, &SourceLine::IsFailed)) return;
    if (parts.empty() || parts[0].beats == 0) return lines[0].Fail("the tune has no notes");
    for (size_t i = 0; i < parts.size(); ++i)
        if (Abs(parts[i].beats - parts[0].beats) > Rounding)
            heads[i]->Fail("this part lasts " + std::to_string(s32(parts[i].beats)) + " beats, the first one " +
                           std::to_string(s32(parts[0].beats)));
}

/// Adds an echo: the left channel repeats the right one half a beat later, and the right channel repeats the left one a
/// whole beat later.
void Tune::AddEcho(MusicWriter& music, f32 samplesPerBeat) const {
    const Samples left = music.left, right = music.right;
    MixInto(music.left, right, size_t(samplesPerBeat / 2), echo, loops);
    MixInto(music.right, left, size_t(samplesPerBeat), echo, loops);
}

/// Cuts off the inaudible end of music that is played once, because the tune of the place waits until it is over.
void EndJingle(MusicWriter& music) {
    constexpr f32 Unheard = 0.01f;
    constexpr size_t Fade = SampleRate / 5;
    size_t last = 0;
    for (size_t i = 0; i < music.left.size(); ++i)
        if (Max(Abs(music.left[i]), Abs(music.right[i])) > Unheard) last = i;
    for (Samples* channel : {&music.left, &music.right}) {
        channel->resize((last / MusicWriter::BlockSamples + 1) * MusicWriter::BlockSamples);
        for (size_t i = 0; i < Fade; ++i) channel->end()[-1 - s32(i)] *= f32(i) / Fade;
    }
}

MusicWriter Tune::Play() const {
    // A loop must fill whole blocks, so its tempo changes a little. Music that is played once gets time to ring out.
    constexpr f32 Block = MusicWriter::BlockSamples, RingOut = 3 * SampleRate;
    const f32 beats = parts[0].beats, wanted = beats * 60 / tempo * SampleRate;
    const f32 length = Block * Max(std::round((loops ? wanted : wanted + RingOut) / Block), 1.0f);
    const f32 samplesPerBeat = (loops ? length : wanted) / beats;

    MusicWriter music{Samples(size_t(length)), Samples(size_t(length))};
    for (const Part& part : parts) {
        std::map<std::pair<f32, f32>, Samples> played;
        for (const Note& note : part.notes) {
            const f32 seconds = note.beats * samplesPerBeat / SampleRate;
            const Tone sound = Tone{.instrument = part.instrument, .pitch = note.pitch, .seconds = seconds}.AsNote();
            Samples& tone = played[{sound.pitch, sound.seconds}];
            if (tone.empty()) tone = sound.Play();
            const f32 stress = std::fmod(note.start, beatsPerBar) == 0 ? 1
                               : std::fmod(note.start, 1.0f) == 0      ? 0.85f
                                                                       : 0.7f;
            const size_t at = size_t(note.start * samplesPerBeat);
            MixInto(music.left, tone, at, stress * part.level * std::sqrt((1 - part.side) / 2), loops);
            MixInto(music.right, tone, at, stress * part.level * std::sqrt((1 + part.side) / 2), loops);
        }
    }
    if (echo > 0) AddEcho(music, samplesPerBeat);
    loops ? BeginSoftly({&music.left, &music.right}) : EndJingle(music);
    return music;
}

} // namespace

void AddTunes(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes) {
    for (const std::filesystem::path& file : ListSources(folder, ".tune")) {
        const size_t mistakesBefore = mistakes.size();
        std::vector<SourceLine> lines = ReadSource(file, mistakes);
        if (lines.empty()) continue;
        Tune tune;
        tune.Read(lines);
        if (mistakes.size() > mistakesBefore) continue;
        const auto make = [tune](SourceLine& head) {
            const MusicWriter music = tune.Play();
            CheckLevel(music.left, head);
            CheckLevel(music.right, head);
            return music.ToBytes();
        };
        disc.AddFile("MUSIC/" + tune.name + ".VAI", make, lines[0]);
    }
}
