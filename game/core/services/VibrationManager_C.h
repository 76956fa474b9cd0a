/// Makes the controllers rumble in patterns.
#pragma once

#include "Manipulator_Z.h"

class VibrationManager_C : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    void StopAllVibrations() {}
    // To build: the patterns.
};
