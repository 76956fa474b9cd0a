/*
 * Tests how enemies come from the dummies in the STUDY: when they appear and go, how deaths are
 * counted and saved, and what faulty texts report. A dummy is a place with a text that names its
 * creature. The hero's position decides whether a creature is there, so the tests move him to make
 * one come or go. The fixture's helpers beat a moth, provoke it or count the enemies. Most chase
 * tests first reduce the level to one dummy with KeepOnly, so that the counts are certain.
 */
#include "DebugSwitches_G.h"
#include "IT_COLLECT_G.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "Nooks.h"
#include "ScriptManager_G.h"
#include <gmock/gmock.h>

using enum MOVE_STATES;

namespace {

struct Moths : Nooks {
    /// Goes up to the moth, and punches until it is gone.
    void Beat() {
        ASSERT_TRUE(Comes("NMY1", 4));
        // It takes two punches: the first makes the moth reel, the second kills it.
        for (const State reeling : {IMPACTENEMIES, DEATHENEMIES}) {
            // The moth must have recovered from the first hit, so that the second punch meets it
            // in an ordinary state.
            ASSERT_TRUE(play.Until([] { return Of("NMY1")->CurrentState != IMPACTENEMIES; }));
            Begin(Where("NMY1") + VEC3F_LEFT * 0.25f, VEC3F_RIGHT);
            nib.Press(Pad::X);
            ASSERT_TRUE(Gets("NMY1", reeling, 0.5f)) << nib;
        }
        ASSERT_TRUE(Goes("NMY1"));
    }
    /// Makes the moth chase him.
    void Provoke() {
        nib.PutAt({7.5f, 0, 4.2f}, VEC3F_RIGHT);
        ASSERT_TRUE(Obeys("NMY1", CommandType::Chase, 8));
    }
    /// The number of enemies in the bay of the study where the moths live, without the racer, who is always there.
    static s32 NbEnemies() {
        return s32(std::ranges::count_if(Creatures_G::instances, [](const Creatures_G* creature) {
            const Vec3f place = creature->GetMover()->GetPos();
            return creature->IsEnemy() && place.x > 3 && place.z > 1.5f && creature->GetMover() != Of("RACER");
        }));
    }
};

} // namespace

TEST_F(Moths, ExistOnlyWhereTheCameraCouldSeeThemAndComeBackWhereTheyWere) {
    EXPECT_EQ(NbEnemies(), 0) << "the moths are too far away";
    Begin({6, 0, 0.5f}, VEC3F_BACK);
    EXPECT_FALSE(Comes("NMY1", 0.3f));
    Begin({6, 0, 1.3f});
    ASSERT_TRUE(Comes("NMY1"));
    // Gives the moth time to fly away from its dummy. Otherwise a return to the dummy would look
    // the same as a return to where it was.
    play.Seconds(2);
    play.Look("dusters_bay");

    const Vec3f left = Where("NMY1");
    EXPECT_GT((left - Place("NMY1").Where()).GetNorm(), 0.2f);
    nib.PutAt("Plot1");
    ASSERT_TRUE(Goes("NMY1"));
    EXPECT_EQ(NbEnemies(), 0);
    nib.PutAt(Aisle, VEC3F_RIGHT);
    ASSERT_TRUE(Comes("NMY1"));
    EXPECT_LT((Where("NMY1") - left).GetNorm(), 0.08f);
}

TEST_F(Moths, EachDropAGlowAndStayAwayAfterTheLastOneAlsoInASave) {
    EXPECT_TRUE(IsHidden("MOTH_GLOW1") && IsHidden("MOTH_GLOW2"));
    gDebug.FreezeTheCons = true;
    Begin(Aisle, VEC3F_RIGHT);
    {
        Strip film(play, "moth_beaten", 4);
        Beat();
    }
    const auto taken = [](const char* glow) { return IT_COLLECT_G::GetCollect(FindNode(glow))->IsCollected(); };
    // Together with the next line this limits the wait for the second moth: longer than 2.8
    // seconds and at most about 3.3.
    EXPECT_FALSE(Comes("NMY1", 2.8f));
    ASSERT_TRUE(Comes("NMY1", 0.5f));
    EXPECT_EQ(Of("NMY1")->Node->GetScale(), 1);
    // Either glow may come first, but exactly one must have been taken after one moth.
    EXPECT_NE(taken("MOTH_GLOW1"), taken("MOTH_GLOW2"));
    Beat();
    gDebug.FreezeTheCons = false;
    EXPECT_FALSE(Comes("NMY1", 3.5f));
    EXPECT_TRUE(taken("MOTH_GLOW1") && taken("MOTH_GLOW2"));

    u8& kills = CurrentLevel()->Advancement.KillCounters[Generator().GetDummyId(&Dummy("NMY1"))];
    // The check sees 2 and then leaves 3 in the counter, so the save holds a number above the two
    // moths that exist.
    EXPECT_EQ(kills++, 2) << "one more than there are must not change anything";
    const auto idle = [] { return !MemoryCard().IsBusy(); };
    ASSERT_TRUE(play.Run("Save") && play.Until(idle));
    // Cleared so that only loading can bring the count back. With 0 the moths would return and the
    // test would fail.
    kills = 0;
    ASSERT_TRUE(play.Run("Load") && play.Until(idle) && play.GoTo("STUDY"));
    Begin(Aisle, VEC3F_RIGHT);
    EXPECT_FALSE(Comes("NMY1", 0.5f));
    // Another creature does appear, so the moths aren't missing because nothing appears at all.
    EXPECT_TRUE(Comes("POUNCER"));
    EXPECT_TRUE(IsHidden("MOTH_GLOW1") && IsHidden("MOTH_GLOW2"));
}

TEST_F(Moths, KeepComingFromAnEndlessDummyWhateverASaveHasCounted) {
    // One counter for each dummy up to RAM, the endless one, all at the highest value. If RAM had
    // number 4, there would be five counters: 0 to 3 must be finished, while 4 and those after it
    // must not. The dummies before RAM in the level therefore have to be ones that can end.
    const std::vector<u8> counters(size_t(Generator().GetDummyId(&Dummy("RAM"))) + 1, 255);
    Generator().SetEnemiesFromSave(counters);
    for (s32 i = 0; const EnemyDummyGen* dummy = Generator().GetDummy(i); ++i)
        EXPECT_EQ(dummy->GetState() == DUMMY_STATES::Finished, i + 1 < s32(counters.size())) << i;
}

TEST_F(Moths, EndAChaseCleanlyHoweverItIsInterrupted) {
    KeepOnly({"NMY1"});
    Provoke();
    // The command is a switch: this run takes the enemies away and the second one lets them come
    // again.
    ASSERT_TRUE(play.Run("SWitchEnemies"));
    EXPECT_TRUE(Goes("NMY1", 0.1f));
    EXPECT_FALSE(Comes("NMY1", 0.3f));
    ASSERT_TRUE(play.Run("SWitchEnemies"));

    Provoke();
    // Activating the game that is already played must neither double the moth nor lose it.
    ScriptMgr().ActivateGame(PlayedGame());
    play.Frames(3);
    EXPECT_EQ(NbEnemies(), 1);

    Provoke();
    ASSERT_TRUE(Gets("NMY1", NEARATTACK));
    nib.Press(Pad::Start);
    ASSERT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }));
    // The time is compared exactly, because not even one frame may count for the moth while the
    // game is paused.
    const f32 time = Of("NMY1")->TimeInState;
    play.Seconds(1);
    EXPECT_EQ(Of("NMY1")->TimeInState, time);
    nib.Press(Pad::Start);

    // With one point of health left, the next hit sends him to the checkpoint in the middle of the
    // chase.
    Health() = 1;
    ASSERT_TRUE(Reaches(CHECKPOINT)) << nib;
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_EQ(NbEnemies(), 0);

    Provoke();
    ASSERT_TRUE(play.Run("REsetGame 1"));
    EXPECT_EQ(NbEnemies(), 0);
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    // Has to be repeated after the reset, so that the last chase again has just one dummy.
    KeepOnly({"NMY1"});

    Provoke();
    ASSERT_TRUE(play.GoTo("SHED"));
    EXPECT_EQ(NbEnemies(), 0);
    // Leaving the level must take away the dummies as well as their creatures.
    EXPECT_EQ(Generator().GetDummy(0), nullptr);
}

TEST_F(Moths, AreRemovedWithTheirPartOfTheLevel) {
    KeepOnly({"NMY1"});
    Provoke();
    // The number is looked up while the dummy still has its node, since it is needed after the
    // node is gone.
    const s32 index = Generator().GetDummyId(&Dummy("NMY1"));
    Node_Z &part = *FindNode("SPOT"), &node = *FindNode("NMY1");
    // Hangs the dummy's node under SPOT, so that it goes when that part is removed.
    node.Remove(true, false);
    part.AddSon(Node_ZHdl(node.GetHandle()), true);
    // The scripts have to hear of the removal while the nodes still exist. Then the agent is
    // released, and the nodes go last.
    ScriptMgr().StreamRemoving(PlayedGame(), Node_ZHdl(part.GetHandle()));
    PlayedGame().Get()->ReleaseAgent(&part);
    part.Remove(true, true);
    ASSERT_TRUE(play.Run("CheckHandles"));
    play.Frames(5);
    EXPECT_EQ(NbEnemies(), 0);
    EXPECT_FALSE(Generator().GetDummy(index)->GetNode().IsValid()) << "the other dummies keep their numbers";
}

TEST_F(Moths, AreCountedWhenTheyDieOutOfView) {
    Provoke();
    Of("NMY1")->ForceCurrentState(DEATHENEMIES);
    nib.PutAt("Plot1");
    // The hero is already far away, but a dying moth may not vanish at once as a living one would.
    // It has to finish dying, or the death wouldn't count.
    EXPECT_FALSE(Goes("NMY1", 1));
    ASSERT_TRUE(Goes("NMY1"));
    EXPECT_TRUE(Dummy("NMY1").CantAppearNow());

    // When he has left the level and comes back, the glow still lies there.
    const char* glow = IsHidden("MOTH_GLOW1") ? "MOTH_GLOW2" : "MOTH_GLOW1";
    // The glow must have come to rest, as its place is compared to within 0.01 after the return.
    play.Seconds(1);
    const Vec3f dropped = Place(glow).Where();
    ASSERT_TRUE(play.GoTo("STUDY"));
    EXPECT_NE(IsHidden("MOTH_GLOW1"), IsHidden("MOTH_GLOW2"));
    EXPECT_LT((Place(glow).Where() - dropped).HGetNorm(), 0.01f);
    EXPECT_LT((dropped - Place("NMY1").Where()).HGetNorm(), 1) << "the glow lies where the moth died";
}

TEST_F(Moths, WaitWhileSixteenOthersAreSeen) {
    KeepOnly({"NMY1"});
    Rewrite("NMY1", "GEN_NMY FLUFF;FORCED");
    // Sixteen dummies at the same spot use up the limit, so the moth can't come. When number 5 is
    // taken away, fifteen are left and there is room for it.
    for (u32 id = 1; id <= 16; ++id)
        Generator().CreateDummy(id, Node_ZHdl(FindNode("NMY1")->GetHandle()), Name_Z("FLUFF"));
    nib.PutAt(Aisle, VEC3F_RIGHT);
    EXPECT_FALSE(Comes("NMY1", 0.2f));
    Generator().DesactivateDummy(5);
    EXPECT_TRUE(Comes("NMY1", 0.2f));
}

TEST_F(Moths, CanBePutInPlaceAndRemovedByAMission) {
    // The 7 is the caller's number for the dummy, and the result is its place in the generator.
    // DesactivateDummy takes the first, GetDummy the second.
    const s32 index = Generator().CreateDummy(7, Node_ZHdl(FindNode("SPOT")->GetHandle()), Name_Z("MOTH"));
    ASSERT_GE(index, 0);
    // No frame has been played yet, so the creature must be there as soon as the dummy is created.
    EXPECT_EQ(Generator().GetDummy(index)->GetMover()->GetPos(), Place("SPOT").Where());
    Generator().DesactivateDummy(7);
    EXPECT_EQ(Generator().GetDummy(index), nullptr);
    EXPECT_EQ(NbEnemies(), 0);
}

TEST_F(Moths, AreHeardAsFarAsTheirTextSays) {
    Begin({6, 0, 1.3f});
    ASSERT_TRUE(Comes("NMY1"));
    LoadRecord(*const_cast<UserDefine_Z*>(GetObjectText(Of("NMY1")->Node)), TextWriter{"SNDRANGE 0 2 9;"});
    // The last number is the far range. Without a range of its own the dummy takes the 9 from the
    // creature's text; with one, its own 4 counts.
    for (const auto& [text, far] : {std::pair("GEN_NMY MOTH", 9.0f), {"GEN_NMY MOTH;SNDRANGE 0 1 4", 4.0f}}) {
        Rewrite("NMY1", text);
        KeepOnly({"NMY1"});
        ASSERT_TRUE(Comes("NMY1"));
        EXPECT_EQ(Of("NMY1")->Node->GetSoundFar(), far);
    }
}

TEST_F(Moths, AFaultyDummyIsReportedOnceByName) {
    const std::pair<const char*, const char*> cases[] = {
        {"GEN_NMY NOBODY", "is in no library"},
        {"GEN_NMY", "is in no library"},
        {"GEN_NMY IT_PROJECTILE01", "isn't a creature"},
        {"GEN_NMY DUSTER;CHASEONSPLINE NOWHERE", "NOWHERE isn't a node"},
        {"GEN_NMY DUSTER;RESPAWNONSPLINE SPOT", "SPOT isn't a spline"},
        {"GEN_NMY DUSTER;ROUND;SETMOVEREF NOWHERE", "NOWHERE isn't a node"},
        {"GEN_NMY DUSTER;SPEED", "SPEED lacks its value"},
    };
    Begin(Aisle, VEC3F_RIGHT);
    for (const auto& [text, complaint] : cases) {
        Rewrite("NMY1", text);
        // Comes after Rewrite, so that the dummy is set up from the new text.
        KeepOnly({"NMY1"});
        play.Seconds(0.4f);
        const std::string log = play.TakeComplaints();
        // 0.4 seconds are many frames, and still only one line may be written. TakeComplaints also
        // empties the log, or the second case would find two lines.
        EXPECT_EQ(std::ranges::count(log, '\n'), 1) << text << ": " << log;
        EXPECT_THAT(
            log, testing::AllOf(testing::HasSubstr(FindNode("NMY1")->GetDebugName()), testing::HasSubstr(complaint)));
        // Some faults still let the creature appear. It must then stay where its dummy is, and a
        // creature that never came is fine too.
        EXPECT_TRUE(!Of("NMY1") || (Where("NMY1") - Place("NMY1").Where()).GetNorm() < 0.02f) << text;
    }
}
