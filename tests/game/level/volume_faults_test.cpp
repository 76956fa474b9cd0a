/*
 * Brings levels into awkward states and checks that the game carries on: volumes that vanish
 * around the hero, volumes with bad links or texts, movies and cutscenes between levels, pits that
 * catch balls and puppets, and a screen that stays black. Most tests build their case from an
 * existing level by rewriting a node's text, giving it another agent or moving it. The text has to
 * be rewritten before the agent is replaced, as the new agent goes by it.
 */
#include "ActionHelper_G.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "CheckpointVolAgent_G.h"
#include "ClassManager_Z.h"
#include "ConditionVolumeAgent_G.h"
#include "Console_Z.h"
#include "FXVolumeAgent_G.h"
#include "FallVolumeAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_BALL.h"
#include "ImpactVolumeAgent_G.h"
#include "LevelManipulator_G.h"
#include "Mat4x4Buffer_Z.h"
#include "Movie_Z.h"
#include "NibPlay.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "WakeUpDynVolAgent_G.h"

/// Removes a part of the level as streaming does.
static void RemovePart(Node_Z& top) {
    // The order matters: the script manager is told while the node and its agent still exist, then
    // the agent is released, and the node goes last. The other way round, the first two calls
    // would be given a node that is gone.
    ScriptMgr().StreamRemoving(PlayedGame(), Node_ZHdl(top.GetHandle()));
    PlayedGame().Get()->ReleaseAgent(&top);
    top.Remove(true, true);
}

TEST(RemovedVolumes, LeaveNoEffectOnAHeroWhoWasInThem) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    Rewrite("RUSTLE", "FX FX_RunGrass");
    Recast<FXVolumeAgent_G>("RUSTLE");
    nib.PutAt({0.3f, 0, 5}, {-1, 0, 0});
    const char* around[] = {"RUSTLE", "ALLEY", "ROUND_THE_SHAFT", "HOT", "CP1"};
    // All five volumes go to one spot, so a single walk puts him into them together.
    for (const char* volume : around) MoveNode(volume, {-0.6f, 0.05f, 5});
    ASSERT_TRUE(nib.WalkTo("RUSTLE") && nib.Rest());
    const PlayerMove_G& mover = nib.Mover();
    // Makes sure that he really is under these effects; otherwise the checks after the removal
    // would pass without showing anything.
    ASSERT_TRUE(mover.FxVolume.IsValid() && mover.InBehindCamera && mover.InPlatformCamera);
    ASSERT_EQ(mover.LightVolume, FindNode("HOT")->GetAgent());
    const s32 checkpoints = CheckpointVolAgent_G::instances.GetSize();

    for (const char* volume : around) RemovePart(*FindNode(volume));
    RemovePart(*FindNode("HEAT"));
    play.Frames(2);
    EXPECT_FALSE(mover.FxVolume.IsValid());
    EXPECT_FALSE(mover.InBehindCamera || mover.InPlatformCamera);
    // With HOT gone, the light must come from the volume that is still there and not from a stale
    // pointer.
    EXPECT_EQ(mover.LightVolume, FindNode("MOONLIT")->GetAgent());
    EXPECT_EQ(CheckpointVolAgent_G::instances.GetSize(), checkpoints - 1);
    EXPECT_EQ(ImpactVolumeAgent_G::instances.GetSize(), 0);

    // A volume that waits for the button, with a sparkle and a jet beside it.
    nib.PutAt(Place("PIPE") + Vec3f(0, 0, -0.18f));
    play.Frames(3);
    // Has to be looked up before the part is removed. Afterwards the pointer only serves to ask
    // whether a helper is still kept for that node.
    const Node_Z* sparkle = FindNode("WASHING")->GetByName(Name_Z("ACTIONHELPER"), false).Get();
    RemovePart(*FindNode("WASHING"));
    EXPECT_EQ(ActionHelper().GetActionHelper(sparkle), nullptr);
    nib.Press(Pad::X);
    EXPECT_TRUE(play.Run("CheckHandles") && nib.Rest());

    // Then the whole level is removed.
    nib.PutAt("WARM");
    EXPECT_TRUE(play.GoTo("SHED") && play.Until(nib.Stands()));
}

TEST(BadVolumes, AreLoggedOnceAndDoNothing) {
    LevelPlay play("SHED");
    Hero nib(play);
    const auto complainsOnceOf = [&](const char* node) {
        const std::string lines = play.TakeComplaints();
        // One newline means exactly one line of complaint, and that line must name the node.
        return std::ranges::count(lines, '\n') == 1 && lines.find(FindNode(node)->GetDebugName()) != lines.npos;
    };

    Recast<WakeUpDynVolAgent_G>("OK_HIDE"); // its link should lead to a rigid body, but it leads to boards
    EXPECT_TRUE(complainsOnceOf("OK_HIDE"));

    Rewrite("BEEN_ON_THE_ROOF", "NOTOK MISSION SHED MISSION_RACE7");
    Recast<ConditionVolumeAgent_G>("BEEN_ON_THE_ROOF");
    EXPECT_TRUE(play.Run("CheckUnlock") && complainsOnceOf("BEEN_ON_THE_ROOF"));
    EXPECT_FALSE(IsHidden("NOOK_BOARDS"));

    Rewrite("ATTIC", "CHARACTER NOBODY");
    Recast<ChangeLevelVolumeAgent_G>("ATTIC");
    EXPECT_TRUE(complainsOnceOf("ATTIC"));
    nib.PutAt("Plot1_ATTIC");
    nib.SteerTo("ATTIC");
    // A door that works pauses the game, which is what EnterTheAttic waits for. Here he pushes
    // against it for 3.6 seconds without a pause, and the distance below shows that he did reach
    // it.
    EXPECT_FALSE(play.Until([] { return ScriptMgr().IsPaused(); }, Play::FramesIn(3.6f)));
    EXPECT_LT(nib.DistanceTo("ATTIC"), 0.15f);
}

/// Walks from the shed into the attic.
static void EnterTheAttic(LevelPlay& play, Hero& nib, const char* doorText) {
    Rewrite("ATTIC", doorText);
    Recast<ChangeLevelVolumeAgent_G>("ATTIC");
    nib.PutAt("Plot1_ATTIC");
    nib.SteerTo(Place("ATTIC").Where());
    ASSERT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }));
    nib.LetGo();
}

TEST(Arrivals, PlayAMovieBetweenTheLevels) {
    LevelPlay play("SHED");
    Hero nib(play);
    ASSERT_TRUE(play.Run("AddLevelMPEG ATTIC HELLO"));
    EnterTheAttic(play, nib, "CHARACTER WICK");
    EXPECT_TRUE(play.Until([] { return gData.MovieMgr->IsPlaying(); }, 5));
    play.Seconds(1);
    play.Look("door_movie");
    ASSERT_TRUE(play.Until([] { return !gData.MovieMgr->IsPlaying(); }) && play.UntilIn("ATTIC"));
    // The text of the door chose the character, and the choice must survive the movie.
    EXPECT_TRUE(ScriptMgr().IsCurrentPerso("WICK"));
    EXPECT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_LT(nib.DistanceTo("Plot1"), Hero::Near);
    play.Look("door_movie_after");
}

TEST(Arrivals, PlayACutsceneInsteadOfTheMovie) {
    LevelPlay play("SHED");
    Hero nib(play);
    ASSERT_TRUE(play.Run("AddLevelMPEG ATTIC HELLO") && play.Run("AddLevelRTC ATTIC INTRO"));
    EnterTheAttic(play, nib, "");
    // Waits for either of the two, so that a movie played by mistake is caught at once.
    ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsPlayingRtc || gData.MovieMgr->IsPlaying(); }));
    EXPECT_FALSE(gData.MovieMgr->IsPlaying());
    play.Seconds(1);
    play.Look("door_film");
    // Jumps ahead in the cutscene, so the test need not sit through all of it.
    ASSERT_TRUE(play.Run("SetFrame 8") && play.Until([] { return !RtcScriptAgent_G::IsPlayingRtc; }));
    EXPECT_TRUE(play.UntilIn("ATTIC") && play.Until(nib.Stands())) << nib;
}

TEST(Balls, ComeBackFromAPitToTheirLastCheckpoint) {
    LevelPlay play("SHED");
    Hero nib(play);
    IT_BALL& marble = *AgentCast<IT_BALL>(FindNode("MARBLE")->GetAgent().Get());
    nib.PutAt({-2, 0, 1.2f}, {-1, 0, 0});
    Recast<CheckpointVolAgent_G>("TREMOR");
    Recast<FallVolumeAgent_G>("BEEN_ON_THE_ROOF");
    MoveNode("TREMOR", {-2.45f, 0.22f, 1.7f});
    MoveNode("BEEN_ON_THE_ROOF", {-2.45f, 0.06f, 0.6f});
    marble.Teleport();
    const auto rollsTo = [&](f32 z) { return play.Until([&] { return Place("MARBLE").Where().z < z; }); };
    ASSERT_TRUE(rollsTo(1));
    EXPECT_EQ(marble.RespawnPos, Place("TREMOR").Where());
    // It was below 1 a moment ago, so a z above 1.6 means that the pit at 0.6 has sent it back to
    // the checkpoint at 1.7. It must then roll again and not lie still.
    ASSERT_TRUE(play.Until([] { return Place("MARBLE").Where().z > 1.6f; }));
    EXPECT_TRUE(rollsTo(1));
}

struct Pits : NibPlay {
    Pits() : NibPlay("GUTTER") {}
};

TEST_F(Pits, OnlyPushAPuppetBack) {
    Begin({2.6f, 0, -1}, {0, 0, 1});
    Player_G& puppet = Enter<Player_G>("P_FENNIM", {2.6f, 0, 0});
    const CreaturesMove_G& mover = *puppet.GetMover();
    MoveNode("PIT", {2.6f, 0.05f, 0.25f});
    ASSERT_TRUE(play.Until([&] { return mover.CurrentState == State::IMPACT; }, 10));
    // The puppet may be knocked back, but for 1.2 seconds it must not begin the fall that ends in
    // a teleport.
    EXPECT_FALSE(play.Until([&] { return mover.CurrentState == State::TELEPORTFALL; }, Play::FramesIn(1.2f)));
    EXPECT_LT(mover.GetPos().z, -0.1f) << "away from the pit";
}

TEST(Housekeeping, AScreenThatStaysBlackIsUncovered) {
    LevelPlay play("SHED");
    GlobalInGameDatas_G& hud = *Hud();
    play.Frame();
    hud.SetBlackScreen();
    // The time is handed over directly, so nobody has to wait for it. After 19 the screen is still
    // covered, and after 2 more, 21 in all, it is not, so the limit lies in between.
    LevelManipulator_G::Get().Update(19);
    EXPECT_NE(hud.GetFadeState(), FADE::None);
    LevelManipulator_G::Get().Update(2);
    EXPECT_EQ(hud.GetFadeState(), FADE::None);
}

TEST(Housekeeping, ForgottenNodesAreCollectedWhenMatricesRunLow) {
    LevelPlay play("SHED");
    LevelManipulator_G::Get().Update(31);
    // While there are plenty of matrices, even a long time must not set off a collection.
    EXPECT_EQ(gData.Cons->NbPushedCommand(), 0);

    // Only this handle refers to the node, and a handle turns invalid when its object is gone,
    // which is how the end of the test sees the collection.
    const Node_ZHdl forgotten(gData.ClassMgr->NewObject("Node_Z"));
    // The comma reads the state of the pool anew before each comparison. The loop makes nodes
    // until fewer than 1500 matrices are free: it goes on at 1500 and stops at 1499.
    for (CacheState_Z pool; gData.MatrixBuffer->GetState(pool), pool.total - pool.used >= 1500;)
        gData.ClassMgr->NewObject("Node_Z");
    EXPECT_TRUE(play.Until([&] { return !forgotten.IsValid(); }, 30));
}
