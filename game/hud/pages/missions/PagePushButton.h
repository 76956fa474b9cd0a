/// The dial of the push-button mission, and the gauge of its progress.
#pragma once

#include "InterfacePage.h"

class PagePushButton : public InterfacePage {
public:
    static constexpr s32 FirstVerdict = 170; ///< the first of five texts, which go from the best to the worst

    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    void SetColorZoneValid(const Color& color);
    /// Makes the dial flash in that colour.
    void SetColorjauge(const Color& color);
    /// Shows that text for a moment.
    void SetTextState(s32 text);

    // From 0 to 1; the mission writes them.
    f32 Progress = 0, Cursor = 0;
    f32 PowerMark = -1; ///< the place of a second, pale needle, from 0 to 1; 0 or less: none

private:
    void DrawNeedle(f32 position, f32 opacity);

    f32 textTime = -1; ///< seconds left
};

class PagePushButtonJauge : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override {}
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    /// The value that the gauge shows. In each frame that is drawn, it moves a little towards the progress.
    f32 GetShownValue() const { return shownValue; }

private:
    f32 shownValue = 0;
};
