/// The hero's health: up to eight segments around his portrait, anticlockwise from the top. The page slides in when his
/// health changes or the player asks for it, and stays while he has only one point left.
#pragma once

#include "InterfacePage.h"

class PageLife : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    /// The item that shows a point of health, from 1 to 8.
    InterfaceItem* GetSegment(s32 point);

private:
    enum class Effect : u8 { None, Change, Warning };

    void Notice(s32 health);
    void Show();
    void PaintSegments(s32 health, s32 most);
    void StartEffect(Effect kind);
    void PlayEffect(s32 health, f32 dt);

    s32 shownHealth = -1; ///< -1: none yet
    s32 previousHealth = 0;
    Effect effect = Effect::None;
    f32 effectTime = 0; ///< seconds for which the segments still blink after a change
};
