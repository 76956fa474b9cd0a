/*
 * Plays the mission MISSION_DREAM1 through its possible ends: won, lost with a life, restarted and
 * left from the menu. Most tests share the fixture Dream, which opens the level DREAM and lends
 * them the hero, the menus and the mission's state. They push the stick or place the hero, wait
 * until a state is reached, and only then compare. WakesUpWith checks the way back to the attic
 * after a win as after a loss. The last lines hand the same mission to the shared Interruptions
 * suite.
 */
#include "ActiveMissions_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "Mission_Dream.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"
#include "WinSmallMissions.h"

namespace {

bool IsWarned() { return MissionTemplate_G::HeroHud()->wrongWay.IsVisible(); }

struct Dream : testing::Test, MissionPlay {
    Dream() : MissionPlay("DREAM", "MISSION_DREAM1") {}

    /// Waits for that cutscene, and then until he can move again. True when he stands at the attic's bed.
    bool WakesUpWith(const char* cutscene) {
        // A stick still held from the dream would push him away from the bed as soon as he can
        // move, and the last check would fail.
        nib.LetGo();
        // The flag is tested first, so the playing cutscene is asked for its name only once one
        // has really started.
        const auto plays = [&] {
            return RtcScriptAgent_G::IsRtcReallyStarted &&
                   RtcScriptAgent_G::GetPlaying()->GetRtcName() == Name_Z(cutscene);
        };
        if (!play.Until(plays, Play::FramesIn(15)) || !play.Seconds(1.4f)) return false;
        play.Look(cutscene);
        return GoOn() && nib.Rest() && nib.IsNear("Plot1_BED")();
    }
};

TEST(Cradle, LeadsToTheDream) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    nib.PutAt("Plot1_BED", -VEC3F_FRONT);
    play.Look("cradle");
    ASSERT_TRUE(FallAsleep(play, nib)) << nib;
    play.Look("dream_start");
    EXPECT_TRUE(IsMissionActive(MISSION_TYPE::DREAM));
    EXPECT_TRUE(play.Until([&] { return nib.Mover().LastDialog.IsValid(); }, Play::FramesIn(3))) << "he wonders aloud";
}

TEST_F(Dream, IsWonAtTheClockAndTheHeroWakesUpRested) {
    EXPECT_TRUE(IsHidden("IT_TIMER"));
    ASSERT_TRUE(WinDream(play, nib)) << *this;
    ASSERT_TRUE(WakesUpWith("RESTED")) << *this;
    play.Look("dream_awake");
    EXPECT_TRUE(IsHidden("CRADLE_GLOW")) << "nothing beckons any more";
    ASSERT_TRUE(play.GoTo("DREAM") && UntilStarted());
    // The same node was hidden at the top of this test, so it takes a win before the timer shows
    // up.
    EXPECT_FALSE(IsHidden("IT_TIMER"));
}

TEST_F(Dream, IsLostWithALifeAndTheHeroWakesUpStartled) {
    nib.Steer(VEC3F_LEFT);
    // The held stick walks him over the edge; the state CHECKPOINT tells that he fell.
    ASSERT_TRUE(play.Until(nib.IsIn(State::CHECKPOINT)) && GoOn() && nib.Rest()) << *this;
    EXPECT_TRUE(IsActive() && nib.IsNear("Plot1")()) << "a fall alone only hurts: " << *this;

    ASSERT_TRUE(play.Run("KillPlayer") && WakesUpWith("STARTLED")) << *this;
    EXPECT_FALSE(Running() || Record().IsWon());
}

TEST_F(Dream, AFallFromAPillowCostsNothingEvenIfThePlayerStillPushesTheStickAfterwards) {
    // Measured once before the loop, so a loss that isn't made good at one pillow also shows at
    // the next ones.
    const s32 health = ScriptMgr().PlayerSave.Health;
    for (const char* checkpoint : {"SAFE_PILLOW1", "SAFE_PILLOW2", "SAFE_PILLOW3"}) {
        nib.PutAt(checkpoint);
        nib.Steer(VEC3F_LEFT);
        ASSERT_TRUE(play.Until(nib.IsIn(State::CHECKPOINT))) << *this;
        EXPECT_LT(ScriptMgr().PlayerSave.Health, health);
        // Pushed while he is still in CHECKPOINT, so the stick is already held in the frame in
        // which he gets control back.
        nib.Stick(0, 1);
        ASSERT_TRUE(play.Until([&] { return nib.GetState() != State::CHECKPOINT; })) << *this;
        EXPECT_TRUE(nib.IsNear(checkpoint)()) << *this;
        play.Seconds(0.3f);
        nib.LetGo();
        play.Seconds(0.4f);
        play.Look("dream_after_a_fall");
        EXPECT_TRUE(nib.IsOnGround()()) << checkpoint << ": " << *this;
        EXPECT_EQ(ScriptMgr().PlayerSave.Health, health) << "there are strawberries";
    }
}

TEST_F(Dream, WarnsAfterFourSecondsInTheWrongDirection) {
    nib.PutAt("DREAM_GLOW3", -VEC3F_FRONT);
    // The two waits enclose the limit: no warning after 3.7 seconds, but one after 3.7 + 0.7 =
    // 4.4.
    play.Seconds(3.7f);
    EXPECT_FALSE(IsWarned());
    play.Seconds(0.7f);
    play.Look("dream_wrong_way");
    EXPECT_TRUE(IsWarned());
    // He stays on the same spot, so the warning has to go without any progress on his part.
    nib.PutAt(nib.Position());
    play.Seconds(0.5f);
    play.Look("dream_pillows");
    EXPECT_FALSE(IsWarned());
}

TEST_F(Dream, GoesOnAfterADeathWhenItWasStartedFromAMenu) {
    Missions().SetMissionLaunchedFrom(LAUNCHER::Menu);
    ASSERT_TRUE(play.Run("KillPlayer") && play.Seconds(0.4f));
    EXPECT_TRUE(IsActive());
    // Set back before the mission is lost on purpose, so that the rest runs as if started from the
    // level.
    Missions().SetMissionLaunchedFrom(LAUNCHER::Level);

    // Collected by hand so that the restart has something to bring back, which the check of
    // DREAM_GLOW1 below relies on.
    IT_COLLECT_G::GetCollect(FindNode("DREAM_GLOW1"))->Collected(&nib.Agent(), false);
    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && menu.Choose("Again") && play.Seconds(0.4f) &&
                UntilStarted())
        << *this;
    EXPECT_FALSE(IsHidden("DREAM_GLOW1"));
    EXPECT_TRUE(IsHandedBack());

    nib.Press(Pad::Start);
    ASSERT_TRUE(menu.UntilOpen() && menu.Choose("Leave mission") && play.UntilIn("ATTIC") && play.Seconds(0.2f))
        << *this;
    EXPECT_TRUE(nib.IsNear("Plot1_BED")() && IsHandedBack()) << *this;
}

TEST(DreamOnARaft, PutsTheHeroOnTheNearestRaft) {
    MissionPlay voyage("DRAIN", "MISSION_DREAM1", "AddMISSION DRAIN MISSION_DREAM1");
    // The rename comes first, because the next two lines find the node by the mission's name.
    FindNode("GUTTER")->SetName(Name_Z(voyage.missionName), false);
    Rewrite(voyage.missionName, "FORCEONNEARESTRAFT");
    MissionVolumeAgent_G& volume = Recast<MissionVolumeAgent_G>(voyage.missionName);
    volume.InitVolume();
    Mission_Dream dream; // the manager would refuse it, because it has no end volume
    dream.SetMissionVolume(&volume);
    dream.SetUpMission(false);
    const auto paddles = [&] { return voyage.nib.Mover().IsInState(SP_RAFT); };
    ASSERT_TRUE(voyage.play.Until(paddles)) << voyage;
    dream.RestartMission();
    ASSERT_TRUE(voyage.play.Frames(3) && voyage.GoOn()) << voyage;
    // Set up a second time after the restart: he must get onto a raft again, not just the first
    // time.
    dream.SetUpMission(true);
    EXPECT_TRUE(voyage.play.Until(paddles)) << voyage;
}

INSTANTIATE_TEST_SUITE_P(Dream, Interruptions,
                         testing::Values(MissionCase{.level = "DREAM",
                                                     .mission = "MISSION_DREAM1",
                                                     .start = [](MissionPlay& dream) { return dream.UntilStarted(); },
                                                     .win =
                                                         [](MissionPlay& dream) {
                                                             // Starts him 0.6 before the goal, so that he walks
                                                             // into it.
                                                             dream.nib.PutAt(Place("AWAKE") + Vec3f(0, 0, -0.6f));
                                                             dream.nib.SteerTo("AWAKE");
                                                             return dream.UntilWon();
                                                         }}));

} // namespace
