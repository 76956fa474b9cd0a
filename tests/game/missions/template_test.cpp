// What MissionTemplate_G and the mission manager offer to each type of mission.
#include "Interruptions.h"
#include "LevelData_G.h"
#include "PreloadedRtcs_G.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"

namespace {

/// A type of mission that takes the place of the hopscotch in the shed.
struct Fussy : MissionTemplate_G {
    bool DelayedSuccess() const override { return true; }
    // This answer and the next two come from the fields below, so a test can change the mission's
    // behaviour while it runs.
    bool CancelCheckPoint(Creatures_G&) override { return keepsHimThere; }
    AfterDeath PlayerDied(Creatures_G&) override { return afterDeath; }
    bool LeaveLevel(const MissionDef_G*) override { return !travels; }
    // Where "Leave mission" in the pause menu leads: the test expects the hero in the garden, next
    // to Plot1_SHED.
    bool CanQuitMissionFromMenuPause(Destination& out) const override {
        out = {String_Z<32>("GARDEN"), String_Z<32>("NIB"), String_Z<32>("_SHED")};
        return true;
    }
    // Counts the fixture's own start too, so one restart makes it 2.
    void MissionStarted() override { ++starts; }

    AfterDeath afterDeath = AfterDeath::GoOn;
    bool keepsHimThere = false, travels = false;
    s32 starts = 0;
};

struct OwnType : testing::Test, MissionPlay {
    OwnType() : MissionPlay("SHED", "MISSION_MINIGAME1") {
        mission->SetMissionVolume(&Volume());
        // The manager hands out its list as const, so the cast is needed to add to it. The mission
        // has its volume by then, and is in the list before StartMission runs.
        const_cast<DynArray_Z<MissionTemplate_G*>&>(Missions().GetMissions()).Add(mission);
        Record().Story.Running = true;
        Missions().StartMission(Record(), false);
    }
    /// Makes a node of the level a child of the volume, under that name.
    void Adopt(const char* node, const char* name) const {
        // After the renaming the old name no longer finds the node, so the handle carries it
        // through all the steps.
        const Node_ZHdl handle(FindNode(node)->GetHandle());
        handle.Get()->Remove(true, false);
        handle.Get()->SetName(Name_Z(name), false);
        FindNode(missionName)->AddSon(handle, true);
    }

    // Created before the constructor's body runs, which already uses it.
    Fussy* const mission = new Fussy;
};

TEST_F(OwnType, MayCancelACheckpointAndChooseWhatADeathDoes) {
    // Takes him 0.4 away first, so that being sent back to a checkpoint would show as more than
    // the 0.02 allowed below.
    ASSERT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.4f, 0, 0)) && nib.Rest());
    const Vec3f stood = nib.Position();
    mission->keepsHimThere = true;
    nib.Mover().ForceCurrentState(State::CHECKPOINT);
    ASSERT_TRUE(play.Frames(3) && nib.Rest()) << *this;
    EXPECT_LT(nib.DistanceTo(stood), 0.02f);

    mission->keepsHimThere = false;
    // Restart begins the same mission again, which brings the count from 1 to 2. Remove, further
    // down, ends it and clears its record.
    mission->afterDeath = Fussy::AfterDeath::Restart;
    ASSERT_TRUE(Die() && GoOn()) << *this;
    EXPECT_EQ(mission->starts, 2);
    mission->afterDeath = Fussy::AfterDeath::Remove;
    ASSERT_TRUE(Die() && GoOn()) << *this;
    EXPECT_FALSE(Running() || Record().IsRunning());
}

TEST_F(OwnType, MayBeLeftFromThePauseOutliveItsLevelAndFadeBeforeItsWin) {
    mission->travels = true;
    nib.Press(Pad::Start);
    ASSERT_TRUE(menu.Choose("Leave mission") && play.UntilIn("GARDEN")) << *this;
    EXPECT_LT(nib.DistanceTo("Plot1_SHED"), 0.05f) << nib;
    ASSERT_EQ(Running(), mission);
    // The volume belongs to the shed, so a mission that goes on in the garden must not keep a
    // pointer to it. Back in the shed it gets the new volume and is started a second time.
    EXPECT_EQ(mission->Volume, nullptr);

    ASSERT_TRUE(play.GoTo("SHED"));
    EXPECT_EQ(mission->Volume, &Volume());
    EXPECT_EQ(mission->starts, 2);

    // DelayedSuccess holds the win back: it has to come between 0.7 and 0.9 seconds after the
    // command.
    ASSERT_TRUE(play.Run("WinCurrentMission") && play.Seconds(0.7f));
    EXPECT_FALSE(Record().IsWon());
    EXPECT_TRUE(UntilWon(0.2f));
}

TEST_F(OwnType, HasACameraSoundsAndCutscenesThatStayLoaded) {
    // Fails as long as the volume has no CAMERA_POS1 and CAMERA_TARGET1 below it.
    EXPECT_FALSE(mission->SetFixCamera(1));
    Adopt("Start_Base", "CAMERA_POS1");
    Adopt("Plot2", "CAMERA_TARGET1");
    ASSERT_TRUE(mission->SetFixCamera(1) && play.Frames(3));
    EXPECT_LT((nib.Camera().GetWorldTranslation() - Place("CAMERA_POS1").Where()).GetNorm(), 0.01f);

    mission->CreateSoundAgentOnPlayer("IT_SOUND");
    mission->PlaySound(1);
    EXPECT_TRUE(play.Frames(2) && mission->GetSoundIsPlaying(1));
    mission->MissionTemplate_G::CleanMission();
    EXPECT_FALSE(mission->GetSoundIsPlaying(1));

    PreloadedRtcs_G cutscenes;
    cutscenes.Load("THIRST");
    // Load only begins the loading, so the cutscene can't be there yet.
    EXPECT_FALSE(cutscenes.AreLoaded());
    ASSERT_TRUE(play.Until([&] { return cutscenes.AreLoaded(); }));
    // The second pass shows that a cutscene which has been played and ended is still loaded and
    // can start again.
    for (s32 pass = 0; pass < 2; ++pass) {
        cutscenes.Start("THIRST");
        ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsPlayingRtc; }) && play.Seconds(0.4f)) << pass;
        cutscenes.FindAgent("THIRST")->End();
        ASSERT_TRUE(play.Seconds(0.4f) && cutscenes.AreLoaded()) << pass;
    }
    cutscenes.ShutAll();
    EXPECT_TRUE(GoOn()) << *this;
    EXPECT_EQ(cutscenes.FindAgent("THIRST"), nullptr);
}

} // namespace
