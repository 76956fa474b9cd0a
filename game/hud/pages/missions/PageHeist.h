/// The last seconds of a heist, as a number above the pie of PageMGJauge.
#pragma once

#include "InterfacePage.h"

class PageHeist : public InterfacePage {
public:
    static constexpr f32 ShownSeconds = 15;

    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override {}
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override;

    /// What the page shows; written by the mission.
    struct TimeLeft {
        f32 seconds = 0;
        f32 factor = 1.2f; ///< multiplies the size of the number
        Color color = {1, 0, 0, 1};
    } Shown;

private:
    String_Z<8> text;
};
