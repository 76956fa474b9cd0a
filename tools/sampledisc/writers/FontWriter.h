/// Writes a font (Fonts_Z): characters and the materials of the pages that show them.
///
///     FontWriter big{.pages = {"BIG_FONT_PAGE"}};
///     big.AddRow("ABCDEFGH", 0, {0, 0}, {16, 16});   // eight cells side by side
///     letters.Add("Fonts_Z", "DB:>BIG_FONT.TFONT", LinkBlock("BIG_FONT", big.pages), big);
#pragma once

#include "ByteWriter.h"

struct FontWriter {
    struct Character {
        std::string text; ///< UTF-8
        u32 page = 0;
        f32 offset = 0;         ///< pixels from the pen down to its top
        Vec2f corner0, corner1; ///< on the page, in texels
    };
    std::vector<Character> characters = {};
    std::vector<std::string> pages = {}; ///< materials, by resource name

    /// Characters that stand side by side in cells of one size, the first one at `corner`.
    FontWriter& AddRow(const std::string& text, u32 page, Vec2f corner, Vec2f cell);

    operator ByteWriter() const;
};
