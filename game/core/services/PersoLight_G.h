/// Lights that make the figures stand out.
#pragma once

#include "Manipulator_Z.h"

class Game_Z;

class PersoLight_G : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    void GameActivated(const Handle_Z<Game_Z>& game) {}
    void GameRemoved() {}
    // To build: the lights.
};
