/// Lends the light of its node to who is in it. Of several, the smallest counts. Who leaves the last one keeps
/// its light, so a level that has any has one around everything.
#pragma once

#include "Flags_G.h"
#include "ZoneVolume_G.h"

class SeadZone_Z;

class LightVolumeAgent_G : public ZoneVolume_G {
    AGENT_Z(LightVolumeAgent_G, VolumeAgent_Z);

public:
    /// Null when the sphere touches none.
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, SeadZone_Z& zone, const Sphere_Z& sphere);
    static Agent_ZHdl GetSmallestLightVolume(const World_Z& world, const Sphere_Z& sphere);

    LightVolumeAgent_G() { EnableKind(AgentKind::LightVolume); }
    /// The product of the half extents of its last box.
    f32 GetCapacity() const;

private:
    /// A creature that crosses its border looks for its light anew.
    void Mark(const Agent_ZHdl& agent, bool isInside) override;
};
