/// A pie that fills as a mission's time runs, in the lower right corner. In the last twelfth it throbs.
#pragma once

#include "InterfacePage.h"

class PageMGJauge : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    f32 Value = 0; ///< the share of the time that has run
};
