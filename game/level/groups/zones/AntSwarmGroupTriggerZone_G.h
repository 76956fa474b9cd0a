/// A group of ants that carry food. Float 1 of the volume is the number of additional ants, which carry nothing, are
/// quick and don't keep away from neighbours.
#pragma once

#include "SwarmGroupTriggerZone_G.h"

class AntSwarmGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(AntSwarmGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    const Members& GetFreeAnts() const { return freeAnts; }

protected:
    void ForEachMember(MemberAction act) const override;
    void FormGroup() override;
    void InitialParameters() override;

private:
    Members freeAnts;
};
