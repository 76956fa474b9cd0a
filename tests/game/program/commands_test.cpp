/*
 * Runs script command lines through the console and checks what they define, refuse or report.
 * Most tests work on a small set of definitions made before each test: a menu, two levels and one
 * character, with no level loaded until a test starts one. A line goes to the console, its result
 * says whether it was accepted, and the test then reads the script manager, the menu definitions,
 * the unlock rules or the debug switches to see what became of it. These are shared, global
 * objects, so the order of lines within a test matters: levels come before their missions, and
 * missions before the rules that name them. Messages from the console gather in the play object,
 * where tests count them.
 */
#include "DVXGameMgr_G.h"
#include "DebugSwitches_G.h"
#include "DialogGroup_G.h"
#include "Flags_G.h"
#include "GameCommands.h"
#include "LevelAgent_G.h"
#include "LevelData_G.h"
#include "LogicLevel_G.h"
#include "MenuDefinitions_G.h"
#include "Message_G.h"
#include "Player_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "UnLockEvents_G.h"
#include <gmock/gmock.h>
#include <set>

using testing::ElementsAre;

namespace {

// Repeats one word as often as asked, so that a line can have an exact number of arguments:
// ("PlayLevel", 2, "SHED") gives "PlayLevel SHED SHED". A count of zero or less leaves the bare
// command.
std::string WithWords(const char* command, s32 count, const char* word) {
    std::string line = command;
    while (count-- > 0) line += std::string(" ") + word;
    return line;
}

/// No level is loaded, and there is no HUD.
struct Definitions : testing::Test {
    bool Run(const std::string& line) { return gData.Cons->InterpCommandLine(line.c_str()); }
    void Define(std::initializer_list<const char*> lines) {
        // EXPECT rather than ASSERT lets the later lines run after a failure, and the complaints
        // so far are printed with the line that failed.
        for (const char* line : lines) EXPECT_TRUE(Run(line)) << line << "\n" << play.complaints;
    }
    // The order fixes the level indexes that tests use as plain numbers: Menu is 0, Garden is 1
    // and Cellar is 2. A level added ahead of these would break LaunchCurrent(1) and the linked
    // level 2 further down.
    void SetUp() override {
        Define({"AddLevel Menu menu02 0 100", "AddLevel Garden gdn 1 101.6", "AddLevel Cellar clr 1 102",
                "AddCharacter NIB"});
    }
    static MenuDefinitions_G& Menus() { return MenuDefinitions(); }

    // Must stay above play, which is built from the path of this disc. Members are built from top
    // to bottom and destroyed in reverse, so the disc also outlives the game that reads it.
    SampleDisc disc{"\n"};
    Play play{disc.path};
};

/// The number of things that scripts have defined.
s32 CountDefinitions() {
    // Adds everything up into one number that is compared before and after a refused line. An
    // addition of any counted kind shows, but a definition that is changed in place doesn't alter
    // the sum.
    const MenuDefinitions_G& menus = MenuDefinitions();
    s32 count = ScriptMgr().GetNbCharacters() + menus.ArrayLang.GetSize() + menus.LevelMenus.GetSize() +
                menus.LevelDemoMenus.GetSize() + menus.MpegMenus.GetSize() + menus.BriefData.GetSize() +
                menus.MultiGames.GetSize() + menus.Championships.GetSize();
    // A chapter counts once for itself and once for each of its missions, so an empty chapter left
    // behind by a refused line is noticed too.
    for (const LogicLevel_G* chapter : ScriptMgr().GetLogicLevels()) count += 1 + chapter->LogicMissions.GetSize();
    for (const LevelData_G* level : ScriptMgr().GetLevels())
        count += 1 + level->Rtcs.GetSize() + level->MaterialLibs.GetSize() + level->MusicIds.GetSize() +
                 s32(level->Advancement.GetMissions().size());
    return count;
}

} // namespace

TEST(Commands, ABadLineIsRefusedWithOneMessageAndChangesNothing) {
    // A level, a chapter and a valid mission exist, so that a line below can be wrong in one word
    // alone. In "ADDLogicMission CHAPTER NAP SHED MISSION_GOTO1 1", for instance, the chapter, the
    // level and the mission are all found, and NAP has to cause the refusal.
    LevelPlay play("SHED", "AddLogicLevel CHAPTER 1 SHED\nAddMISSION SHED MISSION_GOTO1");
    std::vector<std::string> lines = {"AddLevel LONG NINELETTERS 1 1",
                                      "AddMaterialLib NOWHERE PIC LIBS LOADING",
                                      "AddLevelRTC NOWHERE INTRO",
                                      "AddLevelMPEG NOWHERE NIB",
                                      "AddRTC NOWHERE INTRO INGAME NOCHECK",
                                      "AddRTC ALL NINELETTERS INGAME NOCHECK",
                                      "AddMUSIC NOWHERE ATTIC",
                                      "AddMISSION SHED MISSION_NAP1",
                                      "AddMISSION SHED MISSION_GOTO2 ALL 0 0 NOWHERE",
                                      "AddCharacter TWELVELETTERS",
                                      "AddLevelMenu There NOWHERE NIB",
                                      "AddBriefingINFOS BRIEF WON SHED MISSION_GOTO9",
                                      "AddLogicLevel ALONE",
                                      "ADDLogicMission NOTHING HEIST SHED MISSION_GOTO1 1",
                                      "ADDLogicMission CHAPTER NAP SHED MISSION_GOTO1 1",
                                      "ADDLogicEndMission CHAPTER SHED MISSION_GOTO9",
                                      "ADDLogicOpeningMission CHAPTER NOWHERE MISSION_GOTO1",
                                      "PlayLevel NOWHERE",
                                      "PlayLevel ATTIC NOBODY",
                                      "PlayLevel SHED NIB NONE NONE ATTIC",
                                      "PlayLevelMulti ATTIC NIB NOBODY",
                                      "ChangeCurrentPerso NOBODY",
                                      "SetGameLogicAgent SHED Agent_Z",
                                      "SetGameLogicAgent ATTIC GameLogicAgent_G",
                                      "ReplacePLayer ATTIC",
                                      "GotoDummyName NOWHERE",
                                      "LoadMissionData ATTIC X",
                                      "STARTMission 0 FALSE",
                                      "StartMissionVolume 999999",
                                      "LAUNCHMission 0",
                                      "ContinueAfterMission X",
                                      "TeleportToMission 0",
                                      "WinCurrentMission MISSION_GOTO9",
                                      "AskMenuSave 999999",
                                      "AskMenuSave 0 MENU_NAP",
                                      "AskFailureMenu 999999",
                                      "DPlayRtc INTRO",
                                      "StackPlayRtc ATTIC INTRO",
                                      "WaitEndRtc ATTIC",
                                      "PreLoadingRTC INTRO NOWHERE",
                                      "StartPreLoadedRTC INTRO NOWHERE",
                                      "BlocFader ATTIC",
                                      "SetAutoCompletion NOWHERE",
                                      "MakeAllBF NOPERSO NOWHERE",
                                      "MakeRTCBF NOWHERE"};
    // Adds the lines with a wrong number of words for each registered command, so a new command is
    // covered without a change here. One that needs 2 words is tried with 1, and an exact one that
    // takes up to 3 is tried with 4.
    for (const GameCommand* command : GetGameCommands()) {
        // A command that needs no arguments can't be given too few: the count would be -1, which
        // yields the bare and valid command.
        if (command->GetLeastArguments() > 0)
            lines.push_back(WithWords(command->name, command->GetLeastArguments() - 1, "SHED"));
        // Only exact commands refuse surplus words, so the others aren't tried with too many.
        if (command->isExact) lines.push_back(WithWords(command->name, command->GetMostArguments() + 1, "SHED"));
    }

    const s32 defined = CountDefinitions();
    const Player_G* const hero = MainPlayer();
    for (const std::string& line : lines) {
        SCOPED_TRACE(line);
        EXPECT_FALSE(play.Run(line));
        // Each message ends in one line break, so counting these counts messages. The expected 1
        // holds for each line only because taking the complaints also empties them.
        EXPECT_EQ(std::ranges::count(play.TakeComplaints(), '\n'), 1);
        // ASSERT from here on, because the lines share one game: once a line has changed
        // something, the results of those after it would mean little.
        ASSERT_EQ(CountDefinitions(), defined);
        ASSERT_EQ(MainPlayer(), hero);
        ASSERT_EQ(gData.Cons->NbPushedCommand(), 0);
        // A refused line must not leave the game paused or the console waiting either, since that
        // would hold up whatever script comes next.
        ASSERT_FALSE(ScriptMgr().IsPaused() || gData.Cons->IsFlagEnable(ConsoleFlag::Wait));
    }
}

TEST_F(Definitions, AnUnknownNameIsLeftOutAndReportedWhenALineWorksWithoutIt) {
    Define({"AddLogicLevel HOUSE 1 GDN NOWHERE CLR", "AddMultiGame RACE 1 1 1 NOWHERE GDN",
            "AddLevelMenu There GDN NIB MISSION GDN MISSION_GOTO9", "AddLevelDemoMenu There GDN A B C",
            "AddMaterialLib GDN NINELETTERS LIBS\\ LOADING", "AddMUSIC GDN TUNE OTHER"});
    // Each of the six lines has one part that can't be used, and each was accepted by Define, so a
    // message doesn't imply a refusal.
    EXPECT_EQ(std::ranges::count(play.complaints, '\n'), 6) << play.complaints;
    const LevelData_G &garden = *ScriptMgr().GetLevelData("GDN"), &cellar = *ScriptMgr().GetLevelData("CLR");
    // NOWHERE stood between the two levels and leaves no gap or null entry: the list closes up and
    // keeps its order.
    EXPECT_THAT(ScriptMgr().GetLogicLevel(0)->LevelList, ElementsAre(&garden, &cellar));
    EXPECT_THAT(Menus().MultiGames[0].Levels, ElementsAre(&garden));
    // The mission MISSION_GOTO9 doesn't exist, so the menu entry loses its mission but still
    // starts the level.
    EXPECT_STREQ(Menus().LevelMenus[0].GetCommand(), "PlayLevel GDN NIB");
    // Of the names A, B and C the command keeps the first two.
    EXPECT_STREQ(Menus().LevelDemoMenus[0].GetCommand(), "PlayLevelMulti GDN A B");
    // A material library's name is cut to its first eight letters. The same word as the file name
    // of a level or of a cutscene makes the whole line fail, as the list of bad lines above shows.
    EXPECT_STREQ(garden.MaterialLibs[0].FileName, "NINELETT");
    EXPECT_EQ(garden.MusicIds.GetSize(), 1);
}

TEST_F(Definitions, ALevelStartsByItsNameEvenIfThatIsTheCodeOfAnother) {
    // The new level's code equals the name of level 1 when case is ignored, so a lookup by
    // "garden" could find either. Yard has index 3, and the launch of index 1 must still end in
    // Garden.
    Define({"EnableBF Read", "AddLevel Yard garden 1 103"});
    LevelAgent().LaunchCurrent(1);
    ASSERT_TRUE(play.Until([] { return CurrentLevel() != nullptr; }));
    EXPECT_STREQ(CurrentLevel()->LevelName, "Garden");
    ASSERT_TRUE(Run("PlayLevel CLR"));
    // The request for CLR is still pending here. The next level is replaced by index 1 and the
    // change is sent by hand, so GDN must win over CLR, and within 5 frames.
    LevelAgent().SetNextLevel(1, "");
    LevelAgent().characterName.StrCpy("NIB");
    LevelAgent().Send(msg_change_level, &LevelAgent());
    EXPECT_TRUE(play.Until([] { return CurrentLevel() == ScriptMgr().GetLevelData("GDN"); }, 5));
}

TEST_F(Definitions, NoCommandCrashesWithoutALevelOrAHud) {
    Define({"EnableBF Read"});
    // One word is a valid level code, the other the lowest 32-bit integer, which has no positive
    // counterpart and is far outside any index range. Each command gets just as many words as it
    // needs, so it isn't turned away for their number. The results are ignored: getting to the end
    // is the whole check.
    for (const char* word : {"GDN", "-2147483648"})
        for (const GameCommand* command : GetGameCommands())
            if (std::string_view(command->name) != "CreatGlobalInGameDatas")
                Run(WithWords(command->name, command->GetLeastArguments(), word));
}

TEST_F(Definitions, TheFirstLevelIsTheMenuAndGetsNoSharedCutscene) {
    // The words are in mixed case on purpose. ALL hands the cutscene to the levels, and an unknown
    // kind such as "whatever" is taken as InGame instead of being refused.
    Define({"AddRTC all OUTRO ingameactivplayer ASYNCCHECKHANDLES", "AddRTC cellar DARK whatever NOCHECK"});
    const LevelData_G &menu = *ScriptMgr().GetLevelData(0), &garden = *ScriptMgr().GetLevelData("GDN");
    // Index 0 alone makes a level the menu; no word in its AddLevel line says so. The cutscene for
    // ALL passes it by, hence the empty list.
    EXPECT_TRUE(menu.MenuLevel && !menu.InAllLevelsBuild && menu.Rtcs.IsEmpty());
    EXPECT_STREQ(garden.BigFileName, "GDN");
    // The text id was given as 101.6 and is rounded to the nearest whole number, not cut to 101.
    EXPECT_EQ(garden.NameTextId, 102);
    // A level is found by its name here and by its code below; both serve as the key.
    const LevelRtc& shared = *ScriptMgr().GetLevelRtc("OUTRO", "Garden");
    EXPECT_TRUE(shared.Shared && shared.CheckHandles && shared.kind == LevelRtc::PlayerActive);
    EXPECT_EQ(ScriptMgr().GetLevelRtc("DARK", "CLR")->kind, LevelRtc::InGame);
    EXPECT_EQ(ScriptMgr().GetLevelRtc("DARK", "GDN"), nullptr);
}

TEST_F(Definitions, AMissionExistsOnThePlatformsThatItsWordsAddUpTo) {
    // The masks follow from the pairs: PC_GC is 9 and GC_WII is 24, which share the 8 of GC and
    // leave 1 for PC and 16 for WII. The values are added, not combined bit by bit, so ALL_PC is
    // 31 + 1 = 32 and no longer contains the bits of ALL. No words at all mean 31, and lower-case
    // words count for nothing.
    const std::pair<const char*, u32> cases[] = {{"", 31},       {"PC_GC", 9},   {"PS2", 4},
                                                 {"GC_WII", 24}, {"ALL_PC", 32}, {"gc", 0}};
    for (s32 number = 1; const auto& [words, mask] : cases) {
        const std::string name = "MISSION_GOTO" + std::to_string(number++);
        ASSERT_TRUE(Run("AddMISSION GDN " + name + " " + words));
        EXPECT_EQ(ScriptMgr().GetMission("GDN", name.c_str())->PlatformMask, mask) << words;
    }
    // The name is declared twice, in different case. The first declaration stays: 2.5 becomes 3
    // and 49.5 becomes 50 by rounding, and the 7 and PS2 of the second one are ignored. CLR is
    // stored as its level index, 2.
    Define({"AddMISSION GDN mission_heist24 ALL 2.5 49.5 CLR", "AddMISSION GDN MISSION_HEIST24 PS2 7",
            "AddMISSION GDN MISSION_CHECK1 PS2 7"});
    const MissionDef_G& heist = *ScriptMgr().GetMission("GDN", "MISSION_HEIST24");
    EXPECT_EQ(std::tuple(heist.DeclaredNumber, heist.PointsReward, heist.LinkedLevel), std::tuple(3, 50, 2));
    for (const char* declaredBefore : {"MISSION_HEIST24", "MISSION_CHECK1"})
        EXPECT_TRUE(ScriptMgr().GetMission("GDN", declaredBefore)->IsMissionOnCurrentPlateform()) << declaredBefore;
}

TEST_F(Definitions, GoingToAMissionOpensItOnlyThroughItsRules) {
    Define({"AddMISSION GDN MISSION_GOTO1", "AddMISSION GDN MISSION_GOTO2",
            "UnlockNeed MISSION GDN MISSION_GOTO2 MISSION GDN MISSION_GOTO1"});
    const MissionDef_G &first = *ScriptMgr().GetMission("GDN", "MISSION_GOTO1"),
                       &second = *ScriptMgr().GetMission("GDN", "MISSION_GOTO2");
    // The second mission needs the first to be won, so going to it wins the first on the way.
    // Going back afterwards takes that win away again, and as no rule opens the first mission, it
    // is left closed.
    ASSERT_TRUE(Run("TeleportToMission " + std::to_string(second.GetNumber())));
    EXPECT_TRUE(first.IsWon() && second.IsOpened());
    ASSERT_TRUE(Run("TeleportToMission " + std::to_string(first.GetNumber())));
    EXPECT_FALSE(first.IsWon() || first.IsOpened());
}

TEST_F(Definitions, AnOpenedLevelIsAnnouncedWhenItHasATextAndHadToBeEarned) {
    Define({"AddMISSION GDN MISSION_GOTO1", "UnlockNeed LEVEL GDN ALWAYS", "UnlockTT 7 LEVEL GDN",
            "UnlockNeed LEVEL CLR MISSION GDN MISSION_GOTO1", "UnlockTT 8 LEVEL CLR",
            "UnlockNeed ABILITY LONGJUMP LEVEL CLR", "UnlockRTC DOOR LEVEL CLR",
            "UnlockPlayMission MISSION GDN MISSION_GOTO1 LEVEL CLR"});
    // Rules are kept in the order of their UnlockNeed lines, so index 1 is the one for CLR. The
    // UnlockTT, UnlockRTC and UnlockPlayMission lines add to the rule that exists for the same
    // target and create none, or the index would be off.
    const UnlockRule_G& cellar = UnlockEvents().GetRules()[1];
    EXPECT_STREQ(cellar.RtcName, "DOOR");
    EXPECT_EQ(cellar.PlayMission, ScriptMgr().GetMission("GDN", "MISSION_GOTO1"));
    const auto announced = [] {
        std::vector<s32> texts;
        for (const UnlockRule_G& rule : UnlockEvents().GetRules())
            if (rule.JustUnlocked) texts.push_back(rule.TextId);
        return texts;
    };
    // Setting the flag opens nothing by itself; the rules are looked at only in CheckUnlock.
    ScriptMgr().GetMission("GDN", "MISSION_GOTO1")->Story.Won = true;
    ScriptMgr().CheckUnlock(false);
    // GDN has text 7 but was open from the start, so it isn't announced, while CLR with text 8 had
    // to be earned. The ability depends on CLR, and one check settles both, although CLR opens
    // only during it.
    EXPECT_THAT(announced(), ElementsAre(8));
    EXPECT_EQ(ScriptMgr().UnlockFlags, u32(Ability::LongJump));
    // A second check with nothing new clears the marks of the first, so an announcement lasts
    // until the next check.
    Define({"CheckUnlock"});
    EXPECT_THAT(announced(), testing::IsEmpty());
}

TEST_F(Definitions, NightmareOpensWhenAllIsWonAndACheatOpensEverything) {
    Define({"AddMISSION GDN MISSION_COLLECT1", "AddMISSION CLR MISSION_COLLECT1",
            "UnlockNeed DIFFICULTY MODE_NIGHTMARE ALLMISSIONS"});
    // A reference, so the expectations below read the live setting. It is cleared first because
    // the test must see it change.
    bool& nightmareIsOpen = Profile().GetConfig().difficultiesOpen[3];
    nightmareIsOpen = false;
    for (const char* level : {"GDN", "CLR"}) {
        // Checked before each win: on the second pass GDN is won and CLR is not, which shows that
        // one of two missions isn't enough.
        EXPECT_FALSE(nightmareIsOpen);
        ScriptMgr().GetMission(level, "MISSION_COLLECT1")->Story.Won = true;
        Define({"CheckUnlock"});
    }
    EXPECT_TRUE(nightmareIsOpen);

    Define({"UnlockAll"});
    const MissionDef_G& last = *ScriptMgr().GetMission("CLR", "MISSION_COLLECT1");
    // This mission was won in the loop above, yet it isn't won now: the cheat opens everything and
    // doesn't keep that win.
    EXPECT_TRUE(last.IsOpened() && !last.IsWon() && ScriptMgr().GetLevelData("CLR")->Advancement.LevelOpened);
}

TEST_F(Definitions, MenusChaptersAndChampionshipsAreKept) {
    Define({"AddMISSION GDN MISSION_GOTO1", "AddMISSION CLR MISSION_GOTO1", "AddLevelMenu Alone GDN NIB",
            "AddLevelMenu Together GDN NIB NOB MISSION GDN MISSION_GOTO1", "AddLangDefine 5 6 7 8 GERMAN",
            "AddLangDefine 1 1 1 1 english", "AddChampionShip SPRING 1 2 3 A B", "AddChampionShip FALL 1 2 3 C",
            "AddComboChampionship YEAR 1 2 3", "AddMultiGame RACE 1 2 3 CLR GDN", "AddBriefingINFOS B1 12 MAP",
            "AddBriefingINFOS B1 WON GDN MISSION_GOTO1", "AddBriefingINFOS B1 0 CLR MISSION_GOTO1",
            "AddLogicLevel HOUSE 1 GDN CLR", "ADDLogicMission HOUSE slide GDN MISSION_GOTO1 1",
            "ADDLogicMission HOUSE HEIST CLR MISSION_GOTO1 2", "ADDLogicOpeningMission HOUSE GDN MISSION_GOTO1"});
    MissionDef_G *first = ScriptMgr().GetMission("GDN", "MISSION_GOTO1"),
                 *second = ScriptMgr().GetMission("CLR", "MISSION_GOTO1");

    // One character makes a PlayLevel line, two make a PlayLevelMulti line.
    EXPECT_STREQ(Menus().LevelMenus[0].GetCommand(), "PlayLevel GDN NIB");
    EXPECT_STREQ(Menus().LevelMenus[1].GetCommand(), "PlayLevelMulti GDN NIB NOB");
    EXPECT_EQ(Menus().LevelMenus[1].Mission, first);
    // The second of the four numbers is the text language, hence 6. The language's name gives the
    // code, and "english" in lower case gets -1.
    EXPECT_EQ(std::tuple(Menus().ArrayLang[0].TextLanguage, Menus().ArrayLang[0].Code, Menus().ArrayLang[1].Code),
              std::tuple(6, 4, -1));
    // A combined championship takes the games of those defined before it, in their order: A and B
    // from SPRING, then C from FALL.
    EXPECT_TRUE(std::ranges::equal(Menus().GetChampionship(Name_Z("YEAR"))->Games,
                                   std::array{Name_Z("A"), Name_Z("B"), Name_Z("C")}));
    EXPECT_EQ(Menus().GetMultiGame(Name_Z("RACE"))->Levels[1], ScriptMgr().GetLevelData("GDN"));
    // Three lines with the same name B1 fill one briefing. Each sets its own part, and the 0 in
    // the last line doesn't overwrite the 12 of the first.
    ASSERT_EQ(Menus().BriefData.GetSize(), 1);
    const Brief& brief = Menus().BriefData[0];
    EXPECT_EQ(std::tuple(brief.Number, brief.MissionToWin, brief.OtherMission), std::tuple(12, first, second));

    const LogicLevel_G& house = *ScriptMgr().GetLogicLevel(0);
    EXPECT_EQ(house.LogicMissions[0].Type, LOGICMISSIONTYPE::SLIDE);
    EXPECT_EQ(ScriptMgr().GetLogicLevelForMission(second), &house);
    // The chapter waits for its opening mission and works this out when asked, so the win below
    // counts at once without CheckUnlock.
    EXPECT_FALSE(house.IsOpened());
    first->Story.Won = true;
    EXPECT_TRUE(house.IsOpened());
    // One of the two missions is won. The closing numbers 1 and 2 of their lines don't act as
    // weights, or this would be a third.
    EXPECT_EQ(ScriptMgr().GetLogicAdvancement(), 0.5f);
}

TEST_F(Definitions, ChampionshipsDontDoubleForEver) {
    Define({"AddChampionShip SPRING 1 2 3 A"});
    // Each combination gathers the games of all championships so far, itself included the next
    // time: 1, then 2, 4 and so on. The tenth line takes 512, and the eleventh, which would take
    // 1024, has to be refused.
    for (s32 games = 1; games <= 512; games *= 2) Define({"AddComboChampionship YEAR 1 2 3"});
    EXPECT_FALSE(Run("AddComboChampionship YEAR 1 2 3"));
}

TEST_F(Definitions, ADialogTakesItsTextsInTurnAndThenWaitsForItsPeriod) {
    Define({"AddIngameDiaLoG OUCH 0.5 1 1 0.2 4 330 331 332"});
    DialogGroup_G& group = *ScriptMgr().GetDialogGroups().back();
    const s32 first = group.GetTT();
    // Where the round starts is left open, so the three texts are compared as a set. The fourth
    // call begins the round again with the first text.
    EXPECT_EQ((std::set{first, group.GetTT(), group.GetTT()}), (std::set{330, 331, 332}));
    EXPECT_EQ(group.GetTT(), first);
    EXPECT_EQ(group.GetLastTT(), first);

    group.RestartTimer();
    // The period in the definition is 4 seconds. The timer is still running after 3.5 and has run
    // out after 4.5, which leaves half a second either way for the length of a frame.
    ASSERT_TRUE(play.Seconds(3.5f));
    EXPECT_GT(group.Timer, 0);
    ASSERT_TRUE(play.Seconds(1));
    EXPECT_LE(group.Timer, 0);
    EXPECT_FLOAT_EQ(group.Delay, 0.2f);
}

TEST_F(Definitions, DebugSwitchesAnswerToTheirShortForms) {
    Define({"pi", "DeBugCreatureUD", "DeBugCreatureState", "CameraMouseControl", "DebugLevelMusic b",
            "GotoDummyTeleport 12", "CheatNoRtc on", "MENUDialog whatever", "VOID"});
    EXPECT_TRUE(gDebug.PlayerInvincible && gDebug.DebugCreatureState && gDebug.LevelMusicB && gDebug.CheatNoRtc);
    EXPECT_FALSE(gDebug.DebugCreatureUD || gDebug.CameraMouseControl || gDebug.LevelMusicA);
    EXPECT_EQ(gDebug.DummyToGo, 12);
    EXPECT_TRUE(gData.Cons->IsVar("CHEAT_NO_RTC"));

    // ON in capitals sets the switch, so it stays on here although it was on before. Any other
    // spelling flips it: "on" switched it on above, when it was off, and switches it off below. A
    // dummy given by a word instead of a number is marked by a special value.
    Define({"cnr ON", "GotoDummyTeleport RUG"});
    EXPECT_TRUE(gDebug.CheatNoRtc);
    EXPECT_EQ(gDebug.DummyToGo, DebugSwitches_G::DummyByName);
    Define({"cnr on"});
    // The console variable must follow the switch both ways, as scripts can test it.
    EXPECT_FALSE(gDebug.CheatNoRtc || gData.Cons->IsVar("CHEAT_NO_RTC"));
}
