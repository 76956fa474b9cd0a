#include "Mission_TimeCount.h"
#include "EndMissionVolumeAgent_G.h"
#include "InGamePlayer_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"

void Mission_TimeCount::CheckNeeds(MissionNeeds_G& needs) { needs.EndVolume(); }

void Mission_TimeCount::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    elapsed = 0;
    holdTime = -1;
    Volume->HideAllVolumesSon(false);
}

void Mission_TimeCount::Update(f32 dt, bool interactionsFrozen) {
    constexpr f32 KilometresAnHour = 3.6f;
    MissionTemplate_G::Update(dt, interactionsFrozen);
    elapsed += dt;
    if (holdTime >= 0)
        holdTime -= dt;
    else if (InGamePlayer_G* hud = HeroHud(); hud && HeroMove())
        hud->timeCount.SetTimeCount(elapsed, KilometresAnHour * HeroMove()->EffectiveSpeed.GetNorm());
}

void Mission_TimeCount::EnterEndMissionVolume(EndMissionVolumeAgent_G& gate, Agent_Z&) {
    constexpr f32 HoldAtGate = 1.5f;
    if (!Started || GetIdFromVolume(gate, EndVolumes) < 0) return;
    if (IsGate(gate.GetNode().Get()))
        holdTime = HoldAtGate;
    else
        MissionSuccess();
}
