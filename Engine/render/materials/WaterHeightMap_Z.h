/// Waves on water: heights and normals on a square of 8 x 8 cells that repeats in both directions, so that neighbouring
/// surfaces join. Each material with waves owns one. When a surface with the code Water is drawn, its vertices are
/// raised by these heights.
#pragma once

#include "Material_Z.h"
#include "Renderer_Z.h"

class WaterHeightMap_Z final : public MaterialUser_Z {
public:
    static constexpr s32 NbCells = 8, Side = NbCells + 1;
    struct Vertex {
        Vec3f normal;
        f32 height;
    };

    WaterHeightMap_Z();
    void Release() override;
    /// Computes the waves, once a frame. Of the material's parameters, x is their height and y their speed; the
    /// auxiliary parameter z is how steep the normals are.
    void Update(Material_Z* material) override;
    /// Side x Side vertices, row by row, as of the last update.
    VertexBuffer_Z* GetVertexBuffer() const { return buffers[current]; }

private:
    // Used in turn, so that the last frame's waves stay as they were drawn.
    VertexBuffer_Z* buffers[2] = {};
    s32 current = 0;
    s32 lastFrame = -1;
};
