/// What a heist says about its time.
#pragma once

#include "InterfacePage.h"

class PageHeist : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
