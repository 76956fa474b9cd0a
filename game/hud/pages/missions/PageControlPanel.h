/// The lights of the control panel.
#pragma once

#include "InterfacePage.h"

class PageControlPanel : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
