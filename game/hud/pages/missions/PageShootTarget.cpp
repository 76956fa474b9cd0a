/*
 * Shows a bar with one icon for each wave, a panel with the wanted target and the counts, a clock,
 * and the sight. The bar gets its pictures and its state from the active Mission_ShootTarget,
 * while the panel, the clock and the sight use the page's own fields. UpdatePage brings the items
 * up to date before the base class updates them; the sight isn't an item and is drawn last, over
 * everything else on the page.
 */
#include "PageShootTarget.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "HudQuad.h"
#include "MissionManager_G.h"
#include "Mission_ShootTarget.h"

namespace {
// These ids must stay clear of the runs of NbWaves ids that begin at HighlightItem, IconItem and
// DoneItem.
enum : s32 { WholePageItem = 6, BarItem = 17, PanelItem = 40, WantedItem, CountItem, WavesItem, ClockItem };
}

void PageShootTarget::InitPage(BaseInGameDatas_G& hud) {
    const InterfaceItem::Quad blank = {.texture = HudTexture::Black}; // where the gallery lacks a picture
    InterfacePage::InitPage(hud);
    AddItem({.id = WholePageItem});
    AddItem({.id = BarItem,
             .place = {0.235f, 0.8f, 0.53f, 0.16f},
             .box = {.style = BoxStyle::StationGames, .color = {1, 1, 1, 0.85f}}});
    for (s32 wave = 0; wave < Mission_ShootTarget::NbWaves; ++wave) {
        // The icon of wave 2 starts at 0.2608 + 2 * 0.1008 = 0.4624. Its highlight is larger on
        // all sides, so it shows as a frame around the icon.
        const HudPlace icon = {0.2608f + 0.1008f * f32(wave), 0.825f, 0.075f, 0.0999975f};
        AddItem({.id = HighlightItem + wave,
                 .place = {icon.x - 0.01f, 0.815f, 0.095f, 0.126663f},
                 .quad = blank,
                 .hidden = true});
        AddItem({.id = IconItem + wave, .place = icon, .quad = blank});
        AddItem({.id = DoneItem + wave, .place = icon, .quad = blank, .hidden = true});
    }

    AddItem({.id = PanelItem,
             .place = {0.75f, 0.06f, 0.2f, 0.14f},
             .box = {.style = BoxStyle::StationGames, .color = {1, 1, 1, 0.85f}}});
    AddItem({.id = WantedItem, .place = {0.77f, 0.08f, 0.075f, 0.1f}, .quad = blank});
    AddItem({.id = CountItem, .place = {0.855f, 0.075f, 0.075f, 0.055f}, .text = {.pointer = count, .shadow = true}});
    AddItem({.id = WavesItem, .place = {0.855f, 0.13f, 0.075f, 0.055f}, .text = {.pointer = waves, .shadow = true}});
    clock.AddTo(*this, ClockItem, {0.75f, 0.21f, 0.2f, 0.09f});
}

bool PageShootTarget::NeedToBeDrawn() const { return IsMissionActive(MISSION_TYPE::SHOOTTARGET); }

void PageShootTarget::UpdatePage(f32 dt) {
    constexpr Color Lit(1, 1, 1, 1), Silhouette(0, 0, 0, 0.75f);
    const auto* gallery = Missions().GetActive<Mission_ShootTarget>();
    // Without an active mission the bar keeps its last state.
    for (s32 wave = 0; gallery && wave < Mission_ShootTarget::NbWaves; ++wave) {
        InterfaceItem &highlight = *GetItem(HighlightItem + wave), &icon = *GetItem(IconItem + wave),
                      &done = *GetItem(DoneItem + wave);
        icon.quad.material = gallery->GetListTargetMatByIndex(wave);
        // With 2 waves done, waves 0 and 1 are lit and marked as done, wave 2 is lit and framed,
        // and the later ones are silhouettes. Once all are done, no wave is framed.
        icon.SetQuadColor(wave <= gallery->GetWavesDone() ? Lit : Silhouette);
        highlight.quad.material = done.quad.material = gallery->GetNeutralIcon();
        highlight.hidden = wave != gallery->GetWavesDone();
        done.hidden = wave >= gallery->GetWavesDone();
    }
    UpdateWanted();
    InterfacePage::UpdatePage(dt);
}

void PageShootTarget::UpdateWanted() {
    constexpr f32 LongestWave = 13, Palest = 0.25f;
    GetItem(WantedItem)->quad.material = wanted.icon;
    count.Empty();
    // NoCount leaves the text empty; a count of 3 gives "x3".
    if (wanted.count != Wanted::NoCount) count.Sprintf("x%d", wanted.count);
    // Shows the current wave, counted from 1: with 2 of 5 done it reads "3/5". Min keeps it at
    // "5/5" after the last one.
    waves.Sprintf("%d/%d", Min(wavesDone + 1, wavesNeeded), wavesNeeded);
    // The frame of the current wave fades as its time runs out.
    const f32 opacity = Palest + (1 - Palest) * Clamp(waveTimeLeft / LongestWave, 0.0f, 1.0f);
    // With 6.5 of the 13 seconds left, the opacity is 0.25 + 0.75 * 0.5 = 0.625. All frames get
    // it, but UpdatePage leaves only that of the current wave visible.
    for (s32 wave = 0; wave < Mission_ShootTarget::NbWaves; ++wave)
        GetItem(HighlightItem + wave)->SetQuadColor({1, 1, 1, opacity});
    clock.SetTime(*this, Max(timeLeft, 0.0f));
    clock.Show(*this, timeLeft > 0); // hidden once the time is over, which doesn't end the mission
}

void PageShootTarget::DrawInterfacePage(const Viewport_Z* viewport) {
    InterfacePage::DrawInterfacePage(viewport);
    if (!sight.IsValid()) return;
    const HudRect& whole = GetItem(WholePageItem)->screenRect;
    ICONDRAW icon;
    icon.viewport = viewport;
    icon.material = sight;
    icon.depth = GaugeDepth;
    // `sightRect` is in fractions of the page. Multiplying by the far corner of the page gives
    // screen coordinates as long as the page starts at 0, 0.
    icon.rect = sightRect.Scaled(whole.xMax, whole.yMax);
    // On a wide screen, the sight is drawn narrower, to keep its shape. Do this around its own centre, so that it stays
    // where the player aims.
    const KeptShapes kept(icon.rect.Centre().x);
    BaseInGameDatas_G::DrawIconInVp(icon);
}
