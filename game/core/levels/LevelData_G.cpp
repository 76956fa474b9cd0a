/*
 * Answers questions about one level from the lists that the script fills, and loads and frees its
 * picture libraries. Load only queues console commands, so a library is not there yet when it
 * returns; IsLoaded finds out by looking for the library's object in the class manager. The
 * briefing functions build on this: start the load, ask on later frames whether it is done, then
 * free it.
 */
#include "LevelData_G.h"
#include "ActiveMissions_G.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Language_Z.h"
#include "MusicManager_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

LevelData_G* CurrentLevel() { return ScriptMgr().GetCurrentLevelData(); }

bool MaterialLib::Load() const {
    if (FileName.IsEmpty()) return false;
    // The library is read between the commands that open and close its file, so these three must
    // be queued in this order.
    PushLine("OpenBF DATAS\\%s", FileName.Get());
    PushLine("LoadMaterialLib %s%s", PathPrefix.Get(), FileName.Get());
    PushLine("CloseBF");
    return true;
}

bool MaterialLib::IsLoaded() const {
    // The object is looked up by `FileName` alone, without `PathPrefix`.
    return !FileName.IsEmpty() && gData.ClassMgr->GetObjectByName(Name_Z("MaterialObj_Z"), Name_Z(FileName)).IsValid();
}

void MaterialLib::Free(bool now) const {
    if (now) {
        RunLine("RemoveMaterialLib %s%s", PathPrefix.Get(), FileName.Get());
        RunLine("CheckHandles");
    } else {
        PushLine("RemoveMaterialLib %s%s", PathPrefix.Get(), FileName.Get());
        PushLine("CheckHandles");
    }
}

LevelData_G::LevelData_G() {
    // The numbers 0 to MaxMissionsOfType - 1 are all taken for CHECK here, and these missions are
    // open from the start.
    for (s32 i = 0; i < MaxMissionsOfType; ++i) Advancement.AddMission({MISSION_TYPE::CHECK, i}, true);
}

const char* LevelData_G::GetShownName() const { return *TT(NameTextId) ? TT(NameTextId) : LevelName.Get(); }

bool LevelData_G::HasMissionsToWin() const {
    return std::ranges::any_of(Advancement.GetMissions(), [](const MissionDef_G* mission) {
        // The name test matters for the CHECK missions that the constructor opens: one without a
        // name would otherwise count until it is won.
        return mission->IsOpened() && !mission->IsWon() && *mission->GetShownName();
    });
}

s32 LevelData_G::GetMusicId(s32 slot) const {
    enum : s32 { UsualTune, HeistTune, MakingTune };
    const auto has = [this](s32 tune) { return tune < MusicIds.GetSize(); };
    // With two tunes in the list, slot 2 gives NoMusic, while slots 0 and 1 both give the heist
    // tune during a heist and tune 0 otherwise.
    if (!has(slot)) return MusicManager_G::NoMusic;
    // Tested before the heist, so this tune wins when missions of both types are running.
    if (has(MakingTune) && IsMissionActive(MISSION_TYPE::FENNIMARMAKING)) return MusicIds[MakingTune];
    if (has(HeistTune) && IsMissionActive(MISSION_TYPE::HEIST)) return MusicIds[HeistTune];
    return MusicIds[UsualTune];
}

MissionDef_G* LevelData_G::GetMissionCollect() const { return Advancement.GetMission({MISSION_TYPE::COLLECT, 0}); }
MissionDef_G* LevelData_G::GetMissionColony() const { return Advancement.GetMission({MISSION_TYPE::COLONY, 0}); }

const LevelRtc* LevelData_G::GetRtc(const Name_Z& name) const {
    for (const LevelRtc& cutscene : Rtcs)
        if (Name_Z(cutscene.Name) == name) return &cutscene;
    return nullptr;
}

const MaterialLib* LevelData_G::GetMaterialLib(const Name_Z& key) const {
    for (const MaterialLib& library : MaterialLibs)
        if (library.Key == key && !library.FileName.IsEmpty()) return &library;
    return nullptr;
}

// Differs from GetMaterialLib when several libraries share a key: that one stops at the first with
// a file, this one goes on to the first that is in memory.
const MaterialLib* LevelData_G::GetMaterialLibLoaded(const Name_Z& key) const {
    for (const MaterialLib& library : MaterialLibs)
        if (library.Key == key && library.IsLoaded()) return &library;
    return nullptr;
}

void LevelData_G::loadMissionBriefing() {
    if (const MaterialLib* briefing = GetMaterialLib(MaterialLib::Briefing)) briefing->Load();
    BriefingPending = true;
}

bool LevelData_G::IsMissionBriefingLoaded() {
    const MaterialLib* briefing = GetMaterialLib(MaterialLib::Briefing);
    if (!briefing) return true;
    // While a big file is open, the load may still be under way, so the answer is no and
    // `BriefingPending` keeps its value.
    if (gData.ClassMgr->IsBigFileOpened()) return false;
    BriefingPending = !briefing->IsLoaded();
    return !BriefingPending;
}

void LevelData_G::FreeMissionBriefing() {
    BriefingPending = false;
    // Freed through the queue, so that it comes after load commands that are still waiting there.
    // Freed at once, the library could be loaded again by them.
    if (const MaterialLib* briefing = GetMaterialLib(MaterialLib::Briefing)) briefing->Free(false);
}
