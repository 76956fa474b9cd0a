/// The time and the hero's speed in a run against the clock (Mission_TimeCount), in the upper right corner.
#pragma once

#include "InterfacePage.h"

class PageTimeCount : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void ResetPage() override;
    bool NeedToBeDrawn() const override;

    /// `time` is in seconds, and `speed` in kilometres an hour.
    void SetTimeCount(f32 time, f32 speed);
    const char* GetTimeText() const { return timeText; }
    const char* GetSpeedText() const { return speedText; }

private:
    String_Z<32> timeText, speedText;
};
