// Events change a level. Some of the changes remain after "Continue" or after a reset, others don't. The test builds
// its own level.
#include "MenuPlayer.h"
#include "OwnShed.h"
#include "Restage.h"
#include "ScriptManager_G.h"

namespace {

// AT_THE_GATE can happen again, while AT_THE_WALL happens once. The lever's note comes at 0.2 and
// the drum's at 0.1, so the wall vanishes about 0.3 seconds after the lever starts.
constexpr char Level[] = R"(level SHED
light SUN towards 0 1 0
  node SUB_ROOT
    floor FLOOR size 12 6 picture CARD
      solid box size 12 1 6 at 0 -0.5 0
    node Plot1 at 0 0 -2
    node Start_Base at 0 0.5 0

    box GATE at 0 0.5 2 size 1 1 0.1 picture CARD
      animation 0.5 once
        key 0.5 moved 0 1 0
    volume AT_THE_GATE at 0 0.45 1 size 0.6 0.9 0.6 agent EvenementVolAgent_G float 0 310 starts GATE
      text ALWAYS_ACTIVE

    // The lever starts the drum, and the drum hides the wall.
    box WALL at 3 0.5 2 size 1 1 0.1 picture CARD
    box LEVER at 3.6 0.3 2 size 0.05 0.6 0.05 picture CARD thin
      animation 0.5 once
        key 0.5 moved 0 0.1 0
        note 0.2 starts DRUM
    box DRUM at 3.8 0.3 2 size 0.2 0.2 0.2 picture CARD thin
      animation 0.2 once
        key 0.2 moved 0 0.1 0
        note 0.1 hides WALL
    volume AT_THE_WALL at 3 0.45 1 size 0.6 0.9 0.6 agent EvenementVolAgent_G float 0 310 starts LEVER
    volume BEHIND_IT at 3 0.45 2.6 size 0.6 0.9 0.6 agent EvenementVolAgent_G
      text ACTIVE_IF_PREVIOUS_DONE
)";

struct Yard : OwnShed {
    Yard() {
        Write("sample/pictures/all.txt", "picture CARD 4 4\n  fill #D2A268\n");
        Build(Level, "TransText 310 \"i\"\n");
    }
};

struct Happenings : testing::Test {
    Happenings() {
        shed.Replace();
        EXPECT_TRUE(play.GoTo("SHED"));
    }
    bool IsToldAt(const char* place) {
        // The volumes have their centres at a height of 0.45, so this puts his feet on the floor.
        nib.PutAt(Place(place) + Vec3f(0, -0.45f, 0));
        // Each step runs only if the one before succeeded. The last second lets the gate, or the
        // lever and the drum, finish moving.
        return play.Until(MenuPlayer::IsOpen, 20) && menu.UntilOpen() && menu.GoAhead() && menu.GoAhead() &&
               play.Until(nib.Stands()) && play.Seconds(1);
    }
    // The gate's centre rises from 0.5 to 1.5, so 1.4 means that it is almost fully up.
    static bool IsGateOpen() { return Place("GATE").Where().y > 1.4f; }

    // Members are built in this order and destroyed in reverse, so the level's files exist before
    // the game starts and outlast it.
    const Yard shed;
    LevelPlay play{"MENU02"};
    Hero nib{play};
    MenuPlayer menu{play};
};

TEST_F(Happenings, AfterContinueAGateIsStillOpenAndOnlyASingleEventRepeatsItsText) {
    for (const char* place : {"AT_THE_GATE", "AT_THE_WALL"}) {
        const bool happensOnce = place == std::string("AT_THE_WALL");
        ASSERT_TRUE(IsToldAt(place)) << place;
        ASSERT_TRUE(play.GoTo("MENU02") && menu.UntilOpen() && menu.Choose("Continue"));
        // For the gate the wait must run out without a text. For the wall the text must come back.
        EXPECT_EQ(play.Until([&] { return nib.Exists() && MenuPlayer::IsOpen() && MenuPlayer::Text() != ""; },
                             Play::FramesIn(6)),
                  happensOnce);
        EXPECT_TRUE(happensOnce || IsGateOpen());
    }
}

TEST_F(Happenings, AThingThatIsGoneForGoodStaysGoneAfterAReset) {
    ASSERT_TRUE(play.Run("ResetGame 1") && play.Seconds(1));
    EXPECT_FALSE(IsHidden("WALL")) << "nothing has happened yet";
    ASSERT_TRUE(IsToldAt("AT_THE_GATE") && IsToldAt("AT_THE_WALL"));
    EXPECT_TRUE(IsGateOpen() && IsHidden("WALL"));

    // He has to stand outside the volumes, or the reset would set off an event again and spoil the
    // checks.
    nib.PutAt("Plot1");
    // The second round shows that the wall's absence outlasts more than one reset.
    for (s32 round = 0; round < 2; ++round) {
        ASSERT_TRUE(play.Run("ResetGame 1"));
        EXPECT_TRUE(IsHidden("WALL")) << "the wall is away at once";
        EXPECT_FALSE(play.Until(MenuPlayer::IsOpen, Play::FramesIn(1.2f)));
        EXPECT_FALSE(IsGateOpen()) << "nobody holds the gate open";
    }
    nib.PutAt(Place("BEHIND_IT") + Vec3f(0, -0.45f, 0));
    EXPECT_TRUE(play.Until([] { return IsHidden("BEHIND_IT"); }, 10))
        << "the volume's turn has come, as before the reset";
}

} // namespace
