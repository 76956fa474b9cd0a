#include "LogicLevel_G.h"
#include "MissionDef_G.h"
#include "MissionManager_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

bool LogicLevel_G::IsOpened() const {
    return !OpeningMission || ScriptMgr().GetMissionManager().IsMissionActive(*OpeningMission) ||
           OpeningMission->Story.Won;
}

s32 LogicLevel_G::GetNbMissions() const { return s32(std::ranges::count_if(LogicMissions, &LogicMission::Counts)); }

void LogicLevel_G::GetLogicMissions(LOGICMISSIONTYPE type, DynArray_Z<const LogicMission*>& out) const {
    for (const LogicMission& mission : LogicMissions)
        if (mission.Type == type) out.Add(&mission);
}
