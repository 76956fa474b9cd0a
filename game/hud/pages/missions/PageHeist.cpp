#include "PageHeist.h"
#include "MissionManager_G.h"

bool PageHeist::NeedToBeDrawn() const { return Missions().IsMissionActive(MISSION_TYPE::HEIST); }
