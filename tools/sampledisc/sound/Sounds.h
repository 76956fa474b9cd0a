/// Short sounds from text files: each line adds a tone.
///
///     sound JUMP 0.25
///       sine 300 to 700 level 0.4
#pragma once

#include "DiscContents.h"
#include "SoundWriter.h"

struct DiscSound {
    std::string file; ///< the text file that it comes from
    SoundWriter record;
    std::string path; ///< the name by which the game looks for it; empty if only archives link to it
};
using Sounds = std::map<std::string, DiscSound>;

/// Reads all .txt files in the folder.
Sounds ReadSounds(const std::filesystem::path& folder, Mistakes& mistakes);

/// The PlayFlags with which animations play the sound. Its volume, and the side from which it is heard, depend on its
/// place, unless it is heard everywhere. A loop starts even if it is too far away to be heard: otherwise, it would be
/// missing when the hero comes near.
u32 GetPlayFlags(const DiscSound& sound);

/// The resource to which a level, a figure or a cutscene links for the sound of that name.
inline std::string SoundOf(const std::string& owner, const std::string& name) { return owner + ">SOUND>" + name; }
/// Adds each sound to the archives that link to it. A sound with a path also goes into the shared archive. Call this
/// when everything else has been added.
void AddSounds(const Sounds& sounds, DiscContents& disc);
