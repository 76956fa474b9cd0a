/// The dangerous swarm: it attacks a player, and flees from a light or from a ball that he rides. It flees no farther
/// than the FleeCollisionVolumeAgent_G among its child nodes. The other child nodes with a volume are barriers for
/// members that flee.
#pragma once

#include "FleeCollisionVolumeAgent_G.h"
#include "SwarmGroupTriggerZone_G.h"

class SwarmMeanGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(SwarmMeanGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    /// What makes the members flee; null when there is nothing to fear.
    Agent_ZHdl GetDangerIn() const { return GetInside().FindDanger(); }
    /// What keeps them fleeing; null when there is nothing left to fear.
    Agent_ZHdl GetDangerFlee() const;

    const Box_Z& GetDangerBox() const { return dangerBox; }
    /// Whether a step between these points leads into a barrier.
    bool IsBarred(const Vec3f& from, const Vec3f& to) const;

protected:
    void FormGroup() override;
    void InitialParameters() override;

private:
    Handle_Z<FleeCollisionVolumeAgent_G> dangerVolume;
    Box_Z dangerBox = {};
    DynArray_Z<Box_Z> barriers;
};
