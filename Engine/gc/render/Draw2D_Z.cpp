/*
 * Collects quads in one flat array of vertices, with a list of batches that says how many of them
 * share a state. End walks both together, so the batch counts must always add up to the number of
 * vertices. It draws with an orthographic projection, sets the perspective again, and empties both
 * arrays.
 */
#include "Draw2D_Z.h"
#include "GCRenderer_Z.h"
#include "Material_Z.h"

using namespace DrawStateFlag;

void Draw2D_Z::AddQuad(Material_Z* material, bool transparent, const Vertex (&corners)[4]) {
    constexpr s32 MaxVertices = 0xFFFF;
    Batch batch = {material, material ? material->GetRdrFlag() : 0, DepthTest | DepthWrite | CullBack, 0};
    batch.drawState |= ColorWrites(batch.renderFlags);
    if (transparent || batch.renderFlags & RenderFlag::Blend) {
        batch.renderFlags |= RenderFlag::Blend;
        // A blended quad leaves the depth alone, so it doesn't hide what is drawn behind it later.
        batch.drawState &= u16(~DepthWrite);
    }
    if (batch.renderFlags & RenderFlag::TwoSided) batch.drawState &= u16(~CullBack);

    // The corners are given in the order of a triangle strip, but drawn as a quad. In this order, the quad is cut into
    // the same two triangles as the strip.
    const s32 first = vertices.GetSize();
    for (s32 corner : {1, 3, 2, 0}) {
        if (vertices.Add(corners[corner]) >= 0) continue;
        // Takes back the corners already added. A partial quad would shift the vertices of all
        // later batches in End.
        vertices.SetSize(first, true);
        return;
    }
    const Batch* last = batches.IsEmpty() ? nullptr : &batches.Last();
    // The count has 16 bits: a batch of 65528 vertices takes one more quad, but at 65532 the next
    // quad starts a new batch.
    const bool joins = last && last->material == material && last->renderFlags == batch.renderFlags &&
                       last->drawState == batch.drawState && last->nbVertices + 4 <= MaxVertices;
    if (!joins && batches.Add(batch) < 0) {
        vertices.SetSize(first, true);
        return;
    }
    batches.Last().nbVertices += 4;
}

void Draw2D_Z::End(GCRenderer_Z& renderer) {
    if (batches.IsEmpty()) return;
    renderer.SetIdentity();
    renderer.SetOrthographic();
    renderer.NoFog();
    DirectStreams.SetVtxDesc();
    const Vertex* vertex = vertices.begin();
    for (const Batch& batch : batches) {
        renderer.SetActiveMaterial(batch.material);
        renderer.SetRenderContext(RenderContext::Textured);
        renderer.SetRenderBlendOp(batch.renderFlags);
        renderer.DrawState(batch.drawState);
        begin(GXPrimitive::Quads, VertexFormat::ColorUV, batch.nbVertices);
        for (const Vertex* end = vertex + batch.nbVertices; vertex < end; ++vertex) {
            // Position, color and coordinates must be sent in this order, to match the vertex
            // format.
            vertexF32(vertex->position.x, vertex->position.y, vertex->position.z);
            vertexColor(vertex->color);
            vertexF32(vertex->uv.x, vertex->uv.y);
        }
        end();
    }
    renderer.SetPerspective();
    Begin();
}

void Draw2D_Z::Begin() {
    batches.Empty();
    vertices.Empty();
}

void Draw2D_Z::Minimize() {
    batches.Minimize();
    vertices.Minimize();
}

void Draw2D_Z::Shut() {
    batches.Flush();
    vertices.Flush();
}
