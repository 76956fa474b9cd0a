/// The signal that is asked for: a button, between the two arms as the sticks would have to hold them; and the time.
#pragma once

#include "PageClock.h"

class PageSemaphore : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    Handle_Z<Material_Z> leftArm, rightArm;
    String_Z<32> caption;
    f32 timeLeft = 0; ///< seconds

private:
    PageClock clock;
};
