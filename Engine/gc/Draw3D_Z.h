/// Gathers the triangle strips that game code builds every frame and hands them over as deferred draws.
#pragma once

#include "Renderer_Z.h"

class GCRenderer_Z;

class Draw3D_Z {
public:
    /// The strip is copied; `order`: DrawGroup of an opaque one.
    void DrawStrip(GCRenderer_Z& renderer, const Vertex3D* vertices, u32 triangles, u8 order) {}
    /// No strip follows in this viewport.
    void End() {}
    /// The frame is delivered: its strips are forgotten, their memory is kept.
    void EndRender() {}
    // To build: blocks of vertices.
};
