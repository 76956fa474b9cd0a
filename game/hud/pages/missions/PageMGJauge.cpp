/*
 * Draws a dial and, over it, a pie whose angle follows `Value`, for several types of timed
 * missions. The dial and its rim are ordinary items; the pie is built from the dial's screen
 * rectangle on each draw. The throbbing near the end depends on `Value` alone, not on a clock, so
 * it stops when `Value` stands still.
 */
#include "PageMGJauge.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "MissionManager_G.h"
#include "Mission_Semaphore.h"
#include "Trigo_Z.h"
#include <algorithm>

namespace {
enum : s32 { Dial, Rim };
} // namespace

void PageMGJauge::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    place = {0.8f, 0.8f, 0.15f, 0.15f};
    AddItem({.id = Dial, .place = {0.15f, 0, 0.75f, 1}, .quad = {.texture = HudTexture::Timer}});
    AddItem({.id = Rim, .place = {0.15f, 0, 0.75f, 1}, .quad = {.texture = HudTexture::TimerRim}});
}

bool PageMGJauge::NeedToBeDrawn() const {
    using enum MISSION_TYPE;
    constexpr MISSION_TYPE Timed[] = {FENNIMARMAKING, HEIST, WII_WASH, WII_CREPE, WII_FISH};
    const auto runs = [](MISSION_TYPE type) { return IsMissionActive(type); };
    const auto* semaphore = Missions().GetActive<Mission_Semaphore>();
    // An active semaphore mission holds the page back until its cutscenes are loaded.
    return (!semaphore || semaphore->AreCutscenesLoaded()) && std::ranges::any_of(Timed, runs);
}

void PageMGJauge::DrawInterfacePage(const Viewport_Z* viewport) {
    constexpr f32 Late = 0.916667f, VeryLate = 0.958333f;
    constexpr s32 Segments = 32;
    InterfacePage::DrawInterfacePage(viewport);
    const HudRect dial = GetItem(Dial)->screenRect;
    if (dial.Width() <= 0) return;
    Value = Min(Value, 1.0f);

    Color red = COLOR_RED;
    red.a = 0.5f;
    f32 size = 1;
    if (Value > Late) {
        // Makes the pie throb: a wave between -1 and 1. `halfWaves` is how often it rises or falls in the last twelfth
        // of the time.
        const auto wave = [&](f32 halfWaves) { return O_Cos(Pi + halfWaves * Pi * 12 * (Value - Late)); };
        // At 11/12 the wave starts at -1, which gives the steady opacity of 0.5; its peak gives
        // 0.8. After 23/24 it runs twice as fast.
        red.a = 0.65f + 0.15f * wave(Value > VeryLate ? 100 : 50);
        size = 0.95f + 0.05f * wave(60);
    }
    // `dial` was copied before this, so the pie gets the new scale only at the next draw.
    SetScale(size);
    UpdateMinAndMax();

    // A `Value` of 0.25 ends the pie at angle 0, a quarter turn after its start at -Pi / 2.
    BaseInGameDatas_G::DrawCakePart({.centre = dial.Centre(),
                                     .outerRadius = 0.46f * dial.Width(),
                                     .verticalScale = dial.Height() / dial.Width(),
                                     .segments = Segments,
                                     .startAngle = -Pi / 2,
                                     .endAngle = 2 * Pi * Value - Pi / 2,
                                     .startColor = red,
                                     .endColor = red,
                                     .material = GetHud().GetTexture(HudTexture::White)});
}
