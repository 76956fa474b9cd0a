#include "PlayerPages.h"
#include "BaseInGameDatas_G.h"

namespace {
enum : s32 { BackItem, FrontItem };
}

constexpr f32 Width = 0.2f; // of PageContext, in shares of the screen

void PageContext::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {1 - Width, 0, Width, 0.1f};
    appearMode = AppearMode::None;
    appearTime = disappearTime = 0.1f;
    AddItem({.id = BackItem, .box = {.style = BoxStyle::MenuGrey, .color = {0, 0, 0.5f, 0.85f}}});
    AddItem({.id = FrontItem, .place = {0.1f, 0.1f, 0.8f, 0.8f}, .text = {.pointer = text, .size = 1.5f}});
}

void PageContext::DrawInterfacePage(const Viewport_Z* viewport) {
    // As wide in a part of the screen as on all of it.
    const f32 screen = BaseInGameDatas_G::ReferenceWidth * BaseInGameDatas_G::GetScreenScale();
    place.width = Width * screen / Max(GetHud().GetArea().Width(), 1.0f);
    place.x = 1 - place.width;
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
    constexpr f32 Longest = 1000; // seconds
    InterfacePage::UpdatePage(dt);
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
    if (InterfaceItem* warning = GetItem(BackItem)) warning->text.size = Size + Throb * std::cos(ThrobRate * shownTime);
}
