/// Gives controllers to players and notices when one is gone.
#pragma once

#include "Manipulator_Z.h"

class PaddleChecker_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    void SetBasicInputs() {}
    // To build: the controllers.
};
