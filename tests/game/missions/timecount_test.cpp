/*
 * Runs the garden's timed race through its middle gate to the finish, and compares what the screen
 * shows with the mission's own clock. The hero really walks the course in the first test; the
 * others restart the race, lose it, cut it short or leave it. RunToFinish skips most of the way
 * for the Interruptions suite by putting him just before each gate.
 */
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "Restage.h"
#include <gmock/gmock.h>

namespace {

// Both lie at z 6.05, so he walks between them along -x. That is why he has passed INTER once his
// x is below the gate's.
constexpr Vec3f FirstBend(-3.85f, 0, 6.05f), SecondBend(-8.15f, 0, 6.05f);

std::string ShownTime() { return MissionTemplate_G::HeroHud()->timeCount.GetTimeText(); }

struct Race : testing::Test, MissionPlay {
    Race() : MissionPlay("GARDEN", "MISSION_TIMECOUNT1") {}
};

TEST_F(Race, ShowsTimeAndSpeedHoldsThemAtTheMiddleGateAndIsWonAtTheFinish) {
    ASSERT_TRUE(WalkIn() && UntilMenu(MENU_TYPE::Question)) << *this;
    play.Look("race_question");
    ASSERT_TRUE(UntilStarted() && nib.WalkTo(FirstBend)) << *this;
    nib.SteerTo(SecondBend);
    ASSERT_TRUE(play.Until([&] { return nib.Position().x < Place("INTER").Where().x; })) << *this;
    const std::string atGate = ShownTime();
    const f32 clockAtGate = Running()->GetMissionRunningTime();
    play.Look("race_gate");
    // 3.6 turns metres per second into kilometres per hour.
    EXPECT_NEAR(std::atof(MissionTemplate_G::HeroHud()->timeCount.GetSpeedText()), 3.6f * nib.Speed(), 0.3f);
    // The shown time stands still at the gate while the clock runs on. It must stay so for 1.3 to
    // 1.7 seconds.
    ASSERT_TRUE(play.Until([&] { return ShownTime() != atGate; }));
    EXPECT_NEAR(Running()->GetMissionRunningTime() - clockAtGate, 1.5f, 0.2f);

    ASSERT_TRUE(nib.WalkTo(SecondBend));
    nib.SteerTo("FINISH");
    std::string atFinish;
    // Keeps the time shown just before the win: once the race is won, the right side isn't
    // evaluated and atFinish isn't overwritten. An empty text also ends the wait, so the time must
    // be on show all the way.
    ASSERT_TRUE(play.Until([&] { return Record().IsWon() || (atFinish = ShownTime()).empty(); })) << *this;
    EXPECT_EQ(Hud()->GetAnnouncement(), "The race~Well done!~" + atFinish);
    nib.LetGo();
    ASSERT_TRUE(play.Until([&] { return IsHandedBack(); })) << "without a menu: " << *this;
    play.Look("race_time");
    EXPECT_FALSE(Running());
    play.Seconds(0.5f);
    EXPECT_FALSE(MissionTemplate_G::HeroHud()->timeCount.IsVisible());
}

TEST_F(Race, RestartsAtItsStartAndWithTheLineAgain) {
    ASSERT_TRUE(Start()) << *this;
    play.Seconds(1.1f);
    ASSERT_TRUE(Start()) << *this;
    // 1.1 seconds went by before the second start, so a clock that had run on would show at least
    // one second.
    EXPECT_THAT(ShownTime(), testing::StartsWith("00:00:"));
    // Starting over doesn't count as playing again: after two starts the number is still 1.
    EXPECT_EQ(Record().NbTimesPlayed, 1);

    play.Seconds(1.1f);
    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && menu.Choose("Again") && UntilStarted()) << *this;
    EXPECT_LT(Running()->GetMissionRunningTime(), 0.5f);

    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && GoOn()) << *this;
    EXPECT_FALSE(Running() || Record().IsWon());
}

TEST_F(Race, WarnsWhenTheHeroTakesAShortCutAndEndsWhenHeWalksAway) {
    ASSERT_TRUE(Start()) << *this;
    const Vec3f belowFinish(-8.15f, 0, 1);
    // Crosses at z 1 instead of going round the bends at z 6.05, so he comes to the finish without
    // passing INTER. He is warned, but the race goes on.
    ASSERT_TRUE(nib.WalkAlong({{-4.2f, 0, 1}, belowFinish, {-8.15f, 0, 2.8f}})) << *this;
    EXPECT_THAT(Hud()->GetTextInfos().GetText(), testing::HasSubstr("all three"));
    EXPECT_TRUE(Running() && !Record().IsWon());
    nib.SteerTo({-8.15f, 0, -2});
    ASSERT_TRUE(play.Until([&] { return !Running(); })) << *this;
    EXPECT_STREQ(Hud()->GetAnnouncement(), "The race~Not this time");

    // Starting another mission ends the race, too.
    ASSERT_TRUE(Start() && nib.WalkAlong({{-4.2f, 0, 1}, {-6, 0, 1}})) << *this;
    // Walks into another mission's volume while the race still runs; its menu opens, and the race
    // must be over.
    nib.SteerTo("MISSION_SWITCH1");
    ASSERT_TRUE(menu.UntilOpen() && GoOn()) << *this;
    EXPECT_FALSE(Running()) << *this;
}

TEST_F(Race, AlsoAsksWhenTheHeroJumpsThroughTheStart) {
    nib.PutAt({-3.85f, 0, 0.6f});
    ASSERT_TRUE(nib.Rest());
    nib.SteerTo(FirstBend);
    ASSERT_TRUE(play.Until([&] { return nib.Position().z > 1.1f; }));
    nib.Press(Pad::A);
    play.Seconds(0.25f);
    // The second press follows 0.25 seconds after the first, to carry him through the start in the
    // air.
    nib.Press(Pad::A);
    EXPECT_TRUE(UntilMenu(MENU_TYPE::Question)) << *this;
}

// Puts him 0.3 before each gate and 0.25 below its node, facing the way the race goes. INTER has
// to come first, as the finish alone doesn't win.
bool RunToFinish(MissionPlay& race) {
    race.nib.PutAt(Place("INTER") + Vec3f(0.3f, -0.25f, 0), VEC3F_LEFT);
    if (!race.nib.WalkTo(SecondBend)) return false;
    race.nib.PutAt(Place("FINISH") + Vec3f(0, -0.25f, 0.3f), -VEC3F_FRONT);
    race.nib.SteerTo("FINISH");
    return race.UntilWon();
}
INSTANTIATE_TEST_SUITE_P(Race, Interruptions,
                         testing::Values(MissionCase{
                             .level = "GARDEN", .mission = "MISSION_TIMECOUNT1", .win = RunToFinish}));

} // namespace
