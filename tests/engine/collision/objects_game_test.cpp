/*
 * Checks in which order the game steps its object movers, and when changes to their list take
 * effect. Each Dancer writes its name to a shared list as it is stepped, and a test runs the world
 * and then takes that list to compare it. A Dancer can also carry an action that changes the
 * movers in the middle of a pass.
 */
#include "GameLevel.h"
#include "ObjectMove_Z.h"
#include <functional>
#include <gmock/gmock.h>

using testing::ElementsAre;

namespace {

std::vector<std::string> steps;
// Empties the list as it returns it, so each check sees only the passes since the last one.
std::vector<std::string> Steps() { return std::exchange(steps, {}); }

/// Records when it is stepped.
struct Dancer : ObjectMove_Z {
    void ComputeNewPos(MoveStep_Z& step, f32 dt) override {
        ObjectMove_Z::ComputeNewPos(step, dt);
        steps.push_back(name);
        // The action is taken out before it is called, so it can't run a second time.
        if (act) std::exchange(act, nullptr)();
    }
    std::string name;
    std::function<void()> act; ///< called once, in its next step
};

struct Movers : testing::Test {
    World world;
    Game_Z& game = AddGame(world, AddWorld("HALL"));

    Movers() {
        // The list outlives a test, so names left by an earlier one are dropped here.
        steps.clear();
        game.Activate(0, 1);
    }
    Handle_Z<Dancer> Make(const char* name, ActivableGroup_Z group = GroupMove) {
        const Handle_Z<Dancer> dancer = world.Enter(new Dancer, name);
        dancer.Get()->name = name;
        dancer.Get()->SetGroup(group);
        dancer.Get()->Activate();
        world.Keep(dancer);
        return dancer;
    }
};

} // namespace

TEST_F(Movers, StepByGroupAndTheLatestFirst) {
    for (const auto& [name, group] : {std::pair("anna", GroupMove), {"bert", GroupCollectMove}, {"carl", GroupMove}})
        game.DeclareObjectManipulator(Make(name, group));
    world.Run();
    EXPECT_THAT(Steps(), ElementsAre("carl", "anna", "bert"));
}

TEST_F(Movers, ComeAndGoBetweenTheSteps) {
    const Handle_Z<Dancer> anna = Make("anna"), bert = Make("bert"), carl = Make("carl");
    game.DeclareObjectManipulator(anna);
    game.DeclareObjectManipulator(bert);
    // Declaring bert twice must not make him step twice.
    game.DeclareObjectManipulator(bert);
    bert.Get()->act = [&] {
        game.DeclareObjectManipulator(carl);
        game.UnDeclareObjectManipulator(anna);
        game.UnDeclareObjectManipulator(bert);
        game.DeclareObjectManipulator(bert);
    };
    world.Run();
    EXPECT_THAT(Steps(), ElementsAre("bert", "anna")) << "changes wait for the next pass";
    EXPECT_FALSE(anna.Get()->IsActive());
    bert.Get()->Activate();
    world.Run();
    // Bert was declared again after carl, so he is the later one and comes first.
    EXPECT_THAT(Steps(), ElementsAre("bert", "carl"));

    game.Deactivate();
    EXPECT_FALSE(carl.Get()->IsActive());
}
