#include "PageHeist.h"
#include "MissionManager_G.h"
#include "ScriptManager_G.h"

bool PageHeist::NeedToBeDrawn() const { return ScriptMgr().GetMissionManager().IsMissionActive(MISSION_TYPE::HEIST); }
