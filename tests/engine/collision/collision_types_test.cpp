/*
 * Checks the volumes and small types of the collision code against numbers worked out by hand:
 * segments, spheres, capsules, boxes and cylinders, and also packed vertices, the culling cone,
 * the masks and the list of contacts. Each test builds its own values, so the tests share no state
 * and can run in any order. Placed and BoxAt make the matrices and boxes that several of them
 * need. The turn is a quarter about the up axis, which keeps turned shapes along the axes and
 * their expected places easy to read.
 */
#include "CullCone_Z.h"
#include "DataReader_Z.h"
#include "OverlapTests.h"
#include "Vec3f_S16_Z.h"
#include "VectorMatchers.h"
#include <bit>
#include <gtest/gtest.h>
#include <memory>
#include <vector>

namespace {

// Scale comes first, then the turn, then the translation. With scale 3 and translation (10, 0, 0),
// the point (1, 0, 0) becomes (3, 0, 0), then (0, 0, -3), then (10, 0, -3).
Mat4x4 Placed(const Vec3f& translation, const Vec3f& scale) {
    Mat4x4 m;
    m.SetTRS(translation, Quat(Pi / 2, VEC3F_UP), scale); // x turns to -z
    return m;
}

// The box is set in its fast form and then converted, so the tests that use it also depend on that
// conversion.
Box_Z BoxAt(const Vec3f& centre, const Vec3f& halfExtents) {
    FastBox_Z fast;
    fast.Set(VEC3F_RIGHT, VEC3F_UP, VEC3F_FRONT, centre, halfExtents);
    Box_Z box;
    box = fast;
    return box;
}

TEST(Segment, PointsFromItsStartToItsEnd) {
    Segment_Z segment(Vec3f(1, 0, 0), Vec3f(1, 0, 5));
    EXPECT_EQ(segment.Length, 5.0f);
    EXPECT_THAT(segment.GetEnd(), IsAt(1, 0, 5));
    // Start and end are the same, so there is no length to divide by, and the direction is zero
    // instead of NaN.
    Segment_Z none(VEC3F_ONE, VEC3F_ONE);
    EXPECT_EQ(none.Length, 0.0f);
    EXPECT_THAT(none.Direction, IsAt(0, 0, 0));
}

TEST(Segment, DistanceOfLinesHasASignUnlessTheyAreParallel) {
    // `beside` runs the opposite way at x = 3, y = 4, so it is sqrt(9 + 16) = 5 away. `above`
    // crosses at a right angle at y = 5; there the sign depends on the directions of the lines, so
    // only the size is compared.
    Segment_Z along(VEC3F_NULL, VEC3F_FRONT), above(Vec3f(0, 5, -3), Vec3f(1, 5, -3)),
        beside(Vec3f(3, 4, 9), Vec3f(3, 4, 7));
    EXPECT_NEAR(DistLineLine(along, beside), 5.0f, 1e-5f);
    EXPECT_NEAR(std::fabs(DistLineLine(along, above)), 5.0f, 1e-5f);
    EXPECT_EQ(DistLineLine(along, above), DistLineLine(above, along))
        << "both the way and the normal change their sign";
}

TEST(Volumes, GrowAndMoveWithTheirMatrix) {
    const Mat4x4 m = Placed(Vec3f(10, 0, 0), Vec3f(3, 3, 3));
    Sphere_Z sphere = m * Sphere_Z(VEC3F_RIGHT, 2);
    EXPECT_THAT(sphere.Centre, IsAt(10, 0, -3));
    EXPECT_NEAR(sphere.Radius, 6.0f, 1e-4f);

    // The end at x = 3 is scaled to 9 and turned to z = -9, and the radius grows from 0.5 to 1.5.
    Capsule_Z capsule = m * Capsule_Z(VEC3F_RIGHT, Vec3f(3, 0, 0), 0.5f);
    EXPECT_THAT(capsule.GetEnd(), IsAt(10, 0, -9));
    EXPECT_THAT(capsule.Direction, IsAt(0, 0, -1));
    EXPECT_NEAR(capsule.Radius, 1.5f, 1e-4f);

    Box_Z box = BoxAt(VEC3F_RIGHT, Vec3f(1, 2, 3)) * m;
    EXPECT_THAT(box.Centre, IsAt(10, 0, -3));
    EXPECT_THAT(box.Axis[0], IsAt(0, 0, -1));
    EXPECT_THAT(box.HalfExtents, IsAt(3, 6, 9));
    // Each half extent is scaled along its own axis before the turn: 1 * 5, 2 * 1 and 3 * 2. The
    // new bound radius is sqrt(25 + 4 + 36) = sqrt(65).
    box = BoxAt(VEC3F_RIGHT, Vec3f(1, 2, 3)).MatMulNonUniformScale(Placed(VEC3F_NULL, Vec3f(5, 1, 2)));
    EXPECT_THAT(box.Axis[0], IsAt(0, 0, -1));
    EXPECT_THAT(box.HalfExtents, IsAt(5, 2, 6));
    EXPECT_NEAR(box.BoundRadius, std::sqrt(65.0f), 1e-4f);
}

TEST(Sphere, HoldsEverythingAddedToIt) {
    const Vec3f points[] = {{-1, 0, 0}, {3, 0, 0}, {1, 1, 0}};
    Sphere_Z sphere;
    sphere.Set(points, 3);
    // The centre is the middle of the ranges, x from -1 to 3 and y from 0 to 1. The farthest
    // point, (-1, 0, 0), then sets the radius: sqrt(4 + 0.25).
    EXPECT_THAT(sphere.Centre, IsAt(1, 0.5f, 0));
    EXPECT_NEAR(sphere.Radius, std::sqrt(4.25f), 1e-5f);

    const Sphere_Z small(VEC3F_NULL, 1), big(VEC3F_RIGHT, 5), away(Vec3f(6, 0, 0), 1);
    // `big` already holds `small`, so the sum is `big` itself, in either order.
    EXPECT_EQ((small + big).Radius, 5.0f);
    EXPECT_THAT((big + small).Centre, IsAt(1, 0, 0));
    EXPECT_EQ((small + Sphere_Z(VEC3F_NULL, 3)).Radius, 3.0f);
    // Together the two reach from x = -1 to x = 7, so the middle is 3 and the radius 4.
    EXPECT_THAT((small + away).Centre, IsAt(3, 0, 0));
    EXPECT_EQ((small + away).Radius, 4.0f);

    // The radius of the sphere around two separate spheres is half the sum of their radii and the distance between
    // their centres. The sphere around the cylinder has its centre at x = 9 and radius 5. The one around the box has
    // its centre at y = 8 and radius 3.
    EXPECT_NEAR((small + Cylindre_Z{Vec3f(6, 0, 0), 6, VEC3F_RIGHT, 4}).Radius, (1 + 9 + 5) / 2.0f, 1e-5f);
    // The sphere around the box reaches its corners: sqrt(1 + 4 + 4) = 3. For the cylinder it
    // reaches the rims: sqrt(3 * 3 + 4 * 4) = 5.
    EXPECT_NEAR((small + BoxAt(Vec3f(0, 8, 0), Vec3f(1, 2, 2))).Radius, (1 + 8 + 3) / 2.0f, 1e-5f);
}

TEST(Box, HasItsCornersInOneOrderInBothForms) {
    const Box_Z box = BoxAt(Vec3f(10, 20, 30), Vec3f(1, 2, 3));
    // The four upper corners come first, then the four lower ones. Both rings start at +x +z and
    // go on through -z, so corner i + 4 lies right below corner i.
    const Vec3f want[] = {{11, 22, 33}, {11, 22, 27}, {9, 22, 27}, {9, 22, 33},
                          {11, 18, 33}, {11, 18, 27}, {9, 18, 27}, {9, 18, 33}};
    FastBox_Z fast;
    fast = box;
    Vec3f corners[8], fastCorners[8];
    box.GetVtx(corners);
    fast.GetVtx(fastCorners);
    for (s32 i = 0; i < 8; ++i) {
        EXPECT_THAT(corners[i], IsAt(want[i].x, want[i].y, want[i].z)) << i;
        EXPECT_THAT(fastCorners[i], IsAt(want[i].x, want[i].y, want[i].z)) << i;
        EXPECT_TRUE(box.Inside(corners[i])) << "points on its faces are inside";
    }
    EXPECT_FALSE(box.Inside(Vec3f(11.01f, 20, 30)));
    EXPECT_TRUE((Vec2fRect_Z{{0, 0}, {2, 3}}.Inside({2, 3})));
    EXPECT_FALSE((Vec2fRect_Z{{0, 0}, {2, 3}}.Inside({1, -0.1f})));
}

TEST(Box, TellsWhereASphereTouchesIt) {
    const Box_Z box = BoxAt(Vec3f(10, 0, 0), Vec3f(1, 2, 3));
    // For a centre inside the box, the distance is its depth below the nearest face plus the
    // radius: 9.2 lies 0.2 behind the face at x = 9, which gives 0.2 + 1. At the edge the centre
    // is off by 0.3 and 0.4, so it is 0.5 away and the normal is (0.6, 0.8, 0).
    const struct {
        Vec3f centre, point, normal;
        f32 distance;
    } touches[] = {
        {{10, 2.5f, 0}, {10, 2, 0}, {0, 1, 0}, 0.5f},              // on top of it
        {{11.3f, 2.4f, 0}, {11, 2, 0}, {0.6f, 0.8f, 0}, 0.5f},     // at an edge
        {{9.2f, 0, 0}, {9.2f + 1.1f, 0, 0}, {-1, 0, 0}, 0.2f + 1}, // inside, near a face
        {{11, 0, 0}, {10, 0, 0}, {1, 0, 0}, 1},                    // on a face
    };
    for (const auto& [centre, point, normal, distance] : touches) {
        CollisionReport_Z report;
        ASSERT_TRUE(SphereVsBox({centre, 1}, box, report)) << centre.x;
        EXPECT_THAT(report.Point, IsAt(point));
        EXPECT_THAT(report.Normal, IsAt(normal));
        EXPECT_NEAR(report.Dist, distance, 1e-5f);
        // The report is also an input: a contact counts only if it is nearer than the one that the
        // report already holds.
        report.Dist = distance - 0.1f;
        EXPECT_FALSE(SphereVsBox({centre, 1}, box, report)) << "something else is nearer";
    }
    CollisionReport_Z report;
    // The centre is 0.8 off in x and in y, each less than the radius, but sqrt(1.28) = 1.13 from
    // the edge.
    EXPECT_FALSE(SphereVsBox({{11.8f, 2.8f, 0}, 1}, box, report)) << "beside the edge";
    EXPECT_EQ(report.Dist, CollisionReport_Z::Nothing);
}

TEST(Volumes, LoadFromTheirRecords) {
    std::vector<u8> record;
    // Numbers are stored with their highest byte first, whatever the machine that runs the test
    // does.
    auto write = [&](std::initializer_list<f32> values) {
        for (f32 value : values)
            for (s32 shift = 24; shift >= 0; shift -= 8) record.push_back(u8(std::bit_cast<u32>(value) >> shift));
    };
    // The centre is spread over the fourth number of each of the first three groups. The last
    // group holds the half extents and the bound radius, sqrt(1 + 4 + 4) = 3.
    write({1, 0, 0, 10, 0, 1, 0, 20, 0, 0, 1, 30, 1, 2, 2, 3}); // box
    write({4, 5, 6, 7, 0, 1, 0, 2, 1});                         // cylinder
    write({7, 8, 9, 5});                                        // sphere
    ASSERT_EQ(record.size(), Box_Z::FileSize + Cylindre_Z::FileSize + Sphere_Z::FileSize);
    DataReader_Z in(record.data(), u32(record.size()));
    Box_Z box;
    Cylindre_Z cylinder;
    Sphere_Z sphere;
    box.Load(in);
    cylinder.Load(in);
    sphere.Load(in);
    EXPECT_THAT(box.Centre, IsAt(10, 20, 30));
    EXPECT_THAT(box.Axis[2], IsAt(0, 0, 1));
    EXPECT_THAT(box.HalfExtents, IsAt(1, 2, 2));
    EXPECT_EQ(cylinder.Height, 7.0f);
    EXPECT_EQ(cylinder.Radius, 2.0f);
    EXPECT_THAT(sphere.Centre, IsAt(7, 8, 9));
    // Each Load must read exactly its own record, or the next volume would start at the wrong
    // byte.
    EXPECT_EQ(in.Left(), 0u);
}

TEST(PackedVertex, AddsAHalfThenCutsTowardsZeroAndWraps) {
    Vec3f_S16_Z packed;
    // One unit is 1024 steps. 40 becomes 40960, which is too much for 16 bits and wraps to 40960 -
    // 65536 = -24576.
    packed.Set(Vec3f(-0.001f, 0.0004f, 40));
    EXPECT_EQ(packed.X, 0);
    EXPECT_EQ(packed.Y, 0);
    EXPECT_EQ(packed.Z, -24576);
    // -1.7 + 0.5 = -1.2 is cut to -1, and 1.7 + 0.5 = 2.2 to 2. -32 gives -32768, the lowest value
    // that fits.
    packed.Set(Vec3f(-1.7f / 1024, 1.7f / 1024, -32));
    EXPECT_EQ(packed.X, -1);
    EXPECT_EQ(packed.Y, 2);
    EXPECT_THAT(packed.Get(), IsAt(0, 0, -32));
}

TEST(CullCone, CullsPointsInsideTheConeBeyondItsNearDistance) {
    // The tip is at (1, 1, 1), and 0.8 is the cosine of the half angle. (5, 4, 1) is off by (4, 3,
    // 0), so its cosine is 3 / 5 = 0.6 and it lies outside.
    CullCone_Z cone{VEC3F_ONE, 2, VEC3F_UP, 0.8f};
    EXPECT_TRUE(cone.IsCulled(Vec4f(1, 4, 1, 1)));
    EXPECT_FALSE(cone.IsCulled(Vec4f(1, 2, 1, 1))) << "too near";
    EXPECT_FALSE(cone.IsCulled(Vec4f(5, 4, 1, 1))) << "beside";
    EXPECT_FALSE(cone.IsCulled(Vec4f(1, -9, 1, 1))) << "behind";
    cone.Near = CullCone_Z::NeverCulls;
    EXPECT_FALSE(cone.IsCulled(Vec4f(1, 20000, 1, 1)));
}

TEST(Masks, NeedOneFlagAndForbidOthers) {
    // 0x6 consists of the flags 0x2 and 0x4. The first mask is the one to match, the second the
    // one to avoid, and a forbidden flag outweighs a match.
    EXPECT_TRUE((ColMasks{0x2, 0x8}.Selects(0x6)));
    EXPECT_FALSE((ColMasks{0x8, 0x0}.Selects(0x6)));
    EXPECT_FALSE((ColMasks{0x2, 0x4}.Selects(0x6)));
}

TEST(Contacts, AFullListReusesItsLastPlace) {
    auto contacts = std::make_unique<ColSphereResults>();
    // The list has 256 places. The last of the 257 contacts, with index 256, overwrites the one in
    // place 255, and the earlier ones stay.
    for (s32 i = 0; i < 257; ++i) AddContact(*contacts).Index = i;
    EXPECT_EQ(contacts->GetSize(), 256);
    EXPECT_EQ((*contacts)[254].Index, 254);
    EXPECT_EQ((*contacts)[255].Index, 256);
}

} // namespace
