// The tools of the cameras: smoothing, probes, the screen and zones.
#include "CameraMath.h"
#include "CameraProbes.h"
#include "CameraZone_Z.h"
#include "EditedCamera.h"
#include "HeadLag.h"
#include "Scenery.h"
#include "ScreenPlace.h"
#include "Studio.h"
#include "ZoneWriter.h"

using Smoothing = Studio;

// A rate of 2 halves the remaining distance every 0.033 s. After 0.066 s a quarter of 8 is left,
// so the value is 6, whether that time passes in 1, 2 or 7 steps.
TEST_F(Smoothing, CoversTheSameWayAtEveryFrameRate) {
    for (const s32 frames : {1, 2, 7}) {
        f32 value = 0;
        Quat turn = QUAT_NULL;
        // A quarter turn about the y axis with all its signs reversed, which is the same rotation.
        // Smooth has to take the short way there: three quarters of 90 degrees are 67.5.
        const Quat quarterTheLongWay(0, -0.70710677f, 0, -0.70710677f);
        for (s32 i = 0; i < frames; ++i) {
            value = Smooth(value, 8.0f, 2, 0.066f / f32(frames));
            turn = Smooth(turn, quarterTheLongWay, 2, 0.066f / f32(frames));
        }
        EXPECT_NEAR(value, 6, 1e-4f) << frames;
        const Vec3f front = turn * VEC3F_FRONT;
        EXPECT_NEAR(std::atan2(front.x, front.z), 67.5f * CameraDegree, 0.03f) << frames;
    }
    for (const f32 rate : {1.0f, 0.5f, 0.0f})
        EXPECT_EQ(Smooth(3.0f, 8.0f, rate, Step), 3) << "a rate of 1 or less changes nothing: " << rate;
}

TEST_F(Smoothing, StaysWithinItsLimits) {
    // The last argument limits the speed: 10 a second for 0.1 s is a step of 1. For a vector the
    // limit applies to the length of the step, so 1 along (30, 40, 0) is (0.6, 0.8, 0).
    EXPECT_FLOAT_EQ(CAM_SpeedSmooth(100, 20, 1.1f, 0.1f, 10), 99);
    EXPECT_THAT(CAM_SpeedSmooth(VEC3F_NULL, {30, 40, 0}, 2, 0.1f, 10), IsAt(0.6, 0.8, 0));

    // The caller keeps `lead` between calls. It runs ahead at a speed of 1, thus by 0.1 in 0.1 s,
    // and the value stays behind it.
    f32 lead = 0;
    EXPECT_LT(SpeedSmooth(0, 2, 1.5f, 0.1f, lead, 1, 1, 3), 0.1f);
    EXPECT_FLOAT_EQ(lead, 0.1f);
    // The limit on the gap overrides the speed: 10 - 3 = 7. The lead is then put on the target
    // itself.
    EXPECT_FLOAT_EQ(SpeedSmooth(0, 10, 1.5f, 0.1f, lead, 1, 1, 3), 7)
        << "the value is never more than 3 below its target";
    EXPECT_EQ(lead, 10);

    // The limits, in radians, are 0.2 below the horizon and 0.1 above it; the third direction is
    // within them and stays as it is. Straight down has no horizontal part, so the result falls
    // back on +x.
    const std::pair<Vec3f, Vec3f> directions[] = {{{0, 0.6f, 0.8f}, {0, std::sin(0.1f), std::cos(0.1f)}},
                                                  {{0, -0.6f, 0.8f}, {0, -std::sin(0.2f), std::cos(0.2f)}},
                                                  {{0.995f, -0.1f, 0}, {0.995f, -0.1f, 0}},
                                                  {VEC3F_DOWN, {1, -std::tan(0.2f), 0}}};
    for (auto [direction, limited] : directions) {
        CAM_LimitAngle(direction, 0.2f, 0.1f);
        EXPECT_THAT(direction, IsAt(limited));
    }
}

using Probes = Studio;

TEST_F(Probes, FindTheMiddleOfTheWidestGap) {
    Vec3f place;
    const auto search = [&] { return CameraProbes(level).CAM_GetBestPos(VEC3F_NULL, place, 2); };
    EXPECT_TRUE(search());
    EXPECT_THAT(place, IsAt(-2, 0, 0));

    // The search finds gaps between obstacles. Water is no obstacle for the camera, and neither is a block that only
    // stops movers.
    Node_Z& water = AddBlock({-1.5f, -1, -3}, {-1, 1, 3}, PrimitiveFlag::StopsCamera | 0x40000);
    AddBlock({-0.9f, -1, -3}, {-0.8f, 1, 3}, PrimitiveFlag::Solid);
    EXPECT_TRUE(search());
    EXPECT_THAT(place, IsAt(-2, 0, 0));

    // A dead end that opens towards +x.
    Move(water, {0, -5, 0});
    // The walls leave a passage between z = -1 and z = 1. A line of length 2 reaches its sides at
    // 30 degrees, as sin 30 is 1 / 2, so the free directions are centred on +x.
    AddBlock({-3, -1, -3}, {-1.7f, 1, 3});
    AddBlock({-3, -1, 1}, {3, 1, 3});
    AddBlock({-3, -1, -3}, {3, 1, -1});
    EXPECT_TRUE(search());
    EXPECT_THAT(place, IsAt(2, 0, 0));

    AddBlock({0.5f, -1, -3}, {3, 1, 3});
    // A failed search still writes `place`, at the full distance of 2. At 22.5 degrees from -x the
    // line comes 1.84 far before it meets the wall at x = -1.7, so the place is inside that wall.
    EXPECT_FALSE(search());
    EXPECT_NEAR(place.x, -2 * std::cos(22.5f * CameraDegree), 0.01f) << "the direction in which the line came farthest";
}

TEST_F(Probes, AlsoTestBothSidesOfTheLine) {
    AddBlock({0.3f, -1, 1}, {1, 1, 3});
    CameraProbes probes(level);
    const Vec3f ahead = {0, 0, 2};
    EXPECT_TRUE(probes.CAM_IsPositionOK(VEC3F_NULL, ahead, CAM_TEST_FLAGS::Direct));
    EXPECT_TRUE(probes.CAM_IsPositionOK(VEC3F_NULL, ahead, CAM_TEST_FLAGS::OneSide));
    EXPECT_FALSE(probes.CAM_IsPositionOK(VEC3F_NULL, ahead, CAM_TEST_FLAGS::OtherSide));
    EXPECT_FALSE(probes.CAM_IsPositionOK(VEC3F_NULL, ahead, CAM_TEST_FLAGS::BothSides));
    EXPECT_THAT(probes.CAM_GetNearestPos(VEC3F_NULL, ahead), IsAt(ahead));
    // The line meets the block at z = 1, and the nearest place keeps 0.1 away from it.
    EXPECT_THAT(probes.CAM_GetNearestPos({0.5f, 0, 0}, {0.5f, 0, 2}), IsAt(0.5, 0, 0.9));
}

using Screen = Studio;

TEST_F(Screen, ShowsPointsWhereTheLensSeesThem) {
    lens.SetFov(90 * CameraDegree);
    Look({1, 2, 3}, {1, 2, 5});
    Vec2f at;
    f32 depth;
    // At depth 2 a lens of 90 degrees sees 2 to either side. The point is 1 to the right, since
    // right is -x when looking along +z, which gives 0.5 + 0.5 / 2 = 0.75. Screen y runs
    // downwards, so a higher point has a smaller y.
    ASSERT_TRUE(CAM_Get2DPos(&viewport, {0, 2.75f, 5}, at, depth));
    EXPECT_THAT(Vec3f(at.x, at.y, depth), IsAt(0.75, 0.25, 2)) << "half way to the upper right corner";
    // On failure the place is the middle of the screen, although the point is 3 to the side. The
    // depth is still the real one.
    EXPECT_FALSE(CAM_Get2DPos(&viewport, {4, 2, 3.05f}, at, depth));
    EXPECT_THAT(Vec3f(at.x, at.y, depth), IsAt(0.5, 0.5, 0.05));
}

TEST_F(Screen, TheTargetOfAChaseLagsBehindAJump) {
    HeadLag lag;
    Vec3f at = {0, 0, 2}, lookAt = at;
    // The lag carries over from one call to the next, so the steps below continue each other and
    // their order matters.
    const auto go = [&](f32 speed, s32 frames, const Viewport_Z* keptOn = nullptr) {
        for (s32 i = 0; i < frames; ++i) {
            const Vec3f from = at;
            at.y += speed * Step;
            lookAt = lag.CAM_GetHeadChase(at, {from, at, at.y, Step}, keptOn);
        }
    };
    go(1, 10);
    EXPECT_NEAR(lookAt.y, 0, 1e-4f);
    go(1, 50);
    EXPECT_THAT(at.y - lookAt.y, testing::AllOf(testing::Gt(0.2f), testing::Lt(0.35f)))
        << "the target has started to follow";
    const f32 high = lookAt.y;
    go(-1, 5);
    EXPECT_NEAR(lookAt.y, high, 1e-4f) << "a fall uses up the lag before the target moves";
    go(0, 40);
    EXPECT_NEAR(lookAt.y, at.y, 1e-3f);
    go(0, 1, &viewport);
    EXPECT_GT(lookAt.y, at.y + 0.2f) << "the target rises when the hero would leave the top of the screen";
}

namespace {
/// Three zones along x, each 2 wide. The first fixes the camera's place, the second has two points to look towards, the
/// third has no settings.
World_Z* LevelWithZones() {
    // Walls are pairs of indices into the points. Point 7 is both a corner of the first zone and,
    // 3 above the floor, the place to which that zone's set fixes the camera.
    const CameraZoneWriter record = {
        .zones = {.points = {{0, 0, 0}, {2, 0, 0}, {4, 0, 0}, {6, 0, 0}, {6, 0, 2}, {4, 0, 2}, {2, 0, 2}, {0, 3, 2}},
                  .zones = {{9, {{0, 1}, {1, 6}, {6, 7}, {7, 0}}},
                            {9, {{1, 2}, {2, 5}, {5, 6}, {6, 1}}},
                            {9, {{2, 3}, {3, 4}, {4, 5}, {5, 2}}}}},
        .sets = {{.far = 20, .flags = TriggerFlag::AtPoint, .point = 7},
                 {.far = 40, .flags = TriggerFlag::Opposite, .point = 3},
                 {.far = 40, .flags = TriggerFlag::Opposite, .point = 4}},
        .setsOfZone = {{0}, {1, 2}, {}}};
    LoadObject<CameraZone_Z>("CameraZone_Z", {.name = "ZONES", .type = CAMERAZONE_Z}, record);
    WorldWriter level;
    level.cameraZones = {"ZONES"};
    return AddWorld("STUDIO", level);
}
struct EditedZones : Studio {
    EditedZones() : Studio(LevelWithZones) {}
};
} // namespace

TEST_F(EditedZones, FixTheCameraOnlyWhereASetSaysSo) {
    const Vec3f held = {1, 0, 1}, directed = {3, 0, 1}, silent = {5, 0, 1};
    EXPECT_THAT(CAM_EditedCameraPos(level, held), IsAt(0, 3, 2));
    // The sets of this zone are Opposite, not AtPoint: they give a point to look towards and leave
    // the place as it was passed in.
    EXPECT_THAT(CAM_EditedCameraPos(level, directed), IsAt(directed));
    EXPECT_THAT(CAM_EditedCameraPos(level, silent), IsAt(silent));
    EXPECT_EQ(CAM_EditedCameraFar(level, held), 20);
    EXPECT_NEAR(CAM_EditedCameraFar(level, directed), 40, 1e-3f);
    EXPECT_EQ(CAM_EditedCameraFar(level, silent), 100);
    EXPECT_THAT(CAM_EditedCamera(level, directed)->lookTowards, IsAt(6, 0, 2)) << "the point of the last set";
}
