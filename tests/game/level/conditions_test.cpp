/*
 * Checks that the rules written in a node's text hide, show or move things as the game changes. A
 * test writes rules with Rewrite and has them read again by GiveRules or Recast. It then causes a
 * change, by a frame, a console command or an event, and looks at where the node is or whether it
 * is hidden. Mission flags are set directly through ScriptMgr, so no mission has to be played.
 */
#include "ConditionVolumeAgent_G.h"
#include "IT_Condition.h"
#include "MissionDef_G.h"
#include "Restage.h"
#include "ScriptManager_G.h"

// Both levels get a mission of the same name. A rule with the plain name must therefore find the
// one in the played level, and #ATTIC# picks the other.
constexpr char Seedling[] = "LATE_SEEDLING",
               TwoMissions[] = "AddMISSION SHED MISSION_CHECK1\nAddMISSION ATTIC MISSION_CHECK1";

// The text has to be in place before SharedDataInit goes through the played game, or the rules
// that came with the level would be tested instead.
static void GiveRules(const std::string& rules) {
    Rewrite(Seedling, "CONDITION_OBJECT;" + rules);
    Conditions().Minimize();
    Conditions().SharedDataInit(PlayedGame());
}

TEST(Conditions, TheShedChangesOnceTheHeroHasBeenOnTheRoof) {
    LevelPlay play("SHED");
    EXPECT_FALSE(IsHidden("NOOK_BOARDS"));
    EXPECT_TRUE(IsHidden(Seedling));
    ASSERT_TRUE(play.GoTo("GUTTER") && play.GoTo("SHED"));
    EXPECT_TRUE(IsHidden("NOOK_BOARDS"));
    EXPECT_FALSE(IsHidden(Seedling));
}

TEST(Conditions, AVolumeFollowsTheUnlockRules) {
    LevelPlay play("SHED", TwoMissions);
    // Only the mission's Won flag changes between the two CheckUnlock runs, so the GUTTER half
    // can't be what makes the boards disappear.
    Rewrite("BEEN_ON_THE_ROOF", "OK MISSION ATTIC MISSION_CHECK1;NOTOK LEVEL GUTTER");
    ASSERT_TRUE(play.Run("CheckUnlock"));
    EXPECT_FALSE(IsHidden("NOOK_BOARDS"));
    ScriptMgr().GetMission("ATTIC", "MISSION_CHECK1")->Now().Won = true;
    ASSERT_TRUE(play.Run("CheckUnlock"));
    EXPECT_TRUE(IsHidden("NOOK_BOARDS"));

    Rewrite("BEEN_ON_THE_ROOF", "OK LEVEL NOWHERE");
    Recast<ConditionVolumeAgent_G>("BEEN_ON_THE_ROOF");
    EXPECT_NE(play.TakeComplaints().find("NOWHERE"), std::string::npos);
    EXPECT_TRUE(play.Run("CheckUnlock")); // doesn't report the unknown level again
}

TEST(Conditions, RulesHideAndShowInTheirOrder) {
    LevelPlay play("SHED", TwoMissions);
    ScriptMgr().GetMission("SHED", "MISSION_CHECK1")->Now() = {.Opened = true, .Won = true};
    // An empty state clears the flags: this mission is neither open nor won. That leaves the ATTIC
    // something to do, so HIDE_L_TODO ATTIC hides.
    ScriptMgr().GetMission("ATTIC", "MISSION_CHECK1")->Now() = {};
    // After this, the STUDY has no mission of the story left to win.
    for (const char* mission : {"MISSION_WIRECONNECT1", "MISSION_SEMAPHORE1", "MISSION_HEIST1"})
        ScriptMgr().GetMission("STUDY", mission)->Now().Won = true;
    FindNode("SILL")->Hide(false);
    // Rules are read from left to right. DEFAULTHIDE hides, then UNHIDE_M_WON shows the node again
    // because the SHED's mission is won. With STOP_L_OPEN SHED the list ends before the HIDE
    // behind it, so the node stays visible.
    const struct {
        const char* rules;
        bool hides;
        bool isLogged = false;
    } cases[] = {
        {"DEFAULTHIDE", true},
        {"DEFAULTHIDE;UNHIDE_M_WON MISSION_CHECK1", false},
        {"HIDE_M_WON #ATTIC#MISSION_CHECK1", false},
        {"HIDE_M_CLOSED #ATTIC#MISSION_CHECK1", true},
        {"HIDE_M_WONCLOSED MISSION_CHECK1", true},
        {"HIDE_M_OPEN MISSION_CHECK1;UNHIDE_P_PLAYER NIB", false},
        {"HIDE_LAUNCHED_FROM_STORY;UNHIDE_P_PLAYER WICK", true},
        {"STOP_L_OPEN SHED;HIDE_L_OPEN SHED", false},
        {"HIDE_O_HIDDEN SILL", true},
        {"HIDE_L_TODO ATTIC", true},
        {"HIDE_L_TODO STUDY", false},
        {"HIDE_M_RUNNING MISSION_CHECK1;HIDE_P_DIED;HIDE_LAUNCHED_FROM_MENU;HIDE_G_DEMO;HIDE_R_RUNNING INTRO", false},
        {"hide_l_open SHED;NOHIDE_L_OPEN SHED", false},
        {"DEFAULTHIDE;DONTHIDEUNHIDE;HIDE_L_OPEN SHED", false},
        {"HIDE_M_CLOSED MISSION_RACE1", false, true},
        {"TELEP_L_OPEN SHED NOWHERE", false, true},
        {"HIDE_L_OPEN NOWHERE", false, true},
    };
    for (const auto& each : cases) {
        // Many rows expect a visible node after a row that has hidden it, so each one starts from
        // the visible state.
        FindNode(Seedling)->UnHide(false);
        GiveRules(each.rules);
        play.Frame();
        EXPECT_EQ(IsHidden(Seedling), each.hides) << each.rules;
        EXPECT_EQ(!play.TakeComplaints().empty(), each.isLogged) << each.rules;
    }
}

TEST(Conditions, AnEventMovesAThingUnlessItIsPaused) {
    LevelPlay play("SHED", TwoMissions);
    IT_Condition& conditions = Conditions();
    const Node_ZHdl seedling(FindNode(Seedling)->GetHandle());
    const auto standsAfter = [&](const ConditionSet& event, const char* place) {
        conditions.CheckOneCondition(event);
        play.Frame();
        return (Place(Seedling).Where() - Place(place).Where()).GetNorm() < 0.001f;
    };
    GiveRules("TELEP_P_DIED x SILL;TELEP_M_START MISSION_CHECK1 BENCH");
    // The rule names the mission without a level and the SHED is played, so the start of the
    // ATTIC's mission of that name must move nothing.
    EXPECT_FALSE(
        standsAfter({ConditionEvent::MissionStarts, ScriptMgr().GetMission("ATTIC", "MISSION_CHECK1")}, "BENCH"));
    EXPECT_TRUE(
        standsAfter({ConditionEvent::MissionStarts, ScriptMgr().GetMission("SHED", "MISSION_CHECK1")}, "BENCH"));
    // The seedling stands at the BENCH now, so a move to the SILL would show. The event sent
    // during the pause has no effect, and the same event works once the pause is over.
    conditions.PauseConditionObject(seedling);
    EXPECT_FALSE(standsAfter({ConditionEvent::PlayerDied}, "SILL"));
    conditions.UnPauseConditionObject(seedling);
    EXPECT_TRUE(standsAfter({ConditionEvent::PlayerDied}, "SILL"));
}
