#include "SaveContents_G.h"
#include <algorithm>

SaveContents_G::SaveContents_G(std::span<const u8> save) {
    s32 length = 0;
    ProgressStream_G(save, ProgressStream_G::Mode::Read).Fields(length);
    if (length <= 0 || size_t(length) >= save.size()) return;
    const std::span<const u8> rest = save.subspan(size_t(length));
    u16 levels = 0;
    ProgressStream_G(rest, ProgressStream_G::Mode::Read).Fields(levels);
    if (levels > 0) names = rest;
}

void SaveContents_G::WriteNames(ProgressStream_G& out) {
    const std::span<LevelData_G* const> levels = ScriptMgr().GetLevels();
    u16 nbLevels = u16(levels.size());
    out.Fields(nbLevels);
    for (const LevelData_G* level : levels) {
        Name_Z name(level->LevelName);
        u16 nbMissions = u16(level->Advancement.GetMissions().size());
        out.Fields(name, nbMissions);
        for (const MissionDef_G* mission : level->Advancement.GetMissions()) {
            u8 type = u8(mission->Id.type), index = u8(mission->Id.index);
            out.Fields(type, index);
        }
    }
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
                if (number++ == savedNumber) found = ScriptMgr().GetLevelDataId(level);
            });
    return found;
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
                if (!level || !level->MenuLevel) levels.Add(level); // every disc has that one
            });

    s32 here = 0;
    for (const LevelData_G* level : ScriptMgr().GetLevels()) here += 1 + s32(level->Advancement.GetMissions().size());
    const s32 fewestLevels = std::min(levels.shared + levels.gone, ScriptMgr().GetNbLevels() - 1);
    return {.isOurs = 2 * levels.shared > fewestLevels,
            .isCovered = all.gone == 0,
            .differences = all.gone + std::max(here - all.shared, 0)};
}
