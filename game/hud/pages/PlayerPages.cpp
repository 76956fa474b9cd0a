/*
 * Lays out four small pages and keeps their changing parts current. Each InitPage calls the base
 * first, then sets the place and adds items, which later calls find by id. The race place is
 * measured again at each draw, while the clock and the throbbing warning change in UpdatePage.
 */
#include "PlayerPages.h"
#include "BaseInGameDatas_G.h"

namespace {
enum : s32 { BackItem, FrontItem };
}

void PageContext::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.8f, 0, 0.2f, 0.1f};
    appearMode = AppearMode::None;
    appearTime = disappearTime = 0.1f;
    AddItem({.id = BackItem, .box = {.style = BoxStyle::TextBox}});
    AddItem({.id = FrontItem, .place = {0.1f, 0.1f, 0.8f, 0.8f}, .text = {.pointer = text}});
}

void PageContext::DrawInterfacePage(const Viewport_Z* viewport) {
    // The page is as large on a split screen as on an undivided one. These are pixels of a screen 640 pixels wide.
    constexpr f32 Width = 128, Height = 36, TextSize = 0.9f;
    // `place` is in fractions of the area, so pixels are divided by its size: at scale 1, 128
    // pixels are 0.2 of a width of 640 but 0.4 of 320. Max prevents a division by zero.
    const f32 scale = BaseInGameDatas_G::GetScreenScale(), areaWidth = Max(GetHud().GetArea().Width(), 1.0f);
    place.width = Width * scale / areaWidth;
    place.height = Height * scale / Max(GetHud().GetArea().Height(), 1.0f);
    place.x = 1 - place.width;
    GetItem(FrontItem)->text.size = TextSize * scale * BaseInGameDatas_G::ReferenceWidth / areaWidth;
    UpdateMinAndMax();
    InterfacePage::DrawInterfacePage(viewport);
    needToBeDrawn = false;
}

void PageDrawTimer::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.75f, 0, 0.25f, 0.15f};
    clock.AddTo(*this, BackItem, {});
}

void PageDrawTimer::UpdatePage(f32 dt) {
    constexpr f32 Longest = 1000; // the longest time that the clock can show, in seconds
    InterfacePage::UpdatePage(dt);
    // The limit is written back to the field, so a negative time becomes 0.
    time = Clamp(time, 0.0f, Longest);
    clock.SetTime(*this, time);
}

void PageDrawRadar::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.8f, 0.01f, 0.16f, 0.22f};
    AddItem({.id = BackItem});
}

void PageWrongWay::InitPage(BaseInGameDatas_G& hud) {
    constexpr s32 WrongWayText = 7500;
    InterfacePage::InitPage(hud);
    place = {0.2f, 0.15f, 0.6f, 0.15f};
    AddItem({.id = BackItem, .text = {.id = WrongWayText, .shadow = true}});
}

void PageWrongWay::UpdatePage(f32 dt) {
    constexpr f32 Size = 1.3f, Throb = 0.3f, ThrobRate = 2;
    InterfacePage::UpdatePage(dt);
    // Swings between 1.0 and 1.6, once in about 3.1 seconds.
    GetItem(BackItem)->text.size = Size + Throb * std::cos(ThrobRate * shownTime);
}
