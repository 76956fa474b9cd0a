/*
 * Shows two arms, a caption and a clock, all fed through the page's public fields. UpdatePage
 * passes the time to the clock; DrawInterfacePage puts the current materials on the arms, draws
 * the items and then writes the caption itself.
 */
#include "PageSemaphore.h"
#include "BaseInGameDatas_G.h"
#include "MissionManager_G.h"
#include "Mission_Semaphore.h"

namespace {
enum : s32 { LeftArmItem = 1, RightArmItem = 2, CaptionItem = 4, BoxItem = 5, OwlClockItem = 6 };
constexpr HudPlace Box = {0.74f, 0.07f, 0.22f, 0.25f};
constexpr HudPlace CaptionPlace = {0.75f, 0.21f, 0.2f, 0.1f}; // below the arms, so a long key name can't hide them
} // namespace

void PageSemaphore::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    AddItem({.id = BoxItem, .place = Box, .box = {.style = BoxStyle::StationGames, .color = {1, 1, 1, 0.85f}}});
    AddItem({.id = LeftArmItem, .place = {0.75f, 0.075f, 0.1f, 0.15f}});
    AddItem({.id = RightArmItem, .place = {0.85f, 0.075f, 0.1f, 0.15f}});
    AddItem({.id = CaptionItem, .place = CaptionPlace});
    // The clock starts 0.01 below the box, at 0.07 + 0.25 + 0.01 = 0.33.
    clock.AddTo(*this, OwlClockItem, {Box.x, Box.y + Box.height + 0.01f, Box.width, 0.09f});
}

void PageSemaphore::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    clock.SetTime(*this, timeLeft);
    clock.Show(*this, timeLeft > 0); // hidden once the time is over, which doesn't end the mission
}

bool PageSemaphore::NeedToBeDrawn() const {
    const auto* semaphore = Missions().GetActive<Mission_Semaphore>();
    // The mission can be active before its cutscenes are loaded; the page waits for both.
    return semaphore && semaphore->AreCutscenesLoaded();
}

void PageSemaphore::DrawInterfacePage(const Viewport_Z* viewport) {
    // Set before the items are drawn, so that a new signal shows its arms and its caption in the
    // same frame.
    GetItem(LeftArmItem)->quad.material = leftArm;
    GetItem(RightArmItem)->quad.material = rightArm;
    InterfacePage::DrawInterfacePage(viewport);

    TEXTWINDOW window;
    window.text = caption;
    // CaptionItem has no text of its own; it only supplies the rectangle for the window.
    window.rect = GetItem(CaptionItem)->GetItemMinAndMax(false);
    window.depth = GaugeDepth;
    window.size = 1.5f;
    window.alignment = TextAlignment::Centre;
    window.centreVertically = true;
    GetHud().DrawTextInWindow(viewport, window);
}
