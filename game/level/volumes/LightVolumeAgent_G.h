/// Lends the light of its node to who is in it. Of several, the smallest counts.
#pragma once

#include "Flags_G.h"
#include "VolumeAgent_Z.h"

class SeadZone_Z;

class LightVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(LightVolumeAgent_G, VolumeAgent_Z);

public:
    /// Null when the sphere touches none.
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, SeadZone_Z& zone, const Sphere_Z& sphere);
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, const Sphere_Z& sphere);

    LightVolumeAgent_G() { EnableKind(AgentKind::LightVolume); }
    // A creature that crosses its border looks for its light anew.
    void Entering(const Agent_ZHdl& agent) override;
    void Inside(const Agent_ZHdl& agent) override { Entering(agent); }
    void Exiting(const Agent_ZHdl& agent) override { Entering(agent); }
    /// The product of the half extents of its last box.
    f32 GetCapacity() const;
};
