/*
 * Checks how figures and the hero carry out lists of orders, judged by where they go. Most tests
 * keep only the figures they need, place Nib, wait until a figure comes, and then measure with
 * Roams how large an area it covers in a given time. These measurements follow one another in the
 * play, so their order and lengths matter.
 */
#include "Nooks.h"
#include "Spline_Z.h"
#include <gmock/gmock.h>

static constexpr Vec3f BeforeTheNursery(5.7f, 0, 2.7f);

TEST_F(Nooks, TheYoungOnesGoToBedStrollAndRunRings) {
    KeepOnly({"SLEEPY", "STROLLER", "DANCER"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SLEEPY"));
    // SLEEPY lies still for the first 0.9 seconds and moves in the 0.6 after them. Play added
    // between the two would shift both windows.
    EXPECT_LT(Roams("SLEEPY", 0.9f).Size().HGetNorm(), 0.01f);
    EXPECT_GT(Roams("SLEEPY", 0.6f).Size().x, 0.1f);
    play.Look("nursery");

    const Vec3f ring = Roams("DANCER", 10).Size();
    // The shorter side counts, so running to and fro along one axis would not pass as a ring.
    EXPECT_GT(Min(ring.x, ring.z), 0.35f);
    EXPECT_GT(Roams("DANCER", 1).Size().HGetNorm(), 0.1f) << "it goes on";
    EXPECT_NEAR((Where("SLEEPY") - Place("SPOT").Where()).HGetNorm(), 0.45f, 0.06f);
    EXPECT_LT((Where("STROLLER") - Vec3f(5.1f, 0, 3.15f)).HGetNorm(), 0.21f);
}

TEST_F(Nooks, TheShyOnesRunTheWayHeLooksAndKeepTogether) {
    KeepOnly({"SHY1", "SHY2"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SHY1"));
    play.Seconds(3);
    // Nib stands at x = 5.7 and looks left, so SHY1 has to be more than 2.1 past him.
    EXPECT_LT(Where("SHY1").x, 3.6f);
    EXPECT_LT((Where("SHY1") - Where("SHY2")).GetNorm(), 0.8f);
}

TEST_F(Nooks, TheRacerRunsLaps) {
    KeepOnly({"RACER"});
    Begin({5.2f, 0, 6}, VEC3F_LEFT);
    ASSERT_TRUE(Comes("RACER"));
    Strip film(play, "racer", 10);
    play.Seconds(8);
    const Vec3f lap = Roams("RACER", 16).Size();
    EXPECT_GT(Min(lap.x, lap.z), 0.6f);
    EXPECT_LT(Max(lap.x, lap.z), 1.3f);
}

TEST_F(Nooks, UnderOrdersTheHeroFollowsALongSplineToItsEnd) {
    KeepOnly({});
    // Down the hall.
    Node_Z& node = *FindNode("STROLL");
    DynArray_Z<Vec3f> points;
    // The points are in world space here, but the spline takes them relative to its node.
    for (const Vec3f& point : {Vec3f(-8, 0, 0), {-2, 0, 0}, {4, 0, 0}, {6, 0, 0.2f}, {8, 0, 0.5f}})
        points.Add(point - node.GetWorldTranslation());
    static_cast<Spline_Z*>(node.GetObject())->BuildSpline(points);
    Begin({-6, 0, 0.4f}, VEC3F_RIGHT);
    Mover()->PCom_FOLLOWSPLINE(true, "STROLL", 1, 0);
    // He has to pass the middle of the hall before the end counts.
    ASSERT_TRUE(play.Until(nib.IsNear({-0.5f, 0, 0}, 0.2f))) << nib;
    ASSERT_TRUE(play.Until(nib.IsNear({8, 0, 0.5f}, 0.2f))) << nib;
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_LT(nib.DistanceTo({8, 0, 0.5f}), 0.21f);
}

TEST_F(Nooks, OrdersThatLeadNowhereAreSkippedAndReportedOnce) {
    // Two orders can't be carried out: one names a node that doesn't exist, the other a node that
    // isn't a spline.
    Rewrite("SLEEPY", "GEN_NMY FLUFF;GOTONODE NOWHERE;FOLLOWSPLINE SPOT;WAITFOR -1;RESTART");
    KeepOnly({"SLEEPY"});
    nib.PutAt(BeforeTheNursery, VEC3F_LEFT);
    ASSERT_TRUE(Comes("SLEEPY"));
    EXPECT_LT(Roams("SLEEPY", 0.5f).Size().HGetNorm(), 0.01f);
    const std::string log = play.TakeComplaints();
    // One line for each bad order.
    EXPECT_EQ(std::ranges::count(log, '\n'), 2) << log;
    EXPECT_THAT(log, testing::HasSubstr("SLEEPY: NOWHERE is no node"));
    EXPECT_THAT(log, testing::HasSubstr("SLEEPY: SPOT is no spline"));
}
