// Skins, from their records to the pixels on the screen.
#include "Figure.h"
#include "Lod_Z.h"
#include "SkinGC_Z.h"
#include "Stage.h"

namespace {
struct FigureDrawing : testing::Test {
    FigureDrawing() { stage.Look({0, 1, -4}, {0, 1, 0}); }
    Node_Z& Show(const Figure& figure) {
        // The figure needs an object to be placed with. This block stands far behind the camera,
        // so only the figure can appear in the picture.
        Node_Z& node =
            figure.Show(stage.Place(figure.name.c_str(), VEC3F_NULL, stage.AddBlock("AWAY", {0, 0, -50}, {})));
        stage.Draw(), stage.Draw();
        return node;
    }
    /// Whether the figure covers a point above the middle of the screen, and a point to the right of the middle.
    std::pair<bool, bool> Seen() {
        const Picture picture = stage.Draw();
        return {picture.At(320, 180)[0] > 100, picture.At(380, 240)[0] > 100};
    }

    Stage stage;
};
// The first value stands for the point above the middle, the second for the point to its right.
constexpr std::pair Upright(true, false), Bent(false, true), Nothing(false, false);
} // namespace

TEST_F(FigureDrawing, ShowsThePoseUnlessThePartIsHidden) {
    Node_Z& node = Show(Figure());
    Skel_Z& skeleton = *Skel_Z::Of(&node);
    EXPECT_EQ(Seen(), Upright);
    // A quarter turn about the front axis swings the upper part to the right, from one point that
    // Seen looks at to the other.
    skeleton.FindNodeByName(Name_Z("HAND"))->SetRotation(Quat(1.5708f, VEC3F_FRONT));
    skeleton.Update();
    ++gData.FrameCount;
    EXPECT_EQ(Seen(), Bent);

    node.GetObject()->EnableFlag(ObjectFlag::DeferDraws);
    EXPECT_EQ(Seen(), Bent);
    Object_Z& skin = *Lod_Z::Of(&node)->GetLevel(0);
    // The flag on the figure's object must not stay behind on the skin of its first level, whose
    // own flag is tested next.
    EXPECT_FALSE(skin.HasFlag(ObjectFlag::DeferDraws));
    skin.EnableFlag(ObjectFlag::DeferDraws);
    EXPECT_EQ(Seen(), Bent);
    EXPECT_TRUE(skin.HasFlag(ObjectFlag::DeferDraws)) << "the skin's own flag stays";
    skeleton.HideObjects("PART", false);
    EXPECT_EQ(Seen(), Nothing);
}

TEST_F(FigureDrawing, LeavesOutAMeshWithTooManyVertices) {
    Figure large{.name = "LARGE"}, tooLarge{.name = "TOO_LARGE"};
    // The added points all lie at zero. They only raise the count, first to the limit, which is
    // still allowed, and then to one above it.
    large.points.resize(SkinGC_Z::MaxVertices, VEC3F_NULL);
    tooLarge.points.resize(SkinGC_Z::MaxVertices + 1, VEC3F_NULL);
    Show(tooLarge);
    EXPECT_EQ(Seen(), Nothing);
    Show(large);
    EXPECT_EQ(Seen(), Upright);
}
