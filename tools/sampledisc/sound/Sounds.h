/// Short sounds by recipe: each line adds a tone.
///
///     sound JUMP 0.25
///       sine 300 to 700 level 0.4
#pragma once

#include "DiscContents.h"
#include "SoundWriter.h"

struct DiscSound {
    std::string file; ///< in which its recipe stands
    SoundWriter record;
    std::string path; ///< under which the game asks for it; empty for those that are linked to
};
using Sounds = std::map<std::string, DiscSound>;

/// From every text in the folder.
Sounds ReadSounds(const std::filesystem::path& folder, Mistakes& mistakes);

/// How notes ask for it: from where it sounds, unless it is heard from no side. A loop begins out of earshot, too,
/// since nobody asks again when he comes near.
u32 GetPlayFlags(const DiscSound& sound);

/// What a level, a figure or a cutscene links to for the sound of that name.
inline std::string SoundOf(const std::string& owner, const std::string& name) { return owner + ">SOUND>" + name; }
/// Each archive gets the sounds that its records link to; those with a path go into the shared one. Comes last.
void AddSounds(const Sounds& sounds, DiscContents& disc);
