// Patches, turning shapes, flares and the sky, from their records to the pixels on the screen.
#include "DrawInfo_Z.h"
#include "Flare_Z.h"
#include "NodeWriter.h"
#include "RotShape_Z.h"
#include "Scenery.h"
#include "Stage.h"
#include "SurfaceCache_Z.h"
#include "Warp_Z.h"

namespace {

// Provides two pictures and a camera 4 units in front of the origin, where one unit covers about
// 171 pixels. The helpers turn a record into an object on a node of the stage, so that a test only
// has to draw and look at pixels.
struct SceneryDrawing : testing::Test {
    Stage stage;

    SceneryDrawing() {
        LoadResource("Bitmap_Z", "WHITE", Paint([](u32, u32) { return BitmapWriter::Pixel{255, 255, 255}; }));
        // Red marks the left half, green the upper half, and blue is everywhere. So each quarter
        // has a colour of its own, and a mirrored or turned picture is noticed.
        LoadResource("Bitmap_Z", "QUARTERS", Paint([](u32 x, u32 y) {
                         return BitmapWriter::Pixel{u8(x < 8 ? 255 : 0), u8(y < 8 ? 255 : 0), 255};
                     }));
        stage.Look({0, 0, -4}, VEC3F_NULL);
    }
    static BitmapWriter Paint(BitmapWriter::Pixel (*at)(u32, u32)) {
        BitmapWriter bitmap(16, 16);
        // Counts through the 16 by 16 pixels row by row: i = 35 is column 3 of row 2.
        for (u32 i = 0; i < 256; ++i) bitmap.SetPixel(i % 16, i / 16, at(i % 16, i / 16));
        return bitmap;
    }
    /// A material that shows its picture unchanged, whatever the light.
    static MaterialWriter Glowing(const char* picture, u32 renderFlags = 0) {
        // Without a diffuse colour, lamps and sun add nothing. An emissive colour of one half is
        // enough for full brightness: a white picture has to reach at least 200 in the test of the
        // bent patches.
        return {.diffuse = VEC3F_NULL, .emissive = VEC3F_HALF, .renderFlags = renderFlags, .bitmaps = {picture}};
    }
    Node_Z& Show(const char* cls, ObjectHeader header, const ByteWriter& record, const Vec3f& place = VEC3F_NULL) {
        Node_Z& node = stage.Place((header.name + "_NODE").c_str(), place, LoadObject<Object_Z>(cls, header, record));
        // Gives the node data of its own, which a test can change without touching the object's
        // default data. The object has to be on the node before that.
        node.BuildNonShared();
        return node;
    }
    Node_Z& ShowShapes(const RotShapeWriter& shapes) {
        // The data comes first, because the header of the shapes refers to it by name.
        LoadResource("RotShapeData_Z", "SHAPES_DATA", shapes.GetData());
        return Show("RotShape_Z", {.name = "SHAPES", .defaultData = "SHAPES_DATA"}, shapes);
    }
    Node_Z& ShowFlare(const FlareWriter& flare, u32 flags = 0) {
        LoadResource("FlareData_Z", "FLARE_DATA", ObjectDataWriter{.flags = flags});
        Node_Z& node =
            Show("Flare_Z", {.name = "FLARE", .defaultData = "FLARE_DATA", .flags = ObjectFlag::Draws | flags}, flare,
                 {2, 0, 8});
        // A half turn that reverses the z axis. The flare then faces the camera, which looks along
        // +z.
        node.SetRotation({0, 1, 0, 0});
        return node;
    }
};

/// Which of red, green and blue are bright in that pixel: "rgb" is white, "" black.
std::string At(const Picture& picture, u32 x, u32 y) {
    std::string bright;
    for (s32 i = 0; i < 3; ++i)
        if (picture.At(x, y)[i] > 100) bright += "rgb"[i];
    return bright;
}
/// The colours across the middle of the picture, from left to right.
std::string Across(const Picture& picture) {
    std::string seen;
    // A colour is added only if the text doesn't end with it already, so a run of equal pixels
    // counts once. Black is an empty string, which every text ends with, so gaps leave no trace. A
    // colour that is the end of the one before it, such as "b" after "gb", is swallowed too.
    for (u32 x = 0; x < FrameWidth; ++x)
        if (!seen.ends_with(At(picture, x, 240))) seen += At(picture, x, 240);
    return seen;
}
/// The colours around the middle of the view, clockwise from the top left.
std::string Quarters(const Picture& p) {
    // Black quarters are empty, so a view without anything gives just the three spaces.
    return At(p, 280, 200) + " " + At(p, 360, 200) + " " + At(p, 360, 280) + " " + At(p, 280, 280);
}
constexpr char UprightQuarters[] = "rgb gb b rb";

// The corners run clockwise from the top left as seen from -z, because +x is on the left there.
Sheet Panel(f32 half) { return Sheet::Flat({half, half, 0}, {-half, half, 0}, {-half, -half, 0}, {half, -half, 0}); }

} // namespace

// The sheet consists of four patches, one for each quarter of the picture. Their divided form is
// kept in the surface cache, whose counts show when it is made and when it is freed.
TEST_F(SceneryDrawing, PatchesShowTheirPictureFromTheFront) {
    LoadLook("PAINT", Glowing("QUARTERS"));
    SurfaceWriter wall;
    wall.AddSheet(Panel(1), {.animation = "PAINT"});
    Show("Surface_Z", wall.GetHeader("WALL"), wall);
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);
    EXPECT_EQ(gData.SurfaceCache->GetState().used, 4);

    // From behind, the patches aren't drawn, but the cache still holds them for this pass.
    stage.Look({0, 0, 4}, VEC3F_NULL);
    EXPECT_EQ(Quarters(stage.Draw()), "   ");
    EXPECT_EQ(gData.SurfaceCache->GetState().used, 4);
    stage.Draw();
    EXPECT_EQ(gData.SurfaceCache->GetState().total, 0) << "the third pass frees patches that aren't drawn";
    // The cache is empty now, so the patches have to be divided anew and must look as before.
    stage.Look({0, 0, -4}, VEC3F_NULL);
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);
}

TEST_F(SceneryDrawing, BentPatchesMeetWithoutCracksAndAreDividedOnce) {
    // Two-sided, so that a patch left out because of its facing can't pass for a crack.
    LoadLook("PAINT", Glowing("WHITE", RenderFlag::TwoSided));
    Sheet cloth = Panel(6);
    // The capture copies the flat function before the assignment replaces it. Calling
    // `cloth.place` inside would make the function call itself.
    cloth.place = [flat = cloth.place](f32 u, f32 v) {
        return flat(u, v) + VEC3F_FRONT * (0.5f * std::sin(17 * u + 11 * v));
    };
    SurfaceWriter wall;
    wall.AddSheet(cloth, {.animation = "PAINT"});
    Node_Z& node = Show("Surface_Z", wall.GetHeader("WALL"), wall);
    const Picture picture = stage.Draw();
    s32 cracks = 0;
    // The cloth is much larger than the view, so every pixel must be white. One byte of the four
    // that make up a pixel is enough to tell.
    for (size_t i = 0; i < picture.pixels.size(); i += 4) cracks += picture.pixels[i] < 200;
    EXPECT_EQ(cracks, 0);
    // 256 is two banks of 128, and 144 patches don't fit into one.
    EXPECT_EQ(gData.SurfaceCache->GetState().total, 256) << "144 patches take a second bank";

    const u64 converted = graphicsCounts().convertedVertices;
    stage.Draw();
    // Dividing the 144 patches again would convert far more vertices than this.
    EXPECT_LT(graphicsCounts().convertedVertices - converted, 16u);

    Object_Z* surface = node.GetObject();
    // The node lets go of the surface before it is deleted, so the pointer has to be fetched
    // beforehand. Deleting the surface must give its places in the cache back.
    node.SetObject(nullptr);
    stage.world.Delete(surface->GetHandle());
    EXPECT_EQ(gData.SurfaceCache->GetState().used, 0);
}

TEST_F(SceneryDrawing, PatchesInHiddenZonesAreLeftOut) {
    LoadLook("PAINT", Glowing("QUARTERS"));
    SurfaceWriter wall;
    wall.AddSheet(Panel(1), {.animation = "PAINT"});
    // Only zone 2 is hidden. Patch 0 lies in no other zone and disappears. Patch 1 also lies in
    // zone 3 and stays. Patch 2 names a zone beyond the four bits of the array, which counts as
    // visible, and patch 3 is left as it was written.
    wall.patches[0].zones = {2}, wall.patches[1].zones = {2, 3}, wall.patches[2].zones = {999};
    Object_Z& surface = LoadObject<Object_Z>("Surface_Z", wall.GetHeader("WALL"), wall);
    BitArray_Z hidden(4);
    hidden.ClearAllBits(), hidden.SetBit(2);
    // The surface is on no node of its own. It is drawn from here, so that the hidden zones can be
    // put into the info first.
    stage.WhenDrawing("PLACE", [&](DrawInfo_Z& info) {
        info.occludedZones = &hidden;
        surface.Draw(info, nullptr);
    });
    EXPECT_EQ(Quarters(stage.Draw()), " gb b rb");
}

TEST_F(SceneryDrawing, ShapesTurnToTheCameraAndHideOneByOne) {
    LoadLook("PAINT", Glowing("QUARTERS"));
    // There are so many shapes that the numbers of the last one's corners don't fit into a byte.
    RotShapeWriter shapes{.shapes = std::vector<RotShapeWriter::Shape>(65, {{0, 9, 0}, 0.01f, 0.01f, 0}),
                          .animations = {"PAINT"}};
    // With four corners to a shape, those of shape 64 have the numbers 256 to 259.
    shapes.shapes[64] = {VEC3F_NULL, 1, 1, -1};
    Node_Z& node = ShowShapes(shapes);
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);
    // The picture must look the same from here, although the camera has moved around the shape and
    // up.
    stage.Look({3, 1, 2}, VEC3F_NULL);
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);
    stage.Look({0, 4, 0.2f}, VEC3F_NULL);
    EXPECT_EQ(Quarters(stage.Draw()), "   ") << "upright, so edge on from above";

    // A shape that isn't upright also tilts towards the camera, so the same view from above now
    // shows it in full.
    shapes.upright = false;
    LoadRecord(*node.GetObject(), shapes);
    node.GetObject()->EndLoad();
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);

    // -1 hides all shapes, but only in the node's own data. The default data, which other nodes
    // could share, must stay as it was.
    node.GetObjectDatas()->HideObject(-1);
    EXPECT_EQ(Quarters(stage.Draw()), "   ");
    EXPECT_FALSE(static_cast<RotShapeData_Z*>(node.GetObject()->GetDefaultDatas().Get())->IsHidden(64));
    node.GetObjectDatas()->UnHideObject(64);
    EXPECT_EQ(Quarters(stage.Draw()), UprightQuarters);

    // There is one material, so number 1 is out of range. A single bad shape keeps the whole
    // object from being drawn, even shape 64, which is fine and not hidden.
    shapes.shapes[3].material = 1;
    LoadCutRecord(*node.GetObject(), shapes, 0);
    EXPECT_EQ(Quarters(stage.Draw()), "   ") << "a material that isn't there";
}

TEST_F(SceneryDrawing, AHaloDisappearsWhenItsMiddleIsHidden) {
    LoadLook("HALO", Glowing("WHITE", RenderFlag::Add | u32(MaterialCode::Halo)));
    ShowShapes({.shapes = {{{0, 0, 10}, 6, 6, -6}}, .animations = {"HALO"}, .upright = false});
    EXPECT_EQ(At(stage.Draw(), 180, 240), "rgb");
    // The post covers about 76 pixels to each side of the middle, so it hides the halo's centre
    // but not x = 180. If that pixel goes dark, the halo as a whole was left out.
    stage.AddBlock("POST", {0, 0, 6}, {0, 0, 0, 1});
    EXPECT_EQ(At(stage.Draw(), 180, 240), "");
}

TEST_F(SceneryDrawing, AFlareRunsThroughTheMiddleWhileItsSourceIsSeen) {
    LoadLook("GLINT", Glowing("WHITE", RenderFlag::Add));
    // The second value places an element on the line through the source and the middle of the
    // view: 1 is at the source, 0 in the middle, and -0.5 half as far on the other side.
    Node_Z& node = ShowFlare({.elements = {{"GLINT", 1, 0.02f, {1, 0, 0, 1}},
                                           {"GLINT", 0, 0.02f, {0, 1, 0, 1}},
                                           {"GLINT", -0.5f, 0.02f, {0, 0, 1, 1}}}});
    const auto across = [&] { return Across(stage.Draw()); };
    EXPECT_EQ(across(), "rgb");
    // Now the source is to the right of the line of sight, which reverses the order.
    stage.Look({4, 0, -4}, {4, 0, 0});
    EXPECT_EQ(across(), "bgr");
    stage.Look({2, 0, 12}, {2.5f, 0, 0});
    EXPECT_EQ(across(), "") << "from behind";
    stage.Look({2, 0, 7.1f}, {2.5f, 0, 20});
    EXPECT_EQ(across(), "") << "too near";

    stage.Look({0, 0, -4}, VEC3F_NULL);
    // The post's front is at z = 4. The line from the camera to the source passes there at x =
    // 1.33, inside the post's range from 0.5 to 2.5. The middle of the view stays free, so the
    // green element could still be drawn if elements were hidden one by one.
    stage.AddBlock("POST", {1.5f, 0, 5}, {0, 0, 0, 1});
    stage.WhenDrawing("ASKS", [&](DrawInfo_Z& info) {
        Vec4f position, direction;
        f32 facing, inverseDepth, scale;
        // The flare is asked outside the drawing of its own node, so the info has to name that
        // node.
        info.node = &node;
        ASSERT_TRUE(static_cast<Flare_Z*>(node.GetObject())
                        ->GetFlareParams(info, position, direction, &facing, &inverseDepth, &scale));
        // The camera at z = -4 and the flare at z = 8 are 12 apart in depth and 2 sideways.
        // `facing` is the cosine of the angle between the flare's axis and the line to the camera,
        // about 0.986.
        EXPECT_NEAR(inverseDepth, 1 / 12.0f, 1e-5f);
        EXPECT_NEAR(facing, 12 / std::hypot(12.0f, 2.0f), 1e-4f);
    });
    EXPECT_EQ(across(), "") << "behind the post";
}

TEST_F(SceneryDrawing, AMaskedFlaresFirstElementShapesAllButTheSecond) {
    for (const char* name : {"MASK", "PLAIN", "MASKED"}) LoadLook(name, Glowing("WHITE"));
    ShowFlare({.elements = {{"MASK", 0, 0.04f, {1, 0, 0, 1}},
                            {"PLAIN", 0, 0.1f, {0, 1, 0, 1}},
                            {"MASKED", 0, 0.1f, {0, 0, 1, 1}}}},
              ObjectFlag::MaskedFlare);
    const Picture picture = stage.Draw();
    // From left to right: green, green with blue inside the small mask, and green again. The
    // mask's own red never shows, and the large blue element is cut down to the mask's size.
    EXPECT_EQ(Across(picture), "ggbg");
    EXPECT_GT(picture.At(320, 240)[2], 200);
}

TEST_F(SceneryDrawing, TheSkyAndItsSceneStayBehindTheWorld) {
    LoadLook("DUSK", Glowing("WHITE"));
    // The hill belongs to the sky's scene. So the crate must cover it, although the hill is nearer to the camera.
    Node_Z& hill = LoadResource<Node_Z>("Node_Z", "HILL", NodeWriter{.translation = {0, 0, 4}});
    // Both blocks are placed far behind the cameras, so their own nodes never show. What is seen
    // comes from the hill and from the direct call that draws the crate.
    Block &grass = stage.AddBlock("GRASS", {0, 0, -50}, {0, 1, 0, 1}),
          &crate = stage.AddBlock("CRATE", {0, 0, -50}, {1, 0, 0, 1});
    for (Block* block : {&grass, &crate}) block->paint.SetEmissive(VEC3F_HALF);
    hill.SetObject(&grass);
    hill.Changed();
    WarpWriter record{.root = "HILL"};
    for (auto& face : record.faces) face = "DUSK";
    Warp_Z& sky = LoadResource<Warp_Z>("Warp_Z", "SKY", record);
    sky.LoadDone();
    stage.WhenDrawing("WORLD", [&](DrawInfo_Z& info) {
        // The sky gets a copy, so whatever it changes there can't reach the crate. It is drawn
        // first, and the world goes over it.
        DrawInfo_Z around = info;
        sky.Draw(around);
        crate.Draw(info, nullptr);
    });
    const auto across = [&] {
        const Picture picture = stage.Draw();
        return At(picture, 20, 240) + " " + At(picture, 140, 240) + " " + At(picture, 320, 240);
    };
    stage.Look({0, 0, -10}, VEC3F_NULL);
    // The hill's face is 3 units from the camera and reaches about 228 pixels to each side, the
    // crate's 9 units and 76 pixels. So x = 20 shows the sky, x = 140 the hill and x = 320 the
    // crate.
    EXPECT_EQ(across(), "rgb g r");
    stage.Look({30, 0, -10}, {30, 0, 0});
    EXPECT_EQ(across(), "rgb g g") << "only the crate is left behind";

    constexpr s32 FaceAhead = 0;
    // Leaving out all faces or just the one ahead turns the sky black at x = 20. The hill must
    // stay in both cases.
    for (u32 flags : {u32(Warp_Z::NoFaces), u32(Warp_Z::FaceHidden << FaceAhead)}) {
        record.flags = flags;
        LoadRecord(sky, record);
        sky.EndLoad();
        EXPECT_EQ(across(), " g g") << flags;
    }
}
