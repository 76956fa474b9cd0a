/// The resources that every level uses: fonts, materials, default objects.
#pragma once

#include "Memory_Z.h"

class SystemDatas_Z : public HeapObject_Z {
public:
    void MarkHandles() {}
    void Minimize() {}
    // To build: the registry and its commands.
};
