/// Prints the names of the controller's buttons on the buttons of a board of wires, and shows the time.
#pragma once

#include "PageClock.h"

class PageWireConnect : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    /// Tells the page where one of the board's buttons is in the world.
    void SetKey3DMousePos(s32 button, const Vec3f& position) { buttons[button] = position; }

    bool Enabled = false;
    f32 TimeLeft = 0; ///< seconds

private:
    static constexpr s32 NbButtons = 6;
    Vec3f buttons[NbButtons] = {};
    PageClock clock;
};
