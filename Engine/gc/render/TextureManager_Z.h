/// Manages the textures on the graphics card: one slot for each bitmap that was drawn. The bitmap owns the pixels.
/// Before it frees them, it gives its slot back (Bitmap_Z::Invalidate).
#pragma once

#include "HoleArray_Z.h"
#include "graphics.h"

class Bitmap_Z;

class TextureManager_Z : public HeapObject_Z {
public:
    bool Init() { return true; }
    ~TextureManager_Z() { Shut(); }
    void Shut();
    void BeginRender();
    /// Binds the bitmap's texture. If there is none yet, creates it with these wrap modes; otherwise they have no
    /// effect.
    void LoadTexture(Bitmap_Z* bitmap, GXTexWrapMode s, GXTexWrapMode t, GXTexMapID map);
    /// Binds a texture in place of a picture: white for a surface without one, pink squares if the picture is missing.
    void LoadStandIn(bool missing, GXTexMapID map);
    void RemoveTexture(s16 slot);
    /// Drops the textures that were not drawn since BeginRender or the last Minimize.
    void Minimize();
    s32 GetNbTextures() const { return textures.GetLive(); }

private:
    struct Texture_Z {
        GXTexObj texture;
        GXTlutObj palette;
        Bitmap_Z* bitmap = nullptr;
        bool used = false; ///< drawn in this frame
    };
    /// The new slot, or -1 when the heap is full.
    s16 AddTexture(Bitmap_Z& bitmap, GXTexWrapMode s, GXTexWrapMode t);

    HoleArray_Z<Texture_Z, 8> textures;
    GXTexObj white, missing;
};
