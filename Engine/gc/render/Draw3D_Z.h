/// Turns the triangle strips that game code builds every frame into deferred draws.
/// A strip is cut into blocks of fixed size, which don't move until the frame is delivered.
#pragma once

#include "BnkDynArray_Z.h"
#include "DisplayList_Z.h"
#include "Renderer_Z.h"
#include "StreamList_Z.h"

class GCRenderer_Z;

class Draw3D_Z {
public:
    /// Copies the strip and defers its draw. `order`: its DrawGroup, if it is opaque.
    void DrawStrip(GCRenderer_Z& renderer, const Vertex3D* vertices, u32 triangles, u8 order);
    /// Forgets the frame's strips, and keeps their memory.
    void EndRender() { blocks.Empty(); }
    void Shut() { blocks.Flush(); }

private:
    static constexpr u32 BlockVertices = 128;

    /// A piece of a strip, in the graphics processor's form.
    class Block final : public BaseDisplayList_Z {
    public:
        using Relocatable_Z = void;
        /// Writes the vertices into the block, and answers their mean depth. Sets `transparent` if one of them is
        /// transparent.
        f32 Fill(const Vertex3D* vertices, u32 count, bool& transparent);
        u32 GetSize() const override { return sizeof commands; }
        u32 GetCurSize() const override { return used; }
        const u8* GetData() const override { return commands; }

    private:
        u32 used = 0;
        u8 commands[CommandHeadSize + BlockVertices * DirectStreamList_Z::VertexSize];
    };

    BnkDynArray_Z<Block, 16> blocks;
};
