/// Birds that fly off while a player is inside. A child node of the zone is a bird's perch if it has a child of its
/// own: the bird's refuge.
#pragma once

#include "SwarmGroupTriggerZone_G.h"

class PigeonGroupTriggerZone_G : public SwarmGroupTriggerZone_G {
    AGENT_Z(PigeonGroupTriggerZone_G, SwarmGroupTriggerZone_G);

public:
    // Where the member with that index eats, and where it flees to. If the node is gone, these answer the zone's own
    // position.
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
