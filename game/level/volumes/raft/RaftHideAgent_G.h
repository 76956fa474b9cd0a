/// Brings a raft that was put away back into the play. It hides none: discs hold its name, so that stays.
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
