// Saving and continuing, as a player does on the sample disc.
#include "DVXGameMgr_G.h"
#include "Hero.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MenuPlayer.h"
#include "RtcScriptAgent_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "console_os.h"
#include "memory_card.h"
#include <gmock/gmock.h>
#include <sstream>

namespace {

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;
using testing::StartsWith;

s32 Money() { return Profile().GetMoney(); }

// Two runs share one folder as their memory card: the block saves and ends its LevelPlay, then a
// second run meets a damaged copy, a failing read and the good save in turn.
TEST(Continue, PutsTheHeroWhereHeStoodUnlessTheSaveIsDamaged) {
    constexpr char OnHost[] = "NIBA00-Save Game 1.save";
    TemporaryFolder card;
    Vec3f stood;
    {
        LevelPlay play("SHED");
        insertCard(0, card.path);
        Hero nib(play);
        MenuPlayer menu(play);
        // He walks about 0.72 away (0.6 along x, 0.4 along z) before saving, so a continue that
        // put him back where he began the walk would miss the limit of 0.02 below.
        ASSERT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.6f, 0, 0.4f)) && nib.Rest());
        stood = nib.Position();
        ASSERT_TRUE(play.Run("BeRich") && play.Run("AskMenuSave 0 MENU_SAVE"));
        ASSERT_TRUE(menu.Choose("Save") && menu.UntilOpen());
        EXPECT_EQ(menu.Text(), "Saved.");
    }
    // Read once the first run has ended, so these are the bytes that it left behind.
    const std::string good = card.Read(OnHost);
    std::string damaged = good;
    // Flipping the lowest bit is sure to change the byte, whatever it holds. `at` throws if the
    // save is shorter than 9001 bytes, instead of writing past its end.
    damaged.at(9000) ^= 1;

    LevelPlay play("MENU02");
    Hero nib(play);
    MenuPlayer menu(play);
    // Swaps the save while the card is out. The two frames let the game run with an empty slot
    // before the card returns, and the half second gives it time to look at the new contents.
    const auto insertCardWith = [&](const std::string& save) {
        pullCard(0);
        play.Frames(2);
        card.Write(OnHost, save);
        insertCard(0, card.path);
        play.Seconds(0.5f);
    };
    ASSERT_TRUE(menu.UntilOpen());
    insertCardWith(damaged);
    // The code counts slots from 0 but the files count from 1, so slot 0 is "Save Game 1".
    EXPECT_TRUE(MemoryCard().GetSlot(0).corrupt);
    EXPECT_THAT(menu.Lines(), Not(Contains("Continue")));
    EXPECT_THAT(menu.Text(), HasSubstr("A save is damaged."));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("Save Game 1"));
    play.Look("save_damaged");

    // The damaged save is still on the card here. When the read itself fails, the menu must say
    // that the save can't be read, not that it is damaged.
    pullCard(0);
    play.Frames(2);
    insertCard(0, card.path);
    failCardCall(0, "read", 1, CardResult::IoError); // as if the host couldn't read the file
    ASSERT_TRUE(play.Until([&] { return menu.Text() == "A save can't be read."; }));

    // The same run must now offer "Continue", so neither the damage nor the failed read may stick
    // to the slot once a good save is there.
    insertCardWith(good);
    ASSERT_TRUE(menu.Choose("Continue") && play.UntilIn("SHED"));
    EXPECT_EQ(Money(), 1'000'000);
    EXPECT_LT(nib.DistanceTo(stood), 0.02f) << nib;
}

TEST(Continue, DoesntRepeatASpeechThatTheHeroHasHeardThere) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    MenuPlayer menu(play);
    // Wrapped in a function so that `Until` can look at the flag again as the game runs, instead
    // of getting its value once.
    const auto speaks = [] { return RtcScriptAgent_G::IsPlayingRtc; };
    ASSERT_TRUE(nib.WalkTo("AUDIENCE", 0.15f)) << nib;
    // The speech has to be running and the hero standing before A is pressed, or the jump might
    // not happen and the check after it would prove nothing.
    ASSERT_TRUE(play.Until(speaks) && play.Until(nib.Stands()));
    nib.Press(Pad::A);
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(speaks()) << "he only jumped, and hasn't left the place";

    const Vec3f faced = nib.Front();
    // Clears what was noted about him so far, or the wait during the first speech would count as a
    // WAITRTC after the continue.
    nib.Forget();
    ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen() && menu.Choose("Continue") && play.UntilIn("ATTIC"));
    play.Seconds(1);
    EXPECT_FALSE(nib.WentThrough({State::WAITRTC})) << nib;
    // The product of two directions of length 1 is the cosine of the angle between them, so 0.99
    // allows a turn of about 8 degrees.
    EXPECT_GT(nib.Front() * faced, 0.99f) << "he still faces the Major";
    // Walking off and coming back must start the speech again: it is held back only while he stays
    // where he continued.
    ASSERT_TRUE(nib.WalkTo("Plot1") && nib.WalkTo("AUDIENCE", 0.15f)) << nib;
    EXPECT_TRUE(play.Until(speaks));
}

TEST(Continue, PutsTheHeroAwayFromCreaturesThatBite) {
    LevelPlay play("GARDEN");
    Hero nib(play);
    MenuPlayer menu(play);
    const Vec3f before(2.14f, 0, 4.9f);
    // He comes to rest here first, so that the game has a harmless place to return him to.
    nib.PutAt(before);
    ASSERT_TRUE(nib.Rest()) << nib;
    // About 0.47 from the creatures' place, and for three frames only. The continue must choose
    // the earlier place, not this last one.
    nib.PutAt(Place("EARWIGS") + Vec3f(0.4f, 0, 0.25f));
    play.Frames(3);
    ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen() && menu.Choose("Continue") && play.UntilIn("GARDEN"));
    EXPECT_LT(nib.DistanceTo(before), 0.1f) << nib;
}

TEST(Continue, GivesAHeroBesideAnEnemyTimeToGetAway) {
    LevelPlay play("STUDY");
    Hero nib(play);
    MenuPlayer menu(play);
    nib.PutAt({7.6f, 0, 4.2f}); // on the moth's mat
    play.Frames(5);
    ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen() && menu.Choose("Continue") && play.UntilIn("STUDY"));
    nib.Forget();
    // He must stand unhurt for the whole 4.5 seconds. The hit awaited afterwards shows that the
    // enemy was near enough all along, so the quiet was not just its absence.
    EXPECT_TRUE(play.Seconds(4.5f) && nib.Stands()() && !nib.WentThrough({State::IMPACT})) << nib;
    EXPECT_TRUE(play.Until(nib.IsIn(State::IMPACT)));
}

TEST(Continue, TurnsAHeroWhoSavedInFrontOfAWallToTheSide) {
    TemporaryFolder card;
    LevelPlay play("ATTIC");
    insertCard(0, card.path);
    Hero nib(play);
    MenuPlayer menu(play);
    nib.PutAt(Place("SAVE") + VEC3F_DOWN * 0.3f, VEC3F_BACK); // the game asks at once whether to save
    ASSERT_TRUE(menu.UntilOpen() && menu.Choose("Save") && menu.UntilOpen());
    menu.Press(PadButton::B);
    ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen() && menu.Choose("Continue") && play.UntilIn("ATTIC"));
    // Either side will do, hence `Abs`: x is near 1 or -1 when he looks along the x axis. He was
    // put there facing VEC3F_BACK.
    EXPECT_NEAR(Abs(nib.Front().x), 1, 0.01f);
    play.Look("continued");
}

// Each case starts a run, brings the hero into one state from a known place, quits in the middle
// of it and expects him to stand near that place after "Continue".
TEST(Continue, PutsTheHeroWhereHeLastStoodWhereverThePlayerQuits) {
    const Vec3f bank(-1.3f, 0.1f, 2), landing(-1.35f, 0.1f, -2.3f);
    const struct {
        const char* when;
        Vec3f from, towards;
        State state;
        // Cases that give no health get 3. With 1, the water takes his last, which leads to DROWN
        // and CHECKPOINT instead of just IMPACTWATER.
        s32 health = 3;
    } cases[] = {
        {"in a jump along the canal", bank, VEC3F_FRONT, State::JUMP},
        {"in a jump over it", bank, VEC3F_RIGHT, State::JUMP},
        {"hurt by its water", bank, VEC3F_RIGHT, State::IMPACTWATER},
        {"drowning", bank, VEC3F_RIGHT, State::DROWN, 1},
        {"on his way back", bank, VEC3F_RIGHT, State::CHECKPOINT, 1},
        {"on a raft", landing, VEC3F_RIGHT, State::RAFT},
    };
    for (const auto& quits : cases) {
        SCOPED_TRACE(quits.when);
        LevelPlay play("DRAIN");
        Hero nib(play);
        MenuPlayer menu(play);
        nib.PutAt(quits.from, quits.towards);
        ASSERT_TRUE(nib.Rest());
        // Makes the starting place the checkpoint as well, so the cases in which he dies can be
        // held to the same distance as the others.
        nib.Agent().SetLastCheckPointPosAndRot(quits.from, QUAT_NULL);
        ScriptMgr().PlayerSave.Health = quits.health;
        nib.Steer(quits.towards);
        nib.Press(Pad::A);
        // Waits a little longer once the state has begun, so that the quit falls in the middle of
        // it and not on its first frame.
        ASSERT_TRUE(play.Until(nib.IsIn(quits.state)) && play.Seconds(0.2f)) << nib;
        ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen()) << nib;
        // The direction stays held until the main menu is open, so he is still being steered as he
        // quits. It must be let go before the continue, or he would walk away from the place that
        // is checked.
        nib.LetGo();
        ASSERT_TRUE(menu.Choose("Continue") && play.UntilIn("DRAIN"));
        nib.Forget();
        // Two seconds are enough to show a fall or a slide into the water, which a check right
        // after loading would miss.
        EXPECT_TRUE(play.Seconds(2) && nib.Stands()()) << nib;
        EXPECT_LT(nib.DistanceTo(quits.from), 0.3f) << nib;
    }
}

TEST(Continue, TheCommandsSaveAndLoadInTheMiddleOfALevel) {
    LevelPlay play("SHED");
    Hero nib(play);
    const auto idle = [] { return !MemoryCard().IsBusy(); };
    ASSERT_TRUE(play.Run("BeRich") && play.Run("Save") && play.Until(idle));
    // Makes the money differ from the save (999,999 against 1,000,000), so the check shows that
    // "Load" really brought the old sum back.
    Profile().AddMoney(-1);
    ASSERT_TRUE(play.Run("Load") && play.Until(idle));
    EXPECT_EQ(Money(), 1'000'000);
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    // Loading inside a level must leave him under the player's control, not just put him in the
    // right place.
    EXPECT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.3f, 0, 0))) << nib;

    // With no card in the slot the command must fail at once and say so.
    pullCard(0);
    EXPECT_FALSE(play.Run("Save"));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("Save"));
}

/// A card with a save from the shed: Nib is rich, and has won its switch mission.
struct Story : testing::Test {
    // The run is local to the constructor, so it has ended before the test starts its own. The
    // checks are EXPECT because ASSERT returns from the function, which a constructor doesn't
    // allow.
    Story() {
        LevelPlay play("SHED");
        insertCard(0, card.path);
        ScriptMgr().GetMission("SHED", "MISSION_SWITCH1")->Story.Won = true;
        // 3840 seconds are 64 minutes, which `Label` shows as 1:04.
        Profile().AddTime(3840);
        EXPECT_TRUE(play.Run("BeRich") && play.Run("Save") && play.Until(IsCardIdle));
    }
    // The line by which the menus show this save. It depends on what the constructor sets up, so
    // the two must change together.
    static constexpr const char* Label = "1: The shed, 5%, 1:04";
    static bool IsCardIdle() { return !MemoryCard().IsBusy(); }

    /// The menu, with that card in its slot.
    struct Title : LevelPlay {
        // The card is taken out until the menu is open and only then put in, so each run meets it
        // as a card that arrives, whatever was in the slot before.
        explicit Title(const ::TemporaryFolder& card) : LevelPlay("MENU02") {
            pullCard(0);
            EXPECT_TRUE(menu.UntilOpen());
            insertCard(0, card.path);
            EXPECT_TRUE(Seconds(0.5f));
        }
        // Chooses the `answers` in order between "Save" and "Saved.", for example {Label, "Replace
        // it"}. Without answers it succeeds only if the menu asks nothing, so a plain `Save()`
        // also checks that no question came up.
        bool Save(const std::vector<std::string>& answers = {}) {
            return Run("AskMenuSave 0 MENU_SAVE") && menu.Choose("Save") &&
                   std::ranges::all_of(answers, [&](const auto& line) { return menu.Choose(line); }) &&
                   Until([] { return MenuPlayer::Text() == "Saved."; }) && menu.Choose("Back");
        }
        // Returns once the main menu is open, so the caller can choose a line at once.
        bool Quit() {
            menu.Press(PadButton::Start);
            return menu.Choose("Quit") && UntilIn("MENU02") && menu.UntilOpen();
        }

        // Built after the LevelPlay that it refers to but before the constructor's body, which
        // already uses it.
        MenuPlayer menu{*this};
    };

    // Belongs to the fixture, so the files outlast the runs in a test and one run can find what
    // another has saved.
    TemporaryFolder card;
};

TEST_F(Story, GoesOnInALevelChosenFromTheExtras) {
    Title play(card);
    // Entered without "Continue", yet the money is that of the save: a level from the extras
    // belongs to the story on the card.
    ASSERT_TRUE(play.menu.ChooseExtra("The garden") && play.UntilIn("GARDEN"));
    EXPECT_EQ(Money(), 1'000'000);
    Profile().AddMoney(5);
    ASSERT_TRUE(play.Save());
    EXPECT_EQ(MemoryCard().GetInfoDirectory(), SaveResult::Ok);
    EXPECT_EQ(MemoryCard().GetSlot(0).info.points, 1'000'005);
}

TEST_F(Story, DoesntMoveTheStartOfANewGame) {
    Title play(card);
    Hero nib(play);
    ASSERT_TRUE(play.menu.Choose("Extras") && play.menu.Choose("Back"));
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.menu.Choose("New game") && play.UntilIn("ATTIC"));
    EXPECT_LT(nib.DistanceTo("Plot1"), 0.1f) << nib;
}

// The first run refuses to replace the save, the second agrees, and the third shows what is then
// on the card.
TEST_F(Story, IsReplacedByAnotherOnlyWhenThePlayerAgrees) {
    {
        Title play(card);
        ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.menu.Choose("New game") && play.UntilIn("ATTIC"));
        EXPECT_EQ(Money(), 0);
        ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && play.menu.Choose("Save") && play.menu.Choose(Label));
        EXPECT_THAT(play.menu.Text(), HasSubstr("replace"));
        play.Look("save_replaces");
        // Goes back through three pages: the question about replacing, the list of slots, and the
        // page that offered "Save".
        for (s32 page = 0; page < 3; ++page) ASSERT_TRUE(play.menu.Choose("Back"));
        ASSERT_TRUE(play.Seconds(0.5f) && play.Quit());
        ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED")) << "nothing has been won in the new game";
        EXPECT_EQ(Money(), 1'000'000);
    }
    {
        Title play(card);
        ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED"));
        EXPECT_EQ(Money(), 1'000'000);
        ASSERT_TRUE(play.Save()) << "there is no question, because the player went on from this save";
        ASSERT_TRUE(play.Quit() && play.Run("CheatNoRtc ON") && play.menu.Choose("New game"));
        // A new game is not the one in slot 1, so here the slot must be picked and the replacement
        // confirmed.
        ASSERT_TRUE(play.UntilIn("ATTIC") && play.Save({Label, "Replace it"}));
    }
    Title play(card);
    ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("ATTIC"));
}

TEST_F(Story, IsntReplacedIfTheCardCouldntBeReadWhenThePlayerChoseSave) {
    Title play(card);
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.menu.Choose("New game") && play.UntilIn("ATTIC"));
    ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && play.menu.UntilOpen());
    // Set up only once the menu is open, so it strikes the access to the card that choosing "Save"
    // causes.
    failCardCall(0, "mount", 1, CardResult::IoError);
    ASSERT_TRUE(play.menu.Choose("Save") && play.menu.UntilOpen());
    EXPECT_THAT(play.menu.Text(), HasSubstr("Not saved"));
    // At the second attempt the card can be read, and the story must be listed as taken: the
    // failure mustn't have made slot 1 look free.
    ASSERT_TRUE(play.menu.Choose("Back") && play.Run("AskMenuSave 0 MENU_SAVE") && play.menu.Choose("Save"));
    EXPECT_EQ(play.menu.Lines().front(), Label);
}

TEST_F(Story, LeavesRoomForThreeOtherPlayers) {
    const auto selected = [] { return MenuManager_G::OfFirstGame()->GetBox().selected; };
    {
        Title play(card);
        // Every round starts a new game and expects the next free slot to be selected. After three
        // rounds the four slots are full, so in the last one "Back" is selected.
        for (const char* slot : {"2: free", "3: free", "4: free", "Back"}) {
            SCOPED_TRACE(slot);
            ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.menu.Choose("New game") && play.UntilIn("ATTIC"));
            ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && play.menu.Choose("Save"));
            play.Look("save_slots");
            EXPECT_EQ(play.menu.Lines().front(), Label);
            EXPECT_EQ(play.menu.Lines()[size_t(selected())], slot);
            play.menu.Press(PadButton::A); // too early, so it chooses nothing
            ASSERT_TRUE(play.menu.Choose(slot) && play.menu.Choose("Back"));
            // Saving again must need no answer, because the slot now holds this very game. The
            // round with "Back" skips it, as that game has no slot.
            ASSERT_TRUE(play.Seconds(0.5f) && (*slot == 'B' || play.Save()) && play.Quit());
        }
    }
    card.Write("NIBA00-Save Game 2.save", "damaged");
    const auto third = card.path / "NIBA00-Save Game 3.save", fourth = card.path / "NIBA00-Save Game 4.save";
    // File 4 was written after file 3. Making it an hour older turns the order round, so the
    // selection must follow the time of the file and not the number of the slot.
    std::filesystem::last_write_time(fourth, last_write_time(third) - std::chrono::hours(1));
    Title play(card);
    EXPECT_EQ(play.menu.Text(), "A save is damaged.");
    ASSERT_TRUE(play.menu.Choose("Continue"));
    play.Look("load_slots");
    EXPECT_THAT(play.menu.Lines(), ElementsAre(Label, StartsWith("3: The attic"), StartsWith("4: The attic"), "Back"));
    EXPECT_EQ(selected(), 1) << "the game that was saved last";
    play.menu.Press(PadButton::A);
    ASSERT_TRUE(play.menu.Choose(play.menu.Lines()[1]) && play.UntilIn("ATTIC"));
    // Counted from 0, so 2 is the third slot.
    EXPECT_EQ(MemoryCard().FindOwnGame(), 2);

    std::filesystem::remove(fourth);
    ASSERT_TRUE(play.Save() && play.Quit() && play.menu.Choose("Load game"));
    EXPECT_THAT(play.menu.Lines(), ElementsAre(Label, StartsWith("3: The attic"), "Back"));
    EXPECT_EQ(selected(), 0) << "the other's game, although the player has just saved his own";
    ASSERT_TRUE(play.menu.Choose(Label) && play.UntilIn("SHED"));
    EXPECT_EQ(Money(), 1'000'000);
    EXPECT_TRUE(play.Save());
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("damaged"));
}

TEST_F(Story, CanBeLoadedAfterANewGameWasStartedByMistake) {
    Title play(card);
    EXPECT_THAT(play.menu.Lines(), Not(Contains("Load game"))) << "\"Continue\" leads there";
    ASSERT_TRUE(play.Run("CheatNoRtc ON") && play.menu.Choose("New game") && play.UntilIn("ATTIC"));
    // Gives the new game something to lose. Without it, quitting would leave nothing in progress
    // and there would be no question.
    CurrentLevel()->Advancement.CollectedBits.Set(0); // as if he had taken a glow
    ASSERT_TRUE(play.Seconds(0.5f) && play.Quit());
    play.Look("load_game");
    ASSERT_TRUE(play.menu.Choose("Load game"));
    EXPECT_THAT(play.menu.Text(), HasSubstr("The game in progress"));
    play.Look("load_game_asks");
    // Backing out of the question must leave the new game as it was, so "Continue" still leads to
    // the attic.
    ASSERT_TRUE(play.menu.Choose("Back") && play.menu.Choose("Continue") && play.UntilIn("ATTIC"));
    ASSERT_TRUE(play.Seconds(0.5f) && play.Quit());
    // The first "Load game" opens the question and the second, a line in it, agrees.
    ASSERT_TRUE(play.menu.Choose("Load game") && play.menu.Choose("Load game") && play.UntilIn("SHED"));
    EXPECT_EQ(Money(), 1'000'000);
    ASSERT_TRUE(play.Seconds(0.5f) && play.Quit());
    EXPECT_THAT(play.menu.Lines(), Not(Contains("Load game")));

    ASSERT_TRUE(play.menu.Choose("New game") && play.UntilIn("ATTIC"));
    CurrentLevel()->Advancement.CollectedBits.Set(0);
    ASSERT_TRUE(play.Seconds(0.5f) && play.Quit() && play.menu.Choose("Load game") && play.menu.Choose("Save first"));
    // Saves the new game in slot 2 first, after which the list of saves to load comes up by
    // itself.
    ASSERT_TRUE(play.menu.Choose("2: free") && play.menu.Choose(Label) && play.UntilIn("SHED"));
    EXPECT_TRUE(MemoryCard().IsAnothersGame(1)) << "the new game is still there";
}

TEST_F(Story, IsntMovedByALevelOfTheExtrasUnlessThePlayerSavesOrGoesOnThere) {
    Title play(card);
    // The pass without a save must come first, since the other moves the story to the garden for
    // good.
    for (const bool saves : {false, true}) {
        ASSERT_TRUE(play.menu.ChooseExtra("The garden") && play.UntilIn("GARDEN") && play.Seconds(0.5f));
        ASSERT_TRUE((!saves || play.Save()) && play.Seconds(0.5f) && play.Quit());
        EXPECT_FALSE(ScriptMgr().GetLevelData("GARDEN")->Advancement.LevelOpened)
            << "an extra doesn't open its level, because that may open others";
        ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn(saves ? "GARDEN" : "SHED") && play.Seconds(0.5f));
        ASSERT_TRUE(play.Quit());
    }
    // Going on from an extra to the next level does move the story, even without a save.
    ASSERT_TRUE(play.menu.ChooseExtra("The shed") && play.UntilIn("SHED") && play.GoTo("ATTIC") && play.Seconds(0.5f));
    ASSERT_TRUE(play.Quit() && play.menu.Choose("Continue"));
    EXPECT_TRUE(play.UntilIn("ATTIC"));
}

TEST_F(Story, GoesOnWhereThePlayerLeftItIfHeSavesInTheMainMenuOrInARaceForTwo) {
    for (const bool races : {false, true}) {
        SCOPED_TRACE(races);
        {
            Title play(card);
            ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED") && play.Seconds(0.5f));
            // Each pass sets its own bit, 0 and then 1. The first pass leaves bit 0 in the save,
            // so using it again would let the second succeed without having saved anything.
            CurrentLevel()->Advancement.CollectedBits.Set(races); // as if he had taken a glow
            ASSERT_TRUE(play.Quit());
            if (races) {
                ASSERT_TRUE(play.menu.ChooseExtra("Race for two") && play.UntilIn("REGATTA") && play.Seconds(1));
                closeWindow();
            } else {
                ASSERT_TRUE(play.menu.Choose("Exit game"));
            }
            ASSERT_TRUE(play.menu.UntilOpen());
            play.menu.Press(PadButton::Down); // to "Save first"
            // Pressed directly, because the program is expected to end after this and no menu will
            // be left to wait for. `Seconds` returns false when that happens.
            pressPadButtons(0, PadButton::A);
            EXPECT_FALSE(play.Seconds(1)) << "the program ends once it has saved";
        }
        Title play(card);
        ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED"));
        EXPECT_TRUE(CurrentLevel()->Advancement.CollectedBits.Get(races));
    }
}

TEST_F(Story, BeginsAtTheStartIfThePlayerSavesInTheMainMenuBeforeHeHasPlayed) {
    std::filesystem::remove(card.path / "NIBA00-Save Game 1.save");
    {
        Title play(card);
        ASSERT_TRUE(play.Run("Save") && play.Until(IsCardIdle));
    }
    Title play(card);
    Hero nib(play);
    ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("ATTIC"));
    EXPECT_LT(nib.DistanceTo("Plot1"), 0.1f) << nib;
}

TEST_F(Story, IsNotReplacedWithoutAQuestionEvenIfAnotherProgramWroteIt) {
    constexpr char Save[] = "NIBA00-Save Game 1.save";
    const std::string story = card.Read(Save);
    std::filesystem::remove(card.path / Save);
    Title play(card);
    ASSERT_TRUE(play.menu.ChooseExtra("The garden") && play.UntilIn("GARDEN"));
    card.Write(Save, story); // as if another program had written it
    ASSERT_TRUE(play.Run("AskMenuSave 0 MENU_SAVE") && play.menu.Choose("Save"));
    ASSERT_EQ(play.menu.Lines().front(), Label);
    // Written while the list is open, so the menu still shows "2: free" for a slot that has just
    // been filled. The question must depend on the card, not on the line shown.
    card.Write("NIBA00-Save Game 2.save", story);
    ASSERT_TRUE(play.menu.Choose("2: free"));
    EXPECT_THAT(play.menu.Text(), HasSubstr("replace"));
}

TEST_F(Story, IsReplacedByTheCommandSaveOnlyOnceThePlayerHasContinuedIt) {
    constexpr char Save[] = "NIBA00-Save Game 1.save";
    const std::string story = card.Read(Save);
    Title play(card);
    EXPECT_FALSE(play.Run("Save"));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("AskMenuSave 0 MENU_SAVE"));
    EXPECT_EQ(card.Read(Save), story);

    ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED"));
    EXPECT_TRUE(play.Run("Save"));
    // No frame passes between the two commands, so the first save is still under way.
    EXPECT_FALSE(play.Run("Save"));
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("busy"));
    SaveState state = SaveState::Idle;
    // Starts as a failure, so the check can't pass merely because `GetSaveSync` left the value
    // alone.
    SaveResult result = SaveResult::IoError;
    ASSERT_TRUE(play.Until(IsCardIdle));
    MemoryCard().GetSaveSync(state, result);
    EXPECT_EQ(result, SaveResult::Ok) << "the second command must not look like a failure of the first save";
    EXPECT_NE(card.Read(Save), story);
}

TEST_F(Story, KeepsThePointsWonSinceTheSaveWhenThePlayerQuitsToTheMenu) {
    Title play(card);
    ASSERT_TRUE(play.menu.Choose("Continue") && play.UntilIn("SHED"));
    Profile().AddMoney(7);
    ASSERT_TRUE(play.Quit() && play.menu.Choose("Continue") && play.UntilIn("SHED"));
    // Nothing was saved after the 7 points, so loading the card again would give 1,000,000.
    // "Continue" has to go on from the progress in memory.
    EXPECT_EQ(Money(), 1'000'007);
}

/// One run of the program, which begins in the main menu, without a save. `Do` carries out one word of a test case,
/// such as "save" or "quit". Even without a save, "continue" works until the program ends, because progress stays in
/// memory.
struct ProgramRun : LevelPlay {
    // Adds a mission to the shed for the word "win". The 50 is the sum that the test expects to
    // own after a win.
    ProgramRun() : LevelPlay("MENU02", "AddMISSION SHED MISSION_GOTO1 ALL 0 50") {}

    static MissionDef_G& Mission() { return *ScriptMgr().GetMission("SHED", "MISSION_GOTO1"); }
    /// Chooses the line. If the menu asks something, stores the question and agrees.
    bool Choose(const char* line, const char* agreeing) {
        if (!menu.Choose(line)) return false;
        const bool asks = std::ranges::count(menu.Lines(), agreeing) > 0;
        question = asks ? menu.Text() : "";
        return !asks || menu.Choose(agreeing);
    }
    bool Do(const std::string& word) {
        const auto isClosed = [] { return !MenuPlayer::IsOpen(); };
        if (word == "new") return Run("CheatNoRtc ON") && Choose("New game", "Start again") && UntilIn("ATTIC");
        if (word == "list") return menu.ChooseExtra("The shed") && UntilIn("SHED");
        // Waits for the level that the last "quit" noted in `place`, so the word makes sense only
        // after a "quit".
        if (word == "continue") return menu.Choose("Continue") && UntilIn(place);
        if (word == "win") {
            // Marks the mission as won without playing it, then opens the menu for its number. A
            // second "win" does exactly the same and must not pay again.
            Mission().Story.Won = true;
            return Run("AskMenuSave " + std::to_string(Mission().GetNumber())) && menu.Choose("Continue") &&
                   Until(isClosed);
        }
        // The assignment is also the result, so this word always succeeds. Unlike "win" it opens
        // no menu, and leaves progress that no save holds.
        if (word == "report") return ScriptMgr().GetMission("ATTIC", "MISSION_GOTO1")->Story.Won = true;
        if (word == "save")
            return Run("AskMenuSave 0 MENU_SAVE") && menu.Choose("Save") &&
                   Until([] { return MenuPlayer::Text() == "Saved."; }) && menu.Choose("Back") && Until(isClosed);
        if (word == "quit") {
            // Noted before leaving, as the current level is a different one afterwards.
            place = CurrentLevel()->LevelName.Get();
            Seconds(0.3f);
            menu.Press(PadButton::Start);
            return menu.Choose("Quit") && UntilIn("MENU02") && menu.UntilOpen();
        }
        if (word == "format") return MemoryCard().FormatMC(true) && Until([] { return !MemoryCard().IsBusy(); });
        // The comma drops whatever pullCard gives and returns the result of `Frames`.
        if (word == "pull") return pullCard(0), Frames(2);
        if (word == "leave") {
            menu.Press(PadButton::B); // selects the line that leaves the game
            pressPadButtons(0, PadButton::A);
            // If nothing would be lost the program ends, `Frames` returns false and there is no
            // menu to read, so the question stays empty. Both outcomes count as success, and the
            // test judges the question.
            question = Frames(10) ? menu.Text() : "";
            return true;
        }
        ADD_FAILURE() << word;
        return false;
    }

    MenuPlayer menu{*this};
    std::string question, place;
};

// Plays each case word by word in a fresh run and then checks the question stored by its last
// word, which must therefore be "new" or "leave". For example, "new win save quit format leave"
// must ask, because formatting has erased the only save.
TEST(Continue, AsksOnlyWhenSomethingWouldBeLostAndPaysAWinOnce) {
    constexpr const char *Nothing = "", *Unsaved = "game in progress", *Since = "since the last save";
    const struct {
        const char* steps;
        const char* lastQuestion;
    } cases[] = {
        {"new save quit continue win quit continue win quit leave", Since},
        {"new win save quit continue quit list quit leave", Nothing},
        {"new win quit list quit new", Unsaved},
        {"new win save quit new", Nothing},
        {"pull new win quit continue win quit leave", Unsaved},
        {"new win save quit format leave", Unsaved},
        {"new save report quit leave", Since},
    };
    for (const auto& [steps, lastQuestion] : cases) {
        SCOPED_TRACE(steps);
        ProgramRun play;
        std::istringstream words(steps);
        for (std::string word; words >> word;) {
            ASSERT_TRUE(play.Do(word)) << word << ": " << play.menu.Text();
            if (word == "win") {
                // Holds after a second win too: 50, not 100.
                EXPECT_EQ(Money(), 50);
            }
        }
        EXPECT_THAT(play.question, HasSubstr(lastQuestion));
        // Every text contains the empty string, so the check above proves nothing for the cases
        // with `Nothing`. This one demands that the question is empty there, and only there.
        EXPECT_EQ(play.question.empty(), !*lastQuestion);
    }
}

TEST(Continue, WorksWithoutACardAsLongAsTheProgramRuns) {
    LevelPlay play("MENU02");
    MenuPlayer menu(play);
    Hero nib(play);
    pullCard(0);
    ASSERT_TRUE(menu.UntilOpen() && menu.ChooseExtra("The shed") && play.UntilIn("SHED"));
    // The second round shows that what was kept in memory adds up: 7 points after the first and 14
    // after the second.
    for (s32 times = 1; times <= 2; ++times) {
        ASSERT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.6f, 0, 0.4f)) && nib.Rest());
        const Vec3f stood = nib.Position();
        Profile().AddMoney(7);
        menu.Press(PadButton::Start);
        ASSERT_TRUE(menu.UntilOpen());
        // Set once the menu is open, just before he quits, so that he leaves the level with no
        // health.
        ScriptMgr().PlayerSave.Health = 0;
        ASSERT_TRUE(menu.Choose("Quit") && play.UntilIn("MENU02"));
        ASSERT_TRUE(menu.Choose("Continue") && play.UntilIn("SHED"));
        EXPECT_EQ(Money(), 7 * times);
        EXPECT_EQ(ScriptMgr().PlayerSave.Health, 3) << "a dying hero is healthy again";
        EXPECT_LT(nib.DistanceTo(stood), 0.02f) << nib;
    }
}

TEST_F(Story, ADamagedCardIsFormattedWhenThePlayerAgrees) {
    Title play(card);
    pullCard(0);
    play.Frames(2);
    // Written while the card is out, so the game meets the unusable sector size when the card is
    // inserted.
    card.Write("card.txt", "sector-size 0");
    insertCard(0, card.path);
    ASSERT_TRUE(play.Until([] { return MenuPlayer::Text() == "The memory card is damaged."; }));
    play.Look("card_damaged");
    ASSERT_TRUE(play.menu.Choose("Format the card") && play.menu.Choose("Format it"));
    // An empty text alone could also mean that no menu is shown, so this waits for a menu that has
    // lines but no notice.
    ASSERT_TRUE(play.Until([] { return MenuPlayer::Text().empty() && !MenuPlayer::Lines().empty(); }));
    EXPECT_EQ(MemoryCard().GetInfoDirectory(), SaveResult::Ok);
    // Formatting has erased the story as well, so there is nothing left to continue.
    EXPECT_THAT(play.menu.Lines(), Not(Contains("Continue")));
}

} // namespace
