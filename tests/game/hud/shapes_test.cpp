/*
 * Draws boxes, icons and pie gauges straight through the HUD, without a page, and checks where
 * their quads land and which part of the texture they take; it also checks how times are written.
 * Each test fills in one description, draws it, changes a few fields and draws it again, so a
 * later check relies on the fields set before it. A rectangle may run from right to left or from
 * bottom to top: that is how a flip or a turn shows.
 */
#include "Easel.h"
#include "Material_Z.h"

using namespace testing;
using Shapes = Easel;

TEST_F(Shapes, ABoxKeepsItsCornersAndIsCutTogetherWithItsTexture) {
    BOXDRAW box;
    const auto draw = [&] { return Record([&] { hud.DrawBox(box); }); };
    box.rect = {100, 100, 300, 200};
    EXPECT_THAT(draw(), IsEmpty()) << "the box has no style";

    box.style = BaseInGameDatas_G::FindBoxStyle(Name_Z("TEXTBOX_NEW"));
    // Three rows of three, from the upper left to the lower right. The corners are 32 pixels wide
    // and high.
    DrawnQuads cells = draw();
    ASSERT_THAT(cells, SizeIs(9));
    EXPECT_EQ(cells[0].material, hud.GetTexture(HudTexture::TextBox).Get());
    EXPECT_THAT(cells[0].rect, IsRect(100, 100, 132, 132));
    EXPECT_THAT(cells[8].rect, IsRect(268, 168, 300, 200));
    EXPECT_THAT(cells[8].texture, IsRect(0.501, 0.501, 1, 1));

    // Now the bottom right corner piece is cut down to its lower left quarter.
    box.fill = 0.92f, box.topCut = 0.84f;
    // The fill ends at 100 + 0.92 * 200 = 284 and the cut begins at 100 + 0.84 * 100 = 184. Only
    // the bottom row is left, and its corner keeps 16 of 32 pixels each way, with half of its
    // texture each way.
    cells = draw();
    ASSERT_THAT(cells, SizeIs(3));
    EXPECT_THAT(cells[2].rect, IsRect(268, 184, 284, 200));
    EXPECT_THAT(cells[2].texture, IsRect(0.501, 0.7505, 0.7505, 1));

    box.fill = 1, box.topCut = 0;
    // Two corners of 32 don't fit into 40 by 20, so they shrink to 20 by 10 and leave no room for
    // middle pieces.
    box.rect = {0, 0, 40, 20};
    cells = draw();
    ASSERT_THAT(cells, SizeIs(4)) << "a small box is all corners";
    EXPECT_THAT(cells[0].rect, IsRect(0, 0, 20, 10));

    box.style = BoxStyle::Brace;
    box.rect = {-100, 0, 100, 200};
    cells = draw();
    ASSERT_THAT(cells, SizeIs(2)) << "one band, whose left end is off the screen";
    // The end piece is 32 wide, from 68 to 100; the piece before it is the middle.
    EXPECT_THAT(cells[1].rect, IsRect(68, 0, 100, 200));
}

TEST_F(Shapes, AnIconIsCutFlippedAndTurned) {
    ICONDRAW icon;
    // Taking the first quad with at() makes the test fail if nothing was drawn.
    const auto draw = [&] { return Record([&] { hud.DrawIconInVp(icon); }).at(0); };
    icon.rect = {100, 100, 200, 140};
    icon.gradient = Gradient::Rightwards;
    icon.gradientFrom = COLOR_BLACK, icon.gradientTo = {1, 0, 0, 1};
    // Cuts the icon to 30 by 20 pixels. The gradient still spans the whole icon, so the cut edge
    // has reached only 0.3 of the red.
    icon.fillX = 0.3f, icon.fillY = 0.5f;
    EXPECT_THAT(draw().rect, IsRect(100, 100, 130, 120));
    EXPECT_THAT(draw().texture, IsRect(0, 0, 0.3, 0.5));
    EXPECT_FLOAT_EQ(draw().lastColor.x, 0.3f);

    icon.flipX = true;
    EXPECT_THAT(draw().texture, IsRect(0.3, 0, 0, 0.5));

    // The icon turns around its centre, (150, 120), so 100 by 40 becomes 40 by 100. The cuts no
    // longer apply.
    icon.angle = Pi / 2;
    EXPECT_THAT(draw().rect, IsRect(170, 70, 130, 170)) << "whole, and its upper left corner is now on the right";
    // Now the rectangle stays and only the texture turns.
    icon.rotateTexture = true;
    EXPECT_THAT(draw().rect, IsRect(100, 100, 200, 140));
    EXPECT_THAT(draw().texture, IsRect(1, 0, 0, 1));
}

TEST_F(Shapes, APieGaugeRunsAlongItsArc) {
    // The two segments meet at a quarter turn. Y runs downwards and is halved, so the second goes
    // from the outer (100, 100 + 40 / 2) to the inner (100 - 10, 100).
    CAKEPARTDRAW cake = {.centre = {100, 100},
                         .innerRadius = 10,
                         .outerRadius = 40,
                         .verticalScale = 0.5f,
                         .segments = 2,
                         .endAngle = Pi,
                         .startColor = {0, 0, 0, 0.7f},
                         .endColor = {1, 1, 1, 0}};
    const DrawnQuads parts = Record([&] { hud.DrawCakePart(cake); });
    ASSERT_THAT(parts, SizeIs(2));
    EXPECT_THAT(parts[0].rect, IsRect(140, 100, 100, 105)) << "from the outer start to the inner end";
    EXPECT_THAT(parts[1].rect, IsRect(100, 120, 90, 100));
    EXPECT_THAT(parts[1].texture, IsRect(1, 0.5, 0, 1));
    // The colour is halfway between both ends, but the alpha stays that of the start colour.
    EXPECT_FLOAT_EQ(parts[1].firstColor.y, 0.5f);
    EXPECT_FLOAT_EQ(parts[1].alpha, 0.7f);

    // The texture is now laid out as a disc: the outer edge takes its rim, and the inner edge its
    // centre.
    cake.radialTexture = true;
    EXPECT_THAT(Record([&] { hud.DrawCakePart(cake); })[1].texture, IsRect(0.5, 1, 0.5, 0.5));
}

TEST(Times, AreWrittenInFourWays) {
    // Fractions are cut off, not rounded: 59.999 gives 59:99. Hours appear from 3600 on, and 3725
    // is 1 hour, 2 minutes and 5 seconds.
    const struct {
        f32 seconds;
        TimeFormat format;
        const char* text;
    } cases[] = {
        {59.999f, {.colon = true, .hundredths = true}, "00:59:99"},
        {61, {}, "01' 01''"},
        {61, {.hash = true}, "01'#01''"},
        {3600, {}, "1H 00' 00''"},
        {3725, {.colon = true}, "1H#02:05"},
        {3725, {.hash = true, .colon = true}, "1H#02:#05"},
    };
    for (const auto& [seconds, format, text] : cases)
        EXPECT_STREQ(BaseInGameDatas_G::GetTimeFromFloat(seconds, format).Get(), text);
}
