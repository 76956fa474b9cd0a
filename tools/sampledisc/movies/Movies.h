/// Movies by recipe: pictures and words that come, move and go, over sound tracks of sounds and spoken lines.
///
///     movie VIDEOS/PAL/NIB 384 216 lasts 4
///       show MOON at 300 80 to 300 50
///       write #FFE0A0 at 192 170 from 1 text Nib in the attic
///       hear CHIME from 1
#pragma once

#include "Font.h"
#include "Picture.h"
#include "Sounds.h"

/// What movies are made of.
struct MovieStock {
    const Pictures& pictures;
    const Letters& letters;
    const Sounds& sounds;
    const std::map<s32, Texts>& languages;
};

/// Each ".movie" of the folder becomes a file of the disc.
void AddMovies(const std::filesystem::path& folder, const MovieStock& stock, DiscContents& disc, Mistakes& mistakes);
