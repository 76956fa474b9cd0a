/*
 * Derives whether a chapter is open from its opening mission, without a flag of its own.
 */
#include "LogicLevel_G.h"
#include "ActiveMissions_G.h"
#include "MissionDef_G.h"

bool LogicLevel_G::IsOpened() const {
    return !OpeningMission || IsMissionActive(*OpeningMission) || OpeningMission->Story.Won;
}
