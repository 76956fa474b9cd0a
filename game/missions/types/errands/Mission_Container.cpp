/*
 * Opens and closes other missions through their records and wins once all of those are won.
 * SetUpMission collects the records from the child volumes, and OpenSubMissions resets them. After
 * that, MissionJustWon opens the next one where they go in turn, and Update looks for the end, or
 * EnterEndMissionVolume does if there is an end volume. CleanMission closes them all again. The
 * wins are kept in the records, not here, so whatever changes a record changes the container's
 * progress, too.
 */
#include "Mission_Container.h"
#include "ActiveMissions_G.h"
#include "Counting_G.h"
#include "EditorText_G.h"
#include "EndMissionVolumeAgent_G.h"
#include "InGamePlayer_G.h"
#include "MissionInfo_G.h"
#include "MissionManager_G.h"
#include "MissionNeeds_G.h"
#include "MissionTools_G.h"
#include "MissionVolumeAgent_G.h"
#include <algorithm>

Mission_Container::SubVolumes Mission_Container::GetSubVolumes() const {
    SubVolumes found;
    for (s32 i = 0; i < Min(GetNbVolume(MissionVolumes), MostSubMissions); ++i)
        if (auto* volume = AgentCast<MissionVolumeAgent_G>(GetVolumeId(i, MissionVolumes))) found.Add(volume);
    return found;
}

// ---- Lifecycle

static constexpr Words_G ContainerWords({{"SUCCESSIVEOPEN"}, {"DONTOPENSUB"}, {"AUTOSTARTSUBMISSIONS"}});

void Mission_Container::TellWords(WordList_G& words) { words.Add(ContainerWords); }

void Mission_Container::CheckNeeds(MissionNeeds_G& needs) {
    needs.That(needs.AreMissionsDeclared(), "a declared mission for each volume below it");
}

void Mission_Container::SetUpMission(bool restart) {
    MissionTemplate_G::SetUpMission(restart);
    const Node_Z* node = GetVolumeNode();
    opensInTurn = Says(node, ContainerWords["SUCCESSIVEOPEN"]);
    opensNone = Says(node, ContainerWords["DONTOPENSUB"]);
    startsThem = !opensNone && Says(node, ContainerWords["AUTOSTARTSUBMISSIONS"]);

    subMissions = {};
    for (const MissionVolumeAgent_G* volume : GetSubVolumes()) {
        // A volume without a record is still shown below, but it doesn't count towards the win.
        if (MissionDef_G* record = volume->GetMissionDef()) subMissions.Add(record);
        Node_Z* place = volume->GetNode().Get();
        // A mission of such a type is left to show its own children, so only the volume's node
        // becomes visible here.
        const bool showsItsOwn = MissionInfo_G::Of(volume->GetMissionType()).HideSonsAtInit;
        showsItsOwn ? place->UnHide(false) : ShowBelow(place);
    }
    hasEndVolume = GetEndNode() != nullptr;
    if (hasEndVolume) GetEndNode()->UnHide(false);
    OpenSubMissions();

    hasCounter = Volume && Volume->GetNbMaterial() > 0;
    UpdateInterface();
}

void Mission_Container::OpenSubMissions() {
    // When the container starts, forget the wins of its missions, and open the first or all of them. With DONTOPENSUB,
    // forget the wins and close all of them, even if the container has started already.
    for (s32 i = 0; (opensNone || !Started) && i < subMissions.GetSize(); ++i) {
        Missions().RemoveOneThatStayed(*subMissions[i]);
        subMissions[i]->Now().Won = false;
        subMissions[i]->Now().Opened = !opensNone && (i == 0 || !opensInTurn);
    }
    if (!opensNone) MissionVolumeAgent_G::CheckAnims();
    if (startsThem) StartNextSubMission();
}

void Mission_Container::Update(f32 dt, bool interactionsFrozen) {
    MissionTemplate_G::Update(dt, interactionsFrozen);
    if (interactionsFrozen) return;
    UpdateInterface();
    // With an end volume, the win is left to EnterEndMissionVolume.
    if (hasEndVolume || !Volume || Won || !AreSubMissionsWon()) return;
    // Wait until the mission that was won last has been removed. Some missions stay after their win; don't wait for
    // those.
    const auto isEnding = [](const MissionDef_G* record) {
        const MissionTemplate_G* mission = Missions().GetMissionTemplate(record);
        return mission && mission->MissionRemovedAfterSuccess();
    };
    if (std::ranges::none_of(subMissions, isEnding)) MissionSuccess();
}

void Mission_Container::EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) {
    if (Started && IsFirstEnd(end) && AreSubMissionsWon()) MissionSuccess();
}

bool Mission_Container::LeaveLevel(const MissionDef_G* cause) {
    // With a cause, the wins are kept in either case; only a null cause clears them.
    if (cause) return std::ranges::find(subMissions, cause) == subMissions.end();
    for (MissionDef_G* record : subMissions) record->Now().Won = false;
    return true;
}

void Mission_Container::CleanMission() {
    MissionTemplate_G::CleanMission();
    if (Node_Z* end = GetEndNode(); end && hasEndVolume) end->Hide(false);
    for (MissionDef_G* record : subMissions) record->Now().Opened = false;
    MissionVolumeAgent_G::CheckAnims();
}

// ---- Its sub-missions

void Mission_Container::MissionJustWon(const MissionDef_G& won) {
    const auto place = std::ranges::find(subMissions, &won);
    // The distance to the end is 0 for a mission that isn't in the list and 1 for the last one, so
    // place[1] exists from 2 upwards. Of three missions, a win of the second has a distance of 2
    // and opens the third; a win of the third opens nothing.
    if (!opensInTurn || subMissions.end() - place < 2) return;
    place[1]->Now().Opened = true;
    if (startsThem) StartNextSubMission();
}

void Mission_Container::StartNextSubMission() const {
    for (const MissionDef_G* record : subMissions) {
        MissionVolumeAgent_G* volume = MissionVolumeAgent_G::GetVolumeForMissionDef(*record);
        // Missions that already run are skipped, so a second call doesn't start them again.
        if (!volume || !volume->IsToBeWon() || IsMissionActive(*volume)) continue;
        volume->AutoStartBlocked = false;
        volume->StartMission(false);
    }
}

bool Mission_Container::Starts(const MissionDef_G& mission) const {
    return startsThem && std::ranges::find(subMissions, &mission) != subMissions.end();
}

bool Mission_Container::AreSubMissionsWon() const { return std::ranges::all_of(subMissions, &MissionDef_G::IsWon); }

void Mission_Container::UpdateInterface() const {
    const s32 won = s32(std::ranges::count_if(subMissions, &MissionDef_G::IsWon));
    InGamePlayer_G* hud = HeroHud();
    if (!hud || !hasCounter) return;
    DressCounter(hud->container, Volume); // a change of character makes a new HUD
    hud->container.SetValCollected(won, subMissions.GetSize(), nullptr);
}

// Under DONTOPENSUB, each call opens the first closed mission itself instead of waiting for
// something else to do it. If the first of three is open and won and the others are closed, the
// second is opened and returned. When no open mission is left to win, the container's own record
// is the answer if there is an end volume to reach; otherwise it is null, because Update then wins
// without the hero.
MissionDef_G* Mission_Container::MissionForAutoCompletion() {
    const auto closed = std::ranges::find_if_not(subMissions, &MissionDef_G::IsOpened);
    if (opensNone && closed != subMissions.end()) (*closed)->Now().Opened = true;
    for (MissionDef_G* record : subMissions)
        if (record->IsOpened() && !record->IsWon()) return record;
    return hasEndVolume ? MissionDef : nullptr;
}
