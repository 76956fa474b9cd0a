/*
 * Writes, finds and compares the list of level and mission names in a save. The list holds a level
 * count and then, for each level, its name, a mission count and two bytes per mission. The
 * constructor finds it with the length in the save's first bytes, while OfFirstDisc builds the
 * same form from a table, so ForEach reads both in one way. Matching, level lookup and GetRest all
 * run on ForEach.
 */
#include "SaveContents_G.h"
#include "Missions_G.h"
#include "StaticArray_Z.h"
#include <algorithm>
#include <functional>

namespace {

struct FirstLevel {
    const char* name;
    MissionId_G missions[8];
};

using enum MISSION_TYPE;
// The order matters, because a saved level number is a position in this list: 0 is MENU02 and 2 is
// SHED.
constexpr FirstLevel FirstDisc[] = {
    {"MENU02", {}},
    {"ATTIC", {{CHECK}, {TUTORIAL}, {COLONY}}},
    {"SHED", {{COLLECT}, {SWITCH}, {MINIGAME}}},
    {"STUDY", {{CONTROLPANEL}, {WIRECONNECT}, {SHOOTTARGET}, {SEMAPHORE}, {HEIST}}},
    {"GARDEN",
     {{COLLECTTRIGGER}, {CONTAINER}, {SWITCH, 4}, {SWITCH, 5}, {TIMECOUNT}, {SWITCH}, {PUSHBUTTON}, {PUSHLIFT}}},
    {"GUTTER", {{GOTO, 1}}},
    {"DRAIN", {{RAFT}}},
    {"RIDGE", {{CHASE}}},
    {"DREAM", {{DREAM}}},
    {"REGATTA", {{MULTI_RACE}}},
    {"SW", {}},
};

template <class Missions, class GetId = std::identity>
void WriteLevel(ProgressStream_G& out, Name_Z name, const Missions& missions, GetId getId = {}) {
    u16 nbMissions = u16(std::ranges::distance(missions));
    out.Fields(name, nbMissions);
    for (const auto& mission : missions) {
        const MissionId_G& id = std::invoke(getId, mission);
        // Type and index get one byte each, so both must stay within 0 to 255.
        u8 type = u8(id.type), index = u8(id.index);
        out.Fields(type, index);
    }
}

} // namespace

SaveContents_G::SaveContents_G(std::span<const u8> save) {
    s32 length = 0;
    ProgressStream_G(save, ProgressStream_G::Mode::Read).Fields(length);
    // A save with fewer than four bytes leaves the length at 0 and ends here too. The names then
    // stay empty, which stands for this game's own levels.
    if (length <= 0 || size_t(length) >= save.size()) return;
    const std::span<const u8> rest = save.subspan(size_t(length));
    u16 levels = 0;
    ProgressStream_G(rest, ProgressStream_G::Mode::Read).Fields(levels);
    if (levels > 0) names = rest;
}

SaveContents_G SaveContents_G::OfFirstDisc() {
    // Static, because the returned object only refers to these bytes. Each call fills them again
    // with the same list.
    static u8 bytes[1024];
    ProgressStream_G out(bytes);
    u16 nbLevels = u16(std::size(FirstDisc));
    out.Fields(nbLevels);
    for (const FirstLevel& level : FirstDisc) {
        StaticArray_Z<MissionId_G, MaxMissionsOfType + std::size(FirstLevel().missions)> missions;
        for (s32 i = 0; i < MaxMissionsOfType; ++i) missions.Add({CHECK, i}); // every level has these
        // Places of type NONE are left out here, so they don't get into the mission count either.
        for (const MissionId_G& mission : level.missions)
            if (mission.type != NONE) missions.Add(mission);
        WriteLevel(out, Name_Z(level.name), missions);
    }
    SaveContents_G contents;
    contents.names = bytes;
    return contents;
}

void SaveContents_G::WriteNames(ProgressStream_G& out) {
    const std::span<LevelData_G* const> levels = ScriptMgr().GetLevels();
    u16 nbLevels = u16(levels.size());
    out.Fields(nbLevels);
    for (const LevelData_G* level : levels)
        WriteLevel(out, Name_Z(level->LevelName), level->Advancement.GetMissions(), &MissionDef_G::Id);
}

MissionDef_G* SaveContents_G::TakeMission(const LevelAdvancement_G& level, const MissionId_G& id, LevelBits_G& taken,
                                          MissionDef_G& again) {
    const std::span<MissionDef_G* const> missions = level.GetMissions();
    MissionDef_G* found = nullptr;
    for (s32 i = 0; i < std::ssize(missions); ++i) {
        if (missions[size_t(i)]->Id != id) continue;
        // From here on the id is known to the level, so the answer is no longer null. If the level
        // has two missions with this id, the first search takes one, the second takes the other
        // and a third gets `again`.
        found = &again;
        if (taken.Get(i)) continue;
        taken.Set(i);
        return missions[size_t(i)];
    }
    return found;
}

LevelData_G* SaveContents_G::FindLevel(const Name_Z& name) {
    const std::span<LevelData_G* const> levels = ScriptMgr().GetLevels();
    const auto found =
        std::ranges::find(levels, name, [](const LevelData_G* level) { return Name_Z(level->LevelName); });
    return found == levels.end() ? nullptr : *found;
}

s32 SaveContents_G::FindLevel(s32 savedNumber) const {
    s32 number = 0, found = -1;
    ForEach([](MISSION_TYPE, const MissionDef_G*) {},
            [&](const LevelData_G* level) {
                // The number also goes up for levels that this game doesn't have. Otherwise the
                // levels after a missing one would get the wrong number.
                if (number++ == savedNumber) found = ScriptMgr().GetLevelDataId(level);
            });
    return found;
}

std::span<const u8> SaveContents_G::GetRest() const {
    const s32 end = ForEach([](MISSION_TYPE, const MissionDef_G*) {}, [](const LevelData_G*) {});
    return names.subspan(size_t(end));
}

SaveMatch_G SaveContents_G::Match() const {
    if (names.empty()) return {.isOurs = true};

    struct Count {
        void Add(bool isKnown) { ++(isKnown ? shared : gone); }
        s32 shared = 0, gone = 0;
    } levels, all;
    ForEach([&](MISSION_TYPE, const MissionDef_G* mission) { all.Add(mission); },
            [&](const LevelData_G* level) {
                all.Add(level);
                if (!level || !level->MenuLevel) levels.Add(level); // the menu level doesn't count: every disc has one
            });

    s32 here = 0;
    // The 1 is for the level itself, because `all` counts levels and missions together.
    for (const LevelData_G* level : ScriptMgr().GetLevels()) here += 1 + s32(level->Advancement.GetMissions().size());
    // The smaller side decides, and the 1 takes off the menu level. With 10 levels in the save, 5
    // in this game and 3 shared, the limit is min(10, 4) = 4, and 2 * 3 = 6 is above it, so the
    // save is ours.
    const s32 fewestLevels = std::min(levels.shared + levels.gone, ScriptMgr().GetNbLevels() - 1);
    return {.isOurs = 2 * levels.shared > fewestLevels,
            .isCovered = all.gone == 0,
            .differences = all.gone + std::max(here - all.shared, 0)};
}
