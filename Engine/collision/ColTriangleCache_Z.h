/// Keeps the triangles found by the last collision queries.
#pragma once

#include "Memory_Z.h"

class ColTriangleCache_Z : public HeapObject_Z {
public:
    void Flush() {}
    // To build: the cache.
};
