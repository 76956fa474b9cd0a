/// A mission that is won as soon as the hero enters its volume. The volume does this itself
/// (MissionVolumeAgent_G::PassCheckPoint), so this class has nothing to do. Scripts don't declare it, so the player
/// sees no name for it. With the line "ORIGINMISSION level mission" in the volume's text, the hero wins that mission
/// instead.
#pragma once

#include "MissionTemplate_G.h"

class Mission_Check : public MissionTemplate_G {
public:
    void SetUpMission(bool restart) override {}
};
