/// One of a crowd; it pushes a player aside.
#pragma once

#include "AnimatedAgent_Z.h"
#include "InstanceList.h"

class GangAgent_G : public AnimatedAgent_Z {
    AGENT_Z(GangAgent_G, AnimatedAgent_Z);

public:
    static inline constinit InstanceList<GangAgent_G> instances;
    // To build: the crowd.
};
