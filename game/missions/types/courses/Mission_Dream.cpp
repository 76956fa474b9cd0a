/*
 * Runs a course along the volume's spline, with or without a raft. While it runs, Update hands
 * each unfrozen frame to WatchHeading, which switches the HUD's wrong-way warning on and off. The
 * outcome is kept in reachedEnd and lostLife: entering the first end volume sets one, losing a
 * life in story mode the other. CleanMission reads them to choose the cutscene for the next level,
 * so they must last until then and be cleared by the next set-up.
 */
#include "Mission_Dream.h"
#include "Console_Z.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "PlayerMove_G.h"
#include "Player_G.h"
#include "V_RAFT.h"
#include "V_RaftMove.h"
#include <cstring>

// ---- Lifecycle

static constexpr Words_G DreamWords({
    {"FORCEONNEARESTRAFT"},
    {"RTCDREAMWIN", Takes::Name},
    {"RTCDREAMLOSE", Takes::Name},
});

void Mission_Dream::TellWords(WordList_G& words) { words.Add(DreamWords); }

void Mission_Dream::CheckNeeds(MissionNeeds_G& needs) { needs.EndVolume(); }

void Mission_Dream::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    wrongWayTime = 0;
    // A flag left over from an earlier attempt would make CleanMission choose a cutscene for an
    // outcome that this attempt didn't have.
    reachedEnd = lostLife = false;
    if (restart) PushLine("StartFadeFromBlack");
    if (InGamePlayer_G* hud = HeroHud()) hud->timer.shown = hud->timer.needToBeDrawn = false;

    // The clock is shown only if the mission has been won before.
    if (Node_Z* clock = GetNodeInMap(Name_Z("IT_TIMER")))
        MissionDef->IsWon() ? clock->UnHide(false) : clock->Hide(true);

    onRaft = Says(GetVolumeNode(), DreamWords["FORCEONNEARESTRAFT"]);
    if (PlayerMove_G* hero = HeroMove()) {
        if (onRaft) hero->ForcePlayerOnNearestRaft(false);
        hero->WantGroupDialog(Name_Z("DREAM_START"));
    }
}

void Mission_Dream::RestartMission() {
    BlackOut();
    for (V_RAFT* raft : V_RAFT::instances)
        if (V_RaftMove* move = V_RaftMove::Of(raft)) move->Reset();
    PushLine("StartFadeFromBlack");
    IT_COLLECT_G::ResetAllNotSavedCollect();
    MissionTemplate_G::RestartMission();
}

void Mission_Dream::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (!interactionsFrozen && Volume) WatchHeading(dt);
}

void Mission_Dream::WatchHeading(f32 dt) {
    constexpr f32 Patience = 4; // seconds for which the hero may face backwards before the HUD warns the player
    const SplineInfo_G course = Volume->GetSpline();
    const PlayerMove_G* hero = HeroMove();
    InGamePlayer_G* hud = HeroHud();
    if (!course.spline || !hero || !hud) return;

    const f32 ratio = course.GetNearestRatio(hero->GetPos());
    Vec3f heading = VEC3F_NULL;
    hero->GetPersoHDir(heading);

    // The product is negative when the hero faces more than 90 degrees away from the course's
    // direction at the point nearest to him. A heading that stays null gives 0 and counts as
    // forwards. One frame forwards clears the time, so short turns don't add up to a warning.
    if (heading * course.GetTangent(ratio) < 0) {
        wrongWayTime += dt;
        if (wrongWayTime > Patience) hud->wrongWay.needToBeDrawn = true;
    } else {
        wrongWayTime = 0;
        hud->wrongWay.needToBeDrawn = false;
    }
}

void Mission_Dream::CleanMission() {
    MissionTemplate_G::CleanMission();
    const LevelData_G* level = CurrentLevel();
    if (IsMissionLaunchedFrom() != LAUNCHER::Level || !level || !std::strstr(level->LevelName, "DREAM")) return;
    // A mission that ends with neither a win nor a lost life leaves the next level's start as it
    // is. If both flags are set, the win decides.
    if (!reachedEnd && !lostLife) return;
    const Word_G word = reachedEnd ? DreamWords["RTCDREAMWIN"] : DreamWords["RTCDREAMLOSE"];
    if (const auto waking = EXT_Getparameter(GetVolumeNode(), word))
        LevelAgent().SetLaunchRTC(waking->Word(1), waking->Word(2));
}

// ---- Winning and losing

void Mission_Dream::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (!IsFirstEnd(end)) return;
    MissionSuccess();
    reachedEnd = true;
    if (PlayerMove_G* hero = HeroMove()) hero->WantGroupDialog(Name_Z("SUB_END"));
}

MissionTemplate_G::AfterDeath Mission_Dream::PlayerDied(Creatures_G&) {
    // Only a course that began on a raft puts the hero back on one.
    if (PlayerMove_G* hero = HeroMove(); hero && onRaft) hero->ForcePlayerOnNearestRaft(false);
    return AfterDeath::GoOn;
}

void Mission_Dream::PlayerLifeDecreased() {
    // Outside story mode, a lost life neither ends the mission nor sets the flag.
    if (IsMissionLaunchedFrom() != LAUNCHER::Level) return;
    MissionFailure(false);
    lostLife = true;
}

// ---- What the game asks

bool Mission_Dream::GetMissionSmelloObjectif(Vec3f& out) const { return GetPositionOf(GetEndNode(), out); }

bool Mission_Dream::CanQuitMissionFromMenuPause(Destination& out) const {
    const Destination home = GetDestination();
    // The caller's value stays untouched when there is no level to go to.
    if (!home.level.IsEmpty()) out = home;
    return !home.level.IsEmpty();
}
