// Levels in which the player couldn't go on.
#include "GlobalInGameDatas_G.h"
#include "SmallLevel.h"
#include "States_G.h"
#include "WinRaft.h"

namespace {

// ---- Where he continues, and where he wakes

// ---- Enemies and things that a mission needs again

// ---- Missions that open, start and end

TEST(DeadEnd, AMissionThatACheckpointOpens) {
    MissionInASmallLevel mission("MISSION_GOTO1", R"(
      volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_CHECK1 at 3 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)",
                                 "UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_CHECK1\n"
                                 "UnlockTT 650 MISSION SHED MISSION_GOTO1");
    mission.nib.PutAt(Place("MISSION_CHECK1") + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
    mission.nib.SteerTo("MISSION_CHECK1");
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::TextInfos));
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(mission.Start());
}

TEST(DeadEnd, AMissionThatStartsOnASpot) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text POINTJUMP
    spot PERCH at 0 0.15 0)");
    ASSERT_TRUE(mission.WalkIn());
    EXPECT_FALSE(mission.play.Until([&] { return mission.Running(); }, 30));
    mission.nib.PutAt({0, 0, -0.4f});
    mission.nib.Steer(VEC3F_FRONT);
    mission.nib.Press(Pad::A);
    mission.nib.Hold(Pad::X);
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::WAITPOINTJUMP)));
    ASSERT_TRUE(mission.UntilStarted());
}

TEST(DeadEnd, AWonMissionThatIsStartedAgainAndNotWon) {
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      text ORIGINSUCCESSLEVEL GARDEN NIB SHED
      node START at 0 -0.1 0
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    mission.play.Seconds(1);
    mission.nib.Press(Pad::Start);
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::Pause));
    ASSERT_TRUE(mission.menu.Choose("Give up"));
    ASSERT_TRUE(mission.play.UntilIn("GARDEN"));
}

TEST(DeadEnd, AWonRaftRideThatIsStartedAgainAndGivenUp) {
    MissionPlay mission("DRAIN", "MISSION_RAFT1");
    ASSERT_TRUE(WinRaft(mission.play, mission.nib));
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    ASSERT_TRUE(mission.UntilStarted());
    ASSERT_TRUE(PaddleDownTo(mission.play, mission.nib, 4));
    mission.menu.Press(Pad::Start);
    ASSERT_TRUE(mission.menu.Choose("Give up"));
    ASSERT_TRUE(mission.GoOn());
    EXPECT_TRUE(mission.nib.IsNear("BESIDE_THE_DUCK")());
}

// ---- Cutscenes

TEST(ACutscene, EndsAfterHundredsOfSteps) {
    std::string film = "cutscene THIRST 20 in SHED\n";
    for (s32 step = 0; step < 500; ++step) film += "at 0 hide CRATE1  show CRATE1\n";
    MissionInASmallLevel mission("MISSION_MINIGAME1", "", "", film + "at 0 end\n");
    mission.play.Run("DPlayRtc THIRST");
    EXPECT_TRUE(mission.GoOn(5));
}

TEST(ACutscene, ThatEndsInBlackIsFollowedByAFade) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;PRERTCSTART THIRST;RTCSTART THIRST
    thing PEA1 is PEA at 2 0 0
      text PLAYRTC THIRST)",
                                 "UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_MINIGAME1\n"
                                 "UnlockTT 650 MISSION SHED MISSION_GOTO1\n"
                                 "UnlockRTC THIRST MISSION SHED MISSION_GOTO1\n",
                                 "cutscene THIRST 1 in SHED\nat 0 fade to black  end\n");
    const auto isBlackened = [&] {
        return mission.play.Until([&] { return mission.menu.GoAhead() && Hud()->GetFadeLevel() == 1; });
    };
    mission.nib.PutAt("PEA1");
    EXPECT_TRUE(isBlackened());
    EXPECT_TRUE(mission.GoOn(5));
    ASSERT_TRUE(mission.WalkIn());
    EXPECT_TRUE(isBlackened());
    EXPECT_TRUE(mission.GoOn(5));
    ASSERT_TRUE(Win(mission));
    EXPECT_TRUE(isBlackened());
    EXPECT_TRUE(mission.GoOn(5));
}

} // namespace
