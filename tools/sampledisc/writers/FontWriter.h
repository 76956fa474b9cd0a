/// Writes a font (Fonts_Z): its characters, and the materials of the pages that show them.
///
/// Leave a clear texel around each character. Otherwise its neighbours show at its edges where the picture is smoothed.
///
///     FontWriter big{.pages = {"BIG_FONT_PAGE"}};
///     big.AddRow("ABCDEFGH", 0, {1, 1}, {14, 14}, 2);   // eight side by side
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

    /// Adds characters of one size that are side by side on the page. The first one is at `corner`, and `gap` is the
    /// room between two.
    FontWriter& AddRow(const std::string& text, u32 page, Vec2f corner, Vec2f size, f32 gap = 0);

    operator ByteWriter() const;
};
