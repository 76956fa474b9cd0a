#include "PageLife.h"
#include "ActiveMissions_G.h"
#include "BaseInGameDatas_G.h"
#include "InputPlatForm_Z.h"
#include "MissionManager_G.h"
#include "Mission_Chase.h"
#include "Player_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

namespace {

constexpr s32 NbSegments = PlayerSaveStruct_G::MostHealth;
// Ids of the page's items. The ids between these two are the segments, clockwise from the top. The segment with the
// highest id stands for the hero's first point of health.
constexpr s32 LifeBack = 0, LifePortrait = NbSegments + 1;
constexpr f32 EffectTime = 2;

constexpr Color Healthy(0.2f, 0.55f, 0.2f, 1), Lost(0.15f, 0.15f, 0.15f, 1), Last(0.35f, 0.35f, 0.35f, 1);
constexpr Color Hurt(0.75f, 0, 0, 1), Healed(1, 1, 1, 1);

} // namespace

void PageLife::InitPage(BaseInGameDatas_G& hud) {
    constexpr f32 Eighth = 0.785398f; // of a turn, in radians
    InterfacePage::InitPage(hud);
    place = {0.025f, 0.81f, 0.12f, 0.165f};
    appearMode = AppearMode::FromLeft;
    displayTime = 7.5f;

    AddItem({.id = LifeBack, .quad = {.texture = HudTexture::LifeBack}});
    for (s32 i = 0; i < NbSegments; ++i) {
        const f32 angle = (f32(i) + 0.5f) * Eighth;
        AddItem({.id = i + 1,
                 .place = {0.25f + 0.25f * std::sin(angle), 0.25f - 0.25f * std::cos(angle), 0.5f, 0.5f},
                 .quad = {.texture = HudTexture::Life1 + i}});
    }
    AddItem({.id = LifePortrait, .place = {0.22f, 0.22f, 0.56f, 0.56f}, .quad = {.texture = HudTexture::LifePortrait}});
}

InterfaceItem* PageLife::GetSegment(s32 point) { return GetItem(NbSegments + 1 - point); }

bool PageLife::NeedToBeDrawn() const {
    using enum MISSION_TYPE;
    constexpr MISSION_TYPE Harmless[] = {COOKINGCAKE,  COOKINGSOUP, COOKINGSOUPYESNO, COOKINGPLATE, FENNIMARMAKING,
                                         SEMAPHORE,    MULTI_RACE,  WII_FISH,         WII_CREPE,    WII_WASH,
                                         CONTROLPANEL, PUSHBUTTON,  CUTTINGPOTATOES,  WIRECONNECT,  SHOOTTARGET};
    return ScriptMgr().GetNbPlayer() <= 1 &&
           std::ranges::none_of(Harmless, [](MISSION_TYPE type) { return IsMissionActive(type); });
}

void PageLife::DrawInterfacePage(const Viewport_Z* viewport) {
    const Mission_Chase* chase = Missions().GetActive<Mission_Chase>();
    if (!chase || !chase->IsPreloading()) InterfacePage::DrawInterfacePage(viewport);
}

void PageLife::UpdatePage(f32 dt) {
    InterfacePage::UpdatePage(dt);
    const PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    Notice(hero.Health);

    const Player_G* player = MainPlayer();
    if (!player || player->HasFennimar()) return;
    if (player->GetAction(Action::Hud).pressed) Show();
    PaintSegments(hero.Health, hero.HealthMax);
    if (effect != Effect::None) PlayEffect(hero.Health, dt);
}

void PageLife::Notice(s32 health) {
    if (health != shownHealth) {
        if (shownHealth >= 0) StartEffect(Effect::Change);
        previousHealth = std::exchange(shownHealth, health);
        Show();
    } else if (health == 1) {
        if (effect == Effect::None) StartEffect(Effect::Warning);
        Show();
    }
}

/// Brings the page back, unless it must stay hidden, for example in a mission without danger.
void PageLife::Show() {
    if (NeedToBeDrawn()) TouchPage(false);
}

void PageLife::PaintSegments(s32 health, s32 most) {
    constexpr s32 HealthyFrom = 3; // with this much health or more, the hero's segments are green
    // If his maximum is this much or more, an end piece follows his last segment, as long as there is room for it.
    constexpr s32 EndPieceFrom = 3;
    for (s32 point = 1; point <= NbSegments; ++point) {
        InterfaceItem* segment = GetSegment(point);
        const bool endsRing = point - 1 == most && most >= EndPieceFrom;
        segment->hidden = point > most && !endsRing;
        segment->quad.texture = (endsRing ? HudTexture::LifeEnd1 : HudTexture::Life1) + (NbSegments - point);
        if (endsRing)
            segment->SetQuadColor(COLOR_WHITE);
        else if (point == 1 && health == 1)
            segment->SetQuadColor(Last);
        else
            segment->SetQuadColor(point > health ? Lost : health >= HealthyFrom ? Healthy : COLOR_WHITE);
    }
}

void PageLife::StartEffect(Effect kind) {
    effect = kind;
    effectTime = EffectTime;
}

void PageLife::PlayEffect(s32 health, f32 dt) {
    constexpr f32 WarningPeriod = 0.5f, ChangePeriod = 0.2f;
    const bool warns = effect == Effect::Warning;
    const f32 blink = Blink(effectTime, warns ? WarningPeriod : ChangePeriod);
    for (s32 point = 1; point <= NbSegments; ++point) {
        const bool has = point <= health, had = point <= previousHealth;
        if (warns ? point == 1 : has != had) GetSegment(point)->FadeUniformColor(has && !warns ? Healed : Hurt, blink);
    }
    effectTime -= dt;
    if (effectTime <= 0 && !warns) effect = Effect::None;
}
