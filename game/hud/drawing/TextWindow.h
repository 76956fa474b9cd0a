/// A text of several lines, and the window into which it must fit: it is wrapped, then shrunk or scrolled.
///
/// Texts are UTF-8, with these escapes:
///     ~      a new line                          |      a line may break here
///     ^900   the colour from here on: how much red, green and blue, each from 0 to 9 or each from A to Z;
///            ^000 is the window's colour again
///     §150   the size from here on, in percent   ²      a space at which no line breaks
/// A line doesn't break at a space before ! or ? either.
///
/// No page uses these yet: a moved outline, an indent, a limit of characters, a box of its own, a coloured shadow,
/// texts that scroll or ignore colour escapes.
#pragma once

#include "HudShapes.h"
#include "StaticArray_Z.h"
#include "String_Z.h"
#include <span>

class Fonts_Z;

enum class TextAlignment : s32 { Left, Centre, Right };

/// Where a line of that width starts between two limits.
constexpr f32 AlignedLeft(TextAlignment alignment, f32 left, f32 right, f32 width) {
    if (alignment == TextAlignment::Left) return left;
    return alignment == TextAlignment::Centre ? (left + right - width) / 2 : right - width;
}

struct TEXTWINDOW : COMMON_INFOS {
    f32 GetYMin() const;
    f32 GetYMax() const;
    /// The left and right end of the window at that height; false when its polygon doesn't reach there.
    bool GetXMaxAndMin(f32 y, f32& xMin, f32& xMax) const;

    const char* text = "";
    s32 textId = -1; ///< if it is set, the layout is kept from frame to frame
    f32 size = 1;
    Color topColor = COLOR_WHITE, bottomColor = COLOR_WHITE; ///< of lines at the top and at the bottom of the window
    bool smallFont = false;

    std::span<const Vec2f> polygon;   ///< the window's outline; empty: the rectangle
    Vec2f offset = VEC2F_NULL;        ///< moves the outline
    f32 indent = 0, indentHeight = 0; ///< keeps the upper left corner free
    TextAlignment alignment = TextAlignment::Left;
    bool centreVertically = false;
    bool uniformLineHeight = false; ///< lines are equally high, whatever letters the text has
    bool evenLines = false;         ///< lines of about the same length, instead of a last one with a single word

    bool scrolling = false; ///< the text keeps its size, and moves
    bool scrollWhenTooLong = false;
    f32 scrollPosition = -1;      ///< how far the text has scrolled, from 0 to 1; -1: not set
    bool continuousScroll = true; ///< true: from below the window to above it; false: from the first line to the last

    bool colorEscapes = true;
    s32 characterLimit = -1; ///< how many characters are drawn at most; -1: all
    bool shadow = false;
    Color shadowColor = COLOR_BLACK;
    /// The box behind the text. Drawing it makes `rect` smaller, so set `rect` again before each draw.
    BoxStyle boxStyle = BoxStyle::None;
    Color boxColor = COLOR_WHITE;

    s32 textLeft = -1, textRight = -1; ///< set by drawing: how far the lines reach
};

/// The lines of a text in its window.
struct TEXTWINDOWSIZE {
    static constexpr s32 MaxLines = 31; ///< any text after these is left out

    struct Line {
        s32 start, end; ///< bytes into the text
        f32 width;
        f32 left, right, top;
    };
    /// A layout that was kept is only used again if all of these are still the same.
    struct Key {
        s32 textId = -1;
        size_t textHash = 0;
        const Fonts_Z* font = nullptr;
        HudRect rect;
        f32 offsetX = 0, offsetY = 0, size = 0;
        /// The language in which texts name the keys of a keyboard; -1 while they show a controller's buttons.
        s32 keyboard = -1;
        bool operator==(const Key&) const = default;
    };

    Key key;
    StaticArray_Z<Line, MaxLines> lines;
    f32 size = 0;            ///< the size at which the text is drawn
    s32 fontTop = 0;         ///< from the font's drawing position down to the top of the highest letter, at size 1
    f32 top = 0, bottom = 0; ///< of the window
    f32 textBottom = 0;      ///< below the last line
    f32 largestAdvance = 0;  ///< from one line to the next
    bool scrolling = false;
};

/// Wraps a text. If it is too long for its window, it is shrunk, or scrolls.
void LayOutText(const TEXTWINDOW& window, const Fonts_Z& font, TEXTWINDOWSIZE& layout);

/// A subtitle. Its pages are separated by '*'; the longer a page, the longer it is shown.
class Text_G {
public:
    /// Shows the first page. The caller must set up the window.
    void Start(const char* text, f32 seconds);
    /// Shows the next page when it is due. False once the time is over.
    bool UpdateText(f32 dt);

    TEXTWINDOW window;

private:
    static constexpr s32 MaxPages = 8;

    void PreparePages();

    String_Z<1024> pages; ///< one after the other, each with a zero at its end
    StaticArray_Z<s32, MaxPages> pageStarts;
    s32 length = 0;
    f32 duration = 0, time = 0;
};
