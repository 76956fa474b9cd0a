/*
 * Draws boxes as up to nine textured quads. A style picks its row in ArrayBox, which gives
 * picture, corner size and text margins. DrawOneBox slices the rectangle into columns and rows,
 * cuts them to the part that is filled, and draws one quad for each pair that is left and isn't
 * outside the viewport. Nothing is kept between calls.
 */
#include "BaseInGameDatas_G.h"
#include "Globals_Z.h"
#include "HudQuad.h"
#include "Material_Z.h"
#include "Renderer_Z.h"

namespace {

/// How a box is drawn. Usually, its picture is cut into nine slices: the corners keep their size, and the middle lines
/// are stretched.
struct BOXINFOS {
    const char* name;
    HudTexture texture;
    bool hasSelected = true;
    bool singleBand = false; ///< three slices, side by side
    // Scales the 32 pixels of a corner: 0.2 gives 6.4, before the screen scale and the box's
    // borderFactor.
    f32 cornerFactor = 1;
    TextMargins margins = {15, 15, 0, 0}; ///< in pixels of a screen 640 pixels wide
};

// The index is the BoxStyle, so the rows must stand in the order of the enum. FindBoxStyle
// compares the names, so a changed name no longer finds its style.
constexpr BOXINFOS ArrayBox[s32(BoxStyle::Count)] = {
    {.name = "NONE", .texture = HudTexture::White, .singleBand = true},
    {.name = "FONDNOIR", .texture = HudTexture::Black, .hasSelected = false, .cornerFactor = 0.2f},
    {.name = "TITLE", .texture = HudTexture::MenuBox},
    {.name = "TITLE_MARRON", .texture = HudTexture::BookBox},
    {.name = "MENU01", .texture = HudTexture::Menu1, .margins = {15, 15, 3, 0}},
    {.name = "MENU02", .texture = HudTexture::Menu2, .margins = {15, 15, 3, 0}},
    {.name = "MENU03", .texture = HudTexture::Menu3, .margins = {15, 15, 3, 0}},
    {.name = "MENU04", .texture = HudTexture::Menu4, .margins = {15, 15, 3, 0}},
    {.name = "MENU_GRIS", .texture = HudTexture::MenuGrey},
    {.name = "OVER01", .texture = HudTexture::Over1},
    {.name = "OVER02", .texture = HudTexture::Over2},
    {.name = "OVER03", .texture = HudTexture::Over3},
    {.name = "CASE", .texture = HudTexture::Cell, .margins = {}},
    {.name = "WHITE", .texture = HudTexture::White, .margins = {}},
    {.name = "WAVES", .texture = HudTexture::SideWaves},
    {.name = "MINIGAMES", .texture = HudTexture::Cartouche},
    {.name = "STATIONGAMES", .texture = HudTexture::GameBox},
    {.name = "MGJAUGE", .texture = HudTexture::GameGauge},
    {.name = "TEXTBOX_NEW", .texture = HudTexture::TextBox, .margins = {15, 15, 15, 15}},
    {.name = "SHOPDESC", .texture = HudTexture::InfoBox},
    {.name = "VIDEO", .texture = HudTexture::VideoBox},
    {.name = "MARRON", .texture = HudTexture::BrownBox},
    {.name = "VERTE", .texture = HudTexture::GreenBox},
    {.name = "SELECT", .texture = HudTexture::Select},
    {.name = "TOUCHEPC", .texture = HudTexture::Key},
    {.name = "TOUCHEPCSELECT", .texture = HudTexture::KeySelected},
    {.name = "LV_FOND", .texture = HudTexture::LevelBack},
    {.name = "FOND_GSHOP", .texture = HudTexture::ShopBack},
    {.name = "CARTOUCHE", .texture = HudTexture::Cartouche},
    {.name = "BLEU_DECO", .texture = HudTexture::TextBox2},
    {.name = "OPAQUE", .texture = HudTexture::ProfileBack},
    {.name = "ACCOLADE", .texture = HudTexture::Wave, .singleBand = true},
    {.name = "BANDEGRISE", .texture = HudTexture::SelectBand},
    {.name = "OPAQUEPUSHED", .texture = HudTexture::KeyPushed},
};

const BOXINFOS& InfosOf(BoxStyle style) {
    // The cast turns a negative style into a huge number, so one comparison catches both ends. A
    // style out of range gets the first row.
    return ArrayBox[CHECK_Z(u32(style) < u32(BoxStyle::Count), "no such box") ? s32(style) : 0];
}

/// The picture of the box. There is none for the alternate look, and not every style has one for the selected look.
HudTexture TextureOf(const BOXDRAW& box) {
    const BOXINFOS& infos = InfosOf(box.style);
    return box.alternate || (box.selected && !infos.hasSelected) ? HudTexture::None : infos.texture;
}

/// A column or a row of a box: its pixels, and the part of the picture that they show.
struct Slice {
    f32 from, to;
    f32 textureFrom, textureTo;

    /// Cuts off what is outside the limits; false when nothing is left.
    bool Cut(f32 low, f32 high) {
        // Also drops a slice without width, which would make the next line divide by zero.
        if (to <= low || from >= high || to <= from) return false;
        const f32 perPixel = (textureTo - textureFrom) / (to - from);
        // The texture coordinate has to move first, because its step is measured from the old
        // edge.
        if (from < low) textureFrom += (low - from) * perPixel, from = low;
        if (to > high) textureTo -= (to - high) * perPixel, to = high;
        return true;
    }
    bool IsOutside(s32 size) const { return to < 0 || from > f32(size); }
};
using Slices = StaticArray_Z<Slice, 3>;

Slices SliceInThree(f32 from, f32 to, f32 corner) {
    constexpr f32 MiddleFrom = 0.499f, MiddleTo = 0.501f;
    // In a box narrower than two corners, they share its width: 40 pixels with a corner of 32 give
    // 20 and 20, and Cut drops the empty middle.
    corner = Min(corner, (to - from) / 2);
    Slices slices;
    slices.Add({from, from + corner, 0, MiddleFrom});
    slices.Add({from + corner, to - corner, MiddleFrom, MiddleTo});
    slices.Add({to - corner, to, MiddleTo, 1});
    return slices;
}

} // namespace

// An unknown name gives None, which DrawBox doesn't draw.
BoxStyle BaseInGameDatas_G::FindBoxStyle(const Name_Z& name) {
    for (const BOXINFOS& infos : ArrayBox)
        if (Name_Z(infos.name) == name) return BoxStyle(&infos - ArrayBox);
    return BoxStyle::None;
}

TextMargins BaseInGameDatas_G::GetBoxMargeText(BoxStyle style) {
    const TextMargins& margins = InfosOf(style).margins;
    const f32 scale = GetScreenScale();
    return {margins.left * scale, margins.right * scale, margins.top * scale, margins.bottom * scale};
}

void BaseInGameDatas_G::DrawBox(const BOXDRAW& box) const {
    if (box.style != BoxStyle::None) DrawOneBox(box);
}

void BaseInGameDatas_G::DrawOneBox(const BOXDRAW& box) const {
    constexpr f32 CornerSize = 32, Full = 0.999999f;
    // Set before the test of fill, so even an empty box leaves its material active.
    gData.MainRdr->SetActiveMaterial(GetTexture(TextureOf(box)).Get());
    if (box.fill == 0) return;

    const BOXINFOS& infos = InfosOf(box.style);
    const HudRect& rect = box.rect;
    const f32 corner = GetScreenScale() * CornerSize * box.borderFactor * infos.cornerFactor;
    const Slices columns = SliceInThree(rect.xMin, rect.xMax, corner);
    // A single band still has three columns, but one row with the full height of the picture.
    Slices rows;
    if (infos.singleBand)
        rows.Add({rect.yMin, rect.yMax, 0, 1});
    else
        rows = SliceInThree(rect.yMin, rect.yMax, corner);

    // The fill runs from left to right. With x from 100 to 300, corners of 32 and a fill of 0.5,
    // right is 200: the left corner stays whole, the middle from 132 to 268 ends at 200 with
    // texture coordinate 0.5, and the right corner is dropped.
    const f32 right = box.fill > Full ? rect.xMax : rect.xMin + box.fill * rect.Width();
    const f32 top = rect.yMin + box.topCut * rect.Height();
    const Viewport_Z& viewport = ViewportOr(box.viewport);
    // Rows and columns are copied, because Cut changes them and the columns are needed whole for
    // the next row.
    for (Slice row : rows) {
        if (!row.Cut(top, rect.yMax) || row.IsOutside(viewport.GetSizeY())) continue;
        for (Slice column : columns) {
            if (!column.Cut(rect.xMin, right) || column.IsOutside(viewport.GetSizeX())) continue;
            const HudQuad cell({column.from, row.from, column.to, row.to},
                               {column.textureFrom, row.textureFrom, column.textureTo, row.textureTo}, box.color);
            cell.Draw(box, viewport);
        }
    }
}
