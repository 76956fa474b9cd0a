/// Makes movies from text files: pictures and words that appear, move and disappear, with sounds and speech.
///
///     movie VIDEOS/PAL/NIB 384 216 lasts 4
///       show MOON at 300 80 to 300 50
///       write #FFE0A0 at 192 170 from 1 text Nib in the attic
///       hear CHIME from 1
#pragma once

#include "Font.h"
#include "Picture.h"
#include "Sounds.h"

/// What the texts of movies can name.
struct MovieStock {
    const Pictures& pictures;
    const Letters& letters;
    const Sounds& sounds;
    const std::map<s32, Texts>& languages;
};

/// Makes a file of the disc from each ".movie" text in the folder.
void AddMovies(const std::filesystem::path& folder, const MovieStock& stock, DiscContents& disc, Mistakes& mistakes);
