/// The lights of the control panel, in pairs along the top. They show the position that each switch must have.
#pragma once

#include "InterfacePage.h"

class PageControlPanel : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;
};
