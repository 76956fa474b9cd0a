/*
 * Watches the toys and tops of the STUDY: which animations a toy plays after a message or a reset,
 * and how far the figures push the hero away. The fixture looks the toy up by its node each time,
 * and the tests run frames until a condition holds or the time is over.
 */
#include "Anim_G.h"
#include "GangAgent_G.h"
#include "Message_G.h"
#include "NibPlay.h"
#include "RepulseAnimatedAgent_G.h"
#include "Strip.h"

namespace {

struct Gangs : NibPlay {
    Gangs() : NibPlay("STUDY") {}

    static GangAgent_G& Toy() { return *AgentCast<GangAgent_G>(FindNode("TOY2")->GetAgent().Get()); }
    // The numbers are copied into a vector that the returned function owns. The list itself is
    // gone by the time Until calls the function.
    static auto ToyPlays(std::initializer_list<s32> list) {
        return [numbers = std::vector(list)] {
            const Animation_ZHdl playing = Toy().GetPlayer().Get()->GetLayer(0).animation;
            return std::ranges::any_of(numbers, [&](s32 number) { return playing == Toy().GetAnimation(number); });
        };
    }
};

TEST_F(Gangs, AToyIdlesAndCheersOnceWhenAMissionStarts) {
    Begin({-3, 0, 0.6f});
    Strip film(play, "toys", 12);
    Toy().Send(msg_mission_started, &Toy());
    EXPECT_TRUE(play.Until(ToyPlays({419, 420}), 3));
    EXPECT_TRUE(play.Until(ToyPlays({343, 344, 345}), 90));

    // A reset makes the toy play its move 0. After that it must choose its moves again.
    Toy().Reset();
    // 343 is left out here, unlike above, so the move that the reset starts can't satisfy the
    // check.
    EXPECT_TRUE(play.Until(ToyPlays({344, 345}), 1500));
    EXPECT_TRUE(FindNode("TOY2")->HasFlag(NodeFlag::Highlighted));
}

TEST_F(Gangs, ToysAndTopsPushNibAwayUnlessTheyAreHidden) {
    // He starts only 0.08 away, facing the figure. A distance over 0.2 a second later can only
    // come from a push, while he stays within 0.1 of the hidden top.
    const auto pushedTo = [&](const char* figure, const Vec3f& side) {
        nib.PutAt(Place(figure) + side * 0.08f, -side);
        play.Seconds(1);
        return nib.DistanceTo(figure);
    };
    EXPECT_GT(pushedTo("TOY1", VEC3F_BACK), 0.2f);
    EXPECT_GT(pushedTo("TOP", VEC3F_FRONT), 0.16f);
    play.Look("top");
    FindNode("TOP")->Hide(false);
    EXPECT_LT(pushedTo("TOP", VEC3F_FRONT), 0.1f);

    nib.Agent().GetGame().Get()->ReleaseAgent(FindNode("TOY1"));
    nib.Agent().GetGame().Get()->ReleaseAgent(FindNode("TOP"));
    // Released agents must also leave the lists of instances.
    EXPECT_EQ(GangAgent_G::instances.GetSize(), 2);
    EXPECT_EQ(RepulseAnimatedAgent_G::instances.GetSize(), 0);
}

} // namespace
