/// The bonuses that a player's raft has in a race. Their icons follow the raft on the screen.
#pragma once

#include "InterfacePage.h"

class Player_G;

class PageMultiRaft : public InterfacePage {
public:
    /// The ids of the page's items are the values of PowerUp.
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override {}
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

private:
    const Player_G* GetPlayer() const;
};
