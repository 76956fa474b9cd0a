/*
 * Computes a repeating patch of waves into two vertex buffers that take turns. Update switches to
 * the other buffer, fills in all heights from the material's parameters, and then derives the
 * normals from the heights. Release gives the buffers back to the renderer and has to be called
 * before the object is deleted, since no destructor does it.
 */
#include "WaterHeightMap_Z.h"
#include "Globals_Z.h"
#include "Trigo_Z.h"
#include <algorithm>

constexpr u32 BufferSize = WaterHeightMap_Z::Side * WaterHeightMap_Z::Side * sizeof(WaterHeightMap_Z::Vertex);

WaterHeightMap_Z::WaterHeightMap_Z() {
    if (!gData.MainRdr) return;
    for (VertexBuffer_Z*& buffer : buffers) {
        buffer = gData.MainRdr->CreateVertexBuffer(BufferSize);
        // Start with flat water, in case the material's animation never plays.
        auto* vertices = buffer ? static_cast<Vertex*>(buffer->Lock(0, BufferSize)) : nullptr;
        if (!vertices) continue;
        std::fill_n(vertices, Side * Side, Vertex{VEC3F_UP, 0});
        buffer->Unlock();
    }
}

void WaterHeightMap_Z::Release() {
    if (!gData.MainRdr) return;
    for (VertexBuffer_Z*& buffer : buffers) {
        if (buffer) gData.MainRdr->DeleteVertexBuffer(buffer);
        buffer = nullptr;
    }
}

/// Adds up waves that have one or two periods over the square, in both directions.
static f32 WaveHeight(s32 row, s32 column, f32 phase) {
    // About a quarter and half of pi: over 8 cells they add up to 6.28 and 12.56, one and two full
    // turns. The factor with 0.25 * j doesn't repeat that way, so the caller has to wrap the
    // column.
    constexpr f32 Once = 0.785f, Twice = 1.57f;
    const f32 i = f32(row), j = f32(column);
    const f32 swell = 0.5f + 0.5f * O_Sin(Once * j + phase);
    return 0.25f * swell * swell * (1.0f + 0.25f * O_Sin(0.25f * j)) + 0.15f * O_Sin(Twice * j - 2.0f * phase) +
           0.2f * O_Sin(Once * i - phase) + 0.3f * O_Sin(Twice * i + phase);
}

void WaterHeightMap_Z::Update(Material_Z* material) {
    // Without this, a second call in the same frame would switch back to the buffer of the
    // previous frame and overwrite it.
    if (lastFrame == s32(gData.FrameCount)) return;
    lastFrame = s32(gData.FrameCount);
    current = 1 - current;
    VertexBuffer_Z* buffer = buffers[current];
    auto* vertices = buffer ? static_cast<Vertex*>(buffer->Lock(0, BufferSize)) : nullptr;
    if (!vertices) return;

    const f32 height = material->GetParams().x;
    const f32 phase = material->GetParams().y * GetAbsoluteTime();
    const f32 steepness = 10.0f * material->GetAuxParams().z;
    const auto at = [&](s32 row, s32 column) -> Vertex& { return vertices[row * Side + column]; };
    // Row and column 8 take the heights of row and column 0, so opposite edges match exactly.
    for (s32 i = 0; i < Side; ++i)
        for (s32 j = 0; j < Side; ++j) at(i, j).height = height * WaveHeight(i % NbCells, j % NbCells, phase);

    // Index 8 is the same place as 0, so neighbours skip the duplicate: both 0 and 8 lie between 7
    // and 1, which gives them equal normals.
    const auto before = [](s32 i) { return i == 0 ? NbCells - 1 : i - 1; };
    const auto behind = [](s32 i) { return i == NbCells ? 1 : i + 1; };
    // Needs a pass of its own, because a normal reads heights from the next row and across the
    // edges.
    for (s32 i = 0; i < Side; ++i) {
        for (s32 j = 0; j < Side; ++j) {
            const f32 dx = at(i, behind(j)).height - at(i, before(j)).height;
            const f32 dz = at(behind(i), j).height - at(before(i), j).height;
            at(i, j).normal = Vec3f(steepness * dx, 1.0f, steepness * dz);
            at(i, j).normal.Normalize();
        }
    }
    buffer->Unlock();
}
