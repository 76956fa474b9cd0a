/// The sight and the targets of the gallery, and its keeper's mood.
#pragma once

#include "InterfacePage.h"

class PageShootTarget : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};

class PageJaugeDraveck : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
