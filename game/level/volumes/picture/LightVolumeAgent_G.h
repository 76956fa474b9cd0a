/// Gives the light of its node to the creatures in it. Where several volumes overlap, the smallest counts. A creature
/// that leaves the last one keeps its light, so a level with light volumes needs one around everything.
#pragma once

#include "Flags_G.h"
#include "ZoneVolume_G.h"

class SeadZone_Z;

class LightVolumeAgent_G : public ZoneVolume_G {
    AGENT_Z(LightVolumeAgent_G, VolumeAgent_Z);

public:
    /// The smallest light volume that the sphere touches; null when there is none.
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, SeadZone_Z& zone, const Sphere_Z& sphere);
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, const Sphere_Z& sphere);

    LightVolumeAgent_G() { EnableKind(AgentKind::LightVolume); }
    /// The size by which volumes are compared: the product of the half extents of the last box.
    f32 GetCapacity() const;

private:
    /// If the agent is a creature, makes it choose its light volume again.
    void Mark(const Agent_ZHdl& agent, bool isInside) override;
};
