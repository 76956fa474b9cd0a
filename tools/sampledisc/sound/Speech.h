/// Spoken lines as a friendly babble: a syllable for each vowel of the text, hummed, with the hiss or pop of the
/// consonants before it, and the mouth's movement.
///
///     voice 330 pace 7
///       643 645 648
#pragma once

#include "DiscContents.h"
#include "SoundWriter.h"

/// A line that somebody knows how to say.
struct SpokenLine {
    size_t length; ///< in samples
    std::function<Samples()> play;
};

struct Voice {
    f32 pitch = 260; ///< Hz
    f32 pace = 7;    ///< syllables a second
    f32 level = 1;   ///< how loud

    /// The rest of the line.
    SpokenLine Read(SourceLine& line, s32 language) const;
};
/// "330 pace 7 level 0.5"
Voice ReadVoice(SourceLine& line);

/// A word as it is spoken, in capitals: the Italian "ciao" is "CHAO".
std::string GetSounds(const std::string& word, s32 language);

/// A text of the disc without what is only seen.
std::string GetSpokenText(const std::string& text);

/// Who says which texts. Each language has a bank of its own, where the text 643 is called "TT 643".
void AddSpeech(const std::filesystem::path& file, DiscContents& disc, Mistakes& mistakes);
