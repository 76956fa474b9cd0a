/*
 * Two pages for the same mission: a dial with needles, and a gauge of the progress. The dial is
 * driven from outside through its public values and setters; UpdatePage then lets the flash fade
 * and the verdict expire, and DrawInterfacePage adds the needles on top of the items. The gauge
 * instead asks the mission for its progress on each draw and follows it at a limited speed. Both
 * pages are needed only while a Mission_PushButton is active.
 */
#include "PagePushButton.h"
#include "BaseInGameDatas_G.h"
#include "Globals_Z.h"
#include "MissionManager_G.h"
#include "Mission_PushButton.h"
#include "Smooth_Z.h"

namespace {

// Both pages take their ids from this list, but each adds only its own items.
enum Item : s32 { DialFace, Zone, Flash, BarFrame, Bar, GaugeFrame, GaugeTop, Plate, Verdict };

const Mission_PushButton* GetMission() { return Missions().GetActive<Mission_PushButton>(); }

} // namespace

// ---- The dial

void PagePushButton::InitPage(BaseInGameDatas_G& hud) {
    constexpr HudPlace OnDial = {0.6f, 0.725f, 0.18f, 0.25f}, Beside = {0.78f, 0.7f, 0.045f, 0.275f};
    InterfacePage::InitPage(hud);
    place = {0.05f, 0.05f, 0.9f, 0.9f};
    AddItem({.id = Plate, .place = {0.51f, 0.6875f, 0.28f, 0.325f}});
    AddItem({.id = DialFace, .place = OnDial, .quad = {.texture = HudTexture::DialBack}});
    AddItem({.id = Zone, .place = OnDial, .quad = {.texture = HudTexture::DialGreen}});
    AddItem({.id = Flash, .place = OnDial, .quad = {.texture = HudTexture::DialWhite}});
    AddItem({.id = BarFrame,
             .place = Beside,
             .box = {.style = BoxStyle::MenuGrey, .color = {1, 1, 1, 0.85f}},
             .hidden = true});
    AddItem({.id = Bar,
             .place = Beside,
             .box = {.style = BoxStyle::MenuGrey, .color = {0.9f, 0.1f, 0.1f, 0.85f}},
             .hidden = true});
    AddItem({.id = Verdict,
             .place = {0.55f, 0.68f, 0.4f, 0.025f},
             .text = {.id = FirstVerdict, .shadow = true},
             .hidden = true});
}

bool PagePushButton::NeedToBeDrawn() const { return GetMission() != nullptr; }

void PagePushButton::SetColorZoneValid(const Color& color) { GetItem(Zone)->SetQuadColor(color); }
void PagePushButton::SetColorjauge(const Color& color) { GetItem(Flash)->SetQuadColor(color); }

// Only sets the text and its time; the item appears at the next UpdatePage. A call while a verdict
// is showing starts the half second again.
void PagePushButton::SetTextState(s32 text) {
    GetItem(Verdict)->text.id = text;
    textTime = 0.5f;
}

void PagePushButton::UpdatePage(f32 dt) {
    constexpr f32 FlashFadeRate = 2; // opacity per second
    InterfacePage::UpdatePage(dt);
    // The update in which the time runs out hides the text. After that, this block is skipped
    // until SetTextState is called again.
    if (textTime > 0) {
        textTime -= dt;
        GetItem(Verdict)->hidden = textTime <= 0;
    }
    // The opacity lives in the item's own colour, so a colour passed to SetColorjauge starts to
    // fade at the next update. From full opacity it is gone after half a second.
    Color flash = GetItem(Flash)->quad.color;
    flash.a = Max(flash.a - FlashFadeRate * dt, 0.0f);
    SetColorjauge(flash);
    // While the mission has no valid meter material, the plate keeps the one it had.
    if (const Mission_PushButton* mission = GetMission(); mission && mission->GetMaterials().meter.IsValid())
        GetItem(Plate)->quad.material = mission->GetMaterials().meter;
}

void PagePushButton::DrawInterfacePage(const Viewport_Z* viewport) {
    InterfacePage::DrawInterfacePage(viewport);
    if (!GetMission()) return;
    // With a Progress of 0.3, 0.7 is cut off the top, so the bar grows from the bottom.
    GetItem(Bar)->box.topCut = 1 - Progress;
    DrawNeedle(Cursor, GetAlpha());
    if (PowerMark > 0) DrawNeedle(PowerMark, GetAlpha() / 2);
}

void PagePushButton::DrawNeedle(f32 position, f32 opacity) {
    constexpr f32 FirstAngle = 0.8353982f, Sweep = 4.612389f, HalfWidth = 0.05f; // radians
    const HudRect& dial = GetItem(DialFace)->screenRect;
    // Position 0 gives 0.835, 0.5 gives Pi and 1 gives about 5.448, so the sweep lies evenly on
    // both sides of Pi.
    const f32 angle = FirstAngle + Sweep * position;
    CAKEPARTDRAW needle;
    needle.centre = dial.Centre();
    needle.outerRadius = 1.05f * dial.Width();
    needle.innerRadius = needle.outerRadius / 2;
    needle.startAngle = angle - HalfWidth;
    needle.endAngle = angle + HalfWidth;
    needle.startColor = needle.endColor = {1, 1, 1, opacity};
    needle.material = GetHud().GetTexture(HudTexture::DialNeedle);
    needle.constantThickness = true;
    BaseInGameDatas_G::DrawCakePart(needle);
}

// ---- The gauge

void PagePushButtonJauge::InitPage(BaseInGameDatas_G& hud) {
    InterfacePage::InitPage(hud);
    appearTime = disappearTime = 0.5f;
    AddItem({.id = GaugeFrame, .place = {0.85f, 0.154f, 0.075f, 0.466f}, .box = {.style = BoxStyle::GameGauge}});
    AddItem({.id = GaugeTop, .place = {0.843f, 0.572f, 0.09f, 0.119997f}, .quad = {.texture = HudTexture::Black}});
}

bool PagePushButtonJauge::NeedToBeDrawn() const { return GetMission() != nullptr; }

void PagePushButtonJauge::DrawInterfacePage(const Viewport_Z* viewport) {
    constexpr f32 MostChange = 0.005f, SettlingTime = 0.5f;
    const Mission_PushButton* mission = GetMission();
    // Leaves before the items are drawn, so without a mission the frame isn't shown either.
    if (!mission) return;
    InterfacePage::DrawInterfacePage(viewport);

    // The step is scaled by the length of the frame, so the gauge moves equally fast at any frame
    // rate. From 0 to 1 it takes at least 200 tuned frames.
    const f32 progress = mission->GetReussitePercent(), step = MostChange * PartOfTunedFrame(gData.FrameStep);
    // At the start of a mission the gauge jumps straight to the progress, so that it doesn't creep
    // there from the value of an earlier mission. Later, with 0.4 shown, a progress of 0.6 and a
    // step of 0.005, it shows 0.405.
    shownValue = mission->GetMissionRunningTime() < SettlingTime
                     ? progress
                     : Clamp(progress, shownValue - step, shownValue + step);
    const Mission_PushButton::Materials& materials = mission->GetMaterials();
    DrawVerticalJauge({viewport, {0.86f, 0.164f, 0.055f, 0.439989f}, materials.gaugeSegments, shownValue});
    GetItem(GaugeTop)->quad.material = materials.gaugeTop;
    // Drawn once more, because the gauge has just been drawn over the part of it that they share,
    // from 0.572 to about 0.604 down the page.
    GetItem(GaugeTop)->DrawItem(viewport);
}
