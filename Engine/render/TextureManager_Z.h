/// Keeps the textures that the graphics card holds.
#pragma once

#include "Memory_Z.h"

class TextureManager_Z : public HeapObject_Z {
public:
    bool Init() { return true; }
    // To build: textures.
};
