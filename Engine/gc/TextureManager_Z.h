/// Keeps the textures that the graphics card holds: one slot for each bitmap that was drawn.
#pragma once

#include "Memory_Z.h"
#include "graphics.h"

class Bitmap_Z;

class TextureManager_Z : public HeapObject_Z {
public:
    bool Init() { return true; }
    void Shut() {}
    void BeginRender() {}
    /// Binds the bitmap; the first time, it gets its slot with these wrap modes.
    void LoadTexture(Bitmap_Z* bitmap, GXTexWrapMode s, GXTexWrapMode t, GXTexMapID map) {}
    void RemoveTexture(s16 slot) {}
    /// Drops what was not drawn since BeginRender.
    void Minimize() {}
    // To build: textures.
};
