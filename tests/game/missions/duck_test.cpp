/*
 * Rides a raft after a duck in MISSION_RAFT1 and checks how the ride is won, lost, given up,
 * restarted and refused. The fixture Duck opens the level DRAIN; a test then calls Start, paddles
 * to a given depth along z, and measures the hero's place and his distance to the duck. That
 * distance drives the losing tests: a hero who doesn't paddle falls behind until the ride is taken
 * from him and begins anew. Several tests change nodes, rafts or settings first, which has to
 * happen before Start.
 */
#include "CollisionVol_Z.h"
#include "DVXGameMgr_G.h"
#include "MissionPlay.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "States_G.h"
#include "Strip.h"
#include "V_RaftMove.h"
#include "VolumeWriter.h"
#include "WinRaft.h"
#include <gmock/gmock.h>

namespace {

struct Duck : testing::Test, MissionPlay {
    Duck() : MissionPlay("DRAIN", "MISSION_RAFT1") {}

    // A plain distance without a sign: it tells how far apart they are, not who is in front.
    f32 Lead() const { return nib.DistanceTo("DUCK"); }
    // A bell counts as raised when its world height is above 0; the index picks it among the
    // mission's STARTACTION objects.
    static bool IsUp(s32 bell, const MissionTemplate_G& mission) {
        return mission.GetObjectSonId(Name_Z("STARTACTION"), bell)->GetWorldTranslation().y > 0;
    }
    // Needs both the raft state and a place within 0.4 of the starting point, so a hero standing
    // on the bank there doesn't count.
    bool IsAtTheStart() const { return nib.GetState() == State::RAFT && nib.DistanceTo({-0.9f, 0, -2.4f}) < 0.4f; }
};

TEST_F(Duck, IsWonAtTheDrainAndLeavesTheHeroOnTheBank) {
    play.Look("duck_ring");
    {
        // The inner block destroys the strip right after the ride, so the menus that follow aren't
        // part of it.
        Strip film(play, "duck_ride", 40);
        ASSERT_TRUE(WinRaft(play, nib)) << *this;
    }
    ASSERT_TRUE(UntilMenu(MENU_TYPE::MissionSuccess)) << *this;
    play.Look("duck_won");
    // Checked while the success menu is still open, so the place to save must already be set
    // before the player confirms anything.
    EXPECT_LT((Profile().GetFirmPlace().position - Place("BESIDE_THE_DUCK").Where()).GetNorm(), 0.1f)
        << "a save would put him there";
    ASSERT_TRUE(GoOn() && UntilMenu(MENU_TYPE::TextInfos) && GoOn() && nib.Rest()) << *this;
    EXPECT_LT(nib.DistanceTo("BESIDE_THE_DUCK"), 0.1f) << *this;
    // A short walk shows that he is really on foot and can be steered again.
    EXPECT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0, 0, -0.3f))) << *this;
    play.Look("duck_after");
}

TEST_F(Duck, KeepsAheadRaisesTheBellsAndReturnsToTheCheckpointWithTheHero) {
    ASSERT_TRUE(Start() && IsAtTheStart()) << *this;
    play.Look("duck_start");
    EXPECT_FALSE(IsUp(0, *Running()));
    ASSERT_TRUE(PaddleDownTo(play, nib, 10.6f)) << *this;
    // Remembered at the checkpoint, to compare with the duck's place after the hero's death.
    const Vec3f duckAtCheckpoint = Place("DUCK").Where();
    play.Look("duck_middle");
    EXPECT_THAT(Lead(), testing::AllOf(testing::Gt(2.4f), testing::Lt(4)));
    EXPECT_LT((FindNode("DUCK")->GetWorldRotation() * VEC3F_FRONT).x, -0.1f) << "the duck heads into the bend";
    ASSERT_TRUE(PaddleDownTo(play, nib, 14)) << *this;
    EXPECT_TRUE(IsUp(0, *Running()) && IsUp(1, *Running()) && IsUp(2, *Running()));

    // He dies near z = 14, so z below 11 can only mean that he was brought back.
    const auto isBack = [&] { return nib.GetState() == State::RAFT && nib.Position().z < 11; };
    ASSERT_TRUE(Die() && play.Until(isBack)) << *this;
    play.Frames(3);
    EXPECT_NEAR(nib.Position().z, 10.4f, 0.4f);
    EXPECT_LT((Place("DUCK").Where() - duckAtCheckpoint).GetNorm(), 0.6f);
    EXPECT_TRUE(IsUp(1, *Running()));
    // At z = 14 all three bells were up. Back at the checkpoint, bell 1 stays raised but bell 2 is
    // down again, so the bells follow the checkpoint and not the farthest point reached.
    EXPECT_FALSE(IsUp(2, *Running()));

    // When the hero is on foot and far from all rafts, the ride starts again from the beginning. From then on, the
    // checkpoint doesn't count any more.
    ASSERT_TRUE(Settle()) << *this;
    // Taken out of the raft state before he is moved, so that he arrives on foot.
    nib.Mover().ForceCurrentState(State::WAIT);
    nib.PutAt({-2.6f, 0.1f, 14.6f});
    ASSERT_TRUE(play.Until([&] { return IsAtTheStart(); }, 10)) << *this;
    ASSERT_TRUE(Settle() && Die() && play.Until([&] { return IsAtTheStart(); })) << *this;
    // The start lies at z = -2.4 and the checkpoint near 10.4, so a value below 2 shows that the
    // duck went back to the beginning too.
    EXPECT_LT(Place("DUCK").Where().z, 2);
}

TEST_F(Duck, CanBeGivenUpAndStartedAgainWithARaftEachTime) {
    constexpr Vec3f Ashore(-1.5f, 0.1f, 4), InTheWater(0.6f, 0, 4.5f);
    for (s32 ride = 0; ride < 3; ++ride) {
        ASSERT_TRUE(Start() && IsAtTheStart()) << *this << " in ride " << ride;
        ASSERT_TRUE(PaddleDownTo(play, nib, 4)) << *this;
        // Ride 0 is given up on the raft, ride 1 on the bank and ride 2 in the water; each must
        // end beside the ring, and the next must find a raft again.
        if (ride > 0) nib.PutAt(ride == 1 ? Ashore : InTheWater);
        menu.Press(Pad::Start);
        ASSERT_TRUE(menu.Choose("Give up") && GoOn() && nib.Rest()) << *this;
        EXPECT_LT(nib.DistanceTo("MISSION_RAFT1"), 0.45f) << *this;
        // Walking off from there must not set the mission going again.
        EXPECT_TRUE(nib.WalkTo({1.7f, 0, -3.8f}) && !IsActive()) << "on his way to the gutter: " << *this;
    }
}

TEST_F(Duck, PutsTheHeroOnTheNearestRaftWhereverItStarts) {
    V_RaftMove& bark = *V_RaftMove::Of(FindNode("BARK")->GetAgent().Get());
    MoveNode("MISSION_RAFT1", {-0.1f, 0.2f, 6});
    // Puts the raft about 0.87 from the moved ring; the hero must end up on this one, within 0.8
    // of its place.
    bark.ResetAndSetPos({0.7f, 0.02f, 6.3f});
    ASSERT_TRUE(Start() && play.Seconds(0.5f)) << *this;
    EXPECT_TRUE(IsActive() && bark.IsControlledByPlayer(&nib.Mover())) << *this;
    EXPECT_LT(nib.DistanceTo({0.7f, 0, 6.3f}), 0.8f) << *this;
}

TEST_F(Duck, SwimsAwayFromASlowHeroWhoThenStartsAgain) {
    // Leaves and comes back so that he enters by the gutter's door, whose hinge is checked after
    // the restart.
    ASSERT_TRUE(play.GoTo("GUTTER") && play.GoTo("DRAIN"));
    ASSERT_TRUE(Start()) << *this;
    ASSERT_TRUE(play.Until([&] { return !IsHandedBack(); }, Play::FramesIn(10))) << *this;
    // Control is taken from him at a lead between 5.2 and 5.4.
    EXPECT_NEAR(Lead(), 5.3f, 0.1f);
    ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsPlayingRtc; })) << *this;
    play.Seconds(1);
    play.Look("duck_gone");
    ASSERT_TRUE(play.Until([&] { return IsHandedBack(); })) << *this;
    play.Look("duck_again");
    EXPECT_TRUE(IsActive() && IsAtTheStart() && !IsHidden("DUCK_HERSELF")) << *this;
    play.Seconds(1);
    EXPECT_GT(std::abs(FindNode("HINGE_TO_GUTTER")->GetRotation().y), 0.5f) << "the door through which he came is open";
    EXPECT_LT(Lead(), 4);
}

TEST_F(Duck, SwimsAwayAlsoInTheHardestGameWhenTheRideHasNoTimeLimit) {
    CollisionVol_Z& ring = *CollisionVol_Z::Of(FindNode("MISSION_RAFT1"));
    LoadRecord(ring, VolumeWriter{.boxes = {VolumeWriter::Box(VEC3F_NULL, {0.16f, 0.2f, 0.16f})},
                                  .numbers = {0, 0, 0, 0, 5},
                                  .agent = "MissionVolumeAgent_G"});
    Profile().GetConfig().difficulty = Difficulty::Nightmare;
    ASSERT_TRUE(Start()) << *this;
    EXPECT_TRUE(play.Until([&] { return !IsHandedBack(); }, Play::FramesIn(10))) << *this;
}

TEST_F(Duck, LetsASlowHeroStartAgainAtOnceWhenCutscenesAreOff) {
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && Start()) << *this;
    ASSERT_TRUE(play.Until([&] { return Lead() > 5; }, Play::FramesIn(10))) << *this;
    // He never paddles, so a lead that drops from over 5 to under 4 comes from the restart and not
    // from catching up.
    ASSERT_TRUE(play.Until([&] { return Lead() < 4; }, Play::FramesIn(2))) << *this;
    EXPECT_TRUE(GoOn() && IsActive() && IsAtTheStart()) << *this;
}

TEST_F(Duck, OffersAnotherTryInAMenuWhenThereIsNoCutscene) {
    Rewrite("MISSION_RAFT1", "OBJTT 823");
    // Goes 1.2 past the start, more than the 0.4 that IsAtTheStart allows, so the later check
    // proves that he was moved back.
    ASSERT_TRUE(Start() && PaddleDownTo(play, nib, -1.2f) && UntilLost()) << *this;
    EXPECT_THAT(MenuPlayer::Lines(), testing::ElementsAre("Again", "Quit"));
    ASSERT_TRUE(menu.Choose("Again") && play.Frames(5) && UntilStarted()) << *this;
    EXPECT_TRUE(IsAtTheStart()) << "his raft has come back with him: " << *this;
    EXPECT_LT(Lead(), 4);
}

TEST_F(Duck, DoesNotStartWithoutWhatItNeeds) {
    const auto isRefusedFor = [&](const char* lack) {
        EXPECT_TRUE(WalkIn() && !Running() && IsHandedBack()) << *this;
        EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr(std::string("MISSION_RAFT1 lacks ") + lack));
    };
    // Takes all three rafts named here out of the game, while their nodes stay in the level.
    for (const char* raft : {"BARK", "SARDINES", "ATLAS"})
        PlayedGame().Get()->UnRegisterFromGame(FindNode(raft)->GetAgent());
    isRefusedFor("a raft");
    PlayedGame().Get()->UnRegisterFromGame(FindNode("AT_THE_DRAIN")->GetAgent());
    FindNode("AT_THE_DRAIN")->SetAgent({});
    // The rafts are still gone at this point, yet the complaint must name the end volume.
    isRefusedFor("an end volume");
}

} // namespace
