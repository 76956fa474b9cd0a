/// A place in which particles play on a player.
#pragma once

#include "VolumeAgent_Z.h"

class FXVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FXVolumeAgent_G, VolumeAgent_Z);

public:
    bool ConditionOK(const Agent_Z& player) const { return false; }
    Name_Z particle;
    // To build: the volume.
};
