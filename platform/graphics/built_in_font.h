/// The font of the program itself, which needs no file: 8 x 8 pixels for each character. It has most characters of ISO
/// 8859-1.
#pragma once

#include "NumberTypes.h"
#include <array>

/// Rows from the top; the highest bit is the leftmost pixel.
using Glyph = std::array<u8, 8>;

/// All 0 for the space, and for characters that the font doesn't have.
Glyph builtInGlyph(u8 character);
