/// Does nothing. The program calls its functions nevertheless.
#pragma once

#include "Memory_Z.h"

class ScriptInputManager_Z : public HeapObject_Z {
public:
    void Update(f32) {}
    s32 Minimize() { return 0; }
};
