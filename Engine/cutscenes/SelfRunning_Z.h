/// The clock of a recorded demonstration, in which a game plays itself until somebody presses a button. It records the
/// time of each frame, and then steps through these frames again and again. This game has no such demonstration.
#pragma once

#include "Manipulator_Z.h"

class SelfRunning_Z : public Manipulator_Z {
public:
    enum class Mode { Idle, Play, Record };

    void SetMode(Mode newMode) { mode = newMode; }
    void Reset() override { mode = Mode::Idle; }
    void Update(f32) override {
        if (mode == Mode::Record) times.Add(localTime);
        if (mode == Mode::Play && ++frame >= times.GetSize()) frame = 0, localTime = 0;
    }

private:
    Mode mode = Mode::Idle;
    DynArray_Z<f32, 16> times;
    s32 frame = 0;
};
