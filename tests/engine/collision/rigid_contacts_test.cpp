// The contacts of rigid bodies: how deep boxes and spheres sink into boxes and triangles.
#include "BoxContacts.h"
#include "Dice.h"
#include "OverlapTests.h"
#include "VectorMatchers.h"

namespace {

// The cube has edges of length 2, since its half extents are 1.
FastBox_Z Cube(const Vec3f& centre, const Quat& turn = QUAT_NULL) {
    FastBox_Z box;
    box.Set(turn * VEC3F_RIGHT, turn * VEC3F_UP, turn * VEC3F_FRONT, centre, VEC3F_ONE);
    return box;
}

CollisionFastTriangle_Z Triangle(const Vec3f& a, const Vec3f& b, const Vec3f& c) {
    CollisionFastTriangle_Z triangle;
    triangle.V0 = a, triangle.V1 = b, triangle.V2 = c;
    // Works on the corners, so it has to come after they are set.
    triangle.ComputeOptims();
    return triangle;
}
// A large triangle wound so that its front faces up.
CollisionFastTriangle_Z Ground(f32 y) { return Triangle({-9, y, -9}, {0, y, 9}, {9, y, -9}); }

// Reads only the first `count` points, as the entries after them aren't part of the result.
void ExpectLevel(const BoxContacts_Z& contacts, s32 count, const Vec3f& normal, f32 y, f32 depth) {
    EXPECT_THAT(contacts.Normal, IsAt(normal));
    for (s32 i = 0; i < count; ++i) {
        EXPECT_NEAR(contacts.Points[i].y, y, 1e-4f);
        EXPECT_NEAR(contacts.Depths[i], depth, 1e-4f);
    }
}

TEST(BoxContacts, OfStackedBoxesLieInTheMiddleOfTheOverlap) {
    const FastBox_Z lower = Cube(VEC3F_NULL), upper = Cube({0, 1.8f, 0});
    BoxContacts_Z contacts;
    ASSERT_EQ(FastBoxVsFastBox(lower, upper, contacts), 4);
    // The lower box ends at 1 and the upper one begins at 0.8, so they overlap by 0.2 around a
    // middle of 0.9. The normal points from the first box to the second, and turns round when they
    // are swapped.
    ExpectLevel(contacts, 4, VEC3F_UP, 0.9f, 0.2f);
    ASSERT_EQ(FastBoxVsFastBox(upper, lower, contacts), 4);
    ExpectLevel(contacts, 4, VEC3F_DOWN, 0.9f, 0.2f);
    // Turned by 45° about Y, the two square faces overlap in an octagon, which gives 8 contacts.
    ASSERT_EQ(FastBoxVsFastBox(lower, Cube({0, 1.8f, 0}, Quat(0, 0.38268343f, 0, 0.9238795f)), contacts), 8);
    ExpectLevel(contacts, 8, VEC3F_UP, 0.9f, 0.2f);
    // Turned by 45° about X, the cube reaches sqrt(2) below its centre, to 0.9. Only the two ends
    // of that edge touch, 0.1 deep, with the middle at 0.95.
    const FastBox_Z onItsEdge = Cube({0, 2.3142135f, 0}, Quat(0.38268343f, 0, 0, 0.9238795f));
    ASSERT_EQ(FastBoxVsFastBox(onItsEdge, lower, contacts), 2);
    ExpectLevel(contacts, 2, VEC3F_DOWN, 0.95f, 0.1f);

    EXPECT_EQ(FastBoxVsFastBox(lower, Cube({0, 2.1f, 0}), contacts), 0);
    // A mere test answers 1 instead of the number of contacts and writes no normal. The one from
    // the edge case is still there, although these boxes would give VEC3F_UP.
    contacts.OnlyTest = true;
    EXPECT_EQ(FastBoxVsFastBox(lower, upper, contacts), 1);
    EXPECT_THAT(contacts.Normal, IsAt(VEC3F_DOWN)) << "untouched";
}

TEST(BoxContacts, WithATriangleLieAtTheCornersBehindIt) {
    BoxContacts_Z contacts;
    ASSERT_EQ(FastBoxVsTriangle(Cube(VEC3F_NULL), Ground(-0.9f), contacts), 4);
    ExpectLevel(contacts, 4, VEC3F_DOWN, -1, 0.1f);
    const CollisionFastTriangle_Z up = Ground(-0.9f);
    // Swapping two corners makes the triangle face down. Normal and depth stay the same, but the
    // points now lie at the height of the triangle, -0.9, and no longer at the corners of the box,
    // at -1.
    ASSERT_EQ(FastBoxVsTriangle(Cube(VEC3F_NULL), Triangle(up.V0, up.V2, up.V1), contacts), 4);
    ExpectLevel(contacts, 4, VEC3F_DOWN, -0.9f, 0.1f);
    ASSERT_EQ(FastBoxVsTriangle(Cube({0, 1.3142135f, 0}, Quat(0.38268343f, 0, 0, 0.9238795f)), Ground(0), contacts), 2);
    ExpectLevel(contacts, 2, VEC3F_DOWN, -0.1f, 0.1f);
    EXPECT_EQ(FastBoxVsTriangle(Cube(VEC3F_NULL), Ground(-1.1f), contacts), 0);
}

/// Two boxes overlap exactly when a line between two corners of one of them meets the other.
TEST(BoxContacts, AreFoundWhenAnEdgeOfOneBoxMeetsTheOther) {
    Dice dice;
    // Tries the lines between all pairs of corners, so it covers diagonals as well as edges. Both
    // orders of the boxes are needed, because the lines of one box can miss the other while those
    // of the other pierce it.
    const auto pierces = [](const FastBox_Z& edges, const FastBox_Z& fast) {
        Box_Z box;
        box = fast;
        Vec3f corners[8];
        edges.GetVtx(corners);
        for (const Vec3f& from : corners)
            for (const Vec3f& to : corners)
                if (SegmentVsBox(Segment_Z(from, to), box)) return true;
        return false;
    };
    s32 nbOverlaps = 0;
    for (s32 round = 0; round < 1000 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const FastBox_Z first = Cube(VEC3F_NULL, dice.Turn()), second = Cube(dice.Within(2.5f), dice.Turn());
        BoxContacts_Z contacts{.OnlyTest = true, .Normal{}, .Points{}, .Depths{}};
        const bool overlap = FastBoxVsFastBox(first, second, contacts);
        ASSERT_EQ(overlap, pierces(first, second) || pierces(second, first));
        contacts.OnlyTest = false;
        const s32 count = FastBoxVsFastBox(first, second, contacts);
        nbOverlaps += count > 0;
        if (count > 0) {
            // The first box is centred on the origin, so the centre of the second is also the way
            // to it.
            EXPECT_GT(contacts.Normal * Vec3f(second.Centre), 0);
        }
        // A point may lie outside the first box, but by no more than its depth.
        for (s32 i = 0; i < count; ++i) EXPECT_LT(contacts.Points[i].GetNorm(), first.BoundRadius + contacts.Depths[i]);
    }
    EXPECT_GT(nbOverlaps, 300);
}

TEST(SphereInTriangle, IsPushedOutOnTheNearerSide) {
    const struct {
        Vec3f centre;
        f32 depth; ///< -1 for no contact
        Vec3f normal;
    } Cases[] = {
        {{0, 0.5f, 0}, 0.5f, VEC3F_UP},
        {{0, -0.1f, 0}, 1.1f, VEC3F_UP},
        {{0, -0.5f, 0}, 0.7f, VEC3F_DOWN},
        {{0, 0.3f, 9.4f}, 0.5f, {0, 0.6f, 0.8f}},
        {{0, 0.3f, -9.4f}, 0.5f, {0, 0.6f, -0.8f}},
        {{0, 1.1f, 0}, -1, VEC3F_NULL},
        {{0, -1.3f, 0}, -1, VEC3F_NULL},
    };
    for (const auto& test : Cases) {
        // Starts with a depth of -1, so any contact counts as deeper. Without a contact it stays
        // as it is, which is just what the last two cases expect.
        PENETRATION deepest = {-1, test.centre, VEC3F_NULL};
        EXPECT_EQ(CompSphereVsFastTriPen({test.centre, 1}, Ground(0), deepest, false, test.centre.y), test.depth > 0);
        EXPECT_NEAR(deepest.Depth, test.depth, 1e-4f);
        EXPECT_THAT(deepest.Normal, IsAt(test.normal));
        EXPECT_THAT(deepest.Point, IsAt(test.centre - test.normal));
    }
    // The new contact is only 0.5 deep, so the deeper one of 0.6 is kept, though the answer is
    // still true.
    PENETRATION deeper = {0.6f, VEC3F_NULL, VEC3F_NULL};
    EXPECT_TRUE(CompSphereVsFastTriPen({{0, 0.5f, 0}, 1}, Ground(0), deeper, false, 0.5f));
    EXPECT_EQ(deeper.Depth, 0.6f);
    // The three corners lie on one line, so the triangle has no area and no normal.
    EXPECT_TRUE(Triangle(VEC3F_NULL, VEC3F_UP, VEC3F_DOWN).Degenerate);
}

} // namespace
