/// A place that counts as won once the hero has been there. Its volume sees to that, and starts no mission.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Check : public MissionTemplate_G {
public:
    void SetUpMission(bool restart) override {}
};
