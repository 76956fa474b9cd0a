/// Makes spoken lines as a friendly babble. Each vowel, or group of vowels, becomes a hummed syllable, with the hiss or
/// pop of the consonants before it. The mouth moves with it. At the marks ,.!? the voice pauses or changes its pitch.
/// The command "PlayDIalog 643" plays text 643.
///
///     voice 330 pace 7
///       643 645 648
#pragma once

#include "DiscContents.h"
#include "SoundWriter.h"

/// A spoken line: its length, and a function that makes its samples.
struct SpokenLine {
    size_t length; ///< in samples
    std::function<Samples()> play;
};

struct Voice {
    f32 pitch = 260; ///< Hz
    f32 pace = 7;    ///< syllables a second
    f32 level = 1;   ///< how loud

    /// Reads the rest of the line, which is what the voice says.
    SpokenLine Read(SourceLine& line, s32 language) const;
};
/// Reads "330 pace 7 level 0.5".
Voice ReadVoice(SourceLine& line);

/// A word as it is spoken, in capitals: the Italian "ciao" is "CHAO".
std::string GetSounds(const std::string& word, s32 language);

/// A text of the disc without what isn't spoken, such as line breaks and codes for colours.
std::string GetSpokenText(const std::string& text);

/// Reads who says which texts, and adds a bank of lines for each language. In a bank, text 643 is called "TT 643".
void AddSpeech(const std::filesystem::path& file, DiscContents& disc, Mistakes& mistakes);
