/*
 * Small scenes are drawn through the GX calls and checked by reading back pixels, depths, counters
 * and reports. The Graphics fixture opens a headless video output and sets a plain state in which
 * one unit is one pixel, so a test changes only what it is about; Textured adds a small picture of
 * three colours. Settings and vertices go in first, a draw or a recorded list uses them, and
 * readFrame fetches the result. GXCopyDisp ends a frame: it clears it and lets changed host
 * settings take effect. The decoding and PNG tests need no fixture.
 */
#include "clock.h"
#include "graphics.h"
#include "host_settings.h"
#include "video_output.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <cstring>
#include <epoxy/gl.h>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <optional>
#include <random>
#include <string>
#include <vector>
#include <zlib.h>

// GoogleTest finds this function through the namespace of GXColor, so it has to stand outside the
// unnamed one. The plus signs turn the bytes into numbers, which would otherwise be printed as
// characters.
void PrintTo(const GXColor& c, std::ostream* out) {
    *out << "(" << +c.r << ", " << +c.g << ", " << +c.b << ", " << +c.a << ")";
}

namespace {

// The alpha left out here counts as 255. Comparing cleared pixels with Black depends on that, as
// the clear colour has an alpha of 255.
constexpr GXColor Black = {0, 0, 0}, White = {255, 255, 255}, Red = {255, 0, 0}, Green = {0, 255, 0},
                  Blue = {0, 0, 255};

constexpr GXStage VertexColorOnly = {{GXOperand::VertexColor}, {GXOperand::VertexColor}};
constexpr GXStage TextureOnly = {{GXOperand::Texture0}, {GXOperand::Texture0}};
constexpr GXStage LitOnly = {{GXOperand::LitColor}, {GXOperand::LitColor}};

constexpr u32 ScreenFormat = 4; // position and texture coordinate as floats, colour as bytes
// Its 16-bit values have 10 fractional bits, so 1024 means one unit and 20 * 1024 means 20 pixels.
constexpr u32 MeshFormat = 1;

// Global, because the report callbacks below are lambdas that capture nothing.
std::vector<std::string> reports;

// A frame to draw in, in screen pixels, with everything switched off that a test doesn't ask for.
class Graphics : public testing::Test {
protected:
    void SetUp() override {
        hostSettings().headless = true;
        startClock(ClockMode::Virtual, 50);
        // openVideo returns an empty text on success and otherwise the problem, which the failed
        // assertion then prints.
        ASSERT_EQ(openVideo("test"), "");
        reports.clear();
        setGraphicsReport([](const char* text) { reports.push_back(text); });

        defineVertexFormat(ScreenFormat, {});
        defineVertexFormat(MeshFormat, {.position = {GXAttributeType::S16, 10},
                                        .texture0 = {GXAttributeType::S16, 10},
                                        .texture1 = {GXAttributeType::S16, 10}});
        describeVertex({.position = GXSource::Direct, .color = GXSource::Direct, .texture0 = GXSource::Direct});
        // The top is 0 and the bottom FrameHeight, so y grows downwards as on the screen. Depth
        // runs from 0 to 100, so each unit away from the viewer adds 0.01 to the stored depth.
        GXSetProjection(C_MTXOrtho(0, FrameHeight, 0, FrameWidth, 0, 100));
        GXSetViewport(0, 0, FrameWidth, FrameHeight, 0, 1);
        GXSetScissor(0, 0, FrameWidth, FrameHeight);
        GXSetZScaleOffset(1, 0);
        selectMatrix(IdentitySlot);
        GXSetZMode(GXCompare::LessEqual, true);
        GXSetAlphaCompare(GXCompare::Always, 0);
        GXSetBlendMode(GXBlendMode::None, GXBlendFactor::One, GXBlendFactor::Zero);
        GXSetColorUpdate(true);
        GXSetAlphaUpdate(true);
        GXSetCullMode(GXCullMode::None);
        GXSetDstAlpha(false, 0);
        setFogOff();
        setChannels(0);
        setTextureCoordinates(1, false);
        setStages({&VertexColorOnly, 1});
        GXSetCopyClear({0, 0, 0, 255}, 0xFFFFFF);
        // Clears what an earlier test left in the frame. It has to follow GXSetCopyClear, which
        // sets the colour and depth used for it.
        GXCopyDisp(this, true);
    }
    void TearDown() override {
        // The list of draws is a local variable of a test. If a failed assertion ends that test
        // early, the recorder must still let go of it.
        recordDraws(nullptr);
        setGraphicsReport(nullptr);
    }

    // Draws a quad clockwise, from its top left corner on. `depth` counts away from the viewer.
    static void Quad(f32 x, f32 y, f32 width, f32 height, const GXColor& color, f32 depth = 1) {
        // The same pairs serve as corners and as texture coordinates, so a texture fills the quad
        // once, with its top left texel at the top left.
        const f32 corners[4][2] = {{0, 0}, {1, 0}, {1, 1}, {0, 1}};
        begin(GXPrimitive::Quads, ScreenFormat, 4);
        for (const auto& [right, down] : corners) {
            // The viewer looks along negative z, hence the minus sign. Position, colour and
            // texture coordinates must come in this order for each vertex. Between beginList and
            // endList they are recorded instead of drawn.
            vertexF32(x + right * width, y + down * height, -depth);
            vertexColor(color);
            vertexF32(right, down);
        }
        end();
    }

    // Reads back the whole frame for one pixel. Tests that check several pixels read the picture
    // once and use the other overload.
    static GXColor At(u32 x, u32 y) { return At(readFrame(), x, y); }
    static GXColor At(const Picture& picture, u32 x, u32 y) {
        const u8* p = picture.At(x, y);
        return {p[0], p[1], p[2], p[3]};
    }
};

// ---- Pixels

TEST_F(Graphics, AQuadCoversItsPixelsAndNearHidesFar) {
    Quad(10, 20, 100, 50, Red, 1);
    Quad(60, 40, 100, 50, Green, 2);
    const Picture frame = readFrame();
    EXPECT_EQ(At(frame, 10, 20), Red);
    // A quad from 10 that is 100 wide covers the pixels 10 to 109. The green quad came later but
    // lies farther away, so it shows only from 110 on.
    EXPECT_EQ(At(frame, 109, 69), Red);
    EXPECT_EQ(At(frame, 110, 69), Green);
    EXPECT_EQ(At(frame, 9, 20), Black);
    EXPECT_EQ(At(frame, 10, 19), Black);
}

TEST_F(Graphics, TheFrontOfATriangleRunsClockwise) {
    const auto draw = [] {
        GXCopyDisp(nullptr, true);
        begin(GXPrimitive::Triangles, ScreenFormat, 6);
        // With y growing downwards, the first triangle goes right and then back down to the left,
        // which is clockwise. The second starts downwards and runs the other way.
        const f32 corners[6][2] = {{0, 0}, {40, 0}, {0, 40}, {100, 0}, {100, 40}, {140, 0}};
        for (const auto& [x, y] : corners) {
            vertexF32(x, y, -1);
            vertexColor(White);
            vertexF32(0, 0);
        }
        end();
        const Picture frame = readFrame();
        return std::string(At(frame, 5, 5) == White ? "clockwise " : "") + (At(frame, 105, 5) == White ? "other" : "");
    };
    EXPECT_EQ(draw(), "clockwise other");
    GXSetCullMode(GXCullMode::Back);
    EXPECT_EQ(draw(), "clockwise ");
    GXSetCullMode(GXCullMode::Front);
    EXPECT_EQ(draw(), "other");
}

TEST_F(Graphics, InPerspectiveUpIsUpAndDepthGrowsWithDistance) {
    constexpr f32 near = 0.05f, far = 100;
    // The third row brings z / w to -1 at the near plane and 0 at the far one. The fourth makes w
    // the distance ahead, by which x and y are divided.
    GXSetProjection(
        {{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, -near / (far - near), -far * near / (far - near)}, {0, 0, -1, 0}}});
    loadPositionMatrix({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 1, -10}}});
    selectMatrix(0);
    Quad(2, 2, 4, 4, Red); // x and y from 2 to 6; 11 units ahead, 10 of them because of the matrix
    // A depth of -5 puts the quad at z = 5, and the matrix moves it to -5, so it is 5 units ahead.
    // Its middle, -4 in x and y, lands at pixel 320 - 256 = 64 and 240 + 192 = 432.
    Quad(-6, -6, 4, 4, Blue, -5);
    const Picture frame = readFrame();
    const std::vector<f32> depth = readFrameDepth();
    EXPECT_EQ(At(frame, 320 + 4 * 320 / 11, 240 - 4 * 240 / 11), Red);
    EXPECT_EQ(At(frame, 320 - 4 * 320 / 5, 240 + 4 * 240 / 5), Blue);
    // Depths are stored row by row from the top, so a pixel's place is y * FrameWidth + x.
    const f32 farther = depth[(240 - 4 * 240 / 11) * FrameWidth + 320 + 4 * 320 / 11];
    const f32 nearer = depth[(240 + 4 * 240 / 5) * FrameWidth + 320 - 4 * 320 / 5];
    // At a distance of 11 this is about 0.996: most of the depth range is spent close to the
    // viewer.
    EXPECT_NEAR(farther, (far - far * near / 11) / (far - near), 1e-4);
    EXPECT_LT(nearer, farther);
    EXPECT_EQ(depth[0], 1);
}

// Over a pixel of colour 100, alpha 40, a quad of colour 200 is drawn with alpha 128.
TEST_F(Graphics, BlendingUsesTheRealAlphaWhileAConstantIsStored) {
    using enum GXBlendMode;
    using enum GXBlendFactor;
    struct Case {
        const char* name;
        GXBlendMode mode;
        GXBlendFactor source, destination;
        int color, alpha;
    };
    // Alpha is blended with the same factors as colour. For "blend", 200 * 128 / 255 + 100 * 127 /
    // 255 gives 150. For "add by stored alpha", the 40 already in the frame weighs the new colour:
    // 200 * 40 / 255 + 100 gives 131. Sums stop at 255 and differences at 0.
    constexpr Case cases[] = {
        {"replace", None, One, Zero, 200, 128},
        {"blend", Blend, SourceAlpha, InverseSourceAlpha, 150, 84},
        {"add by alpha", Blend, SourceAlpha, One, 200, 104},
        {"add by stored alpha", Blend, DestinationAlpha, One, 131, 60},
        {"add", Blend, One, One, 255, 168},
        {"subtract", Subtract, One, One, 0, 0},
    };
    for (const Case& c : cases) {
        for (const bool constant : {false, true}) {
            // The background needs its own alpha of 40 in the frame, so blending and the constant
            // of the previous round are switched off first.
            GXSetBlendMode(None, One, Zero);
            GXSetDstAlpha(false, 0);
            Quad(0, 0, 10, 10, {100, 100, 100, 40});
            GXSetBlendMode(c.mode, c.source, c.destination);
            GXSetDstAlpha(constant, 0x7F);
            Quad(0, 0, 10, 10, {200, 200, 200, 128});
            const GXColor result = At(5, 5);
            EXPECT_NEAR(result.r, c.color, 1) << c.name;
            // The constant replaces only the alpha that is stored. The colour must come out as
            // without it, since it is still blended with the 128 of the quad.
            EXPECT_NEAR(result.a, constant ? 0x7F : c.alpha, 1) << c.name;
        }
    }
}

TEST_F(Graphics, PixelsOfLowAlphaAreDroppedWithTheirDepth) {
    // Greater leaves out the limit itself: 0x80 is dropped and 0x81 is drawn.
    GXSetAlphaCompare(GXCompare::Greater, 0x80);
    Quad(0, 0, 10, 10, {255, 0, 0, 0x80});
    Quad(20, 0, 10, 10, {255, 0, 0, 0x81});
    EXPECT_EQ(At(5, 5), Black);
    EXPECT_EQ(At(25, 5), (GXColor{255, 0, 0, 0x81}));
    // The dropped quad would have left 0.01 here. A depth of 1 is the cleared value, so nothing
    // was written.
    EXPECT_EQ(readFrameDepth()[5], 1);
}

// Draws the sides of shadow volumes, which change only the alpha plane: each front side adds 4, and each back side
// subtracts 4. Sides that are hidden by the scene change nothing.
TEST_F(Graphics, TheAlphaPlaneCountsUpAndDown) {
    Quad(0, 0, 100, 10, {50, 60, 70, 0}, 5);
    GXSetColorUpdate(false);
    // The sides must be tested against the scene but not against each other. If they stored their
    // depth, a near side would hide those behind it and spoil the count.
    GXSetZMode(GXCompare::LessEqual, false);
    GXSetBlendMode(GXBlendMode::Blend, GXBlendFactor::One, GXBlendFactor::One);
    Quad(0, 0, 60, 10, {0, 0, 0, 4}, 1);
    Quad(0, 0, 60, 10, {0, 0, 0, 4}, 2);
    GXSetBlendMode(GXBlendMode::Subtract, GXBlendFactor::One, GXBlendFactor::One);
    Quad(0, 0, 30, 10, {0, 0, 0, 4}, 3);
    // This side lies at depth 9, behind the floor at 5, so it takes nothing away. From 30 to 59
    // the two front sides leave 4 + 4 = 8; left of that, the visible back side brings it down to
    // 4.
    Quad(30, 0, 30, 10, {0, 0, 0, 4}, 9);
    EXPECT_EQ(At(10, 5), (GXColor{50, 60, 70, 4}));
    EXPECT_EQ(At(40, 5), (GXColor{50, 60, 70, 8}));
    EXPECT_EQ(At(70, 5), (GXColor{50, 60, 70, 0}));
}

TEST_F(Graphics, DepthAloneCanBeSetBackToTheFarthest) {
    Quad(0, 0, 100, 100, Red);
    // Scaling depth by 0 and adding 1 gives the farthest depth wherever the quad lies. The
    // comparison must be Always, because 1 would fail LessEqual against the stored 0.01.
    GXSetZScaleOffset(0, 1);
    GXSetZMode(GXCompare::Always, true);
    GXSetColorUpdate(false);
    GXSetScissor(0, 0, 50, 100);
    Quad(0, 0, 100, 100, Green);
    const std::vector<f32> depth = readFrameDepth();
    EXPECT_EQ(depth[20], 1);
    // Outside the scissor of 50 pixels the red quad keeps its depth of 1 / 100.
    EXPECT_NEAR(depth[70], 0.01, 1e-5);
    EXPECT_EQ(At(20, 20), Red);
}

// ---- Display lists

TEST_F(Graphics, ARecordedListHoldsBigEndianCommandsAndDrawsLater) {
    describeVertex({.position = GXSource::Index16, .color = GXSource::Index8});
    std::array<u8, 64> block;
    // A filling other than 0 shows that endList writes the zeros that pad the list.
    block.fill(0xEE);
    beginList(block);
    begin(GXPrimitive::TriangleStrip, MeshFormat, 4);
    for (const u16 corner : {0x102, 1, 2, 3}) {
        vertexIndex16(corner);
        vertexIndex8(corner == 1);
    }
    end();
    // One byte of command, two of vertex count and four vertices of three bytes make 15 bytes,
    // which are padded to 32.
    ASSERT_EQ(endList(), 32u);
    const u8 expected[] = {0x99, 0, 4, 1, 2, 0, 0, 1, 1, 0, 2, 0, 0, 3, 0, 0};
    EXPECT_EQ(std::memcmp(block.data(), expected, sizeof expected), 0);

    // Index 0x102 needs 0x103 entries. If its two bytes were swapped, it would be 0x201 and lie
    // beyond the array.
    std::vector<std::array<s16, 3>> corners(0x103);
    corners[0x102] = {0, 0, -1024};
    corners[1] = {20 * 1024, 0, -1024};
    corners[2] = {0, 20 * 1024, -1024};
    corners[3] = {20 * 1024, 20 * 1024, -1024};
    const GXColor colors[] = {Blue, Blue};
    bindArray(GXAttribute::Position, corners.data(), 6, u32(corners.size()));
    bindArray(GXAttribute::Color, colors, 4, 2);
    // Recording draws nothing. The arrays may even be bound after it, since the list holds only
    // indices.
    EXPECT_EQ(At(10, 10), Black);
    callList({block.data(), 32});
    EXPECT_EQ(At(1, 1), Blue);
    EXPECT_EQ(At(19, 19), Blue);
    EXPECT_EQ(At(20, 19), Black);
}

TEST_F(Graphics, AListThatOutgrowsItsBlockIsEmpty) {
    std::array<u8, 40> block = {};
    // Only 32 of the 40 bytes are lent to the list. The quad would take 3 + 4 * 24 = 99 bytes, and
    // the last 8 bytes must stay 0.
    beginList({block.data(), 32});
    Quad(0, 0, 10, 10, Red);
    EXPECT_EQ(endList(), 0u);
    EXPECT_EQ(std::count(block.begin() + 32, block.end(), 0), 8);
    // The quad that didn't fit isn't drawn directly either.
    EXPECT_EQ(At(5, 5), Black);
}

// Each list draws one triangle, and then has something that can't be read.
TEST_F(Graphics, BadListsDrawTheirIntactPartAndAreReportedOnce) {
    const std::array<s16, 3> corners[] = {{0, 0, -1024}, {20 * 1024, 0, -1024}, {0, 20 * 1024, -1024}};
    // These six bytes draw the intact triangle, so the added bytes start at 6. In the last case a
    // command and a count fill 6 to 8, the vertices follow at 9, 10 and 11, and the third names
    // entry 3 of an array that ends with entry 2.
    const std::vector<u8> triangle = {0x91, 0, 3, 0, 1, 2};
    const struct {
        std::vector<u8> rest;
        const char* report;
    } cases[] = {
        {{0x00, 0x43, 0, 1}, "display list: unknown command 0x43 at byte 7 of 10"},
        {{0x99, 0xFF, 0xFF, 0, 1, 2}, "display list: 65535 vertices at byte 6 reach beyond its end (12 bytes)"},
        {{0x99, 0}, "display list: 0 vertices at byte 6 reach beyond its end (8 bytes)"},
        {{0x91, 0, 3, 0, 1, 3}, "display list: vertex 2 at byte 11 lies beyond its array"},
    };
    describeVertex({.position = GXSource::Index8});
    bindArray(GXAttribute::Position, corners, 6, 3);
    for (const auto& c : cases) {
        std::vector<u8> list = triangle;
        list.insert(list.end(), c.rest.begin(), c.rest.end());
        reports.clear();
        setGraphicsReport([](const char* text) { reports.push_back(text); });
        GXCopyDisp(nullptr, true);
        callList(list);
        // The second call meets the same damage and must stay silent, as exactly one report is
        // expected.
        callList(list);
        EXPECT_EQ(reports, std::vector<std::string>{c.report});
        EXPECT_EQ(At(3, 3), White);
    }
}

TEST_F(Graphics, DamagedListsReadNothingOutOfBounds) {
    // The arrays are on the heap and exactly as large as the calls below say, so that the sanitizer notices a read
    // beyond them.
    const std::vector<std::array<s16, 3>> corners(9, {0, 0, -1024});
    const std::vector<GXColor> colors(5, White);
    // The indices reach the last position, 8, and the last colour, 4, so a slightly larger index
    // already leaves an array.
    const std::vector<u8> sound = {0x91, 0, 3, 0, 1, 2, 3, 4, 0, 0x99, 0, 4, 5, 1, 6, 2, 7, 3, 8, 4, 0, 0, 0x81, 0, 0};
    bindArray(GXAttribute::Position, corners.data(), 6, u32(corners.size()));
    bindArray(GXAttribute::Color, colors.data(), 4, u32(colors.size()));
    // A fixed seed gives the same damage in each run, so a failure can be repeated.
    std::mt19937 random(1);
    for (int round = 0; round < 3000; round++) {
        std::vector<u8> list = sound;
        // The shift by up to 7 bits makes small values more frequent. Those pass as counts and
        // indices and get deeper into the reader than large ones.
        for (int damage = 0; damage < 3; damage++) list[random() % list.size()] = u8(random() >> (random() % 8));
        list.resize(random() % list.size());
        // Asks for memory of just the list's size. With room to spare behind the list, a read past
        // its end could go unnoticed.
        list.shrink_to_fit();
        const auto source = [&] { return GXSource(random() % 4); };
        // The sources are drawn at random too, so the size of a vertex often doesn't match the one
        // the list was written for.
        describeVertex({.position = source(), .color = source()});
        callList(list);
    }
}

TEST_F(Graphics, WithoutMemoryForVerticesTheProgramEndsWithAMessage) {
    // The statement runs in a process of its own, so the replaced glMapBufferRange doesn't reach
    // the tests after this one.
    EXPECT_EXIT(
        {
            glMapBufferRange = [](GLenum, GLintptr, GLsizeiptr, GLbitfield) -> void* { return nullptr; };
            Quad(0, 0, 40, 40, White);
        },
        testing::ExitedWithCode(1), "no memory");
}

TEST_F(Graphics, KeptVerticesAreConvertedOnce) {
    std::array<s16, 3> corners[] = {{0, 0, -1024}, {20 * 1024, 0, -1024}, {0, 20 * 1024, -1024}};
    const std::array<s16, 3> elsewhere[] = {
        {100 * 16, 0, -1024}, {20 * 1024, 0, -1024}, {0, 20 * 1024, -1024}, {20 * 1024, 20 * 1024, -1024}};
    const std::vector<u8> list = {0x91, 0, 3, 0, 1, 2};
    describeVertex({.position = GXSource::Index8});
    bindArray(GXAttribute::Position, corners, 6, 3);

    KeptVertices kept;
    // Draws the list and returns how far that moved the counter of converted vertices: 3 for a
    // fresh conversion, 0 when the kept ones served.
    const auto converted = [&] {
        const u64 before = graphicsCounts().convertedVertices;
        callList(list, &kept);
        return graphicsCounts().convertedVertices - before;
    };
    EXPECT_EQ(converted(), 3u);
    const u64 changes = graphicsCounts().stateChanges;
    EXPECT_EQ(converted(), 0u);
    // Drawing the same list again must not touch the graphics state either.
    EXPECT_EQ(graphicsCounts().stateChanges, changes);

    // The list is the same, but its indices now lead to other corners, so the kept vertices no
    // longer hold.
    bindArray(GXAttribute::Position, elsewhere, 6, 4);
    EXPECT_EQ(converted(), 3u) << "another array";
    kept.Release();
    EXPECT_EQ(converted(), 3u) << "released";
}

TEST_F(Graphics, ABentListFollowsItsArrayAndConvertsEachVertexOnce) {
    constexpr s16 Side = 10 * 1024;
    std::array<s16, 3> corners[6];
    // Two squares, one below the other, in two strips that share an edge.
    const std::vector<u8> list = {0x99, 0, 4, 0, 1, 2, 3, 0x99, 0, 4, 2, 3, 4, 5};
    describeVertex({.position = GXSource::Index8});
    KeptVertices kept;
    const auto drawAt = [&](s16 left, u32 count) {
        // The six corners form three rows of two. i % 2 picks the column and i / 2 the row, and
        // `left` moves them all sideways.
        for (s32 i = 0; i < 6; i++) corners[i] = {s16(left + i % 2 * Side), s16(i / 2 * Side), -1024};
        bindArray(GXAttribute::Position, corners, 6, count);
        GXCopyDisp(nullptr, true);
        callBentList(list, kept);
        // One point in each square at the left place, then one in each at the right place.
        return std::array{At(2, 2), At(8, 18), At(12, 2), At(18, 18)};
    };
    const u64 before = graphicsCounts().convertedVertices;
    EXPECT_EQ(drawAt(0, 6), (std::array{White, White, Black, Black}));
    EXPECT_EQ(drawAt(Side, 6), (std::array{Black, Black, White, White}));
    // The strips name 8 vertices, but 2 and 3 occur in both. That leaves 6 for each of the two
    // draws.
    EXPECT_EQ(graphicsCounts().convertedVertices - before, 12u);

    EXPECT_EQ(drawAt(0, 5), (std::array{White, Black, Black, Black})) << "the second strip leads beyond the array";
    EXPECT_EQ(reports.size(), 1u);
}

TEST_F(Graphics, ABentListTakesOnTheColoursOfAnotherArray) {
    constexpr std::array<s16, 3> Corners[] = {{0, 0, -1024}, {20 * 1024, 0, -1024}, {0, 20 * 1024, -1024}};
    constexpr GXColor Colors[] = {Red, Green};
    const std::vector<u8> list = {0x91, 0, 3, 0, 0, 1, 0, 2, 0};
    describeVertex({.position = GXSource::Index8, .color = GXSource::Index8});
    bindArray(GXAttribute::Position, Corners, 6, 3);
    KeptVertices kept;
    for (const GXColor& color : Colors) {
        // The list names colour 0 for each vertex, and only the bound array changes. Colours kept
        // from the first round would leave the second triangle red.
        bindArray(GXAttribute::Color, &color, sizeof color, 1);
        callBentList(list, kept);
        EXPECT_EQ(At(4, 4), color);
    }
}

TEST_F(Graphics, ManyKeptListsComeAndGoWithoutDisturbingEachOther) {
    describeVertex({.position = GXSource::Index16});
    std::vector<std::array<s16, 3>> corners;
    for (s16 i = 0; i < 30; i++) {
        for (const s16 corner : {0, 1, 2})
            corners.push_back({s16((i + (corner == 1)) * 1024), s16((corner == 2) * 2048), -1});
    }
    bindArray(GXAttribute::Position, corners.data(), 6, u32(corners.size()));
    // List i draws triangle i of the row again and again, so that the list is large.
    const auto list = [](u16 i) {
        std::vector<u8> bytes = {0x91, 0xEA, 0x60}; // 60,000 vertices
        for (u32 n = 0; n < 60000; n++) {
            bytes.push_back(0);
            // The largest index is 3 * 25 + 2 = 77, so it fits the low byte and the high byte can
            // stay 0.
            bytes.push_back(u8(3 * i + n % 3));
        }
        return bytes;
    };
    // When this vector grows, its lists move but their bytes stay where they are, so an address
    // taken by an earlier call remains good.
    std::vector<std::vector<u8>> lists;
    std::vector<KeptVertices> kept(20);
    for (u16 i = 0; i < 20; i++) callList(lists.emplace_back(list(i)), &kept[i]);
    // Releasing every other list leaves gaps between the kept ones, and list 25 is then kept anew.
    // If it took space still in use, one of the odd lists below would draw wrong triangles.
    for (u16 i = 0; i < 20; i += 2) kept[i].Release();
    lists.push_back(list(25));
    callList(lists.back(), &kept[0]);
    GXCopyDisp(nullptr, true);
    GXSetZMode(GXCompare::Always, false);
    for (u16 i = 1; i < 20; i += 2) callList(lists[i], &kept[i]);
    callList(lists.back(), &kept[0]);
    const Picture frame = readFrame();
    // Triangle i covers the top pixel of column i. White is expected for the odd lists below 20
    // and for the late list 25.
    for (u32 i = 0; i < 30; i++) EXPECT_EQ(At(frame, i, 0) == White, (i < 20 && i % 2 == 1) || i == 25) << i;
}

// ---- Textures

Picture decoded(GXTexFmt format, u16 width, u16 height, std::vector<u8> texels, const GXTlutObj& palette = {}) {
    GXTexObj texture;
    GXInitTexObj(texture, texels, width, height, format, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp);
    Picture picture;
    EXPECT_TRUE(decodeTexels(texture, palette, picture));
    return picture;
}

TEST(Texels, EveryFormatIsDecodedFromItsTiles) {
    struct Case {
        const char* name;
        GXTexFmt format;
        std::vector<u8> tile; // its start; the rest is 0
        u32 size, x, y;       // the tile's size in bytes, and the position of the texel to check
        GXColor color;
    };
    // Three colours of two bytes each, high byte first: entry 0 is black, 1 is red and 2 is green.
    const u8 entries[] = {0, 0, 0xF8, 0x00, 0x07, 0xE0};
    const GXTlutObj palette = {entries, GXTlutFmt::RGB565};
    // Narrow channels are widened by repeating their upper bits: a 5-bit 16 becomes 132, a 6-bit
    // 32 becomes 130 and a 3-bit alpha of 3 becomes 109. In CMPR, the order of a block's two
    // colours decides: with the larger first, the third colour is two thirds of the first, 170 of
    // 255; otherwise it is the half, 127, and the fourth is transparent.
    const Case cases[] = {
        {"first pixel in the high half", GXTexFmt::C4, {0x12}, 32, 0, 0, Red},
        {"second pixel", GXTexFmt::C4, {0x12}, 32, 1, 0, Green},
        {"index", GXTexFmt::C8, {0, 0, 0, 0, 0, 0, 0, 0, 2}, 32, 0, 1, Green},
        {"index without entry", GXTexFmt::C8, {9}, 32, 0, 0, {0, 0, 0, 0}},
        {"intensity", GXTexFmt::I8, {0, 77}, 32, 1, 0, {77, 77, 77, 77}},
        {"5-6-5", GXTexFmt::RGB565, {0, 0, 0x84, 0x10}, 32, 1, 0, {132, 130, 132}},
        {"opaque", GXTexFmt::RGB5A3, {0xC0, 0x1F}, 32, 0, 0, {132, 0, 255}},
        {"with alpha", GXTexFmt::RGB5A3, {0x3F, 0x08}, 32, 0, 0, {255, 0, 136, 109}},
        {"second row", GXTexFmt::RGB5A3, {0, 0, 0, 0, 0, 0, 0, 0, 0xFF, 0xFF}, 32, 0, 1, White},
        {"alpha and red lie apart from green and blue",
         GXTexFmt::RGBA8,
         {4, 1, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 2, 3},
         64,
         0,
         0,
         {1, 2, 3, 4}},
        {"first colour", GXTexFmt::CMPR, {0xF8, 0, 0, 0x1F, 0x1B}, 32, 0, 0, Red},
        {"second colour", GXTexFmt::CMPR, {0xF8, 0, 0, 0x1F, 0x1B}, 32, 1, 0, Blue},
        {"two thirds of the first", GXTexFmt::CMPR, {0xF8, 0, 0, 0x1F, 0x1B}, 32, 2, 0, {170, 0, 85}},
        {"half of both", GXTexFmt::CMPR, {0, 0x1F, 0xF8, 0, 0x1B}, 32, 2, 0, {127, 0, 127}},
        {"transparent", GXTexFmt::CMPR, {0, 0x1F, 0xF8, 0, 0x1B}, 32, 3, 0, {0, 0, 0, 0}},
        {"block on the right", GXTexFmt::CMPR, {0, 0, 0, 0, 0, 0, 0, 0, 0xF8, 0}, 32, 4, 0, Red},
        {"block below", GXTexFmt::CMPR, {0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0, 0xF8, 0}, 32, 0, 4, Red},
    };
    for (const Case& c : cases) {
        std::vector<u8> texels = c.tile;
        texels.resize(c.size);
        // Each picture is exactly one tile. It is 4 texels wide for formats of 2 or 4 bytes a
        // texel and 8 otherwise, and the next line makes it 8 high where a texel takes half a
        // byte. So 8 x 8 x 1/2, 8 x 4 x 1 and 4 x 4 x 2 all give 32 bytes.
        const u16 width = c.size == 64 || c.format == GXTexFmt::RGB565 || c.format == GXTexFmt::RGB5A3 ? 4 : 8;
        const u16 height = c.format == GXTexFmt::C4 || c.format == GXTexFmt::CMPR ? 8 : 4;
        const Picture picture = decoded(c.format, width, height, texels, palette);
        const u8* p = picture.At(c.x, c.y);
        EXPECT_EQ((GXColor{p[0], p[1], p[2], p[3]}), c.color) << c.name;
    }
}

TEST(Texels, TilesRunLeftToRightAndTheLastOnesMayBeCut) {
    std::vector<u8> texels(4 * 32); // 2 x 2 tiles of 8 x 4 for a picture of 10 x 6
    // The tiles get the values 10, 20, 30 and 40 in the order of their bytes. The third holds the
    // lower left, so (0, 5) is 30.
    for (u32 tile = 0; tile < 4; tile++) std::fill_n(&texels[tile * 32], 32, u8(10 * tile + 10));
    const Picture picture = decoded(GXTexFmt::I8, 10, 6, texels);
    EXPECT_EQ(*picture.At(7, 3), 10);
    EXPECT_EQ(*picture.At(9, 3), 20);
    EXPECT_EQ(*picture.At(0, 5), 30);
    EXPECT_EQ(*picture.At(9, 5), 40);
}

TEST(Texels, ASizeBeyondTheBytesIsRefused) {
    const u8 tile[64] = {};
    // One tile of 4 x 4 texels fills the 64 bytes, so a single texel more in either direction
    // needs a second tile. The largest size would take 2^34 bytes, more than 32 bits can count.
    const std::pair<u16, u16> sizes[] = {{5, 4}, {4, 5}, {0, 4}, {65535, 65535}};
    for (const auto& [width, height] : sizes) {
        GXTexObj texture;
        GXInitTexObj(texture, tile, width, height, GXTexFmt::RGBA8, GXTexWrapMode::Clamp, GXTexWrapMode::Clamp);
        Picture picture;
        EXPECT_FALSE(decodeTexels(texture, {}, picture)) << width << " x " << height;
    }
}

// Adds a texture of 4 x 4 texels to the plain state and shows it without the vertex colour.
class Textured : public Graphics {
protected:
    void SetUp() override {
        Graphics::SetUp();
        setStages({&TextureOnly, 1});
        // Red on the left, green on the right of the upper half; blue below.
        for (u32 i = 0; i < 16; i++) {
            const u16 color = i >= 8 ? 0x001F : i % 4 < 2 ? 0xF800 : 0x07E0;
            // Texels are stored with the high byte first, whatever the order of the host.
            texels[2 * i] = u8(color >> 8);
            texels[2 * i + 1] = u8(color);
        }
        GXInitTexObj(texture, texels, 4, 4, GXTexFmt::RGB565, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
        // Nearest keeps the three colours unmixed, so that tests can compare them exactly.
        GXInitTexObjLOD(texture, GXTexFilter::Nearest, GXTexFilter::Nearest);
    }
    void TearDown() override {
        releaseTexture(texture);
        Graphics::TearDown();
    }
    std::array<u8, 32> texels;
    GXTexObj texture;
};

TEST_F(Textured, APictureIsShownUprightAndUnmirrored) {
    GXLoadTexObj(texture, GXTexMapID::Map0);
    Quad(0, 0, 40, 40, White);
    const Picture frame = readFrame();
    EXPECT_EQ(At(frame, 5, 5), Red);
    EXPECT_EQ(At(frame, 35, 5), Green);
    EXPECT_EQ(At(frame, 5, 35), Blue);
}

TEST_F(Textured, TheTextureMatrixMovesCoordinates) {
    GXLoadTexObj(texture, GXTexMapID::Map0);
    setTextureCoordinates(1, true);
    // The third input is 1, so the third column shifts: s becomes s + 0.5 and t becomes t / 2.
    // Pixel (5, 35) moves to s = 0.64 in the green half. Pixel (35, 35) gets 1.39, which wraps to
    // 0.39 in the red half.
    loadTextureMatrix({{{1, 0, 0.5f, 0}, {0, 0.5f, 0, 0}, {0, 0, 1, 0}}});
    Quad(0, 0, 40, 40, White);
    const Picture frame = readFrame();
    EXPECT_EQ(At(frame, 5, 35), Green);
    EXPECT_EQ(At(frame, 35, 35), Red);
}

TEST_F(Textured, ADistantPictureIsBlurredButOneOnTheScreenKeepsEveryPixel) {
    GXInitTexObjLOD(texture, GXTexFilter::Mipmapped, GXTexFilter::Nearest);
    GXLoadTexObj(texture, GXTexMapID::Map0);
    setTextureCoordinates(1, true);
    // The picture repeats 64 times over 32 pixels, so each pixel steps over 8 texels. Even so, a
    // flat projection must show single texels. The shift of 0.1 puts the first pixel at 1.1,
    // inside a red texel.
    loadTextureMatrix({{{64, 0, 0.1f, 0}, {0, 64, 0.1f, 0}, {0, 0, 1, 0}}});
    Quad(0, 0, 32, 32, White);
    EXPECT_EQ(At(0, 0), Red);
    GXSetProjection({{{1, 0, 0, 0}, {0, 1, 0, 0}, {0, 0, 0, -0.1f}, {0, 0, -1, 0}}});
    Quad(-1, -1, 2, 2, White, 20);
    // Red and green fill a quarter of the picture each and blue fills half, so the full blur is
    // 255 / 4 = 64 twice and 255 / 2 = 128.
    const GXColor mixture = At(320, 240);
    EXPECT_NEAR(mixture.r, 64, 1) << "drivers round differently";
    EXPECT_NEAR(mixture.g, 64, 1);
    EXPECT_NEAR(mixture.b, 128, 1);
}

TEST_F(Textured, ATextureThatIsTooSmallForItsSizeIsPinkAndReportedOnce) {
    // A width of 8 needs two tiles of 32 bytes, and the array has one.
    GXInitTexObj(texture, texels, 8, 4, GXTexFmt::RGB565, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
    // Releasing the texture makes the next load try again, and that must not repeat the report.
    for (int bind = 0; bind < 2; bind++) {
        GXLoadTexObj(texture, GXTexMapID::Map0);
        releaseTexture(texture);
    }
    GXLoadTexObj(texture, GXTexMapID::Map0);
    Quad(0, 0, 80, 80, White);
    EXPECT_EQ(At(15, 5), (GXColor{255, 0, 200}));
    EXPECT_EQ(reports, std::vector<std::string>{"texture: 8 x 4 texels of format 1 don't fit their 32 bytes"});
}

TEST_F(Textured, AReleasedTextureIsReadAgainAndAnotherPaletteIsNoticed) {
    u8 reds[32] = {0xF8, 0}, blues[32] = {0, 0x1F};
    GXTlutObj red, blue;
    GXInitTlutObj(red, reds, GXTlutFmt::RGB565);
    GXInitTlutObj(blue, blues, GXTlutFmt::RGB565);
    // With all indices 0, the whole picture shows the first entry of its palette.
    texels = {};
    GXInitTexObj(texture, texels, 8, 8, GXTexFmt::C4, GXTexWrapMode::Repeat, GXTexWrapMode::Repeat);
    const auto color = [&](const GXTlutObj& palette) {
        GXLoadTlut(palette);
        GXLoadTexObj(texture, GXTexMapID::Map0);
        Quad(0, 0, 8, 8, White);
        return At(4, 4);
    };
    EXPECT_EQ(color(red), Red);
    EXPECT_EQ(color(blue), Blue);
    // Changing the bytes of a palette in place goes unnoticed, so the picture stays blue. Only
    // releaseTexture makes the next load read them again.
    blues[0] = 0x07, blues[1] = 0xE0;
    EXPECT_EQ(color(blue), Blue);
    releaseTexture(texture);
    EXPECT_EQ(color(blue), Green);
}

TEST_F(Textured, LettersGetFinerTexelsOnlyWhileTheseTakeLittleMemory) {
    hostSettings().windowSize = {1280, 960};
    // A new window size takes effect with the next copy. The same holds at the end, where the old
    // size has to come back for the tests that follow.
    GXCopyDisp(nullptr, true);
    const std::vector<u8> white(2048 * 1024, 255);
    const auto isFiner = [&](GXTexObj& letters) {
        GXLoadTexObj(letters, GXTexMapID::Map0);
        return letters.refined;
    };
    // A page of 2048 x 1024 texels takes 64 bytes per texel in its finer form. Two pages use up
    // the allowance, so even the tiny third one is turned away until one of them is released.
    GXTexObj pages[3]; // the finer texels of the first two take 128 MB each
    for (GXTexObj& page : pages) {
        const bool isLast = &page == &pages[2];
        GXInitTexObj(page, white, isLast ? 8 : 2048, isLast ? 8 : 1024, GXTexFmt::I8, {}, {});
        page.letters = true;
        EXPECT_EQ(isFiner(page), !isLast);
    }
    // A page that is already refined stays so when it is loaded again, although the allowance is
    // used up.
    EXPECT_TRUE(isFiner(pages[0]));
    releaseTexture(pages[0]);
    EXPECT_TRUE(isFiner(pages[2]));
    for (GXTexObj& page : pages) releaseTexture(page);
    hostSettings().windowSize = {};
    GXCopyDisp(nullptr, true);
}

// ---- Shading

TEST_F(Textured, StagesFollowEachOther) {
    GXLoadTexObj(texture, GXTexMapID::Map0);
    GXSetTevColor(1, {60, 0, 60, 100});
    GXSetTevColor(2, {255, 255, 128, 0});
    // For the red texel, 100 is doubled to 200, loses 60 and is multiplied by 255 / 255, which
    // gives 140. Its alpha is 128 * 100 / 255 = 50. For the blue one, 255 - 60 = 195 times 128 /
    // 255 gives 98.
    const GXStage stages[] = {
        {{GXOperand::VertexColor, GXStageOp::Multiply, GXOperand::Texture0, true},
         {GXOperand::VertexColor, GXStageOp::Multiply, GXOperand::Texture0}},
        {{GXOperand::Previous, GXStageOp::Subtract, GXOperand::Register1}, {GXOperand::Previous}},
        {{GXOperand::Previous, GXStageOp::Multiply, GXOperand::Register2},
         {GXOperand::Previous, GXStageOp::Multiply, GXOperand::Register1}},
    };
    setStages(stages);
    Quad(0, 0, 40, 40, {100, 100, 200, 128});
    const Picture frame = readFrame();
    EXPECT_EQ(At(frame, 5, 5), (GXColor{140, 0, 0, 50}));
    EXPECT_EQ(At(frame, 5, 35), (GXColor{0, 0, 98, 50})) << "400 is held at 255 before 60 is taken off";
}

// A small wall faces the camera. One light at a time shines on it from 100 units away.
TEST_F(Graphics, LightFallsOffWithAngleAndDistance) {
    const f32 corners[4][3] = {{99, 99, -10}, {101, 99, -10}, {101, 101, -10}, {99, 101, -10}};
    const s8 normal[3] = {0, 0, 64};
    // One quad in ScreenFormat, whose positions are floats. Each vertex is a position index
    // followed by index 0 for the one normal, which faces the viewer.
    const std::vector<u8> wall = {0x84, 0, 4, 0, 0, 1, 0, 2, 0, 3, 0};
    describeVertex({.position = GXSource::Index8, .normal = GXSource::Index8});
    bindArray(GXAttribute::Position, corners, 12, 4);
    bindArray(GXAttribute::Normal, normal, 3, 1);
    setStages({&LitOnly, 1});
    GXSetChanMatColor(GXChannelID::Lit, {255, 128, 255, 90});
    setChannelAmbient(GXChannelID::Lit, {20, 20, 20, 255});

    // The wall lies at z = -10. The light aside is 86.6 to the right and 50 in front, so it is 100
    // away at 60 degrees, whose cosine is 0.5.
    constexpr GXVec ahead = {100, 100, 90}, aside = {100 + 86.6025f, 100, 40}, behind = {100, 100, -110};
    const auto spot = [](f32 degreesOff) {
        GXLightObj light;
        // 57.29578 is the number of degrees in a radian. The spot turns sideways from its straight
        // line to the wall while the light itself stays in place.
        light.direction = {std::sin(degreesOff / 57.29578f), 0, -std::cos(degreesOff / 57.29578f)};
        setSpotShape(light, 60);
        return light;
    };
    GXLightObj falling;
    // At a distance of 100, where the lights stand, a fifth of the brightness is left.
    setDistanceShape(falling, 100, 0.2f);
    const struct {
        const char* name;
        GXLightObj light;
        GXVec position;
        f32 part;
    } cases[] = {
        {"straight", {}, ahead, 1},
        {"60 degrees aside", {}, aside, 0.5f},
        {"from behind", {}, behind, 0},
        {"at the reference distance", falling, ahead, 0.2f},
        {"in the middle of the cone", spot(0), ahead, 1},
        {"halfway to its edge", spot(41.40962f), ahead, 0.75f},
        {"outside of it", spot(61), ahead, 0},
    };
    for (auto c : cases) {
        c.light.color = {200, 200, 200};
        c.light.position = c.position;
        loadLight(c.light, 2);
        // The mask has one bit per light, so the light loaded as number 2 needs 1 << 2.
        setChannels(1 << 2);
        GXCopyDisp(nullptr, true);
        callList(wall);
        const GXColor color = At(100, 100);
        // The ambient light adds 20, so half the light gives 20 + 100 = 120 in red. Green is
        // multiplied by the material's 128 / 255 and gives 60.
        EXPECT_NEAR(color.r, 20 + 200 * c.part, 2) << c.name;
        EXPECT_NEAR(color.g, (20 + 200 * c.part) * 128 / 255, 2) << c.name;
        EXPECT_EQ(color.a, 90) << c.name;
    }
}

TEST_F(Graphics, FogThickensWithTheDistanceAheadAndAside) {
    // Fog starts at 100 and is full at 300. At 200 ahead it is half, so the blue of 200 arrives as
    // 100.
    setFog(100, 300, {0, 0, 200});
    // A flat projection with x from -320 to 320, so the position on the screen is the distance
    // aside.
    GXSetProjection({{{1 / 320.f, 0, 0, 0}, {0, 1 / 240.f, 0, 0}, {0, 0, 0, -0.5f}, {0, 0, 0, 1}}});
    Quad(-320, 0, 320, 240, Red, 200);
    Quad(0, 0, 320, 240, Red, 50);
    const Picture frame = readFrame();
    EXPECT_NEAR(At(frame, 319, 100).b, 100, 2);
    EXPECT_NEAR(At(frame, 319, 5).b, 100, 2) << "height doesn't count";
    EXPECT_NEAR(At(frame, 321, 100).b, 0, 2);
    // The distance there is the root of 320 * 320 + 50 * 50, about 324, which is past 300. In the
    // middle of the screen the same quad is only 50 away and stays clear.
    EXPECT_EQ(At(frame, 639, 100).b, 200) << "320 aside and 50 ahead lies beyond the end";
}

TEST_F(Graphics, AMovieIsConvertedFromLuminanceAndColourDifferences) {
    const u8 planes[3][2] = {{235, 81}, {128, 90}, {128, 240}}; // Y, Cb and Cr of a white and a red pixel
    GXTexObj textures[3];
    for (u32 i = 0; i < 3; i++) {
        updatePlane(textures[i], planes[i], 2, 1, 2);
        GXLoadTexObj(textures[i], GXTexMapID(i));
    }
    setMovieStage();
    Quad(0, 0, 40, 40, {128, 128, 128, 255});
    const Picture frame = readFrame();
    // Video white has a luminance of 235 with both differences at their middle, 128. It must be
    // stretched to nearly 255.
    EXPECT_GT(At(frame, 2, 20).g, 250);
    EXPECT_NEAR(At(frame, 38, 20).r, 254, 3);
    EXPECT_NEAR(At(frame, 38, 20).g, 0, 3);
    for (GXTexObj& texture : textures) releaseTexture(texture);
}

// ---- Copies, queries, pictures

TEST_F(Graphics, AHalfSizeCopyAveragesAndKeepsAlpha) {
    Quad(100, 50, 1, 2, {200, 0, 0, 40});
    Quad(101, 50, 1, 2, {0, 100, 0, 80});
    Quad(102, 50, 2, 2, {0, 0, 80, 0});
    GXTexObj copy;
    copyToTexture(copy, 100, 50, 4, 2, true);
    EXPECT_EQ(copy.width, 2);
    GXCopyDisp(nullptr, true);
    GXLoadTexObj(copy, GXTexMapID::Map0);
    setStages({&TextureOnly, 1});
    Quad(0, 0, 20, 10, White);
    const Picture frame = readFrame();
    // One texel of the copy stands for a block of 2 x 2 pixels. The first block holds the red and
    // the green column: 200 / 2, 100 / 2 and an alpha of (40 + 80) / 2 = 60.
    EXPECT_EQ(At(frame, 2, 5), (GXColor{100, 50, 0, 60}));
    EXPECT_EQ(At(frame, 18, 5), (GXColor{0, 0, 80, 0}));
    releaseTexture(copy);
}

TEST_F(Graphics, VisiblePixelsAreCountedWithoutBeingDrawn) {
    std::array<u8, 128> block;
    beginList(block);
    Quad(100, 100, 16, 16, White, 50);
    // Values in braces are evaluated from left to right, and endList closes the list and gives its
    // length. It may be called only once per list.
    const std::span<const u8> list = {block.data(), endList()};
    EXPECT_EQ(countVisiblePixels(list), 256u);
    // Covers the columns up to 107 in front of the list's quad, which starts at 100. Of its 16
    // columns 8 stay visible, and 8 * 16 = 128.
    Quad(0, 0, 108, 480, Red, 10);
    EXPECT_EQ(countVisiblePixels(list), 128u);
    Quad(0, 0, 640, 480, Red, 10);
    EXPECT_EQ(countVisiblePixels(list), 0u);
    EXPECT_EQ(At(110, 110), Red);
}

// Callers always draw on 640 x 480 pixels, whatever size the screen has.
TEST_F(Graphics, OnAFinerScreenEverythingStaysInItsPlace) {
    // Neither 1366 / 640 nor 768 / 480 is a whole number, so errors in rounding positions show up.
    constexpr WindowSize Odd = {1366, 768};
    const auto resize = [](std::optional<WindowSize> size, f32 ratio) {
        hostSettings().windowSize = size;
        setPictureRatio(ratio);
        GXCopyDisp(nullptr, true);
    };
    resize(Odd, f32(Odd.width) / f32(Odd.height));
    std::array<u8, 128> block;
    beginList(block);
    Quad(100, 100, 16, 16, White, 50);
    const u32 length = endList();

    GXSetScissor(0, 0, 320, 480);
    Quad(0, 0, 640, 480, Red, 60);
    GXSetScissor(320, 0, 320, 480);
    Quad(0, 0, 640, 480, Green, 60);
    GXSetScissor(0, 0, FrameWidth, FrameHeight);
    // The count is given in pixels of 640 x 480, not in the more than three times as many of this
    // window. The tolerance allows for the rounded edges.
    EXPECT_NEAR(countVisiblePixels({block.data(), length}), 256, 16);

    for (const bool halfSize : {false, true}) {
        GXTexObj copy;
        copyToTexture(copy, 160, 120, 320, 240, halfSize);
        GXLoadTexObj(copy, GXTexMapID::Map0);
        setStages({&TextureOnly, 1});
        // Puts the copy back exactly where it was taken from. If it were shifted or scaled
        // wrongly, the border between red and green would move in the middle row. The second copy
        // passes at equal depth because of LessEqual.
        Quad(160, 120, 320, 240, White, 40);
        releaseTexture(copy);
    }
    const Picture frame = readFrame();
    ASSERT_EQ(frame.width, Odd.width);
    ASSERT_EQ(frame.height, Odd.height);
    for (const u32 y : {0u, Odd.height / 2, Odd.height - 1}) {
        // The row in the middle shows the copy of half size. Its pixels are twice as wide, so the border between the
        // colours is less exact there. Check that row a little farther from the border.
        const u32 pair = y == Odd.height / 2 ? 2 : 0;
        for (const u32 x : {0u, Odd.width / 2 - 1 - pair}) EXPECT_EQ(At(frame, x, y), Red) << x << ", " << y;
        for (const u32 x : {Odd.width / 2 + pair, Odd.width - 1}) EXPECT_EQ(At(frame, x, y), Green) << x << ", " << y;
    }
    // Restores the usual size and ratio, which outlive the test.
    resize({}, 4.0f / 3);
    EXPECT_EQ(readFrame().width, FrameWidth);
}

TEST_F(Graphics, WithSeveralSamplesEdgesHaveNoStairsAndCopiesAndCountsAreTheSame) {
    const auto draw = [] {
        GXCopyDisp(nullptr, true);
        std::array<u8, 128> block;
        beginList(block);
        begin(GXPrimitive::Triangles, ScreenFormat, 3);
        // Half of 400 x 100 gives the 20,000 pixels expected below. The long side falls by one row
        // every four pixels.
        const f32 corners[3][2] = {{0, 0}, {400, 0}, {0, 100}};
        for (const auto& [x, y] : corners) {
            vertexF32(x, y, -1);
            vertexColor(White);
            vertexF32(0, 0);
        }
        end();
        const u32 length = endList();
        EXPECT_NEAR(countVisiblePixels({block.data(), length}), 20'000, 200);
        callList({block.data(), length});
        GXTexObj copy;
        copyToTexture(copy, 0, 0, 400, 100, true);
        GXLoadTexObj(copy, GXTexMapID::Map0);
        setStages({&TextureOnly, 1});
        // The copy is 200 x 50 texels and is drawn at that size. Pixel (210, 210) lies near the
        // triangle's filled corner and (390, 240) beyond its long side.
        Quad(200, 200, 200, 50, White);
        // The lambda runs twice and draws its triangle with the vertex colour, so the stage has to
        // be set back.
        setStages({&VertexColorOnly, 1});
        releaseTexture(copy);
        const Picture frame = readFrame();
        EXPECT_EQ(At(frame, 210, 210), White);
        EXPECT_EQ(At(frame, 390, 240), Black);
        EXPECT_NEAR(readFrameDepth()[0], 0.01f, 0.001f);
        u32 greys = 0;
        // Counts the mixed pixels in one row. The slanted edge crosses it over about four pixels:
        // with one sample each is black or white, with several some lie between.
        for (u32 x = 0; x < 400; x++) greys += At(frame, x, 50) != White && At(frame, x, 50) != Black;
        return greys;
    };
    EXPECT_EQ(draw(), 0);
    // Like the window size, smoothing takes effect with the next copy.
    hostSettings().smooth = true;
    GXCopyDisp(nullptr, true);
    EXPECT_GE(draw(), 2);
    hostSettings().smooth = false;
    GXCopyDisp(nullptr, true);
}

TEST_F(Graphics, DrawsAreRecordedAsTheyWereSent) {
    std::vector<DrawRecord> draws;
    recordDraws(&draws);
    GXSetCullMode(GXCullMode::Back);
    GXSetDstAlpha(true, 0x7F);
    setChannels(0b101);
    Quad(0, 0, 10, 10, Red);
    recordDraws(nullptr);
    // Drawn after the recorder was switched off, so the list must still hold a single draw.
    Quad(0, 0, 10, 10, Red);
    ASSERT_EQ(draws.size(), 1u);
    EXPECT_EQ(draws[0].pixels.cull, GXCullMode::Back);
    EXPECT_EQ(draws[0].storedAlpha, 0x7F);
    EXPECT_EQ(draws[0].lightMask, 0b101);
    EXPECT_EQ(draws[0].vertices, 4u);
}

TEST_F(Graphics, ThePictureShownIsTheOneChosenAtTheLastRetrace) {
    const int a = 0, b = 0; // stand for two frame buffers
    const auto shown = [] { return At(shownPicture(), 5, 5); };
    // Does what a game does for each frame: draw, copy into a buffer, name it as the next one and
    // flush. The picture shown changes only at the retrace after that.
    const auto deliver = [](const void* buffer, const GXColor& color) {
        Quad(0, 0, 10, 10, color);
        GXCopyDisp(buffer, true);
        VISetNextFrameBuffer(buffer);
        VIFlush();
    };
    VISetBlack(false);
    deliver(&a, Red);
    VIWaitForRetrace();
    EXPECT_EQ(shown(), Red);
    deliver(&b, Green);
    EXPECT_EQ(shown(), Red);
    VIWaitForRetrace();
    EXPECT_EQ(shown(), Green);
    Quad(0, 0, 10, 10, Red);
    // Copies into the buffer on display. The old picture must stay until a flush and a retrace
    // have both followed.
    GXCopyDisp(&b, true);
    EXPECT_EQ(shown(), Green) << "the picture that is shown was replaced";
    VIFlush();
    EXPECT_EQ(shown(), Green);
    VIWaitForRetrace();
    EXPECT_EQ(shown(), Red);
    // Black waits for a flush as well, so the first retrace below still shows red.
    VISetBlack(true);
    VIWaitForRetrace();
    EXPECT_EQ(shown(), Red) << "not flushed";
    VIFlush();
    VIWaitForRetrace();
    EXPECT_EQ(shown(), (GXColor{0, 0, 0, 0}));
}

TEST(Png, HoldsTheColoursRowByRow) {
    const Picture picture = {2, 2, {1, 2, 3, 0, 4, 5, 6, 0, 7, 8, 9, 0, 10, 11, 12, 0}};
    const auto file = std::filesystem::temp_directory_path() / "attic_picture.png";
    ASSERT_TRUE(writePng(picture, file));
    std::ifstream in(file, std::ios::binary);
    const std::string bytes{std::istreambuf_iterator<char>(in), {}};
    // The compressed data starts right behind the four letters of the chunk's type. The checksum
    // and end chunk that follow it do no harm, since uncompress stops at the end of its stream.
    const size_t packed = bytes.find("IDAT") + 4;
    u8 rows[14];
    uLongf size = sizeof rows;
    ASSERT_EQ(uncompress(rows, &size, reinterpret_cast<const u8*>(&bytes[packed]), bytes.size() - packed), Z_OK);
    // Each row is a filter byte of 0 and three bytes per pixel, 7 bytes in all. The alpha of the
    // picture is left out.
    const u8 expected[14] = {0, 1, 2, 3, 4, 5, 6, 0, 7, 8, 9, 10, 11, 12};
    EXPECT_EQ(std::memcmp(rows, expected, sizeof rows), 0);
    std::filesystem::remove(file);
    EXPECT_FALSE(writePng(picture, "/no/such/folder/picture.png"));
}

// In virtual time, each picture lasts at least one retrace, even if the program never waits for one.
TEST_F(Graphics, AFrameLastsARetraceAtLeast) {
    const u32 start = VIGetRetraceCount();
    GXCopyDisp(nullptr, true);
    GXCopyDisp(nullptr, true);
    EXPECT_EQ(VIGetRetraceCount(), start + 2);
    VIWaitForRetrace();
    // The wait above already gave this picture its retrace, so the copy adds none: three pictures
    // end at start + 3, not at + 4.
    GXCopyDisp(nullptr, true);
    EXPECT_EQ(VIGetRetraceCount(), start + 3);
}

} // namespace
