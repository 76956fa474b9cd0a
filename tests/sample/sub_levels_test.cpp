// The roof's two sub-levels, which are loaded and removed while Nib is on the roof.
#include "ClassManager_Z.h"
#include "Enemies_G.h"
#include "EnemyGenerator_G.h"
#include "MenuManager_G.h"
#include "NibPlay.h"
#include "PlayerQueries_G.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "World_Z.h"
#include "host_settings.h"

namespace {

// The number is text because it is only ever pasted into console commands.
struct Part {
    const char *name, *number;
    const char* node; ///< a node that exists only while this part is loaded
};
constexpr Part Deck = {"DECK", "1", "DECK_BOARDS"}, Pots = {"POTS", "2", "POTS_MAT"};

// Loads and removes parts of the roof through console commands and recognises a part by its marker
// node. The helpers return bool, so a test can chain them with && and stop at the first step that
// fails.
struct SubLevels : NibPlay {
    SubLevels() : NibPlay("GUTTER") {}

    static bool IsThere(const Part& part) { return FindNode(part.node) != nullptr; }
    // Only starts the load, with a line such as "Source sublevel.tsc GUTTER DECK 1"; the part
    // arrives in a later frame. Some tests use that gap to disturb the load.
    bool AskFor(const Part& part) {
        return play.Run(std::string("Source sublevel.tsc GUTTER ") + part.name + " " + part.number);
    }
    bool Load(const Part& part) {
        return AskFor(part) && play.Until([&] { return IsThere(part); }) && play.Frames(2);
    }
    // Succeeds only if the marker node is gone after the removal and a check of the handles, each
    // followed by two frames.
    bool Remove(const Part& part) {
        return play.Run(std::string("RemoveSubLevel GUTTER ") + part.number) && play.Frames(2) &&
               play.Run("CheckHandles") && play.Frames(2) && !IsThere(part);
    }
    // Call this only while the deck is loaded, because it uses the node without a check. The
    // result is null until the enemy has appeared, which is why the test waits for it.
    static CreaturesMove_G* Duster() {
        const Node_ZHdl dummy(FindNode("DECK_DUSTER")->GetHandle());
        return EnemyGenerator()->GetDummyForNode(dummy)->GetMover();
    }
};

TEST_F(SubLevels, CanBePlayedInAndLeaveNothingInMemory) {
    s32 nbLive = 0, nbBlocks = 0;
    for (s32 round = 0; round < 5; ++round) {
        SCOPED_TRACE(round);
        // The deck is loaded while Nib walks, and removed under his feet. Its enemy stays as long as he is there.
        Begin("Plot1", VEC3F_RIGHT);
        // He is steered before the load starts, so that the deck arrives while he is walking.
        nib.SteerTo("DECK_PLACE", 0.5f);
        ASSERT_TRUE(Load(Deck) && play.Until([] { return Duster() != nullptr; }));
        const CreaturesMove_G& duster = *Duster();
        ASSERT_TRUE(nib.WalkTo({1.1f, 0, -0.9f}) && nib.Rest() && nib.JumpTo({1.6f, 0.04f, -0.9f})) << nib;
        EXPECT_NEAR(nib.Position().y, 0.04f, 0.005f);
        play.Look("deck");
        ASSERT_TRUE(Remove(Deck));
        // The deck's surface is at 0.04, so both he and the enemy must sink to the roof at 0 once
        // it is gone. The reference to the enemy is still used here, after its part was removed.
        EXPECT_TRUE(play.Until([&] { return nib.Position().y < 0.005f && duster.GetPos().y < 0.005f; })) << nib;

        // The things of the second part are new each time, and he loses the one that he carries.
        Begin("Plot1", VEC3F_LEFT);
        ASSERT_TRUE(Load(Pots));
        // Copies the rotation, so that it can be compared after he has walked into the glow, which
        // must both hide the glow and turn the mill.
        const Quat mill = FindNode("POTS_MILL")->GetRotation();
        EXPECT_FALSE(IsHidden("POTS_GLOW"));
        ASSERT_TRUE(nib.WalkTo("POTS_GLOW") && play.Until([] { return IsHidden("POTS_GLOW"); })) << nib;
        EXPECT_NE(FindNode("POTS_MILL")->GetRotation().z, mill.z);
        ASSERT_TRUE(nib.WalkTo("POTS_CRATE", 0.2f) && nib.Rest()) << nib;
        nib.Press(Pad::X);
        ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
        play.Look("pots");
        // He still carries the crate when its part is removed, so he has to let go and return to
        // WAIT by himself.
        ASSERT_TRUE(Remove(Pots) && Reaches(State::WAIT)) << nib;

        play.Run("CheckHandles");
        gData.ClassMgr->Minimize();
        // Objects that were loaded in the first rounds stay in memory.
        if (round < 3) nbLive = gData.ClassMgr->GetNbLive(), nbBlocks = MemManager.GetNbAlloc();
        EXPECT_EQ(gData.ClassMgr->GetNbLive(), nbLive);
        EXPECT_LE(MemManager.GetNbAlloc(), nbBlocks + round)
            << "only the dummies stay, because they keep their numbers";
    }
}

TEST_F(SubLevels, KeepEnemiesAwayUntilTheyAreLoadedUnlessTheyAreOnlyData) {
    Begin("DECK_PLACE");
    EXPECT_FALSE(IsInActiveStreamZone(nib.Position()));
    // Nothing is loaded and he doesn't move; only the kind of the first sub-level changes, and
    // that alone must turn the answer around.
    PlayedGame().Get()->GetWorld().Get()->GetSubLevels()[0].kind = SubWorldData_Z::SubData;
    EXPECT_TRUE(IsInActiveStreamZone(nib.Position()));
}

TEST_F(SubLevels, AreRemovedWithTheirOwnThingsAndNoOthers) {
    EnemyGenerator()->Enabled = false;
    ASSERT_TRUE(Load(Pots) && Load(Deck));
    // Counts what hangs below POTS_PLACE, so that the comparison at the end finds nodes left over
    // or missing after a reload.
    const auto countPots = [] {
        NodeArray nodes;
        FindNode("POTS_PLACE")->GetAllSons(nodes, false);
        return nodes.GetSize();
    };
    const s32 nbNodes = countPots();
    Begin(Place("POTS_CRATE") + Vec3f(-0.15f, 0, 0), VEC3F_RIGHT);
    nib.Press(Pad::X);
    ASSERT_TRUE(Reaches(State::CARRYWAIT) && nib.WalkTo({1.28f, 0, -1}, 0.04f) && Reaches(State::CARRYWAIT)) << nib;
    nib.Press(Pad::X);
    // Once he puts the crate down on the deck it becomes a child of the deck's node, though it was
    // loaded with the pots.
    ASSERT_TRUE(play.Until([] { return FindNode("POTS_CRATE")->GetParent() == FindNode(Deck.node); })) << nib;

    // Removing the deck must spare the crate that now hangs below it, and removing the pots must
    // take the crate along wherever it was put.
    ASSERT_TRUE(Remove(Deck) && FindNode("POTS_CRATE"));
    EXPECT_TRUE(play.Until([] { return Place("POTS_CRATE").Where().y < 0.01f; }, 50)) << "the crate falls on the roof";
    ASSERT_TRUE(Remove(Pots));
    EXPECT_FALSE(FindNode("POTS_CRATE"));
    ASSERT_TRUE(Load(Pots));
    EXPECT_EQ(countPots(), nbNodes);
}

TEST_F(SubLevels, ComeBackEvenIfTheirScriptHasNotClosedTheArchive) {
    for (s32 round = 0; round < 2; ++round) {
        // Opens the archive and adds the part by separate commands instead of running
        // sublevel.tsc. The second round shows that the same part can come back after its removal.
        ASSERT_TRUE(play.Run("OpenBF WORLD\\DECK") && play.Until([] { return !gData.ClassMgr->IsBigFileOpened(); }));
        ASSERT_TRUE(play.Run("LoadSubLevel GUTTER DECK 1") && play.Frames(2));
        EXPECT_TRUE(IsThere(Deck) && Remove(Deck)) << round;
    }
}

TEST_F(SubLevels, CanBeRemovedBetweenTheLoadOfTheNextOneAndItsArrival) {
    ASSERT_TRUE(Load(Deck));
    ASSERT_TRUE(play.Run("OpenBF WORLD\\POTS") && play.Until([] { return !gData.ClassMgr->IsBigFileOpened(); }));
    // Remove also checks the handles. At that moment the pots have been read but not yet added to
    // the roof, and they have to survive it.
    ASSERT_TRUE(Remove(Deck) && play.Run("LoadSubLevel GUTTER POTS 2") && play.Frames(2));
    EXPECT_TRUE(IsThere(Pots));
}

TEST_F(SubLevels, AreLoadedWhateverHappensMeanwhile) {
    ASSERT_TRUE(Load(Deck));
    // Removes the deck without the frames and the handle check that Remove would add, so the next
    // load follows immediately.
    play.Run("RemoveSubLevel GUTTER 1");
    EXPECT_TRUE(Load(Deck) && Remove(Deck)) << "a part can be loaded again at once";

    AskFor(Deck);
    // Waits until the archive is open, so that the pause falls into the middle of the load.
    ASSERT_TRUE(play.Until([] { return gData.ClassMgr->IsBigFileOpened(); }));
    nib.Agent().CallMenuPause(MENU_TYPE::Pause, nullptr);
    ASSERT_TRUE(MenuManager_G::OfFirstGame()->IsOpen());
    MenuManager_G::OfFirstGame()->KillMenu();
    EXPECT_TRUE(play.Until([] { return IsThere(Deck); })) << "a pause was opened and closed";
    ASSERT_TRUE(Remove(Deck));

    PlayerSaveStruct_G& hero = ScriptMgr().PlayerSave;
    const s32 lives = hero.Lives;
    // The load is requested first, then he is killed. Waiting for the lost life and for GUTTER
    // makes sure that the death has run its course before the deck is looked for.
    AskFor(Deck);
    hero.DecreaseHealth(hero.Health);
    nib.Mover().ForceCurrentState(State::DEATHBLUR);
    EXPECT_TRUE(play.Until([&] { return hero.Lives < lives; }) && play.UntilIn("GUTTER")) << nib;
    EXPECT_TRUE(IsThere(Deck)) << "also when he dies meanwhile";

    AskFor(Pots);
    play.Run("Save");
    EXPECT_TRUE(play.Until([] { return IsThere(Pots) && !is_empty(hostSettings().cards[0]); }));
    EXPECT_TRUE(play.Run("ResetGame 1") && play.Frames(5) && IsThere(Deck) && IsThere(Pots));

    // Leaving the level removes its parts, even those that are still being loaded.
    ASSERT_TRUE(play.GoTo("GUTTER"));
    // The reference is taken just after a fresh entry into the level with no part loaded. Leaving
    // after 2, 6 and 10 frames interrupts the load at different points, and each time the number
    // of live objects must return to it.
    const s32 nbLive = gData.ClassMgr->GetNbLive();
    for (s32 frames : {2, 6, 10}) {
        AskFor(Deck);
        play.Frames(frames);
        ASSERT_TRUE(play.GoTo("GUTTER"));
        EXPECT_FALSE(IsThere(Deck));
        EXPECT_EQ(gData.ClassMgr->GetNbLive(), nbLive) << frames;
    }
}

} // namespace
