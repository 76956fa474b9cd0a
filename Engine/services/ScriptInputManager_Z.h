/// Input played from scripts. No script has any, so there is nothing to do.
#pragma once

#include "Memory_Z.h"

class ScriptInputManager_Z : public HeapObject_Z {
public:
    void Update(f32) {}
    s32 Minimize() { return 0; }
};
