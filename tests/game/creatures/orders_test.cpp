/*
 * Plays creatures that follow the orders of their dummies, and the hero when he is given an order
 * himself, and measures where they go. Each test first uses KeepOnly to leave just the creatures
 * it needs, then places the hero, because a creature comes only when he is near enough. After that
 * the tests compare positions, or the size of the area a creature covers in a given time. These
 * measurements let the game run on, so their order matters.
 */
#include "Nooks.h"
#include "Spline_Z.h"
#include "Steering.h"
#include <gmock/gmock.h>

static constexpr Vec3f BeforeTheNursery(5.7f, 0, 2.7f);

TEST_F(Nooks, YoungCreaturesGoToBedStrollAndRunInCircles) {
    KeepOnly({"SLEEPY", "STROLLER", "DANCER"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SLEEPY"));
    // The two measurements follow each other and can't be swapped: the creature lies still for the
    // first 0.9 seconds and sets out within the next 0.6.
    EXPECT_LT(Roams("SLEEPY", 0.9f).Size().HGetNorm(), 0.01f);
    EXPECT_GT(Roams("SLEEPY", 0.6f).Size().x, 0.1f);
    play.Look("nursery");

    const Vec3f ring = Roams("DANCER", 10).Size();
    // The smaller side counts, so running to and fro along a line wouldn't pass for a circle.
    EXPECT_GT(Min(ring.x, ring.z), 0.35f);
    EXPECT_GT(Roams("DANCER", 1).Size().HGetNorm(), 0.1f) << "it keeps running";
    EXPECT_NEAR((Where("SLEEPY") - Place("SPOT").Where()).HGetNorm(), 0.4f, 0.1f);
    EXPECT_LT((Where("STROLLER") - Vec3f(5.1f, 0, 3.15f)).HGetNorm(), 0.21f);
}

TEST_F(Nooks, ShyCreaturesRunTheWayTheHeroLooksAndKeepTogether) {
    KeepOnly({"SHY1", "SHY2"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SHY1"));
    play.Seconds(3);
    // The hero stands at x = 5.7 and looks towards smaller x, so that is the way they have to
    // flee.
    EXPECT_LT(Where("SHY1").x, 3.6f);
    EXPECT_LT((Where("SHY1") - Where("SHY2")).GetNorm(), 0.8f);
}

TEST_F(Nooks, TheRacerFollowsTheHeroRoundTheTrack) {
    KeepOnly({"RACER"});
    const Vec3f candle = Place("RACE_CANDLE").Where();
    // Angle 0 lies on the +z side of the candle, and growing angles lead round by way of -x, at a
    // distance of 0.7.
    const auto onTrack = [&](f32 angle) { return candle + Vec3f(-std::sin(angle), 0, std::cos(angle)) * 0.7f; };
    Begin(onTrack(1.5f), VEC3F_BACK);
    ASSERT_TRUE(Comes("RACER"));
    f32 turned = 0;
    Vec3f last = Where("RACER") - candle;
    // From 1.5 to the last point at 15.5 the hero covers 14 radians, more than two rounds.
    for (f32 ahead = 2; ahead < 16; ahead += 0.5f) {
        ASSERT_TRUE(nib.WalkTo(onTrack(ahead), 0.15f)) << nib;
        // Small signed turns are added up, because a single angle can't tell one round from two.
        // This way round counts as negative yaw, hence the minus.
        turned -= YawBetween(last, Where("RACER") - candle);
        last = Where("RACER") - candle;
    }
    EXPECT_GT(turned, 10);
}

TEST_F(Nooks, AHeroWithOrdersFollowsALongSplineToItsEnd) {
    KeepOnly({});
    // The spline leads down the hall.
    Node_Z& node = *FindNode("STROLL");
    DynArray_Z<Vec3f> points;
    for (const Vec3f& point : {Vec3f(-8, 0, 0), {-2, 0, 0}, {4, 0, 0}, {6, 0, 0.2f}, {8, 0, 0.5f}})
        points.Add(point - node.GetWorldTranslation());
    static_cast<Spline_Z*>(node.GetObject())->BuildSpline(points);
    // He starts 0.6 beside the spline and no stick is pushed, so whatever brings him onto it and
    // along it is the order.
    Begin({-8, 0, 0.6f}, VEC3F_RIGHT);
    Mover()->PCom_FOLLOWSPLINE(true, "STROLL", 1, 0);
    play.Frames(3);
    Mover()->ReStartCommandStack(); // must not make him stray
    ASSERT_TRUE(play.Until([&] { return nib.Position().x > -2; })) << nib;
    EXPECT_NEAR(nib.Position().z, 0, 0.3f);
    ASSERT_TRUE(play.Until(nib.IsNear({8, 0, 0.5f}, 0.2f))) << nib;
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_LT(nib.DistanceTo({8, 0, 0.5f}), 0.21f);
}

TEST_F(Nooks, OrdersThatLeadNowhereAreSkippedAndReportedOnce) {
    Rewrite("SLEEPY", "GEN_NMY FLUFF;GOTONODE NOWHERE;FOLLOWSPLINE SPOT;WAITFOR -1;RESTART");
    KeepOnly({"SLEEPY"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SLEEPY"));
    EXPECT_LT(Roams("SLEEPY", 0.5f).Size().HGetNorm(), 0.01f);
    const std::string log = play.TakeComplaints();
    // There are exactly two lines, one for the missing node and one for SPOT, which exists but
    // isn't a spline.
    EXPECT_EQ(std::ranges::count(log, '\n'), 2) << log;
    EXPECT_THAT(log, testing::HasSubstr(FindNode("SLEEPY")->GetDebugName() + std::string(": NOWHERE isn't a node")));
    EXPECT_THAT(log, testing::HasSubstr("SPOT isn't a spline"));
}
