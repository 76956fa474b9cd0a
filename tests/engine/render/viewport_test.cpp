/*
 * Checks what the renderer and its viewports compute, by their numbers and without looking at a
 * picture. The two fixtures each set up a 640 by 480 renderer and make it the main one in `gData`.
 * `Screen` adds a console session, so that commands given as text reach that renderer. `Overlays`
 * adds a world and a string to which each sign appends its letter when drawn, so the string
 * records the order of drawing. `Renderer_Z::ScreenRatio` is static and outlives a test, so the
 * tests that depend on it set it before they divide the screen.
 */
#include "Camera_Z.h"
#include "ConsoleSession.h"
#include "DrawInfo_Z.h"
#include "ExpectInvariant.h"
#include "Light_Z.h"
#include "Renderer_Z.h"
#include "VectorMatchers.h"
#include "World.h"
#include <gtest/gtest.h>
#include <string>

namespace {

struct Screen : testing::Test {
    Screen() {
        renderer.Init(640, 480);
        // The commands work on the main renderer, so it has to be known before a test gives one.
        gData.MainRdr = &renderer;
    }
    ConsoleSession session;
    Renderer_Z renderer;
};

std::string Layout(Renderer_Z& renderer) {
    std::string text;
    for (s32 i = 0; i < renderer.GetNbViewport(); ++i) {
        s32 x, y, w, h;
        renderer.GetViewport(i).GetPosAndSize(x, y, w, h);
        // Two spaces end each viewport, including the last, so the expected texts end with them
        // too.
        text += std::to_string(x) + "," + std::to_string(y) + " " + std::to_string(w) + "x" + std::to_string(h) + "  ";
    }
    return text;
}

// Two players share a 4:3 screen one above the other, and the wider screens, from 16:10 on, side
// by side. Two pixels stay free between views: 239 + 2 + 239 = 480. Type 5 gives the same layout
// as type 2, and with three players the last quarter stays empty.
TEST_F(Screen, IsDividedAmongThePlayers) {
    const struct {
        f32 ratio; ///< the screen's aspect ratio
        const char* line;
        const char* layout;
    } Cases[] = {
        {4 / 3.0f, "SetSplitType 1", "0,0 640x480  "},
        {4 / 3.0f, "SetSplitType 2", "0,0 640x239  0,241 640x239  "},
        {4 / 3.0f, "SetSplitType 5", "0,0 640x239  0,241 640x239  "},
        {16 / 9.0f, "SetSplitType 2", "0,0 319x480  321,0 319x480  "},
        {16 / 10.0f, "SetSplitType 2", "0,0 319x480  321,0 319x480  "},
        {21 / 9.0f, "SetSplitType 2", "0,0 319x480  321,0 319x480  "},
        {16 / 9.0f, "SetSplitType 3", "0,0 319x239  321,0 319x239  0,241 319x239  "},
        {4 / 3.0f, "SetSplitType 4", "0,0 319x239  321,0 319x239  0,241 319x239  321,241 319x239  "},
    };
    for (const auto& c : Cases) {
        // The ratio has to be set first, because the command uses it to choose the layout.
        Renderer_Z::ScreenRatio = c.ratio;
        EXPECT_TRUE(gData.Cons->InterpCommand(c.line));
        EXPECT_EQ(Layout(renderer), c.layout) << c.line;
    }
}

TEST_F(Screen, QualityCommandsKeepTheirNumbersInRange) {
    const struct {
        const char* line;
        bool result;
        // Names the setting that the command should change, so one loop can check them all.
        u32 Renderer_Z::Quality::*setting;
        u32 value;
    } Cases[] = {
        {"SetLIghtingType 9", true, &Renderer_Z::Quality::lightingType, 4},
        {"SetTExtureFiltering 7", true, &Renderer_Z::Quality::textureFiltering, 3},
        {"SetTExtureFiltering lamp", false, &Renderer_Z::Quality::textureFiltering, 3},
        {"SetMaxAnisotropy 16", true, &Renderer_Z::Quality::maxAnisotropy, 16},
        {"SetMaxAnisotropy", false, &Renderer_Z::Quality::maxAnisotropy, 16},
    };
    // The cases build on each other. A command with a bad or missing number fails and must leave
    // the value of the case before: "lamp" leaves 3, and the missing number leaves 16.
    for (const auto& c : Cases) {
        EXPECT_EQ(gData.Cons->InterpCommand(c.line), c.result) << c.line;
        EXPECT_EQ(renderer.quality.*c.setting, c.value) << c.line;
    }
    // 9 is cut down to the limit of 8. The second command shows that the value can also fall
    // again.
    EXPECT_TRUE(gData.Cons->InterpCommand("SetLodRender 9"));
    EXPECT_EQ(renderer.GetLodPatchMax(), 8);
    EXPECT_TRUE(gData.Cons->InterpCommand("SetLodRender 3"));
    EXPECT_EQ(renderer.GetLodPatchMax(), 3);
}

// `waves` and the index buffer of 100 are never deleted here, so that `Shut` has something left to
// free.
TEST_F(Screen, BuffersAreFreedOnceOrWithTheRenderer) {
    VertexBuffer_Z* waves = renderer.CreateVertexBuffer(1296);
    VertexBuffer_Z* other = renderer.CreateVertexBuffer(32);
    ASSERT_TRUE(renderer.CreateIndexBuffer(100));
    renderer.DeleteIndexBuffer(renderer.CreateIndexBuffer(4));
    // 16 + 1280 is exactly the buffer's size of 1296 and still allowed. One byte more gives null.
    // Locking nothing at 0 gives the buffer's start to compare with.
    EXPECT_EQ(static_cast<u8*>(waves->Lock(16, 1280)) - static_cast<u8*>(waves->Lock(0, 0)), 16);
    EXPECT_EQ(waves->Lock(16, 1281), nullptr);
    renderer.DeleteVertexBuffer(other);
    // Deleting null is allowed, but a buffer that the renderer no longer knows must be reported.
    renderer.DeleteVertexBuffer(nullptr);
    {
        ExpectInvariant unknown;
        renderer.DeleteVertexBuffer(other);
    }
    renderer.Shut(); // the test's heap reports what is left
}

TEST_F(Screen, VerticesBuiltByCodeAreLitAndFogged) {
    LightData_Z sun;
    sun.Values = {.Direction = VEC3F_UP, .Color = {1, 0.5f, 0}, .Ambient = {0.5f, 0.25f, 0.25f}};
    // `bottom` is copied before `top` is lit, so both start out white.
    Vertex3D top = {{0, 0, 10}, 1, {1, 1, 1, 1}, VEC2F_NULL}, bottom = top;
    // The factors are for the sun's colour and for the ambient light. With a cosine of 0.6 the top
    // gets {0.6, 0.3, 0} from the sun and twice the ambient {1, 0.5, 0.5}. The sum {1.6, 0.8, 0.5}
    // is cut off at 1. The bottom is turned away and gets the ambient part alone.
    renderer.SetLightFactor(1, 2);
    renderer.ApplyDirectionalOnVertex(top, {0, 0.6f, 0.8f}, sun);
    renderer.ApplyDirectionalOnVertex(bottom, VEC3F_DOWN, sun);
    EXPECT_THAT(Vec3f(top.color), IsAt(1, 0.8f, 0.5f));
    EXPECT_THAT(Vec3f(bottom.color), IsAt(1, 0.5f, 0.5f));

    // `fog` is the fraction of the colour that is left. It falls from 1 at the distance `start` to 0 at 5 units beyond.
    for (const auto& [start, fog] : {std::pair(20.0f, 1.0f), {8, 0.6f}, {0, 0}}) {
        // The plane's value at the vertex is 51 (10 - start), and 255 means nothing but fog. A
        // start of 8 gives 102, and 1 - 102 / 255 = 0.6. A start of 20 gives a negative value and
        // one of 0 gives 510, so both ends of the range are cut off.
        renderer.ApplyFogOnVertex(top, {0, 0, 51, -51 * start});
        EXPECT_NEAR(top.fog, fog, 1e-5f) << start;
    }
}

// ---- What is drawn over a viewport

struct Sign : ManipulatorDraw_Z {
    // Keeps a reference to the fixture's string, which has to outlive the sign.
    Sign(ActivableGroup_Z group, std::string& seen, char letter) : seen(seen), letter(letter) { SetGroup(group); }
    using ManipulatorDraw_Z::Draw;
    void Draw(const DrawInfo_Z&) override { seen += letter; }
    std::string& seen;
    char letter;
};

// Registers signs with the full screen viewport and draws just that viewport, so nothing but the
// order of the signs matters.
struct Overlays : testing::Test {
    Overlays() {
        renderer.Init(640, 480);
        gData.MainRdr = &renderer;
    }
    Handle_Z<ManipulatorDraw_Z> Add(ActivableGroup_Z group, char letter) {
        Handle_Z<ManipulatorDraw_Z> sign = world.Enter<ManipulatorDraw_Z>(new Sign(group, seen, letter), "");
        renderer.GetViewport(Renderer_Z::FullScreen).RegisterManip(sign);
        return sign;
    }
    std::string Draw() {
        // Each call starts with an empty string, so a test can draw again after a change.
        seen.clear();
        DrawInfo_Z info;
        renderer.GetViewport(Renderer_Z::FullScreen).Draw(info);
        return seen;
    }
    World world;
    Renderer_Z renderer;
    std::string seen;
};

TEST_F(Overlays, AreDrawnInTheOrderOfTheirGroups) {
    Add(GroupMovie, 'm');
    auto hud = Add(GroupHud, 'h');
    Add(GroupGameMenu, 'g');
    // Registering a sign twice must not draw it twice.
    renderer.GetViewport(Renderer_Z::FullScreen).RegisterManip(hud);
    EXPECT_EQ(Draw(), "ghm");
    // The sign is deleted without being unregistered. The viewport has to notice that its handle
    // leads nowhere and skip it.
    world.Delete(hud);
    EXPECT_EQ(Draw(), "gm");
}

// A viewport holds 16 overlays. When it is full, a new one from a group that is drawn earlier is
// turned away, while one that is drawn later takes the place of another.
TEST_F(Overlays, AFullViewportKeepsTheOverlaysThatAreDrawnLast) {
    for (s32 i = 0; i < 16; ++i) Add(GroupHud, 'h');
    Add(GroupGameMenu, 'g');
    EXPECT_EQ(Draw(), "hhhhhhhhhhhhhhhh");
    Add(GroupOverlay, 'o');
    EXPECT_EQ(Draw(), "hhhhhhhhhhhhhhho");
}

// ---- What a camera sees

TEST_F(Overlays, ARoundThingIsRoundOnEveryScreenForAnyNumberOfPlayers) {
    Node_Z& eye = world.AddNode("EYE");
    eye.SetObject(world.Enter(new Camera_Z, "LENS").Get());
    for (f32 ratio : {4 / 3.0f, 16 / 10.0f, 16 / 9.0f, 21 / 9.0f}) {
        Renderer_Z::ScreenRatio = ratio;
        // The 640 by 480 pixels are stretched over the whole screen. At 16:9 a pixel is 4/3 as
        // wide as it is high, so the horizontal size in pixels has to be smaller by the same
        // factor.
        const f32 pixelWidth = ratio / (4 / 3.0f);
        for (u32 players = 1; players <= 4; ++players) {
            // Dividing the screen changes the size of the view, so the camera's proportions are
            // computed again after it for each number of players.
            renderer.InitViewport(players);
            Viewport_Z& view = renderer.GetViewport(0);
            view.SetCamera(Node_ZHdl(eye.GetHandle()));
            view.UpdateFrustrum();
            EXPECT_NEAR(view.GetHSize() * pixelWidth / view.GetVSize(), 1, 0.001f) << ratio << ", " << players;
        }
    }
}

TEST(View, TellsWhichPlanesASphereCrosses) {
    Frustrum_Z view;
    view.Near = 1, view.Far = 100;
    // A half width and half height of 1 put the side planes at 45 degrees, at x = z and y = z. The
    // sphere at {50, 0, 50} therefore has its centre on such a plane. The one at {0, 60, 50} is 10
    // / 1.41 = 7.1 away from it, more than its radius of 5.
    view.View.BuildFrustrum(Mat4x4::Identity(), VEC3F_NULL, 1, 1, view.Near, view.Far);
    const struct {
        Sphere_Z sphere;
        bool seen;
        u32 flags;
    } Cases[] = {
        {{{0, 0, 50}, 5}, true, 0},
        {{{0, 0, 2}, 0.5f}, true, 0},
        {{{0, 0, 1}, 0.5f}, true, ClipFlag::Near},
        {{{0, 0, 0.4f}, 0.5f}, false, 0},
        {{{0, 0, 98}, 5}, true, ClipFlag::Far},
        {{{0, 0, 106}, 5}, false, 0},
        {{{50, 0, 50}, 5}, true, ClipFlag::Side},
        {{{0, 60, 50}, 5}, false, 0},
    };
    for (const auto& c : Cases) {
        // Starts with all bits set, so the function also has to clear those of planes that the
        // sphere doesn't cross.
        u32 flags = 0xFF;
        EXPECT_EQ(SphereVsFrustrum(view, c.sphere, flags), c.seen) << c.sphere.Centre.x << " " << c.sphere.Centre.z;
        // For a sphere out of view, the flags aren't part of what is checked.
        if (!c.seen) continue;
        EXPECT_EQ(flags, c.flags) << c.sphere.Centre.x << " " << c.sphere.Centre.z;
    }
    // Scaled by 2, this sphere reaches the near plane.
    ClipSphere_Z clip;
    // The near plane is 1 away from the centre. A radius of 0.9 falls short of it, but 0.9 * 2 =
    // 1.8 crosses it. The centre itself isn't scaled.
    EXPECT_TRUE(SphereVsFrustrum(view, Mat4x4::Identity(), {{0, 0, 2}, 0.9f}, clip, 2));
    // Only this bit is compared, because the larger sphere crosses the side planes as well: they
    // are 1.41 away.
    EXPECT_EQ(clip.flags & ClipFlag::Near, ClipFlag::Near);
    EXPECT_FLOAT_EQ(clip.sphere.Radius, 1.8f);
}

} // namespace
