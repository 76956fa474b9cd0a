/// Reads a font whose letters are drawn with dots (Strokes.h makes lines of them):
///
///     font BIG_FONT
///     letters L i
///     #... #
///     #... .
///     ...
///     mark ACUTE
///     ..#
///     .#.
///     marked ACUTE i í E É
///     sign CROSS GREEN_BUTTON A
///     key CROSS KEY_CAP Space
#pragma once

#include "FontWriter.h"
#include "Picture.h"
#include <array>

struct Letter {
    static constexpr s32 Above = 2;        ///< rows that only letters with a mark use
    static constexpr s32 Rows = Above + 9; ///< the last two are below the baseline

    std::string text{}; ///< the character
    std::array<std::string, Rows> dots{};

    s32 GetWidth() const { return s32(dots[Above].size()); }
    bool IsHigh() const { return HasDots(0) || HasDots(1); }
    bool IsLow() const { return HasDots(Rows - 1) || HasDots(Rows - 2); }
    /// `dotSize`: the width of a dot in pixels.
    BitmapWriter Paint(const Color& color, f32 dotSize) const;

private:
    bool HasDots(s32 row) const { return dots[size_t(row)].find('#') != std::string::npos; }
};
using Letters = std::map<std::string, Letter>;

struct PaintedFont {
    Letters letters;
    FontWriter record;
};

/// Adds the font to the shared archive.
PaintedFont AddFont(const std::filesystem::path& file, const Pictures& pictures, DiscContents& disc,
                    Mistakes& mistakes);
/// Joins a line of text into one wide letter. If the font lacks a letter, reports a mistake in the line `source`.
Letter Join(const Letters& letters, const std::string& text, SourceLine& source);
