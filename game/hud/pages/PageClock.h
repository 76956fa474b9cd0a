/// A clock in a frame, on a page of its owner. It blinks red in the last ten seconds of a time that runs out.
#pragma once

#include "InterfacePage.h"

class PageClock {
public:
    /// Adds two items, with that id and the next.
    void AddTo(InterfacePage& page, s32 id, const HudPlace& place);
    void SetTime(InterfacePage& page, f32 seconds);
    void Show(InterfacePage& page, bool show) const;
    const char* GetText() const { return text; }

private:
    s32 frame = 0;
    String_Z<32> text;
    f32 previousTime = 0;
};
