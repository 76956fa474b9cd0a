/*
 * Lays out, scrolls and draws the items in `desc`. The steps share two things: the frame from
 * topLeft to bottomRight, in pixels, and the range of `visible` items that starts at `first`.
 * InitMenuDisplay sets the frame, InitMenu and Scroll set the range, and UpdateItems turns both
 * into a position for each item shown, which Draw reads. After a change to the frame, the range or
 * the flags of an item, the positions are therefore out of date until UpdateItems has run again.
 */
#include "Menu_Z.h"
#include "Agent_Z.h"
#include "Bitmap_Z.h"
#include "CameraZone_Z.h"
#include "Fonts_Z.h"
#include "Globals_Z.h"
#include "Language_Z.h"
#include "MaterialAnim_Z.h"
#include "Renderer_Z.h"
#include "Surface_Z.h"
#include "SystemDatas_Z.h"
#include "Trigo_Z.h"
#include "World_Z.h"
#include <cstdio>

namespace {

// Null for an index past the last font. Draw then shows no texts, and lines have no height. The
// index must not be negative; those in the description are unsigned.
const Fonts_Z* FindFont(s32 index) {
    const SystemDatas_Z::FontArray& fonts = gData.SystemDatas->GetFonts();
    return index < fonts.GetSize() ? fonts[index].Get() : nullptr;
}

// Measures a tall letter and one that reaches below the line, so that the height fits lines with
// either.
f32 GetLineHeight(s32 font) {
    s32 top = 0, bottom = 0;
    if (const Fonts_Z* letters = FindFont(font)) letters->GetSizeYStr("Ag", top, bottom);
    return f32(Max(bottom - top, 0));
}

Material_Z* GetMaterial(const MaterialAnim_ZHdl& picture) {
    return picture.IsValid() ? picture.Get()->GetMaterial().Get() : nullptr;
}

/// Halves a colour: for the renderer, 0.5 is the full value of a channel.
Color Dimmed(const Vec3f& color, f32 alpha = 1) { return {color.x * 0.5f, color.y * 0.5f, color.z * 0.5f, alpha}; }

} // namespace

void Menu_Z::Init() {
    Overlay_Z::Init();
    SetGroup(GroupMenu);
}

// Afterwards `selected` may equal the number of items, which means that none is selected: with
// three items that are all grey, it ends at 3. Code that uses it as an index must check for this.
void Menu_Z::InitMenu(s32 start) {
    const s32 count = desc.items.GetSize();
    InitMenuDisplay();
    // Stores the real number of lines, so that 0 doesn't have to be handled later. It is at most
    // 0xFFFF because `lines` has 16 bits.
    if (desc.lines == 0 || desc.lines > count) desc.lines = u16(Min(count, 0xFFFF));
    visible = desc.lines;
    first = 0;
    for (selected = Clamp(start, 0, count); selected < count && !desc.items[selected].IsSelectable();) ++selected;
    UpdateDisplayInfo();
}

// Unlike InitMenu, this doesn't skip items that can't be selected. Draw shows such an item in its
// usual colours. In an empty menu the result is 0, which is no valid index.
void Menu_Z::Select(s32 item) {
    selected = Clamp(item, 0, Max(desc.items.GetSize() - 1, 0));
    UpdateDisplayInfo();
}

// ---- Position

void Menu_Z::RecalcPositions() {
    InitMenuDisplay();
    UpdateItems();
}

void Menu_Z::InitMenuDisplay() {
    constexpr Vec2f Margin = {32, 16};
    const Viewport_Z& viewport = gData.MainRdr->GetViewport(viewportIndex);
    topLeft = Vec2f(f32(viewport.GetPosX()), f32(viewport.GetPosY())) + Margin;
    bottomRight = Vec2f(f32(viewport.GetSizeX()), f32(viewport.GetSizeY())) - Margin;

    const Material_Z* material = GetMaterial(background);
    // The bitmap is one quarter of the picture, so the frame is twice its size and centred. In a
    // viewport of 640 by 480, a bitmap of 128 by 64 gives a frame from (192, 176) to (448, 304).
    if (const Bitmap_Z* quarter = material ? material->GetBitmap(0).Get() : nullptr) {
        const Vec2f centre(f32(viewport.GetSizeX() / 2), f32(viewport.GetSizeY() / 2));
        const Vec2f half(f32(quarter->GetWidth()), f32(quarter->GetHeight()));
        topLeft = centre - half, bottomRight = centre + half;
    }
    // This must come last, since a surface replaces the frame set above.
    PlaceOnSurface(viewport);
}

/// Places the menu where the surface `node` appears on the screen, and just in front of it. The surface is seen by the
/// camera that the level's camera zones define for its position.
void Menu_Z::PlaceOnSurface(const Viewport_Z& viewport) {
    constexpr f32 Lift = 0.01f, FarOut = 16384;
    const Node_Z* holder = node.Get();
    const Surface_Z* surface = Surface_Z::Of(holder);
    CameraZoneInterpolData_Z camera;
    // Each return before the corners are projected leaves the frame and `depth` as they were.
    if (!surface || !world.IsValid()) return;
    if (!world.Get()->GetCameraFromNode(node, VEC3F_NULL, camera) || camera.fov <= 0) return;
    DynArray_Z<Vec3f> corners;
    Vec3f direction = camera.lookAt - camera.position;
    // GetCorner tells the number of corners only after it has filled the array, so the array first
    // gets room for all points of the surface. A camera that looks at its own position has no
    // direction, and is refused too.
    if (!corners.SetSize(surface->GetPoints().GetSize()) || surface->GetCorner(corners.GetArrayPtr()) < 4 ||
        !direction.CNormalize())
        return;
    corners.SetSize(4);

    Mat4x4 cameraPlace, toCamera;
    BuildLookAtMatrix(direction, VEC3F_UP, cameraPlace);
    cameraPlace.SetRow(3, camera.position);
    // The inverse takes points from the world to the camera's space, where z is the distance in
    // front of the camera.
    Inverse2(cameraPlace, toCamera);
    for (Vec3f& corner : corners) corner = toCamera * (holder->GetWorldMatrix() * corner);
    const f32 nearest = std::ranges::min(corners, {}, &Vec3f::z).z;
    // Written as a negation so that a NaN also returns. It keeps the division by z below valid and
    // `depth` above 0.
    if (!(nearest > Lift)) return; // a part of it is behind the camera

    const Vec2f centre = Vec2f(f32(viewport.GetSizeX()), f32(viewport.GetSizeY())) * 0.5f;
    // The distance in pixels at which the field of view fills the height. With a height of 480 and
    // 90 degrees it is 240, so a corner 1 to the right and 2 ahead appears 120 pixels right of the
    // centre. Screen y grows downwards, hence the minus below.
    const f32 focal = centre.y / O_Tan(0.5f * camera.fov);
    topLeft = {FarOut, FarOut}, bottomRight = {-FarOut, -FarOut};
    for (const Vec3f& corner : corners) {
        const Vec2f point = centre + Vec2f(corner.x, -corner.y) * (focal / corner.z);
        // The frame is the upright box around the corners, even when the surface appears tilted.
        topLeft = Min(topLeft, point), bottomRight = Max(bottomRight, point);
    }
    depth = nearest - Lift;
}

// ---- Items

void Menu_Z::UpdateDisplayInfo() {
    // The mask removes the Loops bit, which would spoil the comparison. Scroll needs at least one
    // item. With the other types, the range stays as InitMenu set it.
    if ((desc.type & MenuDesc_Z::KindMask) == MenuDesc_Z::AnimatedScroll && !desc.items.IsEmpty()) Scroll();
    UpdateItems();
}

/// Counts the items between the first and the last line shown. Hidden ones take no line, but are counted.
void Menu_Z::UpdateNbElemDisplay() {
    const s32 count = desc.items.GetSize();
    visible = desc.lines;
    // The bound grows with `visible`, so hidden items among those added are found too. With 3
    // lines from item 0 and item 1 hidden, `visible` becomes 4.
    for (s32 i = first; i < Min(first + visible, count); ++i)
        if (desc.items[i].flags & MenuItem_Z::Hidden) ++visible;
    visible = Min(visible, count);
}

void Menu_Z::Scroll() {
    // When nothing is selected, `selected` is one past the end, and the last item is used.
    const s32 last = desc.items.GetSize() - 1, wanted = Min(selected, last);
    if (desc.lines == 1) {
        visible = 1, first = wanted;
        return;
    }
    // Scrolling can change how many hidden items lie between the items shown, which changes `visible`. Repeat until it
    // stays the same.
    for (s32 before = -1, passes = 0; visible != before && passes <= last + 1; ++passes) {
        before = visible;
        UpdateNbElemDisplay();
        // Moves the range no further than needed to include the wanted item, and not past the end.
        // With ten items, 4 visible, `first` 0 and item 6 wanted, this gives 3. Item 6 is then the
        // last one shown, so the step below makes it 4, and item 7 is shown too.
        first = Min(Clamp(first, wanted - visible + 1, wanted), last + 1 - visible);
        // Two items leave no room for a neighbour on both sides.
        if (visible <= 2) continue;
        // Keep one more item visible before and after the selected one.
        if (wanted > 0 && wanted == first)
            --first;
        else if (wanted < last && wanted == first + visible - 1)
            ++first;
    }
}

void Menu_Z::UpdateItems() {
    // The range must lie within the items, which InitMenu and Scroll see to.
    const std::span shown = std::span(desc.items).subspan(size_t(first), size_t(visible));
    const f32 line = GetLineHeight(desc.font), flowLine = kind.isFlat ? line : GetLineHeight(0);
    // This is one line above the first item, as each item first moves down by a line. With
    // startLine 2 and lines of 16 pixels, the first item is 48 pixels below the top.
    Vec2f flow = topLeft + Vec2f(0, desc.startLine * flowLine);
    for (MenuItem_Z& item : shown) {
        if (item.flags & MenuItem_Z::Hidden) continue;
        if (item.flags & MenuItem_Z::Anchored) {
            // Items with the same anchor are placed one below the other.
            const auto above = std::count_if(shown.data(), &item, [&](const MenuItem_Z& other) {
                return (other.flags & (MenuItem_Z::Hidden | MenuItem_Z::Anchored)) == MenuItem_Z::Anchored &&
                       other.xPercent == item.xPercent && other.yPercent == item.yPercent;
            });
            const Vec2f size = bottomRight - topLeft;
            item.position =
                topLeft + Vec2f(size.x * item.xPercent / 100, size.y * item.yPercent / 100 + f32(above - 1) * line);
            // An anchored item leaves `flow` alone, so the next flowing item follows the last
            // flowing one.
            continue;
        }
        flow.y += f32(1 - item.lineUp) * flowLine;
        // The x is the left edge, the right edge or the middle of the text, depending on the
        // alignment. Draw does the rest, as it knows the width. Without an alignment, x stays as
        // it was.
        switch (item.flags & MenuItem_Z::Centred) {
        case MenuItem_Z::Left: flow.x = topLeft.x; break;
        case MenuItem_Z::Right: flow.x = bottomRight.x; break;
        case MenuItem_Z::Centred: flow.x = (topLeft.x + bottomRight.x) / 2; break;
        }
        item.position = flow;
    }
}

String_Z<256> Menu_Z::MakeString(s32 index) const {
    const MenuItem_Z& item = desc.items[index];
    // Room for the eight parameters of an item and the 0 added after them.
    StaticArray_Z<FormatArg_Z, 9> values;
    for (const Name_Z& parameter : item.parameters)
        values.Add(FormatArg_Z(agent.IsValid() ? agent.Get()->GetDisplayValue(item.keyword, parameter) : 0));
    values.Add(FormatArg_Z(0));

    s32 number = 0;
    // In a flat menu, a text such as "TT(12)" stands for text 12 of the language. At most nine
    // digits are read, so the number fits in 32 bits.
    const bool isByNumber = kind.isFlat && std::sscanf(item.text, "TT(%9d", &number) == 1;
    String_Z<256> text;
    Vsprintf(text.Get(), text.Capacity(), isByNumber ? TT(number) : item.text.Get(), values.begin(), values.GetSize());
    return text;
}

// ---- Drawing

/// The picture is the upper left quarter of the background. The other quarters are its mirror images.
void Menu_Z::DrawBackground(const Viewport_Z& viewport) const {
    // Smaller depths are nearer, so the picture is in front of the backdrop, and texts at the
    // usual depth of their menu are in front of both.
    constexpr f32 BackdropDepth = 1.3f, PictureDepth = 1.2f;
    Renderer_Z& renderer = *viewport.GetRenderer();
    renderer.SetBlankMaterial();
    renderer.DrawQuad(VEC2F_NULL, {f32(viewport.GetSizeX()), f32(viewport.GetSizeY())},
                      Dimmed(Vec3f(desc.backdrop), desc.backdrop.a), BackdropDepth);
    renderer.SetActiveMaterial(GetMaterial(background));
    const Vec2f centre = (topLeft + bottomRight) * 0.5f;
    // This quarter and the last one reach one pixel past the centre, which covers the seam.
    // Swapped texture coordinates mirror the other quarters.
    renderer.DrawQuad(topLeft, centre + VEC2F_ONE, {0, 0}, {1, 1}, VEC3F_ONE, PictureDepth);
    renderer.DrawQuad({centre.x, topLeft.y}, {bottomRight.x, centre.y}, {1, 0}, {0, 1}, VEC3F_ONE, PictureDepth);
    renderer.DrawQuad({topLeft.x, centre.y}, {centre.x, bottomRight.y}, {0, 1}, {1, 0}, VEC3F_ONE, PictureDepth);
    renderer.DrawQuad(centre - VEC2F_ONE, bottomRight, {1, 1}, {0, 0}, VEC3F_ONE, PictureDepth);
}

void Menu_Z::Draw(const Viewport_Z* viewport) {
    if (!viewport) return;
    if (background.IsValid()) DrawBackground(*viewport);
    const Fonts_Z* font = FindFont(desc.font);
    // Without a font the background is still drawn, but no text.
    for (s32 i = first; font && i < first + visible; ++i) {
        const MenuItem_Z& item = desc.items[i];
        if (item.flags & MenuItem_Z::Hidden) continue;
        const String_Z<256> text = MakeString(i);
        f32 x = item.position.x;
        // Centred contains the Right bit, so both come here. A text 100 pixels wide moves left by
        // 100 when right-aligned and by 50 when centred.
        if (item.flags & MenuItem_Z::Right) x -= f32(font->GetSizeStr(text)) / (item.flags & MenuItem_Z::Left ? 2 : 1);
        // Grey is tested first, so a grey item looks grey even if it is selected.
        const MenuDesc_Z::Shade& shade = item.flags & MenuItem_Z::Grey          ? desc.grey
                                         : i == selected && item.IsSelectable() ? desc.selected
                                                                                : desc.normal;
        font->DrawString(text, TruncToS32(x), TruncToS32(item.position.y), Dimmed(shade.start), Dimmed(shade.end), 1,
                         depth);
    }
    viewport->GetRenderer()->SetBlankMaterial();
}
