/// The bonuses of a raft in a race.
#pragma once

#include "InterfacePage.h"

class PageMultiRaft : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
