// Meshes from their records to the picture.
#include "DisplayListWriter.h"
#include "MaterialWriter.h"
#include "MeshWriter.h"
#include "ObjectHeader.h"
#include "Records.h"
#include "Stage.h"
#include "TextureManager_Z.h"
#include <cstdlib>

namespace {

/// Two units wide and high, facing -z, with the whole picture on it: top left is at +x, +y.
struct Quad {
    // The material is found by name, so the fixture has to load PAINT before the quad is drawn.
    MeshWriter mesh{.vertices = {{1, 1, 0}, {-1, 1, 0}, {1, -1, 0}, {-1, -1, 0}}, .materials = {"PAINT"}};
    // Vertex 0 at +x, +y gets coordinate (0, 0), the picture's top left. The middle index of a
    // corner is 0 throughout, because one normal serves them all.
    MeshDrawingWriter drawing{.coordinates = {{0, 0}, {1, 0}, {0, 1}, {1, 1}},
                              .normals = {{0, 0, -1}},
                              .lists = {{DisplayListWriter().Strip({{0, 0, 0}, {1, 0, 1}, {2, 0, 2}, {3, 0, 3}})}}};
};

struct MeshDrawing : testing::Test {
    Stage stage;
    Material_Z* paint = nullptr;

    MeshDrawing() {
        BitmapWriter quarters(16, 16);
        for (u32 i = 0; i < 256; ++i) {
            const u32 x = i % 16, y = i / 16;
            // Red marks the left half and green the upper half: top left is (255, 255, 128),
            // bottom right (0, 0, 128). The constant blue keeps each quarter apart from the black
            // background.
            quarters.SetPixel(x, y, {u8(x < 8 ? 255 : 0), u8(y < 8 ? 255 : 0), 128});
        }
        Load("Bitmap_Z", "QUARTERS", quarters);
        paint = static_cast<Material_Z*>(Load("Material_Z", "PAINT", MaterialWriter{.bitmaps = {"QUARTERS"}}));
        stage.sun.Values.Direction = VEC3F_BACK;
        stage.Look({0, 0, -4}, {0, 0, 0});
    }

    // Takes an object through the steps of loading in their order. What a record names should be
    // loaded before it, as the bitmap is before PAINT.
    BaseObject_Z* Load(const char* cls, const char* name, const ByteWriter& record) {
        BaseObject_Z* object = gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(name)).Get();
        LoadRecord(*object, record);
        object->EndLoad();
        object->AfterEndLoad();
        return object;
    }
    // The mesh and its drawing data form one record, one after the other. The object is returned
    // so that a test can hide, empty or refill it.
    Object_Z& Show(const Quad& quad, const char* name = "QUAD", const Vec3f& place = VEC3F_NULL) {
        auto* mesh = static_cast<Object_Z*>(Load("Mesh_Z", name, ByteWriter(quad.mesh).Append(quad.drawing)));
        mesh->EnableFlag(ObjectFlag::Draws);
        stage.Place((std::string(name) + "_NODE").c_str(), place, *mesh);
        return *mesh;
    }
    Picture Draw() {
        const Picture picture = stage.Draw();
        // The file is named after the test, so a later picture of the same test replaces an
        // earlier one.
        if (const char* folder = std::getenv("PICTURES"))
            writePng(picture,
                     std::filesystem::path(folder) /
                         (std::string(testing::UnitTest::GetInstance()->current_test_info()->name()) + ".png"));
        return picture;
    }
};

/// Which of the picture's colours a pixel shows.
enum Seen { Black, White, Pink, TopLeft, TopRight, BottomLeft, BottomRight, Other };
// The tolerance is for the three channels together: (254, 255, 127) is off by 2 and passes for
// TopLeft, while (250, 255, 128) is off by 5 and gives Other.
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
    // The four points lie evenly around (320, 240), one in each quarter; x = 100 is beside the
    // quad.
    EXPECT_EQ(At(lit, 200, 120), TopLeft);
    EXPECT_EQ(At(lit, 440, 120), TopRight);
    EXPECT_EQ(At(lit, 200, 360), BottomLeft);
    EXPECT_EQ(At(lit, 440, 360), BottomRight);
    EXPECT_EQ(At(lit, 100, 240), Black);

    // Now the sun shines on the back, and the side towards the camera goes dark.
    stage.sun.Values.Direction = VEC3F_FRONT;
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    paint->SetEmissive(VEC3F_HALF);
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft) << "shines by itself";
}

TEST_F(MeshDrawing, IsSeenFromWhereItsCornersRunClockwise) {
    Quad other;
    // Swapping the corners of each pair turns the winding round, while each corner keeps its place
    // and its piece of the picture.
    other.drawing.lists[0].commands = DisplayListWriter().Strip({{1, 0, 1}, {0, 0, 0}, {3, 0, 3}, {2, 0, 2}});
    Show(other);
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    stage.Look({0, 0, 4}, {0, 0, 0});
    stage.sun.Values.Ambient = VEC3F_ONE;
    // Seen from the other side, left and right change places, so the top left quarter appears at x
    // = 440 instead of 200.
    EXPECT_EQ(At(Draw(), 440, 120), TopLeft) << "from behind";

    paint->EnableRenderFlag(RenderFlag::TwoSided);
    stage.Look({0, 0, -4}, {0, 0, 0});
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft);
}

TEST_F(MeshDrawing, WhatIsMissingCanBeSeen) {
    // Searches a whole row, since the sign for a missing bitmap need not be pink at every pixel.
    const auto hasPink = [](const Picture& picture) {
        for (u32 x = 200; x < 440; ++x)
            if (At(picture, x, 200) == Pink) return true;
        return false;
    };
    Load("Material_Z", "PLAIN", MaterialWriter{});
    Load("Material_Z", "LOST", MaterialWriter{.bitmaps = {"NOWHERE"}});
    // PLAIN asks for no bitmap, LOST names one that doesn't exist, and NOBODY is a material that
    // was never loaded. Only the lost bitmap shows pink, but the quad stays visible in each case.
    const struct {
        const char* material;
        bool pink;
    } Cases[] = {{"PAINT", false}, {"PLAIN", false}, {"LOST", true}, {"NOBODY", false}};
    for (const auto& c : Cases) {
        Quad quad;
        quad.mesh.materials = {c.material};
        Object_Z& mesh = Show(quad, (std::string(c.material) + "_QUAD").c_str());
        const Picture picture = Draw();
        EXPECT_EQ(hasPink(picture), c.pink) << c.material;
        EXPECT_NE(At(picture, 200, 120), Black) << c.material;
        // The next quad stands in the same place, so this one has to go.
        mesh.DisableFlag(ObjectFlag::Draws);
    }
}

TEST_F(MeshDrawing, DamagedListsDrawWhatIsRight) {
    Quad quad;
    // The quad has only four vertices and four coordinates, so 900 and 7000 point past the end.
    // The good strip in front of them must still be drawn.
    quad.drawing.lists.push_back({DisplayListWriter().Strip({{900, 0, 0}, {1, 0, 1}, {2, 0, 2}})});
    quad.drawing.lists[0].commands.Strip({{0, 0, 0}, {1, 0, 7000}, {2, 0, 2}});
    Show(quad);
    EXPECT_EQ(At(Draw(), 440, 360), BottomRight);

    Quad unknown;
    // A list with a material that the mesh doesn't have is worse than a bad corner: here the whole
    // record is refused.
    unknown.drawing.lists[0].material = 5;
    const ByteWriter record = ByteWriter(unknown.mesh).Append(unknown.drawing);
    DataReader_Z in = ReadFrom(record);
    gData.ClassMgr->NewObject("Mesh_Z").Get()->Load(in);
    EXPECT_TRUE(in.IsFailed());
}

TEST_F(MeshDrawing, AMaterialIsBoundOnceForTheListsThatFollow) {
    Load("Material_Z", "HIDDEN", MaterialWriter{.renderFlags = RenderFlag::NotDrawn});
    Quad quad;
    quad.mesh.materials = {"PAINT", "HIDDEN"};
    const MeshDrawingWriter::List list = quad.drawing.lists[0];
    // Lists 0, 1 and 3 use PAINT and list 2 uses HIDDEN, which leaves three draws.
    quad.drawing.lists = {list, list, {list.commands, 1}, list};
    Show(quad);
    // The first picture converts the vertices, so that the recorded one can show that they are
    // kept.
    Draw();
    std::vector<DrawRecord> draws;
    recordDraws(&draws);
    const GraphicsCounts before = graphicsCounts();
    Draw();
    recordDraws(nullptr);
    EXPECT_EQ(draws.size(), 3u) << "the hidden one is left out";
    EXPECT_EQ(graphicsCounts().convertedVertices, before.convertedVertices) << "kept from the frame before";
}

TEST_F(MeshDrawing, ComesBackWithItsData) {
    const Quad quad;
    Object_Z& mesh = Show(quad);
    Draw();
    mesh.Clean();
    EXPECT_EQ(At(Draw(), 200, 120), Black);
    // The same object is filled again without NewResource, so the node that shows it needs no
    // change.
    LoadRecord(mesh, ByteWriter(quad.mesh).Append(quad.drawing));
    mesh.EndLoad();
    mesh.AfterEndLoad();
    EXPECT_EQ(At(Draw(), 200, 120), TopLeft);
}

TEST(Textures, LiveAsLongAsTheyAreDrawn) {
    Stage stage;
    TextureManager_Z& textures = *gData.TextureMgr;
    const auto bind = [&](Bitmap_Z& bitmap) {
        textures.LoadTexture(&bitmap, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat, GXTexMapID::Map0);
    };
    Bitmap_Z a(4, 4, BitmapFormat::RGB565), b(4, 4, BitmapFormat::RGB565);
    bind(a);
    // Binding the same bitmap again takes no second slot: a and b make two.
    bind(a);
    bind(b);
    EXPECT_EQ(textures.GetNbTextures(), 2);
    textures.BeginRender();
    bind(a);
    // Only a was bound since BeginRender, so b loses its slot.
    textures.Minimize();
    EXPECT_EQ(a.GetTextureSlot(), 0);
    EXPECT_EQ(b.GetTextureSlot(), -1);
    {
        Bitmap_Z c(4, 4, BitmapFormat::RGB565);
        bind(c);
        // c sits in slot 1 beside a. Invalidating a frees slot 0, which b then takes.
        a.Invalidate();
        bind(b);
        EXPECT_EQ(b.GetTextureSlot(), 0) << "the lowest free slot";
    }
    // c gave back its slot when it was destroyed, and only b is left.
    EXPECT_EQ(textures.GetNbTextures(), 1);
    textures.Minimize();
    textures.Minimize();
    EXPECT_EQ(textures.GetNbTextures(), 0);
}

} // namespace
