/*
 * Draws a window's text along a finished layout, and formats times and subtitles. DrawTextInWindow
 * takes a cached layout if textId isn't negative, else makes a new one; DrawLayout then draws the
 * box, reports the extent and lets one LineWriter write the lines. The subtitle takes the same
 * path: StartDialog fills its window, and DrawSubtitle shows it until UpdateText returns false.
 */
#include "BaseInGameDatas_G.h"
#include "Fonts_Z.h"
#include "HudQuad.h"
#include "Parameters_Z.h"
#include "TextSign.h"
#include <algorithm>

namespace {

using Line = TEXTWINDOWSIZE::Line;

/// How many pixels all lines must move down.
f32 VerticalOffset(const TEXTWINDOW& window, const TEXTWINDOWSIZE& layout) {
    const f32 windowHeight = layout.bottom - layout.top, textHeight = layout.textBottom - layout.top;
    // A window with a polygon isn't centred, since its lines were fitted to its width at their
    // heights.
    if (!layout.scrolling)
        return window.centreVertically && window.polygon.empty() ? (windowHeight - textHeight) / 2 : 0;
    // The text enters from below and leaves at the top: with a window of 100 and a text of 300
    // pixels, the offset goes from 100 at position 0 to -300 at position 1.
    if (window.continuousScroll) return windowHeight - window.scrollPosition * (textHeight + windowHeight);

    // The text stands still at first, then it scrolls. `hidden` is the number of lines that begin below the window.
    const f32 hidden =
        f32(std::ranges::count_if(layout.lines, [&](const Line& line) { return line.top > layout.bottom; }));
    const f32 rest = 1 / (hidden + 2);
    // With 2 hidden lines, rest is 0.25: nothing moves up to position 0.25, at 0.625 the text is
    // 1.5 line advances up, and at 1 it is 3.
    return -Max(window.scrollPosition - rest, 0.0f) / (1 - rest) * layout.largestAdvance * (hidden + 1);
}

/// Writes the lines of one window, in their order, because an escape also changes the lines after it.
class LineWriter {
public:
    // A negative characterLimit means no limit. The count runs on over all lines.
    LineWriter(const TEXTWINDOW& window, const TEXTWINDOWSIZE& layout, const Fonts_Z& font)
        : window(window), layout(layout), font(font), offset(VerticalOffset(window, layout)),
          charactersLeft(window.characterLimit) {}

    void Write(const Line& line) {
        x = AlignedLeft(window.alignment, line.left, line.right, line.width);
        for (const char* at = window.text + line.start; at < window.text + line.end && charactersLeft != 0;) {
            const TextSign sign(at);
            at += sign.bytes;
            // What was collected has to be drawn before an escape changes size or colour, and
            // before the buffer is full. One byte stays free for the closing zero.
            if (sign.kind != TextSign::Character || runBytes + sign.bytes >= s32(sizeof run)) DrawRun(line);
            Take(sign);
        }
        DrawRun(line);
    }

private:
    void Take(const TextSign& sign) {
        if (sign.kind == TextSign::SizeChange) sizeFactor = sign.GetSizeFactor(sizeFactor);
        // Without colorEscapes the sign is still skipped, so it isn't written as text.
        if (sign.kind == TextSign::ColorChange && window.colorEscapes) escapeColor = sign.GetColor();
        if (sign.kind != TextSign::Character) return;
        std::copy_n(sign.at, sign.bytes, run + runBytes);
        runBytes += sign.bytes;
        if (charactersLeft > 0) --charactersLeft;
    }

    Color ColorOf(const Line& line) const {
        const f32 height = layout.bottom - layout.top;
        // The gradient gives each line one colour by its place in the layout: a line that begins
        // 25 pixels down in a window of 100 is a quarter of the way to bottomColor.
        const Color own =
            BlendColors(window.topColor, window.bottomColor, height > 0 ? (line.top - layout.top) / height : 0);
        // Opacity comes from the window in both cases, so coloured words fade with the rest.
        return escapeColor * escapeColor == 0 ? own : Color(escapeColor.x, escapeColor.y, escapeColor.z, own.a);
    }

    /// Draws the characters that Take has collected.
    void DrawRun(const Line& line) {
        constexpr f32 ShadowOffset = 2;
        run[runBytes] = 0;
        const f32 top = line.top + offset;
        const bool scrolledAway = layout.scrolling && (top < layout.top - layout.largestAdvance || top > layout.bottom);
        // The exchange must stand first, so that the buffer is emptied even when the run is
        // scrolled away.
        if (std::exchange(runBytes, 0) == 0 || scrolledAway) return;

        FontParam_Z param;
        param.text = run;
        param.outline = window.shadow;
        param.outlineOffset = ShadowOffset;
        param.outlineColor = window.shadowColor;
        if (layout.scrolling) param.clipTop = layout.top, param.clipBottom = layout.bottom;
        param.scale = layout.size * sizeFactor;
        param.x = x;
        // Brings the letters' upper edge to the line's top: a fontTop of 4 at scale 2 moves the
        // text up 8 pixels.
        param.y = top - param.scale * f32(layout.fontTop);
        param.topColor = param.bottomColor = ColorOf(line);
        param.depth = window.depth;
        font.DrawString(param);
        // The next run of the line goes on where this one ended.
        x = param.penX;
    }

    const TEXTWINDOW& window;
    const TEXTWINDOWSIZE& layout;
    const Fonts_Z& font;
    const f32 offset;
    s32 charactersLeft;
    f32 x = 0;
    f32 sizeFactor = 1;
    Vec3f escapeColor = VEC3F_NULL; ///< a colour that the text sets; black stands for the window's own colour
    char run[256];
    s32 runBytes = 0;
};

void TellExtent(TEXTWINDOW& window, const TEXTWINDOWSIZE& layout) {
    // Both stay -1 without lines. The first line sets textLeft directly, because Min would keep
    // the -1.
    window.textLeft = window.textRight = -1;
    for (const Line& line : layout.lines) {
        const f32 left = AlignedLeft(window.alignment, line.left, line.right, line.width);
        const bool isFirst = &line == layout.lines.begin();
        window.textLeft = isFirst ? TruncToS32(left) : Min(window.textLeft, TruncToS32(left));
        window.textRight = Max(window.textRight, TruncToS32(left + line.width));
    }
}

} // namespace

void BaseInGameDatas_G::DrawTextInWindow(const Viewport_Z* viewport, TEXTWINDOW& window) {
    if (window.textId >= 0) return DrawLayout(viewport, window, GetCachedLayout(window));
    TEXTWINDOWSIZE layout;
    CalcSizeForTextInWindow(window, layout);
    DrawLayout(viewport, window, layout);
}

void BaseInGameDatas_G::DrawLayout(const Viewport_Z* viewport, TEXTWINDOW& window, const TEXTWINDOWSIZE& layout) const {
    if (window.boxStyle != BoxStyle::None) {
        BOXDRAW box;
        static_cast<COMMON_INFOS&>(box) = window;
        box.viewport = viewport;
        box.style = window.boxStyle;
        box.color = window.boxColor;
        DrawBox(box);
        const TextMargins margins = GetBoxMargeText(box.style);
        window.rect = {box.rect.xMin + margins.left, box.rect.yMin + margins.top, box.rect.xMax - margins.right,
                       box.rect.yMax - margins.bottom};
    }
    // Comes before the font test, so a window in the scene also learns how wide its text is.
    TellExtent(window, layout);

    const Fonts_Z* font = GetFont(window.smallFont);
    if (!font || window.in3D) return; // fonts can't write into the scene
    LineWriter writer(window, layout, *font);
    for (const Line& line : layout.lines) writer.Write(line);
}

// ---- Times

TimeText BaseInGameDatas_G::GetTimeFromFloat(f32 seconds, const TimeFormat& format) {
    constexpr f32 Hour = 3600, Minute = 60;
    // 3725.5 seconds give 1 hour, 2 minutes and 5 seconds. With colon and hundredths but no hash
    // the text is "1H#02:05:50"; with none of the three it is "1H 02' 05''".
    const s32 hours = TruncToS32(seconds / Hour);
    seconds -= Hour * f32(hours);
    const s32 minutes = TruncToS32(seconds / Minute);
    seconds -= Minute * f32(minutes);
    const s32 whole = TruncToS32(seconds);

    TimeText text;
    if (hours > 0) text.Sprintf("%dH%c", hours, format.hash || format.colon ? '#' : ' ');
    if (format.colon)
        text.SprintfCat("%02d:%s%02d", minutes, format.hash ? "#" : "", whole);
    else
        text.SprintfCat("%02d'%c%02d''", minutes, format.hash ? '#' : ' ', whole);
    if (format.hundredths) text.SprintfCat(":%02d", TruncToS32(100 * (seconds - f32(whole))));
    return text;
}

// ---- The subtitle

void BaseInGameDatas_G::InitTextWindowForDialog(TEXTWINDOW& window, const char* text) const {
    window = {};
    window.text = text;
    window.size = 0.6f;
    window.rect = ToPixels({0.07f, 0.825f, 0.93f, 0.93f});
    window.alignment = TextAlignment::Centre;
    window.centreVertically = window.evenLines = true;
    window.continuousScroll = false;
}

f32 BaseInGameDatas_G::GetReadingTime(const char* text) {
    constexpr s32 TimeToSayALetter = 20; // the number of the parameter with the seconds per letter
    // Counts bytes, not letters. With a parameter of 0.05, 40 bytes give 1 + 2 * 0.05 * 40 = 5
    // seconds.
    return 1 + 2 * GetParameter(TimeToSayALetter) * f32(std::strlen(text));
}

void BaseInGameDatas_G::StartDialog(const char* text, f32 seconds) {
    InitTextWindowForDialog(subtitle.window, text);
    // Has to follow InitTextWindowForDialog, which resets the window.
    subtitle.window.shadow = true;
    subtitle.Start(text, seconds);
    subtitleShown = true;
}

void BaseInGameDatas_G::UpdateSubtitle(f32 dt) {
    // While there is an error, the subtitle's time stands still and it stays shown.
    if (subtitleShown && PermanentDrawCurError == 0) subtitleShown = subtitle.UpdateText(dt);
}

void BaseInGameDatas_G::DrawSubtitle(const Viewport_Z* viewport) {
    const KeptShapes kept(area.Width() / 2);
    if (subtitleShown) DrawTextInWindow(viewport, subtitle.window);
}
