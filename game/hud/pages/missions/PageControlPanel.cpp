/*
 * Shows one light for each switch of the running Mission_ControlPanel. InitPage lays out a frame
 * and empty items that serve only as places; DrawInterfacePage then asks the mission for each
 * light's material on every draw and paints it over the frame.
 */
#include "PageControlPanel.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "MissionManager_G.h"
#include "Mission_ControlPanel.h"

namespace {
enum Panel : s32 { FirstLight = 2, Frame = 10 };
}

void PageControlPanel::InitPage(BaseInGameDatas_G& hud) {
    constexpr f32 Left = 0.2625f, Width = 0.05f, PairToPair = 0.125f;
    InterfacePage::InitPage(hud);
    AddItem({.id = Frame,
             .place = {0.23f, 0.06f, 0.54f, 0.114f},
             .box = {.style = BoxStyle::StationGames, .color = {1, 1, 1, 0.85f}}});
    for (s32 light = 0; light < Mission_ControlPanel::MaxSwitches; ++light) {
        // Light 3 is the second light of pair 1, so its x is 0.2625 + 0.125 + 0.05 = 0.4375.
        const f32 x = Left + PairToPair * f32(light / 2) + Width * f32(light % 2);
        AddItem({.id = FirstLight + light, .place = {x, 0.084f, Width, 0.066665f}});
    }
}

bool PageControlPanel::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::CONTROLPANEL); }

void PageControlPanel::DrawInterfacePage(const Viewport_Z* viewport) {
    InterfacePage::DrawInterfacePage(viewport);
    const Mission_ControlPanel* panel = Missions().GetActive<Mission_ControlPanel>();
    // InitPage adds items for MaxSwitches lights only, so GetNbSwitch must not exceed that.
    for (s32 light = 0; panel && light < panel->GetNbSwitch(); ++light) {
        ICONDRAW icon;
        icon.viewport = viewport;
        icon.rect = GetItem(FirstLight + light)->screenRect;
        icon.depth = GaugeDepth;
        icon.material = panel->GetLight(light);
        if (icon.material.IsValid()) BaseInGameDatas_G::DrawIconInVp(icon);
    }
}
