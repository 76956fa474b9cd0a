#include "MissionInfo_G.h"
#include <array>

namespace {

constexpr MissionInfo_G Describe(MISSION_TYPE type) {
    using enum MISSION_TYPE;
    switch (type) {
    case GLOBAL: return {.Priority = 0, .GlobalStart = true};
    case TUTORIAL:
    case SWITCH: return {.KeepsHighScores = false};
    case CHECK:
        return {.Priority = 0,
                .KeepOpenedOnReset = true,
                .AutoPlay = false,
                .CountsForAllMissions = false,
                .KeepsHighScores = false};
    case COLONY:
    case COLLECT: return {.Priority = 0, .HideSonsAtInit = false, .StartableIfWon = true};
    case GOTO:
    case RAFT:
    case DREAM:
    case WII_FISH:
    case WII_WASH:
    case WII_CREPE:
    case COOKINGFENNIMAR:
    case FENNIMARMAKING:
    case PREFENNIMARMAKING: return {.HideSonsAtInit = false};
    case TIMECOUNT: return {.KeepOpenedOnReset = true, .SuccessMenu = false, .RestartOnReenter = true};
    case GLISSADE: return {.HideSonsAtInit = false, .SuccessMenu = false};
    case MULTI_RACE:
    case MULTI_COLLECT:
    case MULTI_BALL:
    case MULTI_ROPE: return {.AutoStart = true, .HideSonsAtInit = false, .StartableIfWon = true, .AutoPlay = false};
    case COOKINGCAKE:
    case COOKINGSOUP:
    case COOKINGSOUPYESNO:
    case PUSHBUTTON:
    case SHOOTTARGET:
    case CUTTINGPOTATOES: return {.Priority = 2};
    case CONTROLPANEL:
    case WIRECONNECT:
    case COOKINGPLATE: return {.Priority = 2, .HideSonsAtInit = false};
    default: return {};
    }
}

constexpr auto Infos = [] {
    std::array<MissionInfo_G, size_t(MISSION_TYPE::NONE) + 1> table;
    for (size_t type = 0; type < table.size(); ++type) table[type] = Describe(MISSION_TYPE(type));
    return table;
}();

} // namespace

const MissionInfo_G& MissionInfo_G::Of(MISSION_TYPE type) { return Infos[size_t(type)]; }
