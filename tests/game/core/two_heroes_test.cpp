#include "Hero.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include <gtest/gtest.h>

TEST(TwoHeroes, ShareARopeAndOneStaysOnItWhenTheOtherLeaves) {
    constexpr Vec3f AlongLine(-1, 0, 0);
    LevelPlay play("ATTIC");
    Hero nib(play), tallow(play, 1);
    ASSERT_TRUE(play.Run("PlayLevelMulti ATTIC NIB TALLOW"));
    ASSERT_TRUE(play.Until([&] { return tallow.Exists(); }, 2000) && play.UntilIn("ATTIC"));
    ASSERT_TRUE(play.Run("SwitchGameToMUlti ATTIC 2") && play.Until(nib.Stands()));

    const auto walksOutTo = [&](Hero& hero, f32 x) {
        hero.PutAt({1.95f, 0.8f, -3.3f}, AlongLine);
        if (!hero.Rest()) return false;
        hero.Press(Pad::A);
        play.Frames(4);
        hero.Press(Pad::X);
        if (!play.Until(hero.IsIn(State::WAITROPE))) return false;
        hero.Steer(AlongLine);
        const bool isThere = play.Until([&] { return hero.Position().x < x; });
        hero.LetGo();
        return isThere && play.Until(hero.IsIn(State::WAITROPE));
    };
    ASSERT_TRUE(walksOutTo(nib, 1)) << nib;
    ASSERT_TRUE(walksOutTo(tallow, 1.5f)) << tallow;
    play.Look("two_on_a_rope");
    EXPECT_EQ(nib.Mover().CurrentRope, tallow.Mover().CurrentRope);

    tallow.Steer(VEC3F_FRONT);
    tallow.Press(Pad::A);
    ASSERT_TRUE(play.Until([&] { return !tallow.Mover().CurrentRope; })) << tallow;
    play.Frames(10);
    play.Look("one_on_a_rope");
    EXPECT_TRUE(nib.Mover().CurrentRope && nib.Position().y > 0.6f) << nib;
}
