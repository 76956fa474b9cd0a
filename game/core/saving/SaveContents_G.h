/// The levels and missions of a save, in the order of its bytes. Their names follow the progress, so that a disc that
/// has grown, or defines them in another order, finds what it knows. The first saves had no names: they hold what the
/// sample disc had then, or else are taken to be laid out as this game is.
#pragma once

#include "DVXGameMgr_G.h"
#include "LevelData_G.h"
#include "ProgressStream_G.h"
#include "ScriptManager_G.h"

class SaveContents_G {
public:
    /// Those of this game.
    SaveContents_G() = default;
    /// Those of a save; its bytes must stay.
    explicit SaveContents_G(std::span<const u8> save);
    static SaveContents_G OfFirstDisc();
    bool AreNamed() const { return !names.empty(); }

    /// Writes the names of this game.
    static void WriteNames(ProgressStream_G& out);
    SaveMatch_G Match() const;
    /// The bytes behind the names.
    std::span<const u8> GetRest() const;
    /// The level that has this number in the save; -1 when it is gone.
    s32 FindLevel(s32 savedNumber) const;

    /// First a level's missions, then the level. Null for what this game doesn't have. Answers where the names end.
    template <class OnMission, class OnLevel>
    s32 ForEach(OnMission onMission, OnLevel onLevel) const;

private:
    static LevelData_G* FindLevel(const Name_Z& name);
    /// Saves of old have some missions twice. Each is taken once; any more are `again`.
    static MissionDef_G* TakeMission(const LevelAdvancement_G& level, const MissionId_G& id, LevelBits_G& taken,
                                     MissionDef_G& again);

    std::span<const u8> names; ///< empty: this game's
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
