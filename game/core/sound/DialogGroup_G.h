/// Lines of which the hero says one now and then. They come in a shuffled order, and none twice before all have come.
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
    /// The one that GetTT answered last.
    s32 GetLastTT() const { return lastText; }

    /// It has spoken, and rests for its period.
    void RestartTimer() { Timer = Period; }
    void CountDown(f32 dt) {
        if (Timer > 0) Timer -= dt;
    }

    Name_Z Name;
    f32 Probability = 0;
    f32 Cooldown = 0;    ///< seconds after its line in which no group speaks
    f32 Delay = 0;       ///< seconds from the wish to the line; with 0 it never comes
    f32 Period = 0;      ///< seconds after its line in which this one doesn't
    f32 Timer = 0;       ///< what is left of that
    bool Urgent = false; ///< no other group takes its place while it waits

private:
    void RandomizeTT();

    DynArray_Z<s32> texts;
    s32 next = 0;
    s32 lastText = NoText;
};
