// How many pictures a second the game shows.
#include "Stage.h"
#include "clock.h"
#include "host_settings.h"
#include <gtest/gtest.h>

namespace {

struct Pace : testing::Test {
    /// Runs a frame that takes this many retraces, or one if it is 0.
    void Frame(s32 retraces) {
        stage.renderer.BeginRender();
        while (retraces-- > 0) skipRetrace();
        stage.renderer.EndRender(0);
    }
    /// Runs frames of which every `period`-th is late, until TwoRetraces changes. Answers how many it took.
    s32 FramesUntilChange(s32 period, s32 most = 2000) {
        const u32 before = gData.GameFlags;
        s32 count = 0;
        while (gData.GameFlags == before && count < most) Frame(++count % period == 0 ? 2 : 0);
        return count;
    }
    Stage stage;
};

TEST_F(Pace, ACardThatIsOftenLateShowsHalfAsManyPicturesForAWhile) {
    hostSettings().draws = false; // to save time
    EXPECT_EQ(FramesUntilChange(5, 1000), 1000) << "a fast card, and a display of 50 Hz";
    Frame(300);
    for (s32 i = 0; i < 30; ++i) Frame(2);
    EXPECT_EQ(FramesUntilChange(60, 600), 600) << "one slow moment";
    const auto rest = [&] {
        EXPECT_LT(FramesUntilChange(3), 720);
        return FramesUntilChange(60);
    };
    EXPECT_EQ(rest(), 900);
    EXPECT_EQ(rest(), 1800);
    FramesUntilChange(5, 6000);
    EXPECT_EQ(rest(), 900) << "it was fast in between";
    hostSettings().draws = true;
}

TEST_F(Pace, ALatePictureIsShownBeforeTheNextCanReplaceIt) {
    stage.sun.Values.Ambient = VEC3F_ONE;
    stage.AddBlock("CRATE", {0, 0, 5}, {1, 1, 1, 1});
    stage.Look({0, 0, 0}, {0, 0, 1});
    stage.WhenDrawing("SLOW", [](DrawInfo_Z&) { skipRetrace(); });
    stage.Draw();
    EXPECT_GT(shownPicture().At(320, 240)[0], 0);
}

} // namespace
