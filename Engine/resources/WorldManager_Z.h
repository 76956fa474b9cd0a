/// The loaded worlds.
#pragma once

#include "Memory_Z.h"

class WorldManager_Z : public HeapObject_Z {
public:
    /// Every world marks what it holds.
    void MarkHandles() {}
    /// Every world takes in what has changed, before unmarked objects go.
    void Assume() {}
    // To build: worlds.
};
