/// Slow crawlers that stop when a player comes in, turn to him and snap.
#pragma once

#include "CreaturesGroupMove_G.h"
#include "SwarmGroupTriggerZone_G.h"

class SwarmClamsGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(SwarmClamsGroupTriggerZone_G, SwarmGroupTriggerZone_G);

protected:
    void InitialParameters() override {
        SwarmGroupTriggerZone_G::InitialParameters();
        StartEach(GetMembers(), [](CreaturesGroupMove_G& clam) { clam.BeginClams(); });
    }
};
