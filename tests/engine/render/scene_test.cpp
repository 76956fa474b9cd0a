// What a picture of a level shows.
#include "Camera_Z.h"
#include "Stage.h"
#include <gtest/gtest.h>

namespace {

constexpr Color Red = {1, 0, 0, 1}, Green = {0, 1, 0, 1}, Blue = {0, 0, 1, 1}, White = {1, 1, 1, 1};

/// Which of the three colours a pixel is mostly made of; '.' for black.
char Hue(const Picture& picture, u32 x, u32 y) {
    const u8* p = picture.At(x, y);
    const u8 most = std::max({p[0], p[1], p[2]});
    // Anything below 16 counts as black, so faint remains of light don't matter. A tie goes to the
    // earlier letter: white gives 'r', and equal green and blue give 'g'.
    return most < 16 ? '.' : most == p[0] ? 'r' : most == p[1] ? 'g' : 'b';
}

s32 Brightness(const Picture& picture, u32 x, u32 y) {
    const u8* p = picture.At(x, y);
    return (p[0] + p[1] + p[2]) / 3;
}

// Blocks reach 1 unit from their centre. So NEAR shows a face at z = 5 that spans x from 0 to -2,
// and it hides the right half of FAR. FAR's own face at z = 13 reaches about 53 pixels to each
// side of the middle, which leaves x = 300 blue while x = 330 is red.
TEST(Scene, ShowsThingsInTheirPlacesAndNearOnesInFront) {
    Stage stage;
    stage.AddBlock("FAR", {0, 0, 14}, Blue);
    stage.AddBlock("NEAR", {-1, 0, 6}, Red); // +z ahead, -x is to the right
    stage.AddBlock("ABOVE", {0, 5, 14}, Green);
    stage.AddBlock("BEHIND", {0, 0, -5}, Green);
    stage.Look({0, 0, 0}, {0, 0, 1});
    const Picture picture = stage.Draw();
    EXPECT_EQ(Hue(picture, 330, 240), 'r');
    EXPECT_EQ(Hue(picture, 300, 240), 'b') << "to the left of the red block";
    EXPECT_EQ(Hue(picture, 320, 20), 'g');
    // NEAR ends at about row 377, so a colour here would have to come from something that mustn't
    // be seen, such as BEHIND.
    EXPECT_EQ(Hue(picture, 320, 400), '.');

    // At a distance of 5 units, one unit covers HSize / 5 pixels.
    const f32 unit = stage.renderer.GetViewport(0).GetHSize() / 5;
    // Half the screen's width, 320, over the tangent of 25 degrees makes HSize about 686 pixels,
    // and one unit about 137.
    EXPECT_NEAR(unit, 320 / std::tan(25 * 3.14159f / 180) / 5, 0.1f);
    const u32 edge = u32(320 + 2 * unit);
    EXPECT_EQ(Hue(picture, edge - 2, 240), 'r');
    EXPECT_EQ(Hue(picture, edge + 2, 240), '.');
}

TEST(Scene, IsLitFromTheDirectionOfTheSun) {
    Stage stage;
    stage.AddBlock("CRATE", {0, 0, 0}, White);
    // The crate's upper front edge, at y = 1 and z = -1, lies exactly on the line of sight and so
    // on row 240. Row 180 is therefore on the top and row 290 on the front.
    stage.Look({0, 6, -6}, {0, 0, 0});
    const struct {
        // Points towards the sun. A face gets 255 times the cosine between this and its normal,
        // and nothing if it is turned away: {0, 0.6, -0.8} gives 153 on the top and 204 on the
        // front.
        Vec3f sun;
        f32 top, front;
    } Cases[] = {
        {VEC3F_UP, 255, 0},
        {VEC3F_BACK, 0, 255},
        {VEC3F_FRONT, 0, 0},
        {{0, 0.6f, -0.8f}, 153, 204},
    };
    for (const auto& c : Cases) {
        stage.sun.Values.Direction = c.sun;
        const Picture picture = stage.Draw();
        EXPECT_NEAR(Brightness(picture, 320, 180), c.top, 3);
        EXPECT_NEAR(Brightness(picture, 320, 290), c.front, 3);
    }
}

TEST(Scene, LampsFadeWithDistanceAndSpotsKeepToTheirCone) {
    Stage stage;
    stage.sun.Values.Color = VEC3F_NULL;
    for (s32 i = 0; i < 7; ++i) stage.AddBlock(("TILE" + std::to_string(i)).c_str(), {f32(i) * 2 - 6, 0, 12}, White);
    stage.Look({0, 0, 0}, {0, 0, 1});
    // Counts tiles from the middle one, positive to the right. Their faces are at z = 11, so one
    // unit is HSize / 11 pixels and neighbours are two units apart.
    const auto tile = [&](const Picture& picture, s32 i) {
        const f32 unit = stage.renderer.GetViewport(0).GetHSize() / 11;
        return Brightness(picture, u32(320 + f32(i) * 2 * unit), 240);
    };

    Omni_Z& lamp = stage.AddLamp("LAMP", {0, 0, 9});
    lamp.SetStart(2);
    lamp.SetEnd(8);
    const Picture point = stage.Draw();
    // Light is computed at the corners of a tile. They are d = 2.45 away from the lamp. Its strength there is
    //     2 (1 + 2) / (d (1 + d)) = 0.71
    // and the cosine of the light's angle is 2 / d = 0.816.
    EXPECT_NEAR(tile(point, 0), 255 * 0.71f * 0.816f, 3);
    EXPECT_GT(tile(point, 0), tile(point, 1));
    EXPECT_GT(tile(point, 1), tile(point, 2));
    // The lamp hangs in front of the middle tile, so both sides must get the same light.
    EXPECT_EQ(tile(point, 2), tile(point, -2));

    // As light is computed at the corners, the cone has to reach those of the middle tile, 35
    // degrees off the straight line from lamp to tiles. It has to miss the nearest corners of tile
    // 2, which are about 58 degrees off.
    lamp.EnableFlag(ObjectFlag::Spot);
    lamp.SetConeAngle(1);
    const Picture spot = stage.Draw();
    EXPECT_GT(tile(spot, 0), 50);
    EXPECT_EQ(tile(spot, 2), 0);
}

TEST(Scene, MaterialsMixWithTheThingsBehindThem) {
    const struct {
        const char* what;
        u32 flags;
        f32 opacity;
        // With P for the pane's red of 128 and W for the wall's blue of 255, half opacity gives P
        // / 2 = 64 and W / 2 = 128. Adding keeps both in full, and subtracting takes red from a
        // wall that has none, so it stays at 0. Green isn't compared.
        GXColor seen; // the colour of a dark red pane in front of a blue wall
    } Cases[] = {
        {"solid", 0, 1, {128, 0, 0}},
        {"half transparent", 0, 0.5f, {64, 0, 128}},
        {"light on light", RenderFlag::Add, 1, {128, 0, 255}},
        {"dark on light", RenderFlag::Subtract, 1, {0, 0, 255}},
        {"as strong as the wall's alpha", RenderFlag::AddByFrame, 1, {64, 0, 255}},
    };
    for (const auto& c : Cases) {
        // Each case needs a new stage, because render flags are switched on and would pile up on a
        // shared pane.
        Stage stage;
        stage.sun.Values.Ambient = VEC3F_ONE;
        stage.AddBlock("WALL", {0, 0, 10}, Blue);
        Block& pane = stage.AddBlock("PANE", {0, 0, 6}, {0.5f, 0, 0, 1});
        pane.paint.EnableRenderFlag(c.flags);
        pane.paint.SetOpacity(c.opacity);
        stage.Look({0, 0, 0}, {0, 0, 1});
        const Picture picture = stage.Draw();
        const u8* pixel = picture.At(320, 240);
        EXPECT_NEAR(pixel[0], c.seen.r, 2) << c.what;
        EXPECT_NEAR(pixel[2], c.seen.b, 2) << c.what;
    }
}

TEST(Scene, OnlyTwoSidedMaterialsShowTheirInside) {
    Stage stage;
    stage.sun.Values.Ambient = VEC3F_ONE;
    Block& room = stage.AddBlock("ROOM", {0, 0, 0}, Red);
    stage.Look({0, 0, 0}, {0, 0, 1});
    // The camera is inside the block and sees just the backs of its faces.
    EXPECT_EQ(Hue(stage.Draw(), 320, 240), '.');
    room.paint.EnableRenderFlag(RenderFlag::TwoSided);
    EXPECT_EQ(Hue(stage.Draw(), 320, 240), 'r');

    // The same must hold in a split screen. The first camera stays where it was, so only the
    // second needs to be placed.
    stage.renderer.InitViewport(2);
    stage.Look({0, 0, 0}, {0, 0, 1}, 1);
    const Picture both = stage.Draw();
    EXPECT_EQ(Hue(both, 320, 120), 'r');
    EXPECT_EQ(Hue(both, 320, 360), 'r') << "the second player";
}

/// The position of post `i` in a row that leads away from the camera, to the left.
Vec3f Post(s32 i) { return {f32(i) * 4 - 3, 0, 8.0f + f32(i) * 6}; }

TEST(Scene, FogThickensWithDistance) {
    Stage stage;
    stage.sun.Values.Ambient = VEC3F_ONE;
    for (s32 i = 0; i < 5; ++i) stage.AddBlock(("POST" + std::to_string(i)).c_str(), Post(i), Red);
    stage.Look({0, 0, 0}, {0, 0, 1});
    stage.fog.Values.Active = true;
    stage.fog.Values.Color = {0, 0, 1};
    // The 30 is the distance at which nothing but fog is left. The expected thickness below
    // divides by the same number.
    stage.fog.Values.Matrix.SetRow(3, {0, 0, 30});
    const Picture picture = stage.Draw();
    const f32 unit = stage.renderer.GetViewport(0).GetHSize();
    s32 previous = 0;
    for (s32 i = 0; i < 5; ++i) {
        // The camera sees the front of a post, 1 unit nearer than its centre.
        const f32 x = Post(i).x, z = Post(i).z - 1;
        const u8* pixel = picture.At(u32(320 - x * unit / z), 240);
        // Fog goes by the true distance and not by the depth. Post 3 tells them apart: it is 26.6
        // units away at a depth of 25, which gives 226 instead of 213, more than the tolerance of
        // 6. Post 4 is beyond 30 and tests the upper limit.
        const f32 thickness = std::min(std::sqrt(x * x + z * z) / 30, 1.0f);
        EXPECT_NEAR(pixel[2], 255 * thickness, 6) << "post " << i;
        EXPECT_GT(pixel[2], previous);
        previous = pixel[2];
    }
}

TEST(Scene, EachPlayerHasAViewOfHisOwn) {
    Stage stage;
    stage.AddBlock("RED", {0, 0, 6}, Red);
    stage.AddBlock("GREEN", {0, 0, -6}, Green);
    stage.sun.Values.Ambient = VEC3F_ONE;
    stage.renderer.InitViewport(2);
    stage.Look({0, 0, 0}, {0, 0, 1}, 0);
    stage.Look({0, 0, 0}, {0, 0, -1}, 1);
    const Picture picture = stage.Draw();
    EXPECT_EQ(Hue(picture, 320, 120), 'r');
    // The views are 239 rows high and start at rows 0 and 241, so rows 239 and 240 belong to
    // neither and stay black.
    EXPECT_EQ(Hue(picture, 320, 239), '.');
    EXPECT_EQ(Hue(picture, 320, 240), '.');
    EXPECT_EQ(Hue(picture, 320, 360), 'g');
}

// FAR is 19 units from its camera and NEAR only 3 from the other. Green can win in the middle only
// if the depths of the first view no longer count. FAR's face covers about 36 pixels each way, so
// row 200 is just outside it and keeps its red.
TEST(Scene, AFullScreenViewIsDrawnOverThePlayersViews) {
    Stage stage;
    stage.AddBlock("NEAR", {0, 0, 4}, Red);
    stage.AddBlock("FAR", {0, 0, -20}, Green);
    stage.sun.Values.Ambient = VEC3F_ONE;
    stage.Look({0, 0, 0}, {0, 0, 1}, 0);
    stage.Look({0, 0, 0}, {0, 0, -1}, Renderer_Z::FullScreen);
    const Picture picture = stage.Draw();
    EXPECT_EQ(Hue(picture, 320, 240), 'g');
    EXPECT_EQ(Hue(picture, 320, 200), 'r') << "colours stay where nothing new is drawn";
}

} // namespace
