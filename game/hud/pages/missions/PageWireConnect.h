/// The buttons of a path of wires.
#pragma once

#include "InterfacePage.h"

class PageWireConnect : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
