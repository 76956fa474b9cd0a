/*
 * Moves an item's timers forward and draws its picture, box and text into one cached rectangle. An
 * animation writes to the item's own place, colours and visibility, while pulse and flash leave
 * the stored colours alone and are mixed in by ShownColor during drawing. Drawing reads
 * screenRect, which depends on the page's position, slide and scale, so a new place has no effect
 * until UpdateScreenRect runs. The page pointer must be set before the rectangle is computed or
 * the item is drawn.
 */
#include "InterfaceItem.h"
#include "BaseInGameDatas_G.h"
#include "Fonts_Z.h"
#include "InterfacePage.h"
#include "Language_Z.h"

namespace {

Color FadedTowards(const Color& own, const Color& other, f32 share, f32 addedAlpha) {
    Color mixed = BlendColors(own, other, share);
    // The share doesn't affect the alpha: 0.5 with an addedAlpha of 1 gives 1.5 even at a share of
    // 0.
    mixed.a = own.a + addedAlpha;
    return mixed;
}

/// A factor that goes up to 1.2, down to 0.9 and back to 1.
f32 BounceScale(f32 progress) {
    constexpr f32 Top = 0.333f, Bottom = 0.666f;
    if (progress < 0 || progress >= 1) return 1;
    if (progress < Top) return 1 + 0.2f * (progress / Top);
    // At progress 0.5, half of the middle third is over, which gives about 1.2 - 0.15 = 1.05.
    if (progress < Bottom) return 1.2f - 0.3f * ((progress - Top) / Top);
    return 0.9f + 0.1f * ((progress - Bottom) / Top);
}

void UpdateFlash(InterfaceItem::Flash& flash, f32 dt) {
    flash.time += dt;
    const f32 end = flash.in + flash.hold + flash.out;
    // The strict comparisons skip a phase of length 0, so nothing is divided by it. With in = 1,
    // hold = 2 and out = 1, a time of 3.5 gives (4 - 3.5) / 1 = 0.5.
    if (flash.time < flash.in)
        flash.factor = flash.time / flash.in;
    else if (flash.time < flash.in + flash.hold)
        flash.factor = 1;
    else if (flash.time < end)
        flash.factor = (end - flash.time) / flash.out;
    else
        flash.running = false;
}

} // namespace

void InterfaceItem::FadeUniformColor(const Color& color, f32 share) {
    quad.color = FadedTowards(quad.color, color, share, color.a);
    quad.endColor = FadedTowards(quad.endColor, color, share, color.a);
}

void InterfaceItem::UpdateItem(f32 dt) {
    if (pulse.running) {
        pulse.time += dt;
        if (pulse.time > pulse.period) pulse.time -= pulse.period;
    }
    if (flash.running) UpdateFlash(flash, dt);
    UpdateAnimation(dt);
}

void InterfaceItem::UpdateAnimation(f32 dt) {
    using enum ITEMANIMATIONTYPE;
    if (animation.type == None) return;
    animation.time += dt;
    const bool isOver = animation.time >= animation.delay + animation.duration;
    // Nothing changes during the delay. A duration of 0 is over as soon as the delay is, so it
    // doesn't reach the division.
    if (!isOver && animation.time <= animation.delay) return;

    const f32 progress = isOver ? 1 : (animation.time - animation.delay) / animation.duration;
    const f32 scale = animation.type == Halo ? 0.65f + 0.65f * progress : BounceScale(progress);
    // The middle stays at 0.5: a scale of 1.3 gives x = -0.15 and a width of 1.3.
    place = {0.5f - 0.5f * scale, 0.5f - 0.5f * scale, scale, scale};
    UpdateScreenRect();
    if (animation.type != Bounce) {
        // Rises from 0 to 1 at half time and falls back: progress 0.25 gives 1 - 0.5 = 0.5.
        // Setting `hidden` below also brings back an item that was hidden before its animation.
        const f32 presence = 1 - Abs(2 * progress - 1);
        SetQuadColor({0.5f, 0.5f, 0.5f, animation.type == Halo ? 0.4f * presence : presence});
        hidden = isOver;
    }
    if (isOver) animation.type = None;
}

HudRect InterfaceItem::GetItemMinAndMax(bool normalized) const {
    const HudRect whole = page->GetMinAndMax(true, false);
    const HudRect own =
        HudRect{place.x, place.y, place.x + place.width, place.y + place.height}.Scaled(whole.Width(), whole.Height());
    // Margins are applied once, to the finished sum: on a page from 0.2 to 0.6, an item at x = 0.5
    // starts at 0.2 + 0.5 * 0.4 = 0.4 before them.
    const HudRect rect =
        page->KeepMargins({whole.xMin + own.xMin, whole.yMin + own.yMin, whole.xMin + own.xMax, whole.yMin + own.yMax});
    return normalized ? rect : page->GetHud().ToPixels(rect);
}

Handle_Z<Material_Z> InterfaceItem::GetBitmap() const {
    return quad.material.IsValid() ? quad.material : page->GetHud().GetTexture(quad.texture);
}

// ---- Drawing

namespace {

/// One of the item's colours as it is drawn now: with its flash, its pulse and the fading of its page.
Color ShownColor(const InterfaceItem& item, Color color) {
    // The flash adds 1 to the alpha, so it shows on a transparent item too. The page's alpha is
    // multiplied in afterwards, so the flash still fades with its page.
    if (item.flash.running) color = FadedTowards(color, item.flash.color, item.flash.factor, 1);
    color.a *= item.page->GetAlpha();
    if (item.pulse.running && item.pulse.period > 0) color.a *= 1 - Blink(item.pulse.time, item.pulse.period);
    return color;
}

void DrawQuad(const InterfaceItem& item, const Viewport_Z* viewport) {
    ICONDRAW icon;
    icon.viewport = viewport;
    icon.rect = item.screenRect;
    icon.depth = item.depth;
    if (!item.quad.plain) icon.material = item.GetBitmap();
    icon.color = icon.gradientFrom = ShownColor(item, item.quad.color);
    icon.gradientTo = ShownColor(item, item.quad.endColor);
    icon.gradient = item.quad.gradient;
    icon.fillX = item.fill;
    icon.textureRect = item.quad.textureRect;
    BaseInGameDatas_G::DrawIconInVp(icon);
}

void DrawBox(const InterfaceItem& item, const Viewport_Z* viewport) {
    BOXDRAW box;
    box.viewport = viewport;
    box.rect = item.screenRect;
    box.depth = item.depth;
    box.color = ShownColor(item, item.box.color);
    box.style = item.box.style;
    box.fill = item.fill;
    box.topCut = item.box.topCut;
    // The corners shrink with a page that is fitted into the margins; otherwise
    // CALC_MARGIN_SIZE(1) is 1.
    box.borderFactor = item.box.sizeFactor * item.page->CALC_MARGIN_SIZE(1);
    item.page->GetHud().DrawBox(box);
}

void DrawLines(const InterfaceItem& item, const Viewport_Z* viewport, const char* words, f32 size) {
    TEXTWINDOW window;
    window.textId = item.text.id;
    window.text = words;
    window.depth = item.depth;
    window.rect = item.screenRect;
    window.size = size;
    window.topColor = window.bottomColor = ShownColor(item, item.text.color);
    window.smallFont = item.text.smallFont;
    window.alignment = item.text.alignment;
    window.centreVertically = item.text.centreVertically;
    window.scrollWhenTooLong = item.text.scrollWhenTooLong;
    window.scrollPosition = item.text.scrollPosition;
    window.shadow = item.text.shadow;
    window.uniformLineHeight = window.evenLines = true;
    item.page->GetHud().DrawTextInWindow(viewport, window);
}

void DrawOneLine(const InterfaceItem& item, const char* words, f32 size, f32 viewportScale) {
    const Fonts_Z* font = BaseInGameDatas_G::GetFont(item.text.smallFont);
    const f32 fullWidth = font ? f32(font->GetSizeStr(words)) : 0;
    // Covers a null font as well, and keeps the division by fullWidth below from meeting a zero.
    if (fullWidth <= 0) return;
    const HudRect& rect = item.screenRect;
    s32 top, bottom;
    // Measuring the same two letters each time keeps the line from moving when its words change.
    font->GetSizeYStr(item.text.fixedHeight ? "0A" : words, top, bottom);

    FontParam_Z param;
    param.text = words;
    // Only shrinks: a text 200 wide in a rectangle of 100 gets at most 0.5. This comes before x,
    // which needs the final width.
    param.scale = Min(size, rect.Width() / fullWidth);
    param.x = AlignedLeft(item.text.alignment, rect.xMin, rect.xMax, fullWidth * param.scale);
    // Puts the middle of the letters on the rectangle's centre: with top 4, bottom 24 and scale 1,
    // y is 14 less than the centre.
    param.y = rect.Centre().y - param.scale * f32(top + bottom) / 2;
    param.depth = item.depth;
    param.topColor = param.bottomColor = ShownColor(item, item.text.color);
    param.outline = item.text.shadow;
    param.outlineOffset = 2 * viewportScale;
    font->DrawString(param);
}

} // namespace

void InterfaceItem::DrawItem(const Viewport_Z* viewport) const {
    if (hidden) return;
    if (quad.texture != HudTexture::None || quad.plain || quad.material.IsValid()) DrawQuad(*this, viewport);
    if (box.style != BoxStyle::None) DrawBox(*this, viewport);
    if (!text.pointer && text.id == -1) return;

    const char* words = text.pointer ? text.pointer : TT(text.id);
    const f32 viewportScale = page->GetHud().GetArea().Width() / BaseInGameDatas_G::ReferenceWidth;
    // The page's scale is included so that text zooms with its page: in an area twice
    // ReferenceWidth, size 1 at page scale 0.5 gives 2 * 0.5 = 1 if no margins are fitted.
    const f32 size = viewportScale * page->CALC_MARGIN_SIZE(text.size * page->GetScale());
    if (text.window)
        DrawLines(*this, viewport, words, size);
    else
        DrawOneLine(*this, words, size, viewportScale);
}
