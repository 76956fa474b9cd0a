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
    /// Computes the waves, at most once a frame. Of the material's parameters, x is the height of the waves and y their
    /// speed. The z of its auxiliary parameters says how strongly the waves tilt the normals.
    void Update(Material_Z* material) override;
    /// Side x Side vertices, row by row, as of the last update.
    VertexBuffer_Z* GetVertexBuffer() const { return buffers[current]; }

private:
    // Used in turn, so that the last frame's waves stay as they were drawn.
    VertexBuffer_Z* buffers[2] = {};
    s32 current = 0;
    s32 lastFrame = -1;
};
