/// A pie in the lower right corner that fills as the time of a heist runs out. In the last twelfth of the time, it
/// throbs.
#pragma once

#include "InterfacePage.h"

class PageMGJauge : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    f32 Value = 0; ///< the fraction of the time that has passed
};
