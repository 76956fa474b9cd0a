/// Spoken lines as a friendly babble: a syllable for each vowel of the text, hummed, with the
/// hiss or pop of the consonants before it, and the mouth's movement.
///
///     bank MUSIC/DIALOG/01
///     voice 330 pace 7
///       320 Hello? Is anybody up here?
#pragma once

#include "DiscContents.h"
#include "SoundWriter.h"

struct Voice {
    f32 pitch = 260; ///< Hz
    f32 pace = 7;    ///< syllables a second

    /// The rest of the line.
    Samples Say(SourceLine& line) const;
};
/// "330 pace 7"
Voice ReadVoice(SourceLine& line);

/// Each text of the folder becomes a bank; the line 320 is called "TT 320".
void AddSpeech(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes);
