// Plays from "New game" to the last mission, with a save and a restart of the program in between.
#include "Audience.h"
#include "DVXGameMgr_G.h"
#include "GlobalInGameDatas_G.h"
#include "LevelData_G.h"
#include "Missions_G.h"
#include "ScriptManager_G.h"
#include "Strip.h"
#include "Walkthrough.h"
#include "WinChase.h"
#include "WinGallery.h"
#include "WinHeist.h"
#include "WinPanels.h"
#include "WinRaft.h"
#include "WinSmallMissions.h"
#include "WinStrength.h"
#include "console_os.h"
#include <gmock/gmock.h>

// ASSERT_TRUE returns from the function it stands in, so STEP fits only functions that return
// void, and it needs a variable called `game`, whose state it prints. In a leg it ends that leg
// and not the test: callers have to look for the failure, as PlayLegs and ASSERT_NO_FATAL_FAILURE
// do.
#define STEP(done) ASSERT_TRUE(done) << game

namespace {

using testing::HasSubstr;

// ---- The missions that need little more than a walk

bool ClaimTheNook(Walkthrough& game) { return game.StepInto("MISSION_CHECK1"); }

// The three jumps climb like stairs, to heights of 0.18, 0.36 and 0.55. Nib has to come to rest on
// each step, or the next jump would start from a moving position.
bool WaterTheFlower(Walkthrough& game) {
    if (!game.StepInto("MISSION_SWITCH1")) return false;
    for (const Place& step : {Place(2.7f, 0.18f, 1.55f), Place(2.72f, 0.36f, 2.02f), Place(2.65f, 0.55f, 2.48f)})
        if (!game.nib.JumpTo(step, 0.2f) || !game.nib.Rest()) return false;
    return game.StepInto("AT_THE_CAN");
}

bool RunTheRace(Walkthrough& game) {
    return game.StepInto("MISSION_TIMECOUNT1") &&
           game.Walk({{-3.85f, 0, 6.05f}, {-8.15f, 0, 6.05f}, {-8.15f, 0, 1.4f}});
}

// Nib must be in the carrying state before he is steered to the bed. This returns as soon as the
// bulbs have left his hands; whether that won the mission is checked by Film, after the texts.
bool PlantTheBulbs(Walkthrough& game) {
    Hero& nib = game.nib;
    if (!game.StepInto("MISSION_SWITCH1") || !nib.WalkTo("BULBS", 0.2f) || !nib.Rest()) return false;
    nib.Press(Pad::X);
    if (!game.play.Until(nib.IsIn(State::CARRYWAIT))) return false;
    nib.SteerTo("IN_THE_BED");
    return game.play.Until([&] { return !nib.Carries("BULBS")(); });
}

// Winning the dream isn't enough: he must be back in the attic, because the walk that follows in
// the leg uses places there.
bool Dream(Walkthrough& game) { return WinDream(game.play, game.nib) && game.Arrive("ATTIC"); }

// ---- The legs of the way: each begins where the one before it has ended

void Attic(Walkthrough& game) {
    STEP(game.StepInto("WELCOME"));
    STEP(game.Win("MISSION_TUTORIAL1", WinTutorial));
    STEP(game.Walk({{0.1f, 0, -0.5f}, {1.2f, 0, -2.5f}, {2.6f, 0, -2.6f}}));
    STEP(game.Win("MISSION_CHECK1", ClaimTheNook));
    STEP(game.Walk({{2.6f, 0, -2.6f}, {1.2f, 0, -2.5f}, {-1, 0, -2.3f}, {-1.5f, 0, -0.4f}, {-3, 0, -0.35f}}));
    STEP(game.Win("MISSION_COLONY1", WinColony));
    STEP(game.Walk({{-3.6f, 0, -0.35f}, {-1.5f, 0, -0.4f}, {-1.5f, 0, -2.3f}, {-2.35f, 0, -3.1f}}));
    STEP(FallAsleep(game.play, game.nib));
    STEP(game.Win("MISSION_DREAM1", Dream));
    STEP(game.Walk({{0, 0, -2}, {0.2f, 0, 2.8f}, {0.6f, 0, 3.3f}}) && game.Enter("SHED"));
}

void Shed(Walkthrough& game) {
    STEP(game.Walk({{0.5f, 0, 1.5f}}) && game.Win("MISSION_COLLECT1", WinCollect));
    STEP(game.Walk({{1.9f, 0, 1.2f}, {0.5f, 0, 0.5f}, {0.5f, 0, -2.2f}}));
    STEP(game.Win("MISSION_SWITCH1", WaterTheFlower));
    STEP(game.Walk({{1.9f, 0, 1.4f}, {0.4f, 0, 0.5f}, {0, 0, -2.3f}}) && game.Enter("GARDEN"));
}

void Garden(Walkthrough& game) {
    STEP(game.Walk({{7.4f, 0, -0.3f}, {7.4f, 0, -1.5f}}) && game.Win("MISSION_CONTAINER1", WinContainer));
    STEP(game.Walk({{7.8f, 0, -2.7f}, {5.2f, 0, -2.1f}}) && game.Win("MISSION_COLLECTTRIGGER1", WinCollectTrigger));
    STEP(game.Walk({{3.8f, 0, -0.3f}, {1.3f, 0, -0.3f}, {1.3f, 0, -2.8f}}));
    STEP(game.Win("MISSION_PUSHBUTTON1", WinPushButton));
    STEP(game.Walk({{-0.4f, 0, -4.2f}}) && game.Win("MISSION_PUSHLIFT1", WinPushLift));
    // The walk to the glows may begin only when Nib is higher than 0.88, so this waits for the
    // height instead of a fixed time.
    STEP(game.play.Until([&] { return game.nib.Position().y > 0.88f; }));
    STEP(game.Walk({"STORE_GLOW1", "STORE_GLOW2", "STORE_GLOW3", {0.2f, 0, -5.6f}}));
    STEP(game.Walk({{0, 0, 0}, {-3.85f, 0, 0.3f}, {-3.85f, 0, 1}}) && game.Win("MISSION_TIMECOUNT1", RunTheRace));
    STEP(game.Walk({{-6, 0, 1.2f}}) && game.Win("MISSION_SWITCH1", PlantTheBulbs));
    // The way back leads through the shed, so this leg ends in the attic, where WriteTheDiary goes
    // on.
    STEP(game.Walk({{-6.4f, 0, 1.2f}, {-4, 0, 0}, {8.2f, 0, 0}}) && game.Enter("SHED"));
    STEP(game.Walk({{0.5f, 0, 2.2f}}) && game.Enter("ATTIC") && game.Walk({{0.1f, 0, 1.8f}, {0, 0, -2}}));
}

void WriteTheDiary(Walkthrough& game) {
    STEP(game.Walk({{-1.6f, 0, -3}}));
    // StepInto would be wrong here: its ReadOn answers questions by itself, and the menu would be
    // gone before "Save" could be chosen.
    game.nib.SteerTo("SAVE");
    STEP(game.play.Until(MenuPlayer::IsOpen));
    game.nib.LetGo();
    STEP(game.menu.Choose("Save") && game.menu.UntilOpen());
    EXPECT_EQ(MenuPlayer::Text(), "Saved.");
    game.play.Look("diary");
    STEP(game.menu.Choose("Back"));
    STEP(game.ReadOn());
}

void Study(Walkthrough& game) {
    STEP(game.Walk({{6, 0, 0}, {5.6f, 0, -3}, {4.5f, 0, -5}}) && game.Win("MISSION_WIRECONNECT1", WinWireConnect));
    STEP(game.Walk({{5.6f, 0, -3}, {5.4f, 0, 0}, {-4.5f, 0, 0}, {-5, 0, -1.8f}}));
    STEP(game.Win("MISSION_SEMAPHORE1", WinSemaphore));
    STEP(game.Walk({{-5, 0, -2.2f}, {-4.5f, 0, 0}, {4.35f, 0, 0}, {4.35f, 0, -1.1f}}));
    // Filmed here and not through Win, which demands a mission that counts as won afterwards. The
    // heist is judged by its own result and by the arrival in RIDGE.
    const Strip film(game.play, "STUDY_heist", 90);
    STEP(WinHeist(game.play, game.nib) && game.play.UntilIn("RIDGE"));
}

void Ridge(Walkthrough& game) { STEP(game.Win("MISSION_CHASE1", WinChase) && game.Arrive("GUTTER")); }

void Gutter(Walkthrough& game) {
    STEP(game.Walk({{-3.8f, 0, 2.5f}}) && game.Win("MISSION_GOTO2", WinGoto));
    STEP(game.Walk({{-4.5f, 0, 3.7f}, {-2.9f, 0, 3.9f}, {-2.7f, 0, 4.3f}, {0.4f, 0, 4.6f}}) && game.Enter("DRAIN"));
}

void Drain(Walkthrough& game) {
    STEP(game.Walk({{0, 0, -3.8f}}) && game.Win("MISSION_RAFT1", WinRaft));
    STEP(game.Enter("ATTIC"));
}

void ReportToTheMajor(Walkthrough& game) {
    game.nib.SteerTo(Place(0.1f, 0, 1));
    STEP(game.play.Until(MenuPlayer::IsOpen));
    // The greeting has to be checked while it is open, as the Walk below reads it away.
    EXPECT_THAT(MenuPlayer::Text(), HasSubstr("There you are"));
    STEP(game.Walk({{0.1f, 0, 1}, {-0.3f, 0, -2.3f}}));
    const Strip film(game.play, "finale", 30);
    game.nib.SteerTo("REPORT");
    STEP(game.play.Until(Shows("FINALE")));
    game.nib.LetGo();
    // The last text and the page after it are awaited separately, so that the kind of menu is
    // checked on the page that ends the game and not on the text before it. ReadOn comes last,
    // because it would close that page.
    STEP(game.play.Until(Says("Thank you"), Play::FramesIn(30)) && game.menu.UntilOpen());
    EXPECT_EQ(MenuManager_G::OfFirstGame()->GetKind(), MENU_TYPE::GameWon);
    STEP(game.ReadOn());
}

/// Quits to the menu, and starts a level from its "Extras".
void ChooseExtra(Walkthrough& game, const char* line, const char* level) {
    game.menu.Press(Pad::Start);
    // UntilIn only waits for the level. Arrive would also call ReadOn, which goes ahead in menus
    // by itself and could leave the main menu before an extra is chosen.
    STEP(game.menu.Choose("Quit") && game.play.UntilIn("MENU02"));
    STEP(game.menu.ChooseExtra(line) && game.play.UntilIn(level));
}

/// A race on rafts, which isn't part of the story.
void Regatta(Walkthrough& game) {
    ASSERT_NO_FATAL_FAILURE(ChooseExtra(game, "Race Tallow", "REGATTA"));
    const Strip film(game.play, "REGATTA", 30);
    const auto isHeld = [&] { return game.nib.Agent().RaftFlags[RaftFlag::Locked]; };
    // First waits for the lock, then for its release. A wait for the release alone could succeed
    // at once, before the start has locked the raft, and Nib would paddle too early.
    STEP(game.play.Until(isHeld) && game.play.Until([&] { return !isHeld(); }));
    PaddleDownTo(game.play, game.nib, 22);
    STEP(game.menu.UntilOpen());
    // The result of the race is read from the ranking on the page, as this race isn't played
    // through Win and so no mission record is asked.
    EXPECT_THAT(MenuPlayer::Text(), HasSubstr("1st  Nib"));
}

void ChaseOnceMore(Walkthrough& game) {
    ASSERT_NO_FATAL_FAILURE(ChooseExtra(game, "The ridge", "RIDGE"));
    // The mission was won before, so this returns before Nib has reached the end.
    STEP(WinChase(game.play, game.nib));
    game.nib.SteerTo("HOME");
    STEP(game.Arrive("GUTTER"));
}

void FromDiaryToStudy(Walkthrough& game) {
    STEP(game.Walk({{-1.6f, 0, -3}, {0, 0, -2}, {0.2f, 0, 2.8f}, {1.15f, 0, 3.3f}}));
    STEP(game.Enter("STUDY"));
}

void PlayLegs(Walkthrough& game, std::initializer_list<void (*)(Walkthrough&)> legs) {
    // HasFatalFailure looks at the whole test so far, so after a failed leg the others are
    // skipped: they would start in the wrong place and only report errors that follow from the
    // first.
    for (auto leg : legs)
        if (!testing::Test::HasFatalFailure()) leg(game);
}

/// The missions that haven't been won, without those of type CHECK: each level has two dozen of these, whether it uses
/// them or not.
std::vector<std::string> MissionsNotWon() {
    // The names don't tell the level, so a name is listed once for each level that has such a
    // mission unwon. This is why the test expects MISSION_COLLECT2 three times.
    std::vector<std::string> names;
    for (s32 level = 0; level < ScriptMgr().GetNbLevels(); ++level)
        for (const MissionDef_G* mission : ScriptMgr().GetLevelData(level)->Advancement.GetMissions())
            if (mission->Id.type != MISSION_TYPE::CHECK && !mission->Story.Won)
                names.push_back(mission->Id.GetName().Get());
    return names;
}

struct Mode {
    const char* name;
    Difficulty difficulty;
    bool isSlow = false; ///< shows a picture in every other retrace, as a window does without a graphics card
};
constexpr Mode Modes[] = {{"Baby", Difficulty::Baby},           {"Easy", Difficulty::Easy},
                          {"Normal", Difficulty::Normal},       {"Difficult", Difficulty::Difficult},
                          {"Nightmare", Difficulty::Nightmare}, {"NormalAndSlow", Difficulty::Normal, true}};

struct TheWholeGame : testing::TestWithParam<Mode> {
    // Both runs of a test call this, because each Walkthrough starts the program again: the second
    // needs the slow mode and the card as much as the first.
    static void Start(Walkthrough& game, const TemporaryFolder& card) {
        if (GetParam().isSlow) gData.GameFlags |= GameFlag::TwoRetraces;
        game.PlugIn(card);
    }
};

TEST_P(TheWholeGame, IsWonWithTheControllerAlone) {
    // Declared before both games, so that it is destroyed after them: the program needs the folder
    // until it has ended, and the second run continues from what the first has saved there.
    const TemporaryFolder card;
    std::string saved;
    {
        // This game ends with the block, before the next one is constructed. That is the restart
        // which the save has to survive.
        Walkthrough game;
        Start(game, card);
        STEP(game.menu.Choose("Options"));
        // Chooses the line "Difficulty" again and again until the profile has the wanted value.
        // The bound, the number of modes, keeps a value that doesn't come up from causing an
        // endless loop; the comparison after the restart would then fail.
        for (size_t step = 0; step < std::size(Modes) && Profile().GetDifficulty() != GetParam().difficulty; ++step)
            STEP(game.menu.Choose("Difficulty"));
        STEP(game.menu.Choose("Back") && game.menu.Choose("New game") && game.Arrive("ATTIC"));
        EXPECT_THAT(game.ReadInfos(), HasSubstr("Missions done: 0%"));
        ASSERT_NO_FATAL_FAILURE(PlayLegs(game, {Attic, Shed, Garden, WriteTheDiary}));
        saved = game.ReadInfos();
    }
    Walkthrough game;
    Start(game, card);
    STEP(game.menu.Choose("Continue") && game.Arrive("ATTIC"));
    // This run doesn't set the difficulty, so the comparison shows whether the save has kept it.
    EXPECT_EQ(Profile().GetDifficulty(), GetParam().difficulty);
    EXPECT_THAT(saved, HasSubstr("Missions done: 64%"));
    // Compares the whole page with the one from before the restart, so that a loss shows up in
    // anything the page mentions, not just in the percentage.
    EXPECT_EQ(game.ReadInfos(), saved);
    ASSERT_NO_FATAL_FAILURE(PlayLegs(game, {FromDiaryToStudy, Study, Ridge, Gutter, Drain}));
    // The page must say 100% before the report to the Major, and although the test ends with seven
    // missions unwon.
    EXPECT_THAT(game.ReadInfos(),
                testing::AllOf(HasSubstr("Missions done: 100%"), HasSubstr("The Major awaits your report"),
                               testing::Not(HasSubstr("elsewhere"))));
    // The order matters: the report and the diary need Nib in the attic, where Drain has left him,
    // while the two extras quit to the menu and end elsewhere.
    ASSERT_NO_FATAL_FAILURE(PlayLegs(game, {ReportToTheMajor, WriteTheDiary, ChaseOnceMore, Regatta}));
    // Some missions stay unwon: hopscotch has no end, a heist resets its stations when it is over, and nobody has to
    // collect all the glows.
    EXPECT_THAT(MissionsNotWon(), testing::UnorderedElementsAre(
                                      "MISSION_MINIGAME1", "MISSION_CONTROLPANEL1", "MISSION_SHOOTTARGET1",
                                      "MISSION_COLLECT2", "MISSION_COLONY2", "MISSION_COLLECT2", "MISSION_COLLECT2"));
}

// The names of the modes become part of the test names, such as
// On/TheWholeGame.IsWonWithTheControllerAlone/Baby. GoogleTest wants them unique and without
// spaces or punctuation, so a second mode with normal difficulty needs a name of its own.
INSTANTIATE_TEST_SUITE_P(On, TheWholeGame, testing::ValuesIn(Modes),
                         [](const auto& tested) { return tested.param.name; });

TEST(AutoPlay, WinsTheWholeGameOnce) {
    Play play(SAMPLE_DISC);
    // While there is no HUD, this counts as not playing, so both waits below can ask in any frame.
    const auto isPlaying = [] {
        const GlobalInGameDatas_G* hud = Hud();
        return hud && hud->autoCompletion.IsActive();
    };
    typeLine("SetAutoCompletion");
    // The start has to be seen first, as the wait for the end would otherwise succeed before the
    // automatic play has begun.
    ASSERT_TRUE(play.Until(isPlaying));
    ASSERT_TRUE(play.Until([&] { return !isPlaying(); }, Play::FramesIn(800)));
    EXPECT_TRUE(MenuPlayer(play).UntilOpen() && play.Seconds(3));
    EXPECT_TRUE(CurrentLevel()->MenuLevel);
    // That the menu is back doesn't prove that the game was played through, so these levels must
    // have been opened on the way.
    for (const char* last : {"DREAM", "RIDGE", "DRAIN"})
        EXPECT_TRUE(ScriptMgr().GetLevelData(last)->Advancement.LevelOpened) << last;
    EXPECT_EQ(play.complaints, "");
}

} // namespace
