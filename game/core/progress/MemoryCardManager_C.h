/// The four saves on the memory card.
#pragma once

#include "Manipulator_Z.h"

class MemoryCardManager_C : public Manipulator_Z {
public:
    void Update(f32 dt) override {}
    // To build: the saves.
};
