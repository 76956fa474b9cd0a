/// Gathers the triangle strips that game code builds every frame and hands them over as deferred draws.
/// A strip is cut into blocks of fixed size; they stay where they are until the frame is delivered.
#pragma once

#include "BnkDynArray_Z.h"
#include "DisplayList_Z.h"
#include "Renderer_Z.h"
#include "StreamList_Z.h"

class GCRenderer_Z;

class Draw3D_Z {
public:
    /// The strip is copied; `order`: DrawGroup of an opaque one.
    void DrawStrip(GCRenderer_Z& renderer, const Vertex3D* vertices, u32 triangles, u8 order);
    /// The frame is delivered: its strips are forgotten, their memory is kept.
    void EndRender() { blocks.Empty(); }
    void Shut() { blocks.Flush(); }

private:
    static constexpr u32 BlockVertices = 128;

    /// One strip, in the graphics processor's form.
    class Block final : public BaseDisplayList_Z {
    public:
        using Relocatable_Z = void;
        /// Answers their mean distance. `transparent` becomes true when a vertex is.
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
