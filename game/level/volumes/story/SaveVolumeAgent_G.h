/// Asks the player who walks in whether he wants to save.
#pragma once

#include "VolumeDelayedStart_G.h"

class SaveVolumeAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(SaveVolumeAgent_G, VolumeDelayedStart_G);

public:
    void DelayedEntering(const Agent_ZHdl& agent) override;

private:
    bool Ask(Player_G& player) override;
};
