// Meshes, from their records to the pixels on the screen.
#include "DisplayListWriter.h"
#include "MaterialWriter.h"
#include "MeshGC_Z.h"
#include "MeshWriter.h"
#include "ObjectHeader.h"
#include "Records.h"
#include "Stage.h"
#include "TextureManager_Z.h"
#include <cstdlib>

namespace {

/// Two units wide and high, facing -z, with the whole picture on it. The picture's top left corner is at +x, +y.
struct Quad {
    MeshWriter mesh{.vertices = {{1, 1, 0}, {-1, 1, 0}, {1, -1, 0}, {-1, -1, 0}}, .materials = {"PAINT"}};
    // Each entry of a strip holds three indices: position, normal and texture coordinate. {1, 0,
    // 1} is the corner at (-1, 1, 0) with the only normal and the coordinate (1, 0).
    MeshDrawingWriter drawing{.coordinates = {{0, 0}, {1, 0}, {0, 1}, {1, 1}},
                              .normals = {{0, 0, -1}},
                              .lists = {{DisplayListWriter().Strip({{0, 0, 0}, {1, 0, 1}, {2, 0, 2}, {3, 0, 3}})}}};
};

struct MeshDrawing : testing::Test {
    Stage stage;
    // Set by the constructor and owned by the class manager's resources, not by the fixture. Tests
    // change it to see how the quad reacts.
    Material_Z* paint = nullptr;

    MeshDrawing() {
        // Four blocks of 8 by 8 pixels. Red marks the left half and green the top half, so a
        // colour tells which quarter is seen and whether the picture is mirrored.
        BitmapWriter quarters(16, 16);
        for (u32 i = 0; i < 256; ++i) {
            const u32 x = i % 16, y = i / 16;
            quarters.SetPixel(x, y, {u8(x < 8 ? 255 : 0), u8(y < 8 ? 255 : 0), 128});
        }
        Load("Bitmap_Z", "QUARTERS", quarters);
        paint = static_cast<Material_Z*>(Load("Material_Z", "PAINT", MaterialWriter{.bitmaps = {"QUARTERS"}}));
        // The direction points from the surface to the light, so this lights a quad that faces -z.
        // The camera stands on the same side.
        stage.sun.Values.Direction = VEC3F_BACK;
        stage.Look({0, 0, -4}, {0, 0, 0});
    }

    // The object is registered under its name, so that later records can refer to it. The bitmap
    // is therefore loaded before the material that names it, and the material before the meshes.
    BaseObject_Z* Load(const char* cls, const char* name, const ByteWriter& record) {
        BaseObject_Z* object = gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name)).Get();
        LoadRecord(*object, record);
        object->EndLoad();
        object->AfterEndLoad();
        return object;
    }
    // A mesh record is the general part followed directly by the drawing part, so the order of the
    // two matters. Without the Draws flag the mesh would not appear.
    MeshGC_Z& Make(const Quad& quad, const char* name) {
        auto* mesh = static_cast<MeshGC_Z*>(Load("Mesh_Z", name, ByteWriter(quad.mesh).Append(quad.drawing)));
        mesh->EnableFlag(ObjectFlag::Draws);
        return *mesh;
    }
    Node_Z& Show(const Quad& quad, const char* name = "QUAD") {
        return stage.Place((std::string(name) + "_NODE").c_str(), VEC3F_NULL, Make(quad, name));
    }
    // If the environment variable PICTURES names a folder, the picture is also written there. The
    // file is named after the test, so all frames of one test share a single file.
    Picture Draw() {
        const Picture picture = stage.Draw();
        if (const char* folder = std::getenv("PICTURES"))
            writePng(picture,
                     std::filesystem::path(folder) /
                         (std::string(testing::UnitTest::GetInstance()->current_test_info()->name()) + ".png"));
        return picture;
    }
};

/// Which of the picture's colours a pixel shows.
enum Seen { Black, White, Pink, TopLeft, TopRight, BottomLeft, BottomRight, Other };
// Answers the first colour that matches, or Other. The tolerance applies to the sum of the three
// differences, not to each channel: a pixel that is off by 2 in two channels is already Other.
Seen At(const Picture& picture, u32 x, u32 y) {
    const u8* p = picture.At(x, y);
    const struct {
        Seen seen;
        u8 r, g, b;
    } Colors[] = {{Black, 0, 0, 0},        {White, 255, 255, 255},    {TopLeft, 255, 255, 128},
                  {TopRight, 0, 255, 128}, {BottomLeft, 255, 0, 128}, {BottomRight, 0, 0, 128},
                  {Pink, 255, 0, 200}};
    constexpr s32 Tolerance = 3;
    for (const auto& c : Colors)
        if (std::abs(p[0] - c.r) + std::abs(p[1] - c.g) + std::abs(p[2] - c.b) <= Tolerance) return c.seen;
    return Other;
}

TEST_F(MeshDrawing, ShowsItsPictureInTheLight) {
    Show(Quad());
    const Picture lit = Draw();
    // The camera looks along +z, so +x is on the left of the screen and the picture appears the
    // right way round. The middle of the screen is at (320, 240), and the four points lie in its
    // four quarters.
    EXPECT_EQ(At(lit, 200, 120), TopLeft);
    EXPECT_EQ(At(lit, 440, 120), TopRight);
    EXPECT_EQ(At(lit, 200, 360), BottomLeft);
    EXPECT_EQ(At(lit, 440, 360), BottomRight);
    EXPECT_EQ(At(lit, 100, 240), Black);

    // The light now comes from behind the quad, and there is no ambient light to keep it from
    // going black.
    stage.sun.Values.Direction = VEC3F_FRONT;
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    // Half is enough here to bring the picture back to its full colours.
    paint->SetEmissive(VEC3F_HALF);
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft) << "the material shines by itself";
}

TEST_F(MeshDrawing, IsSeenFromWhereItsCornersRunClockwise) {
    Quad other;
    // The same corners with each pair swapped. The first triangle becomes 1, 0, 3 instead of 0, 1,
    // 2, so it runs the other way round.
    other.drawing.lists[0].commands = DisplayListWriter().Strip({{1, 0, 1}, {0, 0, 0}, {3, 0, 3}, {2, 0, 2}});
    Show(other);
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    // Seen from the other side, +x is on the right, so the picture's top left is now at x = 440.
    stage.Look({0, 0, 4}, {0, 0, 0});
    stage.sun.Values.Ambient = VEC3F_ONE;
    EXPECT_EQ(At(Draw(), 440, 120), TopLeft) << "from behind";

    paint->EnableRenderFlag(RenderFlag::TwoSided);
    stage.Look({0, 0, -4}, {0, 0, 0});
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft);
}

TEST_F(MeshDrawing, AMissingPictureIsPink) {
    // One pink pixel in the row is enough, so the picture that is shown needn't be pink all over.
    const auto hasPink = [](const Picture& picture) {
        for (u32 x = 200; x < 440; ++x)
            if (At(picture, x, 200) == Pink) return true;
        return false;
    };
    Load("Material_Z", "PLAIN", MaterialWriter{});
    Load("Material_Z", "LOST", MaterialWriter{.bitmaps = {"NOWHERE"}});
    const struct {
        const char* material;
        bool pink;
    } Cases[] = {{"PAINT", false}, {"PLAIN", false}, {"LOST", true}, {"NOBODY", false}};
    // Only a material that names a bitmap which can't be found turns pink. A material without a
    // bitmap and a mesh whose material doesn't exist are drawn without pink, but they are still
    // drawn.
    for (const auto& c : Cases) {
        Quad quad;
        quad.mesh.materials = {c.material};
        Node_Z& node = Show(quad, (std::string(c.material) + "_QUAD").c_str());
        const Picture picture = Draw();
        EXPECT_EQ(hasPink(picture), c.pink) << c.material;
        EXPECT_NE(At(picture, 200, 120), Black) << c.material;
        // All quads stand in the same place, so this one must go before the next is looked at.
        node.GetObject()->DisableFlag(ObjectFlag::Draws);
    }
}

TEST_F(MeshDrawing, DamagedListsDrawTheirIntactPart) {
    Quad quad;
    // Position 900 is far beyond the four vertices of the mesh.
    quad.drawing.lists.push_back({DisplayListWriter().Strip({{900, 0, 0}, {1, 0, 1}, {2, 0, 2}})});
    // This strip follows the intact one in the same list and has a texture coordinate that doesn't
    // exist. The strip before it must still be drawn.
    quad.drawing.lists[0].commands.Strip({{0, 0, 0}, {1, 0, 7000}, {2, 0, 2}});
    // Vertices in another format, which are larger than those of the mesh.
    const DisplayListWriter larger{DisplayListWriter::Kind(VertexFormat::ColorUV)};
    quad.drawing.lists.push_back({DisplayListWriter(larger).Strip({{3, 0, 0}, {3, 0, 0}, {3, 0, 0}})});
    Show(quad);
    // This point lies in the second triangle of the intact strip, so the whole strip was drawn and
    // not just its start.
    EXPECT_EQ(At(Draw(), 440, 360), BottomRight);

    Quad unknown;
    // The mesh names one material, so index 5 has nothing to refer to. Unlike bad vertices, this
    // makes loading itself fail.
    unknown.drawing.lists[0].material = 5;
    const ByteWriter record = ByteWriter(unknown.mesh).Append(unknown.drawing);
    DataReader_Z in = ReadFrom(record);
    // Loaded directly from a reader that the test holds, so that it can be asked afterwards
    // whether reading failed.
    gData.ClassMgr->NewObject("Mesh_Z").Get()->Load(in);
    EXPECT_TRUE(in.IsFailed());
}

TEST_F(MeshDrawing, ListsKeepTheirVerticesAndHiddenOnesAreLeftOut) {
    Load("Material_Z", "HIDDEN", MaterialWriter{.renderFlags = RenderFlag::NotDrawn});
    Quad quad;
    quad.mesh.materials = {"PAINT", "HIDDEN"};
    const MeshDrawingWriter::List list = quad.drawing.lists[0];
    // The third list uses material 1, HIDDEN, and the others material 0. That leaves three draws.
    quad.drawing.lists = {list, list, {list.commands, 1}, list};
    Show(quad);
    // The first frame converts the vertices. The count is taken after it, so any further
    // conversion in the second frame would show.
    Draw();
    std::vector<DrawRecord> draws;
    // Draws are noted in this vector until recordDraws gets a null pointer. The vector must live
    // until then.
    recordDraws(&draws);
    const GraphicsCounts before = graphicsCounts();
    Draw();
    recordDraws(nullptr);
    EXPECT_EQ(draws.size(), 3u) << "the hidden one is left out";
    EXPECT_EQ(graphicsCounts().convertedVertices, before.convertedVertices) << "kept from the frame before";
}

TEST_F(MeshDrawing, ComesBackWithItsData) {
    const Quad quad;
    Object_Z& mesh = *Show(quad).GetObject();
    Draw();
    // The node stays in the scene and still refers to the mesh, which now has nothing to draw.
    // Loading the record into the same object brings it back without touching the node.
    mesh.Clean();
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    LoadRecord(mesh, ByteWriter(quad.mesh).Append(quad.drawing));
    mesh.EndLoad();
    mesh.AfterEndLoad();
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft);
}

TEST_F(MeshDrawing, AFadingMeshHidesItsOwnBack) {
    // Two quads of one mesh, the far one larger.
    Quad quad;
    quad.mesh.vertices.insert(quad.mesh.vertices.end(),
                              {{1.5f, 1.5f, 1}, {-1.5f, 1.5f, 1}, {1.5f, -1.5f, 1}, {-1.5f, -1.5f, 1}});
    // Indices 4 to 7 are the four corners added above, one unit further from the camera. They go
    // into the same list as the near quad, so sorting whole lists couldn't separate the two.
    quad.drawing.lists[0].commands.Strip({{4, 0, 3}, {5, 0, 3}, {6, 0, 3}, {7, 0, 3}});
    Node_Z& node = Show(quad);
    Draw();
    auto* data = static_cast<ObjectDatas_Z*>(
        Load("MeshData_Z", "QUAD_DATA", MeshDataWriter{.object = {.color = {1, 1, 1, 0.5f}}}));
    // The alpha of 0.5 belongs to the node's data, not to the material, which stays opaque.
    node.SetObjectDatas(ObjectDatas_ZHdl(data->GetHandle()));
    std::vector<DrawRecord> draws;
    recordDraws(&draws);
    const Picture picture = Draw();
    recordDraws(nullptr);
    const u8* pixel = picture.At(200, 120);
    // Over black, the top left colour gives 255 / 2 = 128 in red and 128 / 2 = 64 in blue. The far
    // quad showing through would change these values.
    EXPECT_NEAR(pixel[0], 128, 3) << "half of the near quad alone";
    EXPECT_NEAR(pixel[2], 64, 3);
    ASSERT_EQ(draws.size(), 2u);
    // The list is drawn twice. The first pass fills only the depth, and the second blends the
    // colour in without writing depth, so only the nearest surface gets through.
    EXPECT_FALSE(draws[0].pixels.colorWrite);
    EXPECT_TRUE(draws[0].pixels.depthWrite);
    EXPECT_FALSE(draws[1].pixels.depthWrite);
    EXPECT_EQ(draws[1].pixels.blend, GXBlendMode::Blend);
}

TEST_F(MeshDrawing, MaterialsDecideWhenAListIsDrawn) {
    // The lowest flag bit, a material code, changes nothing here. Whatever is blended also has
    // both its sides drawn, even without TwoSided.
    const struct {
        u32 flags;
        f32 opacity;
        s32 draws;
        bool blended, twoSided;
    } Cases[] = {{0, 1, 1, false, false},  {RenderFlag::TwoSided, 1, 1, false, true},
                 {1, 1, 1, false, false},  {1 | RenderFlag::TwoSided, 1, 1, false, true},
                 {0, 0.5f, 1, true, true}, {RenderFlag::Add, 1, 1, true, true}};
    Show(Quad());
    for (const auto& c : Cases) {
        // The record replaces everything in the material, so the bitmap has to be named again.
        LoadRecord(*paint, MaterialWriter{.opacity = c.opacity, .renderFlags = c.flags, .bitmaps = {"QUARTERS"}});
        paint->EndLoad();
        std::vector<DrawRecord> draws;
        Draw();
        recordDraws(&draws);
        Draw();
        recordDraws(nullptr);
        // An assertion that ends the test, as the next lines read the first draw.
        ASSERT_EQ(draws.size(), size_t(c.draws)) << c.flags;
        EXPECT_EQ(draws[0].pixels.blend == GXBlendMode::Blend, c.blended) << c.flags;
        EXPECT_EQ(draws[0].pixels.cull == GXCullMode::None, c.twoSided) << c.flags;
    }
}

/// A mesh that also casts a shadow.
struct Caster : Object_Z {
    explicit Caster(MeshGC_Z& mesh) : mesh(mesh) { sphere = mesh.GetSphere(), flags = ObjectFlag::Draws; }
    // The data comes from the node and holds the volume from which the shadow is cast.
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override {
        mesh.Draw(info, data);
        mesh.DrawCastingShadow(info, data);
    }
    // Not owned. The mesh must outlive the caster, and reloading it changes what the caster draws.
    MeshGC_Z& mesh;
};

TEST_F(MeshDrawing, CastsItsShadowOnTheFloorBelow) {
    // A floor seen from above, and a board over its middle.
    stage.sun.Values = {.Direction = VEC3F_UP, .Ambient = VEC3F_HALF};
    stage.Look({0, 3, -5}, VEC3F_NULL);
    Quad floor;
    floor.mesh.vertices = {{4, 0, 4}, {-4, 0, 4}, {4, 0, -4}, {-4, 0, -4}};
    floor.drawing.normals = {VEC3F_UP};
    floor.mesh.materials = {"WHITE"};
    Load("Material_Z", "WHITE", MaterialWriter{});
    Show(floor, "FLOOR");

    Quad board;
    board.mesh.vertices = {{0.5f, 0, 0.5f}, {-0.5f, 0, 0.5f}, {0.5f, 0, -0.5f}, {-0.5f, 0, -0.5f}};
    board.drawing.normals = {VEC3F_UP};
    // The volume below has 12 triangles and so 12 * 3 / 2 = 18 edges. 40 leaves enough room for
    // them, while the 2 used further down doesn't.
    board.mesh.shadowSize = 40;
    // The volume: a flat box.
    MeshDataWriter volume{.vertices = {{-0.5f, 0, -0.5f},
                                       {0.5f, 0, -0.5f},
                                       {0.5f, 0, 0.5f},
                                       {-0.5f, 0, 0.5f},
                                       {-0.5f, -0.1f, -0.5f},
                                       {0.5f, -0.1f, -0.5f},
                                       {0.5f, -0.1f, 0.5f},
                                       {-0.5f, -0.1f, 0.5f}},
                          .triangles = {{0, 2, 1},
                                        {0, 3, 2},
                                        {4, 5, 6},
                                        {4, 6, 7},
                                        {0, 1, 5},
                                        {0, 5, 4},
                                        {1, 2, 6},
                                        {1, 6, 5},
                                        {2, 3, 7},
                                        {2, 7, 6},
                                        {3, 0, 4},
                                        {3, 4, 7}}};
    MeshGC_Z& mesh = Make(board, "BOARD");
    auto& caster = *stage.world.Enter(new Caster(mesh), "CASTER").Get();
    // The board hangs 0.6 above the floor, with the light straight overhead, so its shadow falls
    // around the origin.
    Node_Z& node = stage.Place("BOARD_NODE", {0, 0.6f, 0}, caster);
    node.SetObjectDatas(ObjectDatas_ZHdl(Load("MeshData_Z", "VOLUME", volume)->GetHandle()));
    Draw();
    Draw();

    const Picture picture = Draw();
    EXPECT_GT(picture.At(320, 300)[0], 250);
    // The line from the camera to the origin is at height 0.6 when z is -1, and the board only
    // reaches to z = -0.5. So the middle of the screen shows the floor in the shadow and not the
    // board.
    EXPECT_LT(picture.At(320, 240)[0], 235);

    // Now there isn't enough room for the shadow's edges and faces. So the board casts no shadow at all.
    board.mesh.shadowSize = 2;
    // Loaded into the same mesh, to which the caster holds a reference, so the scene needs no
    // other change.
    LoadRecord(mesh, ByteWriter(board.mesh).Append(board.drawing));
    EXPECT_GT(Draw().At(320, 240)[0], 250);
}

TEST(Textures, LiveAsLongAsTheyAreDrawn) {
    Stage stage;
    TextureManager_Z& textures = *gData.TextureMgr;
    const auto bind = [&](Bitmap_Z& bitmap) {
        textures.LoadTexture(&bitmap, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat, GXTexMapID::Map0);
    };
    Bitmap_Z a(4, 4, BitmapFormat::RGB565), b(4, 4, BitmapFormat::RGB565);
    bind(a);
    // Binding a texture again takes no second slot, so the count is 2 after three calls.
    bind(a);
    bind(b);
    EXPECT_EQ(textures.GetNbTextures(), 2);
    textures.BeginRender();
    bind(a);
    // Only `a` was bound since BeginRender, so `b` loses its slot, which its own slot number of -1
    // shows.
    textures.Minimize();
    EXPECT_EQ(a.GetTextureSlot(), 0);
    EXPECT_EQ(b.GetTextureSlot(), -1);
    {
        Bitmap_Z c(4, 4, BitmapFormat::RGB565);
        bind(c);
        // Gives up slot 0 while `c` still holds its own, so `b` gets the slot that `a` had.
        a.Invalidate();
        bind(b);
        EXPECT_EQ(b.GetTextureSlot(), 0) << "the lowest free slot";
    }
    // `c` gave back its slot when it was destroyed, and `a` was invalidated. Only `b` is left.
    EXPECT_EQ(textures.GetNbTextures(), 1);
    textures.Minimize();
    // `b` was bound since the last BeginRender. Two calls with no bind in between remove it as
    // well.
    textures.Minimize();
    EXPECT_EQ(textures.GetNbTextures(), 0);
}

} // namespace
