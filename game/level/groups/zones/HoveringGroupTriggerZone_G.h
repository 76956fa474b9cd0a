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
    Duration wandering; ///< floats 1 and 2
    Duration perched;   ///< floats 3 and 4

protected:
    void InitialParameters() override;
};
