/// The animations of each class, and the names that animations and skeletons share.
#pragma once

#include "Memory_Z.h"

class AnimationManager_Z : public HeapObject_Z {
public:
    void MarkHandles() {}
    void Minimize() {}
    // To build: animation names and tables.
};
