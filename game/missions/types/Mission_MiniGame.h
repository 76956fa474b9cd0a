/// A mission without a rule of its own: only the command WinCurrentMission wins it.
#pragma once

#include "MissionTemplate_G.h"

class Mission_MiniGame : public MissionTemplate_G {};
