/*
 * Takes a page through appearing, being shown and disappearing, and works out where it and its
 * items are. UpdatePage advances the times, then the state, then the items, and the appear mode
 * decides whether alpha, scale or slide changes. GetMinAndMax builds the page's rectangle from
 * place, slide and scale. Items keep rectangles derived from it, so a change to one of these must
 * be followed by UpdateMinAndMax.
 */
#include "InterfacePage.h"
#include "BaseInGameDatas_G.h"
#include "DebugSwitches_G.h"
#include "Globals_Z.h"
#include "Renderer_Z.h"
#include "ScreenPlace.h"
#include <algorithm>

using enum INTERFACEPAGE_STATE;

// 0 at the start, 1 after half a period and 0 again at its end. The period must not be 0.
f32 Blink(f32 time, f32 period) { return 0.5f - 0.5f * std::cos(2 * Pi * time / period); }

s32 InterfacePage::AddItem(const InterfaceItem& item) {
    // The pointer goes into the stored item, not the argument. The result is the number of items,
    // not an index, and screenRect isn't computed here.
    if (items.Add(item) >= 0) items.Last().page = this;
    return items.GetSize();
}

InterfaceItem* InterfacePage::GetItem(s32 id) {
    InterfaceItem* found = std::ranges::find(items, id, &InterfaceItem::id);
    if (found != items.end()) return found;
    // An unknown id gives a hidden item instead of null, so callers can write to it without a
    // check. It is reset at each miss, which loses what was written.
    spare = {.hidden = true, .page = this};
    return &spare;
}

void InterfacePage::UpdatePage(f32 dt) {
    timeInState += dt;
    shownTime += dt;
    UpdateState();
    for (InterfaceItem& item : items) item.UpdateItem(dt);
    pickupTime += dt;
}

void InterfacePage::DrawInterfacePage(const Viewport_Z* viewport) {
    for (const InterfaceItem& item : items) item.DrawItem(viewport);
}

// ---- Appearing and disappearing

void InterfacePage::UpdateState() {
    if (state == Shown && displayTime > 0 && shownTime > displayTime) return ChangeState(Disappearing);
    if (state != Appearing && state != Disappearing) return;
    const bool appears = state == Appearing;
    const f32 progress = Progress(appears ? appearTime : disappearTime);
    // Disappearing runs the same factors backwards: a progress of 0.3 counts as 0.7.
    CalcAppearFactors(appears ? progress : 1 - progress);
    UpdateMinAndMax();
    if (progress >= 1) ChangeState(appears ? Shown : Gone);
}

void InterfacePage::CalcAppearFactors(f32 progress) {
    constexpr f32 SmallestScale = 0.05f;
    const f32 away = 1 - progress;
    switch (appearMode) {
    case AppearMode::None: break;
    case AppearMode::Fade: alpha = progress; break;
    case AppearMode::Zoom: scale = Max(progress, SmallestScale); break;
    // Just far enough to leave the screen: x = 0.1 with a width of 0.3 starts at a slide of -0.4,
    // which puts the right edge at 0.
    case AppearMode::FromLeft: slide.x = -away * (place.x + place.width); break;
    case AppearMode::FromRight: slide.x = away * (1 - place.x); break;
    case AppearMode::FromTop: slide.y = -away * (place.y + place.height); break;
    case AppearMode::FromBottom: slide.y = away * (1 - place.y); break;
    }
}

void InterfacePage::ChangeState(INTERFACEPAGE_STATE newState) {
    // Asking again for the current state must not restart its times.
    if (newState == state) return;
    state = newState;
    timeInState = 0;
    if (state == Appearing || state == Shown) {
        shownTime = 0;
        CalcAppearFactors(state == Shown ? 1 : 0);
    }
    UpdateMinAndMax();
}

void InterfacePage::SetHided(bool hide, bool force) {
    const bool isTimed = displayTime > 0;
    if (!hide) {
        // A timed page that is Gone comes back only with `force`; an untimed one doesn't come back
        // from Gone here.
        if (state == Hidden || (state == Gone && isTimed && force)) ChangeState(Appearing);
    } else if (!isTimed) {
        ChangeState(Hidden);
    } else if (IsVisible()) {
        ChangeState(force ? Hidden : Disappearing);
    }
}

void InterfacePage::TouchPage(bool evenIfHidden) {
    shownTime = 0;
    if (state == Gone || (state == Hidden && evenIfHidden)) return ChangeState(Appearing);
    if (state != Disappearing) return;
    if (appearTime <= 0 || disappearTime <= 0) return ChangeState(Shown);

    // A page that is disappearing comes back from where it is now.
    const f32 left = 1 - Progress(disappearTime);
    // Set directly, because ChangeState would start again from 0. With 0.75 left and an appearTime
    // of 2, the page goes on at 1.5.
    state = Appearing;
    timeInState = left * appearTime;
}

// ---- Where it is

HudRect InterfacePage::GetMinAndMax(bool normalized, bool withMargins) const {
    const Vec2f half(place.width / 2, place.height / 2);
    const Vec2f centre = Vec2f(place.x, place.y) + slide + half;
    // Scales about the centre: x = 0.2 with a width of 0.4 at scale 0.5 gives 0.3 to 0.5.
    const Vec2f min = centre - half * scale, max = centre + half * scale;
    HudRect rect = {min.x, min.y, max.x, max.y};
    if (withMargins) rect = KeepMargins(rect);
    return normalized ? rect : owner->ToPixels(rect);
}

HudRect InterfacePage::KeepMargins(const HudRect& rect) const {
    return {CALC_MARGIN_POS_X(rect.xMin), CALC_MARGIN_POS_Y(rect.yMin), CALC_MARGIN_POS_X(rect.xMax),
            CALC_MARGIN_POS_Y(rect.yMax)};
}

f32 InterfacePage::KeepMargin(f32 position, f32 pageMin, f32 pageMax, bool forcedMin, bool forcedMax) const {
    // Pulls towards the middle: with a margin of 0.05, position 0 becomes 0.5 - 0.9 * 0.5 = 0.05.
    if (fitIntoMargins) return 0.5f - CALC_MARGIN_SIZE(0.5f - position);
    // The page's edges decide, not the position, so all points of a page shift alike and sizes
    // stay the same. A page close to both edges gets both shifts, which cancel out.
    if (forcedMin || pageMin < gDebug.BorderMargin) position += gDebug.BorderMargin;
    if (forcedMax || pageMax > 1 - gDebug.BorderMargin) position -= gDebug.BorderMargin;
    return position;
}

f32 InterfacePage::CALC_MARGIN_POS_X(f32 x) const {
    // Must ask without margins: with them, GetMinAndMax would come back here through KeepMargins,
    // without end.
    const HudRect page = GetMinAndMax(true, false);
    return KeepMargin(x, page.xMin, page.xMax, forcedMargins.left, forcedMargins.right);
}

f32 InterfacePage::CALC_MARGIN_POS_Y(f32 y) const {
    const HudRect page = GetMinAndMax(true, false);
    return KeepMargin(y, page.yMin, page.yMax, forcedMargins.top, forcedMargins.bottom);
}

f32 InterfacePage::CALC_MARGIN_SIZE(f32 size) const {
    return fitIntoMargins ? (1 - 2 * gDebug.BorderMargin) * size : size;
}

void InterfacePage::UpdateMinAndMax() {
    for (InterfaceItem& item : items) item.UpdateScreenRect();
}

// ---- For the pages of missions

void InterfacePage::StartPickupAnim(const Vec3f& point) {
    Vec2f seen;
    f32 depth;
    // On failure, the previous start and time stay as they were.
    if (!CAM_GetPosInView(&gData.MainRdr->GetViewport(owner->GetViewportIndex()), point, seen, depth)) return;
    // On a wide screen, the page is squeezed towards its centre when it is drawn (KeptShapes), together with the thing
    // that flies to it. So start the flight farther from the centre: the player then sees it begin at `point`.
    const f32 centre = place.x + place.width / 2;
    // With a width of 0.75 and a centre of 0.5, 0.8 becomes 0.5 + 0.3 / 0.75 = 0.9, which the
    // squeezing brings back to 0.8.
    seen.x = centre + (seen.x - centre) / Renderer_Z::KeepShapesAbout(centre).width;
    // In fractions of the page, so a point outside it gives values below 0 or above 1.
    pickupStart = {(seen.x - place.x) / place.width, (seen.y - place.y) / place.height};
    pickupTime = 0;
}

void InterfacePage::DrawVerticalJauge(const Jauge_Parameter& gauge) const {
    constexpr f32 AlmostFull = 0.99999988f, TextureEnd = 0.99999f;
    const HudPlace& column = gauge.place;
    f32 level = Min(gauge.level, AlmostFull);
    // The column fills from its bottom, so the first segment starts at the level's upper edge, not
    // at the column's.
    f32 top = column.y + (1 - level) * column.height;
    for (const Handle_Z<Material_Z>& material : gauge.segments) {
        if (level <= 0) return;
        const f32 share = 1 / f32(gauge.segments.size());
        ICONDRAW icon;
        icon.viewport = gauge.viewport;
        icon.material = material;
        icon.rect = owner->ToPixels({column.x, top, column.x + column.width, top + share * column.height});
        icon.depth = GaugeDepth;
        icon.textureRect = {0, 0, TextureEnd, TextureEnd};
        // Cuts the last segment at the column's bottom. With four segments and level 0.6, two are
        // drawn whole, 0.1 is left, and the third gets 0.1 / 0.25 = 0.4 of its height.
        if (level < share) icon.fillY = level / share;
        BaseInGameDatas_G::DrawIconInVp(icon);
        top += share * column.height;
        level -= share;
    }
}
