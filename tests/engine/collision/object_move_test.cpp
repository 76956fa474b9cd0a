/*
 * Puts movers into a small world and checks where they take their node, which way they face and
 * what they report. The world runs in passes, and most checks follow a pass because flags,
 * messages and depths are read after it. The fixture activates the game first and then hands each
 * test nodes, ground sheets and movers. Errand is stepped by hand, while the other movers are
 * stepped by the world.
 */
#include "ABC_Message_Engine.h"
#include "FlatGround.h"
#include "GameLevel.h"
#include "VectorMatchers.h"
#include "Walker.h"

using testing::ElementsAre;

namespace {

/// Moves two units along X by itself, and turns from +Z to +X meanwhile.
struct Errand : ObjectMove_Z {
    // Clears the whole way first, so a second start doesn't inherit progress from the first. The
    // quaternion (0, sin 45°, 0, cos 45°) is a quarter turn about Y, and angle is the 45° between
    // it and no turn, in radians.
    void Start(f32 duration) {
        way = {};
        way.c = {2, 0, 0};
        way.to = Quat(0, 0.70710677f, 0, 0.70710677f);
        way.angle = 0.7853982f;
        way.duration = duration;
        EnableFlag(MoverFlag::GoesTurning);
    }
};

class Sender : public Walker {
    AGENT_Z(Sender, Walker, &Sender::Hear);
    void Hear() {
        // Asks for the step before the end, so heard keeps that order if both arrive in one call.
        for (s32 id : {msg_goto_step, msg_goto_ended})
            if (Message(id)) heard.push_back(id);
    }
    std::vector<s32> heard;
};

struct Diver : ObjectMove_Z {
    void SetDepthValue(f32 value) override { depth = value; }
    // No real depth is negative here, so -1 tells "no water" from a depth of 0.
    void SetNoDepthFound() override { depth = -1; }
    f32 depth = 0;
};

struct PlainMovers : testing::Test {
    PlainMovers() { game.Activate(0, 1); }
    Node_Z& AddSheet(f32 height, u32 kind) {
        Node_Z& root = *game.GetWorld().Get()->GetRoot().Get();
        Node_Z& node = world.AddNode("SHEET", &root, VEC3F_UP * height);
        node.SetObject(world.Enter(new FlatGround(kind), "SHEET").Get());
        root.Update();
        return node;
    }
    /// Adds a ball with a radius of 0.1 that a Diver moves.
    Diver& AddDiver(const Vec3f& place, u64 flags) {
        Walker& walker = AddWalker(game, "DIVER", place);
        // The walker only supplies the node. It is suspended so that the Diver alone moves it.
        walker.Suspend();
        const Handle_Z<Diver> diver = world.Enter(new Diver, "DIVER");
        diver.Get()->SetNodeObject(walker.GetNode());
        diver.Get()->EnableFlag(flags);
        diver.Get()->Activate();
        game.DeclareObjectManipulator(diver);
        return *diver.Get();
    }
    World world;
    Game_Z& game = AddGame(world, AddWorld("HALL"));
};

} // namespace

TEST_F(PlainMovers, GoTheirWayAndTellWhenTheyHaveArrived) {
    Sender& sender = AddWalker<Sender>(game, "MOUSE", VEC3F_NULL);
    Errand& errand = *world.Enter(new Errand, "ERRAND").Get();
    errand.SetNodeObject(sender.GetNode());
    errand.Start(1);

    const Vec3f headings[] = {VEC3F_FRONT, VEC3F_FRONTRIGHT, VEC3F_RIGHT, VEC3F_RIGHT};
    // With a duration of 1 and steps of 0.5, the places are 0, 2 * 0.5 = 1 and 2. The fourth step
    // stays at the end, and it is the one that yields msg_goto_ended.
    const f32 places[] = {0, 1, 2, 2};
    MoveStep_Z step;
    for (s32 i = 0; i < 4; ++i) {
        errand.ComputeNewPos(step, 0.5f);
        EXPECT_THAT(step.wanted, IsAt(places[i], 0, 0)) << i;
        EXPECT_THAT(step.facing, IsAt(headings[i])) << i;
        world.Run();
    }
    EXPECT_THAT(sender.heard, ElementsAre(msg_goto_step, msg_goto_step, msg_goto_step, msg_goto_ended));
    EXPECT_FALSE(errand.HasFlag(MoverFlag::Goes));

    // A duration of 0 leaves no time to divide by, so the mover has to be at the end in its first
    // step.
    errand.Start(0);
    errand.ComputeNewPos(step, 0.5f);
    EXPECT_THAT(step.wanted, IsAt(2, 0, 0)) << "a way that takes no time";
}

TEST_F(PlainMovers, StandStillWhileTheirSpeedIsNotANumber) {
    Walker& mouse = AddWalker(game, "MOUSE", {1, 0, 0});
    // A NaN added to the position would stay there for good, and the walk at normal speed below
    // could not end at 1 + 1 * 0.5 = 1.5.
    mouse.Walk({NAN, 0, 0});
    world.Run(3);
    EXPECT_THAT(mouse.GetNode().Get()->GetWorldTranslation(), IsAt(1, 0, 0));
    mouse.Walk({1, 0, 0});
    world.Run(1, 0.5f);
    EXPECT_THAT(mouse.GetNode().Get()->GetWorldTranslation(), IsAt(1.5, 0, 0));
}

TEST_F(PlainMovers, SinkToTheGroundAndKnowTheDepthOfTheWater) {
    AddSheet(0, PrimitiveFlag::Solid);
    // The ball starts above the water and sinks through it to the solid sheet. Its centre rests
    // one radius up, at 0.1, so the depth is 1.5 - 0.1 = 1.4.
    Node_Z& water = AddSheet(1.5f, PrimitiveFlag::Solid | PrimitiveFlag::Liquid);
    Diver &near = AddDiver({0, 3, 0}, MoverFlag::SnapsToGround | MoverFlag::Depth),
          &far = AddDiver({1, 6, 0}, MoverFlag::SnapsToGround);
    world.Run();
    EXPECT_THAT(near.GetPos(), IsAt(0, 0.1, 0));
    EXPECT_NEAR(near.depth, 1.4f, 0.001f);
    EXPECT_THAT(far.GetPos(), IsAt(1, 6, 0)) << "the ground is out of reach";

    water.Hide(false);
    world.Run();
    EXPECT_EQ(near.depth, -1);
    EXPECT_FALSE(near.HasFlag(MoverFlag::DepthFound));
}
