/// A group of flyers that wander in the zone's box and rest on the zone's child nodes. While the zone has a visitor,
/// they also buzz around the player.
#pragma once

#include "GroupTriggerZone_G.h"

class HoveringGroupTriggerZone_G : public GroupTriggerZone_G {
    AGENT_Z(HoveringGroupTriggerZone_G, GroupTriggerZone_G);

public:
    /// A number of seconds, and the most by which it varies.
    struct Duration {
        f32 usual = 0, spread = 0;
    };
    Duration wandering; ///< from floats 1 and 2 of the zone
    Duration perched;   ///< from floats 3 and 4 of the zone

protected:
    void InitialParameters() override;
};
