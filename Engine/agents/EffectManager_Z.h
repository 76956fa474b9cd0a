/// Effects that outlive whoever started them.
#pragma once

#include "Memory_Z.h"

class EffectManager_Z : public HeapObject_Z {
public:
    void Update(f32 dt) {}
    // To build: effects.
};
