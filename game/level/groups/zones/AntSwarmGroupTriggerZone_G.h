/// Ants. Its members carry food; float 1 adds so many quick ones without a load, which keep no distance from anybody.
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
