/// One bone of a skeleton.
#pragma once

#include "Memory_Z.h"

class BoneNode_Z : public HeapObject_Z {
public:
    BoneNode_Z* GetRoot() { return parent ? parent->GetRoot() : this; }
    /// Marks what this bone and those below it refer to.
    void MarkHandles() {}
    // To build: bones.

private:
    BoneNode_Z* parent = nullptr;
};
