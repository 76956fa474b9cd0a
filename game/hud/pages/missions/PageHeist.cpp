/*
 * Counts down the end of a heist: each update copies `Shown` into the one text item, which is
 * visible only from ShownSeconds down to 0.
 */
#include "PageHeist.h"
#include "ActiveMissions_G.h"

namespace {
enum : s32 { Number };
}

void PageHeist::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    AddItem({.id = Number, .place = {0.8f, 0.68f, 0.15f, 0.12f}, .text = {.pointer = text, .shadow = true}});
}

bool PageHeist::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::HEIST); }

void PageHeist::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    InterfaceItem& number = *GetItem(Number);
    number.hidden = Shown.seconds <= 0 || Shown.seconds > ShownSeconds;
    number.text.size = Shown.factor;
    number.text.color = Shown.color;
    // Rounded up, so 0.2 seconds still reads 1, and a visible number is never 0.
    text.Sprintf("%d", s32(std::ceil(Shown.seconds)));
}
