/*
 * Cuts a window's text into lines and finds a size at which they fit. LayOutText tries
 * BreakIntoLines at smaller and smaller sizes; that measures each line with GetSubStringInfos
 * inside the room that the window leaves at its height. GetCachedLayout keeps the last results in
 * a ring, so that a text isn't laid out again for each drawing.
 */
#include "BaseInGameDatas_G.h"
#include "Fonts_Z.h"
#include "Globals_Z.h"
#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "TextSign.h"
#include <string_view>

namespace {

/// A line, as far as it has been read.
struct SubString {
    const char* end;
    f32 width;
    f32 sizeFactor, largestFactor;
};

/// Finds the longest line from `start` on that is narrower than `maxWidth`. False when not even its first word fits.
bool GetSubStringInfos(const char* start, const Fonts_Z& font, f32 size, f32 sizeFactor, f32 maxWidth,
                       SubString& line) {
    // `read` runs ahead sign by sign, while `line` stays at the last place where a break is
    // allowed. The size factor is part of both, so the next line starts with the size in force at
    // the break.
    SubString read = {start, 0, sizeFactor, sizeFactor};
    line = read;
    while (read.width < maxWidth) {
        const TextSign sign(read.end);
        if (sign.kind == TextSign::End || sign.kind == TextSign::LineBreak) {
            line = read;
            return true;
        }
        // Taken before the sign's own width is added, so a space at the break doesn't count for
        // the line.
        if (sign.MayBreakLine()) line = read;
        if (sign.kind == TextSign::SizeChange) {
            read.sizeFactor = sign.GetSizeFactor(read.sizeFactor);
            read.largestFactor = Max(read.largestFactor, read.sizeFactor);
        }
        read.width += sign.Width(font) * size * read.sizeFactor;
        read.end += sign.bytes;
    }
    return line.end != start;
}

/// The answer of CountLines when a word doesn't fit into a line.
constexpr s32 TooNarrow = 1000;
/// Counts the lines up to the next forced break.
s32 CountLines(const char* start, const Fonts_Z& font, f32 size, f32 sizeFactor, f32 width) {
    SubString line = {start, 0, sizeFactor, sizeFactor};
    for (s32 count = 1; count < TooNarrow; ++count) {
        // The space at which the last line broke belongs to neither line.
        const char* from = line.end + (*line.end == ' ');
        if (!GetSubStringInfos(from, font, size, line.sizeFactor, width, line)) return TooNarrow;
        if (*line.end == 0 || *line.end == '~') return count;
    }
    return TooNarrow;
}

/// A width at which the lines up to the next forced break are about equally long, and as many as at `width`.
f32 FindEvenWidth(const char* start, const Fonts_Z& font, f32 size, f32 sizeFactor, f32 width) {
    constexpr f32 Precision = 4; // pixels
    const s32 count = CountLines(start, font, size, sizeFactor, width);
    if (count == 1 || count == TooNarrow) return width;
    f32 tooNarrow = 0;
    // Halves the range between a width that needs more lines and one that doesn't. From 300 pixels
    // it takes seven steps to get below 4. TooNarrow is larger than any real count, so a width
    // that can't hold a word also raises the lower end.
    while (width - tooNarrow > Precision) {
        const f32 middle = (width + tooNarrow) / 2;
        (CountLines(start, font, size, sizeFactor, middle) > count ? tooNarrow : width) = middle;
    }
    return width;
}

/// The room that the window has for a line between two heights; false when it has none.
bool FindRoom(const TEXTWINDOW& window, f32 top, f32 bottom, f32& left, f32& right) {
    // A slanting window is narrower at one end of the line's height, so the tighter limit holds on
    // both sides.
    f32 lowerLeft, lowerRight;
    if (!window.GetXMaxAndMin(top, left, right) || !window.GetXMaxAndMin(bottom, lowerLeft, lowerRight)) return false;
    left = Max(left, lowerLeft), right = Min(right, lowerRight);
    return left < right;
}

/// Cuts the text into lines at the layout's size; false when they don't fit.
bool BreakIntoLines(const TEXTWINDOW& window, const Fonts_Z& font, f32 fontHeight, TEXTWINDOWSIZE& layout) {
    const f32 height = fontHeight * layout.size;
    layout.lines.Empty();
    layout.largestAdvance = 0;
    f32& y = layout.textBottom = layout.top;
    SubString line = {window.text, 0, 1, 1};
    f32 evenWidth = 0;
    while (layout.lines.GetSize() < TEXTWINDOWSIZE::MaxLines) {
        // Skips one sign only, so "a~~b" gives an empty line between a and b.
        const char* start = line.end + (*line.end == ' ' || *line.end == '~');
        if (!*start) break;
        f32 left, right;
        if (!FindRoom(window, y, y + height, left, right)) return false;
        if (y - layout.top < window.indentHeight) left += window.indent;
        // Each paragraph gets its own even width, found at its first line.
        if (window.evenLines && (start == window.text || start[-1] == '~'))
            evenWidth = FindEvenWidth(start, font, layout.size, line.sizeFactor, right - left);
        const f32 width = window.evenLines ? Min(right - left, evenWidth) : right - left;
        if (!GetSubStringInfos(start, font, layout.size, line.sizeFactor, width, line)) return false;

        // Offsets instead of pointers, because a cached layout also serves the same text at
        // another address.
        layout.lines.Add({s32(start - window.text), s32(line.end - window.text), line.width, left, right, y});
        const f32 advance = height * line.largestFactor;
        layout.largestAdvance = Max(layout.largestAdvance, advance);
        y += advance;
    }
    return y <= layout.bottom;
}

} // namespace

void LayOutText(const TEXTWINDOW& window, const Fonts_Z& font, TEXTWINDOWSIZE& layout) {
    constexpr f32 ShrinkStep = 0.95f, SmallestSize = 0.05f;
    constexpr const char* TallestLetters = "abcgABCGD09\x01";
    layout = {};
    layout.top = layout.textBottom = window.GetYMin();
    layout.bottom = window.GetYMax();
    layout.size = window.size;
    layout.scrolling = window.scrolling;

    s32 fontBottom;
    font.GetSizeYStr(window.uniformLineHeight ? TallestLetters : window.text, layout.fontTop, fontBottom);
    const f32 fontHeight = f32(Max(fontBottom - layout.fontTop, 0));
    // From size 1 the tries go 0.95, 0.9025 and so on. A window that may scroll keeps its first
    // size and the lines found so far.
    while (!BreakIntoLines(window, font, fontHeight, layout) && !layout.scrolling) {
        layout.scrolling = window.scrollWhenTooLong;
        // A size that isn't finite would never shrink, and the loop wouldn't end.
        if (layout.scrolling || !std::isfinite(layout.size) || layout.size < SmallestSize) return;
        layout.size *= ShrinkStep;
    }
}

void BaseInGameDatas_G::CalcSizeForTextInWindow(const TEXTWINDOW& window, TEXTWINDOWSIZE& layout) {
    layout = {};
    layout.top = layout.textBottom = window.GetYMin();
    if (const Fonts_Z* font = GetFont(window.smallFont)) LayOutText(window, *font, layout);
}

const TEXTWINDOWSIZE& BaseInGameDatas_G::GetCachedLayout(const TEXTWINDOW& window) {
    // Settings outside the key, such as indent or evenLines, must not change for a textId, or an
    // old layout is returned.
    const TEXTWINDOWSIZE::Key key = {window.textId,
                                     std::hash<std::string_view>()(window.text),
                                     GetFont(window.smallFont),
                                     window.rect,
                                     window.offset.x,
                                     window.offset.y,
                                     window.size,
                                     gData.InputMgr->AreKeysShown() ? GetLanguage(false) : -1};
    for (const TEXTWINDOWSIZE& layout : layouts)
        if (layout.key == key) return layout;
    lastLayout = (lastLayout + 1) % NbCachedLayouts;
    CalcSizeForTextInWindow(window, layouts[lastLayout]);
    // Set last, because CalcSizeForTextInWindow resets the whole layout.
    layouts[lastLayout].key = key;
    return layouts[lastLayout];
}
