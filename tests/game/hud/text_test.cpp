/*
 * Checks how text is broken into lines, shrunk, scrolled, aligned and coloured inside a window,
 * and how a subtitle moves through its pages. Some tests ask only for the layout and compare lines
 * and size, others draw the text and compare the quads of its letters. Both ways use the same
 * window, and a test goes on changing it, so each step starts from what the steps before have
 * left.
 */
#include "Easel.h"
#include "Fonts_Z.h"

using namespace testing;

namespace {

/// In the sample's font an 'A' is 18 pixels wide, a space 12, and a line 27 high.
struct TextInWindow : Easel {
    // The window is 120 wide and 100 high: room for six letters in a line and for three lines.
    TextInWindow() { window.rect = {100, 100, 220, 200}; }

    std::vector<std::string> Lines(const char* text) {
        window.text = text;
        hud.CalcSizeForTextInWindow(window, layout);
        std::vector<std::string> lines;
        // A line holds offsets into the text, with its end not included, so escapes stay in the
        // strings that are compared.
        for (const TEXTWINDOWSIZE::Line& line : layout.lines) lines.emplace_back(text + line.start, text + line.end);
        return lines;
    }
    DrawnQuads Letters(const char* text) {
        window.text = text;
        return Record([&] { hud.DrawTextInWindow(nullptr, window); });
    }

    TEXTWINDOW window;
    TEXTWINDOWSIZE layout;
};

TEST_F(TextInWindow, BreaksLinesOnlyWhereItMay) {
    // Two words and their space take 84 pixels and a third would make 132, so it moves down.
    // Escapes take no width, but a size lasts: after §200 the second space and letter count
    // double, 66 + 24 + 36 = 126, and the line breaks. A space before `?` and a `²` don't allow a
    // break, while a `|` allows one before itself. An escape or a character that is cut off at the
    // end stays as it is.
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"", {}},
        {"A~B", {"A", "B"}},
        {"A~", {"A"}},
        {"A~~B", {"A", "", "B"}},
        {"AA AA AA", {"AA AA", "AA"}},
        {"AA AAA ?", {"AA", "AAA ?"}},
        {"AA AA²AA", {"AA", "AA²AA"}},
        {"AAAA|AAAA", {"AAAA", "|AAAA"}},
        {"AAAAAA ", {"AAAAAA"}},
        {"^900AA^000 AAA", {"^900AA^000 AAA"}},
        {"A §200A A", {"A §200A", "A"}},
        {"A^9", {"A^9"}},
        {"A\xC2", {"A\xC2"}},
    };
    // With 200 pixels of height nothing has to shrink, so the size must remain 1 and only the
    // width decides.
    window.rect.yMax = 300;
    for (const auto& [text, lines] : cases) {
        EXPECT_EQ(Lines(text), lines) << text;
        EXPECT_EQ(layout.size, 1) << text;
    }
}

TEST_F(TextInWindow, ShrinksUntilItFitsOrScrolls) {
    // Each try takes off a twentieth: 108 becomes 102.6, still too high, and then 97.5, which
    // fits.
    EXPECT_THAT(Lines("A~A~A~A"), SizeIs(4));
    EXPECT_FLOAT_EQ(layout.size, 0.95f * 0.95f) << "108 pixels into 100";
    EXPECT_THAT(Lines("AAAAAAA"), SizeIs(1));
    EXPECT_FLOAT_EQ(layout.size, 0.95f) << "126 into 120";

    std::string endless;
    for (s32 i = 0; i < 100; ++i) endless += "A~";
    // No size makes a hundred lines fit, so the layout has to stop by itself, at its limit of
    // lines.
    EXPECT_THAT(Lines(endless.c_str()), SizeIs(TEXTWINDOWSIZE::MaxLines));

    window.scrollWhenTooLong = true;
    // The text is halfway: its top moves from 200, the window's lower edge, up to 100 - 6 * 27, where its six lines are
    // out of sight.
    window.scrollPosition = 0.5f;
    // The top is at (200 - 62) / 2 = 69, so the first line is above the window. The second, from
    // 96 to 123, and the fifth, from 177 to 204, are cut at the edges.
    const DrawnQuads letters = Letters("A~A~A~A~A~A");
    ASSERT_THAT(letters, SizeIs(4));
    EXPECT_THAT(letters[0].rect, IsRect(100, 100, 118, 123));
    EXPECT_THAT(letters[3].rect, IsRect(100, 177, 118, 200));

    // Without continuous scrolling the text starts at the top of the window, rests and stops while
    // its end is still in view. It moves up by three of its six lines, so the last one ends at
    // 181.
    window.continuousScroll = false;
    window.scrollPosition = 0.2f;
    EXPECT_THAT(Letters("A~A~A~A~A~A")[0].rect, IsRect(100, 100, 118, 127)) << "the text hasn't started to scroll";
    window.scrollPosition = 1;
    EXPECT_THAT(Letters("A~A~A~A~A~A").back().rect, IsRect(100, 154, 118, 181));

    // An empty window gives no lines, instead of shrinking the text without end.
    window = {};
    EXPECT_THAT(Lines("no room at all"), IsEmpty());
}

TEST_F(TextInWindow, FollowsItsOutline) {
    // The roof widens by a pixel on each side for every pixel down. Each line takes the outline at
    // its top: the first starts at 150 + 5 = 155, and the second, 27 lower, at 150 - 27 = 123,
    // because the indent covers only the first 10 pixels.
    const Vec2f roof[] = {{50, 0}, {110, 0}, {210, 100}, {-50, 100}};
    window.polygon = roof;
    window.offset = {100, 10};
    window.indent = 5, window.indentHeight = 10;
    EXPECT_THAT(Lines("AA AA AA AA AA"), ElementsAre("AA", "AA AA", "AA AA"));
    EXPECT_EQ(layout.lines[0].left, 155);
    EXPECT_EQ(layout.lines[1].left, 123);
    EXPECT_EQ(layout.lines[1].top, 37);
}

TEST_F(TextInWindow, TakesColourAndSizeFromItsEscapes) {
    window.topColor = window.bottomColor = {0.1f, 0.2f, 0.3f, 0.8f};
    window.alignment = TextAlignment::Right;
    // The lines don't fit into the height of 100 and shrink, so the letters are compared with each
    // other instead of with fixed numbers.
    const DrawnQuads letters = Letters("^900A~A^000A§200A~A");
    ASSERT_THAT(letters, SizeIs(5));
    EXPECT_EQ(letters[1].firstColor.x, 0.5f) << "still red in the next line";
    EXPECT_EQ(letters[1].alpha, 0.8f);
    // The escape ^000 brings back the window's own colour.
    EXPECT_EQ(letters[2].firstColor.z, 0.3f);
    EXPECT_NEAR(letters[3].rect.xMax, 220, 0.01);
    EXPECT_NEAR(letters[2].rect.xMax, letters[3].rect.xMin, 0.01);
    EXPECT_NEAR(letters[3].rect.Width(), 2 * letters[2].rect.Width(), 0.01);
    EXPECT_NEAR(letters[4].rect.yMin, letters[3].rect.yMax, 0.01) << "the big letter makes its line higher";

    // The escapes are still left out of the drawn text, but no longer change its colour.
    window.colorEscapes = false;
    window.characterLimit = 3;
    window.alignment = TextAlignment::Centre;
    window.centreVertically = true;
    // Only three of five letters are drawn, but the line is centred as if all were there: 5 * 18 =
    // 90 pixels, from 115 to 205. So the text doesn't move while it is being typed.
    const DrawnQuads typed = Letters("^900AAAAA");
    ASSERT_THAT(typed, SizeIs(3));
    EXPECT_EQ(typed[0].firstColor.x, 0.1f);
    EXPECT_THAT(typed[0].rect, IsRect(115, 136.5, 133, 163.5));
    EXPECT_EQ(window.textLeft, 115);
    EXPECT_EQ(window.textRight, 205);

    window.boxStyle = BoxStyle::TextBox;
    EXPECT_THAT(Letters("A"), SizeIs(9 + 1)) << "the box comes first";
    // Drawing changes the window itself: its rectangle now lies 15 pixels inside the box on each
    // side.
    EXPECT_THAT(window.rect, IsRect(115, 115, 205, 185));
}

TEST_F(TextInWindow, IsLaidOutAgainWhenItsTextOrItsPlaceChanges) {
    window.textId = 320;
    // Six letters and one space: a space within a line is a quad too, but the one at the break is
    // dropped.
    EXPECT_THAT(Letters("AA AA AA"), SizeIs(7));
    EXPECT_THAT(Letters("A"), SizeIs(1)) << "the same id in another language";
    window.rect = {110, 100, 230, 200};
    EXPECT_EQ(Letters("A")[0].rect.xMin, 110);
}

TEST(Subtitle, SharesItsTimeAmongItsPages) {
    Text_G subtitle;
    // The star separates the pages. Both are equally long, so each gets one of the two seconds,
    // and the update returns false once the time is over.
    subtitle.Start("Hello*World", 2);
    EXPECT_TRUE(subtitle.UpdateText(0.9f));
    EXPECT_STREQ(subtitle.window.text, "Hello");
    EXPECT_TRUE(subtitle.UpdateText(0.3f));
    EXPECT_STREQ(subtitle.window.text, "World");
    EXPECT_FALSE(subtitle.UpdateText(0.9f));

    // There are at most eight pages, so the last one keeps the remaining star and all that
    // follows. The string is a temporary that is gone after this statement, so the page checked
    // below can't point into it.
    subtitle.Start(("1*2*3*4*5*6*7*8*" + std::string(2000, '9')).c_str(), 1);
    EXPECT_TRUE(subtitle.UpdateText(0.99f));
    EXPECT_THAT(subtitle.window.text, StartsWith("8*99"));
}

} // namespace
