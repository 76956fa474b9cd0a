/// Music from notes: parts that play together, each with its instrument and its place between left and right.
///
///     tune ATTIC tempo 84 beats 3
///     part musicbox level 0.3 side -0.4
///       E5 G5:2 | - C6+E6:2 |
#pragma once

#include "DiscContents.h"

/// Each ".tune" of the folder becomes MUSIC/<name>.VAI.
void AddTunes(const std::filesystem::path& folder, DiscContents& disc, Mistakes& mistakes);
