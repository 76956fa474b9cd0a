// Levels in which the player couldn't go on.
#include "SmallLevel.h"
#include "States_G.h"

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

// ---- Cutscenes

} // namespace
