// The lists of levels, chapters and characters.
#include "CharsData_G.h"
#include "LevelData_G.h"
#include "LogicLevel_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

namespace {

// Null for an index outside the list, so callers may pass -1 or one past the end without a test of
// their own.
template <class T>
T* At(const DynArray_Z<T*>& list, s32 index) {
    return index >= 0 && index < list.GetSize() ? list[index] : nullptr;
}

// The first match wins, so the order of the list decides between equals. Each entry is
// dereferenced, so the list must not hold null; Append keeps null out.
template <class T, class Matches>
T* FindIf(const DynArray_Z<T*>& list, Matches matches) {
    const auto found = std::ranges::find_if(list, [&](const T* entry) { return matches(*entry); });
    return found == list.end() ? nullptr : *found;
}

// Compares addresses, not contents. -1 when the entry is not in the list, which is also the result
// for null in a list without null entries.
template <class T>
s32 IndexOf(const DynArray_Z<T*>& list, const T* entry) {
    const auto found = std::ranges::find(list, entry);
    return found == list.end() ? -1 : s32(found - list.begin());
}

// The cast is unchecked: the class name that the caller gives to Keep must be that of the list's
// type T. Null when there is no object or the list could not take it.
template <class T>
T* Append(DynArray_Z<T*>& list, BaseObject_Z* object) {
    return object && list.Add(static_cast<T*>(object)) >= 0 ? list.Last() : nullptr;
}

} // namespace

LevelData_G* ScriptManager_G::AddLevelData() { return Append(Levels, Keep("LevelData_G")); }
LevelData_G* ScriptManager_G::GetLevelData(s32 index) const { return At(Levels, index); }
s32 ScriptManager_G::GetLevelDataId(const LevelData_G* level) const { return IndexOf(Levels, level); }

LevelData_G* ScriptManager_G::GetLevelData(const char* name) const {
    // The codes of all levels are tried before any long name. If one level's code equals another
    // level's `LevelName`, the level with the code is found. Case is ignored in both passes.
    LevelData_G* byCode = FindIf(Levels, [&](const LevelData_G& level) { return !fstricmp(level.BigFileName, name); });
    return byCode ? byCode : FindIf(Levels, [&](const LevelData_G& level) { return !fstricmp(level.LevelName, name); });
}

LevelData_G* ScriptManager_G::GetLevelDataForMission(const MissionDef_G* mission) const {
    // Searches by address, since a mission's id is unique only within its level: every level has a
    // CHECK mission 0, for example.
    return FindIf(Levels, [&](const LevelData_G& level) { return level.Advancement.Holds(mission); });
}

MissionDef_G* ScriptManager_G::GetMission(const char* levelName, const char* mission) const {
    // A null name stands for the current level, which can itself be null. An unknown name gives
    // null and does not fall back to the current level.
    const LevelData_G* level = levelName ? GetLevelData(levelName) : CurrentLevelData;
    return level ? level->Advancement.GetMission(MissionId_G::FromName(Name_Z(mission))) : nullptr;
}

const LevelRtc* ScriptManager_G::GetLevelRtc(const char* cutscene, const char* levelName) const {
    const LevelData_G* level = levelName ? GetLevelData(levelName) : CurrentLevelData;
    return level ? level->GetRtc(Name_Z(cutscene)) : nullptr;
}

void ScriptManager_G::RemoveAllMaterialLib(const Name_Z& key, bool now) {
    // Frees at most one library in each level, the first loaded one with this key. Levels that
    // have none loaded are skipped, so no needless commands are issued for them.
    for (const LevelData_G* level : Levels)
        if (const MaterialLib* library = level->GetMaterialLibLoaded(key)) library->Free(now);
}

LogicLevel_G* ScriptManager_G::AddLogicLevel() { return Append(LogicLevels, Keep("LogicLevel_G")); }
LogicLevel_G* ScriptManager_G::GetLogicLevel(s32 index) const { return At(LogicLevels, index); }
s32 ScriptManager_G::GetLogicLevelId(const LogicLevel_G* chapter) const { return IndexOf(LogicLevels, chapter); }

LogicLevel_G* ScriptManager_G::GetLogicLevel(const Name_Z& name) const {
    return FindIf(LogicLevels, [&](const LogicLevel_G& chapter) { return chapter.Name == name; });
}

LogicLevel_G* ScriptManager_G::GetNextLogicLevel(const LogicLevel_G* chapter) const {
    const s32 index = GetLogicLevelId(chapter);
    // Without this test, an unknown chapter with index -1 would get chapter 0 as its next one.
    // After the last chapter, GetLogicLevel answers null by itself.
    return index < 0 ? nullptr : GetLogicLevel(index + 1);
}

LogicLevel_G* ScriptManager_G::GetCurrentLogicLevel() const {
    // Finds the first open chapter whose successor is not open. If chapters 0 and 1 are open and 2
    // is closed, 0 is passed over because 1 is open, and 1 is the answer. The last chapter has no
    // successor, so being open is enough for it. Null when no chapter is open.
    return FindIf(LogicLevels, [&](const LogicLevel_G& chapter) {
        const LogicLevel_G* next = GetNextLogicLevel(&chapter);
        return chapter.IsOpened() && !(next && next->IsOpened());
    });
}

LogicLevel_G* ScriptManager_G::GetLogicLevelForLevelData(const LevelData_G* level) const {
    // If several chapters list the level, the earliest one is the answer.
    return FindIf(LogicLevels, [&](const LogicLevel_G& chapter) { return IndexOf(chapter.LevelList, level) >= 0; });
}

LogicLevel_G* ScriptManager_G::GetLogicLevelForMission(const MissionDef_G* mission) const {
    // Goes by the level that holds the mission; the chapter's own `LogicMissions` are not
    // searched.
    return GetLogicLevelForLevelData(GetLevelDataForMission(mission));
}

CharsData_G* ScriptManager_G::AddCharacter() { return Append(Characters, Keep("CharsData_G")); }
CharsData_G* ScriptManager_G::GetCharacter(s32 id) const { return At(Characters, id); }

s32 ScriptManager_G::GetIdCharacter(const Name_Z& name) const {
    // FindIf turns the name into an entry and IndexOf turns the entry into its number, which
    // GetCharacter accepts. An unknown name passes through as null and ends as -1.
    return IndexOf(Characters,
                   FindIf(Characters, [&](const CharsData_G& known) { return Name_Z(known.CharName) == name; }));
}
