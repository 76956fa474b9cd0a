/// What a heist says about its time. It has no items: the player reads the time from PageMGJauge.
#pragma once

#include "InterfacePage.h"

class PageHeist : public InterfacePage {
public:
    void ResetPage() override {}
    bool NeedToBeDrawn() const override;

    struct TimeLeft {
        f32 seconds = 0;
        f32 factor = 1.2f; ///< of its size
        Color color = {1, 0, 0, 1};
    } Shown;
};
