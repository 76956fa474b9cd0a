/// A group of lines, one of which the hero says now and then. They come in random order, and none is repeated before
/// all have been said.
#pragma once

#include "BaseObject_Z.h"
#include "DynArray_Z.h"

class DialogGroup_G : public BaseObject_Z {
public:
    static constexpr s32 NoText = -1;

    void Define(const Name_Z& name, f32 probability, f32 cooldown, bool urgent, f32 delay, f32 period);
    void AddTT(s32 text);
    /// The next text; NoText when it has none.
    s32 GetTT();
    /// The text that GetTT answered last.
    s32 GetLastTT() const { return lastText; }

    /// Called when the hero says a line: the group is then silent for its `Period`.
    void RestartTimer() { Timer = Period; }
    void CountDown(f32 dt) {
        if (Timer > 0) Timer -= dt;
    }

    Name_Z Name;
    f32 Probability = 0;
    f32 Cooldown = 0;    ///< seconds from the start of its line until any group may speak again
    f32 Delay = 0;       ///< seconds from WantGroupDialog until the hero speaks; must be above 0
    f32 Period = 0;      ///< seconds from the start of its line until this group may speak again
    f32 Timer = 0;       ///< what is left of `Period`
    bool Urgent = false; ///< no other group replaces it while it waits

private:
    void RandomizeTT();

    DynArray_Z<s32> texts;
    s32 next = 0;
    s32 lastText = NoText;
};
