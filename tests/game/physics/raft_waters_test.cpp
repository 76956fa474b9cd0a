/*
 * Plays the water levels to see that their layout and their water work together with rafts,
 * planks, a fish and Nib. The Drain tests cover the course from end to end: its doors, moorings,
 * whirlpool and mouth, and the way back on foot. The Cistern tests start in GUTTER and look at
 * floating planks, the minnow and the camera. Rafts are either ridden, through Aboard, or set down
 * empty with SetMyPosAndRot while Nib waits on the bank.
 */
#include "Afloat.h"
#include "GlobalInGameDatas_G.h"
#include "IT_FISH_G.h"
#include "MenuPlayer.h"
#include "Skel_Z.h"
#include "WildPlayer.h"
#include "WinRaft.h"

namespace {

using Drain = Afloat;

TEST_F(Drain, CanBePaddledDownAndWalkedBack) {
    play.Look("drain");
    Aboard("BARK", {0, 0, -1});
    {
        Strip film(play, "course", 26);
        const Vec3f landing(0.85f, 0, 22);
        ASSERT_TRUE(PaddleDownTo(play, nib, 20)) << nib;
        nib.SteerTo(landing);
        ASSERT_TRUE(play.Until(nib.IsNear(landing, 0.3f))) << nib;
    }
    nib.Steer(VEC3F_RIGHT);
    nib.Press(Pad::A);
    ASSERT_TRUE(play.Until(nib.IsOnGround(), Play::FramesIn(1.6f)) && nib.Rest()) << nib;
    EXPECT_TRUE(nib.WentThrough({State::RAFTEXITJUMP, State::WAIT})) << nib;
    // The points lead back beside the water from z 19 to the start of the course. A slip into the
    // water would leave IMPACTWATER in his history, which is checked afterwards.
    ASSERT_TRUE(nib.WalkAlong({{1.45f, 0, 19},
                               {0.2f, 0, 16},
                               {0.5f, 0, 13.6f},
                               {2.9f, 0, 9.9f},
                               {2.9f, 0, 6.2f},
                               {1.5f, 0, 2.7f},
                               {1.55f, 0, -1},
                               {1.5f, 0, -3.8f}}))
        << nib;
    EXPECT_FALSE(nib.WentThrough({State::IMPACTWATER})) << nib;
}

TEST_F(Drain, HasDoorsToTheGutterAndBackAndANoteAboutPaddling) {
    // The door bears the name of the level it leads to. Place is asked at each call, so the second
    // call finds the door in the level that Nib has just entered.
    const auto through = [&](const char* level) {
        nib.SteerTo(Place(level).Where());
        play.Seconds(1.6f);
        nib.LetGo();
        return play.UntilIn(level) && play.Until(nib.Stands());
    };
    Begin("Plot1_GUTTER", VEC3F_RIGHT);
    ASSERT_TRUE(through("GUTTER")) << nib;
    EXPECT_LT(nib.DistanceTo("Plot1_DRAIN"), Hero::Near);
    ASSERT_TRUE(through("DRAIN")) << nib;
    nib.SteerTo("HOW_TO_PADDLE");
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen)) << nib;
    EXPECT_THAT(MenuPlayer::Text(), testing::HasSubstr("aboard"));
}

TEST_F(Drain, MoorsWhirlsAndSwallowsAnEmptyRaft) {
    V_RaftMove& bark = RaftOn("BARK");
    Begin({1.5f, 0.1f, 20.5f});
    bark.SetMyPosAndRot({0.8f, 0.02f, 21.2f}, QUAT_NULL);
    ASSERT_TRUE(play.Until([&] { return bark.Immobile; }, 150));
    // Gives the current 2 s to pull the raft away. Without a hold it would be well beyond 0.05 by
    // then.
    play.Seconds(2);
    EXPECT_LT((bark.GetPos() - Place("LAST_MOORING_LEFT").Where()).HGetNorm(), 0.05f)
        << "the mooring holds the raft against the current";

    // Sets the raft in the middle of the stream near the mouth, where it must be swallowed, which
    // shows as a hidden node. The reset then has to show it again and return it to its first
    // mooring.
    bark.SetMyPosAndRot({0, 0.02f, 22.7f}, QUAT_NULL);
    ASSERT_TRUE(play.Until([] { return FindNode("BARK")->HasFlag(NodeFlag::Hidden); }, Play::FramesIn(8)))
        << bark.GetPos().z;
    ASSERT_TRUE(play.Run("ResetGame 1") && play.Until(nib.Stands()));
    EXPECT_FALSE(FindNode("BARK")->HasFlag(NodeFlag::Hidden));
    EXPECT_LT((bark.GetPos() - Place("MOORING_LEFT").Where()).HGetNorm(), 0.05f);

    Begin({2.9f, 0.1f, 7}, {-0.6f, 0, 0.8f});
    Strip film(play, "whirlpool", 4);
    bark.SetMyPosAndRot({2.2f, 0.02f, 7.4f}, QUAT_NULL);
    ASSERT_TRUE(play.Until([&] { return bark.Whirlpool; }, Play::FramesIn(2.4f)));
    play.Seconds(3);
    EXPECT_LT((bark.GetPos() - Place("WHIRLPOOL").Where()).HGetNorm(), 0.1f);
    EXPECT_GT(bark.State.RotSpeed.y, 0.1f) << "the raft turns the same way as the whirlpool's picture";
}

TEST_F(Drain, WakesASleepingRaftWhenItIsInView) {
    V_RaftMove& bark = RaftOn("BARK");
    Begin({1.5f, 0.1f, 21}, VEC3F_BACK);
    // Nib stands more than 22 units down the drain from his next place, and the raft falls asleep.
    // Back near the start, it has 10 frames to wake.
    ASSERT_TRUE(play.Until([&] { return bark.Asleep; }));
    Begin({1.3f, 0.1f, -1.4f}, VEC3F_BACK);
    EXPECT_TRUE(play.Until([&] { return !bark.Asleep; }, 10));
}

TEST_F(Drain, HasAWhirlpoolThatOnlyASprintCanLeave) {
    V_RaftMove& bark = Aboard("BARK", Place("WHIRLPOOL").Where());
    nib.Steer(VEC3F_FRONT);
    play.Seconds(2.5f);
    EXPECT_TRUE(bark.Whirlpool);
    const auto tells = [] { return Hud()->GetTextInfos().IsVisible(); };
    // The hint has to appear and vanish twice, so one that is shown a single time fails.
    for (s32 time = 0; time < 2; ++time)
        EXPECT_TRUE(play.Until(tells) && play.Until([&] { return !tells(); })) << "it keeps telling how to sprint";
    // Presses X every 0.25 s, for at most 3 s, and stops as soon as the raft is free. The stick is
    // still held forwards, which a sprint needs.
    for (s32 i = 0; i < 12 && bark.Whirlpool; ++i) nib.Press(Pad::X), play.Seconds(0.25f);
    EXPECT_FALSE(bark.Whirlpool);
}

TEST_F(Drain, HasAMouthThatStopsRidersAndSwimmers) {
    V_RaftMove& bark = Aboard("BARK", {0, 0, 22});
    nib.Steer(VEC3F_FRONT);
    play.Seconds(4);
    play.Look("mouth");
    EXPECT_LT(bark.GetPos().z, 23);
    // An up vector with y above 0.9 means a tilt of less than about 26 degrees, so the mouth stops
    // the raft without tipping it over.
    EXPECT_GT((bark.State.Rot * VEC3F_UP).y, 0.9f);

    Begin({1.4f, 0.1f, 22.6f}, VEC3F_LEFT);
    nib.SteerTo({0.8f, 0, 24});
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(State::DROWN)) << nib;
    EXPECT_LT(nib.Position().z, 23) << "he would drown out of sight";
}

TEST_F(Drain, PutsNibBackOnTheBankWhenHeFallsIn) {
    Begin({1.5f, 0.1f, 1}, VEC3F_LEFT);
    nib.Steer(VEC3F_LEFT);
    ASSERT_TRUE(Reaches(State::IMPACTWATER, 60)) << nib;
    nib.LetGo();
    ASSERT_TRUE(play.Until(nib.Stands(), 500)) << nib;
    // 0.1 is the height of the bank, so he stands on it and not in the water.
    EXPECT_NEAR(nib.Position().y, 0.1f, 0.01f) << nib;
}

TEST(WildDrain, NobodyPaddlesOutOfIt) {
    LevelPlay play("DRAIN");
    // The box ends at z 23.2, just past the 23 that the test of the mouth allows riders and
    // swimmers.
    WildPlayer wild(play, 7, {.low = {-3.5f, -0.5f, -7.5f}, .high = {3.6f, 3, 23.2f}});
    ASSERT_TRUE(play.Until(wild.hero.Stands()) && wild.hero.Mover().ForcePlayerOnNearestRaft(false));
    EXPECT_TRUE(wild.Plays(28));
}

struct Cistern : NibPlay {
    Cistern() : NibPlay("GUTTER") {}
};

TEST_F(Cistern, PlanksFloatHalfUnderDriftOrStayAndDipUnderNib) {
    PhysicObj_G &loose = BodyOf("PLANK1"), &tied = BodyOf("PLANK2");
    Begin({-1.7f, 0.16f, 0.63f});
    const Vec3f start = loose.GetPos();
    play.Seconds(5);
    play.Look("cistern");
    EXPECT_NEAR(loose.GetPos().y, 0.1f, 0.012f);
    EXPECT_NEAR(tied.GetPos().y, 0.1f, 0.012f);
    EXPECT_NEAR(loose.Water.flow.GetNorm(), 1.5f / 14, 0.01f);
    // The product with the flow measures the way along the current: the plank must have drifted
    // more than 0.1 in that direction. At the speed of the water, about 0.107, it could cover 0.54
    // in the 5 s.
    EXPECT_GT((loose.GetPos() - start) * loose.Water.flow, 0.1f * loose.Water.flow.GetNorm());
    EXPECT_LT((tied.GetPos() - tied.StartPos).HGetNorm(), 0.05f);

    Strip film(play, "plank", 3);
    ASSERT_TRUE(nib.JumpTo(Place("PLANK2") + VEC3F_UP * 0.03f)) << nib;
    f32 sum = 0;
    const s32 frames = Play::FramesIn(1.2f);
    // Takes the mean height over 1.2 s, so that a single bob of the plank doesn't decide the
    // result. The mean must be at least 0.008 below the 0.1 at which the empty plank floats.
    for (s32 i = 0; i < frames; ++i, play.Frame()) sum += tied.GetPos().y;
    EXPECT_LT(sum / f32(frames), 0.092f);
    EXPECT_GT(nib.Position().y, 0.08f) << "the plank carries him";
}

TEST_F(Cistern, AMinnowIsListedAndSwims) {
    ASSERT_EQ(IT_FISH_G::GetAgentCount(), 1);
    Begin({-1, 0, 2}, {-1, 0, 1});
    const Skel_Z& bones = *Skel_Z::Of(IT_FISH_G::GetIndAgent(0)->GetNode().Get());
    // Follows a bone in the world, so the swimming is measured on the figure itself.
    const Vec3f before = bones.GetBoneNode(BoneId::Hips)->GetWorldTranslation();
    {
        Strip film(play, "minnow", 2);
        play.Seconds(1.5f);
    }
    EXPECT_GT((bones.GetBoneNode(BoneId::Hips)->GetWorldTranslation() - before).GetNorm(), 0.2f);
    ASSERT_TRUE(play.GoTo("ATTIC"));
    // Leaving the level must empty the list of fish.
    EXPECT_EQ(IT_FISH_G::GetAgentCount(), 0);
}

TEST_F(Cistern, RoundTheShaftTheCameraLooksDownMoreSteeply) {
    // Returns the angle in radians at which the camera looks down on Nib: the height between them
    // against their horizontal distance. The wait after the press of L gives the camera time to
    // settle. The two places are 0.4 apart, and the angle must differ by more than 0.04, about 2.3
    // degrees.
    const auto pitchAt = [&](const Vec3f& place) {
        Begin(place);
        nib.Press(Pad::L);
        play.Seconds(1.5f);
        const Vec3f offset = nib.Camera().GetWorldTranslation() - nib.Position();
        return std::atan2(offset.y, offset.HGetNorm());
    };
    const f32 outside = pitchAt({2.8f, 0, 4.6f});
    EXPECT_GT(pitchAt({3.2f, 0, 4.6f}), outside + 0.04f);
}

} // namespace
