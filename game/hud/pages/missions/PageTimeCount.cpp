/*
 * Lays out a tinted box with two lines of text, which show a time and a speed that SetTimeCount
 * formats into the page's own strings.
 */
#include "PageTimeCount.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "Phrase.h"

void PageTimeCount::InitPage(BaseInGameDatas_G& hud) {
    enum : s32 { Frame, Time, Speed };
    InterfacePage::InitPage(hud);
    place = {0.75f, 0, 0.25f, 0.15f};
    AddItem({.id = Frame, .box = {.style = BoxStyle::Menu2, .color = {0.5f, 0.5f, 0.5f, 0.5f}, .sizeFactor = 0.3f}});
    AddItem({.id = Time, .place = {0, 0.1f, 1, 0.3f}, .text = {.pointer = timeText, .size = 1.2f}});
    AddItem({.id = Speed, .place = {0, 0.6f, 1, 0.3f}, .text = {.pointer = speedText, .size = 1.2f}});
}

void PageTimeCount::ResetPage() {
    InterfacePage::ResetPage();
    // Clears what the last run left behind, so that old values don't show before the next
    // SetTimeCount.
    timeText.Empty();
    speedText.Empty();
}

bool PageTimeCount::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::TIMECOUNT); }

void PageTimeCount::SetTimeCount(f32 time, f32 speed) {
    timeText = BaseInGameDatas_G::GetTimeFromFloat(time, {.colon = true, .hundredths = true});
    speedText.Sprintf("%.1f km/h", double(speed));
    // Sprintf's point gives way to the language's mark: with a comma, 87.46 becomes "87.5 km/h"
    // and then "87,5 km/h". One character replaces another, so the length stays the same.
    if (char* point = std::strchr(speedText.Get(), '.')) *point = *Say(Phrase::DecimalMark);
}
