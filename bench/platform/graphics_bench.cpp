// What a frame with many small meshes costs in our own code. The scissor leaves only one pixel to draw; otherwise a
// software driver would need most of the time for pixels.
#include "Counters.h"
#include "clock.h"
#include "host_settings.h"
#include "packed_floats.h"
#include "video_output.h"

#include <array>
#include <benchmark/benchmark.h>
#include <vector>

namespace {

// Point indices are written as single bytes, so PointCount may not exceed 256, and StripLength
// must fit in one byte too.
constexpr u32 MeshCount = 2000, TextureCount = 40, StripLength = 60, PointCount = 120;

// Meshes of four strips each, which all use the same points. Only their matrices, colours and textures differ.
struct Scene {
    std::vector<std::array<s16, 3>> points;
    std::vector<std::array<s8, 3>> normals;
    std::vector<std::array<s16, 2>> coordinates;
    std::vector<std::vector<u8>> lists;
    std::vector<KeptVertices> kept;
    std::vector<GXTexObj> textures;
    // One tile of 4 by 4 RGB565 texels, 2 bytes each. All textures are set up on it, and because
    // it is white, multiplying by it leaves the lit colour as it is.
    std::array<u8, 32> texels;

    Scene()
        : points(PointCount), normals(PointCount), coordinates(PointCount), kept(MeshCount), textures(TextureCount) {
        for (u32 i = 0; i < PointCount; i++) {
            points[i] = {s16(i * 100 % 1024), s16(i * 37 % 1024), s16(i * 11 % 1024)};
            normals[i] = {0, 0, 64};
            coordinates[i] = {s16(i * 64), s16(i % 7 * 128)};
        }
        std::vector<u8> list;
        for (u32 strip = 0; strip < 4; strip++) {
            // The low three bits of a GX draw command choose the vertex format: 0x99 is a triangle
            // strip in format 1, the one that DrawMeshes defines. The vertex count follows in two
            // bytes, high byte first.
            list.insert(list.end(), {0x99, 0, StripLength});
            for (u32 i = 0; i < StripLength; i++) {
                // Strips start 17 points apart, so neighbours share 43 of their 60 points. The
                // last strip covers points 51 to 110, so with these sizes the remainder changes
                // nothing.
                const u8 index = u8((strip * 17 + i) % PointCount);
                list.insert(list.end(), {0, index, 0, index, 0, index});
            }
        }
        lists.assign(MeshCount, list);
        texels.fill(0xFF);
        for (GXTexObj& texture : textures) {
            GXInitTexObj(texture, texels, 4, 4, GXTexFmt::RGB565, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
        }
    }

    void Draw(bool keep) {
        describeVertex({.position = GXSource::Index16, .normal = GXSource::Index16, .texture0 = GXSource::Index16});
        for (u32 i = 0; i < MeshCount; i++) {
            // A texture stays for 50 meshes in a row: meshes 0 to 49 take texture 0, and mesh 1999
            // takes 1999 * 40 / 2000 = 39.
            const u32 texture = i * TextureCount / MeshCount;
            GXLoadTexObj(textures[texture], GXTexMapID::Map0);
            GXSetChanMatColor(GXChannelID::Lit, {u8(texture), 255, 255});
            const GXMatrix34 matrix = {{{1, 0, 0, f32(i % 50)}, {0, 1, 0, f32(i / 50)}, {0, 0, 1, -10}}};
            loadPositionMatrix(matrix);
            loadNormalMatrix(inverseTranspose(matrix));
            selectMatrix(0);
            bindArray(GXAttribute::Position, points.data(), 6, PointCount);
            bindArray(GXAttribute::Normal, normals.data(), 3, PointCount);
            bindArray(GXAttribute::Texture0, coordinates.data(), 4, PointCount);
            // Each mesh has its own entry for its converted vertices. Without one there is nowhere
            // to keep them, and they are converted again in every frame.
            callList(lists[i], keep ? &kept[i] : nullptr);
        }
        GXCopyDisp(this, true);
    }
};

void DrawMeshes(benchmark::State& state, bool keep) {
    hostSettings().headless = true;
    startClock(ClockMode::Virtual, 50);
    VIInit();
    defineVertexFormat(1, {.position = {GXAttributeType::S16, 10}, .texture0 = {GXAttributeType::S16, 10}});
    GXSetProjection({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0, -0.05f}, {0, 0, -1, 0}}});
    GXSetScissor(0, 0, 1, 1);
    constexpr GXStage stages[] = {{{GXOperand::LitColor}, {GXOperand::LitColor}},
                                  {{GXOperand::Previous, GXStageOp::Multiply, GXOperand::Texture0, true},
                                   {GXOperand::Previous, GXStageOp::Multiply, GXOperand::Texture0}}};
    setStages(stages);
    setTextureCoordinates(1, true);
    setChannels(0b1111);

    Scene scene;
    // This first frame fills `kept` before the counters start, so its conversions are neither
    // timed nor counted.
    scene.Draw(keep);
    const CardCounters counters(state);
    for (auto _ : state) scene.Draw(keep);
}

BENCHMARK_CAPTURE(DrawMeshes, kept, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawMeshes, converted_each_frame, false)->Unit(benchmark::kMillisecond);

} // namespace
