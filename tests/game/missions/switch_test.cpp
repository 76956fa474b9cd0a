/*
 * Plays a garden mission that is won by a switch: a thing carried or dropped, an action, a jump,
 * or enemies that are beaten or come in. MISSION_SWITCH1 is first played with the text it has in
 * the level; for the other switches Begin gives it a new text and restarts its volume, so that one
 * place serves them all. Bulbs works with a crate that the hero carries to a bed, and Pests adds
 * two enemies below the same volume. Whether a switch has worked is read from the mission's
 * record, which Begin clears before each start.
 */
#include "EnemyDummyGen.h"
#include "EnemyGenerator_G.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "Interruptions.h"
#include "LevelData_G.h"
#include "MissionTools_G.h"
#include "Restage.h"
#include "States_G.h"

namespace {

// Outside the zone, so that a mission begun here isn't won until something enters.
constexpr Vec3f BeforeTheBed(-6.7f, 0, 3.9f);

// Reads the crate's place anew, so it works wherever the crate was left. Returns false if he
// doesn't come to rest or never gets to carry it.
bool LiftTheCrate(MissionPlay& mission) {
    mission.nib.PutAt(Place("BULBS") + VEC3F_BACK * 0.17f);
    if (!mission.nib.Rest()) return false;
    mission.nib.Press(Pad::X);
    return mission.play.Until(mission.nib.IsIn(State::CARRYWAIT));
}

// SteerTo only sets his course; he walks while UntilWon waits, and the win may come before he
// reaches the middle of the bed.
bool PlantTheBulbs(MissionPlay& mission) {
    if (!LiftTheCrate(mission)) return false;
    mission.nib.SteerTo("IN_THE_BED");
    return mission.UntilWon();
}

struct Bulbs : testing::Test, MissionPlay {
    Bulbs() : MissionPlay("GARDEN", "MISSION_SWITCH1") {}

    /// Restarts the mission with the given text, and puts the hero in front of the bed.
    bool Begin(const std::string& text) {
        // Otherwise the win of an earlier case would still stand in the record, and the next one
        // would seem won at once.
        Record().Story.Won = false;
        Rewrite(missionName, "DONTASKFORSAVE;" + text);
        Recast<MissionVolumeAgent_G>(missionName).StartMission(true);
        nib.PutAt(BeforeTheBed);
        // An earlier case may have carried the crate off, so it is put back before the hero
        // begins.
        AgentCast<IT_Carrying>(FindNode("BULBS")->GetAgent().Get())->Reset();
        return UntilStarted() && nib.Rest();
    }
    // A win on the way can keep him from arriving, so a won mission counts as having stepped in.
    bool StepsIn() { return nib.WalkTo("IN_THE_BED") || Record().IsWon(); }
    // False if the mission names no objective. The comparison is exact: it must name this very
    // place, not one nearby.
    bool Smells(const Place& place) const {
        Vec3f objective = VEC3F_NULL;
        return Running()->GetMissionSmelloObjectif(objective) && objective == place.Where();
    }
    // The handle is taken first, because between Remove and AddSon the node is in no tree and is
    // reached only through it.
    static void Hang(const char* node, const char* below) {
        const Node_ZHdl handle(FindNode(node)->GetHandle());
        handle.Get()->Remove(true, false);
        FindNode(below)->AddSon(handle, true);
    }
};

TEST_F(Bulbs, AreCarriedToTheirBed) {
    EXPECT_TRUE(IsHidden("BULBS"));
    ASSERT_TRUE(WalkIn() && UntilMenu(MENU_TYPE::TextInfos)) << *this;
    play.Look("bulbs_text");
    ASSERT_TRUE(UntilStarted() && Smells("BULBS")) << *this;
    nib.PutAt(BeforeTheBed);
    ASSERT_TRUE(StepsIn() && !Record().IsWon()) << "with empty hands";

    // The objective moves on with him: first the crate, then, as soon as he carries it, the bed.
    ASSERT_TRUE(LiftTheCrate(*this) && Smells("IN_THE_BED")) << *this;
    nib.SteerTo("IN_THE_BED");
    ASSERT_TRUE(UntilWon() && GoOn() && nib.Rest()) << *this;
    EXPECT_FALSE(nib.Carries("BULBS")() || IsHidden("BULBS"));
    play.Seconds(1.2f);
    play.Look("bulbs_planted");
    EXPECT_NEAR(Place("BED_BELL1").Where().y, 0, 0.01f);
}

TEST_F(Bulbs, TheirStartShowsNothingThatIsStillInsideAnotherThing) {
    const auto hang = [](const char* thing, const char* below) {
        ObjectMove_Z::ChangeLink(Node_ZHdl(FindNode(thing)->GetHandle()), FindNode(below), true);
    };
    // Builds two containers below the volume: a vase holding HOOP4_GLOW, and an enemy's nest
    // holding HOOP3_GLOW. The start has to show the vase but not what is inside.
    hang("CROQUET_VASE", missionName);
    hang("HOOP4_GLOW", "CROQUET_VASE");
    hang("Plot1_SHED", missionName);
    hang("HOOP3_GLOW", "Plot1_SHED");
    EnemyGenerator_G& generator = *EnemyGenerator();
    const Node_ZHdl nest(FindNode("Plot1_SHED")->GetHandle());
    EnemyDummyGen& enemy = *generator.GetDummy(generator.CreateDummy(0, nest, Name_Z("DUSTER")));
    // Hides everything first, so that whatever shows afterwards was shown by the start.
    FindNode(missionName)->HideSons();
    ASSERT_TRUE(Start()) << *this;
    EXPECT_TRUE(!IsHidden("CROQUET_VASE") && IsHidden("HOOP4_GLOW") && IsHidden("HOOP3_GLOW"));

    AgentOf<IT_Break>(FindNode("CROQUET_VASE"))->Break(false);
    enemy.DropCollect(BeforeTheBed, BeforeTheBed);
    // Both containers are open now. The first pass expects both glows to show and then collects
    // them; the second expects them to stay hidden. The broken vase must not come back in either.
    for (const bool isTaken : {false, true}) {
        FindNode(missionName)->HideSons();
        ShowBelow(FindNode(missionName));
        EXPECT_TRUE(IsHidden("CROQUET_VASE")) << "the vase is broken";
        EXPECT_EQ(IsHidden("HOOP4_GLOW"), isTaken);
        EXPECT_EQ(IsHidden("HOOP3_GLOW"), isTaken);
        for (const char* glow : {"HOOP3_GLOW", "HOOP4_GLOW"})
            AgentOf<IT_COLLECT_G>(FindNode(glow))->Collected(nullptr, true);
    }
}

TEST_F(Bulbs, EachKindOfSwitchWaitsForItsOwnAction) {
    const auto carriesIn = [&] { return LiftTheCrate(*this) && StepsIn(); };
    // Lends the hero a state for a single Update, called by hand so that no frame passes, and then
    // gives him his own back. The result is true so that it fits into a chain of conditions.
    const auto standsAs = [&](State state) {
        const State before = std::exchange(nib.Mover().CurrentState, state);
        Running()->Update(0, false);
        nib.Mover().CurrentState = before;
        return true;
    };
    // What inVain does must not win, and what wins does must. In the first case both words stand
    // in the text, yet stepping in with empty hands is enough. The two jump switches swap their
    // states: what is in vain for one wins the other. The last case waits for a BROOM that he
    // doesn't have, so it begins again with CRATE.
    const struct {
        const char* text;
        std::function<bool()> inVain, wins;
    } cases[] = {
        {"SWITCH_CARRYOBJECT;SWITCH_ENTER", [&] { return play.Frames(3); }, [&] { return StepsIn(); }},
        {"SWITCH_ACTION", [&] { return StepsIn(); }, [&] { return nib.Press(Pad::X), true; }},
        {"SWITCH_POINTJUMP", [&] { return StepsIn() && standsAs(State::LANDPOINTJUMPJUMPEND); },
         [&] { return standsAs(State::WAITPOINTJUMP); }},
        {"SWITCH_LANDPOINTJUMP", [&] { return standsAs(State::WAITPOINTJUMP) && StepsIn(); },
         [&] { return standsAs(State::LANDPOINTJUMPJUMPEND); }},
        {"SWITCH_CARRYOBJECTNAMEACTION CRATE", carriesIn, [&] { return standsAs(State::CARRYUSESTICK); }},
        {"SWITCH_CARRYOBJECTNAME BROOM", carriesIn,
         [&] { return Begin("SWITCH_CARRYOBJECTNAME CRATE;HIDECARRYINGWHENSUCCESS") && carriesIn(); }},
    };
    for (const auto& [text, inVain, wins] : cases) {
        ASSERT_TRUE(Begin(text) && inVain()) << text << *this;
        EXPECT_FALSE(Record().IsWon()) << text;
        ASSERT_TRUE(wins() && UntilWon(1) && GoOn()) << text << *this;
    }
    // This comes from HIDECARRYINGWHENSUCCESS in the last case, which therefore has to stay last:
    // another Begin would reset the crate.
    EXPECT_TRUE(IsHidden("BULBS") && !nib.Carries("BULBS")());
}

TEST_F(Bulbs, ThingsToDropMustLandInTheirZone) {
    Hang("BULBS", "IN_THE_BED");
    ASSERT_TRUE(Begin("SWITCH_DROPOBJECTS") && LiftTheCrate(*this)) << *this;
    // Put down outside the bed, the crate must not win, even after half a second. Nor may carrying
    // it in be enough, further down: only B inside the zone wins.
    nib.Press(Pad::B);
    ASSERT_TRUE(play.Until(nib.IsIn(State::WAIT)) && play.Seconds(0.5f) && !Record().IsWon()) << *this;

    ASSERT_TRUE(LiftTheCrate(*this)) << *this;
    ASSERT_TRUE(nib.WalkTo("IN_THE_BED", 0.2f) && play.Until(nib.IsIn(State::CARRYWAIT))) << *this;
    EXPECT_FALSE(Record().IsWon());
    nib.Press(Pad::B);
    EXPECT_TRUE(UntilWon(3)) << *this;
}

struct Pests : Bulbs {
    /// Creates a dummy for a dust bunny, as a child of the mission's volume.
    static EnemyDummyGen& Breed(const char* node, const Vec3f& place) {
        Hang(node, "MISSION_SWITCH1");
        Node_Z& nest = *FindNode(node);
        // Set after Hang, because this is a place in the world, and a node's own offset from its
        // parent depends on which parent it has.
        nest.SetFromWorldTrans(place);
        nest.Changed();
        nest.Update();
        EnemyGenerator_G& generator = *EnemyGenerator();
        return *generator.GetDummy(generator.CreateDummy(0, Node_ZHdl(nest.GetHandle()), Name_Z("DUSTER")));
    }
    // A dummy has a mover only while its enemy is out.
    bool IsOut(const EnemyDummyGen& dummy) {
        return play.Until([&] { return dummy.GetMover() != nullptr; });
    }
    // Makes the enemy disappear through its own flag, without a fight, and waits until the dummy
    // has finished with it.
    bool Beats(EnemyDummyGen& dummy) {
        if (!IsOut(dummy)) return false;
        dummy.GetMover()->MustDisappear = true;
        return play.Until([&] { return dummy.GetState() == DUMMY_STATES::Finished; });
    }

    // Bred after the base class is built and before the test's body runs, so both already hang
    // below the volume when Begin starts the mission.
    EnemyDummyGen& near = Breed("Plot1_SHED", {-5.9f, 0, 4.9f});
    EnemyDummyGen& far = Breed("Start_Base_SHED", {-5.6f, 0, 5});
};

TEST_F(Pests, MustAllBeBeatenWhileTheMissionRuns) {
    // The first pest is beaten before the mission begins, which must not count: once the second is
    // beaten too, the first is still to do and is the objective.
    ASSERT_TRUE(Beats(near) && Begin("SWITCH_KILLENEMIES") && Beats(far)) << *this;
    EXPECT_FALSE(Record().IsWon()) << "the first pest is back";
    EXPECT_TRUE(Smells("Plot1_SHED"));
    EXPECT_TRUE(Beats(near) && UntilWon(1)) << *this;
}

TEST_F(Pests, CanWinTheMissionAtItsEndAndThenDisappear) {
    for (const char* text : {"SWITCH_ENEMYENTER", "SWITCH_ENEMYNAMEENTER DUSTER;KILLENEMYIFWON"}) {
        for (const EnemyDummyGen* pest : {&near, &far}) {
            ASSERT_TRUE(IsOut(*pest));
            // Keeps both pests at their nests, so that none wanders in and wins before the check
            // after Begin.
            pest->GetMover()->PCom_WAITFOR(true, 60);
            pest->GetMover()->SetMyFuturePos(pest->GetNode().Get()->GetWorldTranslation());
        }
        ASSERT_TRUE(play.Frames(3) && Begin(text) && !Record().IsWon()) << text << *this;
        // The second pest is sent only if the first hasn't won. The result of UntilWon is dropped
        // here, because the record is checked after the loop.
        for (const EnemyDummyGen* pest : {&near, &far})
            if (!Record().IsWon()) {
                pest->GetMover()->PCom_GOTOABSPOS(true, {-6.7f, 0, 4.5f}, 1, 0.2f);
                UntilWon(2);
            }
        ASSERT_TRUE(Record().IsWon() && GoOn()) << text << *this;
    }
    // Only the second text has KILLENEMYIFWON, so the pests are gone only after the whole loop.
    EXPECT_FALSE(near.GetMover() || far.GetMover());
    MissionVolumeAgent_G::CheckAnims();
    const s32 index = EnemyGenerator()->GetDummyId(&near);
    EXPECT_EQ(CurrentLevel()->Advancement.KillCounters[index], 1);
}

INSTANTIATE_TEST_SUITE_P(Switch, Interruptions,
                         testing::Values(MissionCase{
                             .level = "GARDEN", .mission = "MISSION_SWITCH1", .win = PlantTheBulbs}));

} // namespace
