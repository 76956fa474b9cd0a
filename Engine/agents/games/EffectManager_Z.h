/// The place in the frame for effects that belong to no game. There are none.
#pragma once

#include "Memory_Z.h"

class EffectManager_Z : public HeapObject_Z {
public:
    void Update(f32 dt) {}
};
