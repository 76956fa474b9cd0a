// How loud sounds should be: about -24 LUFS for music, 6 to 10 dB more for speech, and less for background noise. To
// measure this, record the game. In a file for "./run --scenario" (platform/scenario.h), this line records it from the
// 600th screen refresh on:
//
//     600 sound start attic.wav
#include "Sounds.h"
#include "SoundFlags_Z.h"
#include "Sound_Z.h"
#include "Tone.h"

namespace {

constexpr f32 Shortest = 0.005f, Longest = 20; ///< seconds

/// sound NAME seconds [loops] [everywhere] [as PATH]
/// - "loops": if a tone lasts beyond the end of the sound, its rest is heard at the start.
/// - "as SOUNDS>SFX>MENU>_ring": the name by which the game finds one of the sounds in sample/sounds/screen.txt.
DiscSound ReadHead(SourceLine& line) {
    DiscSound sound;
    sound.record.samples.resize(ToSamples(line.Number("its length", Shortest, Longest)));
    while (line.HasMore()) {
        if (line.Take("loops"))
            sound.record.flags |= SoundFlag::Looping;
        else if (line.Take("everywhere"))
            sound.record.flags |= SoundFlag::NonPositional;
        else if (line.Take("as"))
            sound.path = "DB:>" + line.Word("the path") + ".WAV";
        else
            line.CheckEnd();
    }
    return sound;
}

/// The tone that a line adds to a sound.
struct Layer {
    Tone tone{.seconds = 0};
    f32 start = 0, level = 0.5f;
    f32 times = 1, every = 0;

    void ReadWord(SourceLine& line, f32 length) {
        if (line.Take("to")) {
            tone.endPitch = ReadPitch(line);
        } else if (line.Take("at")) {
            start = line.Number("the time", 0, length - Shortest);
        } else if (line.Take("for")) {
            tone.seconds = line.Number("the length", Shortest, Longest);
        } else if (line.Take("level")) {
            level = line.Number("the level", 0, 1);
        } else if (line.Take("rise")) {
            tone.rise = line.Number("the rise", 0, Longest);
        } else if (line.Take("holds")) {
            tone.holds = true;
        } else if (line.Take("wobbles")) {
            tone.wobbleRate = line.Number("how often a second", 0, 200);
            tone.wobbleDepth = line.Number("the part of the pitch", 0, 0.9f);
        } else if (line.Take("times")) {
            times = line.Number("how many times", 1, 200);
            every = line.Take("every") ? line.Number("the seconds between", Shortest, Longest) : length / times;
        } else {
            line.CheckEnd();
        }
    }
};

void AddLayer(SourceLine& line, SoundWriter& sound) {
    const f32 length = f32(sound.samples.size()) / SampleRate;
    const bool loops = sound.flags & SoundFlag::Looping;
    Layer layer;
    layer.tone.instrument = TakeInstrument(line);
    const std::string meant = line.SuggestNext();
    if (!layer.tone.instrument) return line.Fail("no instrument " + line.Word("an instrument") + meant);
    layer.tone.pitch = ReadPitch(line);
    while (line.HasMore()) layer.ReadWord(line, length);

    const f32 left = length - layer.start - (layer.times - 1) * layer.every;
    if (layer.tone.seconds == 0) layer.tone.seconds = left;
    if (left < Shortest / 2 || (!loops && layer.tone.seconds > left + 0.001f))
        line.Fail("it ends after the sound does");
    if (line.IsFailed()) return;
    const Samples tone = layer.tone.Play();
    for (f32 i = 0; i < layer.times; ++i)
        MixInto(sound.samples, tone, ToSamples(layer.start + i * layer.every), layer.level, loops);
    CheckLevel(sound.samples, line);
}

} // namespace

Sounds ReadSounds(const std::filesystem::path& folder, Mistakes& mistakes) {
    Sounds sounds;
    for (const std::filesystem::path& file : ListSources(folder, ".txt")) {
        DiscSound* sound = nullptr;
        for (SourceLine& line : ReadSource(file, mistakes)) {
            if (line.Take("sound")) {
                const std::string name = line.Word("the sound's name");
                if (const auto other = sounds.find(name); other != sounds.end())
                    line.Fail(other->second.file + " has a sound " + name + " already");
                sound = &(sounds[name] = ReadHead(line));
                sound->file = GetShownName(file);
            } else if (sound) {
                AddLayer(line, sound->record);
            } else {
                line.Fail("a recipe must begin with \"sound\", a name and a length");
            }
        }
    }
    for (auto& [name, sound] : sounds)
        if (sound.record.flags & SoundFlag::Looping) BeginSoftly({&sound.record.samples});
    return sounds;
}

u32 GetPlayFlags(const DiscSound& sound) {
    const u32 flags = sound.record.flags;
    return (flags & SoundFlag::NonPositional ? 0 : PlayFlag::Pan | PlayFlag::Attenuate) |
           (flags & SoundFlag::Looping ? u32(PlayFlag::AnyRange) : 0);
}

void AddSounds(const Sounds& sounds, DiscContents& disc) {
    for (const auto& [name, sound] : sounds)
        if (!sound.path.empty())
            disc.AddLater(DiscContents::SharedArchive, "Sound_Z", sound.path, LinkBlock(name),
                          [&record = sound.record] { return record; });
    for (const auto& [archive, link] : disc.GetMissingLinks())
        if (const auto sound = sounds.find(link.substr(link.rfind('>') + 1)); sound != sounds.end())
            disc.AddLater(archive, "Sound_Z", link, LinkBlock(sound->first),
                          [&record = sound->second.record] { return record; });
}
