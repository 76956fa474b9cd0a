/*
 * Walks a hero into three attractions of the garden and checks how they answer: bells that rise
 * when the beds are visited in order, a mill that turns, and a peep show that plays a movie. Each
 * test places him close by, makes him walk or press a button, and then waits for the change in a
 * node, a menu or the movie manager.
 */
#include "MenuPlayer.h"
#include "Movie_Z.h"
#include "NibPlay.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Strip.h"

struct Verge : NibPlay {
    Verge() : NibPlay("GARDEN") {}
};

TEST_F(Verge, TheBellsComeUpInTheirOrder) {
    MenuPlayer menu(play);
    const auto isUp = [](const char* bell) { return Place(bell).Where().y > -0.2f; };
    Begin({4.6f, 0, -0.6f}, {1, 0, 0});
    // Takes the beds in the wrong order first, which must not raise the second bell.
    ASSERT_TRUE(nib.WalkTo("BED3") && nib.WalkTo("BED2") && nib.Rest());
    EXPECT_FALSE(isUp("BELL2"));

    nib.SteerTo("BED1");
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen));
    nib.LetGo();
    ASSERT_TRUE(menu.UntilOpen() && menu.Choose("More"));
    play.Look("bells_text");
    ASSERT_TRUE(menu.Choose("Continue") && play.Until(nib.Stands()));
    ASSERT_TRUE(nib.WalkAlong({"BED1", "BED2"}));
    nib.SteerTo("BED3");
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen));
    nib.LetGo();
    EXPECT_TRUE(isUp("BELL1") && isUp("BELL2") && isUp("BELL3"));
    ASSERT_TRUE(menu.UntilOpen());
    play.Look("bells_awake");
    EXPECT_EQ(menu.Text(), "All three are awake. Good morning!");
    ASSERT_TRUE(menu.Choose("Continue") && play.Until(nib.Stands()));
    nib.PutAt({4.1f, 0, -0.8f}, {1, 0, 0});
    play.Look("bells");
}

TEST_F(Verge, TheMillTurnsWhenTheHeroPasses) {
    Begin({2.6f, 0, 0.5f}, {0, 0, -1});
    // The absolute value accepts a turn in either direction.
    const auto angle = [] { return Abs(FindNode("PINWHEEL")->GetRotation().z); };
    EXPECT_EQ(angle(), 0);
    Strip film(play, "mill", 5);
    ASSERT_TRUE(nib.WalkTo("DRAUGHT"));
    EXPECT_TRUE(play.Until([&] { return angle() > 0.5f; }));
}

TEST_F(Verge, ThePeepShowPlaysItsMovieAndStaysOpen) {
    Begin({-1.7f, 0, -0.95f}, {0, 0, -1});
    play.Look("peepshow");
    for (s32 round = 0; round < 2; ++round) { // he can watch the movie again without moving away first
        nib.Press(Pad::X);
        ASSERT_TRUE(play.Until([] { return gData.MovieMgr->IsPlaying(); }, 10)) << round;
        play.Seconds(0.8f);
        play.Look("peepshow_movie");
        EXPECT_TRUE(ScriptMgr().IsPaused());
        ASSERT_TRUE(play.Until([] { return !ScriptMgr().IsPaused(); }));
        // Watches for 0.8 seconds after the pause has ended. A press that counted twice would
        // start a second movie here, and the next round could not tell it from its own.
        EXPECT_FALSE(play.Until([] { return gData.MovieMgr->IsPlaying(); }, Play::FramesIn(0.8f)))
            << "one press, one movie";
    }
    EXPECT_TRUE(nib.WalkTo({-1.7f, 0, -0.3f})) << nib;
    play.Look("peepshow_after");
}
