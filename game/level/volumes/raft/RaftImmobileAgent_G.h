/// A mooring: holds a raft in place while nobody steers it.
#pragma once

#include "V_RaftMove.h"
#include "ZoneVolume_G.h"

class RaftImmobileAgent_G : public ZoneVolume_G {
    AGENT_Z(RaftImmobileAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        V_RaftMove* raft = V_RaftMove::Of(agent.Get());
        if (!raft || !GetNode().IsValid()) return;
        raft->Immobile = isInside;
        raft->ImmobilePoint = GetNode().Get()->GetWorldTranslation();
    }
};
