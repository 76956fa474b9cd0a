// Checks the functions that test one shape against another. For random shapes, the expected results come from a slower
// method, which finds the nearest point of a solid and moves towards the solid step by step.
#include "Dice.h"
#include "OverlapTests.h"
#include "PatchTests.h"
#include "Polynomials.h"
#include "SweepTests.h"
#include "VectorMatchers.h"

using testing::DoubleNear;

namespace {

constexpr f32 Close = 2e-3f;

// The point of a solid that is nearest to `p`.
Vec3f Nearest(const Sphere_Z& sphere, const Vec3f& p) {
    const Vec3f way = p - sphere.Centre;
    // The Min keeps points inside the sphere where they are. At the centre, the division by zero
    // gives infinity, and the Min turns that into 1 as well.
    return sphere.Centre + way * Min(sphere.Radius / way.GetNorm(), 1.0f);
}
Vec3f Nearest(const Box_Z& box, const Vec3f& p) {
    // Clamping each local coordinate to the half extents gives the nearest point, and leaves
    // points inside the box unchanged.
    const Vec3f l = Min(Max(box.ToLocal(p), -box.HalfExtents), box.HalfExtents);
    return box.Centre + box.Axis[0] * l.x + box.Axis[1] * l.y + box.Axis[2] * l.z;
}
Vec3f Nearest(const Cylindre_Z& c, const Vec3f& p) {
    const f32 height = (p - c.Base) * c.Axis;
    // Treats the directions across and along the axis separately. Without its height, p lies in
    // the plane of the base, where the sphere limits it to the radius. The height is then put
    // back, clamped to the cylinder.
    return Nearest(Sphere_Z(c.Base, c.Radius), p - c.Axis * height) + c.Axis * Clamp(height, 0.0f, c.Height);
}

/// How far a sphere gets until it touches the solid; negative when it doesn't.
f32 Creep(const Capsule_Z& way, const auto& solid) {
    // The gap to the nearest point is a distance the sphere can move in any direction without
    // touching, so no step jumps past the solid. The steps shrink on the way to it, and a gap
    // below 1e-5 counts as touching.
    for (f32 at = 0; at <= way.Length;) {
        const f32 gap = (way.At(at) - Nearest(solid, way.At(at))).GetNorm() - way.Radius;
        if (gap < 1e-5f) return at;
        at += gap;
    }
    return -1;
}

Box_Z Cube(const Vec3f& halfExtents = VEC3F_ONE) {
    Box_Z box{};
    box.Axis[0] = VEC3F_RIGHT, box.Axis[1] = VEC3F_UP, box.Axis[2] = VEC3F_FRONT;
    box.HalfExtents = halfExtents;
    return box;
}

struct Solids : testing::Test {
    Dice dice;

    Sphere_Z AnySphere() { return {dice.Within(0.3f), dice.Between(0.2f, 1)}; }
    Box_Z AnyBox() {
        Mat4x4 place;
        place.SetTRS(dice.Within(0.3f), dice.Turn(), VEC3F_ONE);
        return Cube(dice.Between(VEC3F_ONE * 0.1f, VEC3F_ONE)) * place;
    }
    Cylindre_Z AnyCylinder() {
        return {dice.Within(0.3f), dice.Between(0.1f, 1.5f), dice.Turn() * VEC3F_UP, dice.Between(0.1f, 1)};
    }

    /// Checks `test` with spheres that move towards a solid from outside. `largest`: the largest radius of the spheres.
    /// With 0, they are points, which move along line segments.
    void Approach(auto any, f32 largest, auto test) {
        s32 nbHits = 0;
        for (s32 round = 0; round < 2000 && !HasFailure(); ++round) {
            SCOPED_TRACE(round);
            const auto solid = (this->*any)();
            // Starts 4 from the origin, which is beyond the reach of each solid plus the largest
            // sphere, and heads for a point near the middle.
            const Capsule_Z way(dice.Turn() * VEC3F_UP * 4, dice.Within(1.2f), dice.Between(0.1f, 1) * largest);
            const f32 expected = Creep(way, solid);
            CollisionReport_Z report;
            ASSERT_EQ(test(way, solid, report), expected >= 0);
            if (expected < 0) continue;
            ++nbHits;
            const Vec3f point(report.Point), normal(report.Normal), outside = point + normal * 0.1f;
            // The tolerance is wider here because a sphere that grazes the solid still has some
            // way to go when its gap is already tiny.
            EXPECT_NEAR(report.Dist, expected, 5 * Close);
            // The reported point is the centre of the sphere at the moment it touches, so the
            // point on the solid lies one radius back along the normal.
            EXPECT_THAT(point, IsAt(way.At(report.Dist)));
            EXPECT_THAT(Nearest(solid, outside), IsAt(point - normal * way.Radius));
            // The distance already in the report is a limit: only a nearer hit may replace it.
            // With the limit just short of the true hit, nothing may be found.
            report.Dist -= 0.01f;
            EXPECT_FALSE(test(way, solid, report)) << "something else is nearer";
        }
        EXPECT_GT(nbHits, 300);
    }

    /// Checks `test` with spheres that rest near a solid.
    void Touch(auto any, auto test) {
        for (s32 round = 0; round < 1000 && !HasFailure(); ++round) {
            const auto solid = (this->*any)();
            const Sphere_Z sphere(dice.Within(1.5f), 0.6f);
            const Vec3f nearest = Nearest(solid, sphere.Centre);
            const f32 distance = (sphere.Centre - nearest).GetNorm();
            ColSphereResults contacts;
            ASSERT_EQ(test(sphere, solid, contacts), distance < sphere.Radius);
            if (contacts.GetSize() == 0) continue;
            // Dist is negative when the centre is inside the solid, where Nearest returns the
            // centre itself and the distance is 0.
            EXPECT_NEAR(Max(contacts[0].Dist, 0.0f), distance, 2 * Close);
            // So close to the surface or inside, the direction to the nearest point is undefined
            // or too inexact to compare.
            if (distance < 0.01f) continue;
            EXPECT_THAT(contacts[0].Point, IsAt(nearest));
            EXPECT_THAT(contacts[0].Normal, IsAt((sphere.Centre - nearest) / distance));
        }
    }
};

TEST_F(Solids, AreEnteredBySegments) {
    // With 0 as the largest radius, each way is that of a point, which is what the segment tests
    // expect.
    Approach(&Solids::AnySphere, 0, [](auto&... args) { return SegmentVsSphere(args...); });
    Approach(&Solids::AnyCylinder, 0, [](auto&... args) { return SegmentVsCylindre(args...); });
    Approach(&Solids::AnyBox, 0, [](auto& way, auto& box, auto& report) {
        // The short form, which only answers yes or no, has to agree with the slow method too.
        EXPECT_EQ(SegmentVsBox(way, box), Creep(way, box) >= 0);
        return SegmentVsBox(way, box, report);
    });
}

TEST_F(Solids, StopMovingSpheres) {
    Approach(&Solids::AnySphere, 0.8f, MovingSphereVsSphere);
    Approach(&Solids::AnyBox, 0.8f, MovingSphereVsBox);
    Approach(&Solids::AnyCylinder, 0.8f, MovingSphereVsCylindre);
}

TEST_F(Solids, AreTouchedAtTheirNearestPoint) {
    Touch(&Solids::AnySphere, [](auto&... args) { return SphereVsSphere(args..., 0); });
    Touch(&Solids::AnyBox, [](auto&... args) { return SphereVsBox(args..., 0); });
    Touch(&Solids::AnyCylinder, [](auto&... args) { return SphereVsCylindre(args..., 0); });
}

TEST_F(Solids, AreTestedFromInsideToo) {
    // Reaches from -1 to 1 in height with a radius of 1, so the ways below start inside it.
    const Cylindre_Z tin = {{0, -1, 0}, 2, VEC3F_UP, 1};
    const Capsule_Z out({0.2f, 0, 0}, {3, 0, 0}, 0.1f);
    CollisionReport_Z report;
    EXPECT_FALSE(SegmentVsSphere(out, {VEC3F_NULL, 1}, report));
    EXPECT_FALSE(SegmentVsCylindre(out, tin, report));
    EXPECT_FALSE(MovingSphereVsCylindre(Capsule_Z({0.95f, 0, 0}, {0.95f, 3, 0}, 0.1f), tin, report));
    EXPECT_FALSE(MovingSphereVsSphere(out, {VEC3F_NULL, 1}, report)) << "the sphere is leaving";
    // Unlike the sphere and the cylinder, a box is also hit from inside. The hit is on the face
    // where the line leaves, and its normal points back into the box.
    ASSERT_TRUE(SegmentVsBox(out, Cube(), report));
    EXPECT_THAT(report.Point, IsAt(1, 0, 0));
    EXPECT_THAT(report.Normal, IsAt(VEC3F_LEFT));
    EXPECT_FALSE(SegmentVsBox(out, Cube(), report)) << "an equally near hit doesn't replace the first";
    // This sphere also contains the start, but its centre lies ahead, so the way leads further in
    // and counts as a hit at distance 0.
    ASSERT_TRUE(MovingSphereVsSphere(out, {{1, 0, 0}, 1}, report));
    EXPECT_EQ(report.Dist, 0);

    ColSphereResults contacts;
    ASSERT_TRUE(SphereVsBox({{0.7f, 0, 0}, 0.1f}, Cube(), contacts, 0));
    // The nearest face is at 1 and the centre at 0.7, so it is 0.3 deep.
    EXPECT_NEAR(contacts[0].Dist, -0.3f, Close);
    ASSERT_TRUE(SphereVsCylindre({VEC3F_NULL, 0.1f}, tin, contacts, 0));
    // On the axis all sideways directions are equally near, yet the normal must be a horizontal
    // unit vector and not zero. The index is 1 because the contact is added after that of the box.
    EXPECT_NEAR(contacts[1].Normal.HGetNorm(), 1, Close) << "on the axis, too, the normal points outwards";
}

TEST_F(Solids, ASphereThatFallsOntoARimStopsThere) {
    // The same fall at three scales shows that the result doesn't hang on an absolute tolerance.
    for (const f32 size : {0.02f, 1.0f, 10.0f}) {
        const Cylindre_Z tin = {VEC3F_NULL, size, VEC3F_UP, size};
        CollisionReport_Z report;
        const Vec3f from = Vec3f(1.3f, 3, 0) * size;
        ASSERT_TRUE(MovingSphereVsCylindre({from, from + VEC3F_DOWN * (3 * size), size / 2}, tin, report));
        // At size 1 the rim is at (1, 1) and the sphere with radius 0.5 falls along x = 1.3. It
        // touches when its centre is 0.4 above the rim, since 0.3² + 0.4² = 0.5², and (0.3, 0.4) /
        // 0.5 is the normal.
        EXPECT_THAT(report.Normal, IsAt(0.6f, 0.8f, 0));
    }
}

TEST(Polynomials, AreSolvedForTheirRoots) {
    double roots[4];
    // The coefficients begin with the constant: (x - 1)(x - 2)(x - 3)(x - 4) = x⁴ - 10x³ + 35x² -
    // 50x + 24.
    ASSERT_EQ(SolveQuartic({24, -50, 35, -10, 1}, roots), 4);
    EXPECT_THAT(roots, testing::UnorderedElementsAre(DoubleNear(1, 1e-6), DoubleNear(2, 1e-6), DoubleNear(3, 1e-6),
                                                     DoubleNear(4, 1e-6)));
    // This is (x² + 1)(x² + 4), which has no real root.
    EXPECT_EQ(SolveQuartic({4, 0, 5, 0, 1}, roots), 0);
}

TEST(Triangles, AreHitFromTheFrontAndOverTheirFace) {
    // Wound so that the front faces up. A way from below hits nothing.
    const Vec3f a(0, 0, 0), b(0, 0, 2), c(2, 0, 0);
    const struct {
        Vec3f from, to;
        f32 line, sweep, contact; ///< distances; -1 for none
    } Cases[] = {
        {{0.5f, 2, 0.5f}, {0.5f, -1, 0.5f}, 2, 1.5f, -1},    {{0.5f, 0.3f, 0.5f}, {0.5f, -1, 0.5f}, 0.3f, 0, 0.3f},
        {{0.5f, -0.1f, 0.5f}, {0.5f, 1, 0.5f}, -1, -1, -1},  {{1, 0.3f, 0}, {1, -1, 0}, 0.3f, 0, 0.3f},
        {{1, 0.24f, -0.32f}, {1, -1, -0.32f}, -1, -1, 0.4f}, {{0.5f, 2, 0.5f}, {0.5f, 1, 0.5f}, -1, -1, -1},
    };
    for (const auto& test : Cases) {
        SCOPED_TRACE(&test - Cases);
        const Capsule_Z way(test.from, test.to, 0.5f);
        CollisionReport_Z line, sweep;
        ColSphereResults contacts;
        // In the fifth case, the sphere starts beside the edge, sqrt(0.24² + 0.32²) = 0.4 away.
        // That is a contact, but the sweep tests only the face and misses. The last way ends at
        // height 1, too early for either the line or the sphere.
        EXPECT_NEAR(SegmentVsTri(way, a, b, c, line) ? line.Dist : -1, test.line, Close);
        EXPECT_NEAR(MovingSphereVsTri(way, a, b, c, sweep) ? sweep.Dist : -1, test.sweep, Close);
        EXPECT_NEAR(SphereVsTri({test.from, 0.5f}, a, b, c, contacts, 0) ? contacts[0].Dist : -1, test.contact, Close);
    }
}

TEST(Walls, RiseWithoutEndAndHaveTwoSides) {
    const Vec3f a(-1, 0, 0), b(1, 0, 0);
    for (const f32 side : {-1.0f, 1.0f}) {
        // The wall stands on the line from a to b and has no top, so the way at height 50 hits it
        // from both sides. The low one passes a whole unit below its foot, more than the radius of
        // 0.5.
        const Capsule_Z high({0, 50, 2 * side}, {0, 50, -2 * side}, 0.5f), low({0, -1, side}, {0, -1, -side}, 0.5f);
        CollisionReport_Z line, sweep, touch, post, none;
        ASSERT_TRUE(SegmentVsInfinySeg(high, a, b, line));
        ASSERT_TRUE(MovingSphereVsFaceInfinyUp(high, a, b, VEC3F_UP, sweep));
        ASSERT_TRUE(MovingSphereVsEdgeInfinyUp(high, Segment_Z(VEC3F_NULL, VEC3F_UP), post));
        ASSERT_TRUE(SphereVsEdge({{0, 50, 0.3f * side}, 0.5f}, a, b, touch));
        // From 2 away, the line travels 2 and the spheres 2 - 0.5 = 1.5. The resting sphere is 0.3
        // from the wall.
        EXPECT_THAT((std::array{line.Dist, sweep.Dist, post.Dist, touch.Dist}),
                    testing::Pointwise(testing::FloatNear(Close), {2.0f, 1.5f, 1.5f, 0.3f}));
        for (const auto& report : {line, sweep, post, touch}) EXPECT_THAT(report.Normal, IsAt(0, 0, side));
        EXPECT_FALSE(SegmentVsInfinySeg(low, a, b, none));
        EXPECT_FALSE(MovingSphereVsFaceInfinyUp(low, a, b, VEC3F_UP, none));
        EXPECT_FALSE(SphereVsEdge({low.At(1), 0.5f}, a, b, none));
    }
    EXPECT_TRUE(CylinderSphereVsSegment({{3, 0, 0}, 0.1f}, Segment_Z({0, 20, 0}, {4, 10, 0}))) << "steep, high above";
    // Height doesn't count, only the view from above, where the segment ends at x = 4. The sphere
    // at 3 is beneath it, and this one is 1 beyond the end with a radius of 0.1.
    EXPECT_FALSE(CylinderSphereVsSegment({{5, 0, 0}, 0.1f}, Segment_Z({0, 20, 0}, {4, 10, 0})));
    const Capsule_Z thick({0, 20, 0}, {4, 10, 0}, 1);
    // The radii add up to 1.1, so the sphere 1 beyond the end now touches, while the one 2 beyond
    // it doesn't.
    EXPECT_TRUE(CylinderSphereVsCapsule({{5, 0, 0}, 0.1f}, thick));
    EXPECT_FALSE(CylinderSphereVsCapsule({{6, 0, 0}, 0.1f}, thick));
}

TEST(Walls, OnACurveEndWithTheLastWholeStep) {
    const Vec3f curve[4] = {{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}};
    CollisionReport_Z report;
    const Segment_Z nearTheEnd({2.9f, 1, -1}, {2.9f, 1, 1});
    // Steps of 0.3 end at 0.9, which is x = 2.7 on this evenly spaced curve, short of the line at
    // 2.9. Steps of 0.25 reach 1 and so the whole curve.
    EXPECT_FALSE(LineVsSplineCollide(nearTheEnd, curve, report, 0.3f));
    EXPECT_TRUE(LineVsSplineCollide(nearTheEnd, curve, report, 0.25f));
}

TEST(Patches, HaveAFaceEdgesAndCorners) {
    // A patch with one flat cell, from (0, 0) to (1, 1) on the ground: its corners, its bounding sphere, the normals of
    // its two triangles, and its five edges (see PatchTests.h).
    const Vec4f up(0, 1, 0, 1), x(1, 0, 0, 1), z(0, 0, 1, 1), across(-0.70710677f, 0, 0.70710677f, 1.4142135f);
    Vec4f patch[] = {{0, 0, 0, 1}, x, z, {1, 0, 1, 1}, {0.5f, 0, 0.5f, 0.71f}, up, up, x, z, z, x, across};
    const auto fall = [&](f32 atX, f32 atZ) {
        CollisionReport_Z report;
        return MovingSphereVsPatch({{atX, 2, atZ}, {atX, -2, atZ}, 0.5f}, patch, report, 1) ? report.Dist : -1;
    };
    EXPECT_NEAR(fall(0.2f, 0.3f), 1.5f, Close);
    // The first four points are 0.3 outside an edge, and the last is sqrt(0.18² + 0.24²) = 0.3
    // from the corner (1, 1). The sphere touches at height 0.4, since 0.3² + 0.4² = 0.5², after a
    // fall of 1.6.
    for (const Vec2f& p : {Vec2f(0.5f, -0.3f), {-0.3f, 0.5f}, {1.3f, 0.5f}, {0.5f, 1.3f}, {1.18f, 1.24f}})
        EXPECT_NEAR(fall(p.x, p.y), 1.6f, Close) << p.x << " " << p.y;
    // At 0.6 from the edge, the sphere with radius 0.5 falls past it.
    EXPECT_EQ(fall(1.6f, 0.5f), -1);

    CollisionReport_Z report;
    EXPECT_FALSE(LineVsPatch(Segment_Z({0.2f, -1, 0.7f}, {0.2f, 1, 0.7f}), patch, report, 1));
    EXPECT_TRUE(LineVsPatch(Segment_Z({0.2f, 1, 0.7f}, {0.2f, -1, 0.7f}), patch, report, 1));
    ColSphereResults contacts;
    // The diagonal between the two triangles is only 0.35 away, so both are within the radius of
    // 0.5.
    SphereVsPatch({{0.2f, -0.1f, 0.7f}, 0.5f}, patch, contacts, 1, 7);
    ASSERT_EQ(contacts.GetSize(), 1) << "from behind only the triangle that it is under";
    EXPECT_NEAR(contacts[0].Dist, -0.1f, Close);
}

} // namespace
