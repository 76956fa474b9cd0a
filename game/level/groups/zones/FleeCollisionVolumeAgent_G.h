/// The area in which a dangerous swarm (SwarmMeanGroupTriggerZone_G) flees. While the swarm's members flee, they stay
/// in this area. They calm down when nothing there frightens them any more. The volume is a child of the swarm's zone.
#pragma once

#include "Flags_G.h"
#include "InsideList_G.h"
#include "VolumeAgent_Z.h"

class FleeCollisionVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(FleeCollisionVolumeAgent_G, VolumeAgent_Z);

public:
    FleeCollisionVolumeAgent_G() { EnableKind(AgentKind::FleeVolume); }
    void Reset() override {
        VolumeAgent_Z::Reset();
        inside.KeepVisitorsOf(GetNode());
    }

    void Entering(const Agent_ZHdl& agent) override {
        VolumeAgent_Z::Entering(agent);
        Inside(agent);
    }
    void Inside(const Agent_ZHdl& agent) override { inside.Add(agent); }
    void Exiting(const Agent_ZHdl& agent) override { inside.Remove(agent); }
    const InsideList_G& GetInside() const { return inside; }

private:
    InsideList_G inside;
};
