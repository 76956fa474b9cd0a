/// Small pages of a player's HUD: his place in a race, a clock, a radar and a warning.
#pragma once

#include "PageClock.h"

/// A short text in the upper right corner: the player's place in a race. Drawing it clears needToBeDrawn, which must be
/// set again for each frame.
class PageContext : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override { return needToBeDrawn; }

    String_Z<64> text;
};

/// A clock that a mission can show by writing the fields. At present, none does.
class PageDrawTimer : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override { return shown; }
    const char* GetText() const { return clock.GetText(); }

    f32 time = 0; ///< seconds
    bool shown = false;

private:
    PageClock clock;
};

/// An empty page for a radar, which the game doesn't have.
class PageDrawRadar : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    bool NeedToBeDrawn() const override { return false; }
};

/// A warning that throbs for as long as a mission keeps needToBeDrawn set.
class PageWrongWay : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override {}
    void UpdatePage(f32 dt) override;
    bool NeedToBeDrawn() const override { return false; }
};
