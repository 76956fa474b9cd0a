/// Flyers that wander in its box, buzz around who comes in and rest on its sons.
#pragma once

#include "GroupTriggerZone_G.h"

class HoveringGroupTriggerZone_G : public GroupTriggerZone_G {
    AGENT_Z(HoveringGroupTriggerZone_G, GroupTriggerZone_G);

public:
    /// Seconds, give or take the spread.
    struct Duration {
        f32 usual = 0, spread = 0;
    };
    Duration wandering; ///< floats 1 and 2
    Duration perched;   ///< floats 3 and 4

protected:
    void InitialParameters() override;
};
