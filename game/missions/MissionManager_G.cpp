/*
 * Keeps the list of missions: makes, updates, searches and removes them, and carries them over a
 * change of level. A mission enters the list through AllocMission and leaves it through
 * RemoveMission, which also deletes it. Walks that remove missions run backwards by index; the
 * others, and nearly all questions, go through FindMission, which moves on by mission number. When
 * a level ends, LevelWillChange sorts out who stays, using the record in `changesLevel`;
 * GameActivated and EndGameActivation then set play going in the new level.
 */
#include "MissionManager_G.h"
#include "ActiveMissions_G.h"
#include "Console_Z.h"
#include "LevelAgent_G.h"
#include "MissionInfo_G.h"
#include "MissionVolumeAgent_G.h"
#include "ScriptManager_G.h"

MissionManager_G& Missions() { return ScriptMgr().GetMissionManager(); }

// Silent, so that destruction calls neither CleanMission nor the script manager.
MissionManager_G::~MissionManager_G() { ReleaseAllMissions(false, true); }

void MissionManager_G::Init() {
    Manipulator_Z::Init();
    StartGlobalMissions();
}

void MissionManager_G::Reset() {
    changesLevel = nullptr;
    interactionsFrozen = false;
    // This also puts successKind back to MissionSuccess.
    waiting = {};
}

void MissionManager_G::Update(f32 dt) {
    // Asked once, so that all missions get the same answer in this update, even if one of them
    // changes the freeze.
    const bool frozen = LevelAgent().PlayerInteractionsFreezed();
    ForEachMission([&](MissionTemplate_G& mission) {
        // A mission is in the list before its queued start line has run; until then it gets no
        // updates.
        if (mission.Started) mission.Update(dt, frozen);
    });
    // Menus and unlocked missions aren't lost here: they wait for a later update, when play is
    // free and no change of level is pending.
    if (frozen || changesLevel) return;
    PushWaitingMenus();
    AnnounceUnlocked();
}

// ---- The list

MissionTemplate_G* MissionManager_G::AllocMission(MISSION_TYPE type) {
    const MissionInfo_G& info = MissionInfo_G::Of(type);
    MissionTemplate_G* mission = info.Make ? info.Make() : nullptr;
    if (!mission) return nullptr;
    // A negative index means that the list couldn't take the mission. RemoveMission would not find
    // it, so it has to be deleted here.
    if (missions.Add(mission) < 0) {
        delete mission;
        return nullptr;
    }
    // Set before Create, so that Create can already rely on the type.
    mission->Type = type;
    mission->Create();
    return mission;
}

void MissionManager_G::StartGlobalMissions() {
    for (s32 type = 0; type < NbMissionTypes; ++type) {
        if (!MissionInfo_G::Of(MISSION_TYPE(type)).GlobalStart) continue;
        if (MissionTemplate_G* mission = AllocMission(MISSION_TYPE(type))) {
            // Global missions don't go through the console queue, as those from AddMission do;
            // they are set up and started at once.
            mission->SetUpMission(false);
            mission->StartMission();
        }
    }
}

bool MissionManager_G::RemoveMission(MissionTemplate_G* mission, bool silent) {
    // This also catches null, which VolumeWillGo may pass: AllocMission never adds a null pointer.
    if (missions.Contains(mission) < 0) return false;
    if (!silent) mission->CleanMission();
    if (!silent && mission->MissionDef) mission->MissionDef->Now().Running = false;
    // The index is looked up anew, since an earlier one would be wrong if CleanMission had changed
    // the list. The mission leaves the list before it is deleted, so that no search can find a
    // dead pointer.
    missions.Remove(missions.Contains(mission));
    delete mission;
    if (!silent) ScriptMgr().UpdateInterfaceToBeDrawn();
    return true;
}

void MissionManager_G::RemoveOneThatStayed(const MissionDef_G& record) {
    MissionTemplate_G* mission = GetMissionTemplate(&record);
    // A mission that is still being played isn't won yet, so it is left alone.
    if (mission && mission->Won && !mission->MissionRemovedAfterSuccess()) RemoveMission(mission, false);
}

void MissionManager_G::ReleaseAllMissions(bool restartGlobals, bool silent) {
    ForEachMissionBackwards([&](MissionTemplate_G& mission) { RemoveMission(&mission, silent); });
    missions.Flush();
    // `silent` outweighs `restartGlobals`: with both true, nothing is started.
    if (restartGlobals && !silent) StartGlobalMissions();
}

// ---- Levels

void MissionManager_G::LevelWillChange() {
    // Find out which missions end with this level before any of them is removed.
    DynArray_Z<MissionTemplate_G*> toClean;
    ForEachMissionBackwards([&](MissionTemplate_G& mission) {
        // LeaveLevel gets the record of the mission that queued the change, or null if none did.
        if (mission.LeaveLevel(changesLevel)) toClean.Add(&mission);
    });
    ForEachMissionBackwards([&](MissionTemplate_G& mission) {
        // The pointers in `toClean` are only compared, never followed. A mission that stays
        // outlives its volume, so it must let go of it.
        if (toClean.Contains(&mission) >= 0)
            RemoveMission(&mission, false);
        else
            mission.SetMissionVolume(nullptr);
    });
    // Cleared only now, because LeaveLevel needed it above; while it is set, Update holds back
    // menus and unlocks.
    changesLevel = nullptr;
}

void MissionManager_G::VolumeWillGo(const MissionVolumeAgent_G& volume) {
    MissionTemplate_G* mission = GetMissionOn(volume);
    // The mission is removed before ContinueAfterMission could end the freeze, so end it here.
    if (mission && mission->Won) UnfreezeInteractions();
    RemoveMission(mission, false);
}

void MissionManager_G::GameActivated() {
    if (waiting.gameWon && waiting.successKind == MENU_TYPE::GameWon)
        PushLine("AskMenuSave %d MENU_GAMEWON", waiting.gameWon->GetNumber());
    waiting.gameWon = nullptr;
    // A success menu that is still waiting needs its kind, so the kind is reset only when there is
    // none.
    if (!waiting.success) waiting.successKind = MENU_TYPE::MissionSuccess;
    RunningTimeFrozen = false;
    ForEachMission([](MissionTemplate_G& mission) { mission.GameActivated(); });
}

void MissionManager_G::EndGameActivation() {
    const bool isHeld = FindMission([](const MissionTemplate_G& each) { return each.MissionForbidActivationUnFade(); });
    // PushStart clears the flag when a cutscene or a change of character takes care of the fade.
    // The freeze below ends whether or not there is a fade here.
    if (fadeInAtActivation && !isHeld && !LevelAgent().keepBlackScreen) PushLine("StartFadeFromBlack");
    UnfreezeInteractions();
}

// ---- Questions

using Asked = const MissionTemplate_G&;

// Relies on the numbers rising along the list. With 3, 5 and 8, a walk that stood at 5 still finds
// 8 after 5 has been deleted.
MissionTemplate_G* MissionManager_G::GetMissionAfter(s32 number) const {
    for (MissionTemplate_G* mission : missions)
        if (mission->GetNumber() > number) return mission;
    return nullptr;
}

MissionTemplate_G* MissionManager_G::GetMissionTemplate(const MissionDef_G* record) const {
    // Without the test, a null record would match a mission that has no record.
    return FindMission([&](Asked mission) { return record && mission.MissionDef == record; });
}

MissionTemplate_G* MissionManager_G::GetMissionOn(const MissionVolumeAgent_G& volume) const {
    return FindMission([&](Asked mission) { return mission.Volume == &volume; });
}

MissionTemplate_G* MissionManager_G::GetActiveMission(MISSION_TYPE type) const {
    return FindMission([&](Asked mission) { return mission.Type == type && mission.Started; });
}

static bool IsActive(const MissionTemplate_G* mission) { return mission && mission->Started; }

bool IsMissionActive(MISSION_TYPE type) { return Missions().GetActiveMission(type) != nullptr; }
bool IsMissionActive(const MissionDef_G& record) { return IsActive(Missions().GetMissionTemplate(&record)); }
bool IsMissionActive(const MissionVolumeAgent_G& volume) { return IsActive(Missions().GetMissionOn(volume)); }
LAUNCHER GetMissionLaunchedFrom() { return Missions().launcher; }

MissionTemplate_G* MissionManager_G::GetHighestPriorityMission() const {
    MissionTemplate_G* highest = nullptr;
    // `>=` lets a later mission replace an equal one: with priorities 2, 5, 5, the third wins.
    for (MissionTemplate_G* mission : missions)
        if (mission->Type != MISSION_TYPE::GLOBAL &&
            (!highest || MissionInfo_G::Of(mission->Type).Priority >= MissionInfo_G::Of(highest->Type).Priority))
            highest = mission;
    return highest;
}

MissionTemplate_G* MissionManager_G::GetMissionWithObjectif() const {
    // Text 0 counts as an objective, a negative value doesn't. The volume is null in a mission
    // carried over from another level.
    return FindMission(
        [](Asked mission) { return !mission.Won && mission.Volume && mission.Volume->Options.ObjectiveText >= 0; });
}

MissionDef_G* MissionManager_G::GetMissionToRestart() const {
    MissionDef_G* record = nullptr;
    // The lambda stores each answer as it tests it, so the first record that isn't null ends the
    // search and stays in `record`.
    FindMission([&](Asked mission) { return (record = mission.GetMissionForRestart()) != nullptr; });
    return record;
}

bool MissionManager_G::MissionForbidLoadingScreen() {
    // Reading the flag clears it, so it holds for one call. If it was set, the missions aren't
    // asked.
    return std::exchange(waiting.noLoadingScreen, false) ||
           FindMission([](Asked mission) { return mission.MissionForbidLoadingScreen(); });
}

bool MissionManager_G::InputForbidden() const {
    return FindMission([](Asked mission) { return mission.InputForbidden(); });
}

bool MissionManager_G::IsAboutToWin() const {
    return FindMission([](Asked mission) { return !mission.Won && mission.IsSuccessUnderWay(); });
}

bool MissionManager_G::EvenementVolAgentForbidden(const EvenementVolAgent_G& volume) const {
    return FindMission([&](Asked mission) { return mission.EvenementVolAgentForbidden(volume); });
}

bool MissionManager_G::AutoCompletionWaitForMission() const {
    return FindMission([](Asked mission) { return mission.AutoCompletionWaitForMission(); });
}

MissionDef_G* MissionManager_G::GetMissionForAutoCompletion() const {
    MissionDef_G* record = nullptr;
    FindMission([&](MissionTemplate_G& mission) { return (record = mission.MissionForAutoCompletion()) != nullptr; });
    return record;
}
