/// The page of the shooting gallery: the sight, what must be hit and how often, the time, and a bar with the waves.
#pragma once

#include "PageClock.h"

class PageShootTarget : public InterfacePage {
public:
    void InitPage(BaseInGameDatas_G& hud) override;
    void UpdatePage(f32 dt) override;
    void DrawInterfacePage(const Viewport_Z* viewport) override;
    bool NeedToBeDrawn() const override;

    /// Ids of the items of the first wave; the others follow.
    enum : s32 { HighlightItem = 18, IconItem = 23, DoneItem = 28 };
    const char* GetCount() const { return count; }

    Handle_Z<Material_Z> sight;
    HudRect sightRect = {0.1f, 0.1f, 0.2f, 0.2f}; ///< in fractions of the viewport's size

    /// The mission keeps these up to date.
    struct Wanted {
        static constexpr u8 NoCount = 255;
        Handle_Z<Material_Z> icon{};
        u8 count = NoCount;
    } wanted;
    f32 timeLeft = 0, waveTimeLeft = 0; ///< seconds
    s32 wavesDone = 0, wavesNeeded = 0;

private:
    void UpdateWanted();

    String_Z<8> count, waves;
    PageClock clock;
};
