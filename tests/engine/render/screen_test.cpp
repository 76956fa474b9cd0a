// Drawing on the screen: quads, lines and the built-in text.
#include "Camera_Z.h"
#include "Stage.h"
#include "built_in_font.h"
#include <gtest/gtest.h>

namespace {

constexpr f32 Near = 1;

/// Draws over the finished scene of a viewport.
struct Overlay : ManipulatorDraw_Z {
    explicit Overlay(std::function<void()> draw) : draw(std::move(draw)) {}
    void Draw(const DrawInfo_Z&) override { draw(); }
    std::function<void()> draw;
};

// Runs drawing code as an overlay of a viewport, within a complete frame, and returns the picture.
// `renderer` refers into `stage`, so `stage` has to be declared first.
struct ScreenDrawing : testing::Test {
    Stage stage;
    GCRenderer_Z& renderer = stage.renderer;

    Picture Draw(std::function<void()> draw, s32 viewport = 0) {
        Handle_Z<Overlay> overlay = stage.world.Enter(new Overlay(std::move(draw)), "OVERLAY");
        renderer.GetViewport(viewport).RegisterManip(ManipulatorDraw_ZHdl(overlay));
        const Picture picture = stage.Draw();
        // Without this the next frame would run the function again, when the variables it refers
        // to may be gone.
        renderer.GetViewport(viewport).UnregisterManip(ManipulatorDraw_ZHdl(overlay));
        return picture;
    }
};

s32 Red(const Picture& picture, u32 x, u32 y) { return picture.At(x, y)[0]; }

TEST_F(ScreenDrawing, AFadeLiesOverTheScene) {
    stage.sun.Values.Ambient = VEC3F_ONE;
    stage.AddBlock("CRATE", {0, 0, 5}, {1, 1, 1, 1});
    stage.Look({0, 0, 0}, {0, 0, 1});
    const Picture picture = Draw([&] { renderer.DrawQuad({0, 0}, {400, 480}, {0, 0, 0, 0.75f}, 0); });
    // Black with an opacity of 0.75 leaves a quarter of the white: 255 / 4 = 64. The quad ends at
    // x = 400, so x = 410 keeps the crate's full brightness.
    EXPECT_NEAR(Red(picture, 320, 240), 64, 2);
    EXPECT_GE(Red(picture, 410, 240), 254);
}

TEST_F(ScreenDrawing, SimilarQuadsAreOneDrawAndKeepTheirOrder) {
    std::vector<DrawRecord> draws;
    const Picture picture = Draw([&] {
        // A colour value of 0.5 already gives 254 on the screen.
        for (s32 i = 0; i < 50; ++i) renderer.DrawQuad({f32(i) * 10, 0}, {f32(i) * 10 + 8, 8}, {0.5f, 0, 0, 1}, Near);
        renderer.DrawQuad({0, 20}, {8, 28}, {0.5f, 0, 0, 0.5f}, Near);
        renderer.DrawQuad({0, 20}, {8, 28}, {0.5f, 0, 0, 1}, Near);
        // Recording starts after the quads were asked for and still catches them. So they are only
        // collected at first and drawn once this function has returned.
        recordDraws(&draws);
    });
    recordDraws(nullptr);
    ASSERT_EQ(draws.size(), 3u);
    // 50 quads with four corners each. The last quad is like these but can't join them, because
    // the transparent one comes in between.
    EXPECT_EQ(draws[0].vertices, 200u);
    EXPECT_TRUE(draws[0].pixels.depthWrite);
    EXPECT_FALSE(draws[1].pixels.depthWrite) << "the transparent one";
    // The last of the 50 quads covers x from 490 to 497, and x = 499 is in the gap after it.
    EXPECT_EQ(Red(picture, 494, 4), 254);
    EXPECT_EQ(Red(picture, 499, 4), 0);
    EXPECT_EQ(Red(picture, 4, 24), 254);
}

TEST_F(ScreenDrawing, ColoursRunFromTopToBottomInsideTheirViewport) {
    renderer.InitViewport(2);
    const Picture picture = Draw(
        [&] {
            renderer.SetActiveMaterial(nullptr);
            renderer.Draw2DQuad({10, 10}, {110, 110}, {0, 0}, {1, 1}, {0.5f, 0, 0, 1}, {0, 0, 0.5f, 1}, Near);
        },
        1);
    // The lower view starts at row 241, and the quad's coordinates count from there. It covers
    // rows 251 to 350, with the even mixture halfway down.
    const u32 top = 241 + 10;
    EXPECT_EQ(Red(picture, 60, top - 1), 0);
    EXPECT_NEAR(Red(picture, 60, top), 254, 3);
    EXPECT_NEAR(Red(picture, 60, top + 50), 127, 3);
    EXPECT_NEAR(picture.At(60, top + 99)[2], 254, 3);
}

/// Expects that the picture shows exactly the pixels of the text's characters there.
void ExpectText(const Picture& picture, const char* text, u32 left, u32 top) {
    for (; *text; ++text, left += 8) {
        // The cast keeps characters above 127, such as \xE9, from becoming negative numbers.
        const Glyph glyph = builtInGlyph(u8(*text));
        for (u32 y = 0; y < 8; ++y)
            for (u32 x = 0; x < 8; ++x)
                ASSERT_EQ(Red(picture, left + x, top + y) > 0, (glyph[y] >> (7 - x) & 1) != 0)
                    << *text << " at " << x << ", " << y;
    }
}

TEST_F(ScreenDrawing, TextIsCrisp) {
    const Picture picture = Draw([&] {
        // A line break and '~' both start a new line, 10 pixels further down and at the same left
        // edge. The percent signs must appear as they are.
        renderer.DrawString(Vec2f(100, 50), "100% Crisp %s {}|^_\nsecond line~third \xE9t\xE9", COLOR_WHITE, Near, 1);
        renderer.DrawString(Vec2f(100, 100), "Large", COLOR_WHITE, Near, 3);
        renderer.DrawString(Vec2f(100, 200), "The quick brown fox jumps over the lazy dog. 0123456789", COLOR_WHITE,
                            Near, 1);
    });
    ExpectText(picture, "100% Crisp %s {}|^_", 100, 50);
    ExpectText(picture, "second line", 100, 60);
    ExpectText(picture, "third \xE9t\xE9", 100, 70);
    // At three times the size, this pixel belongs to column 0 of row 6 in the character.
    EXPECT_GT(Red(picture, 101, 119), 0) << "the foot of a large L";
}

TEST_F(ScreenDrawing, TextIsShownAtItsPointOfTheScene) {
    stage.Look({0, 0, 0}, {0, 0, 1});
    const Picture picture = Draw([&] {
        renderer.DrawString(Vec3f(1, -1, 10), "here", COLOR_WHITE);
        renderer.DrawString(Vec3f(0, 0, -1), "behind", COLOR_WHITE);
        renderer.DrawString(Vec3f(0, 0, 0), "inside", COLOR_WHITE);
        renderer.DrawString(Vec3f(0, 0, 1e9f), "beyond", COLOR_WHITE);
    });
    // "here" is at a depth of 10. The other three points lie on the line of sight, so if one of
    // them were shown, its text would begin in the middle and pull `left` and `top` away from the
    // expected place.
    const f32 unit = renderer.GetViewport(0).GetHSize() / 10;
    // The search for the smallest coordinates starts from the largest. The number of lit pixels is
    // limited by the four characters of "here", 64 pixels each.
    u32 left = 640, top = 480, lit = 0;
    for (u32 y = 0; y < 480; ++y)
        for (u32 x = 0; x < 640; ++x)
            if (Red(picture, x, y) > 0) left = std::min(left, x), top = std::min(top, y), ++lit;
    EXPECT_NEAR(left, 320 + unit, 2);
    EXPECT_NEAR(top, 240 + unit, 2);
    EXPECT_LT(lit, 4 * 64u);
}

TEST_F(ScreenDrawing, ALineRunsBetweenItsEnds) {
    // 100.5 is the middle of pixel row 100, so the line doesn't fall between two rows.
    const Picture picture = Draw([&] { renderer.DrawLine({100, 100.5f}, {200, 100.5f}, COLOR_WHITE, 0); });
    EXPECT_GT(Red(picture, 150, 100), 0);
    EXPECT_EQ(Red(picture, 210, 100), 0);
    EXPECT_EQ(Red(picture, 150, 103), 0);
}

} // namespace
