/// A pie that fills as a mission's time runs.
#pragma once

#include "InterfacePage.h"

class PageMGJauge : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
