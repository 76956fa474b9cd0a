/// An animated figure that pushes a player aside.
#pragma once

#include "AnimatedAgent_Z.h"
#include "InstanceList.h"

class RepulseAnimatedAgent_G : public AnimatedAgent_Z {
    AGENT_Z(RepulseAnimatedAgent_G, AnimatedAgent_Z);

public:
    static inline constinit InstanceList<RepulseAnimatedAgent_G> instances;
    // To build: the figure.
};
