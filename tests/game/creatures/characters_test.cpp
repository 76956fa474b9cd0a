// Tests classes of playable characters that the sample disc doesn't use. Here, they look like Nib.
#include "Anim_G.h"
#include "Hero.h"
#include "SampleDisc.h"
#include "States_G.h"
#include <gtest/gtest.h>
#include <set>

namespace {
// Starts the game from a disc whose script gives NIB another class. The script must contain the
// usual line: without it, `find` fails and `replace` throws.
struct Understudy : testing::Test {
    explicit Understudy(const std::string& character) : disc(ScriptWith(character)) {
        EXPECT_TRUE(play.Until(nib.Stands(), 600));
    }
    ~Understudy() override { EXPECT_EQ(play.complaints, ""); }

    static std::string ScriptWith(const std::string& character) {
        const std::string usual = "CloneClass NIB P_PELO";
        std::string script = SampleDisc::EndingIn("PlayLevel ATTIC");
        return script.replace(script.find(usual), usual.size(), "CloneClass NIB " + character);
    }

    // The order of these members counts: the game starts from the disc's path, and the hero needs
    // the game.
    SampleDisc disc;
    Play play{disc.path};
    Hero nib{play};
};

struct TheChased : Understudy {
    TheChased() : Understudy("P_PELO_C") {}
};

TEST_F(TheChased, ChangesBetweenFourWaysToRun) {
    nib.PutAt({-1.5f, 0, -2.2f}, VEC3F_RIGHT);
    nib.Steer(VEC3F_RIGHT);
    ASSERT_TRUE(play.Until(nib.IsIn(State::RUN))) << nib;
    std::set<s32> runs;
    // Kept as distances from ChaseRun, so the four ways are 0 to 3. An animation outside them
    // would add another number to the set and fail the test.
    for (s32 i = 0; i < 40 && play.Frame(); ++i) runs.insert(nib.Mover().CurrentAnim - Anim::ChaseRun);
    EXPECT_EQ(runs, (std::set{0, 1, 2, 3})) << "Nib's figure lacks these animations, so each ends at once";
}

struct TheHuman : Understudy {
    TheHuman() : Understudy("P_FENNIM") {}
};

TEST_F(TheHuman, OnlyWalksCantBeHitAndIsSeenFromHigherUp) {
    nib.PutAt({0, 0, -1.5f});
    // A hit and three buttons, none of which may lead to a state of its own.
    nib.Mover().EventFlags |= CreatureEvent::Blow;
    for (u16 button : {Pad::A, Pad::X, Pad::Y}) nib.Press(button);
    for (State state : {State::IMPACT, State::JUMP, State::PUNCH, State::SMELLOSEARCH})
        EXPECT_FALSE(nib.WentThrough({state})) << nib;
    EXPECT_GT(nib.Camera().GetWorldTranslation().y, 1);
    EXPECT_TRUE(nib.WalkTo({0.5f, 0, -1})) << nib;
}
} // namespace
