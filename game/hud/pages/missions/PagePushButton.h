/// The meter of the push-button mission, and its progress.
#pragma once

#include "InterfacePage.h"

class PagePushButton : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};

class PagePushButtonJauge : public InterfacePage {
public:
    bool NeedToBeDrawn() const override { return false; }
    // To build: the page.
};
