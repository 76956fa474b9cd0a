// How far the player has come, and what he was told.
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "LevelData_G.h"
#include "LogicLevel_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

// A class that is already in the list keeps its entry, and with it its Shown flag, so calling this
// again adds only new clones.
static void ListClones(const char* cls, TextInfoList& list) {
    DynArray_Z<Name_Z> clones;
    gData.ClassMgr->GetCloneClass(Name_Z(cls), clones);
    for (const Name_Z& clone : clones)
        if (std::ranges::find(list, clone, &CloneClassTextInfo::Class) == list.end()) list.Add({clone});
}

/// Visits the missions by which progress is measured.
template <class Visit>
static void ForEachOfStory(std::span<LogicLevel_G* const> chapters, Visit visit) {
    // A level may lack a collect or colony mission, and an entry may have none, so null is skipped
    // here for all three sources.
    const auto visitKnown = [&](const MissionDef_G* mission) {
        if (mission) visit(*mission);
    };
    for (const LogicLevel_G* chapter : chapters) {
        for (const LogicMission& entry : chapter->LogicMissions)
            if (entry.Counts()) visitKnown(entry.Mission);
        for (const LevelData_G* level : chapter->LevelList) {
            visitKnown(level->GetMissionCollect());
            visitKnown(level->GetMissionColony());
        }
    }
}

f32 ScriptManager_G::GetLogicAdvancement() const {
    s32 won = 0, total = 0;
    ForEachOfStory(LogicLevels, [&](const MissionDef_G& mission) {
        ++total;
        // Reads Story and not IsWon, so a mission won from a menu doesn't count as progress.
        if (mission.Story.Won) ++won;
    });
    // Without missions, 0 == 0 answers 1 and avoids dividing by zero. Three wins out of four give
    // 0.75.
    return won == total ? 1.0f : f32(won) / f32(total);
}

bool ScriptManager_G::HasStoryToWin(const LevelData_G& level) const {
    const auto missions = level.Advancement.GetMissions();
    bool hasSome = false;
    ForEachOfStory(LogicLevels, [&](const MissionDef_G& mission) {
        // Only missions that are both in this level and visited by ForEachOfStory matter; others
        // may be unwon without changing the answer.
        hasSome |= !mission.Story.Won && std::ranges::find(missions, &mission) != missions.end();
    });
    return hasSome;
}

bool ScriptManager_G::IsMavironAvailable() const {
    constexpr char CompanionsHome[] = "SW";
    const LevelData_G* home = GetLevelData(CompanionsHome);
    return home && home->Advancement.LevelOpened;
}

void ScriptManager_G::CloneClassDone() {
    ListClones("IT_COLLECT_G", CollectTextInfos);
    ListClones("IT_Carrying", CarryingTextInfos);
}

void ScriptManager_G::DisplayObjectTextInfo(const Name_Z& cls, s32 text, TextInfoList& list) {
    for (CloneClassTextInfo& entry : list) {
        // The class is compared first, so entries of other classes aren't marked. The exchange
        // sets Shown and answers its old value: the first call pushes the text, later ones do
        // nothing until ResetObjectTextInfo.
        if (entry.Class != cls || std::exchange(entry.Shown, true)) continue;
        PushLine("AddTextInfos -1 %d", text);
        PushLine("VOID");
    }
}

void ScriptManager_G::ResetObjectTextInfo(TextInfoList& list) {
    for (CloneClassTextInfo& entry : list) entry.Shown = false;
}

bool ScriptManager_G::IsMotPasJoli(const char* name) {
    constexpr const char* Rude[] = {"ARSE", "CRAP", "DAMN", "FART", "PISS", "POO", "TURD"};
    // Compares the whole name, so a longer name that merely contains one of these words isn't
    // matched.
    return std::ranges::any_of(Rude, [&](const char* word) { return fstricmp(word, name) == 0; });
}
