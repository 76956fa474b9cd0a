#include "GameLogicAgent_G.h"
#include "Interruptions.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"

TEST_P(Interruptions, LeaveTheGamePlayableAndTheRecordTrue) {
    // It may go on or end; if it has ended, it can be started again.
    const auto goesOn = [&] {
        if (!Settle()) return false;
        EXPECT_FALSE(Record().IsWon());
        EXPECT_EQ(Record().IsRunning(), Running() != nullptr);
        if (IsActive()) return true;
        const bool isHere = ScriptMgr().GetLevelDataForMission(&Record()) == ScriptMgr().GetCurrentLevelData();
        return (isHere || play.GoTo(levelName)) && GetParam().start(*this);
    };
    ASSERT_TRUE(GetParam().start(*this)) << *this;

    ASSERT_TRUE(ScriptMgr().GetGameLogicAgent()->PauseGame(0, MENU_TYPE::Pause, nullptr) && menu.UntilOpen());
    const f32 time = Running()->GetMissionRunningTime();
    play.Frames(10);
    EXPECT_EQ(Running()->GetMissionRunningTime(), time);
    ASSERT_TRUE(menu.Choose("Back") && Settle() && IsActive()) << "after a pause: " << *this;

    if (Running()->HoldsHero()) {
        ASSERT_TRUE(ScriptMgr().GetGameLogicAgent()->PauseGame(0, MENU_TYPE::Pause, nullptr) && menu.UntilOpen());
        ASSERT_TRUE(menu.Choose("Give up") && GoOn()) << "given up: " << *this;
        EXPECT_FALSE(Running() || Record().IsRunning() || Record().IsWon()) << *this;
        EXPECT_TRUE(nib.Rest() && nib.WalkTo(nib.Position() + nib.Front() * 0.2f)) << *this;
        ASSERT_TRUE(goesOn()) << "he may try again: " << *this;
    }

    ASSERT_TRUE(Die() && goesOn()) << "after a death: " << *this;
    ASSERT_TRUE(ResetGame() && goesOn()) << "after a reset: " << *this;

    nib.LetGo();
    ASSERT_TRUE(play.GoTo(levelName == std::string("SHED") ? "GARDEN" : "SHED") && GoOn()) << *this;
    EXPECT_FALSE(Running() || Record().IsRunning() || Record().IsWon()) << *this;
    EXPECT_TRUE(nib.Rest() && nib.WalkTo(nib.Position() + nib.Front() * 0.2f)) << *this;

    ASSERT_TRUE(play.Run(std::string("PlayLevel ") + levelName));
    ASSERT_TRUE(play.Until([&] { return MissionVolumeAgent_G::GetVolumeForMissionDef(Record()); }) && Settle())
        << *this;
    ASSERT_TRUE(IsActive() || GetParam().start(*this)) << *this;
    ASSERT_TRUE(ResetGame() && goesOn() && GetParam().win(*this) && GoOn()) << "it can still be won: " << *this;

    const auto isIdle = [] { return !ScriptMgr().GetMemoryCardMgr().IsBusy(); };
    ASSERT_TRUE(play.Run("Save") && play.Until(isIdle));
    Record().Story.Won = false;
    ASSERT_TRUE(play.Run("Load") && play.Until(isIdle));
    EXPECT_TRUE(Record().IsWon());
}
