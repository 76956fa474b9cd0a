/// Updates effects that belong to no game. There are none yet.
#pragma once

#include "Memory_Z.h"

class EffectManager_Z : public HeapObject_Z {
public:
    void Update(f32 dt) {}
};
