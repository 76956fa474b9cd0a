/// The levels and missions of a save, in the save's own order. A save lists their names after the progress, so it can
/// still be read after a disc has got new levels or has changed their order. The first saves had no names. They are
/// read as if they had the levels of the first sample disc or, if that doesn't fit, those of this game.
#pragma once

#include "DVXGameMgr_G.h"
#include "LevelData_G.h"
#include "ProgressStream_G.h"
#include "ScriptManager_G.h"

class SaveContents_G {
public:
    /// The levels and missions of this game.
    SaveContents_G() = default;
    /// The levels and missions of a save. Its bytes must exist as long as this object.
    explicit SaveContents_G(std::span<const u8> save);
    static SaveContents_G OfFirstDisc();
    bool AreNamed() const { return !names.empty(); }

    /// Writes the names of this game's levels and missions.
    static void WriteNames(ProgressStream_G& out);
    SaveMatch_G Match() const;
    /// The bytes after the names.
    std::span<const u8> GetRest() const;
    /// The level that has this number in the save; -1 when this game doesn't have it.
    s32 FindLevel(s32 savedNumber) const;

    /// Calls `onMission` for each mission of a level and then `onLevel` for the level itself, level after level. They
    /// get null for a mission or level that this game doesn't have. Answers how many bytes the names take up in the
    /// save.
    template <class OnMission, class OnLevel>
    s32 ForEach(OnMission onMission, OnLevel onLevel) const;

private:
    static LevelData_G* FindLevel(const Name_Z& name);
    /// Finds the level's mission with this id; null when it has none. `taken` marks the missions that were found
    /// before: if a save lists a mission twice, the second search returns `again`, a dummy that isn't in any level.
    static MissionDef_G* TakeMission(const LevelAdvancement_G& level, const MissionId_G& id, LevelBits_G& taken,
                                     MissionDef_G& again);

    std::span<const u8> names; ///< empty for this game's levels
};

template <class OnMission, class OnLevel>
s32 SaveContents_G::ForEach(OnMission onMission, OnLevel onLevel) const {
    if (names.empty()) {
        for (LevelData_G* level : ScriptMgr().GetLevels()) {
            for (MissionDef_G* mission : level->Advancement.GetMissions()) onMission(mission->Id.type, mission);
            onLevel(level);
        }
        return 0;
    }
    MissionDef_G again{MissionId_G()};
    ProgressStream_G in(names, ProgressStream_G::Mode::Read);
    u16 levelsLeft = 0;
    for (in.Fields(levelsLeft); levelsLeft > 0 && !in.IsFailed(); --levelsLeft) {
        Name_Z name;
        u16 missionsLeft = 0;
        in.Fields(name, missionsLeft);
        LevelData_G* level = FindLevel(name);
        LevelBits_G taken;
        for (; missionsLeft > 0 && !in.IsFailed(); --missionsLeft) {
            u8 type = 0, index = 0;
            in.Fields(type, index);
            const MissionId_G id{MISSION_TYPE(type), index};
            onMission(id.type, level ? TakeMission(level->Advancement, id, taken, again) : nullptr);
        }
        onLevel(level);
    }
    return in.Offset();
}
