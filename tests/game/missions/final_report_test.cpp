/*
 * Plays the end of the story: a last mission that sends the hero to the Major, the report itself,
 * and games in which the report is older than its mission. The first fixture lets a command win
 * what the report needs, takes one win back, and plays that mission to see which menus, cutscene
 * and page follow. The other tests begin in ATTIC and let him jump, walk or press a button there.
 * They share the mission records of the script manager and write to Story directly, so such a
 * change has to come before the step that is meant to notice it.
 */
#include "Light_Z.h"
#include "MissionPlay.h"
#include "MusicManager_G.h"
#include "RtcScriptAgent_G.h"
#include <gmock/gmock.h>

using testing::HasSubstr;

namespace {

struct Case {
    const char *level, *mission;
};
// GoogleTest finds this by argument-dependent lookup, so it must stay in the namespace of Case.
// Without it, a failing case is printed as raw bytes.
void PrintTo(const Case& row, std::ostream* out) { *out << row.level << " " << row.mission; }

MissionDef_G& Report() { return *ScriptMgr().GetMission("ATTIC", "MISSION_GOTO1"); }

/// All missions that come before the report to the Major are won, except the one that the test plays.
struct LastMissionBeforeTheReport : testing::TestWithParam<Case>, MissionPlay {
    LastMissionBeforeTheReport() : MissionPlay(GetParam().level, GetParam().mission) {
        play.Run("ForceUnLock MISSION ATTIC MISSION_GOTO1");      // wins all missions that it needs
        play.Run("UnlockRTC THIRST MISSION ATTIC MISSION_GOTO1"); // only the shed has this cutscene
        EXPECT_EQ(ScriptMgr().GetLogicAdvancement(), 1);
        // Taken back after the check above, which needs the full set of wins. The report is closed
        // too, so that winning the played mission is what has to open it.
        Record().Story.Won = Report().Story.Opened = false;
    }
    // Goes ahead through at most ten menus and stops at the one with the words, which stays open
    // for the caller to look at and close. A menu that doesn't open in time or won't go ahead ends
    // the search with false.
    bool UntilTold(const char* words) {
        const auto isTold = [&] { return MenuPlayer::Text().find(words) != std::string::npos; };
        for (s32 menus = 0; menus < 10; ++menus) {
            if (!play.Until(MenuPlayer::IsOpen, Play::FramesIn(20)) || !menu.UntilOpen()) return false;
            if (isTold()) return true;
            if (!menu.GoAhead()) return false;
        }
        return false;
    }
};

} // namespace

TEST_P(LastMissionBeforeTheReport, SendsTheHeroToTheMajorAndThePageRepeatsItUntilHeHasBeenThere) {
    EXPECT_FALSE(Report().IsOpened());
    if (!IsActive()) Volume().StartMission(true);
    ASSERT_TRUE(Settle()) << *this;
    ASSERT_TRUE(play.Run(std::string("WinCurrentMission ") + missionName) && UntilTold("the last job")) << *this;
    play.Look(std::string("last_mission_") + GetParam().level);
    ASSERT_TRUE(menu.GoAhead());
    // The result of the wait is itself compared: in SHED the cutscene has to start, and in the
    // other three levels the whole wait has to pass without one.
    EXPECT_EQ(play.Until([] { return RtcScriptAgent_G::IsPlayingRtc; }, Play::FramesIn(2.4f)),
              levelName == std::string("SHED"));
    ASSERT_TRUE(GoOn()) << *this;

    menu.Press(Pad::Z);
    ASSERT_TRUE(menu.UntilOpen());
    play.Look(std::string("last_page_") + GetParam().level);
    EXPECT_THAT(MenuPlayer::Text(), HasSubstr("The Major awaits your report"));
    menu.Press(Pad::B);
    ASSERT_TRUE(GoOn()) << *this;
    Report().Story.Won = true;
    menu.Press(Pad::Z);
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_THAT(MenuPlayer::Text(), Not(HasSubstr("Major")));
}
// One mission with a menu, one without, and two that lead to another level.
INSTANTIATE_TEST_SUITE_P(Any, LastMissionBeforeTheReport,
                         testing::Values(Case{"SHED", "MISSION_SWITCH1"}, Case{"GARDEN", "MISSION_SWITCH1"},
                                         Case{"DREAM", "MISSION_DREAM1"}, Case{"RIDGE", "MISSION_CHASE1"}));

struct TheMajor : testing::Test {
    /// Lets Nib jump into the ring, and waits until the cutscene is over.
    bool JumpIntoTheRing() {
        nib.PutAt(Place("PARADE_RING") + Vec3f(0, 0, 0.9f), -VEC3F_FRONT);
        nib.SteerTo("REPORT");
        nib.Press(Pad::A);
        return UntilFilmed();
    }
    bool UntilFilmed() {
        const bool isFilmed = play.Until(IsFilming);
        // Ends the steering that JumpIntoTheRing began, even when no cutscene has started.
        nib.LetGo();
        return isFilmed && play.Until([] { return !IsFilming(); }, Play::FramesIn(30));
    }
    /// Whether a menu or another cutscene follows.
    bool IsInterruptedAgain() {
        return play.Until([] { return MenuPlayer::IsOpen() || IsFilming(); }, Play::FramesIn(2));
    }
    static bool IsFilming() { return RtcScriptAgent_G::IsPlayingRtc; }

    // Stays the first member: members are built in the order of declaration, and the two below are
    // built from this one.
    LevelPlay play{"ATTIC", "ForceUnLock MISSION ATTIC MISSION_GOTO1"};
    Hero nib{play};
    MenuPlayer menu{play};
};

TEST_F(TheMajor, TellsThatTheGameIsWonAfterTheFirstReportAlone) {
    ASSERT_TRUE(JumpIntoTheRing() && menu.UntilOpen()) << nib;
    EXPECT_EQ(MenuManager_G::OfFirstGame()->GetKind(), MENU_TYPE::GameWon);
    EXPECT_TRUE(MusicMgr().IsPlayingRtcMusic()) << "no jingle interrupts it";
    EXPECT_THAT(MenuPlayer::Lines(), testing::ElementsAre("Continue", "Save"));
    ASSERT_TRUE(menu.Choose("Continue") && play.Until(nib.Stands()));
    EXPECT_TRUE(Report().IsWon());

    // A second report plays its cutscene again, but this time no menu may follow, since the win is
    // already recorded.
    nib.Press(Pad::X);
    ASSERT_TRUE(UntilFilmed()) << nib;
    EXPECT_FALSE(IsInterruptedAgain());
}

TEST_F(TheMajor, DoesntTellItToThoseWhoseReportIsOlderThanThePage) {
    ScriptMgr().GetMission("ATTIC", "MISSION_CHECK2")->Story.Won = true;
    play.Frames(2);
    ASSERT_TRUE(JumpIntoTheRing()) << nib;
    EXPECT_TRUE(Report().IsWon() && !IsInterruptedAgain());
}

TEST(OldSaves, DontAskForAReportThatWasMadeBeforeItWasAMission) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    ASSERT_TRUE(play.Run("ForceUnLock MISSION ATTIC MISSION_GOTO1"));
    ScriptMgr().GetMission("ATTIC", "MISSION_CHECK2")->Story.Won = true;
    ASSERT_TRUE(play.Run("CheckUnlock"));
    nib.PutAt({0.2f, 0, 2.9f}, -VEC3F_FRONT);
    ASSERT_TRUE(nib.WalkTo({0.2f, 0, 1}));
    EXPECT_TRUE(Report().IsWon() && !MenuPlayer::IsOpen()) << MenuPlayer::Text();

    const auto isLit = [] { return FindNode("SUB_ROOT")->GetLight()->Values.Ambient.x > 0.5f; };
    EXPECT_TRUE(play.Until(isLit));
    ASSERT_TRUE(play.GoTo("ATTIC"));
    // Asked at once, without a wait, so the light has to be set up with the level and not be
    // switched on later.
    EXPECT_TRUE(isLit()) << "the house still shines at the next visit";
}

TEST_F(TheMajor, TakesOnlyOneReportWhenTheButtonIsPressedTwice) {
    Report().Story.Won = true;
    // Loads the level again after the win is set, so that its objects start out with a report that
    // is already made.
    ASSERT_TRUE(play.GoTo("ATTIC"));
    nib.PutAt(Place("REPORT_AGAIN") + Vec3f(0, -0.1f, 0.4f), -VEC3F_FRONT);
    ASSERT_TRUE(nib.Rest());
    nib.Press(Pad::X);
    nib.Press(Pad::X);
    ASSERT_TRUE(play.Until(IsFilming)) << nib;
    // Cuts the cutscene short, so that a second press still waiting to be handled would start
    // another one within the wait below.
    RtcScriptAgent_G::GetPlaying()->End();
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_FALSE(play.Until(IsFilming, Play::FramesIn(2)));
}
