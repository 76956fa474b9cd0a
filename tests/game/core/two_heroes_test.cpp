/*
 * Puts two heroes into one level and tests what belongs to one of them and what they share: a
 * camera and viewport for each, one marker on a box, one rope. The fixture starts the level for
 * both heroes, switches the game to two players and waits until they are there, so a test can
 * place and steer them at once.
 */
#include "ActionHelper_G.h"
#include "Camera_Z.h"
#include "Hero.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "SampleDisc.h"
#include "States_G.h"
#include <gtest/gtest.h>

namespace {
struct TwoHeroes : testing::Test {
    TwoHeroes() {
        EXPECT_TRUE(play.Run("PlayLevelMulti ATTIC NIB TALLOW"));
        EXPECT_TRUE(play.Until([&] { return tallow.Exists(); }, 2000) && play.UntilIn("ATTIC"));
        EXPECT_TRUE(play.Run("SwitchGameToMUlti ATTIC 2") && play.Until(nib.Stands()));
    }

    LevelPlay play{"ATTIC"};
    Hero nib{play}, tallow{play, 1};
};
} // namespace

TEST_F(TwoHeroes, EachTurnTheirOwnCameraAndSeeFar) {
    const auto lens = [](s32 viewport) -> const Camera_Z& {
        return *gData.MainRdr->GetViewport(viewport).GetCameraObject();
    };
    const auto turnsWhile = [&](Hero& steers) {
        const Vec3f before[] = {lens(0).GetDirection(), lens(1).GetDirection()};
        steers.CStick(1, 0);
        play.Seconds(0.4f);
        steers.LetGo();
        // For unit vectors, the product is the cosine of the angle between them. So below 0.9
        // means that the camera turned by more than about 26 degrees.
        const auto turned = [&](s32 viewport) { return before[viewport] * lens(viewport).GetDirection() < 0.9f; };
        const std::pair turns(turned(0), turned(1));
        // The result is already taken. This pause lets the camera settle, so that a late movement
        // doesn't count for the hero who steers next.
        play.Seconds(0.4f);
        return turns;
    };
    nib.PutAt({-1.5f, 0, -2.2f});
    tallow.PutAt({0, 0, -2.2f});
    play.Seconds(1);
    EXPECT_EQ(turnsWhile(nib), std::pair(true, false));
    EXPECT_EQ(turnsWhile(tallow), std::pair(false, true));
    for (s32 viewport : {0, 1})
        EXPECT_TRUE(play.Until([&] { return lens(viewport).GetFarClip() == 100; }, Play::FramesIn(3)));
}

TEST_F(TwoHeroes, KeepASparkleThatEitherOfThemSees) {
    ActionHelper_G& markers = ActionHelper();
    markers.AddActionHelper({.node = Node_ZHdl(FindNode("BOX")->GetHandle()), .offset = VEC3F_UP, .withAction = true});
    for (Hero* sees : {&nib, &tallow}) {
        (sees == &nib ? tallow : nib).PutAt({-1.5f, 0, -2.2f}, VEC3F_BACK);
        sees->PutAt("Plot1");
        MoveNode("BOX", sees->Camera().GetWorldMatrix() * Vec3f(0, -1, 1));
        play.Seconds(1);
        const ActionHelperInfos& marker = *markers.GetActionHelper(FindNode("BOX"));
        EXPECT_TRUE(marker.started);
        // After a wait of one second, a marker that had started again on the way would show less
        // than 0.9.
        EXPECT_GT(marker.timeSinceStart, 0.9f) << "the sparkle started only once";
    }
}

TEST_F(TwoHeroes, ShareARopeAndOneStaysOnItWhenTheOtherLeaves) {
    constexpr Vec3f AlongLine(-1, 0, 0);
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
    // Nib goes first and further, from 1.95 to below 1, so there is room behind him for Tallow,
    // who stops below 1.5.
    ASSERT_TRUE(walksOutTo(nib, 1)) << nib;
    ASSERT_TRUE(walksOutTo(tallow, 1.5f)) << tallow;
    play.Look("two_on_a_rope");
    EXPECT_EQ(nib.Mover().CurrentRope, tallow.Mover().CurrentRope);

    tallow.Steer(VEC3F_FRONT);
    tallow.Press(Pad::A);
    ASSERT_TRUE(play.Until([&] { return !tallow.Mover().CurrentRope; })) << tallow;
    play.Seconds(0.4f);
    play.Look("one_on_a_rope");
    EXPECT_TRUE(nib.Mover().CurrentRope && nib.Position().y > 0.6f) << nib;
}
