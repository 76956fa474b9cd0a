// Levels, missions and the rules that open them. The test defines them all; its disc defines none.
#include "Console_Z.h"
#include "EditorText_G.h"
#include "LevelData_G.h"
#include "LogicLevel_G.h"
#include "Missions_G.h"
#include "Play.h"
#include "Records.h"
#include "ScriptManager_G.h"
#include "TextPieces_G.h"
#include "TextVariables_G.h"
#include "TextWriter.h"
#include "UnLockEvents_G.h"
#include "UserDefine_Z.h"
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

// A disc whose user.tsc is blank, so each level, mission and rule in these tests comes from the
// tests themselves.
struct EmptyDisc : TemporaryFolder {
    EmptyDisc() {
        Write("user.tsc", "\n");
        for (const char* picture : {"OPENING.BNR", "ICON.TPL"}) {
            std::error_code absent;
            // With an error_code the copy doesn't throw, so an absent picture doesn't stop the
            // tests.
            std::filesystem::copy(std::filesystem::path(SAMPLE_DISC) / picture, path, absent);
        }
    }
};

/// Three levels, each with one mission as its goal.
struct Progress : testing::Test {
    // The members are built before this body runs, so the managers that it fills already belong to
    // the running play. The name set here is the one by which Goal and IsOpen find the level, and
    // {GOTO, 0} is found as MISSION_GOTO1, since names count from one.
    Progress() {
        for (const char* name : {"ATTIC", "SHED", "GUTTER"}) {
            LevelData_G& level = *ScriptMgr().AddLevelData();
            level.BigFileName.StrCpy(name);
            level.Advancement.AddMission({MISSION_TYPE::GOTO, 0}, false);
        }
        // Lets the tests write rules as text. The command's return value comes back through
        // InterpCommand, so Need tells whether the rule was accepted.
        gData.Cons->AddCommand("Need", [] { return UnlockEvents().AddUnlockEvent(*gData.Cons); });
    }
    static bool Need(const std::string& rule) { return gData.Cons->InterpCommand(("Need " + rule).c_str()); }
    static MissionDef_G& Goal(const char* level) { return *ScriptMgr().GetMission(level, "MISSION_GOTO1"); }
    static bool IsOpen(const char* level) { return ScriptMgr().GetLevelData(level)->Advancement.LevelOpened; }

    // Must stay above play: members are built in this order and destroyed in reverse, and play
    // uses the folder for as long as it lives.
    EmptyDisc disc;
    Play play{disc.path};
};

} // namespace

TEST_F(Progress, ALevelOpensWhenAllItsRulesHoldAndThenOpensItsMission) {
    // This rule is added before those of the level that it waits for. One pass in order would find
    // GUTTER still closed here, so the check has to come back to it.
    ASSERT_TRUE(Need("MISSION GUTTER MISSION_GOTO1 LEVEL GUTTER"));
    ASSERT_TRUE(Need("LEVEL GUTTER MISSION ATTIC MISSION_GOTO1"));
    ASSERT_TRUE(Need("LEVEL GUTTER MISSION SHED MISSION_GOTO1"));
    Goal("ATTIC").Story.Won = true;
    // Both rules for GUTTER must hold: with only ATTIC won, it stays closed.
    ScriptMgr().CheckUnlock(true);
    EXPECT_FALSE(IsOpen("GUTTER"));
    Goal("SHED").Story.Won = true;
    ScriptMgr().CheckUnlock(true);
    EXPECT_TRUE(IsOpen("GUTTER"));
    EXPECT_TRUE(Goal("GUTTER").IsOpened()) << "in the same check, although its rule comes first";

    ScriptMgr().ResetAdvancement();
    EXPECT_FALSE(IsOpen("GUTTER"));
    EXPECT_FALSE(Goal("GUTTER").IsOpened());
    // No rule names this mission and the fixture never added it, yet it can be looked up and is
    // open.
    EXPECT_TRUE(ScriptMgr().GetMission("SHED", "MISSION_CHECK24")->IsOpened());
}

TEST_F(Progress, ForcingAMissionOpenWinsWhatItNeedsEvenIfRulesNeedEachOther) {
    // These two rules form a circle, so neither mission could open by itself, and following the
    // needs of one must still come to an end.
    ASSERT_TRUE(Need("MISSION SHED MISSION_GOTO1 MISSION ATTIC MISSION_GOTO1"));
    ASSERT_TRUE(Need("MISSION ATTIC MISSION_GOTO1 MISSION SHED MISSION_GOTO1"));
    ASSERT_TRUE(Need("MISSION SHED MISSION_GOTO2 ALWAYS"))
        << "a mission that was never declared must not keep the check busy";
    UnlockEvents().ForceUnlock(Goal("SHED"));
    ScriptMgr().CheckUnlock(true);
    EXPECT_TRUE(Goal("ATTIC").IsWon());
    EXPECT_TRUE(Goal("ATTIC").IsOpened()) << "the mission that it needs was forced open, too";
    EXPECT_TRUE(Goal("SHED").IsOpened());
    EXPECT_FALSE(Goal("GUTTER").IsWon());
}

TEST_F(Progress, AnInvalidRuleIsRefused) {
    for (const char* rule : {"", "LEVEL CELLAR ALWAYS", "LEVEL SHED", "LEVEL SHED SOON", "ALWAYS ALWAYS",
                             "MISSION SHED MISSION_GOTO25 ALWAYS", "ABILITY FLYING ALWAYS"}) {
        EXPECT_FALSE(Need(rule)) << rule;
        // Emptying the complaints each time counts the lines of this rule alone: exactly one per
        // refusal.
        EXPECT_EQ(std::ranges::count(std::exchange(play.complaints, ""), '\n'), 1) << rule;
    }
    EXPECT_TRUE(UnlockEvents().GetRules().IsEmpty());
}

TEST_F(Progress, IsMeasuredByTheMissionsOfTheChapters) {
    EXPECT_EQ(ScriptMgr().GetLogicAdvancement(), 1) << "there are no missions to win";
    LogicLevel_G &first = *ScriptMgr().AddLogicLevel(), &second = *ScriptMgr().AddLogicLevel();
    first.LevelList.Add(ScriptMgr().GetLevelData("ATTIC"));
    // This mission belongs to a level of the chapter but isn't in LogicMissions, so it doesn't
    // count. One win out of the two listed missions gives 0.5; counting this one too would give a
    // third.
    first.LevelList[0]->Advancement.AddMission({MISSION_TYPE::COLLECT, 0}, false);
    first.LogicMissions.Add({LOGICMISSIONTYPE::TUTORIAL, &Goal("ATTIC")});
    second.LogicMissions.Add({LOGICMISSIONTYPE::WII, &Goal("SHED")});
    second.OpeningMission = &Goal("ATTIC");
    EXPECT_EQ(ScriptMgr().GetCurrentLogicLevel(), &first);
    Goal("ATTIC").Story.Won = true;
    EXPECT_EQ(ScriptMgr().GetLogicAdvancement(), 0.5f);
    EXPECT_EQ(ScriptMgr().GetCurrentLogicLevel(), &second);
}

TEST_F(Progress, TheThreeBestTimesAreKeptAndAnUntimedPlayTakesNoRank) {
    MissionDef_G& race = Goal("SHED");
    for (f32 time : {12.5f, 10.0f, 11.0f}) race.UpdateBestTimes(time, "NIB");
    // The list was 10, 11, 12.5. An equal time ranks behind the earlier one, so PEG gets index 1
    // and 12.5 drops out. The next 11 only equals the last place and gets -1.
    EXPECT_EQ(race.UpdateBestTimes(10, "PEG"), 1);
    EXPECT_EQ(race.UpdateBestTimes(11, "PEG"), -1);
    race.UpdateBestScore();
    EXPECT_THAT(race.BestTimes, ElementsAre(10, 10, 11));
    EXPECT_STREQ(race.BestNames[1], "PEG");
    // 75.5 seconds are 1 minute, 15 seconds and 50 hundredths.
    EXPECT_STREQ(MissionDef_G::DisplayTime(75.5f), "01:15:50");
}

TEST_F(Progress, TheThreeBestScoresAreKeptAndZeroIsAScore) {
    MissionDef_G& game = Goal("SHED");
    const auto finishWith = [&](s32 score) {
        game.CurrentScore = score;
        game.UpdateBestScore();
    };
    finishWith(0);
    EXPECT_THAT(game.BestScores, ElementsAre(0, MissionDef_G::NoScore, MissionDef_G::NoScore));
    // The list goes from 30, 0 to 30, 10, 0 and then 30, 20, 10; the 5 finds no place.
    for (s32 score : {30, 10, 20, 5}) finishWith(score);
    EXPECT_THAT(game.BestScores, ElementsAre(30, 20, 10));
}

TEST_F(Progress, TextsGetTheValuesOfTheirVariables) {
    TextVariables_G& variables = TextVariables();
    variables.AddTextVariable(Name_Z("level"), "the shed");
    variables.AddTextVariable(Name_Z("echo"), "{echo}");
    variables.AddTextVariable(Name_Z("job"), "sweep {level}");
    // Names match in either case. A value's own variables are filled in, but one that names itself
    // isn't expanded forever. An unknown name or an unclosed brace leaves the rest of the text as
    // it is.
    const struct {
        const char *text, *becomes;
    } Cases[] = {{"To {level}, {LEVEL}!", "To the shed, the shed!"},
                 {"{echo} {level}", "{echo} the shed"},
                 {"{job}, {job}", "sweep the shed, sweep t"},
                 {"{who} {level}", "{who} {level}"},
                 {"{level} {level", "the shed {level"},
                 {"{level}{level}{level}{level}", "the shedthe shedthe she"}};
    for (const auto& [text, becomes] : Cases) {
        // Room for 23 characters and the closing zero, which is where the two long cases are cut.
        char out[24];
        variables.UpdateVariableInBuffer(text, out);
        EXPECT_STREQ(out, becomes);
    }
}

TEST_F(Progress, TheTextOfAThingIsReadWordByWord) {
    UserDefine_Z text;
    LoadRecord(text, TextWriter{"speed \t 1.5f x;A 1 2 3 4 5;LONG " + std::string(70, 'o') + ";FAR 1e99"});
    std::vector<EditorLine> lines;
    for (const EditorLine& line : EditorLines(&text)) lines.push_back(line);
    ASSERT_EQ(lines.size(), 4u);
    // Word 0 is the first word of a line, and its case doesn't matter. This line has words 0 to 2,
    // so Has(3) is false.
    EXPECT_TRUE(lines[0].Is({"SPEED"}));
    EXPECT_EQ(lines[0].Number(1), 1.5f);
    EXPECT_FALSE(lines[0].Has(3));
    EXPECT_EQ(lines[1].Int(4), 4);
    // A word of 70 letters is cut to 63, and 1e99, which is too large for an f32, reads as 0.
    EXPECT_EQ(std::strlen(lines[2].Word(1)), 63u);
    EXPECT_EQ(lines[3].Number(1), 0);

    const TextPieces pages = PrecalcDecoupage("1*2*3*4*5*6*7*8*9");
    // There are nine parts but at most eight pieces, so the last piece keeps its star.
    ASSERT_EQ(pages.GetSize(), 8);
    EXPECT_EQ(pages[7], "8*9");
}
