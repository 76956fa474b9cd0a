/// Meant to play input that is recorded in scripts. No script contains any, so this class does nothing.
#pragma once

#include "Memory_Z.h"

class ScriptInputManager_Z : public HeapObject_Z {
public:
    void Update(f32) {}
    s32 Minimize() { return 0; }
};
