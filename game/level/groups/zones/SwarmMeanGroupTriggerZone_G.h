/// The dangerous swarm: it goes for a player, and flees from a light or a ridden ball. A son that is a
/// FleeCollisionVolumeAgent_G says how far; any other volume below it is a barrier to those that flee.
#pragma once

#include "FleeCollisionVolumeAgent_G.h"
#include "SwarmGroupTriggerZone_G.h"

class SwarmMeanGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(SwarmMeanGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    // Null when there is nothing to fear.
    /// What makes them flee.
    Agent_ZHdl GetDangerIn() const { return GetInside().FindDanger(); }
    /// What keeps them fleeing.
    Agent_ZHdl GetDangerFlee() const;

    const Box_Z& GetDangerBox() const { return dangerBox; }
    /// Whether that step leads into a barrier.
    bool IsBarred(const Vec3f& from, const Vec3f& to) const;

protected:
    void FormGroup() override;
    void InitialParameters() override;

private:
    Handle_Z<FleeCollisionVolumeAgent_G> dangerVolume;
    Box_Z dangerBox = {};
    DynArray_Z<Box_Z> barriers;
};
