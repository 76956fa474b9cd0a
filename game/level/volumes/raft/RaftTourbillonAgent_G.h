/// A whirlpool for rafts, with its node as the centre.
#pragma once

#include "V_RaftMove.h"
#include "ZoneVolume_G.h"

class RaftTourbillonAgent_G : public ZoneVolume_G {
    AGENT_Z(RaftTourbillonAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        V_RaftMove* raft = V_RaftMove::Of(agent.Get());
        if (!raft || !GetNode().IsValid()) return;
        raft->Whirlpool = isInside;
        raft->WhirlCentre = GetNode().Get()->GetWorldTranslation();
    }
};
