/*
 * These tests place collision volumes in a small level and ask the world which of them a small
 * sphere touches. A hit names the node and the index of the box within its volume. The same index
 * then gives the box in the world and converts local places.
 */
#include "GameLevel.h"
#include "Records.h"
#include "VectorMatchers.h"

namespace {
struct CollisionVolumes : testing::Test {
    World engine;
    const World_Z* attic = AddWorld("ATTIC");
    ColLineResult_Z hits[3];

    s32 Touch(const Vec3f& place, s32 capacity = 3, u64 include = ColKind::VolumeBoxes) {
        return attic->GetCollisions({place, 0.1f}, VEC3F_DOWN, 1, hits, capacity, {include});
    }
};
} // namespace

TEST_F(CollisionVolumes, TellWhichOfTheirBoxesIsTouched) {
    Node_Z& node =
        AddVolume(engine, attic, "STAIRS", {1, 0, 0},
                  {.boxes = {VolumeWriter::Box({0, 0, 0}, {2, 3, 4}), VolumeWriter::Box({2, 1, 0}, {1, 1, 1})}});
    // The second box is centred at x = 1 + 2 = 3 and reaches to 3.5. A sphere of radius 0.1 at
    // 3.55 touches it, but one at 3.7 does not.
    ASSERT_EQ(Touch({3.55f, 1, 0}), 1);
    EXPECT_EQ(hits[0].Node, &node);
    EXPECT_EQ(hits[0].Index, 1);
    EXPECT_EQ(hits[0].Flags, ColKind::VolumeBoxes);
    ASSERT_EQ(Touch({1, 0, 0}), 1);
    EXPECT_EQ(hits[0].Index, 0);
    EXPECT_EQ(Touch({3.7f, 1, 0}), 0) << "beside the stairs";
    EXPECT_EQ(Touch({1, 0, 0}, 3, ColKind::Mesh), 0) << "nobody asks for volumes";

    const auto& stairs = static_cast<const CollisionVol_Z&>(*node.GetObject());
    Box_Z box;
    // The result is the product of the half sizes.
    EXPECT_FLOAT_EQ(stairs.GetVolumeBox(&node, 0, box), 1 * 1.5f * 2);
    EXPECT_THAT(box.Centre, IsAt(1, 0, 0));
    // Local coordinates are fractions of the full size: 1 + 0.5 * 2 = 2 and -0.5 * 4 = -2.
    EXPECT_THAT(stairs.GetWorldFromLocal(&node, {0.5f, 0, -0.5f}, 0), IsAt(2, 0, -2));
    EXPECT_EQ(stairs.GetVolumeBox(&node, 2, box), 0) << "there is no third step";
}

TEST_F(CollisionVolumes, AreNeverTouchedWhenTheirRecordIsCutShort) {
    Node_Z& node = AddVolume(engine, attic, "ROOM", VEC3F_NULL, {});
    LoadCutRecord(*node.GetObject(), VolumeWriter{});
    EXPECT_EQ(Touch(VEC3F_NULL), 0);
}

TEST_F(CollisionVolumes, AreFoundUntilTheListIsFull) {
    Node_Z* nodes[3];
    for (s32 i = 0; i < 3; ++i) nodes[i] = &AddVolume(engine, attic, "ROOM", VEC3F_NULL, {});
    EXPECT_EQ(Touch(VEC3F_NULL), 3);
    EXPECT_EQ(Touch(VEC3F_NULL, 2), 2);
    // Hiding a node and clearing its collision flag each take it out of the search.
    nodes[0]->Hide(false);
    nodes[1]->DisableFlag(NodeFlag::Collides);
    ASSERT_EQ(Touch(VEC3F_NULL), 1);
    EXPECT_EQ(hits[0].Node, nodes[2]);
    EXPECT_EQ(Touch({50, 0, 0}), 0) << "far out of the level";
}
