// Saving and going on, as a player does it on the sample disc.
#include "DVXGameMgr_G.h"
#include "Hero.h"
#include "MemoryCardManager_C.h"
#include "MenuPlayer.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "memory_card.h"
#include <gmock/gmock.h>

namespace {

using testing::Contains;
using testing::Not;

s32 Money() { return ScriptMgr().GetDVXGameMgr().GetMoney(); }

TEST(Continue, LeadsToWhereHeStoodInTheLastRunUnlessTheSaveIsDamaged) {
    constexpr char OnHost[] = "NIBA00-Save Game 1.save";
    TemporaryFolder card;
    Vec3f stood;
    {
        LevelPlay play("SHED");
        insertCard(0, card.path);
        Hero nib(play);
        MenuPlayer menu(play);
        ASSERT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.6f, 0, 0.4f)) && nib.Rest());
        stood = nib.Position();
        ASSERT_TRUE(play.Run("BeRich") && play.Run("AskMenuSave 0 MENU_SAVE"));
        ASSERT_TRUE(menu.Choose("Save") && menu.UntilOpen());
        EXPECT_EQ(menu.Text(), "Saved.");
    }
    const std::string good = card.Read(OnHost);
    std::string damaged = good;
    damaged.at(9000) ^= 1;

    LevelPlay play("MENU02");
    Hero nib(play);
    MenuPlayer menu(play);
    const auto insertCardWith = [&](const std::string& save) {
        pullCard(0);
        play.Frames(2);
        card.Write(OnHost, save);
        insertCard(0, card.path);
        play.Seconds(0.5f);
    };
    ASSERT_TRUE(menu.UntilOpen());
    insertCardWith(damaged);
    EXPECT_TRUE(ScriptMgr().GetMemoryCardMgr().GetSlot(0).corrupt);
    EXPECT_THAT(menu.Lines(), Not(Contains("Continue")));

    insertCardWith(good);
    ASSERT_TRUE(menu.Choose("Continue") && play.UntilIn("SHED"));
    EXPECT_EQ(Money(), 1'000'000);
    EXPECT_LT(nib.DistanceTo(stood), 0.02f) << nib;
}

TEST(Continue, TheCommandsSaveAndLoadInTheMiddleOfALevel) {
    LevelPlay play("SHED");
    Hero nib(play);
    const auto idle = [] { return !ScriptMgr().GetMemoryCardMgr().IsBusy(); };
    ASSERT_TRUE(play.Run("BeRich") && play.Run("Save") && play.Until(idle));
    ScriptMgr().GetDVXGameMgr().AddMoney(-1);
    ASSERT_TRUE(play.Run("Load") && play.Until(idle));
    EXPECT_EQ(Money(), 1'000'000);
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_TRUE(nib.WalkTo(nib.Position() + Vec3f(0.3f, 0, 0))) << nib;

    pullCard(0);
    EXPECT_FALSE(play.Run("Save"));
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("Save"));
}

} // namespace
