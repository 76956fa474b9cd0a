/// The rigid bodies of a level.
#pragma once

#include "ObjectGame_Z.h"

class PhysicWorld_G : public ObjectGame_Z {
public:
    void Update(f32 dt) override {}
    // To build: bodies and forces.
};
