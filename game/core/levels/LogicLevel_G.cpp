#include "LogicLevel_G.h"
#include "MissionDef_G.h"
#include "MissionManager_G.h"

bool LogicLevel_G::IsOpened() const {
    return !OpeningMission || Missions().IsMissionActive(*OpeningMission) || OpeningMission->Story.Won;
}
