/// Gathers quads on the screen until End draws them, in the order in which they were added. Consecutive quads with the
/// same state become one draw. The memory is kept from frame to frame.
#pragma once

#include "DynArray_Z.h"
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

    /// Adds a quad, with its corners in the order of a triangle strip. Without a material the quad is plain.
    void AddQuad(Material_Z* material, bool transparent, const Vertex (&corners)[4]);
    /// Draws what was gathered.
    void End(GCRenderer_Z& renderer);

    /// Starts a new frame: forgets the quads that weren't drawn.
    void Begin();
    void Minimize();
    void Shut();

private:
    /// Consecutive quads with the same state.
    struct Batch {
        Material_Z* material;
        u32 renderFlags; ///< RenderFlag
        u16 drawState;   ///< DrawStateFlag
        u16 nbVertices;
    };

    DynArray_Z<Batch, 32> batches;
    DynArray_Z<Vertex, 1024> vertices;
};
