/// A place that hurts a player who is in it.
#pragma once

#include "VolumeAgent_Z.h"
#include "InstanceList.h"

class ImpactVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(ImpactVolumeAgent_G, VolumeAgent_Z);

public:
    static inline constinit InstanceList<ImpactVolumeAgent_G> instances;
    bool Contains(const Vec3f& point) const { return false; }
    s32 damage = 1;
    bool burns = false;
    // To build: the volume.
};
