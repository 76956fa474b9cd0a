/*
 * Cuts a strip into blocks of graphics commands and records one deferred draw for each. DrawStrip
 * lets Fill write a block, then sets the depth, group, draw state and blending. PushADraw copies
 * these into the draw, so it must come last.
 */
#include "Draw3D_Z.h"
#include "GCRenderer_Z.h"
#include "Material_Z.h"
#include "packed_floats.h"

using namespace DrawStateFlag;

f32 Draw3D_Z::Block::Fill(const Vertex3D* vertices, u32 count, bool& transparent) {
    commands[0] = u8(GXPrimitive::TriangleStrip) | VertexFormat::ColorUV;
    u8* to = storeU16(commands + 1, u16(count));
    f32 depth = 0;
    for (const Vertex3D* v = vertices; v < vertices + count; ++v) {
        const GXColor color = ToGXColor(v->color);
        // Depth grows away from the camera, but the graphics processor looks along negative z.
        for (f32 value : {v->position.x, v->position.y, -v->position.z}) to = storeFloat(to, value);
        for (u8 value : {color.r, color.g, color.b, color.a}) *to++ = value;
        for (f32 value : {v->uv.x, v->uv.y}) to = storeFloat(to, value);
        if (color.a < 255) transparent = true;
        depth += v->position.z;
    }
    used = u32(to - commands);
    return depth / f32(count);
}

void Draw3D_Z::DrawStrip(GCRenderer_Z& renderer, const Vertex3D* vertices, u32 triangles, u8 order) {
    // It is even, 126, so a new block keeps the strip's alternating winding. 300 triangles become
    // blocks of 126, 126 and 48, starting at vertices 0, 126 and 252.
    constexpr u32 BlockTriangles = BlockVertices - 2;
    const Material_Z* material = renderer.GetActiveMaterial();
    const u32 flags = material ? material->GetRdrFlag() : 0;
    renderer.SetIdentity();
    renderer.NoOmnis();

    // Each block begins with the last two vertices of the one before.
    for (u32 done = 0; done < triangles; done += BlockTriangles) {
        Block* block = blocks.Add();
        if (!block) return;
        // Fill can set this but doesn't clear it, so a blending material makes even a block of
        // opaque vertices transparent.
        bool transparent = flags & RenderFlag::Blend;
        renderer.PushOrder(block->Fill(vertices + done, Min(triangles - done, BlockTriangles) + 2, transparent));
        if (transparent) {
            renderer.PushDo(TransparentGroupOf(flags));
            renderer.PushDs(DepthTest | ColorWrites(flags));
            renderer.SetRenderBlendOp(flags | RenderFlag::Blend);
        } else {
            renderer.PushDo(order);
            renderer.PushDs(DepthTest | DepthWrite | ColorWrites(flags));
            renderer.SetRenderBlendOp(flags);
        }
        renderer.PushADraw(&DirectStreams, block, RenderContext::Textured);
    }
}
