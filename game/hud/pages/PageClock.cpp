/*
 * Adds a framed time to another page and rewrites it there. AddTo must come first, because SetTime
 * and Show find the two items by the id it stored.
 */
#include "PageClock.h"
#include "BaseInGameDatas_G.h"

void PageClock::AddTo(InterfacePage& page, s32 id, const HudPlace& place) {
    frame = id;
    const HudPlace inside = {place.x, place.y + 0.2f * place.height, place.width, 0.6f * place.height};
    page.AddItem({.id = frame,
                  .place = place,
                  .box = {.style = BoxStyle::Menu2, .color = {0.5f, 0.5f, 0.5f, 0.5f}, .sizeFactor = 0.3f}});
    page.AddItem({.id = frame + 1, .place = inside, .text = {.pointer = text, .size = 1.2f}});
}

void PageClock::SetTime(InterfacePage& page, f32 seconds) {
    constexpr f32 Urgent = 10;
    text = BaseInGameDatas_G::GetTimeFromFloat(seconds, {.colon = true});
    // A rising time leaves the colour alone. A falling or unchanged one below ten is red in the
    // upper half of each second: 9.7 is red, 9.3 white.
    if (seconds <= previousTime)
        page.GetItem(frame)->box.color =
            seconds < Urgent && seconds - std::floor(seconds) >= 0.5f ? COLOR_RED : COLOR_WHITE;
    previousTime = seconds;
}

void PageClock::Show(InterfacePage& page, bool show) const {
    for (const s32 id : {frame, frame + 1}) page.GetItem(id)->hidden = !show;
}
