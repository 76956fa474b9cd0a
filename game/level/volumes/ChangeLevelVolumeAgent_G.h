/// A door to another level.
#pragma once

#include "InstanceList.h"
#include "Numbered_G.h"
#include "VolumeAgent_Z.h"

class ChangeLevelVolumeAgent_G : public VolumeAgent_Z, public Numbered_G<ChangeLevelVolumeAgent_G> {
    AGENT_Z(ChangeLevelVolumeAgent_G, VolumeAgent_Z);

public:
    static inline constinit InstanceList<ChangeLevelVolumeAgent_G> instances;
    /// Says who arrives over there, and where.
    void PrepareForNextLevel() {}

    s32 TargetLevel = -1;
    // To build: the door.
};
