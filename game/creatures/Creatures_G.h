/// Every living thing in a level.
#pragma once

#include "BaseAgent_G.h"
#include "InstanceList.h"
#include "States_G.h"

class Creatures_G : public BaseAgent_G {
    AGENT_Z(Creatures_G, BaseAgent_G);

public:
    static inline constinit InstanceList<Creatures_G> instances;
    /// Whether its state has one of these properties.
    bool IsInState(u32 properties) const { return false; }
    // To build: the creature.
};
