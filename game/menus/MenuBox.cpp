/*
 * Lays out a menu page in units of a screen 640 wide and draws it. Callers first fill the lines,
 * the table and the public fields; Draw then measures the texts, derives the box's size from them
 * and works downwards from its top with a running y. Painter multiplies these units by the screen
 * scale for the HUD, and divides measured sizes by it on the way back. Draw changes nothing in the
 * box, so the scroll position is worked out afresh from the selected line each time.
 */
#include "MenuBox.h"
#include "BaseInGameDatas_G.h"
#include "Globals_Z.h"
#include "HudQuad.h"
#include "Material_Z.h"
#include "Renderer_Z.h"
#include <algorithm>
#include <numeric>
#include <span>

namespace {

// In pixels of a screen that is 640 wide. If texts could be higher than MostTextHeight, the last line of a page with a
// heading and a picture wouldn't fit.
constexpr f32 Margin = 22, HeadingHeight = 40, LineHeight = 32, RowHeight = 20, HintHeight = 42, Gap = 10,
              MostTextHeight = 250;
constexpr f32 PictureSize = 64;
constexpr f32 ArrowWidth = 18, ArrowHeight = 10, ArrowGap = 2;
constexpr f32 NarrowWidth = 300, WideWidth = 470, SettingsWidth = 510, TableWidth = 580, SettingInset = 12,
              ColumnGap = 20;
constexpr HudRect TitlePlace = {36, 30, 604, 110};
/// TitleBoxMiddle is a fraction of the screen's height.
constexpr f32 LeftAside = 36, TitleBoxWidth = 266, TitleBoxMiddle = 0.58f;
// A heading, a picture and the highest text leave 440 - (44 + 40 + 74 + 250) = 32, the height of a
// single line.
constexpr f32 MostHeight = 440, MostTitleBoxHeight = 330;

constexpr f32 TitleSize = 1.5f, HeadingSize = 1.1f, TextSize = 0.8f, LineSize = 0.9f, RowSize = 0.62f, HintSize = 0.7f;
constexpr Color Amber(0.5f, 0.39f, 0.17f, 1), Cream(0.5f, 0.48f, 0.41f, 1), Dim(0.36f, 0.33f, 0.3f, 1);

/// Menus are in front of the start-up picture, which is still shown while the player chooses a language.
constexpr f32 Depth = HudDepth - 0.001f;

// Lives for one Draw, as it only refers to the HUD and the viewport and owns neither.
class Painter {
public:
    Painter(const Viewport_Z* newViewport, BaseInGameDatas_G& newHud) : viewport(newViewport), hud(newHud) {}

    void Box(const HudRect& place, BoxStyle style, f32 border) const {
        BOXDRAW box;
        box.rect = place.Scaled(scale, scale);
        box.depth = Depth;
        box.viewport = viewport;
        box.style = style;
        box.borderFactor = border;
        hud.DrawBox(box);
    }
    void Text(const char* text, const HudRect& place, f32 size, const Color& color,
              TextAlignment alignment = TextAlignment::Centre) const {
        TEXTWINDOW window = GetWindow(text, place, size);
        window.topColor = window.bottomColor = color;
        window.alignment = alignment;
        window.centreVertically = window.shadow = true;
        hud.DrawTextInWindow(viewport, window);
    }
    /// A setting has its name at the left and its value at the right.
    void Line(const MenuLine& line, HudRect row, const Color& color) const {
        if (line.setting.IsEmpty()) return Text(line.label, row, LineSize, color);
        row.xMin += SettingInset, row.xMax -= SettingInset;
        Text(line.setting, row, LineSize, color, TextAlignment::Right);
        // The value is measured so that the label's window ends a Gap before it.
        row.xMax -= MeasureLine(line.setting, LineSize) + Gap;
        Text(line.label, row, LineSize, color, TextAlignment::Left);
    }
    void Picture(const Handle_Z<Material_Z>& picture, const HudRect& row) const {
        const f32 middle = row.Centre().x, half = PictureSize / 2;
        ICONDRAW icon;
        // The row is PictureSize + Gap high. The picture takes its upper part, and the rest
        // separates it from the text.
        icon.rect = HudRect{middle - half, row.yMin, middle + half, row.yMin + PictureSize}.Scaled(scale, scale);
        icon.depth = Depth;
        icon.viewport = viewport;
        icon.material = picture;
        BaseInGameDatas_G::DrawIconInVp(icon);
    }
    /// A triangle with its tip at that position. `direction`: 1 points down, -1 up.
    void Arrow(const Vec2f& tip, f32 direction) const {
        // A direction of -1 swaps the corners: yMin then lies 10 below the tip and xMin 9 to its
        // right, so the same code gives a triangle that points up.
        HudQuad quad({tip.x - direction * ArrowWidth / 2, tip.y - direction * ArrowHeight,
                      tip.x + direction * ArrowWidth / 2, tip.y},
                     WholeTexture, Amber);
        // Both lower corners meet at the tip, which makes a triangle of the quad.
        quad.points[HudQuad::BottomLeft] = quad.points[HudQuad::BottomRight] = tip;
        for (Vec2f& point : quad.points) point = point * scale;
        gData.MainRdr->SetActiveMaterial(hud.GetTexture(HudTexture::White).Get());
        gData.MainRdr->Draw2DQuad(quad.points, quad.colors, quad.uv, Depth, quad.alpha);
    }

    // The width of the first laid-out line in unscaled units, or 0 if the layout has no lines.
    f32 MeasureLine(const char* text, f32 size) const {
        TEXTWINDOWSIZE layout;
        hud.CalcSizeForTextInWindow(GetWindow(text, {0, 0, BaseInGameDatas_G::ReferenceWidth, LineHeight}, size),
                                    layout);
        return layout.lines.GetSize() > 0 ? layout.lines[0].width / scale : 0;
    }
    // The height of the text when it is broken at `width`. The Gap below it is included and counts
    // towards MostTextHeight.
    f32 MeasureText(const char* text, f32 width) const {
        TEXTWINDOWSIZE layout;
        hud.CalcSizeForTextInWindow(GetWindow(text, {0, 0, width, MostTextHeight}, TextSize), layout);
        return Min((layout.textBottom - layout.top) / scale + Gap, MostTextHeight);
    }
    f32 GetHeight() const { return hud.GetArea().Height() / scale; }

private:
    // Measuring and drawing share this window set-up. If their size or line flags differed, the
    // measured heights wouldn't fit the drawn text.
    TEXTWINDOW GetWindow(const char* text, const HudRect& place, f32 size) const {
        TEXTWINDOW window;
        window.text = text;
        window.rect = place.Scaled(scale, scale);
        window.depth = Depth;
        window.size = size;
        window.uniformLineHeight = window.evenLines = true;
        return window;
    }

    const Viewport_Z* viewport;
    BaseInGameDatas_G& hud;
    const f32 scale = BaseInGameDatas_G::GetScreenScale();
};

} // namespace

void MenuBox::Add(const char* label, MenuLine::Choice choice, s32 value) { AddSetting(label, "", choice, value); }

// Keeps the line's index, which stays right only while later lines are added behind it.
void MenuBox::AddWayBack(const char* label, MenuLine::Choice choice) {
    Add(label, choice);
    wayBack = lines.GetSize() - 1;
}

// An empty `setting` marks a plain line. GetWidth and Painter::Line tell the two kinds apart by
// it.
void MenuBox::AddSetting(const char* label, const char* setting, MenuLine::Choice choice, s32 value) {
    lines.Add({String_Z<48>(label), String_Z<24>(setting), choice, value});
}

// Rows beyond MaxRows are dropped silently.
void MenuBox::AddRow(const char* first, const char* second, const char* third) {
    if (!table.IsFull()) table.Add({{String_Z<32>(first), String_Z<32>(second), String_Z<32>(third)}});
}

bool MenuBox::Move(s32 steps) {
    if (lines.GetSize() < 2) return false;
    selected = (selected + steps + lines.GetSize()) % lines.GetSize();
    return true;
}

// The least width of the box. The first case that applies wins, so a page with a table and a text
// is as wide as a table.
f32 MenuBox::GetWidth() const {
    if (isTitleScreen) return TitleBoxWidth;
    if (table.GetSize() > 0) return TableWidth;
    if (!text.IsEmpty()) return WideWidth;
    const auto isSetting = [](const MenuLine& line) { return !line.setting.IsEmpty(); };
    return std::ranges::any_of(lines, isSetting) ? SettingsWidth : NarrowWidth;
}

/// The columns of a table. Each is as wide as its longest text, and the gaps share the space that is left.
struct Columns {
    f32 size = RowSize; ///< the font size of all texts in the table
    f32 widths[MenuRow::NbCells] = {};
};

static Columns GetColumns(std::span<const MenuRow> table, const Painter& paint, f32 width) {
    Columns columns;
    for (const MenuRow& row : table)
        for (s32 i = 0; i < MenuRow::NbCells; ++i)
            columns.widths[i] = Max(columns.widths[i], paint.MeasureLine(row.cells[i], RowSize));
    const f32 texts = std::accumulate(std::begin(columns.widths), std::end(columns.widths), 0.0f);
    constexpr s32 NbGaps = MenuRow::NbCells - 1;
    const f32 room = width - ColumnGap * NbGaps;
    // Shrinks the font if the texts don't fit, taking their width to grow in proportion to its
    // size. With 496 of room and 620 of texts, the factor is 0.8. An empty table has 0 here, so
    // nothing is divided by 0.
    if (texts > room) columns.size *= room / texts;
    for (f32& column : columns.widths)
        column = column * columns.size / RowSize + ColumnGap + Max(room - texts, 0.0f) / NbGaps;
    return columns;
}

void MenuBox::Draw(const Viewport_Z* viewport, BaseInGameDatas_G& hud) const {
    const Painter paint(viewport, hud);
    const KeptShapes kept(standsAside ? 0 : hud.GetArea().Width() / 2);
    const f32 headingWidth = isTitleScreen ? 0 : paint.MeasureLine(heading, HeadingSize) + 2 * Margin + Gap;
    f32 linesWidth = 0;
    for (const MenuLine& line : lines)
        if (!isTitleScreen) linesWidth = Max(linesWidth, paint.MeasureLine(line.label, LineSize) + 2 * Margin + Gap);
    // A long heading or label widens the box up to TableWidth. On the title screen both count as
    // 0, so the box keeps TitleBoxWidth.
    const f32 width = Max(GetWidth(), Min(Max(headingWidth, linesWidth), TableWidth));
    const f32 headingHeight = isTitleScreen || heading.IsEmpty() ? 0 : HeadingHeight;
    const f32 pictureHeight = picture.IsValid() ? PictureSize + Gap : 0;
    const f32 textHeight = text.IsEmpty() ? 0 : paint.MeasureText(text, width - 2 * Margin);
    const f32 tableHeight = table.GetSize() == 0 ? 0 : f32(table.GetSize()) * RowHeight + Gap;
    const f32 fixedHeight = 2 * Margin + headingHeight + pictureHeight + textHeight + tableHeight;
    const f32 room = (isTitleScreen ? MostTitleBoxHeight : MostHeight) - fixedHeight;
    const bool scrolls = f32(lines.GetSize()) * LineHeight > room;
    const f32 arrowRoom = scrolls && textHeight > 0 ? ArrowHeight + ArrowGap : 0; // keeps the upper arrow off the text
    // For example, 15 lines under a heading alone have 440 - 84 = 356 of room but need 480, so 11
    // are shown.
    const s32 nbShown = Min(lines.GetSize(), TruncToS32((room - arrowRoom) / LineHeight));
    const f32 height = fixedHeight + arrowRoom + f32(nbShown) * LineHeight;

    // The box.
    const f32 left = standsAside ? LeftAside : (BaseInGameDatas_G::ReferenceWidth - width) / 2;
    const f32 middle = paint.GetHeight() * (isTitleScreen ? TitleBoxMiddle : 0.5f);
    // An overhead box starts where a centred one of MostHeight would, whatever its own height.
    const f32 usualTop = isOverhead ? (paint.GetHeight() - MostHeight) / 2 : middle - height / 2;
    // Moves the box up if its lower end, or the hint below it, would leave the screen.
    const f32 top = Min(usualTop, paint.GetHeight() - height - (hint.IsEmpty() ? 0 : HintHeight));
    paint.Box({left, top, left + width, top + height}, BoxStyle::TextBox, 1);
    if (isTitleScreen) paint.Text(heading, TitlePlace, TitleSize, Amber, TextAlignment::Left);

    // Its content, row by row.
    f32 y = top + Margin;
    // Each call moves y down and returns the strip just passed, so the calls must follow the order
    // on the page.
    const auto nextRow = [&](f32 rowHeight) {
        y += rowHeight;
        return HudRect{left + Margin, y - rowHeight, left + width - Margin, y};
    };
    if (headingHeight > 0) paint.Text(heading, nextRow(headingHeight), HeadingSize, Amber);
    if (pictureHeight > 0) paint.Picture(picture, nextRow(pictureHeight));
    if (textHeight > 0) paint.Text(text, nextRow(textHeight), TextSize, Cream);
    const Columns columns = GetColumns(table, paint, width - 2 * Margin);
    for (const MenuRow& row : table) {
        HudRect cell = nextRow(RowHeight);
        for (s32 i = 0; i < MenuRow::NbCells; ++i) {
            // The gap is already part of the column's width, so the cells adjoin.
            cell.xMax = cell.xMin + columns.widths[i];
            paint.Text(row.cells[i], cell, columns.size, i == 0 ? Cream : COLOR_WHITE, TextAlignment::Left);
            cell.xMin = cell.xMax;
        }
    }
    // The table's rows don't include the Gap that tableHeight counts, so it is added here.
    y += arrowRoom + (table.GetSize() > 0 ? Gap : 0);
    const s32 first = Clamp(selected - nbShown / 2, 0, lines.GetSize() - nbShown);
    // Under a heading the arrows go to the right, because the upper one would otherwise cover the
    // centred heading.
    const f32 arrowX = left + (headingHeight > 0 ? width - Margin : width / 2);
    if (first > 0) paint.Arrow({arrowX, y - ArrowHeight - ArrowGap}, -1);
    for (s32 line = first; line < first + nbShown; ++line) {
        const HudRect row = nextRow(LineHeight);
        const bool isLit = line == selected && !waitsForPad;
        if (isLit) paint.Box(row, BoxStyle::Select, 0.5f);
        paint.Line(lines[line], row, isLit ? COLOR_WHITE : Dim);
    }

    if (first + nbShown < lines.GetSize()) paint.Arrow({arrowX, y + ArrowGap + ArrowHeight}, 1);
    paint.Text(hint, {left, top + height, left + width, top + height + HintHeight}, HintSize, Cream);
}
