/// Gathers quads on the screen and draws those of equal state together, after the scene of each viewport.
#pragma once

#include "Math_Z.h"
#include "graphics.h"

class GCRenderer_Z;
class Material_Z;

class Draw2D_Z {
public:
    struct Vertex {
        Vec3f position; ///< pixels, and the negated depth
        GXColor color;
        Vec2f uv;
    };

    void Init() {}
    void Shut() {}
    /// A new frame.
    void Begin() {}
    /// Room for n vertices of a strip, to be written before CloseRequest; null when the heap is full.
    Vertex* Request(Material_Z* material, bool transparent, s32 n) { return nullptr; }
    void CloseRequest() {}
    /// Draws what was gathered.
    void End(GCRenderer_Z& renderer) {}
    void Minimize() {}
    // To build: blocks and batches.
};
