/// The signal that the player must give, as a button and as two arms in the positions of the sticks. Also shows the
/// time that is left.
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
