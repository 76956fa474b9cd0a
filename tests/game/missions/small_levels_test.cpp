// Missions in small levels, such as a level author might write.
#include "AnimTools_G.h"
#include "Anim_G.h"
#include "CameraMove_G.h"
#include "DetectVolumeAgent_G.h"
#include "Flags_G.h"
#include "GlobalInGameDatas_G.h"
#include "HFog_Z.h"
#include "IT_BallWalk_G.h"
#include "IT_COLLECT_G.h"
#include "InGamePlayer_G.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "NodeTools_G.h"
#include "PlayAnim_Z.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "SmallLevel.h"
#include "States_G.h"

namespace {

// The mission must be known to the level SHED, because the result of the search is dereferenced at
// once.
MissionDef_G& Other(const char* mission) { return *ScriptMgr().GetMission("SHED", mission); }
// The gates in these tests stand at height 0 and are moved up by 1, by an animation or a teleport.
// The limit of 0.99 therefore means that the movement is complete, and a gate halfway up counts as
// down.
bool IsUp(const char* gate) { return Place(gate).Where().y > 0.99f; }
bool IsFilmedAsEver() { return MissionTemplate_G::HeroCamera()->GetMode() == CameraCommand::BackToGame; }
bool IsCutscenePlaying() { return RtcScriptAgent_G::IsPlayingRtc; }
bool IsFilmedFrom(const Vec3f& place) { return (MissionTemplate_G::HeroCamera()->GetEye() - place).GetNorm() < 0.1f; }

/// Starts MISSION_COLLECT1, and takes its only thing.
void CollectThePea(MissionPlay& mission) {
    // A failed ASSERT leaves only this function, not the test that called it. Callers therefore
    // wrap the call in ASSERT_NO_FATAL_FAILURE, or the test would go on without the pea.
    ASSERT_TRUE(GoTo(mission, "MISSION_COLLECT1"));
    ASSERT_TRUE(GoTo(mission, "PEA1"));
}

/// Wins the mission, whose only part is MISSION_MINIGAME1, and finds the hero at the START of the one that it opens.
void ExpectTheNextToStartAtItsEnd(MissionPlay& mission) {
    // The AutoStart option tells the newly opened mission from the one just won, whose text has no
    // AUTOSTART. Missions without a volume are passed over before their options are read.
    const auto isNext = [](const MissionTemplate_G* each) {
        return each->Started && each->Volume && each->Volume->Options.AutoStart;
    };
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.play.Run("WinCurrentMission MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(1);
    EXPECT_TRUE(std::ranges::any_of(Missions().GetMissions(), isNext));
    // IsNear returns a condition to wait for, and the second pair of brackets evaluates it now.
    // The callers' texts also move him to AWAY at the end, so being at START shows that the next
    // mission's start came after that move.
    EXPECT_TRUE(mission.nib.IsNear("START")());
}

TEST(MissionInASmallLevel, CutscenesThatLeaveTheirStrips) {
    // The same cutscene is named for the start, for the time before the close and for the time
    // after it, so it has to be playable again each time within one run of the mission.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;RTCSTART THIRST;RTCBEFORECLOSE THIRST;RTCAFTERCLOSE THIRST)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(mission.play.Until([&] { return mission.IsHandedBack(); }, 60));
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.GoOn(10));
}

TEST(MissionInASmallLevel, AStartForAHeroWhoCarriesAThing) {
    // Places in the text are relative to the parent. The mission's volume is at height 0.1, so
    // START at -0.1 comes out at 0, on the floor.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)");
    constexpr f32 Lies = 0.03f;
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(PickUp(mission, "CRATE1"));
    mission.nib.SteerTo(mission.missionName);
    // Waits just until the mission is active, so that the start meets him with the crate still in
    // his hands. The move afterwards takes him away from START, and the crate has to reach the
    // floor by itself.
    ASSERT_TRUE(mission.play.Until([&] { return mission.IsActive(); }));
    mission.nib.PutAt(Place("CRATE1") + Vec3f(0, 0, -1)); // the crate falls in front of him
    mission.play.Seconds(1);
    EXPECT_LT(Abs(Place("CRATE1").Where().y), Lies);
}

TEST(MissionInASmallLevel, AStartForAHeroOnABall) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)");
    const IT_BallWalk_G* ball = mission.nib.Mover().ForcePlayerOnNearestBall();
    ASSERT_TRUE(ball);
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::BALLWALKING)));
    mission.play.Frames(3);
    // Starts the mission directly, as he is on the ball and doesn't walk into the volume. The
    // start has to take him off, which shows when the ball's mover is free again.
    mission.Volume().StartMission(true);
    ASSERT_TRUE(mission.UntilStarted());
    ASSERT_TRUE(mission.play.Until([=] { return ball->GetMover()->IsFree(); }));
}

TEST(MissionInASmallLevel, AStartForAHeroWhoLeansOnARopeInAWatchedPlace) {
    // The indentation decides the parent: START, with six spaces, belongs to the mission, while
    // the rope and the volume, with four, stand beside it and have places of their own in the
    // level.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0
    rope LINE at -2 0.5 0 from 0 0 -1 to 0 0 1 picture CARD
    volume WATCHED at -2 0.5 0 size 1 1 2 agent DetectVolumeAgent_G)");
    const auto* watched = AgentOf<DetectVolumeAgent_G>(FindNode("WATCHED"));
    mission.nib.PutAt({-2, 0.5f, 0});
    ASSERT_TRUE(mission.nib.Mover().ForcePlayerOnNearestRope());
    // The lean must have built up before the mission starts. Otherwise the overlay animation might
    // not be playing yet, and the check that the start removes it would prove nothing.
    ASSERT_TRUE(mission.play.Until([&] { return Abs(mission.nib.Mover().LeanAngle) > 0.4f; }));
    EXPECT_TRUE(watched->IsPlayerInside());
    mission.Volume().StartMission(true);
    ASSERT_TRUE(mission.UntilStarted());
    // The start carries him from x -2 to START at x 2 without his walking out, and the watching
    // volume still has to notice that he is gone.
    EXPECT_FALSE(watched->IsPlayerInside());
    EXPECT_FALSE(mission.nib.Agent().GetPlayer().Get()->GetLayer(OverlayLayer).animation.IsValid()) << "he still leans";

    mission.nib.PutAt({-2, 0, 0});
    ASSERT_TRUE(mission.play.Until([&] { return watched->IsPlayerInside(); }));
    ASSERT_TRUE(mission.play.Run("ChangeCurrentPerso NIB") && mission.play.UntilIn("SHED"));
    EXPECT_FALSE(watched->IsPlayerInside()) << "he is back at the level's start";
}

TEST(MissionInASmallLevel, AStartForAHeroWhoIsDying) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node START at 2 -0.1 0)");
    const PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    // A copy, because `hero` refers to the live save and changes with it. The death that had begun
    // before the start must still cost a life, and health must be full again afterwards.
    const s32 lives = hero.Lives;
    ScriptMgr().PlayerSave.Health = 0;
    mission.nib.Mover().ForceCurrentState(State::IMPACTFALL);
    mission.Volume().StartMission(true);
    ASSERT_TRUE(mission.UntilStarted());
    ASSERT_TRUE(mission.play.Until([&] { return hero.Lives < lives; }));
    ASSERT_TRUE(mission.GoOn());
    EXPECT_TRUE(hero.IsPlayerFullHealth());
    EXPECT_NE(mission.nib.Mover().DeathCause, DeathCause::Drowned);
}

TEST(MissionInASmallLevel, AVolumeIntoWhichAHitThrowsADyingHero) {
    MissionInASmallLevel mission("MISSION_MINIGAME1");
    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    const s32 lives = hero.Lives;
    ASSERT_TRUE(mission.GoOn());
    hero.Health = 1;
    // He stands 0.4 to the right of the volume with his back to it. The blow throws him against
    // ImpactVector, so a vector to the right sends him left, into the middle of the volume.
    mission.nib.PutAt(Place(mission.missionName) + Vec3f(0.4f, -0.1f, 0), VEC3F_RIGHT);
    mission.nib.Mover().EventFlags |= CreatureEvent::Blow;
    mission.nib.Mover().ImpactDamage = 1;
    mission.nib.Mover().ImpactVector = VEC3F_RIGHT;
    ASSERT_TRUE(mission.play.Until([&] { return mission.nib.DistanceTo(mission.missionName) < 0.1f; }));
    // One point of health less one point of damage leaves 0, so he is already dying when he lands
    // in the volume.
    EXPECT_LE(hero.Health, 0);
    ASSERT_TRUE(mission.play.Until([&] { return hero.Lives < lives; }));
    ASSERT_TRUE(mission.GoOn());
    // The dying hero must not have started the mission by lying in its volume. Once he is back,
    // the same volume has to work as usual.
    EXPECT_EQ(mission.Record().NbTimesPlayed, 0);
    ASSERT_TRUE(mission.Start());
}

TEST(MissionInASmallLevel, AStartInItsOwnVolume) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      node START at 0 -0.1 0
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    mission.play.Seconds(2);
    // START lies in the middle of the volume that starts the mission. If his arrival there started
    // it again, the running time would go back to zero, so more than 1 after two seconds shows
    // that it ran on.
    EXPECT_GT(mission.Running()->GetMissionRunningTime(), 1);
}

TEST(MissionInASmallLevel, ACourseFarFromItsStart) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text AUTOSTART;ENDSOUTSIDE COURSE
      volume COURSE size 6 2 2 agent VolumeAgent_Z
      volume FINISH at 2 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.UntilStarted());
    mission.play.Seconds(2);
    // The mission has started by itself before he has been on the course. One play after two
    // seconds shows that being outside from the beginning doesn't end it and start it anew.
    EXPECT_EQ(mission.Record().NbTimesPlayed, 1);
    mission.nib.PutAt({0, 0, 0});
    // The course is 2 deep around z 0, so z -2 is outside. Leaving it after having been on it ends
    // the mission, and AUTOSTART begins the second play.
    ASSERT_TRUE(mission.nib.WalkTo({0, 0, -2}));
    ASSERT_TRUE(mission.play.Until([&] { return mission.Record().NbTimesPlayed == 2; }));
}

TEST(MissionInASmallLevel, AHeistThatRunsOutOfTime) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"( float 0 1
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    // No command loses the mission here: it has to end by itself. The pause menu is then opened
    // and closed, to show that the loss leaves the menus and the start of the mission usable.
    ASSERT_TRUE(mission.UntilLost(30));
    ASSERT_TRUE(mission.GoOn());
    mission.nib.Press(Pad::Start);
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::Pause));
    ASSERT_TRUE(mission.menu.Choose("Resume"));
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(mission.Start());
}

TEST(MissionInASmallLevel, ALossThatIsFollowedByAQuestion) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text ASKFORSAVEAFTER)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(Lose(mission));
    ASSERT_TRUE(mission.menu.Choose("Continue"));
    ASSERT_TRUE(mission.play.Until([&] { return mission.IsHandedBack(); }));
    // The text has ASKFORSAVEAFTER, but after a loss no further menu may open. The wait is
    // expected to fail, so a passing test spends the whole 2.4 seconds here.
    ASSERT_FALSE(mission.play.Until(MenuPlayer::IsOpen, Play::FramesIn(2.4f)));
}

TEST(MissionInASmallLevel, AFixedCamera) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0)");
    // The loss comes before the win because the mission is started a second time. Tests that start
    // a won mission again give it STARTEVENIFWON, which this text lacks.
    for (const char* end : {"LoseCurrentMission", "WinCurrentMission"}) {
        ASSERT_TRUE(mission.Start());
        mission.play.Frames(3);
        EXPECT_FALSE(IsFilmedAsEver());
        ASSERT_TRUE(mission.play.Run(end));
        ASSERT_TRUE(mission.play.Until(MenuPlayer::IsOpen));
        ASSERT_TRUE(mission.GoOn());
        EXPECT_TRUE(IsFilmedAsEver());
    }
}

TEST(MissionInASmallLevel, ThingsThatAreAlreadyCollected) {
    MissionInASmallLevel mission("MISSION_COLLECT1", R"(
      thing PEA1 is PEA at 2 0 0
      thing PEA2 is PEA at 3 0 0)");
    for (const char* prize : {"PEA1", "PEA2"}) {
        mission.nib.PutAt(Place(prize) + Vec3f(0, -0.1f, 0));
        // Both peas are taken while no mission runs. When he then walks in, nothing is left to
        // collect, so entering must be enough to win.
        ASSERT_TRUE(mission.play.Until([=] { return IT_COLLECT_G::GetCollect(FindNode(prize))->IsCollected(); }));
    }
    ASSERT_TRUE(mission.WalkIn());
    ASSERT_TRUE(mission.UntilWon());
}

TEST(MissionInASmallLevel, AHeistThatRestartsAfterAThingWasCollected) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      volume MISSION_COLLECT1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at 1 0 0
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    ASSERT_NO_FATAL_FAILURE(CollectThePea(mission));
    // The pea is collected three times: before the death, after it, and after the loss with
    // \"Again\". Each restart has to bring back the pea and make its mission playable once more,
    // or CollectThePea fails.
    ASSERT_TRUE(mission.Die());
    ASSERT_TRUE(mission.Settle());
    ASSERT_NO_FATAL_FAILURE(CollectThePea(mission));
    ASSERT_TRUE(Lose(mission));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    ASSERT_TRUE(mission.Settle());
    ASSERT_NO_FATAL_FAILURE(CollectThePea(mission));
    // The collecting part has just been done again after the last restart, so the other part is
    // what the heist still needs.
    ASSERT_TRUE(GoTo(mission, "MISSION_GOTO1"));
    ASSERT_TRUE(GoTo(mission, "THERE"));
    ASSERT_TRUE(mission.UntilWon());
}

TEST(MissionInASmallLevel, AMissionThatWaitsForAnother) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text PREVENTSTART MISSION_COLLECT1
    volume MISSION_COLLECT1 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      thing PEA1 is PEA at 1 0 0)");
    const auto waits = [&] { return mission.Volume().IsPrevented(); };
    ASSERT_TRUE(GoTo(mission, "MISSION_COLLECT1"));
    EXPECT_TRUE(waits());
    ASSERT_TRUE(Lose(mission));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    // Checks the whole time after the restart, not just its end: a gap of one frame between the
    // two runs, in which the waiting mission was free, would make this fail.
    ASSERT_FALSE(mission.play.Until([&] { return !waits(); }, Play::FramesIn(2.4f)));
    ASSERT_TRUE(Lose(mission));
    ASSERT_TRUE(mission.GoOn());
    // Once the other mission is lost and not repeated, it no longer holds this one back, even
    // though it was never won. Taking its pea outside the mission must not change that.
    EXPECT_FALSE(waits());
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    EXPECT_FALSE(waits());
    ASSERT_TRUE(mission.Start());
}

TEST(MissionInASmallLevel, AMissionWithinAnotherBothWithCameras) {
    // The suffix #2 keeps the nodes of the second mission apart in the text, while that mission
    // still finds them as its CAMERA_POS and CAMERA_TARGET.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0
    volume MISSION_MINIGAME2 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      node CAMERA_POS#2 at 0 1 -3
      node CAMERA_TARGET#2 at 0 0 0)");
    // Each place is the volume's place plus that of its camera node. For the second mission, (2,
    // 0.1, 0) + (0, 1, -3) gives (2, 1.1, -3).
    const Vec3f own(0, 1.1f, -2), others(2, 1.1f, -3);
    ASSERT_TRUE(mission.Start());
    mission.play.Frames(3);
    EXPECT_TRUE(IsFilmedFrom(own));
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME2"));
    EXPECT_TRUE(IsFilmedFrom(others));
    ASSERT_TRUE(mission.play.Run("WinCurrentMission MISSION_MINIGAME2"));
    mission.play.Frames(3);
    ASSERT_TRUE(mission.GoOn());
    mission.play.Frames(3);
    // The end of the inner mission must give the view back to the outer one, which is still
    // running, and not to the usual camera. That returns when the outer mission ends as well.
    EXPECT_TRUE(IsFilmedFrom(own));
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.GoOn());
    EXPECT_TRUE(IsFilmedAsEver());
}

TEST(MissionInASmallLevel, AMissionWithACameraThatRestartsWhileALaterOneRuns) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0
    volume MISSION_MINIGAME2 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      node CAMERA_POS#2 at 0 1 -3
      node CAMERA_TARGET#2 at 0 0 0)");
    const Vec3f own(0, 1.1f, -2), others(2, 1.1f, -3);
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME2"));
    EXPECT_TRUE(IsFilmedFrom(others));
    // Fails the first mission itself while the second goes on. Its restart makes it the one begun
    // last, so its camera takes over, and when it is won the view goes back to the second.
    mission.Running()->MissionFailure(true);
    ASSERT_TRUE(mission.UntilLost());
    ASSERT_TRUE(mission.menu.Choose("Again"));
    mission.play.Seconds(1);
    EXPECT_TRUE(IsFilmedFrom(own));
    ASSERT_TRUE(Win(mission));
    mission.play.Frames(3);
    ASSERT_TRUE(mission.GoOn());
    mission.play.Frames(3);
    EXPECT_TRUE(IsFilmedFrom(others));
}

TEST(MissionInASmallLevel, ACollectingMissionThatHidesThings) {
    // The tiny MISSIONHIDE volume serves as a holder of links: what it links to is hidden while
    // the mission runs. Taking the single pea wins the mission, and the crate must be back
    // straight away.
    MissionInASmallLevel mission("MISSION_COLLECT1", R"(
      volume MISSIONHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1
      thing PEA1 is PEA at 2 0 0)");
    ASSERT_TRUE(mission.Start());
    EXPECT_TRUE(IsHidden("CRATE1"));
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    EXPECT_FALSE(IsHidden("CRATE1"));
}

TEST(MissionInASmallLevel, AChaseThatHidesThings) {
    // Two holders hide different things, one for the mission and one for its cutscene. Both the
    // crate and the yarn are still hidden when the chase is under way, and reaching HOME must show
    // both.
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      text RTCSTART THIRST
      volume MISSIONHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1
      volume HIDEBYRTC size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 YARN1
      volume HOME at 2 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    EXPECT_TRUE(IsHidden("CRATE1"));
    EXPECT_TRUE(IsHidden("YARN1"));
    ASSERT_TRUE(GoTo(mission, "HOME"));
    EXPECT_FALSE(IsHidden("CRATE1"));
    EXPECT_FALSE(IsHidden("YARN1"));
}

TEST(MissionInASmallLevel, AMissionThatStartsByItselfAndIsGivenUp) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text AUTOSTART)");
    ASSERT_TRUE(mission.UntilStarted());
    mission.Running()->GiveUp();
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(1);
    // AUTOSTART must not begin the mission again right after he has given it up, although he is
    // still in the level. Coming into the level anew does start it.
    EXPECT_FALSE(mission.Running());
    ASSERT_TRUE(mission.play.GoTo("SHED"));
    ASSERT_TRUE(mission.UntilStarted());
}

TEST(MissionInASmallLevel, AThingThatComesBackWhenTheMissionRestarts) {
    MissionInASmallLevel mission("MISSION_SWITCH1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON;SWITCH_CARRYOBJECT;HIDECARRYINGWHENSUCCESS
      volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      node TURNED at -2 -0.1 0 turned 0 90 0
        thing CRATE2 is CRATE
          text FLY)");
    Node_Z& crate = *FindNode("CRATE2");
    // Taken in world space before he moves the crate. The parent TURNED is rotated by 90 degrees,
    // so a crate put back without regard to its parent would have the wrong place or front.
    const Vec3f place = crate.GetWorldTranslation(), front = crate.GetWorldRotation() * VEC3F_FRONT;
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(PickUp(mission, "CRATE2"));
    mission.nib.SteerTo("THERE");
    ASSERT_TRUE(mission.UntilWon());
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(2);
    ASSERT_TRUE(mission.Start());
    EXPECT_TRUE(IsShown(&crate));
    // The win makes the carried crate vanish. Being shown isn't enough on the next start: the
    // alpha must be 1 again too, or the crate would be there but not fully visible.
    EXPECT_EQ(crate.GetObjectDatas()->GetDfltColor().a, 1);
    EXPECT_LT((crate.GetWorldTranslation() - place).GetNorm(), 0.01f);
    // The product of two unit vectors is the cosine of the angle between them, so 0.99 allows
    // about 8 degrees.
    EXPECT_GT(crate.GetWorldRotation() * VEC3F_FRONT * front, 0.99f);
}

TEST(MissionInASmallLevel, PartsOfAContainerThatWaitInSight) {
    MissionInASmallLevel mission("MISSION_CONTAINER1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON
      volume MISSION_GOTO1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      volume MISSION_COLLECT1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at -1 0 0)");
    for (s32 time = 0; time < 2; ++time) {
        ASSERT_TRUE(mission.Start());
        // Each part's volume comes before its goal, since the goal counts just while that part
        // runs. In the second round the container, which has STARTEVENIFWON, must make its parts
        // playable again, though their own texts don't have it.
        for (const char* place : {"MISSION_GOTO1", "THERE", "MISSION_COLLECT1", "PEA1"})
            ASSERT_TRUE(GoTo(mission, place)) << place;
        ASSERT_TRUE(mission.play.Until([&] { return !mission.Running(); }));
    }
}

TEST(MissionInASmallLevel, APlaceToSeeBeforeTheNextMission) {
    MissionInASmallLevel mission("MISSION_CONTAINER1", R"(
      text DONTASKFORSAVE;SUCCESSIVEOPEN
      volume MISSION_CHECK1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at -1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    // MISSION_CHECK1 has no goal of its own, so reaching it completes it. With SUCCESSIVEOPEN,
    // that has to open MISSION_GOTO1 for the next step.
    for (const char* place : {"MISSION_CHECK1", "MISSION_GOTO1", "THERE"}) ASSERT_TRUE(GoTo(mission, place)) << place;
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(MissionInASmallLevel, APartOfAContainerThatStartsByItselfAndIsLost) {
    MissionInASmallLevel mission("MISSION_CONTAINER1", R"(
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)");
    ASSERT_TRUE(mission.Start());
    for (s32 time = 0; time < 2; ++time) {
        ASSERT_TRUE(Lose(mission));
        ASSERT_TRUE(mission.GoOn());
        // He doesn't walk to the part: the container has to start it again after the loss. The
        // second round shows that a repeated loss is handled like the first.
        ASSERT_TRUE(mission.play.Until([] { return IsMissionActive(Other("MISSION_MINIGAME1")); }));
    }
}

TEST(MissionInASmallLevel, ARaceBesideTwoThatStartByThemselves) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART;ENDSOUTSIDE COURSE
      volume COURSE#2 size 20 2 20 agent VolumeAgent_Z
      volume FINISH#2 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT3 at 3 0.1 -3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTARTIFNOTWON;ENDSOUTSIDE COURSE
      volume COURSE#3 size 20 2 20 agent VolumeAgent_Z
      volume FINISH#3 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    const MissionDef_G &second = Other("MISSION_TIMECOUNT2"), &third = Other("MISSION_TIMECOUNT3");
    mission.play.Seconds(2);
    // One play each after two seconds shows that the two have started by themselves and that
    // neither keeps stopping and restarting the other.
    EXPECT_EQ(second.NbTimesPlayed, 1);
    EXPECT_EQ(third.NbTimesPlayed, 1);
    ASSERT_TRUE(mission.Start());
    mission.play.Seconds(2);
    ASSERT_TRUE(mission.Running());
    // The race he walks into must run beside the other two. Its clock has passed 1, so they
    // haven't restarted it, and the courses, 20 wide, keep him from ending one by leaving it.
    EXPECT_GT(mission.Running()->GetMissionRunningTime(), 1);
    EXPECT_TRUE(IsMissionActive(second));
    EXPECT_TRUE(IsMissionActive(third));
}

TEST(MissionInASmallLevel, ARaceThatStartsAnotherMission) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text STARTMISSION MISSION_MINIGAME2;ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
    volume MISSION_MINIGAME1 at 3 0.1 -3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    mission.play.Seconds(1);
    ASSERT_TRUE(mission.Running());
    EXPECT_TRUE(IsMissionActive(Other("MISSION_MINIGAME2")));
    // Two ways of starting a mission are told apart: the one that the race starts through
    // STARTMISSION leaves the race running, while one that he walks into ends it.
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME1"));
    EXPECT_FALSE(mission.Running());
}

TEST(MissionInASmallLevel, ARaceThatStartsAnotherWhichTheHeroThenStartsHimself) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text STARTMISSION MISSION_TIMECOUNT2;ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_TIMECOUNT2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      volume FINISH#2 at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    mission.play.Seconds(1);
    ASSERT_TRUE(mission.Running());
    EXPECT_TRUE(IsMissionActive(Other("MISSION_TIMECOUNT2")));
    // This mission is already active, started by the race. His walking into it must still count as
    // his own choice and end the race, just as with a mission that wasn't running.
    ASSERT_TRUE(GoTo(mission, "MISSION_TIMECOUNT2"));
    EXPECT_FALSE(mission.Running());
}

TEST(MissionInASmallLevel, ARaceBesideAMissionWhoseWinStartsTheNext) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;IFWONSTARTMISSION SHED MISSION_MINIGAME2
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
    volume MISSION_TIMECOUNT1 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 2 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_TIMECOUNT1"));
    // The first mission is won although the race was entered after it. Its win starts
    // MISSION_MINIGAME2 through the text and not by his walking in, so the race has to survive
    // that.
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(1);
    EXPECT_TRUE(IsMissionActive(Other("MISSION_MINIGAME2")));
    EXPECT_TRUE(IsMissionActive(Other("MISSION_TIMECOUNT1")));
}

TEST(MissionInASmallLevel, ARaceBesideAContainerThatIsWon) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text ENDSOUTSIDE COURSE
      volume COURSE size 20 2 20 agent VolumeAgent_Z
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_CONTAINER1 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text DONTASKFORSAVE;SUCCESSIVEOPEN;AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 0 0 2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
      volume MISSION_COLLECT1 at 0 0 -2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        thing PEA1 is PEA at -1 0 0)");
    ASSERT_TRUE(GoTo(mission, "MISSION_CONTAINER1"));
    ASSERT_TRUE(mission.Start());
    // He hasn't gone to this part: AUTOSTARTSUBMISSIONS has it running once the container starts.
    // After its win the collecting part follows in the same way, so that just the pea has to be
    // fetched.
    ASSERT_TRUE(mission.play.Run("WinCurrentMission MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    EXPECT_TRUE(Other("MISSION_CONTAINER1").IsWon());
    mission.play.Seconds(1);
    // The container has ended as a whole, and so have its parts, but the race beside it must not
    // be ended along with them.
    ASSERT_TRUE(mission.Running());
}

TEST(MissionInASmallLevel, ALostPartOfTheSecondOfTwoContainers) {
    MissionInASmallLevel mission("MISSION_CONTAINER1", R"(
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    volume MISSION_CONTAINER2 at -2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTARTSUBMISSIONS
      volume MISSION_MINIGAME2 at 0 0 2 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)");
    const auto isActive = [] { return IsMissionActive(Other("MISSION_MINIGAME2")); };
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_CONTAINER2"));
    EXPECT_TRUE(isActive());
    ASSERT_TRUE(Lose(mission));
    ASSERT_TRUE(mission.GoOn());
    // The first container has a part that starts by itself too. After the loss, the part of the
    // second container must come back, which fails if the restart goes to the first.
    ASSERT_TRUE(mission.play.Until(isActive));
}

TEST(MissionInASmallLevel, ASwitchOfAHeistWhoseEndHeIsInWhenItStarts) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      text DONTASKFORSAVE
      volume MISSION_SWITCH1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text SWITCH_ENTER;DONTASKFORSAVE
        volume THERE size 1.4 0.2 1.4 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    // THERE lies around the switch's own volume and is much larger, so he is inside it when the
    // mission starts. The mission can't count on seeing him enter, and must be won all the same.
    ASSERT_TRUE(GoTo(mission, "MISSION_SWITCH1"));
    ASSERT_TRUE(mission.UntilWon());
}

TEST(MissionInASmallLevel, ACollectingStationOfAHeistThatWasWonBeforeADeath) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      text DONTASKFORSAVE
      volume MISSION_COLLECT1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE;RTCAFTERCLOSE THIRST
        thing PEA1 is PEA at 1 0 0
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    thing PEA2 is PEA at 0 0 3)");
    ASSERT_TRUE(mission.Start());
    ASSERT_NO_FATAL_FAILURE(CollectThePea(mission));
    ASSERT_TRUE(mission.Die());
    // RTCAFTERCLOSE belongs to a finished mission. The restart after a death also closes the part
    // that was won, but must not play its cutscene, so this wait has to run out.
    ASSERT_FALSE(mission.play.Until(IsCutscenePlaying)) << "after the death";
    ASSERT_TRUE(mission.Settle());
    ASSERT_NO_FATAL_FAILURE(CollectThePea(mission));
    ASSERT_TRUE(GoTo(mission, "MISSION_GOTO1"));
    ASSERT_TRUE(GoTo(mission, "THERE"));
    EXPECT_TRUE(mission.Record().IsWon());
    ASSERT_TRUE(GoTo(mission, "PEA2"));
    // PEA2 stands beside the heist and not under its collecting part. Taken after the heist's end,
    // it must not make that part count as won.
    EXPECT_FALSE(Other("MISSION_COLLECT1").IsWon());
}

TEST(MissionInASmallLevel, ACollectingMissionWhoseWinIsForgottenWhenTheLevelIsReset) {
    MissionInASmallLevel mission("MISSION_COLLECT1", R"(
      text DONTASKFORSAVE;RESETMISSIONNOTWON MISSION_CHECK1
      thing PEA1 is PEA at 1 0 0)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    EXPECT_TRUE(mission.Record().IsWon());
    // The reset takes back the win and sets the mission going again. He goes straight to the pea
    // afterwards, without entering the volume, and that has to win it a second time.
    ASSERT_TRUE(mission.ResetGame());
    ASSERT_TRUE(mission.Settle());
    EXPECT_FALSE(mission.Record().IsWon());
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(MissionInASmallLevel, ACounterThatStartsAgainWhenTheLevelIsReset) {
    MissionInASmallLevel mission("MISSION_COLLECT1", R"(
      thing PEA1 is PEA at 1 0 0
      thing PEA2 is PEA at 2 0 0)");
    const auto shows = [](const std::string& count) {
        return MissionTemplate_G::HeroHud()->collect.GetText() == count;
    };
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "PEA1"));
    // The text is the number taken, a slash and the number in the mission: one of two peas. After
    // the reset it must begin at 0 again, with the total still 2.
    EXPECT_TRUE(shows("1/2"));
    ASSERT_TRUE(mission.ResetGame());
    ASSERT_TRUE(mission.Settle());
    EXPECT_TRUE(shows("0/2"));
}

TEST(MissionInASmallLevel, AMissionThatWaitsForAWinThatIsSavedAndRepeated) {
    MissionInASmallLevel mission("MISSION_TIMECOUNT1", R"(
      text ASKFORSAVE;IFWONINCREASEMISSIONNBTIME 2 SHED MISSION_MINIGAME2
      node START at 0 -0.1 0
      volume FINISH at 4 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_MINIGAME2 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text STARTWHENNBTIME 2)");
    const auto isIdle = [] { return !MemoryCard().IsBusy(); };
    // Returns nothing because it uses ASSERT, which needs a void function. The callers wrap it in
    // ASSERT_NO_FATAL_FAILURE so that a failure in here ends the test too.
    const auto winAndChoose = [&](const char* line) {
        ASSERT_TRUE(Win(mission));
        ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
        ASSERT_TRUE(mission.menu.Choose(line));
    };
    ASSERT_TRUE(mission.Start());
    ASSERT_NO_FATAL_FAILURE(winAndChoose("Save"));
    // Saving goes on over several frames. The menu is used again when the card is idle and the
    // menu has come back, and \"Back\" comes before \"Again\" can be chosen.
    ASSERT_TRUE(mission.play.Until(isIdle));
    ASSERT_TRUE(mission.menu.UntilOpen());
    ASSERT_TRUE(mission.menu.Choose("Back"));
    ASSERT_TRUE(mission.menu.Choose("Again"));
    ASSERT_TRUE(mission.UntilStarted());
    ASSERT_NO_FATAL_FAILURE(winAndChoose("Again"));
    ASSERT_TRUE(mission.UntilStarted());
    mission.Running()->GiveUp();
    ASSERT_TRUE(mission.GoOn());
    EXPECT_EQ(Other("MISSION_MINIGAME2").NbTimesPlayed, 2);
    // Loads the state that was saved at the first win, before the mission was repeated.
    // MISSION_MINIGAME2 must be open to him from that save as well.
    ASSERT_TRUE(mission.play.Run("Load"));
    ASSERT_TRUE(mission.play.Until(isIdle));
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME2"));
    EXPECT_TRUE(IsMissionActive(Other("MISSION_MINIGAME2")));
}

TEST(MissionInASmallLevel, AHeistThatMovesHimBeforeTheNextMissionStarts) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      text DUMMYEND AWAY
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    node AWAY at -3 0 3
    volume MISSION_MINIGAME3 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART
      node START at 0 -0.1 0)");
    // The heist's end puts him at (-3, 0, 3), while the START of the next mission lies at (3, 0,
    // 3). The two are far enough apart to tell which move came last.
    ExpectTheNextToStartAtItsEnd(mission);
}

TEST(MissionInASmallLevel, AHeistThatSaysInTheNextLevelWhatItHasOpened) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      text ASKFORSAVEAFTER;DESTINATIONLEVEL GARDEN NIB SHED
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE)");
    for (const char* line :
         {"UnlockNeed MISSION SHED MISSION_GOTO1 MISSION SHED MISSION_HEIST1",
          "UnlockTT 650 MISSION SHED MISSION_GOTO1", "UnlockNeed MISSION SHED MISSION_CHECK1 LEVEL GARDEN",
          "UnlockTT 929 MISSION SHED MISSION_CHECK1"})
        ASSERT_TRUE(mission.play.Run(line)) << line;
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.play.Run("WinCurrentMission MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::MissionSuccess));
    mission.play.Look("heist_saves");
    // The success menu is already shown in the next level: the change of level comes first and the
    // question about saving after it.
    EXPECT_STREQ(CurrentLevel()->LevelName.Get(), "GARDEN");
    ASSERT_TRUE(mission.menu.Choose("Continue"));
    // What has been opened is told in a menu of its own after the saving. Once he has read on, the
    // last wait must run out, as no second message may follow.
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::TextInfos));
    ASSERT_TRUE(mission.menu.GoAhead());
    ASSERT_FALSE(mission.play.Until(MenuPlayer::IsOpen, Play::FramesIn(2.4f)));
}

TEST(MissionInASmallLevel, AContainerThatMovesHimBeforeTheNextMissionStarts) {
    MissionInASmallLevel mission("MISSION_CONTAINER1", R"(
      text DUMMYEND AWAY
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
    node AWAY at -3 0 3
    volume MISSION_MINIGAME4 at 3 0.1 3 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      text AUTOSTART
      node START at 0 -0.1 0)");
    // The same order has to hold for a container: first its own end moves him, then the next
    // mission starts and places him at its START.
    ExpectTheNextToStartAtItsEnd(mission);
}

TEST(MissionInASmallLevel, AHeistWhoseSecondMissionEndsWithADeath) {
    MissionInASmallLevel mission("MISSION_HEIST1", R"(
      volume MISSION_MINIGAME1 at 2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        text DONTASKFORSAVE
      volume MISSION_GOTO1 at -2 0 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
        volume THERE at 1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_MINIGAME1"));
    ASSERT_TRUE(mission.play.Run("WinCurrentMission MISSION_MINIGAME1"));
    ASSERT_TRUE(GoTo(mission, "MISSION_GOTO1"));
    EXPECT_TRUE(IsMissionActive(Other("MISSION_GOTO1")));
    ASSERT_TRUE(mission.Die());
    ASSERT_TRUE(mission.Settle());
    // After the death the heist runs on, but its second part has to be started anew by walking
    // into it. Going straight to THERE must therefore win nothing.
    ASSERT_TRUE(GoTo(mission, "THERE"));
    EXPECT_FALSE(Other("MISSION_GOTO1").IsWon());
    EXPECT_TRUE(mission.IsActive());
}

TEST(MissionInASmallLevel, AChaseWithoutAStart) {
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      node KILL at 0 0 -1
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G)");
    const s32 lives = ScriptMgr().PlayerSave.Lives;
    ASSERT_TRUE(mission.Start());
    // Puts him half a unit behind KILL, on the side away from HOME, which must cost him a life.
    mission.nib.PutAt(Place("KILL") + Vec3f(0, 0.1f, -0.5f));
    ASSERT_TRUE(mission.play.Until([=] { return ScriptMgr().PlayerSave.Lives < lives; }));
    ASSERT_TRUE(mission.Settle());
    mission.play.Seconds(3);
    // Exactly one life is lost, even three seconds after his return. As the chase has no START, he
    // comes back at the mission's volume, and he must not be caught there again and again.
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 1);
    EXPECT_TRUE(mission.nib.IsNear(mission.missionName, 0.3f)());
    ASSERT_TRUE(GoTo(mission, "HOME"));
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(MissionInASmallLevel, AChaseWhoseCutsceneEndsWhileHeHangsFromATrapeze) {
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    box STEP at 2 0.2 0 size 0.4 0.4 0.4 picture CARD
    pole TRAPEZE at 2.65 0.65 0 from 0 0 -0.3 to 0 0 0.3 radius 0.008 picture CARD)");
    ASSERT_TRUE(mission.Start());
    // The box is 0.4 high with its middle at 0.2, so its top is at 0.4 and adding 0.2 to its place
    // stands him on it. The bar is then 0.65 ahead of him and 0.25 above his feet.
    mission.nib.PutAt(Place("STEP") + Vec3f(0, 0.2f, 0), VEC3F_RIGHT);
    mission.nib.Steer(VEC3F_RIGHT);
    mission.nib.Press(Pad::A);
    mission.play.Seconds(0.2f);
    mission.nib.Hold(Pad::X);
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::POLELOOP), 60)) << "not caught";
    mission.nib.LetGo();
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED ONWARDS"));
    ASSERT_TRUE(mission.play.Until(RtcScriptAgent_G::GetPlaying));
    mission.nib.Agent().SetAnim(Anim::Idle, 0); // as if the cutscene had posed him
    RtcScriptAgent_G::GetPlaying()->End();
    mission.nib.Press(Pad::A);
    // The jump from the bar is possible only if he still hangs there when the cutscene ends, in
    // spite of the animation that was set meanwhile.
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::POLEJUMP), 60));
    ASSERT_TRUE(mission.nib.Rest());
    ASSERT_TRUE(GoTo(mission, "HOME"));
    EXPECT_TRUE(mission.Record().IsWon());
}

TEST(MissionInASmallLevel, AChaseBesideAnotherMission) {
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
      text STARTMISSION MISSION_GOTO1
      node CAMERA_POS at 0 1 -2
      node CAMERA_TARGET at 0 0 0
      volume HOME at 0 0 4 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    volume MISSION_GOTO1 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G
      volume THERE at -1 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
      volume ELSEWHERE at 2 0 0 size 0.3 0.2 0.3 agent EndMissionVolumeAgent_G
    box GATE at 3 0 -3 size 0.1 0.1 0.1 picture CARD
      text CONDITION_OBJECT;STARTANIM_M_END MISSION_CHASE1
      animation 0.1 once
        key 0.1 moved 0 1 0)");
    ASSERT_TRUE(mission.Start());
    EXPECT_TRUE(IsMissionActive(Other("MISSION_GOTO1")));
    mission.nib.SteerTo("THERE");
    mission.play.Seconds(1);
    ASSERT_TRUE(mission.GoOn());
    // Reaching THERE ends MISSION_GOTO1, which the chase has started. The chase has an end volume
    // of its own, so it must neither be won by this nor lose its camera.
    EXPECT_FALSE(mission.Record().IsWon());
    EXPECT_FALSE(IsFilmedAsEver());
    mission.nib.Press(Pad::Start);
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::Pause));
    ASSERT_TRUE(mission.menu.Choose("Give up"));
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(1);
    EXPECT_TRUE(IsFilmedAsEver());
    // STARTANIM_M_END must answer to any end of the chase: here it was given up, not won, and the
    // gate rises nevertheless.
    EXPECT_TRUE(IsUp("GATE"));
}

TEST(MissionInASmallLevel, AChaseWithinAnother) {
    // The last argument holds script lines that add MISSION_CHASE2 to the level and unlock it, so
    // that Other can find its record.
    MissionInASmallLevel mission("MISSION_CHASE1", R"(
    volume MISSION_CHASE2 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G)",
                                 "AddMISSION SHED MISSION_CHASE2\nUnlockNeed MISSION SHED MISSION_CHASE2 ALWAYS\n");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(GoTo(mission, "MISSION_CHASE2"));
    EXPECT_TRUE(IsMissionActive(Other("MISSION_CHASE2")));
    mission.nib.Press(Pad::Start);
    ASSERT_TRUE(mission.UntilMenu(MENU_TYPE::Pause));
    ASSERT_TRUE(mission.menu.Choose("Give up"));
    ASSERT_TRUE(mission.GoOn());
    // Giving up concerns the mission he entered last. The outer chase must go on running.
    EXPECT_FALSE(IsMissionActive(Other("MISSION_CHASE2")));
    EXPECT_TRUE(mission.IsActive());
}

TEST(MissionInASmallLevel, AMissionThatStartsOneOfTheNextLevel) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;DESTINATIONLEVEL GARDEN NIB SHED;IFWONSTARTMISSION GARDEN MISSION_SWITCH1)",
                                 "AddRTC GARDEN DTH_FALL INGAME NOCHECK\n");
    const MissionDef_G& next = *ScriptMgr().GetMission("GARDEN", "MISSION_SWITCH1");
    ASSERT_TRUE(mission.Start());
    // Gives GARDEN a first cutscene, declared by the script line above. Without it there would be
    // nothing for the next mission to wait for.
    LevelAgent().SetLaunchRTC("DTH_FALL", nullptr);
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.play.Until(RtcScriptAgent_G::GetPlaying));
    EXPECT_FALSE(next.IsRunning()) << "it must wait for the level's first cutscene";
    EXPECT_TRUE(mission.play.Until([&] { return IsMissionActive(next); }));
}

TEST(MissionInASmallLevel, AStartDuringACutsceneThatLeavesThePlayerInControl) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    box BRIDGE at 3 0 -3 size 0.1 0.1 0.1 picture CARD
      text CONDITION_OBJECT;DEFAULTHIDE;TELEP_M_START MISSION_MINIGAME1 PLACE;UNHIDE_M_RUNNING MISSION_MINIGAME1
    node PLACE at 3 1 3)");
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED ADVICE"));
    mission.Volume().StartMission(true);
    ASSERT_TRUE(mission.play.Until([&] { return mission.IsActive(); }));
    EXPECT_TRUE(IsCutscenePlaying());
    // The mission is already active, but the bridge changes when the cutscene is over. Then it is
    // moved to PLACE, whose height of 1 lets IsUp serve as the check, and is shown because the
    // mission runs.
    EXPECT_TRUE(IsHidden("BRIDGE"));
    ASSERT_TRUE(mission.play.Until([] { return !IsCutscenePlaying(); }));
    mission.play.Frames(3);
    EXPECT_TRUE(IsUp("BRIDGE"));
    EXPECT_FALSE(IsHidden("BRIDGE"));
}

TEST(MissionInASmallLevel, AnEndThatTurnsHimWhileHeRuns) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;DUMMYEND TURNED
    node TURNED at -3 0 3 turned 0 90 0)");
    ASSERT_TRUE(mission.Start());
    mission.nib.Steer(VEC3F_FRONT);
    mission.play.Seconds(0.5f);
    // He is let go just two frames before the win, so he may still be in motion. The direction of
    // TURNED must prevail over the one in which he ran.
    mission.nib.LetGo();
    mission.play.Frames(2);
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.GoOn());
    mission.play.Seconds(1);
    const Vec3f front = FindNode("TURNED")->GetWorldRotation() * VEC3F_FRONT;
    EXPECT_TRUE(mission.nib.IsNear("TURNED")());
    EXPECT_GT(mission.nib.Front() * front, 0.99f);
}

TEST(MissionInASmallLevel, AMissionThatEndsDuringACutsceneThatHidesThings) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;RTCBEFORECLOSE ADVICE
      volume HIDEBYRTC size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 CRATE1 link 1 YARN1
      volume MISSIONUNHIDE size 0.02 0.02 0.02 agent VolumeAgent_Z link 0 YARN1)");
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(Win(mission));
    ASSERT_TRUE(mission.play.Until(IsCutscenePlaying));
    ASSERT_TRUE(mission.play.Until([&] { return !mission.Running(); }, 20));
    // The mission has ended, but the cutscene hides the crate until its own end. The yarn is
    // linked twice: MISSIONUNHIDE shows it while the mission runs, so after both have ended it
    // must stay hidden and not return with the crate.
    EXPECT_TRUE(IsHidden("CRATE1"));
    ASSERT_TRUE(mission.play.Until([] { return !IsCutscenePlaying(); }));
    mission.play.Frames(3);
    EXPECT_FALSE(IsHidden("CRATE1"));
    EXPECT_TRUE(IsHidden("YARN1"));
}

TEST(MissionInASmallLevel, AGateThatRisesWithTheMission) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      text DONTASKFORSAVE;STARTEVENIFWON
    box GATE at 3 0 3 size 0.1 0.1 0.1 picture CARD
      text CONDITION_OBJECT;STARTANIM_M_RUNNING MISSION_MINIGAME1
      animation 0.5 once
        key 0.5 moved 0 1 0)");
    for (s32 time = 0; time < 2; ++time) {
        ASSERT_TRUE(mission.Start());
        // On the second round the gate is still up from the first, so it has to come down when the
        // mission starts before it can rise again.
        ASSERT_TRUE(mission.play.Until([] { return !IsUp("GATE"); }));
        mission.play.Seconds(1);
        // The animation takes 0.5 and plays once, so after a second the gate is up. It must then
        // stay up for the whole wait and not be started again while the mission runs.
        ASSERT_FALSE(mission.play.Until([] { return !IsUp("GATE"); }, Play::FramesIn(2.4f)));
        ASSERT_TRUE(Win(mission));
        ASSERT_TRUE(mission.GoOn());
    }
}

TEST(MissionInASmallLevel, AResetThatLeavesTheGatesAsTheyWere) {
    // The volumes START, WIN, OPEN, OK_START and NOTOK_START lie at a height of -2, where he
    // doesn't touch them. Their links are used when the matching event happens: a start, a win, an
    // opened level or a condition.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
      volume START at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts STARTED
      volume MISSIONHIDE at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z link 0 CRATE1
      box BRIDGE at 3 -0.1 3 size 0.1 0.1 0.1 picture CARD
    volume MISSION_CHECK1 at 2 0.1 0 size 0.3 0.2 0.3 agent MissionVolumeAgent_G starts PASSED
      volume WIN at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts CROSSED
    volume ATTIC at 6 0.1 6 size 0.3 0.2 0.3 agent ChangeLevelVolumeAgent_G
      volume OPEN at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts VISITED
    volume ONCE_THERE at 6 0.1 -6 size 0.3 0.2 0.3 agent ConditionVolumeAgent_G
      text OK MISSION SHED MISSION_CHECK1
      volume OK_START at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts ALLOWED
      volume OK_UNHIDE at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z link 0 CRATE1 link 1 BRIDGE link 2 CROSSED
      volume NOTOK_START at 0 -2 0 size 0.1 0.1 0.1 agent VolumeAgent_Z starts CROSSED
    box CROSSED at -6 0 -1 size 0.1 0.1 0.1 picture CARD
      animation 0.1 once
        key 0.1 moved 0 1 0
        note 0.05 vanishes
    node STARTED at -6 0 0
      animation 0.1 once
        key 0.1 moved 0 1 0
    node PASSED at -6 0 1
      animation 0.1 once
        key 0.1 moved 0 1 0
    node VISITED at -6 0 2
      animation 0.1 once
        key 0.1 moved 0 1 0
    node ALLOWED at -6 0 3
      animation 0.1 once
        key 0.1 moved 0 1 0
    node WON at -6 0 4
      text CONDITION_OBJECT;STARTANIM_M_END MISSION_CHECK1
      animation 0.1 once
        key 0.1 moved 0 1 0
    node SHUT at -6 0 5
      text CONDITION_OBJECT;STARTANIM_M_END MISSION_CHECK1;RESET_M_START MISSION_MINIGAME1
      animation 0.1 once
        key 0.1 moved 0 1 0)");
    // Opens the level ATTIC in the save, which is what the OPEN volume under ATTIC answers to by
    // raising VISITED.
    ScriptMgr().GetLevelData("ATTIC")->Advancement.LevelOpened = true;
    mission.nib.PutAt(Place("MISSION_CHECK1") + Vec3f(0.4f, -0.1f, 0), VEC3F_LEFT);
    mission.nib.SteerTo("MISSION_CHECK1");
    ASSERT_TRUE(mission.play.Until([] { return Other("MISSION_CHECK1").IsWon(); }));
    ASSERT_TRUE(mission.Start());
    ASSERT_TRUE(mission.ResetGame());
    mission.play.Seconds(1);
    for (const char* gate : {"STARTED", "PASSED", "VISITED", "ALLOWED", "WON", "CROSSED"})
        EXPECT_TRUE(IsUp(gate)) << gate;
    // SHUT rose with the end of MISSION_CHECK1, but RESET_M_START brings it down when
    // MISSION_MINIGAME1 starts. That mission runs, so after the reset it has to be down, unlike
    // WON, which has the same end condition.
    EXPECT_FALSE(IsUp("SHUT"));
    EXPECT_TRUE(IsHidden("CRATE1"));

    // The same when he comes again, and after another reset.
    for (const bool comes : {true, false}) {
        // The first round loads the level afresh and the second resets it. MISSION_MINIGAME1 no
        // longer runs, so STARTED isn't in the list, and the crate, hidden above by that mission,
        // must be shown by the condition.
        ASSERT_TRUE(comes ? mission.play.GoTo("SHED") : mission.ResetGame());
        mission.play.Seconds(1);
        for (const char* gate : {"VISITED", "ALLOWED", "WON", "CROSSED"}) EXPECT_TRUE(IsUp(gate)) << gate;
        for (const char* shown : {"CRATE1", "BRIDGE"}) EXPECT_FALSE(IsHidden(shown)) << shown;
        EXPECT_TRUE(IsHidden("CROSSED")) << "its animation hides it, after the condition has shown it";
    }
}

TEST(ThingInASmallLevel, ACrateThatLiesInAVolumeDuringAReset) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    volume PLATE at 0 0.1 -1 size 0.3 0.2 0.3 agent VolumeAgent_Z starts GATE
    node GATE at -6 0 0
      animation 0.1 once
        key 0.1 moved 0 1 0)");
    ASSERT_TRUE(mission.ResetGame());
    ObjectMove_Z& crate = *MovingAgent_Z::MoverOf(FindNode("CRATE1")->GetAgent().Get());
    const Vec3f onPlate = crate.GetPos();
    // The places are on the plate, 1 beside it, and on it again. Before each move the gate must
    // still be down: lying there during the reset doesn't count as entering, nor does being put on
    // the same spot. The return does.
    for (const Vec3f& place : {onPlate, onPlate + Vec3f(1, 0, 0), onPlate}) {
        EXPECT_FALSE(IsUp("GATE"));
        crate.ResetPosAndRot(place, QUAT_NULL);
        crate.Activate();
        mission.play.Seconds(0.5f);
    }
    EXPECT_TRUE(IsUp("GATE"));
}

TEST(ThingInASmallLevel, AnAbyssIntoWhichHeFallsWhenACutsceneBegins) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    volume PIT at 3 0.1 0 size 0.6 0.2 0.6 agent FallVolumeAgent_G)");
    const auto falls = [&] {
        // The pit reaches 0.3 from its middle, so at 0.5 he stands beside it and walks in. Taking
        // off 0.1 puts him on the floor.
        mission.nib.PutAt(Place("PIT") + Vec3f(0.5f, -0.1f, 0), VEC3F_LEFT);
        mission.nib.SteerTo("PIT");
        const bool hasFallen = mission.play.Until(mission.nib.IsIn(State::TELEPORTFALL));
        // Lets go of the stick whether or not he has fallen, so that he doesn't walk on through
        // what follows.
        mission.nib.LetGo();
        return hasFallen;
    };
    ASSERT_TRUE(falls());
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED THIRST"));
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::WAITRTC), Play::FramesIn(1)));
    ASSERT_TRUE(mission.GoOn());
    ASSERT_TRUE(mission.play.Until(mission.nib.IsNear("Plot1")));
    ASSERT_TRUE(mission.GoOn());

    // If the cutscene begins before he is in the abyss, he falls when it is over.
    mission.nib.PutAt(Place("PIT") + VEC3F_UP);
    mission.play.Seconds(0.1f);
    // Only the flag is set: no cutscene is played. It has to be cleared by hand further down,
    // since he would wait in WAITRTC for as long as it holds.
    RtcScriptAgent_G::IsPlayingRtc = true;
    mission.nib.Mover().StartMissionNonInteractiveState();
    mission.play.Seconds(1);
    EXPECT_EQ(mission.nib.GetState(), State::WAITRTC);
    RtcScriptAgent_G::IsPlayingRtc = false;
    ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::TELEPORTFALL)));
    ASSERT_TRUE(mission.play.Until(mission.nib.IsNear("Plot1")));
    ASSERT_TRUE(mission.GoOn());

    // If his checkpoint is in the abyss, too, he comes back only once.
    mission.nib.Agent().SetLastCheckPointPosAndRot(Place("PIT").Where(), QUAT_NULL);
    ASSERT_TRUE(falls());
    mission.play.Seconds(3);
    ASSERT_TRUE(mission.nib.Rest());
    mission.play.Seconds(1);
    EXPECT_TRUE(mission.nib.IsNear("PIT")());
    EXPECT_TRUE(mission.nib.Stands()());
}

TEST(ThingInASmallLevel, AnAbyssIntoWhichHeFallsWhenACutsceneEnds) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    floor DEPTH at 10 -8 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0
    volume PIT at 10 -3 0 size 3 0.4 4 agent FallVolumeAgent_G
      text PIPE)");
    const struct {
        const char* cutscene;
        Place end;
    } cases[] = {{"ONWARDS", "Plot1"}, {"THIRST", "Plot1"}, {"UPWARDS", {6, 0, 6}}};
    for (const auto& [cutscene, end] : cases) {
        // Sets the health anew for each case, so that the falls don't add up to a death, and keeps
        // the value for the check at the end.
        const s32 health = ScriptMgr().PlayerSave.Health = 6;
        mission.nib.PutAt({7.5f, 0, 0}, VEC3F_RIGHT);
        mission.nib.Steer(VEC3F_RIGHT);
        ASSERT_TRUE(mission.play.Until(mission.nib.IsIn(State::TELEPORTFALL)));
        mission.play.Frames(3);
        EXPECT_GE(mission.nib.Mover().EffectiveSpeed.y, -1) << "he isn't stopped";
        ASSERT_TRUE(mission.play.Run(std::string("StackPlayRtc SHED ") + cutscene));
        ASSERT_TRUE(mission.play.Until(RtcScriptAgent_G::GetPlaying));
        // Waits until the picture is no longer dark or the cutscene has gone. The next line tells
        // the two apart, as ending it is to be tried in the middle, with the picture visible.
        mission.play.Until([] { return Hud()->GetFadeLevel() < 0.2f || !RtcScriptAgent_G::GetPlaying(); });
        ASSERT_TRUE(RtcScriptAgent_G::GetPlaying()) << cutscene << " is black from start to end";
        RtcScriptAgent_G::GetPlaying()->End();
        EXPECT_TRUE(mission.play.Until(mission.nib.IsNear(end))) << cutscene;
        ASSERT_TRUE(mission.GoOn());
        // One fall costs as many points as the difficulty's number: with 1, health goes from 6 to
        // 5. A second fall after the cutscene would take more.
        EXPECT_EQ(ScriptMgr().PlayerSave.Health, health - s32(Profile().GetDifficulty()));
    }
}

TEST(ThingInASmallLevel, DeepWaterIntoWhichHeFallsDuringACutscene) {
    // The last argument defines THIRST anew as a wait of 2, so it still plays when he is looked at
    // after 1.5. The surface is at -1 and the bed at -3, so at -1.1 he is just under the surface.
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    surface SEA at 20 -1 0 picture POOL
      patch corners 2 0 2  -2 0 2  -2 0 -2  2 0 -2
    floor BED at 20 -3 0 size 4 4 picture CARD
      solid box size 4 1 4 at 0 -0.5 0)",
                                 "", "cutscene THIRST 3 in SHED\nat 0 wait 2  end\n");
    mission.nib.PutAt({20, 0, 0});
    ASSERT_TRUE(mission.play.Run("StackPlayRtc SHED THIRST"));
    ASSERT_TRUE(mission.play.Until(RtcScriptAgent_G::GetPlaying));
    mission.play.Seconds(1.5f);
    EXPECT_EQ(mission.nib.GetState(), State::WAITRTC);
    EXPECT_NEAR(mission.nib.Position().y, -1.1f, 0.1f) << "he doesn't sink to the bottom";
    // The impact on the water is held back until the cutscene is over, and has to follow then.
    EXPECT_TRUE(mission.play.Until(mission.nib.IsIn(State::IMPACTWATER)));
}

TEST(ThingInASmallLevel, FogThatReachesBehindTheCamera) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
fog MIST depth 10 color #28324E
  text DELTAFOG 0.5
  light MOON towards 0 1 0)");
    // The fog is 10 deep, and DELTAFOG 0.5 adds half of that again: 10 + 5 = 15.
    EXPECT_LT(Abs(HFog_Z::Of(FindNode("MIST"))->GetScale().x - 15), 0.1f);
}

TEST(ThingInASmallLevel, APeaThatGrowsAndShrinks) {
    MissionInASmallLevel mission("MISSION_MINIGAME1", R"(
    volume BELL at 1 0.1 -3 size 0.3 0.2 0.3 agent VolumeAgent_Z starts PEA1 after 1 starts SHRINK after 2
    thing PEA1 is PEA at 0 0.1 -2
      animation 1 once running
        key 0 scaled 0.1
        key 1 scaled 1
      animation 1 once named SHRINK
        key 1 scaled 0.5)");
    // How far the size may be off as a share of the wanted one: for 1 it may lie between 0.89 and
    // 1.11, for 0.5 between 0.445 and 0.555.
    constexpr f32 Pulse = 0.11f;
    const auto size = [] { return FindNode("PEA1")->GetWorldScale(); };
    const auto isAbout = [=](f32 wanted) { return std::abs(size() / wanted - 1) < Pulse; };
    ASSERT_TRUE(mission.ResetGame());
    EXPECT_LE(size(), 0.3f);
    mission.play.Seconds(1);
    EXPECT_TRUE(isAbout(1));
    mission.nib.PutAt("BELL");
    // The bell starts the growth after 1 and SHRINK after 2. At 0.7 neither has begun, so the size
    // is unchanged. At 3.2 the growth has run from 1 to 2 and SHRINK from 2 to 3, which leaves
    // 0.5.
    mission.play.Seconds(0.7f);
    EXPECT_TRUE(isAbout(1));
    mission.play.Seconds(2.5f);
    EXPECT_TRUE(isAbout(0.5f));
}

} // namespace
