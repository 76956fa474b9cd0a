/*
 * Measures a run and decides in Update whether it is lost. SetUpMission sets the clock, the hold
 * and the course flag back, so a restart begins at zero. Update counts the time, asks IsOnCourse
 * and HasBegunAnother about a loss, and otherwise refreshes the HUD. Gates act through
 * EnterEndMissionVolume, which either sets holdTime for Update to count down or wins.
 */
#include "Mission_TimeCount.h"
#include "CollisionVol_Z.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "InGamePlayer_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include "Phrase.h"
#include "PlayerMove_G.h"
#include <algorithm>

static constexpr Words_G CourseWords({{"ENDSOUTSIDE", Takes::Node}});

void Mission_TimeCount::TellWords(WordList_G& words) { words.Add(CourseWords); }

void Mission_TimeCount::CheckNeeds(MissionNeeds_G& needs) { needs.EndVolume(); }

void Mission_TimeCount::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    elapsed = 0;
    holdTime = -1;
    wasOnCourse = false;
    Volume->HideAllVolumesSon(false);
}

void Mission_TimeCount::Update(f32 dt, bool interactionsFrozen) {
    constexpr f32 KilometresAnHour = 3.6f;
    MissionTemplate_G::Update(dt, interactionsFrozen);
    elapsed += dt;
    const std::optional<bool> isOnCourse = Won || GivenUp ? std::nullopt : IsOnCourse();
    wasOnCourse |= isOnCourse.value_or(false);
    // Without a course volume, isOnCourse is empty and the run can't be lost here, not even by
    // another mission. If the hero starts far away, wasOnCourse is still false and nothing
    // happens; once he has been inside, the first frame outside loses.
    const bool isLost = isOnCourse && wasOnCourse && (!*isOnCourse || HasBegunAnother());
    if (isLost) {
        constexpr f32 ToldFor = 2; // seconds for which the text about the failure is shown
        GiveUp();
        Volume->AutoStartBlocked = false; // a run that starts by itself may do so again
        return Announce(Phrase::Failed, ToldFor);
    }
    // Only the display pauses; elapsed goes on. After a gate at 20 s, the screen shows about 20
    // until the hold of 1.5 s is over, then jumps to about 21.5.
    if (holdTime >= 0)
        holdTime -= dt;
    else if (InGamePlayer_G* hud = HeroHud(); hud && HeroMove())
        hud->timeCount.SetTimeCount(elapsed, KilometresAnHour * HeroMove()->EffectiveSpeed.GetNorm());
}

std::optional<bool> Mission_TimeCount::IsOnCourse() const {
    const std::optional<EditorLine> line = EXT_Getparameter(GetVolumeNode(), CourseWords["ENDSOUTSIDE"]);
    const Node_Z* course = line ? FindNode(line->Name(1)) : nullptr;
    const CollisionVol_Z* volume = CollisionVol_Z::Of(course);
    Box_Z box;
    if (!volume || !HeroMove() || volume->GetVolumeBox(course, 0, box) <= 0) return {};
    return box.Inside(HeroMove()->GetPos());
}

bool Mission_TimeCount::HasBegunAnother() {
    const auto& missions = Missions().GetMissions();
    return std::any_of(
        missions.begin() + missions.Contains(this) + 1, missions.end(), [](const MissionTemplate_G* later) {
            return later->Volume && !later->Won && !later->StartedByAnother && !later->Volume->StartsByItself();
        });
}

void Mission_TimeCount::EnterEndMissionVolume(EndMissionVolumeAgent_G& gate, Agent_Z&) {
    constexpr f32 HoldAtGate = 1.5f;
    if (!Started || GetIdFromVolume(gate, EndVolumes) < 0) return;
    if (IsGate(gate.GetNode().Get()))
        holdTime = HoldAtGate;
    else
        MissionSuccess();
}
