/// A creature that follows the orders of its text.
#pragma once

#include "Creatures_G.h"

class Friends_G : public Creatures_G {
    AGENT_Z(Friends_G, Creatures_G);

public:
    static inline constinit InstanceList<Friends_G> instances;
    // To build: its orders.
};
