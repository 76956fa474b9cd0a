/// In this volume, the player can steer the hero's jump off a raft.
#pragma once

#include "Visitors_G.h"
#include "ZoneVolume_G.h"

class RaftMoveJumpAgent_G : public ZoneVolume_G {
    AGENT_Z(RaftMoveJumpAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        if (PlayerMove_G* player = PlayerMoveOf(agent)) player->InRaftJumpZone = isInside;
    }
};
