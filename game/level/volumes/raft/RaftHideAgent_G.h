/// Hides a raft that comes in, and lets it sleep until a reset.
#pragma once

#include "V_RaftMove.h"
#include "ZoneVolume_G.h"

class RaftHideAgent_G : public ZoneVolume_G {
    AGENT_Z(RaftHideAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        V_RaftMove* raft = V_RaftMove::Of(agent.Get());
        if (raft && isInside) raft->ExitSleepItem();
    }
};
