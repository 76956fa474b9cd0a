/// The signal that is asked for.
#pragma once

#include "InterfacePage.h"

class PageSemaphore : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
