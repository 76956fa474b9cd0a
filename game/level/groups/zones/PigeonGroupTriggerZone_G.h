/// Birds that fly off while a player is inside. Each of the zone's sons that has a son is one bird's perch. That inner
/// son is the bird's refuge.
#pragma once

#include "SwarmGroupTriggerZone_G.h"

class PigeonGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(PigeonGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    // By a member's index. If the node is gone, these answer the zone's own place.
    Vec3f GetPerch(s32 index) const { return PlaceOf(roosts[index].perch); }
    Vec3f GetRefuge(s32 index) const { return PlaceOf(roosts[index].refuge); }

protected:
    void FormGroup() override;
    void InitialParameters() override;

private:
    bool MembersBite() const override { return false; }

    struct Roost {
        Node_ZHdl perch, refuge;
    };
    Vec3f PlaceOf(const Node_ZHdl& spot) const;

    DynArray_Z<Roost> roosts;
};
