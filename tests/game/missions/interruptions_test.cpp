/*
 * Takes each mission that is entered as a MissionCase through the ways in which it can be cut
 * short, and then through repeated losses and wins. After each interruption the mission's record
 * has to agree with what is really running, and the hero has to be able to play on. The first test
 * ends with a win that is saved and loaded, the second starts the mission again after a loss and
 * after wins. The case supplies start and win, so the steps here must suit missions that begin by
 * themselves as well as those that are walked into.
 */
#include "GameLogicAgent_G.h"
#include "Interruptions.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "MissionInfo_G.h"
#include "ScriptManager_G.h"
#include <algorithm>

TEST_P(Interruptions, LeaveTheGamePlayableAndTheMissionsRecordTrue) {
    // The mission may go on or end. If it has ended, it can be started again.
    const auto goesOn = [&] {
        if (!Settle()) return false;
        EXPECT_FALSE(Record().IsWon());
        EXPECT_EQ(Record().IsRunning(), Running() != nullptr);
        if (IsActive()) return true;
        // A restart may have put the hero in another level than the mission's. He is then taken
        // back first, because start expects to find the mission's level loaded.
        const bool isHere = ScriptMgr().GetLevelDataForMission(&Record()) == CurrentLevel();
        return (isHere || play.GoTo(levelName)) && GetParam().start(*this);
    };
    ASSERT_TRUE(GetParam().start(*this)) << *this;

    ASSERT_TRUE(ScriptMgr().GetGameLogicAgent()->PauseGame(MENU_TYPE::Pause, nullptr) && menu.UntilOpen());
    // The pause must stop the clock entirely, so the two times are compared for equality and not
    // within a tolerance.
    const f32 time = Running()->GetMissionRunningTime();
    play.Seconds(0.4f);
    EXPECT_EQ(Running()->GetMissionRunningTime(), time);
    ASSERT_TRUE(menu.Choose("Resume") && Settle() && IsActive()) << "after a pause: " << *this;

    if (Running()->HoldsHero()) {
        ASSERT_TRUE(ScriptMgr().GetGameLogicAgent()->PauseGame(MENU_TYPE::Pause, nullptr) && menu.UntilOpen());
        ASSERT_TRUE(menu.Choose("Give up") && GoOn()) << "given up: " << *this;
        EXPECT_FALSE(Running() || Record().IsRunning() || Record().IsWon()) << *this;
        EXPECT_TRUE(nib.Rest() && nib.WalkTo(nib.Position() + nib.Front() * 0.2f)) << *this;
        ASSERT_TRUE(goesOn()) << "he can try again: " << *this;
    }

    ASSERT_TRUE(Die() && goesOn()) << "after a death: " << *this;
    ASSERT_TRUE(ResetGame() && goesOn()) << "after a reset: " << *this;

    nib.LetGo();
    ASSERT_TRUE(play.GoTo(levelName == std::string("SHED") ? "GARDEN" : "SHED") && GoOn()) << *this;
    EXPECT_FALSE(Running() || Record().IsRunning() || Record().IsWon()) << *this;
    EXPECT_TRUE(nib.Rest() && nib.WalkTo(nib.Position() + nib.Front() * 0.2f)) << *this;

    ASSERT_TRUE(play.Run(std::string("PlayLevel ") + levelName));
    // The level is loaded over several frames. The mission can be started only when its volume
    // exists again.
    ASSERT_TRUE(play.Until([&] { return MissionVolumeAgent_G::GetVolumeForMissionDef(Record()); }) && Settle())
        << *this;
    // A mission that begins with its level is already active here, and calling start as well would
    // ask for a second beginning.
    ASSERT_TRUE(IsActive() || GetParam().start(*this)) << *this;
    ASSERT_TRUE(ResetGame() && goesOn() && GetParam().win(*this) && GoOn())
        << "the mission can still be won: " << *this;

    const auto isIdle = [] { return !MemoryCard().IsBusy(); };
    ASSERT_TRUE(play.Run("Save") && play.Until(isIdle));
    // Clears the win in memory after it has been saved. If it is set again below, it can only have
    // come from the memory card.
    Record().Story.Won = false;
    ASSERT_TRUE(play.Run("Load") && play.Until(isIdle));
    EXPECT_TRUE(Record().IsWon());
}

TEST_P(Interruptions, AndEndsLetTheMissionBeWonAgain) {
    const auto wins = [&] {
        Record().Now().Won = false; // `win` waits until this is set again
        return GetParam().win(*this);
    };
    const auto hasAgain = [&] { return std::ranges::count(MenuPlayer::Lines(), "Again") > 0; };
    // After a win, either a menu offers another try or the hero is free again. The result of the
    // wait isn't checked, since the next step asks which of the two has come.
    const auto comesToRest = [&] {
        return play.Until([&] { return hasAgain() || IsHandedBack(); }, Play::FramesIn(20));
    };

    ASSERT_TRUE(GetParam().start(*this) && play.Run(std::string("LoseCurrentMission")) && UntilLost()) << *this;
    ASSERT_TRUE(menu.Choose("Again") && play.Frames(5) && UntilStarted()) << "Again after a loss: " << *this;
    ASSERT_TRUE(wins()) << "after a loss: " << *this;
    nib.LetGo();
    comesToRest();
    if (hasAgain()) {
        ASSERT_TRUE(menu.Choose("Again") && play.Frames(5) && UntilStarted()) << "Again after a win: " << *this;
        ASSERT_TRUE(wins()) << "after a win: " << *this;
    }

    ASSERT_TRUE(GoOn() && play.Frames(5) && GoOn()) << "a menu may wait until he has arrived: " << *this;
    // Some missions keep running after their win. The things that they count stay collected, so they can't be won
    // again.
    if (Running()) return;
    const bool isHere = ScriptMgr().GetLevelDataForMission(&Record()) == CurrentLevel();
    ASSERT_TRUE(isHere || play.GoTo(levelName)) << *this;
    ASSERT_TRUE(play.Frames(5) && GoOn()) << "a text tells what the win has opened: " << *this;
    // The mission is won by now, so its record is opened again and its volume is told to start in
    // spite of the win.
    Record().Now().Opened = true;
    Volume().Options.StartEvenIfWon = true;
    if (!isHere || MissionInfo_G::Of(Record().Id.type).AutoStart)
        // As when the level is loaded: this also starts a mission that begins with its level.
        Volume().InitVolume();
    ASSERT_TRUE(GetParam().start(*this) && wins() && GoOn()) << "the mission starts and is won once more: " << *this;
}
