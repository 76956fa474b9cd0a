// Volumes and conditions that wait for enemies or missions.
#include "EndMissionVolumeAgent_G.h"
#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "EvenementVolAgent_G.h"
#include "FallVolumeAgent_G.h"
#include "MissionPlay.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Smell_G.h"
#include "Strip.h"

struct Wicket : NibPlay {
    Wicket() : NibPlay("GARDEN") {
        nib.PutAt({-4.9f, 0, -0.2f}, {-0.6f, 0, -0.8f});
        play.Frames(5);
    }
    // The wicket may swing to either side, hence the absolute value. Between 0.01 and 0.7 it is
    // neither open nor shut, so !IsShut() only means that it has begun to move.
    static bool IsOpen() { return Abs(FindNode("WICKET")->GetRotation().y) > 0.7f; }
    static bool IsShut() { return Abs(FindNode("WICKET")->GetRotation().y) < 0.01f; }
    // Goes from the keeper's home node to its dummy, from there to the mover and then to the
    // agent. Each step is dereferenced, so the keeper must already be in the level.
    static Enemies_G& Keeper() {
        const Node_ZHdl home(FindNode("GATEKEEPER")->GetHandle());
        return *AgentCast<Enemies_G>(EnemyGenerator()->GetDummyForNode(home)->GetMover()->Agent);
    }
    /// How far the keeper is from the wicket, along the path.
    static f32 KeepersWay() { return Keeper().GetMover()->GetPos().x - Place("AT_THE_WICKET").Where().x; }
};

TEST_F(Wicket, OpensOnlyForItsKeeper) {
    // Multiplying by the side lets one condition serve both directions. On the way back a distance
    // of -0.9 becomes 0.9, which is above 0.8, and it shrinks towards 0.1 as he comes near.
    for (const f32 side : {1.0f, -1.0f}) {
        ASSERT_TRUE(play.Until([&] { return KeepersWay() * side > 0.8f && IsShut(); }));
        Strip film(play, "wicket", 6);
        ASSERT_TRUE(play.Until([&] { return KeepersWay() * side < 0.1f; }));
        EXPECT_TRUE(IsOpen());
    }

    Keeper().OpenSas = false;
    // Waits until the keeper is away and the wicket is shut, so that only the hero could move it
    // in the next step.
    ASSERT_TRUE(play.Until([&] { return KeepersWay() > 0.8f && IsShut(); }));
    nib.PutAt(Place("AT_THE_WICKET") + Vec3f(-0.2f, -0.1f, 0));
    EXPECT_FALSE(play.Until([] { return !IsShut(); }, Play::FramesIn(0.8f)));
}

TEST_F(Wicket, APitInItsPlaceTripsOnlyAChargingEnemy) {
    FindNode("WICKET_LEAF")->Hide(false);
    Recast<FallVolumeAgent_G>("AT_THE_WICKET");
    const auto trips = [] { return Keeper().GetMover()->CurrentState == State::IMPACTENEMIES; };
    ASSERT_TRUE(play.Until([] { return KeepersWay() > 0.8f; }));
    // The wait also ends when he trips, so a wrong trip is noticed at once and not only after a
    // timeout.
    ASSERT_TRUE(play.Until([&] { return trips() || KeepersWay() < -0.8f; }));
    EXPECT_FALSE(trips());
    Keeper().ChargeAttack = true;
    EXPECT_TRUE(play.Until(trips));
}

/// A mission that records what enters one end volume, and when the hero leaves it.
struct Listener : MissionTemplate_G {
    // Joins the list of missions for as long as the listener lives. The destructor takes it out
    // again, so the list keeps no pointer to a dead object.
    explicit Listener(const EndMissionVolumeAgent_G& volume) : watched(volume) { Missions().Add(this); }
    ~Listener() override { Missions().Remove(Missions().Contains(this)); }
    // The list is handed out as const, and the cast makes it possible to add to it. The leading
    // colons are needed because this function hides the global one of the same name.
    static DynArray_Z<MissionTemplate_G*>& Missions() {
        return const_cast<DynArray_Z<MissionTemplate_G*>&>(::Missions().GetMissions());
    }

    // Calls for other end volumes add nothing. The words are joined in the order of the calls, so
    // the text shows who came first.
    void Note(const EndMissionVolumeAgent_G& end, const char* what) { heard += &end == &watched ? what : ""; }
    void EnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) override { Note(end, "hero "); }
    void ExitEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) override { Note(end, "left "); }
    void EnemyEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) override { Note(end, "enemy "); }
    void ObjectEnterEndMissionVolume(EndMissionVolumeAgent_G& end, Agent_Z&) override { Note(end, "thing "); }

    const EndMissionVolumeAgent_G& watched;
    std::string heard;
};

TEST_F(Wicket, AnEndVolumeInItsPlaceTellsEnemiesFromTheHero) {
    FindNode("WICKET_LEAF")->Hide(false);
    ASSERT_TRUE(play.Until([] { return KeepersWay() > 0.8f; }));
    const Listener missions(Recast<EndMissionVolumeAgent_G>("AT_THE_WICKET"));
    ASSERT_TRUE(play.Until([] { return KeepersWay() < -0.8f; }));
    // The text must match exactly: one entry by an enemy and none by the hero, who stays away.
    EXPECT_EQ(missions.heard, "enemy ");
}

TEST(EndVolumes, TellTheHeroFromTheThingThatHeCarries) {
    LevelPlay play("SHED");
    Hero nib(play);
    const Listener missions(Recast<EndMissionVolumeAgent_G>("TREMOR"));
    const Place end = Place("CRATE").Where() + Vec3f(0, 0.1f, 0.7f);
    MoveNode("TREMOR", end);
    nib.PutAt(Place("CRATE") + Vec3f(0, 0, -0.18f));
    ASSERT_TRUE(nib.Rest());
    nib.Press(Pad::X);
    ASSERT_TRUE(play.Until(nib.Carries("CRATE")) && play.Until(nib.IsIn(State::CARRYWAIT))) << nib;
    // Goes 0.6 beyond the middle of the volume, so that he and the crate both pass through it.
    // Either may enter first, but his leaving must come last.
    ASSERT_TRUE(nib.WalkTo(end + Vec3f(0, 0, 0.6f))) << nib;
    EXPECT_THAT(missions.heard, testing::AnyOf("thing hero left ", "hero thing left "));
}

TEST(Rewards, ADuckAppearsWhenTheNookIsWonAndTheCartonGoesAtTheNextCheck) {
    MissionPlay nook("ATTIC", "MISSION_CHECK1");
    nook.nib.PutAt({2.9f, 0, -2.75f}, {1, 0, 0});
    nook.play.Look("nook_before");
    EXPECT_FALSE(IsHidden("NOOK_CARTON"));
    EXPECT_TRUE(IsHidden("NOOK_DUCK"));
    ASSERT_TRUE(nook.WalkIn({1, 0, 0}) && nook.UntilWon() && nook.GoOn()) << nook;
    EXPECT_FALSE(IsHidden("NOOK_DUCK"));
    // The win alone shows the duck; the carton is asked about only after CheckUnlock has run,
    // since hiding it is left to that check.
    EXPECT_TRUE(nook.play.Run("CheckUnlock") && IsHidden("NOOK_CARTON"));
    nook.nib.PutAt({2.9f, 0, -2.75f}, {1, 0, 0});
    nook.play.Look("nook_after");
}

TEST(Cheers, ComeOnlyWhileTheRaceRuns) {
    MissionPlay race("GARDEN", "MISSION_TIMECOUNT1");
    Rewrite("HOME_STRAIGHT", "ONLYWHENMISSION GARDEN MISSION_TIMECOUNT1;INGAME_TEXT_NO_MAVIRON");
    Recast<EvenementVolAgent_G>("HOME_STRAIGHT"); // so that the volume hides when it fires
    // Walks through the volume from z 5.2 to 4.4 and tells by its hiding whether it fired. As it
    // stays hidden after that, the pass that must not fire has to come first.
    const auto firesAsHePasses = [&] {
        race.nib.PutAt({-8.15f, 0, 5.2f}, VEC3F_BACK);
        EXPECT_TRUE(race.nib.WalkTo({-8.15f, 0, 4.4f})) << race;
        return IsHidden("HOME_STRAIGHT");
    };
    EXPECT_FALSE(firesAsHePasses());
    ASSERT_TRUE(race.Start()) << race;
    EXPECT_TRUE(firesAsHePasses());
    race.play.Look("cheer");
}

TEST(Objectives, LeadToAWaitingMissionAndThenToTheThingThatItNeeds) {
    MissionPlay bulbs("GARDEN", "MISSION_SWITCH1");
    EXPECT_EQ(Smell_G::FindObjective(), Place("MISSION_COLLECTTRIGGER1").Where()) << "the closest to the door";
    bulbs.nib.PutAt({-3.5f, 0, 0}, {-1, 0, 0});
    bulbs.nib.Hold(Pad::Y);
    bulbs.play.Seconds(1.4f);
    bulbs.play.Look("scent_garden");
    bulbs.nib.LetGo();
    ASSERT_TRUE(bulbs.Start()) << bulbs;
    // Once the mission runs, the goal is the thing it needs and no longer the closest mission that
    // waits.
    EXPECT_EQ(Smell_G::FindObjective(), Place("BULBS").Where());
}
