/// Keeps the collision shape of patch surfaces.
#pragma once

#include "Memory_Z.h"

class ColSurfaceCache_Z : public HeapObject_Z {
    // To build: the cache.
};
