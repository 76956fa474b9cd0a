/// Reads a font whose letters are drawn with dots:
///
///     font BIG_FONT
///     letters L i
///     #... #
///     #... .
///     ...
#pragma once

#include "DiscContents.h"

/// Adds the font to the shared archive.
void AddFont(const std::filesystem::path& file, DiscContents& disc, Mistakes& mistakes);
