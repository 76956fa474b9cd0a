/*
 * Plays the game's menus as a player would, with presses, console commands and window events, and
 * checks the lines shown and the state they leave behind. The tests of the main menu load MENU02
 * themselves, while those on MenusInALevel begin in the shed with one mission declared. A typical
 * test opens a page, waits for it, chooses lines by their text and then waits until play goes on,
 * since a page and the pause behind it end over several frames. Money, wins and settings live in
 * global objects, which the tests read and change directly, so the order of such changes and the
 * menu steps matters.
 */
#include "ActiveMissions_G.h"
#include "Console_Z.h"
#include "DVXGameMgr_G.h"
#include "EditorText_G.h"
#include "GameLogicAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "Language_Z.h"
#include "LevelData_G.h"
#include "MenuPlayer.h"
#include "Movie_Z.h"
#include "PaddleChecker_G.h"
#include "Player_G.h"
#include "Restage.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "VibrationManager_C.h"
#include "memory_card.h"
#include <SDL.h>
#include <gmock/gmock.h>
#include <regex>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsSupersetOf;
using testing::Not;

namespace {

// A menu can hold the game in two ways, by the pause of the scripts and by the console's Wait
// flag. Play runs again only when both are gone.
bool IsHeld() { return ScriptMgr().IsPaused() || gData.Cons->IsFlagEnable(ConsoleFlag::Wait); }

/// Which arrows a page of full height shows, above and below its lines.
std::string ArrowsOfThePage(Play& play, const char* picture) {
    const Picture seen = play.Look(picture);
    // One pixel of column 314 decides for each arrow: row 79 for the upper, row 441 for the lower.
    // Red above 200 with blue below 120 counts as amber, so white text fails on its blue. These
    // numbers depend on the layout of the page and must move with it.
    const auto isAmber = [&](u32 y) { return seen.At(314, y)[0] > 200 && seen.At(314, y)[2] < 120; };
    return std::string(isAmber(79) ? "up" : "") + (isAmber(441) ? "down" : "");
}

// The members are built in this order because the menu player works on the running level. The 50
// at the end of the declared mission is the sum that the test of the first win expects.
struct MenusInALevel : testing::Test {
    static MissionDef_G& Mission() { return *ScriptMgr().GetMission("SHED", "MISSION_GOTO1"); }
    static std::string Number() { return std::to_string(Mission().GetNumber()); }
    // The parameters go on by address, and some tests pass a temporary, which lives only until the
    // call returns.
    static void Open(MENU_TYPE kind, const MenuParams& params) {
        ScriptMgr().GetGameLogicAgent()->PauseGame(kind, &params);
    }
    /// False when this ends the program within a moment.
    bool CloseWindow() {
        SDL_Event close = {.window = {.type = SDL_WINDOWEVENT, .event = SDL_WINDOWEVENT_CLOSE}};
        SDL_PushEvent(&close);
        // The event is merely queued, so some frames must run before the game can react to it.
        return play.Seconds(0.3f);
    }
    // A closed menu alone isn't enough: one that left the scripts paused or the console waiting
    // would freeze the game, and this would then return false.
    bool UntilPlayGoesOn() {
        return play.Until([] { return !MenuPlayer::IsOpen() && !IsHeld(); }, 10);
    }

    LevelPlay play{"SHED", "AddMISSION SHED MISSION_GOTO1 ALL 0 50"};
    MenuPlayer menu{play};
};

} // namespace

TEST(MainMenu, OpensFirstAndStartsANewGameInTheAttic) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_EQ(menu.Lines().front(), "New game");
    // Nothing has been played in this run, so there is no game to go on with.
    EXPECT_THAT(menu.Lines(), Not(Contains("Continue")));
    play.Look("main_menu");

    // The press comes from port 1, not 0, to show that the first player gets whichever controller
    // is pressed first.
    menu.Press(PadButton::A, 1);
    EXPECT_EQ(PaddleChecker().GetPlayerPad(0), 1);
    ASSERT_TRUE(menu.IsOpen()) << "the press that takes the controller chooses nothing";

    // Gives the old game something to lose: the new one must begin with 0 again, not with 7.
    Profile().AddMoney(7);
    menu.Press(PadButton::A, 1);
    // The full fade shows that the choice was taken. The command then runs before the attic is
    // loaded, so that no cutscene delays the check for the hero.
    ASSERT_TRUE(play.Until([] { return Hud()->GetFadeLevel() == 1; }));
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.UntilIn("ATTIC"));
    EXPECT_NE(MainPlayer(), nullptr);
    EXPECT_EQ(Profile().GetMoney(), 0);
}

TEST(MainMenu, ListsOpenLevelsAndMoviesOnAPageOfExtras) {
    // Four films make the page longer than the screen, which the arrows need. Only the first is
    // chosen; the others fill the page.
    LevelPlay play("MENU02", "AddMpegMenu NIB \"Nib's film\"\nAddMpegMenu NIB A\nAddMpegMenu NIB B\nAddMpegMenu NIB C");
    MenuPlayer menu(play);
    // Reads the lines and the selection anew at each call, so it can be used across pages. It
    // needs an open menu whose selection is a valid index.
    const auto litLine = [&] { return menu.Lines()[size_t(MenuManager_G::OfFirstGame()->GetBox().selected)]; };
    ASSERT_TRUE(menu.Choose("Extras") && menu.UntilOpen());
    EXPECT_EQ(ArrowsOfThePage(play, "extras"), "down") << "not all lines of the page fit";
    ASSERT_TRUE(menu.Choose("Nib's film"));
    ASSERT_TRUE(gData.MovieMgr->IsPlaying());
    ASSERT_TRUE(play.Until([] { return !gData.MovieMgr->IsPlaying(); }) && menu.UntilOpen());
    EXPECT_EQ(litLine(), "Nib's film") << "the line that was chosen is selected again";
    // With the film's line selected again, the page has scrolled to its end, so the arrow is now
    // above instead of below.
    EXPECT_EQ(ArrowsOfThePage(play, "extras_end"), "up");
    EXPECT_THAT(menu.Lines(), IsSupersetOf({"The shed", "Race Tallow"})) << "its line in the script opens the race";
    EXPECT_THAT(menu.Lines(), Not(Contains("The ridge")));
    menu.Press(PadButton::B);
    EXPECT_EQ(litLine(), "Extras");

    // The ridge wasn't listed a moment ago. Its line may appear only after this win has been noted
    // and the conditions have been checked again.
    ScriptMgr().GetMission("STUDY", "MISSION_HEIST1")->Story.Won = true;
    ASSERT_TRUE(play.Run("CheckUnlock") && menu.ChooseExtra("The ridge"));
    EXPECT_TRUE(play.UntilIn("RIDGE"));
}

TEST(MainMenu, OffersARaceThatDoesntCountForTheStory) {
    LevelPlay play("MENU02", "UnlockNeed MISSION REGATTA MISSION_MULTI_RACE1 ALLMISSIONS");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.ChooseExtra("Race Tallow") && play.UntilIn("REGATTA"));
    // The race becomes active some time after its level has been entered, so this must wait.
    EXPECT_TRUE(play.Until([] { return IsMissionActive(MISSION_TYPE::MULTI_RACE); }));
    EXPECT_EQ(ScriptMgr().GetLogicAdvancement(), 0);
}

TEST(MainMenu, AsksForALanguageWhenTheDiscLacksTheUsualOne) {
    std::string script = SampleDisc::EndingIn("PlayLevel MENU02");
    // A dot doesn't match a line break, so each match stays within one line and takes its break
    // along. Four languages go, and the two that the menu must offer remain.
    script = std::regex_replace(script, std::regex("AddLangDefine .* (ENGLISH|SPANISH|ITALIAN|DUTCH)\n"), "");
    // The disc is declared before the game that reads from its path, and so outlives it.
    const SampleDisc disc(script);
    Play play(disc.path);
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_THAT(menu.Lines(), ElementsAre("Français", "Deutsch"));
    play.Look("languages");
    ASSERT_TRUE(menu.Choose("Deutsch"));
    EXPECT_EQ(menu.Lines().front(), "Neues Spiel");
}

TEST(MainMenu, KeepsTheOptionsForTheNextRunAndForEverySave) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.Choose("Options") && menu.UntilOpen());
    DVXGameMgr_G& game = Profile();
    // This must be a copy. A reference would follow the changes, and every comparison below would
    // hold a value against itself.
    const GameSettings_G before = game.GetConfig();
    play.Look("options");
    for (size_t settings = menu.Lines().size() - 1; settings > 0; --settings) {
        menu.Press(PadButton::Right);
        menu.Press(PadButton::Down);
    }
    play.Look("options_changed");

    // A player at the keyboard has "Mouse speed" in place of "Rumble".
    const size_t nbLines = menu.Lines().size();
    for (const u16 reopens : {PadButton::B, PadButton::A}) menu.Press(reopens, KeyboardPort);
    ASSERT_EQ(menu.Lines().size(), nbLines);
    ASSERT_EQ(menu.Lines()[7], Say(Phrase::MouseSpeed));
    for (s32 line = 0; line < 7; ++line) menu.Press(PadButton::Down, KeyboardPort);
    menu.Press(PadButton::Right, KeyboardPort);

    // Fetches the settings at each call, because it runs twice: after the changes in the menu, and
    // after they have been wiped from memory and loaded again.
    const auto expectChanges = [&] {
        const GameSettings_G& now = game.GetConfig();
        // Each volume must have risen by exactly one step, which also shows that no press was
        // counted twice or lost.
        for (auto volume : {&GameSettings_G::musicVolume, &GameSettings_G::sfxVolume, &GameSettings_G::dialogVolume})
            EXPECT_EQ(now.*volume, before.*volume + 1);
        EXPECT_TRUE(!now.subtitles && now.invertX && now.invertY);
        EXPECT_FALSE(VibrationMgr().AreVibrationsEnabled());
        EXPECT_GT(now.cameraSensitivity, before.cameraSensitivity);
        EXPECT_EQ(now.difficulty, Difficulty::Difficult);
        EXPECT_EQ(now.videoMode, GameSettings_G::WideScreen);
    };
    expectChanges();

    // Both calls undo the changes in memory. Without them the second check would pass even if
    // nothing had been stored.
    game.InitConfiguration();
    VibrationMgr().ActivateVibrations();
    ASSERT_TRUE(play.Run("InitGameMgr")) << "the start-up script does this, too";
    expectChanges();
}

TEST(MainMenu, HasALineThatEndsTheProgram) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    ASSERT_TRUE(menu.UntilOpen());
    // As the first press only takes the controller, it can't choose "New game" here.
    menu.Press(PadButton::A);
    menu.Press(PadButton::B);
    ASSERT_TRUE(menu.IsOpen()) << "the button for going back only selects the line";
    // B has moved the selection to the line that ends the program, so this A must do it. Frames
    // returns false when the program is over.
    pressPadButtons(0, PadButton::A);
    EXPECT_FALSE(play.Frames(20));
}

TEST_F(MenusInALevel, StartPausesAndQuitLeadsToTheMainMenu) {
    ASSERT_TRUE(play.Run("BuyAll") && play.Seconds(0.3f));
    menu.Press(PadButton::Start);
    ASSERT_TRUE(menu.Choose("In a hurry"));
    EXPECT_TRUE(Profile().IsCheatActive(Cheat::InAHurry));
    play.Look("pause");
    menu.Press(PadButton::B);
    ASSERT_TRUE(UntilPlayGoesOn());
    // The cheat was switched on in the pause, but its effect on the speed is checked once play
    // runs again.
    EXPECT_EQ(gData.TimeFactor, 1.5f);

    // One combination has three uses here: it opens the pause during play, leads back from a page
    // to the pause, and closes the pause.
    constexpr u16 Escape = PadButton::Start | PadButton::B;
    ASSERT_TRUE(play.Seconds(0.3f));
    menu.Press(Escape);
    ASSERT_TRUE(menu.Choose("Controls"));
    play.Look("controls");
    menu.Press(Escape);
    ASSERT_TRUE(menu.IsOpen()) << "back to the pause";
    menu.Press(Escape);
    ASSERT_TRUE(UntilPlayGoesOn());

    ASSERT_TRUE(play.Seconds(0.3f));
    menu.Press(PadButton::Start);
    // The win is noted before quitting, so that there is a game worth continuing when the main
    // menu opens.
    Mission().Story.Won = true;
    ASSERT_TRUE(menu.Choose("Quit"));
    ASSERT_TRUE(play.UntilIn("MENU02"));
    EXPECT_EQ(menu.Lines().front(), "Continue") << "the game can go on for as long as the program runs";
    EXPECT_FALSE(IsHeld());
}

TEST_F(MenusInALevel, AClosedWindowEndsTheProgramAtOnceIfNothingWouldBeLost) {
    Mission().Story.Won = true;
    // The win comes before the save, so the save covers it and nothing is left to lose.
    ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && menu.Choose("Save") && menu.Choose("Back") && UntilPlayGoesOn());
    ASSERT_TRUE(play.Run("StartSTRIP")); // the game can't pause now
    EXPECT_FALSE(CloseWindow());
}

TEST_F(MenusInALevel, AClosedWindowPausesAndAsksBeforeProgressIsLost) {
    // This unsaved win is the reason for the question. Without it the window would close at once.
    Mission().Story.Won = true;
    ASSERT_TRUE(CloseWindow());
    EXPECT_THAT(menu.Text(), HasSubstr("hasn't been saved yet"));
    // The clicks are 0.3 seconds apart, so the last comes 1.5 seconds after the first and still
    // doesn't count as an answer. Further down, a pause of 1.3 seconds is enough, so the time is
    // measured from the latest click.
    for (s32 click = 0; click < 5; ++click) ASSERT_TRUE(CloseWindow()) << "clicks in quick succession count as one";
    ASSERT_TRUE(menu.Choose("Back"));
    EXPECT_EQ(menu.Lines().front(), "Resume");
    ASSERT_TRUE(menu.Choose("Resume") && UntilPlayGoesOn());

    ASSERT_TRUE(CloseWindow() && play.Seconds(1));
    // A second click after a pause, while the question is still open, ends the program without an
    // answer.
    EXPECT_FALSE(CloseWindow()) << "he doesn't want to answer";
}

TEST_F(MenusInALevel, AClosedWindowEndsAFilmAndThenAsks) {
    Mission().Story.Won = true;
    // The film must be seen playing before the window is closed, or its end would prove nothing.
    ASSERT_TRUE(play.Run("ChoosePlayMovie HELLO") && gData.MovieMgr->IsPlaying() && CloseWindow());
    EXPECT_FALSE(gData.MovieMgr->IsPlaying()) << "it ends without a fade";
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_THAT(menu.Text(), HasSubstr("hasn't been saved yet"));
}

TEST_F(MenusInALevel, AClosedWindowDoesntEndTheProgramIfTheSaveFails) {
    Mission().Story.Won = true;
    // Set before the question is answered, so that it strikes the save that "Save first" starts.
    failCardCall(0, "write", 1, CardResult::IoError);
    ASSERT_TRUE(CloseWindow() && menu.Choose("Save first") && menu.UntilOpen());
    EXPECT_THAT(menu.Text(), HasSubstr("Not saved"));
    ASSERT_TRUE(menu.Choose("Back") && menu.Choose("Resume") && UntilPlayGoesOn());
    // The wish to quit must be dropped along with the failed save. If it were kept, this
    // successful save would end the program and the waits would fail.
    ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && menu.Choose("Save") && menu.Choose("Back") && UntilPlayGoesOn())
        << "a later save doesn't end the program";
}

TEST_F(MenusInALevel, ASaveIsOfferedInTheMainMenu) {
    ASSERT_TRUE(play.Run("BeRich") && play.Run("AskMenuSave 0 MENU_SAVE"));
    // Queued while the menu is open. The variable may be set only after the menu has closed, which
    // shows that commands don't overtake it.
    gData.Cons->PushCommand("#SET AFTERWARDS");
    ASSERT_TRUE(menu.Choose("Save") && menu.UntilOpen());
    EXPECT_EQ(menu.Text(), "Saved.");
    EXPECT_FALSE(gData.Cons->IsVar("AFTERWARDS")) << "the queue waits for the menu";
    ASSERT_TRUE(menu.Choose("Back") && UntilPlayGoesOn());
    EXPECT_TRUE(gData.Cons->IsVar("AFTERWARDS"));

    // Only the 5 points added next are newer than the save, so the sum at the end tells whether
    // "Continue" goes on with the running game or loads the saved one.
    const s32 saved = Profile().GetMoney();
    Profile().AddMoney(5);
    ASSERT_TRUE(play.Run("BackToMenu") && menu.UntilOpen());
    ASSERT_TRUE(play.Until([&] { return menu.Lines().front() == "Continue"; }));
    EXPECT_EQ(MenuManager_G::OfFirstGame()->GetBox().selected, 0) << "this line is selected";
    ASSERT_TRUE(menu.Choose("Continue"));
    ASSERT_TRUE(play.UntilIn("SHED"));
    EXPECT_EQ(Profile().GetMoney(), saved + 5) << "points that were won since the save stay";
}

TEST_F(MenusInALevel, ASecondPressChoosesNothingOnThePageThatFollows) {
    // Presses A 0.2 seconds after the page has changed, as someone does who presses twice.
    const auto pressAgain = [&] { play.Seconds(0.2f), menu.Press(PadButton::A); };
    const auto isSaved = [] { return MenuPlayer::Text() == "Saved."; };
    ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && menu.Choose("Save") && play.Until(isSaved));
    pressAgain();
    ASSERT_TRUE(isSaved());
    ASSERT_TRUE(menu.Choose("Back") && UntilPlayGoesOn());

    ASSERT_TRUE(play.Run("BackToMenu") && play.UntilIn("MENU02"));
    pressAgain();
    // With a win at stake, "New game" asks first. The quick Down and A that follow must do
    // nothing, so all three lines of the question are still there.
    Mission().Story.Won = true;
    ASSERT_TRUE(menu.Choose("New game"));
    menu.Press(PadButton::Down);
    menu.Press(PadButton::A);
    EXPECT_THAT(menu.Lines(), ElementsAre("Back", "Save first", "Start again"));
    ASSERT_TRUE(menu.Choose("Back"));
    ASSERT_TRUE(menu.ChooseExtra("Film: Hello!")) << "\"Continue\" wasn't chosen";

    const auto isOver = [] { return !gData.MovieMgr->IsPlaying(); };
    ASSERT_TRUE(play.Seconds(0.5f) && !isOver());
    // This press ends the film. The next one comes when the film's line is selected again, and
    // would restart it if it were taken.
    menu.Press(PadButton::A);
    ASSERT_TRUE(play.Until(isOver));
    pressAgain();
    EXPECT_TRUE(isOver());
}

TEST_F(MenusInALevel, AMissionPaysOnlyForTheFirstWin) {
    // The first round brings 50 points and the second adds none, so the money is 50 both times
    // while the count of wins goes from 1 to 2.
    for (s32 wins = 1; wins <= 2; ++wins) {
        ASSERT_TRUE(play.Run("AskMenuSave " + Number()));
        EXPECT_THAT(menu.Lines(), ElementsAre("Continue", "Save"));
        if (wins == 1) play.Look("success");
        ASSERT_TRUE(menu.Choose("Save") && menu.Choose("Back"));
        EXPECT_EQ(Profile().GetMoney(), 50);
        EXPECT_EQ(Mission().NbTimesWon, wins);

        // Closes whatever page is left after the save, so that the next round begins from play.
        MenuManager_G::OfFirstGame()->KillMenu();
        ASSERT_TRUE(UntilPlayGoesOn());
    }
}

TEST_F(MenusInALevel, ALongTextHasPagesAndADoorAsksFirst) {
    // The star divides the text into pages for an ordinary message. In a question the same star
    // becomes the line break "~", since all of the text must stand beside the answers.
    AddString(900,
              "Up here the light is warm, and nobody has dusted for years. Mind the tacks.*Down there it is cold.");
    ASSERT_TRUE(play.Run("AddTextInfos -1 900"));
    play.Look("text");
    ASSERT_TRUE(menu.Choose("More"));
    EXPECT_EQ(menu.Text(), "Down there it is cold.");
    ASSERT_TRUE(menu.Choose("Continue") && UntilPlayGoesOn());
    Open(MENU_TYPE::Question, {.text = 900});
    EXPECT_THAT(menu.Text(), HasSubstr("tacks.~Down there")) << "a question has one page";
    play.Look("question");
    ASSERT_TRUE(menu.Choose("No") && UntilPlayGoesOn());

    const MenuParams door = {.level = ScriptMgr().GetLevelData("GUTTER")->LevelIndex};
    Open(MENU_TYPE::Question, door);
    EXPECT_THAT(menu.Text(), HasSubstr("The gutter"));
    play.Look("door");
    ASSERT_TRUE(menu.UntilOpen());
    // B must count as "No": the hero stays in the shed, and the same question can be asked again.
    menu.Press(PadButton::B);
    ASSERT_TRUE(UntilPlayGoesOn());
    Open(MENU_TYPE::Question, door);
    ASSERT_TRUE(menu.Choose("Yes"));
    EXPECT_TRUE(play.UntilIn("GUTTER"));
}

TEST_F(MenusInALevel, AThingIsExplainedWhenTheFirstOfItsKindIsTaken) {
    Hero nib(play);
    AddString(900, "A glow! Gather them all.");
    // Changes the text of the thing in place, before the hero touches it, so that taking it refers
    // to text 900.
    LoadRecord(const_cast<UserDefine_Z&>(*GetObjectText(FindNode("LOFT_GLOW"))), TextWriter{"FARCOLLECT 0.6;TT 900;"});
    nib.PutAt("LOFT_GLOW");
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_EQ(menu.Text(), "A glow! Gather them all.");
    play.Look("first_glow");
    ASSERT_TRUE(menu.Choose("Continue") && UntilPlayGoesOn());

    nib.PutAt("BENCH_GLOW");
    // The thing is hidden once it has been taken. Waiting for a menu before that would show
    // nothing.
    ASSERT_TRUE(play.Until([] { return IsHidden("BENCH_GLOW"); }));
    EXPECT_FALSE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(0.4f)));
}

TEST_F(MenusInALevel, EveryKindOfMenuClosesEvenWithInvalidParameters) {
    // Runs through the numbers of all kinds up to CollectEnd. A kind added after that one isn't
    // covered until this limit is raised.
    for (s32 kind = 0; kind <= s32(MENU_TYPE::CollectEnd); ++kind) {
        SCOPED_TRACE(kind);
        // None of these numbers fits anything in the level. The level is too large for even kinds
        // and negative for odd ones, so that both sides of the range are tried.
        Open(MENU_TYPE(kind), {.about = 987654, .level = kind % 2 ? -7 : 987654, .text = 987654, .player = -1});
        ASSERT_TRUE(menu.UntilOpen());
        EXPECT_EQ(gData.Cons->IsFlagEnable(ConsoleFlag::Wait) != 0, MENU_TYPE(kind) != MENU_TYPE::SplashScreen);
        menu.Press(MENU_TYPE(kind) == MENU_TYPE::Save ? PadButton::B : PadButton::A);
        ASSERT_TRUE(UntilPlayGoesOn());
    }
}

TEST_F(MenusInALevel, ThePlayGoesOnWhenNoMenuOpensOrItsLevelIsLeft) {
    // Neither command leaves a menu open here, so neither may leave the game held.
    ASSERT_TRUE(play.Run("StartFadeToBlack 2") && play.Run("StartTUTORIAL 0"));
    EXPECT_FALSE(IsHeld());

    ASSERT_TRUE(play.Run("AskFailureMenu " + Number()) && menu.UntilOpen());
    EXPECT_THAT(menu.Lines(), ElementsAre("Continue", "Quit"));
    // Leaves the level while its menu is still open. The hold must go with the menu, as no one is
    // left to close it.
    ASSERT_TRUE(play.GoTo("MENU02"));
    EXPECT_FALSE(play.Run("AskMenuSave 0 MENU_SAVE"));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("no level"));
    EXPECT_FALSE(IsHeld());
}

TEST(PageOfMissions, LeavesOutAMissionRatherThanCuttingItsName) {
    LevelPlay play("GARDEN");
    MenuPlayer menu(play);
    const std::string name =
        "A job with a name that is so long that the page has no room for all of its kind, to the end";
    for (const char* text : {"910", "921", "922", "925", "926", "927", "928"})
        ASSERT_TRUE(play.Run(std::string("TransText ") + text + " \"" + name + "\""));
    menu.Press(PadButton::Z);
    ASSERT_TRUE(menu.UntilOpen());
    s32 whole = 0;
    const std::string shown = MenuPlayer::Text();
    // The name contains "A job" just once, so each find is one mission. The piece compared is one
    // character longer than the name and must end in a line break, so a name cut short fails.
    for (size_t at = shown.find("A job"); at != shown.npos; at = shown.find("A job", at + 1), ++whole)
        EXPECT_EQ(shown.substr(at, name.size() + 1), name + "~");
    // Keeps the loop from passing with nothing found: at least four whole names must be on the
    // page.
    EXPECT_GT(whole, 3);
    EXPECT_NE(shown.find("Missions done"), shown.npos);
}

TEST(PageOfMissions, SeparatesManyMissionsWithCommas) {
    LevelPlay play("GARDEN");
    for (const char* more : {"MISSION_SWITCH5", "MISSION_SWITCH6"}) {
        MissionDef_G* mission = ScriptMgr().GetMission("GARDEN", more);
        // Two further missions share one declared number and are opened by hand, so that the list
        // is long enough to need commas.
        mission->DeclaredNumber = 929;
        mission->Story.Opened = true;
    }
    const std::string longName = "The race on which all the snails of the garden have placed their bets";
    ASSERT_TRUE(play.Run("TransText 925 \"" + longName + "\""));
    MenuPlayer menu(play);
    menu.Press(PadButton::Z);
    ASSERT_TRUE(menu.UntilOpen());
    // The long name keeps its ordinary blanks, while the short one is expected with "²" between
    // its words. The second comma shows that yet another mission follows.
    EXPECT_THAT(MenuPlayer::Text(), HasSubstr(longName + ", The²bulbs, "));
}
