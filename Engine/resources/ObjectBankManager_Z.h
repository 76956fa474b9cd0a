/// Objects kept in store, to be put into a world when needed.
#pragma once

#include "Memory_Z.h"

class ObjectBankManager_Z : public HeapObject_Z {
public:
    void MarkHandles() {}
    void Minimize() {}
    // To build: object banks.
};
