/// A place that counts as won when the hero has been there. Its volume does all of this, so no mission starts.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Check : public MissionTemplate_G {
public:
    void SetUpMission(bool restart) override {}
};
