// Whatever a player does, and whatever a disc lacks, the game goes on.
#include "Parameters_Z.h"
#include "SampleDisc.h"
#include "States_G.h"
#include "WildPlayer.h"
#include <gmock/gmock.h>

namespace {
const WildPlayer::Bounds Attic = {.low = {-4, 0, -4}, .high = {4, 3, 4}};
const WildPlayer::Bounds Anywhere = {.low = VEC3F_ONE * -100, .high = VEC3F_ONE * 100};

TEST(Wild, NothingBreaksInTheAttic) {
    LevelPlay play("ATTIC");
    WildPlayer wild(play, 1, Attic);
    ASSERT_TRUE(wild.Plays(100));
    for (State state : {State::RUN, State::DASH, State::DOUBLEJUMP, State::PUNCH})
        EXPECT_TRUE(wild.hero.WentThrough({state})) << testing::PrintToString(state);
    EXPECT_GT(wild.pauses, 0);
}

TEST(Wild, NobodyFallsOffTheRoof) {
    LevelPlay play("GUTTER");
    WildPlayer wild(play, 12, {.low = {-12, -1, -12}, .high = {12, 8, 12}});
    EXPECT_TRUE(wild.Plays(60));
}

TEST(Wild, TheSameSeedGivesTheSameGame) {
    auto game = [](u32 seed) {
        LevelPlay play("ATTIC", "InitRandomSeed 1");
        WildPlayer wild(play, seed, Attic);
        EXPECT_TRUE(wild.Plays(12));
        return wild.Digest();
    };
    const u64 other = game(3), once = game(2);
    EXPECT_NE(other, once);
    EXPECT_EQ(game(2), once);
}

TEST(Wild, AHeroWithoutTuningValuesDoesNoHarm) {
    LevelPlay play("ATTIC");
    WildPlayer wild(play, 4, Anywhere);
    // Without the first 99 tuning values he can run but not jump. Without any he can't run either.
    for (s32 last : {99, 255}) {
        for (s32 slot = 1; slot <= last; ++slot) AddParameters(10'000 + slot, 0.0f);
        ASSERT_TRUE(wild.Plays(12));
    }
    EXPECT_EQ(play.TakeComplaints(), "A jump has no length or no speed: see the tuning values 2, 3 and 107\n");
}

TEST(Wild, AnyFigureCanBePlayed) {
    // The moth lacks the bones and animations of a walking creature. The tuft has no skeleton and no collision shape.
    for (const std::string figure : {"F_MAVIRON_RTC", "PROCEDURAL_1"}) {
        SCOPED_TRACE(figure);
        LevelPlay play("ATTIC");
        for (const std::string& line : {"CloneClass " + figure + " P_PELO", std::string("RemoveGamePlayer ATTIC 1"),
                                        "AddGamePlayer ATTIC 1 " + figure, std::string("ActivateGamePlayer ATTIC 1")})
            ASSERT_TRUE(play.Run(line)) << line;
        WildPlayer wild(play, 5, Anywhere);
        EXPECT_TRUE(wild.Plays(8));
        EXPECT_THAT(play.TakeComplaints(),
                    testing::MatchesRegex("The figure of player 1 lacks [^\n]*animation[^\n]*\n"));
    }
}
} // namespace
