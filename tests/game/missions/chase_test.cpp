/*
 * Plays the chase on the ridge, in which the hero runs from a cat through two sections divided by
 * a gate. The cutscenes RIDGE1 and RIDGE2 accompany the two sections, so the tests tell by the one
 * that is playing how far the mission is. The fixture waits until the first section runs; the
 * tests then let the hero win, die, turn back or fall, or take nodes and texts away to see what
 * the mission does without them. Positions along the z axis show who is ahead, as the run leads
 * towards greater z.
 */
#include "CameraMove_G.h"
#include "Camera_Z.h"
#include "GlobalInGameDatas_G.h"
#include "LevelAgent_G.h"
#include "MissionPlay.h"
#include "Mission_Chase.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "WildPlayer.h"
#include "WinChase.h"
#include <gmock/gmock.h>

namespace {

f32 Chaser() { return Place("KILL").Where().z; }
f32 FovInDegrees() { return gData.MainRdr->GetViewport(0).GetCameraObject()->GetFov() / CameraDegree; }
// Makes a condition that Until can ask in every frame; a second pair of brackets asks it at once.
// Only the pointer to the name is kept, so the name must outlive the condition, as a literal does.
auto Plays(const char* name) {
    return [=] {
        // Nothing may be playing, so the pointer is checked before the name is read.
        const RtcScriptAgent_G* playing = RtcScriptAgent_G::GetPlaying();
        return playing && playing->GetRtcName() == Name_Z(name);
    };
}

struct Chase : testing::Test, MissionPlay {
    Chase() : MissionPlay("RIDGE", "MISSION_CHASE1", "AddRTC RIDGE DTH_HUMA INGAME NOCHECK") {
        // The order matters: the mission starts, its first cutscene plays, and only then is the
        // hero free. A test on this fixture therefore begins with the cat already on its way.
        EXPECT_TRUE(UntilStarted() && play.Until(Plays("RIDGE1")) && GoOn()) << *this;
    }

    Vec3f Eye() const { return nib.Camera().GetWorldTranslation(); }
    /// If the level has a stage for deaths, a cutscene must play before he loses the life; without one, none may play.
    bool DiesAndComesBack() {
        // Noted before the fall, as the loss is recognised by the count being exactly one lower.
        const s32 lives = ScriptMgr().PlayerSave.Lives;
        if (!play.Until(nib.IsIn(State::TELEPORTFALL))) return false;
        nib.LetGo();
        const auto isDead = [=] { return ScriptMgr().PlayerSave.Lives == lives - 1; };
        const bool isStaged = FindNode("RTC_DEATH");
        // The wait ends with the death or the cutscene, whichever comes first. On a stage the
        // cutscene must come first: with 3 lives there are still 3 at that moment, and 2 after
        // GoOn. Without a stage the life must be gone already when the wait ends.
        return play.Until([&] { return isDead() || Plays("DTH_HUMA")(); }) && isDead() != isStaged && GoOn() &&
               isDead();
    }
    void Restart() { ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost() && menu.Choose("Again") && GoOn()); }
    bool EnterGate() {
        // Sets him down 0.8 before the gate, so that he walks into it and the volume notices him.
        nib.PutAt(Place("INTER") + Vec3f(0, -0.9f, -0.8f));
        return nib.WalkTo("INTER");
    }
};

TEST_F(Chase, IsSeenFromAheadWonAtTheLastEndAndLeadsBackToTheGutter) {
    play.Look("chase_start");
    EXPECT_THAT(Hud()->GetAnnouncement(), testing::StartsWith("Run from the cat!"))
        << "also for players who have switched off subtitles";
    EXPECT_NEAR(FovInDegrees(), 55, 0.1f);
    // The eye has the greater z, so the camera is ahead of the hero and looks back at him and the
    // cat.
    EXPECT_NEAR(Eye().z - nib.Position().z, 1.5625f, 0.05f);
    EXPECT_GT(Eye().y, nib.Position().y + 0.29f);
    {
        // The block ends the strip before the second one begins.
        Strip film(play, "chase_first", 10);
        ASSERT_TRUE(RunToGate(play, nib)) << *this;
    }
    // The cat is slower than he is, but hurries when it falls behind.
    EXPECT_THAT(nib.Position().z - Chaser(), testing::AllOf(testing::Gt(1), testing::Lt(2.2f)));
    play.Look("chase_gate");
    nib.Steer(VEC3F_FRONT);
    // Stops in the first frame without RIDGE1. RIDGE2 must be playing in that same frame, or there
    // would be a moment without a cat.
    ASSERT_TRUE(play.Until([&] { return !Plays("RIDGE1")(); })) << *this;
    EXPECT_TRUE(Plays("RIDGE2")()) << "the cat never vanishes";
    {
        Strip film(play, "chase_second", 10);
        ASSERT_TRUE(RunHome(play, nib)) << *this;
    }
    ASSERT_TRUE(play.UntilIn("GUTTER") && UntilMenu(MENU_TYPE::MissionSuccess)) << *this;
    EXPECT_THAT(MenuPlayer::Lines(), testing::Contains("Save")) << "the heist, too, hasn't been saved yet";
    play.Look("chase_won");
    ASSERT_TRUE(GoOn());
    EXPECT_FALSE(Running() || RtcScriptAgent_G::IsPlayingRtc);
    EXPECT_NEAR(FovInDegrees(), 95, 1);
    // A short walk proves that he can be steered again after the change of level.
    EXPECT_TRUE(nib.WalkTo(nib.Position() + nib.Front() * 0.3f)) << *this;
}

TEST_F(Chase, RestartsTheFirstSectionWhenTheHeroIsOvertaken) {
    // Make two nodes the stage for deaths, which the ridge doesn't have.
    FindNode("PIPE2")->SetName(Name_Z("RTC_DEATH"), true);
    FindNode("ROOF_PIPE2")->SetName(Name_Z("PERSO_POS"), true);
    // He stops soon after the start, so that the cat catches up with him.
    ASSERT_TRUE(nib.WalkTo({0.2f, 0, 0.6f}));
    ASSERT_TRUE(DiesAndComesBack()) << *this;
    ASSERT_TRUE(play.Until(Plays("RIDGE1"), 5)) << *this;
    EXPECT_THAT(Hud()->GetAnnouncement(), testing::StartsWith("Run from the cat!"));
    EXPECT_LT(nib.DistanceTo("START"), 0.1f);
    // The cat must be back behind the start, too. The wait that follows shows that it also sets
    // off again.
    EXPECT_LT(Chaser(), -1.5f);
    ASSERT_TRUE(play.Until([] { return Chaser() > -1; }));

    Restart();
    ASSERT_TRUE(play.Until(Plays("RIDGE1"), 10)) << *this;
    EXPECT_LT(Chaser(), -1.5f);

    ASSERT_TRUE(EnterGate() && play.Run("LoseCurrentMission") && UntilLost() && menu.Choose("Again")) << *this;
    // The new attempt takes him out of the gate, which must not be mistaken for his running on. No
    // one steers him, so RIDGE2 may not begin within these two seconds.
    EXPECT_FALSE(play.Until(Plays("RIDGE2"), Play::FramesIn(2))) << "he has left the gate, but not to run on";
}

TEST_F(Chase, StartsTheChaserAfterAnOpeningCutsceneInWhichTheHeroCanMove) {
    // The running mission is removed first, because the changes below concern how it starts.
    Missions().RemoveMission(Running(), false);
    play.Frames(10);
    FindNode("KILL")->SetName(Name_Z("HARMLESS"), true);
    Rewrite("INTER", "");
    Volume().Options.RtcStart.name.StrCpy("RIDGE2");
    Volume().StartMission(true);
    // RIDGE1 must be loaded while RIDGE2 still plays as the opening, so that it can follow without
    // a long gap. After 0.4 seconds the opening must still be the one that plays.
    ASSERT_TRUE(play.Until([&] { return IsActive() && PreloadedRtcs_G::FindAgent("RIDGE1"); }) && play.Seconds(0.4f));
    ASSERT_TRUE(Plays("RIDGE2")()) << *this;
    RtcScriptAgent_G::GetPlaying()->End();
    EXPECT_TRUE(play.Until(Plays("RIDGE1"), Play::FramesIn(1.2f))) << *this;
    play.TakeComplaints(); // the cutscenes can't find the node KILL, which was renamed
}

TEST_F(Chase, LetsTheHeroRunOnAfterACutsceneThatHeldHim) {
    // DTH_HUMA is declared without an active player, so it holds the hero in WAITRTC. RIDGE1 must
    // be playing when he is released, or the chase would be over.
    ASSERT_TRUE(play.Run("StackPlayRtc RIDGE DTH_HUMA") && play.Until(nib.IsIn(State::WAITRTC))) << *this;
    EXPECT_TRUE(play.Until(nib.IsIn(State::WAIT)) && Plays("RIDGE1")()) << *this;
}

TEST_F(Chase, RestartsTheSecondSectionWhenTheHeroTurnsBackOrFalls) {
    ASSERT_TRUE(EnterGate()) << *this;
    // Walking 0.75 past the gate starts the second section. Turning back from there leads him to
    // the cat.
    ASSERT_TRUE(nib.WalkTo(Place("INTER") + Vec3f(0, 0, 0.75f)) && play.Until(Plays("RIDGE2"), 10)) << *this;
    nib.SteerTo("INTER");
    ASSERT_TRUE(DiesAndComesBack()) << *this;
    // He comes back in the gate, not at the start: the first section stays done.
    EXPECT_LT(nib.DistanceTo("IN_THE_CAGE"), 0.1f);
    play.Seconds(1);
    EXPECT_TRUE(nib.Stands()() && !RtcScriptAgent_G::IsPlayingRtc) << "he is safe in the gate: " << *this;

    nib.Steer(VEC3F_FRONT);
    // He is steered straight on without regard to the path until he falls, the other way to lose a
    // life in this section.
    ASSERT_TRUE(play.Until(Plays("RIDGE2")) && play.Until(nib.IsIn(State::TELEPORTFALL))) << *this;
    nib.LetGo();
    ASSERT_TRUE(play.Until(nib.IsNear("IN_THE_CAGE")) && GoOn()) << *this;
    EXPECT_LT(Chaser(), nib.Position().z);
    EXPECT_TRUE(RunHome(play, nib)) << *this;
}

TEST_F(Chase, HasAFollowingCameraThatObeysTheStickWhenThereIsNoPath) {
    // Without this node and the text of the mission there is no path for the camera. The mission
    // must be restarted to notice that.
    FindNode("CAMERA")->SetName(Name_Z("OTHER"), true);
    FindNode("KILL")->SetName(Name_Z("HARMLESS"), true);
    Rewrite("MISSION_CHASE1", "");
    Restart();
    const auto away = [&] { return Eye() - nib.Position(); };
    EXPECT_NEAR(FovInDegrees(), 95, 0.1f);
    // The z is negative: this camera is behind him, 0.41 away and 0.24 above.
    EXPECT_NEAR(away().z, -0.41f, 0.02f);
    EXPECT_NEAR(away().y, 0.24f, 0.02f);
    play.Look("chase_behind");

    nib.CStick(0, 1);
    play.Seconds(1);
    // The stick may bring the camera nearer or take it farther away; either counts if the distance
    // changes by more than 0.08.
    EXPECT_GT(Abs(away().HGetNorm() - 0.41f), 0.08f);
    nib.CStick(1, 0);
    play.Seconds(0.7f);
    EXPECT_GT(Abs(away().x), 0.3f);
    nib.LetGo();
    play.Seconds(0.7f);
    // Once the stick is released, the camera must return to its usual distance by itself.
    EXPECT_NEAR(away().HGetNorm(), 0.41f, 0.02f);

    ASSERT_TRUE(nib.WalkTo({0, 0, 3.5f})) << *this;
    EXPECT_LT(away().z, -0.3f) << "the camera goes behind him";
}

TEST(ChaseWithoutCutscenes, IsStillPlayedAndWon) {
    // Doesn't use the fixture, which waits for RIDGE1 and would fail when no cutscene plays.
    MissionPlay chase("RIDGE", "MISSION_CHASE1", "CheatNoRtc ON");
    ASSERT_TRUE(chase.UntilStarted() && chase.GoOn()) << chase;
    chase.nib.PutAt(Place("HOME") + Vec3f(0, -0.9f, -0.7f));
    chase.nib.Steer(VEC3F_FRONT);
    EXPECT_TRUE(chase.UntilWon() && chase.GoOn()) << chase;
}

TEST_F(Chase, IsRefusedWithAnUnusableCutsceneAndClearsTheScreen) {
    // Each text is paired with the complaint it must cause. The first cutscene doesn't exist; the
    // second does, but the player isn't active in it.
    const std::pair<const char*, const char*> faults[] = {{"RTC NOWHERE", "the cutscene NOWHERE"},
                                                          {"RTC DTH_HUMA", "an active player in DTH_HUMA"}};
    Missions().RemoveMission(Running(), false);
    for (const auto& [text, lack] : faults) {
        Rewrite("INTER", text);
        // The screen is black and told to stay so when the mission is refused. GoOn must still
        // succeed, or the player would be left in the dark.
        LevelAgent().keepBlackScreen = true;
        play.Run("StartFadeToBlack 0");
        Volume().StartMission(true);
        EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr(std::string("MISSION_CHASE1 lacks ") + lack));
        EXPECT_TRUE(!Running() && GoOn()) << *this;
    }
}

TEST(ChaseByTheDice, KeepsTheHeroAndTheCameraInTheLevel) {
    LevelPlay play("RIDGE");
    // The bounds enclose the ridge with some room around it. Leaving them counts as leaving the
    // level.
    WildPlayer wild(play, 3, {.low = {-1, -4, -3.5f}, .high = {1, 1.5f, 28}});
    EXPECT_TRUE(wild.Plays(20));
}

TEST(Chaser, HurriesBeyondItsThresholdUpToThreeTimes) {
    // With a threshold of 4, a distance of 3 keeps the normal speed, 6 gives 2.5 times that, and 7
    // reaches the limit of 3.
    EXPECT_EQ(Mission_Chase::GetCatchUpSpeed(3, 4), 1);
    EXPECT_EQ(Mission_Chase::GetCatchUpSpeed(6, 4), 2.5f);
    EXPECT_EQ(Mission_Chase::GetCatchUpSpeed(7, 4), 3);
}

} // namespace
