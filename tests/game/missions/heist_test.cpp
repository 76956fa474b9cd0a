/*
 * Plays the heist in STUDY, a mission made up of two stations that have to be won in order within
 * one shared time. The first test plays both stations through, while most others start and win
 * them by direct calls, so that they reach the clock, a loss, a death or a change of level
 * quickly. Options and texts of the volume are changed before the mission starts, or before the
 * loss that they affect. LeaveSeconds then moves the end of the heist close, and GoOn takes the
 * game past what follows until play continues.
 */
#include "ActiveMissions_G.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "LevelData_G.h"
#include "MissionPlay.h"
#include "Mission_Heist.h"
#include "MusicManager_G.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "ScriptManager_G.h"
#include "Smell_G.h"
#include "SoundManager_Z.h"
#include "Strip.h"
#include "WinHeist.h"
#include <gmock/gmock.h>

namespace {

constexpr const char *First = "MISSION_SHOOTTARGET1", *Second = "MISSION_CONTROLPANEL1";

MissionDef_G& Station(const char* name) { return *ScriptMgr().GetMission("STUDY", name); }
InGamePlayer_G& HeroHud() { return *MissionTemplate_G::HeroHud(); }

struct Heist : testing::Test, MissionPlay {
    Heist() : MissionPlay("STUDY", "MISSION_HEIST1") {}

    Mission_Heist& Mission() const { return *Running<Mission_Heist>(); }
    bool Begin() { return Start(-VEC3F_FRONT); }
    // Changes the total time, not the time already run. After 50 of 200 seconds, a call with 16
    // adds 50 + 16 - 200 = -134, which makes the total 66 and leaves 16 seconds.
    void LeaveSeconds(f32 seconds) const {
        Mission().AddTime(Mission().GetMissionRunningTime() + seconds - Mission().GetTotalTime());
    }
    /// The distance from the station to where the scent leads.
    static f32 SniffMisses(const char* name) {
        // If there is no scent, the distance is measured from the origin. A missing scent
        // therefore shows up as a large miss, as long as the station isn't at the origin itself.
        return (Smell_G::FindObjective().value_or(VEC3F_NULL) - Place(name).Where()).GetNorm();
    }
    /// Whether the mission has its marker. While the heist is running, the markers of missions that don't belong to it
    /// wait below the floor.
    static bool IsMarked(const char* mission) {
        return FindNode(mission)->GetByName(Name_Z("IT_MARKER"), false).Get()->GetWorldTranslation().y > 0;
    }
    // Starts the station through its volume, so the hero doesn't have to walk there. The station
    // has to be active once the game has settled, which also catches a start that is refused.
    bool StartStation(const char* name) {
        MissionVolumeAgent_G::GetVolumeForMissionDef(Station(name))->StartMission(false);
        return play.Frames(3) && Settle() && IsMissionActive(Station(name));
    }
    // Declares the station won without playing it. The win isn't recorded at once, so this waits
    // for the record before the caller goes on to the next station.
    bool WinStation(const char* name) {
        return StartStation(name) && Missions().WinMission(&Station(name)) &&
               play.Until([=] { return Station(name).IsWon(); });
    }
};

TEST_F(Heist, OpensItsStationsOneAfterTheOtherAndLeadsToTheChase) {
    nib.PutAt({4.2f, 0, -0.9f}, -VEC3F_FRONT);
    play.Seconds(0.5f);
    play.Look("heist_outside");
    const s32 usualTune = MusicMgr().GetMusicZone();
    ASSERT_TRUE(EnterHeist(play, nib)) << *this;
    EXPECT_EQ(Mission().GetTotalTime(), 200);
    EXPECT_NE(MusicMgr().GetMusicZone(), usualTune);
    EXPECT_TRUE(Station(First).IsOpened() && !Station(Second).IsOpened());
    EXPECT_LT(SniffMisses(First), 0.2f);
    play.Seconds(0.5f);
    EXPECT_FALSE(IsMarked("MISSION_WIRECONNECT1") || IsMarked("MISSION_SEMAPHORE1"));
    play.Look("heist_start");

    ASSERT_TRUE(WinHeistGallery(play, nib) && GoOn()) << *this;
    // The win of the first station has added 30 seconds to the 200 of the start.
    EXPECT_EQ(Mission().GetTotalTime(), 230);
    play.Look("heist_middle");
    EXPECT_TRUE(Station(Second).IsOpened() && !Record().IsWon());
    EXPECT_LT(SniffMisses(Second), 0.2f);
    ASSERT_TRUE(WinHeistStrongbox(play, nib)) << *this;
    ASSERT_TRUE(play.UntilIn("RIDGE") && GoOn()) << *this;
    EXPECT_TRUE(IsMissionActive(MISSION_TYPE::CHASE));
    EXPECT_FALSE(Running() || Station(First).IsOpened() || Station(Second).IsRunning());
}

TEST_F(Heist, WarnsBeforeItsTimeIsOverAndCanBeTriedAgainAfterALoss) {
    ASSERT_TRUE(Begin() && StartStation(First)) << *this;
    menu.Press(Pad::Z);
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_THAT(MenuPlayer::Text(), testing::HasSubstr("Hit the three cards"))
        << "the page shows the station's task, not the heist's";
    play.Look("heist_page");
    menu.Press(Pad::B);
    // Each pair holds the seconds left and the factor that the clock should show for them. The
    // values 16 and 14 lie on both sides of a step from 1.2 to 1.6, and with 4 seconds left the
    // factor has reached 2.
    const std::pair<f32, f32> warnings[] = {{16, 1.2f}, {14, 1.6f}, {4, 2}};
    for (const auto& [left, factor] : warnings) {
        LeaveSeconds(left);
        play.Frame();
        EXPECT_NEAR(HeroHud().heist.Shown.seconds, left, 0.1f);
        EXPECT_EQ(HeroHud().heist.Shown.factor, factor);
    }
    // Leaves half as much time as has already run. After 40 seconds, 20 are left of a total of 60,
    // so two thirds are used up. The range below, 0.63 to 0.87, takes in this share and leaves
    // room for the frames in between.
    LeaveSeconds(Mission().GetMissionRunningTime() / 2);
    play.Look("heist_late");
    EXPECT_NEAR(HeroHud().mgJauge.Value, 0.75f, 0.12f);
    {
        // The block ends the film before the menu gets its own picture.
        Strip film(play, "heist_lost", 8);
        ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsRtcReallyStarted; })) << *this;
        EXPECT_TRUE(Missions().InputForbidden() && !Station(First).IsOpened() && !MenuPlayer::IsOpen());
        ASSERT_TRUE(UntilLost()) << *this;
    }
    play.Look("heist_menu");
    ASSERT_TRUE(menu.Choose("Again") && GoOn()) << *this;
    EXPECT_TRUE(IsActive() && Station(First).IsOpened() && !Station(First).IsRunning()) << *this;
    EXPECT_FALSE(IsHidden(First) || IsHidden("SLEEPER") || Missions().InputForbidden());
    EXPECT_TRUE(play.Until([&] { return Mission().GetEditedTotalTime() > 205; }))
        << "there is more time after a failure";
    nib.PutAt({0.6f, 0, -2.3f}, -VEC3F_FRONT);
    play.Look("heist_again");
    EXPECT_TRUE(IsHidden("PEA_CUP") && !IsHidden("BOOTH_CURTAIN1")) << "the gallery is ready again";
    // The backs are numbered from 1 to 27. A height below zero means that a back is under the
    // floor, so no card still shows its back from the lost try.
    for (s32 hook = 1; hook <= 27; ++hook)
        EXPECT_LT(Place(("CARD_BACK" + std::to_string(hook)).c_str()).Where().y, 0) << hook;

    // If the volume's text names no cutscene for a loss, the menu opens as soon as the time is up. If the player then
    // chooses "Continue", the hero can walk on.
    Rewrite("MISSION_HEIST1", "");
    LeaveSeconds(0.1f);
    // The short limit is part of the check: a cutscene before the menu would take longer than half
    // a second.
    ASSERT_TRUE(UntilLost(0.5f) && GoOn()) << *this;
    EXPECT_FALSE(Running() || Record().IsWon() || HeroHud().mgJauge.needToBeDrawn);
    EXPECT_TRUE(IsMarked("MISSION_WIRECONNECT1") && IsMarked("MISSION_SEMAPHORE1"));
    EXPECT_TRUE(nib.WalkTo(nib.Position() + VEC3F_FRONT * 0.3f)) << *this;
}

TEST_F(Heist, FadesInWhenNoChaseFollows) {
    // Replaces the chase's level as the destination. This has to happen before the last station is
    // won, since that win sends the hero on.
    Volume().Options.SuccessDestination.level.StrCpy("SHED");
    ASSERT_TRUE(Begin() && WinStation(First) && GoOn() && WinStation(Second)) << *this;
    EXPECT_TRUE(play.UntilIn("SHED") && play.Until([] { return Hud()->GetFadeState() == FADE::None; }, 10)) << *this;
}

TEST_F(Heist, ShowsItsClockDuringASemaphoreAndDoesNotTickWithoutATime) {
    // Lifts the rule that keeps the semaphore from starting while other missions run. Without
    // this, StartStation would fail during the heist.
    MissionVolumeAgent_G::GetVolumeType(MISSION_TYPE::SEMAPHORE, 0)->Options.PreventStart.Empty();
    ASSERT_TRUE(Begin() && StartStation("MISSION_SEMAPHORE1")) << *this;
    EXPECT_TRUE(play.Until([] { return HeroHud().mgJauge.needToBeDrawn; })) << *this;

    // The search returns the number of a track, and a negative number if the sound isn't playing.
    const auto ticks = [] {
        return gData.SoundMgr->FindTrack(Hud()->GetSound(HudSound::HeistTimer), {}, nullptr) >= 0;
    };
    LeaveSeconds(10);
    ASSERT_TRUE(play.Until(ticks, 5));
    // Takes away the whole total, so the heist has no time at all. The clock must then show 0 and
    // fall silent.
    Mission().AddTime(-Mission().GetTotalTime());
    EXPECT_TRUE(play.Until([&] { return !ticks() && HeroHud().heist.Shown.seconds == 0; }, Play::FramesIn(1.2f)))
        << "the sound of the last second may play to its end";
}

TEST_F(Heist, CanStartWithACutsceneAndAnotherCharacterAndRestartsAfterADeath) {
    Volume().Options.RtcStart.name.StrCpy("AWAKE");
    Volume().Options.ChangePerso.StrCpy("WICK");
    ASSERT_TRUE(Begin() && WinStation(First) && GoOn()) << *this;
    EXPECT_TRUE(ScriptMgr().IsCurrentPerso("WICK"));
    LeaveSeconds(30);
    // The death has taken effect only when the first station's win is gone. Checking the
    // announcement earlier could read the state before the restart.
    ASSERT_TRUE(Die() && play.Until([&] { return !Station(First).IsWon(); })) << *this;
    EXPECT_STREQ(Hud()->GetAnnouncement(), "The heist~Once more, from the start!");
    ASSERT_TRUE(GoOn()) << *this;
    EXPECT_TRUE(Station(First).IsOpened() && !Station(Second).IsOpened());
    EXPECT_GE(Mission().GetTotalTime(), 200);
}

TEST_F(Heist, RunsOnWhileAStationIsPlayedInAnotherLevel) {
    // The last station takes the hero to the shed. There, the volume of the switch mission stands in for the station's
    // own volume.
    const auto playInShed = [&] {
        // Both texts are rewritten right before their volumes start. The first sends the hero to
        // the shed, and the second ties the switch volume back to the station in STUDY.
        Rewrite(Second, "CHANGELEVEL SHED");
        Recast<MissionVolumeAgent_G>(Second).StartMission(false);
        if (!play.UntilIn("SHED")) return false;
        Rewrite("MISSION_SWITCH1",
                std::string("DONTASKFORSAVE;DESTINATIONLEVEL STUDY NIB;ORIGINMISSION STUDY ").append(Second));
        Recast<MissionVolumeAgent_G>("MISSION_SWITCH1").StartMission(false);
        // The switch volume belongs to a mission of another type than the station, so this
        // complaint is expected. Taking it is no failure: the station must run all the same.
        EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("Type de missions incompatibles"));
        return GoOn() && IsActive() && Station(Second).IsRunning();
    };
    ASSERT_TRUE(Begin() && WinStation(First) && GoOn() && playInShed()) << *this;
    LeaveSeconds(0.1f);
    ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsRtcReallyStarted; }) && UntilLost()) << *this;
    EXPECT_STREQ(CurrentLevel()->LevelName, "STUDY") << "the heist is lost in the level where it started";

    // The loss has brought the hero back to STUDY with both stations to be played again, so the
    // trip to the shed is repeated in full before the win.
    ASSERT_TRUE(menu.Choose("Again") && GoOn() && WinStation(First) && GoOn() && playInShed()) << *this;
    ASSERT_TRUE(Missions().WinMission(&Station(Second)) && play.UntilIn("RIDGE") && GoOn()) << *this;
    EXPECT_TRUE(Record().IsWon() && IsMissionActive(MISSION_TYPE::CHASE));
}

TEST_F(Heist, IsWonByAutoPlayLikeTheChase) {
    ASSERT_TRUE(Begin() && play.Run("SetAutoCompletion")) << *this;
    const MissionDef_G& chase = *ScriptMgr().GetMission("RIDGE", "MISSION_CHASE1");
    // Noted before the chase begins, so that a life lost at any point until its win would show.
    const s32 lives = ScriptMgr().PlayerSave.Lives;
    ASSERT_TRUE(play.Until([&] { return chase.IsWon(); }, Play::FramesIn(60)) && Record().IsWon()) << *this;
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives) << "the chaser doesn't catch a hero under AutoPlay";
}

TEST_F(Heist, IsRefusedWithoutItsStationsButCanBeLostWithoutItsCutscene) {
    const auto says = [&](const std::string& lack) {
        return play.TakeComplaints().find("MISSION_HEIST1 lacks " + lack) != std::string::npos;
    };
    Rewrite("MISSION_HEIST1", "RTCFAIL NOWHERE");
    ASSERT_TRUE(Begin() && says("the cutscene NOWHERE")) << *this;
    LeaveSeconds(0.1f);
    ASSERT_TRUE(UntilLost(0.5f) && GoOn()) << *this;
    // The stations stay in the level but move from the heist's volume to the root. The mission
    // must therefore miss them because of where they hang, not because they don't exist.
    for (const char* station : {First, Second}) {
        const Node_ZHdl node(FindNode(station)->GetHandle());
        node.Get()->Remove(true, true);
        FindNode("SUB_ROOT")->AddSon(node, true);
    }
    Volume().StartMission(true);
    EXPECT_TRUE(says("a station") && !Running() && GoOn()) << *this;
}

} // namespace
