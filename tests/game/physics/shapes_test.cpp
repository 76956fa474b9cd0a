/*
 * Compares the geometry under the physics with results worked out by hand or by brute force,
 * without loading a level. It covers the inertia of bodies made of spheres and boxes, the contact
 * of a sphere with a box, and the search for overlapping spheres.
 */
#include "BodyMass.h"
#include "Contact_G.h"
#include "Dice.h"
#include "SphereGrid.h"
#include "TestHeap.h"
#include <gtest/gtest.h>

// Keeps the fields of a box consistent: the axes are the turned unit vectors, and the bounding
// radius reaches from the centre to a corner.
static Box_Z Box(const Vec3f& centre, const Vec3f& halfExtents, const Quat& turn = QUAT_NULL) {
    Box_Z box;
    box.Axis[0] = turn * VEC3F_RIGHT, box.Axis[1] = turn * VEC3F_UP, box.Axis[2] = turn * VEC3F_FRONT;
    box.Centre = centre, box.HalfExtents = halfExtents, box.BoundRadius = halfExtents.GetNorm();
    return box;
}

TEST(Inertia, OfATurnedBoxMatchesTheFormulaAboutItsOwnAxes) {
    const Box_Z box = Box(VEC3F_NULL, {0.5f, 1, 1.5f}, Quat(Pi / 4, VEC3F_UP));
    const BodyInertia inertia = InertiaOf({}, {&box, 1}, 12);
    // A solid box has mass / 12 times the sum of the squares of its two other full sides. The mass
    // of 12 cancels the divisor, and the sides are 1, 2 and 3, which gives 13, 10 and 5.
    const f32 moments[] = {4 + 9, 1 + 9, 1 + 4};
    for (s32 i = 0; i < 3; ++i) {
        EXPECT_LT((inertia.tensor * box.Axis[i] - box.Axis[i] * moments[i]).GetNorm(), 0.01f) << i;
        EXPECT_LT((inertia.inverse * box.Axis[i] - box.Axis[i] / moments[i]).GetNorm(), 0.001f) << i;
    }
}

TEST(Inertia, OfADumbbellGrowsWithItsLength) {
    const Sphere_Z ends[] = {{{2, 0, 0}, 1}, {{-2, 0, 0}, 1}};
    const Mat3x3 tensor = InertiaOf(ends, {}, 10).tensor;
    EXPECT_NEAR(tensor.m[0][0], 0.4f * 10, 1e-4f);
    // Each sphere has 0.4 times its mass about its own centre, and its distance of 2 adds 4 times
    // its mass. Along the line through both, nothing is added.
    EXPECT_NEAR(tensor.m[1][1], (0.4f + 4) * 10, 1e-4f);
}

TEST(Inertia, ShapesWithoutVolumeAreLeftOut) {
    const Sphere_Z point = {{1, 0, 0}, 0};
    const Box_Z boxes[] = {Box({0, 3, 0}, {1, 0, 1}), Box(VEC3F_NULL, VEC3F_HALF)};
    // The span takes in just the flat box here, so nothing has volume and the row is that of a
    // unit matrix.
    EXPECT_EQ(InertiaOf({&point, 1}, {boxes, 1}, 6).tensor.Row(1), VEC3F_UP);
    // Now the cube with side 1 gets the whole mass: 12 / 12 * (1 + 1) = 2.
    EXPECT_NEAR(InertiaOf({&point, 1}, boxes, 12).tensor.m[0][0], 2, 1e-5f);
}

TEST(Contacts, ASphereLeavesABoxByTheShortestWay) {
    FastBox_Z box;
    box = Box({10, 0, 0}, {1, 2, 3}, Quat(Pi / 2, VEC3F_UP)); // 3 along x, 1 along z
    const struct {
        Vec3f centre, normal;
        f32 depth;
    } cases[] = {
        {{13.3f, 0, 0}, VEC3F_RIGHT, 0.2f},
        {{10, 2.24f, -1.32f}, {0, 0.6f, -0.8f}, 0.1f},
        {{10, -1.8f, 0.1f}, VEC3F_DOWN, 0.7f},
    };
    // In the first case the centre is 0.3 outside the face, so the depth is 0.5 - 0.3. In the
    // second it is 0.24 and 0.32 past an edge, at a distance of 0.4. In the third it is inside,
    // 0.2 from the bottom, and the depth is 0.5 + 0.2.
    for (const auto& [centre, normal, depth] : cases) {
        PENETRATION hit;
        ASSERT_TRUE(DynSphereVsBox({centre, 0.5f}, box, hit));
        EXPECT_LT((hit.Normal - normal).GetNorm(), 0.01f);
        EXPECT_NEAR(hit.Depth, depth, 0.001f);
    }
    PENETRATION hit;
    // The centre is 0.4 past the edge in both directions. Each is less than the radius, but
    // together they are 0.57.
    EXPECT_FALSE(DynSphereVsBox({{10, 2.4f, 1.4f}, 0.5f}, box, hit));
}

TEST(Neighbours, TheGridFindsWhatTryingAllPairsFinds) {
    TestHeap heap;
    Dice dice;
    // The first two overlap far from everything else, and the one that is not a number must
    // overlap nothing.
    std::vector<Sphere_Z> spheres = {{{1e12f, 0, 0}, 0.1f}, {{1e12f, 0, 0.1f}, 0.1f}, {{std::nanf(""), 0, 0}, 0.1f}};
    // The grid puts cells that are far apart into the same entry. The spheres are spread widely enough for that to
    // happen.
    for (s32 i = 0; i < 600; ++i)
        spheres.emplace_back(Vec3f(dice.Between(-6, 6), dice.Between(-3, 3), dice.Between(-0.3f, 0.3f)),
                             dice.Between(0.02f, 0.25f));
    std::vector<std::pair<s32, s32>> found, expected;
    for (size_t i = 0; i < spheres.size(); ++i)
        for (size_t j = i + 1; j < spheres.size(); ++j)
            if (SphereVsSphere(spheres[i], spheres[j])) expected.emplace_back(s32(i), s32(j));

    SphereGrid().ForEachOverlap(spheres, [&](s32 i, s32 j) { found.emplace_back(i, j); });
    // Sorts by the first index alone and keeps the order otherwise, so the grid has to report the
    // partners of each sphere in ascending order.
    std::ranges::stable_sort(found, {}, &std::pair<s32, s32>::first);
    EXPECT_GT(expected.size(), 100u);
    EXPECT_EQ(found, expected);
}
