/*
 * Loads emitters and a tree from records made in memory and checks which points lie in an
 * emitter's opening, which parts of a branch count as visible, and that a tree keeps its look from
 * being collected.
 */
#include "Emiter_Z.h"
#include "Scenery.h"
#include "Tree_Z.h"

TEST(Emiter, ContainsThePointsInItsOpening) {
    constexpr f32 Quarter = Pi / 2;
    const struct {
        f32 baseWidth, angle;
        Vec3f point;
        bool inside;
    } Cases[] = {
        {0, Quarter, {0, 0, 1}, true},       {0, Quarter, {0, 0, -1}, false},     {0, Quarter, {1, 0, 0}, false},
        {0, Quarter, {0, 0, 2.02f}, false},  {0, Quarter, {0, 0.51f, 1}, false},  {0, 3 * Quarter, {-1, 0, 0}, true},
        {0, 3 * Quarter, {0, 0, -1}, false}, {1, Quarter, {0.4f, 0, 0.1f}, true}, {1, Quarter, {0, 0, -0.1f}, false},
    };
    World world;
    Node_Z& node = world.AddNode("PLACE", nullptr, {5, 0, 0});
    node.Update();
    Emiter_Z emiter;
    for (const auto& c : Cases) {
        // The node stands at 5 0 0, so the points are moved there too. The angle is the full
        // opening around +z: 3 * Quarter reaches 135 degrees to either side, which takes in -x but
        // not -z. A base width of 1 lets in 0.4 0 0.1, which is at 76 degrees, outside the 45 of
        // Quarter.
        LoadRecord(emiter, EmiterWriter{.baseWidth = c.baseWidth, .height = 1, .radius = 2, .angle = c.angle});
        ColLineResult_Z result;
        EXPECT_EQ(emiter.GetCollision(&node, {c.point + Vec3f(5, 0, 0), 1}, VEC3F_UP, 1, &result, 1), c.inside)
            << &c - Cases;
        // The horizontal distance as a share of the radius 2, filled in for points outside too.
        EXPECT_NEAR(result.Dist, c.point.HGetNorm() / 2, 1e-5f);
    }
}

TEST(Tree, KnowsThePartsOfABranchAndKeepsItsObjects) {
    World world;
    const BaseObject_ZHdl bark = LoadLook("BARK").GetHandle();
    TreeWriter record{.objects = {"BARK_MATERIAL"}, .branches = std::vector<TreeWriter::Branch>(6)};
    // Branch i has just its part i set, so two answers swapped with each other would fail.
    for (size_t i = 0; i < 6; ++i) record.branches[i][i] = 1;
    Tree_Z& tree = LoadObject<Tree_Z>("Tree_Z", {.name = "OAK"}, record);

    for (s32 i = 0; i < 6; ++i) {
        const GRO_Branch& b = tree.GetBranches()[i];
        const TreeWriter::Branch answers = {
            b.leaf.IsCrossVisible(b.levels, 4),   b.leaf.IsRotVisible(b.levels, 4),
            b.leaf.IsStageVisible(b.levels, 4),   b.impostor.IsCrossVisible(b.levels, 4),
            b.impostor.IsRotVisible(b.levels, 4), b.impostor.IsStageVisible(b.levels, 4)};
        EXPECT_EQ(answers, record.branches[size_t(i)]);
    }
    world.Keep(tree.GetHandle());
    world.Collect();
    EXPECT_TRUE(bark.IsValid());
}
