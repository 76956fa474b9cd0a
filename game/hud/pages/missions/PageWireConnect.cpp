/*
 * Shows a clock and, while the page is enabled and its mission is active, draws a name over each
 * board button that has one and can be seen. The names come from the mission, the places in the
 * world from SetKey3DMousePos.
 */
#include "PageWireConnect.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "HudQuad.h"
#include "Language_Z.h"
#include "MissionManager_G.h"
#include "Mission_WireConnect.h"
#include "ScreenPlace.h"

void PageWireConnect::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    Enabled = false;
    TimeLeft = 0;
    clock.AddTo(*this, 0, {0.775f, 0.06f, 0.17f, 0.1f});
}

bool PageWireConnect::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::WIRECONNECT); }

void PageWireConnect::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    // A time below zero shows as zero.
    clock.SetTime(*this, Max(TimeLeft, 0.0f));
}

void PageWireConnect::DrawInterfacePage(const Viewport_Z* viewport) {
    // The loop uses one index for the mission's names and for `buttons`, so both counts must
    // agree.
    static_assert(NbButtons == WirePaths_G::MaxButtons);
    constexpr f32 HalfBox = 32; // half the width and height of the box for a button's name, in pixels
    InterfacePage::DrawInterfacePage(viewport);
    const Mission_WireConnect* mission = Missions().GetActive<Mission_WireConnect>();
    if (!Enabled || !mission) return;

    for (s32 button = 0; button < NbButtons; ++button) {
        const s32 name = mission->GetButtonName(button);
        Vec2f seen = VEC2F_NULL;
        f32 distance = 0;
        if (name == Mission_WireConnect::NoName || !CAM_Get2DPos(viewport, buttons[button], seen, distance)) continue;
        // Turns fractions of the HUD's area into pixels: 0.5 across an area 640 wide gives x =
        // 320, and a box from 288 to 352.
        const f32 x = seen.x * GetHud().GetArea().Width(), y = seen.y * GetHud().GetArea().Height();
        TEXTWINDOW window;
        window.rect = {x - HalfBox, y - HalfBox, x + HalfBox, y + HalfBox};
        window.text = TT(Mission_WireConnect::FirstButtonText + name);
        window.size = 1.4f;
        window.alignment = TextAlignment::Centre;
        window.centreVertically = true;
        const KeptShapes kept(x);
        GetHud().DrawTextInWindow(viewport, window);
    }
}
