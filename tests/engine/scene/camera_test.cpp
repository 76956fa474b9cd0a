/*
 * Checks where a camera looks, which boxes and ground its view covers, and how an occluded view is
 * cut by grid lines. The fixture hangs a camera on a node at (0, 2, -10). Its tests set a target,
 * run the world so that the matrices are up to date, and compare the result with values worked out
 * by hand. Tests that need planes or corners call BuildView after the run, because it reads the
 * node's world matrix.
 */
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "ExpectInvariant.h"
#include "Occluder_Z.h"
#include "Records.h"
#include "VectorMatchers.h"
#include "World.h"
#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {
struct Cameras : testing::Test {
    // The world must stay the first member, since the members below are created through it.
    World world;
    Node_Z& root = world.AddNode("ROOT");
    Node_Z& tripod = world.AddNode("TRIPOD", &root, {0, 2, -10});
    Camera_Z& camera = *Handle_Z<Camera_Z>(world.Create("Camera_Z", "CAMERA")).Get();

    Cameras() { tripod.SetObject(&camera); }
    /// Builds the view as the viewport does, with half angles of 45 degrees.
    void BuildView() {
        Frustrum_Z& view = camera.GetFrustrum();
        view.View.BuildFrustrum(tripod.GetWorldMatrix(), camera.GetPosition(), 1, 1, view.Near, view.Far);
        // The tangent of 45 degrees is 1, so the view is as wide and as high to each side as it is
        // deep.
        view.FarHalfWidth = view.FarHalfHeight = view.Far;
        const f32 sides[4][2] = {{-1, 1}, {-1, -1}, {1, -1}, {1, 1}};
        for (s32 i = 0; i < 8; ++i) {
            const f32 z = i < 4 ? view.Near : view.Far;
            // Corners 0 to 3 lie on the near plane and 4 to 7 on the far plane, both in the order
            // of `sides`.
            view.Corners[i] = tripod.GetWorldMatrix() * Vec3f(sides[i % 4][0] * z, sides[i % 4][1] * z, z);
        }
    }
};
} // namespace

TEST_F(Cameras, TurnTheirNodeToTheTarget) {
    Node_Z& moth = world.AddNode("MOTH", &root, {10, 2, -10});
    camera.SetTargetNode(Node_ZHdl(moth.GetHandle()));
    world.Run(2);
    // The moth has its world position by now, so this further update aims the camera at a settled
    // target.
    tripod.Changed();
    world.Run();
    EXPECT_THAT(camera.GetDirection(), IsAt(1, 0, 0));
    EXPECT_THAT(tripod.GetWorldRotation() * VEC3F_FRONT, IsAt(1, 0, 0));
    EXPECT_THAT(camera.GetViewMatrix() * moth.GetWorldTranslation(), IsAt(0, 0, 10));

    camera.SetRoll(1.5707963f);
    camera.SetTargetNode({});
    // From the camera to its own position there is no direction, so the expected answer is the
    // forward axis.
    camera.SetTarget(tripod.GetWorldTranslation());
    tripod.Changed();
    world.Run();
    EXPECT_THAT(camera.GetDirection(), IsAt(0, 0, 1)) << "the target is where the camera is";
    EXPECT_THAT(camera.GetCameraMatrix().Row(2), IsAt(0, 0, 1));
    EXPECT_THAT(camera.GetCameraMatrix().Row(0), IsAt(0, 1, 0)) << "rolled by a quarter";
}

TEST_F(Cameras, SeeBoxesInTheirView) {
    camera.SetTarget({0, 2, 0});
    world.Run();
    BuildView();
    Box_Z box;
    box.Axis[0] = VEC3F_RIGHT, box.Axis[1] = VEC3F_UP, box.Axis[2] = VEC3F_FRONT;
    box.HalfExtents = VEC3F_ONE;
    box.BoundRadius = VEC3F_ONE.GetNorm();
    const struct {
        const char* what;
        Vec3f centre; ///< of the box, relative to the camera
        bool seen;
        u32 planes;
    } cases[] = {
        {"in the middle", {0, 0, 10}, true, 0},
        {"on the left edge", {-10, 0, 10}, true, ClipFlag::Side},
        {"left of the view", {-13, 0, 10}, false, 0},
        {"above the view", {0, 13, 10}, false, 0},
        {"around the eye", {0, 0, 0}, true, ClipFlag::Side | ClipFlag::Near},
        {"behind", {0, 0, -2}, false, 0},
        {"across the end", {0, 0, 60.5f}, true, 0},
        {"beyond the end", {0, 0, 62}, false, 0},
    };
    for (auto& c : cases) {
        u32 planes = 0;
        box.Centre = tripod.GetWorldTranslation() + c.centre;
        EXPECT_EQ(BoxVsFrustrumAndFlags(camera.GetFrustrum(), camera.GetViewMatrix(), box, planes, 1), c.seen)
            << c.what;
        if (c.seen) {
            EXPECT_EQ(planes, c.planes) << c.what;
        }
    }
    const FrustrumPlane_Z& view = camera.GetFrustrum().View;
    // A point is inside of a plane when its product with the normal exceeds the plane's distance.
    // The point tested is 10 units ahead of the camera.
    for (s32 i = 0; i < FrustrumPlane_Z::NbPlanes; ++i)
        EXPECT_GT(view.World[i] * Vec3f(0, 2, 0) - view.Dist[i], 0) << "a point in view must be inside of plane " << i;
}

TEST_F(Cameras, KnowTheOutlineOfTheirViewOnTheGround) {
    const struct {
        f32 targetHeight;
        // The camera is at height 2. A level view gives a triangle on the ground, a tilted one
        // gives five corners.
        s32 count;
    } cases[] = {{2, 3}, {5, 5}, {-5, 5}};
    for (auto& c : cases) {
        camera.SetTarget({0, c.targetHeight, 0});
        tripod.Changed();
        world.Run();
        BuildView();
        Frustrum2D_Z outline;
        camera.GetFrustrum2D(outline);
        ASSERT_EQ(outline.Count, c.count);
        EXPECT_EQ(outline.Points[0].y, -10);
        // The first point is repeated after the last one, so the array holds one more entry than
        // `Count`.
        EXPECT_EQ(outline.Points[c.count].y, -10);
        // The outline turns the same way at every corner.
        for (s32 i = 1; i + 1 < c.count; ++i) {
            const Vec2f a = outline.Points[i] - outline.Points[0], b = outline.Points[i + 1] - outline.Points[0];
            // The cross product of two neighbouring diagonals keeps its sign in a convex outline.
            // The small tolerance allows for rounding.
            EXPECT_LE(a.x * b.y - a.y * b.x, 1e-3f) << "corner " << i << " for a target at " << c.targetHeight;
        }
    }
}

TEST_F(Cameras, AcceptOddAnglesAndReportThem) {
    {
        ExpectInvariant expected;
        camera.SetFov(2.1f);
    }
    EXPECT_FLOAT_EQ(camera.GetFov(), 2.1f);
    const ByteWriter noAngle = ByteWriter().F32(0).F32(0).Name("");
    DataReader_Z blind = ReadFrom(noAngle);
    // The load must fail and leave a usable angle behind.
    camera.Load(blind);
    EXPECT_TRUE(blind.IsFailed());
    EXPECT_GT(camera.GetFov(), 0) << "a view without an angle has no planes";
}

TEST_F(Cameras, SeeEverythingWithoutAnOccluder) {
    camera.DoOcclusion({});
    DrawInfo_Z info;
    camera.GetOccluded(info);
    EXPECT_EQ(info.occluder, nullptr);
    EXPECT_EQ(info.occludedZones, nullptr);
}

TEST(OccludedView, CrossesTheLinesOfAGrid) {
    World world;
    OccludedFrustum_Z view;
    const Vec2f corners[] = {{0, 0}, {4, 4}, {0, 8}, {-4, 4}};
    for (const Vec2f& corner : corners) view.Points[view.NbPoints++] = corner;
    OccludedFrustum_Z::Crossings crossings;
    const struct {
        f32 z;
        // An edge counts its upper end but not its lower one. So the corners at height 4 count
        // once each, the top at 8 is found twice and the bottom at 0 not at all.
        std::vector<f32> x;
    } cases[] = {{2, {-2, 2}}, {4, {-4, 4}}, {8, {0, 0}}, {0, {}}, {9, {}}};
    for (auto& c : cases) {
        // The list is reused, so a call must drop the crossings of the call before it.
        view.GetPtsOnLineY(c.z, crossings);
        EXPECT_THAT(std::vector<f32>(crossings.begin(), crossings.end()), testing::ElementsAreArray(c.x)) << c.z;
    }
    view.GetPtsOnLineX(1, crossings);
    EXPECT_THAT(std::vector<f32>(crossings.begin(), crossings.end()), testing::ElementsAre(1, 7));
}
