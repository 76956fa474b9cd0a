/// A mission without a rule of its own: a script says when it is won.
#pragma once

#include "MissionTemplate_G.h"

class Mission_MiniGame : public MissionTemplate_G {};
