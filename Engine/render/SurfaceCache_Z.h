/// Keeps what was computed for patch surfaces from frame to frame.
#pragma once

#include "Memory_Z.h"

class SurfaceCache_Z : public HeapObject_Z {
public:
    void Reset() {}
    void Update() {}
    // To build: the cache.
};
