/// Draws a level of 2,000 visible meshes with 40 materials, lit by the sun and three lamps: from the level's grids to
/// the finished frame. `our_code` does the same with a driver that draws nothing. `patches_our_code` also has such a
/// driver, but draws 1,000 patches of one surface instead of the meshes.
#include "ArchiveWriter.h"
#include "Camera_Z.h"
#include "ClassManager_Z.h"
#include "Counters.h"
#include "DisplayListWriter.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "LightWriter.h"
#include "MaterialWriter.h"
#include "MeshWriter.h"
#include "NodeWriter.h"
#include "ObjectHeader.h"
#include "ScriptPlay.h"
#include "SurfaceWriter.h"
#include "WorldManager_Z.h"
#include "WorldWriter.h"
#include <benchmark/benchmark.h>
#include <epoxy/gl.h>
#include <functional>
#include <optional>

namespace {
// The domes repeat the materials in steps of 7, so neighbours differ, and each material is used by
// 50 of the 2,000 meshes.
constexpr s32 Across = 50, Deep = 40, NbMaterials = 40; ///< Across * Deep meshes, one on each square unit

/// A dome of 8 x 8 facets.
void AddMesh(ArchiveWriter& level, const std::string& name, const std::string& material) {
    constexpr u16 Side = 8, Row = Side + 1;
    MeshWriter mesh{.materials = {material}};
    MeshDrawingWriter drawing;
    for (u16 i = 0; i < Row * Row; ++i) {
        const Vec2f uv(f32(i % Row) / Side, f32(i / Row) / Side);
        // The point is taken as a direction and scaled to 0.6, so the vertices lie on a sphere
        // around the origin and their normals are exact. The middle one, at uv (0.5, 0.5), becomes
        // the top at (0, 0.6, 0).
        const f32 x = uv.x - 0.5f, z = 0.5f - uv.y;
        Vec3f normal(x, 0.6f, z);
        normal.Normalize();
        mesh.vertices.push_back(normal * 0.6f);
        drawing.coordinates.push_back(uv);
        drawing.normals.push_back(normal);
    }
    DisplayListWriter list;
    // Each row is one strip that zigzags between two lines of vertices: 0, 9, 1, 10 and so on. Its
    // 18 vertices give 16 triangles, so a dome has 128. One index serves three times, because
    // positions, coordinates and normals were added in the same order.
    for (u16 row = 0; row < Side; ++row) {
        std::vector<DisplayListWriter::Vertex> strip;
        for (u16 x = 0; x < Row; ++x)
            for (u16 i : {u16(row * Row + x), u16((row + 1) * Row + x)}) strip.push_back({i, i, i});
        list.Strip(strip);
    }
    drawing.lists = {{list}};
    const ObjectHeader header{.name = name, .needs = {material}, .type = MESH_Z, .halfExtents = {0.5f, 0.6f, 0.5f}};
    level.Add("Mesh_Z", name, header, ByteWriter(mesh).Append(drawing));
}

void AddHills(ArchiveWriter& level, const std::string& name) {
    // Maps the unit square to 40 by 25 units, from x = -20 to 20. With 40 by 25 patches, each
    // covers one square unit.
    const auto place = [](f32 u, f32 v) {
        return Vec3f(40 * u - 20, 0.5f * std::sin(40 * u) * std::sin(25 * v), 25 * v);
    };
    SurfaceWriter hills;
    hills.AddSheet({place, [](f32 u, f32 v) { return Vec2f(u, v); }, 40, 25}, {.animation = "GRASS"});
    level.Add("MaterialAnim_Z", "GRASS", LinkBlock("GRASS"), MaterialAnimWriter{.material = "PAINT1"});
    level.Add("Surface_Z", name, hills.GetHeader(name), hills);
}

std::string Level(bool patches) {
    ArchiveWriter level;
    for (u32 i = 0; i < NbMaterials; ++i) {
        BitmapWriter picture(32, 32);
        // x counts through all 1,024 pixels. Its parts in the green value make a chessboard with
        // fields of 8 by 8: pixel 8 lies in the first row and is bright, pixel 256 starts the
        // ninth row and is bright, and pixel 264 beside it is dark again.
        for (u32 x = 0; x < 32 * 32; ++x)
            picture.SetPixel(x % 32, x / 32, {u8(i * 97), u8((x / 8 + x / 256) % 2 * 255), u8(255 - i * 6)});
        const std::string name = "PAINT" + std::to_string(i);
        level.Add("Bitmap_Z", name + "_PICTURE", LinkBlock(name), picture);
        level.Add("Material_Z", name, LinkBlock(name, {name + "_PICTURE"}),
                  MaterialWriter{.bitmaps = {name + "_PICTURE"}});
    }

    struct Thing {
        std::string object;
        Vec3f place;
    };
    std::vector<Thing> things;
    level.Add("LightData_Z", "SUN_DATA", LinkBlock("SUN"), LightDataWriter{});
    level.Add("Light_Z", "SUN",
              ObjectHeader{.name = "SUN", .defaultData = "SUN_DATA", .type = LIGHT_Z, .flags = 0x0010005C},
              LightWriter{});
    // A red, a green and a blue lamp at x = -12, 0 and 12. The dome farthest from a lamp is about
    // 41 units away, so a reach of 60 lets all three light the whole level.
    for (s32 i = 0; i < 3; ++i) {
        constexpr f32 Reach = 60;
        constexpr u32 Flags = ObjectFlag::SwitchedOn | ObjectFlag::NoCollisionGrid;
        const std::string name = "LAMP" + std::to_string(i);
        level.Add("Omni_Z", name,
                  ObjectHeader{.name = name, .type = OMNI_Z, .flags = Flags, .halfExtents = {Reach, Reach, Reach}},
                  OmniWriter{.color = {f32(i == 0), f32(i == 1), f32(i == 2), 1}, .start = 4, .end = Reach});
        things.push_back({name, {f32(i - 1) * 12, 3, 20}});
    }
    if (patches) {
        AddHills(level, "HILLS");
        things.push_back({"HILLS", VEC3F_NULL});
    }
    for (s32 i = 0; i < Across * Deep && !patches; ++i) {
        const std::string name = "DOME" + std::to_string(i);
        AddMesh(level, name, "PAINT" + std::to_string(i * 7 % NbMaterials));
        // Counts along x first: dome 51 stands at x = -24 and z = 1. The whole-number division
        // gives the row.
        things.push_back({name, {f32(i % Across) - 0.5f * Across, 0, f32(i / Across)}});
    }

    // Cells of 4 by 4 units. The area has to hold all things; the domes' centres reach from -25 to
    // 24 in x and from 0 to 39 in z.
    const GridWriter grid{.min = {-32, -8}, .max = {32, 56}, .across = 16, .along = 16};
    WorldWriter world{.nodes = {"ROOT"}, .root = "ROOT", .drawGrid = grid, .collisionGrid = grid};
    // NODE0 always exists, because the lamps are added in both kinds of level.
    NodeWriter root{.firstSon = "NODE0", .object = "SUN"}; // the sun shines on all descendants of its node
    root.flags |= NodeFlag::TransformChanged;
    level.Add("Node_Z", "ROOT", LinkBlock("ROOT"), root);
    // All things are sons of the root, chained as brothers in both directions. The first has no
    // previous brother and the last no next one, which ends the chain.
    for (size_t i = 0; i < things.size(); ++i) {
        const auto name = [](size_t number) { return "NODE" + std::to_string(number); };
        NodeWriter node{.parent = "ROOT", .translation = things[i].place, .object = things[i].object};
        if (i > 0) node.previousBrother = name(i - 1);
        if (i + 1 < things.size()) node.nextBrother = name(i + 1);
        world.nodes.push_back(name(i));
        level.Add("Node_Z", name(i), LinkBlock(name(i)), node);
    }
    return level.Add("World_Z", "DOMES", LinkBlock("DOMES"), world).ToBytes();
}

/// The program with a disc that contains the level of meshes or patches. Its camera sees the whole level.
class Show : ScriptPlay {
public:
    explicit Show(bool patches) : ScriptPlay("EnableBF Read\nOpenBF Level\n", Level(patches)) {
        SetDrawing(true);
        World_ZHdl world;
        // The level loads over several frames, and the world can be found by its name only after
        // that. The limit keeps a load that fails from running forever.
        for (s32 i = 0; i < 1000 && !world.IsValid(); ++i) {
            Frame();
            world = gData.WorldMgr->GetWorldHdl(gData.WorldMgr->GetWorldByName(Name_Z("DOMES")));
        }
        world.Get()->Update(Step);
        Node_ZHdl eye(gData.ClassMgr->NewObject("Node_Z"));
        Camera_ZHdl camera(gData.ClassMgr->NewObject("Camera_Z"));
        eye.Get()->SetObject(camera.Get());
        // The camera looks down from in front of the level. The farthest domes are about 92 units
        // away, well before the far clip of 200.
        eye.Get()->SetTranslation({0, 36, -42});
        eye.Get()->Changed();
        camera.Get()->SetTarget({0, 0, 14});
        camera.Get()->SetFarClip(200);
        eye.Get()->Update();
        Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
        // The frustum is computed last, when the viewport has its world and the camera has its
        // final place.
        viewport.SetWorld(world);
        viewport.SetCamera(eye);
        viewport.UpdateFrustrum();
    }
    // Only the rendering, without the rest of a frame. It works on the global renderer, so a Show
    // has to exist.
    static void Draw() {
        gData.MainRdr->BeginRender();
        gData.MainRdr->Draw(Step);
        gData.MainRdr->EndRender(Step);
    }

private:
    static constexpr f32 Step = 1.0f / 60;
};

/// While it exists, the graphics driver draws nothing.
class SilentDriver {
public:
    SilentDriver() {
        // Epoxy reaches each OpenGL function through a global pointer, which can be exchanged.
        // Functions that aren't listed still go to the driver, so one that the renderer starts to
        // use has to be added here. None may be listed twice: the second entry would save the
        // empty function and put it back last.
        Silence(epoxy_glActiveTexture), Silence(epoxy_glBindTexture), Silence(epoxy_glUseProgram);
        Silence(epoxy_glUniform1i), Silence(epoxy_glUniform4fv), Silence(epoxy_glBindVertexArray);
        Silence(epoxy_glDrawElementsBaseVertex), Silence(epoxy_glEnable), Silence(epoxy_glDisable);
        Silence(epoxy_glBlendFunc), Silence(epoxy_glBlendFuncSeparate), Silence(epoxy_glBlendEquation);
        Silence(epoxy_glBlendEquationSeparate), Silence(epoxy_glColorMask), Silence(epoxy_glCullFace);
        Silence(epoxy_glDepthFunc), Silence(epoxy_glDepthMask), Silence(epoxy_glDepthRange);
        Silence(epoxy_glScissor), Silence(epoxy_glViewport), Silence(epoxy_glBindFramebuffer);
        Silence(epoxy_glBlitFramebuffer), Silence(epoxy_glClear);
    }
    ~SilentDriver() {
        for (const auto& restore : restores) restore();
    }

private:
    template <class... Args>
    static void Nothing(Args...) {}
    template <class... Args>
    void Silence(void (*&call)(Args...)) {
        // The pointer is captured by reference, to be written later, and its present value by
        // copy, before the next line replaces it.
        restores.push_back([&call, real = call] { call = real; });
        call = Nothing<Args...>;
    }
    std::vector<std::function<void()>> restores;
};
} // namespace

static void DrawLevel(benchmark::State& state, bool silent, bool patches = false) {
    Show show(patches);
    // What the renderer prepares in its first frames still goes to the real driver and stays out
    // of the measurement.
    for (s32 i = 0; i < 3; ++i) Show::Draw();
    // Declared after the show and therefore destroyed before it, so the show is taken down with
    // the real driver back in place.
    std::optional<SilentDriver> driver;
    if (silent) driver.emplace();
    const CardCounters counters(state);
    const Allocations allocations(state);
    for (auto _ : state) Show::Draw();
}
// The values after the name are passed on as `silent` and `patches`.
BENCHMARK_CAPTURE(DrawLevel, with_the_driver, false)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawLevel, our_code, true)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(DrawLevel, patches_our_code, true, true)->Unit(benchmark::kMillisecond);
