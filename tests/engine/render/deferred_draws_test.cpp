// Draws that wait until the scene is complete: sorting, strips, visibility, effects.
#include "DrawInfo_Z.h"
#include "Stage.h"
#include <deque>
#include <gtest/gtest.h>

namespace {

constexpr Color Red = {1, 0, 0, 1}, Green = {0, 1, 0, 1}, White = {1, 1, 1, 1};

// Compares red, green and blue but not alpha. A difference is reported without ending the test, so
// one run shows all the wrong points.
void ExpectColor(const Picture& picture, u32 x, u32 y, const GXColor& expected, s32 tolerance = 3) {
    const u8* p = picture.At(x, y);
    const GXColor seen = {p[0], p[1], p[2], 255};
    // The bytes are widened to int before the subtraction, so a difference below zero doesn't wrap
    // around.
    const auto differ = [&](u8 a, u8 b) { return std::abs(a - b) > tolerance; };
    if (differ(seen.r, expected.r) || differ(seen.g, expected.g) || differ(seen.b, expected.b))
        ADD_FAILURE() << "at " << x << ", " << y << ": " << s32(seen.r) << " " << s32(seen.g) << " " << s32(seen.b)
                      << " instead of " << s32(expected.r) << " " << s32(expected.g) << " " << s32(expected.b);
}

/// Draws a pane in camera space, in the middle of the view. With a colour of 0.5, a texture keeps its own colours.
void DrawPane(GCRenderer_Z& renderer, f32 z, const Color& color, f32 half = 1) {
    Vertex3D corners[4];
    // Bit 0 of i picks the side and bit 1 the height, which gives the zigzag order that a strip of
    // two triangles needs.
    for (s32 i = 0; i < 4; ++i) corners[i] = {{i % 2 ? half : -half, i / 2 ? -half : half, z}, 1, color, VEC2F_NULL};
    renderer.DrawStrip(corners, 2);
}

struct DeferredDraws : testing::Test {
    Stage stage{4 * TestHeap::DefaultSize}; // enough for all draws that a viewport can defer
    // Refers into the stage, which therefore has to be declared first.
    GCRenderer_Z& renderer = stage.renderer;
    DeferredDraws() {
        stage.sun.Values.Ambient = VEC3F_ONE;
        stage.Look({0, 0, 0}, {0, 0, 1});
    }
};

/// Records when it is drawn.
struct Note : BaseDisplayList_Z {
    // Keeps a reference to the log. Both the note and the log must live until the scene is drawn,
    // not just until the push.
    Note(std::string& log, char name) : log(log), name(name) {}
    void Call() override { log += name; }
    std::string& log;
    char name;
};

TEST_F(DeferredDraws, AreDrawnByGroupThenFarBeforeNear) {
    struct Push {
        char name;
        u8 order;
        f32 depth;
    };
    // Within a group the greater depth comes first, and equal depths keep the order of the pushes.
    // The group outweighs the depth: b in group 2 at depth 0 precedes a in group 11 at depth 900.
    // Of the groups 12, 13 and 14, only the draw in 12 shows up here. Depths below 0 or as large
    // as 1e30 are still sorted correctly.
    const struct {
        const char* expected;
        std::vector<Push> pushes;
    } Cases[] = {
        {"ba", {{'a', 12, 1}, {'b', 12, 5}}},
        {"abc", {{'a', 12, 3}, {'b', 12, 3}, {'c', 12, 3}}},
        {"ba", {{'a', 11, 900}, {'b', 2, 0}}},
        {"a", {{'a', 12, 1}, {'b', 13, 1}, {'c', 14, 1}}},
        {"dcba", {{'a', 12, -5}, {'b', 12, 0.5f}, {'c', 12, 65534}, {'d', 12, 1e30f}}},
        {"ab", {{'b', 19, 9}, {'a', 12, 1}}},
    };
    std::string log;
    std::vector<Push> pushes;
    // The renderer keeps pointers to the notes until it draws. A deque doesn't move its elements
    // when it grows at the end; a vector would.
    std::deque<Note> notes;
    // Registered once for all cases. It reads the list by reference, so each Draw pushes the
    // current case.
    stage.WhenDrawing("ORDER", [&](DrawInfo_Z&) {
        for (const Push& push : pushes) {
            // The group and the depth are renderer state that the next push takes over, so they
            // have to be set before it.
            renderer.PushDo(push.order);
            renderer.PushOrder(push.depth);
            renderer.PushADraw(nullptr, &notes.emplace_back(log, push.name));
        }
    });
    for (const auto& c : Cases) {
        log.clear();
        pushes = c.pushes;
        stage.Draw();
        EXPECT_EQ(log, c.expected);
    }
}

TEST_F(DeferredDraws, AChainIsDrawnWhereItsHeadIs) {
    std::string log;
    Note head(log, 'h'), tail(log, 't'), between(log, 'b'), last(log, 'l');
    stage.WhenDrawing("CHAIN", [&](DrawInfo_Z&) {
        renderer.PushDo(DrawGroup::Transparent);
        renderer.PushOrder(10);
        // An index of -1 starts a new chain. The result is the index of the draw, which the next
        // link passes on.
        const s32 chain = renderer.PushLinkedDraw(-1, nullptr, &head);
        renderer.PushOrder(5);
        renderer.PushADraw(nullptr, &between);
        renderer.PushOrder(1);
        // The inner call runs first and adds the tail as draw 2, then the outer one adds draw 3.
        // Both are pushed at depth 1 but come right after the head at depth 10, ahead of the draw
        // at depth 5.
        EXPECT_EQ(renderer.PushLinkedDraw(renderer.PushLinkedDraw(chain, nullptr, &tail), nullptr, &last), 3);
    });
    stage.Draw();
    EXPECT_EQ(log, "htlb");
}

TEST_F(DeferredDraws, AreLimited) {
    std::string log;
    Note note(log, '.');
    stage.WhenDrawing("MANY", [&](DrawInfo_Z&) {
        // The indices count up from 0 in the order of the pushes. Beyond the limit a push gives
        // -1, and the draws before it are kept, as the length of the log shows.
        for (s32 i = 0; i < MaxDeferredDraws; ++i) EXPECT_EQ(renderer.PushADraw(nullptr, &note), i);
        EXPECT_EQ(renderer.PushADraw(nullptr, &note), -1);
    });
    stage.Draw();
    EXPECT_EQ(log.size(), size_t(MaxDeferredDraws));
}

TEST_F(DeferredDraws, TransparentPanesMixWithTheThingsBehindThem) {
    stage.AddBlock("WALL", {0, 0, 20}, White);
    stage.WhenDrawing("PANES", [&](DrawInfo_Z&) {
        // Pushed from near to far, the reverse of the order in which they must be mixed. The right
        // colours can only come from sorting.
        DrawPane(renderer, 4, {1, 0, 0, 0.5f}, 0.5f);
        DrawPane(renderer, 8, {0, 0, 1, 0.5f}, 2);
        DrawPane(renderer, 30, {0, 1, 0, 0.5f}, 9);
    });
    const Picture picture = stage.Draw();
    // Each pane covers half of what is behind it. White under blue gives 128, 128, 255, and red
    // over that gives 191, 64, 128. The green pane is behind the wall here and adds nothing.
    ExpectColor(picture, 320, 240, {191, 64, 128}); // red over blue over white
    ExpectColor(picture, 390, 240, {128, 32, 64});  // red over blue over green
    ExpectColor(picture, 480, 240, {0, 64, 128});   // blue over green
    ExpectColor(picture, 510, 240, {0, 128, 0});    // green
}

TEST_F(DeferredDraws, ALongStripHasNoSeams) {
    constexpr u32 Triangles = 300;
    stage.WhenDrawing("RIBBON", [&](DrawInfo_Z&) {
        // A strip needs two vertices more than it has triangles.
        std::vector<Vertex3D> ribbon(Triangles + 2);
        for (u32 i = 0; i < ribbon.size(); ++i)
            ribbon[i] = {{f32(i) / 75 - 2, i % 2 ? 0.5f : -0.5f, 4}, 1, {0.5f, 0.5f, 0.5f, 0.5f}, VEC2F_NULL};
        renderer.DrawStrip(ribbon.data(), Triangles);
    });
    const Picture picture = stage.Draw();
    // A colour of 0.5 counts as full, and at half alpha over black it gives 128. A gap between two
    // parts of the strip would show 0, and a pixel covered twice about 191.
    for (u32 x = 30; x < 610; ++x) ExpectColor(picture, x, 240, {128, 128, 128});
}

/// A rectangle in camera space that the graphics processor draws as it is.
struct Sheet {
    struct Streams final : StreamList_Z {
        void SetVtxDesc() override { describeVertex({.position = GXSource::Direct, .color = GXSource::Direct}); }
    };
    Streams streams;
    DisplayList_Z list;

    Sheet(const Vec2f& min, const Vec2f& max, f32 z, const GXColor& color) {
        list.SetSize(96);
        list.BeginRecord();
        // The vertices go into the list because this stands between BeginRecord and EndRecord. The
        // count of 4 must match the vertices that the loop sends.
        begin(GXPrimitive::TriangleStrip, VertexFormat::ColorOnly, 4);
        for (s32 i = 0; i < 4; ++i) {
            // The graphics processor looks along negative z, whereas callers give the distance
            // ahead as a positive z.
            vertexF32(i % 2 ? max.x : min.x, i / 2 ? min.y : max.y, -z);
            vertexColor(color);
        }
        end();
        list.EndRecord();
    }
};

TEST_F(DeferredDraws, ADrawThatIsLinkedToAVisibilityQueryFadesWithIt) {
    Sheet flare({1, -0.5f}, {2, 0.5f}, 3, {255, 0, 0, 255});
    stage.WhenDrawing("FLARE", [&](DrawInfo_Z& info) {
        // The sheet is already in camera space and brings its own colours, so neither a material
        // nor a matrix may take part.
        renderer.SetActiveMaterial(nullptr);
        renderer.SetIdentity();
        renderer.SetRenderBlendOp(RenderFlag::Add);
        renderer.SetRenderContext(RenderContext::Flare);
        renderer.PushDo(DrawGroup::VizQuery);
        renderer.PushDs(DrawStateFlag::ColorWrite);
        // The index of the query serves as the head of the chain. That link is what ties the
        // brightness of the flare to the share of the query that is visible.
        renderer.PushLinkedDraw(renderer.PushVizQuery(info, {0, 0, 9}), &flare.streams, &flare.list);
    });
    Node_Z& crate = stage.Place("CRATE", VEC3F_NULL, *stage.world.Enter(new Block(Green), "CRATE_BLOCK").Get());
    // The query looks at a point straight ahead at z = 9, and the crate stands at z = 5. At x = 9
    // it leaves the point free, at x = 0 it hides it, and at x = 1 its side cuts the query in
    // half. The flare itself is farther right and is never covered.
    const struct {
        f32 crateX;
        u8 expected;
    } Cases[] = {{9, 255}, {0, 0}, {1, 128}};
    for (const auto& c : Cases) {
        crate.SetTranslation({c.crateX, 0, 5});
        crate.Changed();
        ExpectColor(stage.Draw(), 620, 240, {c.expected, 0, 0}, 10);
    }
}

TEST_F(DeferredDraws, VisibilityQueriesAreLimited) {
    stage.WhenDrawing("FLARES", [&](DrawInfo_Z& info) {
        // Queries have indices from 0 to 31, and the next one is refused with -1.
        for (s32 i = 0; i < 32; ++i) EXPECT_EQ(renderer.PushVizQuery(info, {0, 0, 9}), i);
        EXPECT_EQ(renderer.PushVizQuery(info, {0, 0, 9}), -1);
    });
    stage.Draw();
    // The second frame has to start at index 0 again, or the expectations in the callback fail.
    stage.Draw();
}

TEST_F(DeferredDraws, TheMemoryForAViewportIsFreeAgainForTheNext) {
    stage.WhenDrawing("BLOCKS", [&](DrawInfo_Z&) {
        // The three blocks fill the area exactly and lie one after the other, at 0, 100,000 and
        // 200,000.
        const s16 a = renderer.AllocBlock(100000), b = renderer.AllocBlock(100000);
        const s16 c = renderer.AllocBlock(FrameBlocks_Z::AreaSize - 200000);
        auto* const start = static_cast<u8*>(renderer.GetBlockPtr(a));
        EXPECT_EQ(renderer.GetBlockPtr(c), start + 200000);
        EXPECT_EQ(renderer.AllocBlock(1), -1) << "full to the last byte";
        renderer.FreeBlock(b);
        // The freed gap in the middle is used again, at the same address.
        EXPECT_EQ(renderer.GetBlockPtr(renderer.AllocBlock(100000)), start + 100000);
        EXPECT_EQ(renderer.GetBlockPtr(-1), nullptr);
    });
    stage.Draw();
    // Most blocks above are never freed, so a second frame only succeeds if the renderer takes
    // back the whole area in between.
    stage.Draw();
}

TEST_F(DeferredDraws, ASteadyFrameAllocatesNothing) {
    stage.WhenDrawing("PANES", [&](DrawInfo_Z& info) {
        for (s32 i = 0; i < 100; ++i) DrawPane(renderer, f32(i + 2), {0.5f, 0.5f, 0.5f, 0.1f});
        renderer.PushVizQuery(info, {0, 0, 9});
        renderer.DrawString(Vec2f(10, 10), "steady", White, 1, 1);
    });
    // Runs a frame directly on the renderer, so that the stage's own work for a picture doesn't
    // fall between the two counts. The qualified name calls the base class's Draw even if it is
    // overridden.
    const auto frame = [&] {
        renderer.BeginRender();
        renderer.Renderer_Z::Draw(0);
        renderer.EndRender(0);
    };
    stage.Draw();
    // The first frames may still allocate while buffers grow to the size they need; counting
    // starts after them.
    frame();
    const s32 before = MemManager.GetFrameNbAlloc();
    frame();
    EXPECT_EQ(MemManager.GetFrameNbAlloc(), before);
}

// ---- Effects on the whole screen

TEST_F(DeferredDraws, ShadowVolumesDarkenThePixelsThatTheyCount) {
    stage.AddBlock("WALL", {0, 0, 5}, {0.5f, 0.5f, 0.5f, 1});
    // Covers only the left half of the view, in front of the wall.
    Sheet volume({-1, -1}, {0, 1}, 2, {});
    stage.WhenDrawing("VOLUME", [&](DrawInfo_Z&) {
        using namespace DrawStateFlag;
        renderer.SetActiveMaterial(nullptr);
        renderer.SetIdentity();
        renderer.SetRenderBlendOp(RenderFlag::Add);
        renderer.PushDo(DrawGroup::ShadowVolume);
        // Without ColorWrite the volume leaves no colour of its own. It writes to alpha, and the
        // darkening is done later from there.
        renderer.PushDs(DepthTest | AlphaWrite | NoAlphaTest | KeepAlpha);
        renderer.PushADraw(&volume.streams, &volume.list, RenderContext::ShadowVolume);
    });
    const Picture picture = stage.Draw();
    // Four fifths of the wall's 128 remain in the shadow.
    ExpectColor(picture, 280, 240, {102, 102, 102});
    ExpectColor(picture, 360, 240, {128, 128, 128});
}

TEST_F(DeferredDraws, OnlyBrightThingsGlow) {
    // The camera looks along positive z, so positive x is on the left of the screen and this block
    // appears around pixel 200.
    stage.AddBlock("BRIGHT", {1.5f, 0, 8}, {0.6f, 0.6f, 0.6f, 1});
    stage.AddBlock("DIM", {-1.5f, 0, 8}, {0.3f, 0.3f, 0.3f, 1});
    renderer.EnableEffectFlag(EffectFlag::Bloom);
    const Picture picture = stage.Draw();
    // The bright block rises from 153 to 185, while the dim one stays at 0.3 x 255, about 76.
    ExpectColor(picture, 200, 240, {185, 185, 185});
    ExpectColor(picture, 440, 240, {76, 76, 76});
}

TEST_F(DeferredDraws, EachPlayersViewBlursAroundItsOwnMiddle) {
    stage.AddBlock("RED", {0, 0, 6}, Red);
    stage.AddBlock("GREEN", {0, 0, -6}, Green);
    renderer.InitViewport(2);
    stage.Look({0, 0, 0}, {0, 0, 1}, 0);
    // The second player looks the opposite way, so red belongs only to the upper view and green
    // only to the lower one.
    stage.Look({0, 0, 0}, {0, 0, -1}, 1);
    const Picture sharp = stage.Draw();
    renderer.EnableEffectFlag(EffectFlag::RadialBlur);
    const Picture blurred = stage.Draw();
    // The x of a pixel just to the right of the block; it is the same in both views.
    const u32 edge = 320 + u32(renderer.GetViewport(0).GetHSize() / 5) + 4;
    // The middle rows of the two views. The blur must spread each block's colour over its edge
    // without bringing in any of the other view's colour.
    for (u32 y : {120u, 360u}) {
        ExpectColor(sharp, edge, y, {0, 0, 0});
        const u8* seen = blurred.At(edge, y);
        EXPECT_GT(seen[y < 240 ? 0 : 1], 20);
        EXPECT_LT(seen[y < 240 ? 1 : 0], 5);
        ExpectColor(blurred, 320, y, y < 240 ? GXColor{255, 0, 0} : GXColor{0, 255, 0}, 10);
    }
}

TEST_F(DeferredDraws, TheSpecialVisionSwings) {
    for (s32 i = 0; i < 9; ++i)
        stage.AddBlock(("POST" + std::to_string(i)).c_str(), {f32(i % 3) * 5 - 5, f32(i / 3) * 4 - 4, 14}, White);
    const Picture sharp = stage.Draw();
    renderer.EnableEffectFlag(EffectFlag::SpecialVision);
    const Picture first = stage.Draw();
    for (s32 i = 0; i < 20; ++i) stage.Draw();
    const Picture later = stage.Draw();
    // The first comparison shows that the effect changes the picture at all, the second that it
    // moves with time.
    EXPECT_NE(first.pixels, sharp.pixels);
    EXPECT_NE(first.pixels, later.pixels);
    // The fifth post stands at 0, 0, and the swing must not carry it away from the middle.
    ExpectColor(later, 320, 240, {255, 255, 255}, 12);
}

} // namespace
