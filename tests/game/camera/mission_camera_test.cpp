#include "CameraProbes.h"
#include "MissionCamera.h"
#include "NibPlay.h"
#include "Renderer_Z.h"

namespace {

/// A mission camera that the test updates itself. The test can tell it that Nib is another character, or is doing
/// something else.
struct MissionCameras : NibPlay {
    MissionCameras() : NibPlay("STUDY") {
        Begin("Plot1");
        camera.Reset();
    }

    /// Lets the camera come to rest. Answers its place, relative to Nib's feet.
    Vec3f Film(const FollowedPlayer& player, const CamJoy& stick = {}) {
        const CameraSubject subject = {.mover = nib.Mover(), .player = player};
        CameraProbes probes(*nib.Mover().GetWorld());
        for (s32 frame = 0; frame < 60; ++frame)
            camera.Update({.node = *nib.Agent().GetNode().Get(),
                           .subject = &subject,
                           .order = order,
                           .probes = probes,
                           .viewport = gData.MainRdr->GetViewport(0),
                           .stick = stick,
                           .dt = 0.04f,
                           .restart = frame == 0,
                           .withoutLag = withoutLag});
        return view.CurPos - nib.Position();
    }

    bool withoutLag = false;
    CameraView view;
    CAM_COMMUNICATION order;
    MissionCamera camera{view};
};

TEST_F(MissionCameras, FrameEachCharacterAndEachWayToMove) {
    struct Case {
        const char* what;
        FollowedPlayer player;
        f32 behind, above, fov;
    };
    const Case cases[] = {
        {"runner", {}, 0.41f, 0.241f, 95},
        {"raft", {.properties = SP_RAFT}, 0.2f, 0.36f, 95},
        {"ball", {.state = State::BALLWALKING}, 0.246f, 0.6f, 95},
        {"rope", {.properties = SP_ROPE}, 0.246f, 0.48f, 95},
        {"slide", {.properties = SP_SLIDE}, 0.19f, 0.33f, 90},
        {"apprentice", {.isFennimar = true}, 1, 1.4f, 80},
    };
    for (const Case& row : cases) {
        const Vec3f eye = Film(row.player);
        EXPECT_NEAR(-eye.z, row.behind, 0.02f) << row.what;
        EXPECT_NEAR(eye.y, row.above, 0.02f) << row.what;
        EXPECT_NEAR(view.Fov / CameraDegree, row.fov, 0.01f) << row.what;
    }

    withoutLag = true;
    EXPECT_NEAR(Film({}).y, 0.441f, 0.02f);
    withoutLag = false;

    // The stick moves the camera along its curve: near and low, or far and high.
    EXPECT_LT(Film({}, {.Moved = true, .Y = 0.5f}).y, 0.2f);
    EXPECT_NEAR(Film({}, {.Moved = true, .Y = -0.5f}).z, -1, 0.02f);

    // While the hero climbs, the camera is on the side to which `contactNormal` points. On a wall, that is behind him.
    nib.Mover().DisableFlag(MoverFlag::OnGround);
    EXPECT_NEAR(Film({.state = State::WALLCLIMBWAIT, .contactNormal = {1, 0, 0}}).x, 0.6f, 0.02f);
    EXPECT_NEAR(Film({.properties = SP_POLE, .contactNormal = {-1, 0, 0}}).x, -0.6f, 0.1f);

    Film({.isFish = true});
    EXPECT_LT((view.CurPos - nib.Mover().GetStartingLocalPos() - Vec3f(0, 0.95f, 0)).GetNorm(), 0.01f);
    EXPECT_LT((view.CurTarget - view.CurPos - Vec3f(0, -0.4f, 0.6f)).GetNorm(), 0.01f);
}

TEST_F(MissionCameras, GoAheadOnAPathAtOnceAndStayUpThereWhenTheHeroFalls) {
    DynArray_Z<Vec3f> points;
    for (const f32 z : {-3.0f, 0.0f, 3.0f}) points.Add(nib.Position() + VEC3F_FRONT * z);
    Spline_Z path;
    path.BuildSpline(points);
    World_Z& level = *nib.Mover().GetWorld();
    CameraProbes probes(level);
    const CameraSubject subject = {.mover = nib.Mover(), .player = FollowedPlayer{}};
    const auto film = [&](bool restart) {
        camera.Update({.node = *nib.Agent().GetNode().Get(),
                       .subject = &subject,
                       .order = order,
                       .probes = probes,
                       .viewport = gData.MainRdr->GetViewport(0),
                       .dt = 0.04f,
                       .restart = restart,
                       .cut = false, // a command asked for a smooth start
                       .path = &path,
                       .pathNode = level.GetRoot().Get()});
    };
    film(true);
    const Vec3f ahead = nib.Position() + Vec3f(0, 0.3f, 1.5625f);
    EXPECT_LT((view.CurPos - ahead).GetNorm(), 0.02f);

    nib.Mover().ResetPosAndRot(nib.Position() - VEC3F_UP, nib.Mover().GetRot());
    nib.Mover().DisableFlag(MoverFlag::OnGround);
    for (s32 frame = 0; frame < 25; ++frame) film(false);
    EXPECT_LT((view.CurPos - ahead).GetNorm(), 0.02f);
}

} // namespace
