// Nib collects glows and other things.
#include "Console_Z.h"
#include "IT_Break.h"
#include "IT_COLLECT_G.h"
#include "IT_Carrying.h"
#include "LevelData_G.h"
#include "MemoryCardManager_C.h"
#include "ScriptManager_G.h"
#include "ThingPlay.h"

namespace {

using Glows = NibPlay;

TEST_F(Glows, SpinFlyToTheHeroAndStayCollectedInASave) {
    play.Look("glows");
    const auto heading = [] { return FindNode("GLOW1")->GetWorldRotation() * VEC3F_FRONT; };
    const Vec3f home = Place("GLOW1").Where(), before = heading();
    play.Seconds(0.4f);
    // Both headings are unit vectors, so the arc cosine of their product is the angle between them
    // in radians: 0.8 after 0.4 seconds means 2 radians a second. The sense of rotation doesn't
    // show in it.
    EXPECT_NEAR(std::acos(before * heading()), 0.8f, 0.05f);
    EXPECT_EQ(Place("GLOW1").Where(), home);
    EXPECT_EQ(ColorOf("GLOW1").a, 1);

    // He stops before he reaches the glow.
    Strip film(play, "collect", 2);
    ASSERT_TRUE(nib.WalkTo(home + VEC3F_BACK * 0.45f));
    ASSERT_TRUE(play.Until(IsGone("GLOW1"), 50)) << nib;
    EXPECT_TRUE(AgentOn<IT_COLLECT_G>("GLOW1").GetSoundIsPlaying(0));
    EXPECT_TRUE(Shows("GLOW2"));

    // Saving and loading go on after the command has returned, so each must be waited for before
    // the next step relies on it.
    const auto idle = [] { return !MemoryCard().IsBusy(); };
    ASSERT_TRUE(play.Run("Save") && play.Until(idle));
    // Without this, the bits would still be set in memory, and the check below would pass even if
    // nothing had been loaded.
    CurrentLevel()->Advancement.CollectedBits = {};
    ASSERT_TRUE(play.Run("Load") && play.Until(idle) && play.GoTo("SHED") && play.GoTo("ATTIC"));
    EXPECT_FALSE(Shows("GLOW1"));
    EXPECT_TRUE(Shows("GLOW2"));
}

TEST_F(Glows, KeepTheirSaveBitsWhenAnotherLeavesTheList) {
    // The id is read before the list changes, because the bit that gets set below has to be the
    // one from before.
    const s32 bit = IT_COLLECT_G::GetIdFromCollect(FindNode("GLOW5"));
    IT_COLLECT_G& first = *IT_COLLECT_G::instances[0];
    first.Sleep();
    AgentOn<IT_COLLECT_G>("GLOW5").Collected(nib.Agent());
    EXPECT_TRUE(CurrentLevel()->Advancement.CollectedBits.Get(bit));
    first.WakeUp();
    EXPECT_EQ(IT_COLLECT_G::GetIdFromCollect(first.GetNode().Get()), IT_COLLECT_G::instances.GetSize());
}

using FirstFinds = ShedPlay;

TEST_F(FirstFinds, OfEachKindShowTheirTextOnceAndCanBeSeenInTheSpecialVision) {
    // Both definitions contain the same TT 102, yet the hatbox must still bring its text after the
    // glow has brought its own. What has been shown is thus kept apart for each kind.
    RewriteModel("BENCH_GLOW", "TT 102;VISION");
    RewriteModel("HATBOX", "HIDE;TT 102;VISION");
    IT_COLLECT_G &glow = Rewritten<IT_COLLECT_G>("BENCH_GLOW", ""),
                 &other = Rewritten<IT_COLLECT_G>("SPRING3_GLOW", "");
    IT_Carrying& hatbox = Rewritten<IT_Carrying>("HATBOX", "");
    for (const char* node : {"BENCH_GLOW", "HATBOX"})
        EXPECT_TRUE(FindNode(node)->HasFlag(NodeFlag::Highlighted)) << node;

    // Compares the number of queued console commands before and after the find. No frame runs in
    // between, so the queue isn't worked off while it is being counted.
    const auto bringsText = [](auto find) {
        const s32 lines = gData.Cons->NbPushedCommand();
        find();
        return gData.Cons->NbPushedCommand() > lines;
    };
    EXPECT_TRUE(bringsText([&] { glow.Collected(nib.Agent()); }));
    EXPECT_FALSE(bringsText([&] { other.Collected(nib.Agent()); }));
    for (const bool first : {true, false}) {
        // The first round expects a text and the second none. The hatbox is put down after each,
        // so that the second round is a new find.
        EXPECT_EQ(bringsText([&] { hatbox.CarryObject(Mover()); }), first);
        hatbox.StopCarryObject(false, false);
    }
    EXPECT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }, 30)) << "the game is paused while the player reads";
}

/// The level's things to collect, to break and to carry, as far as they can be seen.
std::vector<std::string> ThingsInSight() {
    // The names come in the order of the three instance lists, so comparing two results also
    // compares that order.
    std::vector<std::string> seen;
    const auto look = [&](const auto& things) {
        // An agent may be without a node, and is then left out.
        for (const Agent_Z* thing : things)
            if (const Node_Z* node = thing->GetNode().Get(); IsShown(node)) seen.emplace_back(node->GetDebugName());
    };
    look(IT_COLLECT_G::instances);
    look(IT_Break::instances);
    look(IT_Carrying::instances);
    return seen;
}

TEST(Reset, BringsThingsBackExceptThoseThatEnemiesAndMissionsKeep) {
    LevelPlay play("STUDY");
    const std::vector<std::string> before = ThingsInSight();
    // If the crate were out of sight from the start, taking it away would prove nothing.
    EXPECT_THAT(before, testing::Contains("THIEFS_CRATE"));
    AgentOn<IT_Carrying>("THIEFS_CRATE").TakeAway();
    AgentOn<IT_Break>("CARD_CAT1").Break(false);
    ObjectMove_Z::ChangeLink(Node_ZHdl(FindNode("WATCH_HATBOX")->GetHandle()), FindNode("HIDERS_CRATE"), true);
    EXPECT_NE(ThingsInSight(), before);
    ASSERT_TRUE(play.Run("ResetGame 1") && play.Frames(3));
    // Equality works both ways: a thing that stays away fails, and so does one that was out of
    // sight before and has now appeared.
    EXPECT_EQ(ThingsInSight(), before);
}

TEST_F(Glows, ComeBackInTheirSizeWithTheThingsThatWereSeenBelowThem) {
    FindNode("GLOW2")->SetScale(2);
    IT_COLLECT_G& glow = Rewritten<IT_COLLECT_G>("GLOW2", "DONTNEEDSAVE");
    for (const char* below : {"GLOW3", "GLOW4"})
        ObjectMove_Z::ChangeLink(Node_ZHdl(FindNode(below)->GetHandle()), FindNode("GLOW2"), true);
    // GLOW4 is hidden before its parent is collected, so the reset must bring back GLOW3 but leave
    // this one hidden.
    FindNode("GLOW4")->Hide(false);
    glow.Collected(nib.Agent());
    EXPECT_FALSE(Shows("GLOW3"));
    glow.Reset();
    play.Frames(3);
    EXPECT_TRUE(Shows("GLOW2") && Shows("GLOW3") && !Shows("GLOW4"));
    EXPECT_NEAR(FindNode("GLOW2")->GetWorldScale(), 2, 0.21f);

    FindNode("GLOW3")->SetScale(0.5f); // 1 in the world, because its parent has the scale 2
    Rewritten<IT_COLLECT_G>("GLOW3", "DONTNEEDSAVE");
    play.Frames(3);
    // The local scale 0.5 times the parent's 2 gives 1. Taking the local scale for the world's
    // would give 0.5, and the reverse 2, both outside the tolerance.
    EXPECT_NEAR(FindNode("GLOW3")->GetWorldScale(), 1, 0.21f);
}

TEST_F(Glows, DontFlyPastTheHeroInALongFrame) {
    const Vec3f home = Place("GLOW2").Where();
    // With this pull, the first step would take the glow just as far beyond him.
    ASSERT_TRUE(play.Run("SetFrame 4") && play.Run("PutParameter 120 450"));
    // The height home.y - home.y = 0 puts him on the floor, half a unit to the side of the glow.
    nib.PutAt(home + Vec3f(0.5f, -home.y, 0));
    EXPECT_TRUE(play.Until(IsGone("GLOW2"), 20)) << nib;
}

TEST_F(Glows, GoBackToTheirPlaceWhenTheirFlightIsCancelledOrReset) {
    const Vec3f home = Place("GLOW2").Where();
    for (const bool reset : {false, true}) {
        AgentOn<IT_COLLECT_G>("GLOW2").GotoPlayer(nib.Agent());
        play.Frames(4);
        EXPECT_LT(Place("GLOW2").Where().z, home.z - 0.1f);
        // Both branches of the conditional must have the type void, hence the cast of the result
        // of Run.
        reset ? void(play.Run("ResetGame 1")) : IT_COLLECT_G::ResetAllGotoPlayer(nib.Agent());
        play.Frames(5);
        EXPECT_LT((Place("GLOW2").Where() - home).GetNorm(), 1e-4f);
    }
}

TEST_F(Glows, WaitWhileACutsceneKeepsTheHeroFromTakingThem) {
    const Vec3f home = Place("GLOW2").Where();
    ASSERT_TRUE(play.Run("StartSTRIP"));
    // The flight is asked for only once, during the cutscene. The request must outlast it, as
    // nothing repeats it after EndSTRIP.
    AgentOn<IT_COLLECT_G>("GLOW2").GotoPlayer(nib.Agent());
    play.Seconds(1);
    EXPECT_EQ(Place("GLOW2").Where(), home);
    ASSERT_TRUE(play.Run("EndSTRIP"));
    EXPECT_TRUE(play.Until(IsGone("GLOW2"))) << nib;
}

TEST_F(Glows, ThatHealTurnPaleForAHealthyHeroAndAreTakenWhenHeIsHurt) {
    Game_Z& game = *nib.Agent().GetGame().Get();
    auto& item = *AgentCast<IT_COLLECT_G>(game.CreateAgentForSystemObject(Name_Z("CHIP"), Name_Z("IT_LIFE"), 0).Get());
    item.ChangePos(nib.Position() + Vec3f(0, 0.1f, 0.2f));
    const auto alpha = [&] { return item.GetNode().Get()->GetObjectDatas()->GetDfltColor().a; };
    ASSERT_TRUE(play.Until([&] { return alpha() == 1; }));

    // Collected is called in every frame, as for a hero who stays on the item. Once the calls
    // stop, 0.4 seconds are enough for the full colour to return.
    for (s32 i = 0; i < Play::FramesIn(0.6f); ++i) item.Collected(nib.Agent()), play.Frame();
    EXPECT_FALSE(item.IsCollected());
    EXPECT_NEAR(alpha(), 0.2f, 1e-4f);
    play.Seconds(0.4f);
    EXPECT_EQ(alpha(), 1);

    --Health();
    item.Collected(nib.Agent());
    EXPECT_TRUE(item.IsCollected());
}

} // namespace
