/*
 * Checks a water jet that washes a heap of mud away, using the heap's alpha as the measure of what
 * is left. The first test turns the pipe by playing, while the others call Aim, which straightens
 * it and restarts the flow with a new text.
 */
#include "LiquidFlow_G.h"
#include "Restage.h"
#include "Strip.h"

static f32 AlphaOf(const char* node) { return FindNode(node)->GetObjectDatas()->GetDfltColor().a; }

/// Turns the pipe towards the heap, and gives its jet this text.
static void Aim(const std::string& text) {
    Node_Z& pipe = *FindNode("PIPE");
    pipe.SetRotation(QUAT_NULL);
    pipe.Changed();
    pipe.Update();
    Rewrite("LIQUID_FLOW", text);
    // The flow is shut down and set up again so that it takes in the new text. The pipe's rotation
    // must be updated before that.
    LiquidFlow().Minimize();
    LiquidFlow().SharedDataInit(PlayedGame());
}

TEST(Jets, ThePipeSwingsRoundAndWashesTheDuckFree) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    nib.PutAt(Place("PIPE") + Vec3f(-0.25f, 0, -0.5f));
    play.Seconds(1);
    play.Look("jet");
    EXPECT_EQ(AlphaOf("MUDHEAP"), 1);

    ASSERT_TRUE(nib.WalkTo("PIPE", 0.18f));
    nib.Press(Pad::X);
    Strip film(play, "washing", 8);
    ASSERT_TRUE(play.Until([] { return AlphaOf("MUDHEAP") < 0.6f; })) << nib;
    play.Look("jet_on_mud");
    EXPECT_FALSE(IsHidden("MUDHEAP"));
    EXPECT_TRUE(play.Until([] { return IsHidden("MUDHEAP"); }));
    play.Look("duck");
    EXPECT_TRUE(play.GoTo("SHED"));
}

TEST(Jets, EachDropWashesAwayTheSameShareOfTheHeap) {
    LevelPlay play("GUTTER");
    Rewrite("MUDHEAP", "WASHED 100");
    Aim("NBPARTICULES 20;SPEED 1.5;GRAVITY 3;ANGLEDISPERSION 0;RANDOMSPEED 0"); // without splashes
    std::vector<f32> alphas = {1};
    ASSERT_TRUE(play.Until([&] {
        // The alpha is noted before the check for hiding, so the last value is kept too.
        if (AlphaOf("MUDHEAP") != alphas.back()) alphas.push_back(AlphaOf("MUDHEAP"));
        return IsHidden("MUDHEAP");
    }));
    EXPECT_GE(alphas.size(), 15u); // two drops may hit in one frame
    // The steps are 0.05 each, as in 1, 0.95, 0.9. Down to 0.1 that makes 18 steps and 19 values.
    for (const f32 alpha : alphas) EXPECT_NEAR(std::remainder(alpha, 0.05f), 0, 1e-5f);
    EXPECT_NEAR(alphas.back(), 0.1f, 1e-5f);
}

TEST(Jets, OddTextsDoNoHarm) {
    const struct {
        const char* text;
        bool washes, isLogged;
    } cases[] = {
        {"NBPARTICULES 20;SPEED 1.5;GRAVITY 3;COLLIDABLE 0", false, false},
        {"NBPARTICULES 20;LIFETIME 0", false, false},
        {"NBPARTICULES 20;SPEED 1e30;FROTTEMENT -1e30", false, false},
        {"SPEED 1.5;GRAVITY 3", false, false},
        {"NBPARTICULES 0;NBPARTICULES 20;SPEED 1.5;GRAVITY 3", false, false},
        {"NBPARTICULES", false, true},
        {"NBPARTICULES -3", false, true},
        {"NBPARTICULES 20;NBFXCOLLIDE 2000000000", false, true},
        {"NBPARTICULES 20;SPEED 1.5;GRAVITY 3;TEXTURE NOTHING", true, true},
    };
    LevelPlay play("GUTTER");
    // The heap isn't restored between the cases, so the one that washes it has to come last.
    for (const auto& each : cases) {
        Aim(each.text);
        play.Seconds(0.8f);
        EXPECT_EQ(AlphaOf("MUDHEAP") < 1, each.washes) << each.text;
        EXPECT_EQ(!play.TakeComplaints().empty(), each.isLogged) << each.text;
    }
}
