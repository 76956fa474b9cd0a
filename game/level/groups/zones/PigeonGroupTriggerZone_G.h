/// Birds that fly off while a player is inside. Each son that has a son is one bird's perch, and that son its refuge.
#pragma once

#include "SwarmGroupTriggerZone_G.h"

class PigeonGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(PigeonGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    // By a member's index. The zone's own place stands in for a node that is gone.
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
