/// A clock in a frame, as a part of another page. It blinks red in the last ten seconds of a countdown.
#pragma once

#include "InterfacePage.h"

class PageClock {
public:
    /// Adds the clock to the page as two items, with the ids `id` and `id` + 1.
    void AddTo(InterfacePage& page, s32 id, const HudPlace& place);
    void SetTime(InterfacePage& page, f32 seconds);
    void Show(InterfacePage& page, bool show) const;
    const char* GetText() const { return text; }

private:
    s32 frame = 0;
    String_Z<32> text;
    f32 previousTime = 0;
};
