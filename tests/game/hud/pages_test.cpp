/*
 * Puts HUD pages through their life without a running game: a test shows a page, moves its time on
 * in chosen steps and compares what it draws with numbers worked out by hand. The drawing is
 * recorded as a list of quads, in pixels of a 640 by 480 screen, while places are given as
 * fractions of it. A page must be shown before its updates count, and the steps of a test add up,
 * so a new step shifts the checks after it.
 */
#include "Easel.h"
#include "ExpectInvariant.h"
#include "PlayerPages.h"
#include "TestHeap.h"

using namespace testing;
using enum INTERFACEPAGE_STATE;

namespace {

/// A page with one plain item that fills it.
struct Card : InterfacePage {
    // Both transitions last one second, so a step of 0.5 is exactly half of one. With the default
    // of -1 a card stays up until it is hidden.
    Card(BaseInGameDatas_G& hud, const HudPlace& where, AppearMode mode, f32 seconds = -1) {
        InitPage(hud);
        place = where, appearMode = mode, displayTime = seconds;
        appearTime = disappearTime = 1;
        AddItem({.id = 1, .quad = {.plain = true}});
    }
    bool NeedToBeDrawn() const override { return true; }
    InterfaceItem& Item() { return *GetItem(1); }
    using InterfacePage::fitIntoMargins;
};

struct Pages : Easel {
    // Drawing doesn't move time on, so a test may look several times at the same moment.
    static DrawnQuads Look(InterfacePage& page) {
        return Record([&] { page.DrawInterfacePage(nullptr); });
    }
    // In pixels this is 160 to 480 across and 120 to 360 down.
    static constexpr HudPlace Middle = {0.25f, 0.25f, 0.5f, 0.5f};
};

TEST_F(Pages, AppearInSixWays) {
    // Halfway, a sliding page is 0.325 of the screen from its place: 208 pixels sideways (160 -
    // 208 = -48) or 156 up or down. Zoom halves the size around the centre, and only Fade touches
    // the alpha.
    const struct {
        AppearMode mode;
        HudRect halfWay;
        f32 alpha = 1;
    } cases[] = {
        {AppearMode::Fade, {160, 120, 480, 360}, 0.5f}, {AppearMode::Zoom, {240, 180, 400, 300}},
        {AppearMode::FromLeft, {-48, 120, 272, 360}},   {AppearMode::FromRight, {368, 120, 688, 360}},
        {AppearMode::FromTop, {160, -36, 480, 204}},    {AppearMode::FromBottom, {160, 276, 480, 516}},
    };
    for (const auto& [mode, rect, alpha] : cases) {
        Card card(hud, Middle, mode);
        card.SetHided(false, false);
        card.UpdatePage(0.5f);
        EXPECT_THAT(Look(card).at(0).rect, IsRect(rect.xMin, rect.yMin, rect.xMax, rect.yMax)) << s32(mode);
        EXPECT_EQ(Look(card).at(0).alpha, alpha);
        card.UpdatePage(0.5f);
        EXPECT_EQ(card.GetState(), Shown);
        EXPECT_THAT(Look(card).at(0).rect, IsRect(160, 120, 480, 360));
    }

    Card whole(hud, {}, AppearMode::None);
    whole.fitIntoMargins = true;
    // These are fractions, not pixels: the margin takes a twentieth off each side.
    EXPECT_THAT(whole.GetMinAndMax(true, true), IsRect(0.05, 0.05, 0.95, 0.95));
}

TEST_F(Pages, WithADisplayTimeLeaveAndComeBackWhenTouched) {
    Card card(hud, Middle, AppearMode::Fade, 2);
    // With false, a touch doesn't bring up a page that is hidden; with true it does.
    card.TouchPage(false);
    EXPECT_EQ(card.GetState(), Hidden);
    card.TouchPage(true);
    // The first step ends the appearance and the second outlasts the display time of 2. The half
    // second left over isn't spent on the fade, so the third step alone brings the alpha to 0.75.
    for (const f32 step : {1.0f, 2.5f, 0.25f}) card.UpdatePage(step);
    EXPECT_EQ(card.GetState(), Disappearing);

    card.TouchPage(false);
    EXPECT_EQ(card.GetAlpha(), 0.75f) << "it appears from where it was, already in this frame";
    card.UpdatePage(0.125f);
    EXPECT_EQ(card.GetAlpha(), 0.875f);

    card.SetHided(true, false);
    card.UpdatePage(1);
    // A page that has faded out stays gone at this call, though the same call brings up a new
    // card.
    card.SetHided(false, false);
    EXPECT_EQ(card.GetState(), Gone);
    // The second argument overrides that: the page comes back from Gone, and below it is hidden at
    // once, without a fade.
    card.SetHided(false, true);
    EXPECT_EQ(card.GetState(), Appearing);
    card.SetHided(true, true);
    EXPECT_EQ(card.GetState(), Hidden);
}

TEST_F(Pages, ItemsBounceFlashAndPulse) {
    Card card(hud, Middle, AppearMode::None);
    card.SetHided(false, false);
    InterfaceItem& item = card.Item();
    // The bounce waits 0.15 seconds and then lasts 0.25. A third of the way through, after 0.083,
    // it is at 1.2 times the width, and the last step goes past its end.
    item.PlayAnimation(ITEMANIMATIONTYPE::Bounce, 0.15f, 0.25f);
    card.UpdatePage(0.15f);
    EXPECT_EQ(item.screenRect.Width(), 320);
    card.UpdatePage(0.083f);
    EXPECT_NEAR(item.screenRect.Width(), 1.2f * 320, 0.5f);
    card.UpdatePage(0.2f);
    EXPECT_EQ(item.screenRect.Width(), 320);

    // After 3 seconds the flash is halfway through its `out` of 2. Plain red is 0.5 here, so half
    // of the way to 1 gives 0.75.
    item.flash = {.running = true, .color = {1, 0, 0, 1}, .in = 1, .hold = 1, .out = 2};
    card.UpdatePage(3);
    EXPECT_EQ(Look(card).at(0).firstColor.x, 0.75f);
    item.pulse = {.running = true, .period = 4.4f};
    // Now 4.1 seconds have passed and the flash of 4 is over, so red is back at 0.5. A quarter of
    // the pulse's period halves the alpha.
    card.UpdatePage(1.1f);
    EXPECT_EQ(Look(card).at(0).firstColor.x, 0.5f);
    EXPECT_NEAR(Look(card).at(0).alpha, 0.5f, 1e-5);

    item.PlayAnimation(ITEMANIMATIONTYPE::Halo, 0, 1);
    card.UpdatePage(0.5f);
    EXPECT_FLOAT_EQ(item.quad.color.a, 0.4f);
    card.UpdatePage(0.5f);
    EXPECT_THAT(Look(card), IsEmpty());
}

TEST_F(Pages, DoWithoutItemsForWhichThereWasNoRoom) {
    // Both objects are declared before the card and so outlive it: the card is built and destroyed
    // while they exist.
    const ExpectInvariant outOfMemory;
    const FullHeap full;
    Card card(hud, Middle, AppearMode::None);
    card.Item().SetQuadColor(COLOR_RED);
    card.SetHided(false, false);
    card.UpdatePage(1);
    // The item is drawn directly here and through its page below, and neither way may fail or
    // draw.
    card.Item().DrawItem(nullptr);
    EXPECT_THAT(Look(card), IsEmpty());
}

TEST_F(Pages, ALineOfTextShrinksToItsItem) {
    // The item is 0.1125 * 640 = 72 pixels wide, but eight letters of 18 need 144. The text is
    // halved, so the last letter is 9 wide and 13.5 high, and ends at the right edge, 232.
    Card card(hud, {0.25f, 0.25f, 0.1125f, 0.5f}, AppearMode::None);
    card.Item().quad.plain = false;
    card.Item().text.pointer = "AAAAAAAA";
    card.SetHided(false, false);
    EXPECT_THAT(Look(card).back().rect, IsRect(223, 233.25, 232, 246.75));
}

TEST_F(Pages, AVerticalGaugeFillsFromTheBottom) {
    Card card(hud, Middle, AppearMode::None);
    const Handle_Z<Material_Z> segments[4];
    Jauge_Parameter gauge = {.place = {0, 0, 0.1f, 1}, .segments = segments};
    EXPECT_THAT(Record([&] { card.DrawVerticalJauge(gauge); }), IsEmpty());
    // Level 0.6 fills 288 of 480 pixels, from 192 down. Each of the four segments is 120 high, so
    // two are whole and the last, at the bottom, is cut to 48.
    gauge.level = 0.6f;
    const DrawnQuads drawn = Record([&] { card.DrawVerticalJauge(gauge); });
    ASSERT_THAT(drawn, SizeIs(3));
    EXPECT_THAT(drawn[0].rect, IsRect(0, 192, 64, 312));
    EXPECT_THAT(drawn[2].rect, IsRect(0, 432, 64, 480));
}

TEST_F(Pages, TheClockBlinksRedWhenItsTimeRunsOut) {
    PageDrawTimer timer;
    timer.InitPage(hud);
    // The order matters: 9.7 is red only after 10.7, when the second shown drops below ten, and
    // 9.2 still shows the same second. A time of 1500 is shown as 16:40, which is 1000 seconds.
    const struct {
        f32 time;
        const char* text;
        bool red;
    } steps[] = {{9.7f, "00:09", false},
                 {1500, "16:40", false},
                 {10.7f, "00:10", false},
                 {9.7f, "00:09", true},
                 {9.2f, "00:09", false}};
    for (const auto& [time, text, red] : steps) {
        timer.time = time;
        timer.UpdatePage(0.1f);
        EXPECT_STREQ(timer.GetText(), text);
        EXPECT_EQ(timer.GetItem(0)->box.color.g == 0, red) << time;
    }
}

} // namespace
