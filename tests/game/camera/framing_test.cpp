// How the camera carries out the commands of cutscenes and missions.
#include "CameraMove_G.h"
#include "Studio.h"

namespace {
struct Framing : Studio {
    Framing() {
        camera.SetViewport(0);
        gData.MainRdr->InitViewport(1);
    }
    void Send(CameraCommand command, const CAM_COMMUNICATION& with) { camera.SendCAMCommand(command, &with); }
    void Run(s32 frames = 1) {
        for (s32 i = 0; i < frames; ++i) camera.Update(Step);
    }
    static Node_ZHdl Of(const Node_Z& node) { return Node_ZHdl(node.GetHandle()); }
    const Vec3f& Eye() const { return lens.GetPosition(); }

    CameraMove_G& camera = *world.Enter(new CameraMove_G, "CAMERA").Get();
    Node_Z &speaker = AddNode({2, 1, 0}), &partner = AddNode({0, 1, 0});
};
} // namespace

TEST_F(Framing, EachShotHasItsOwnCameraPlace) {
    using enum CameraCommand;
    // The direction from the target to the eye, half a radian off the -x axis. A travelling shot
    // multiplies it by its distance: 3 from a single node, or 5 from the point midway between two.
    const f32 swungX = -std::cos(0.5f), swungZ = -std::sin(0.5f);
    // In the wider dialogue shots the target divides the line between both nodes in proportion to
    // the eye's distance from each along x. Size 1 has the eye 1.5 from the partner and 3.5 from
    // the speaker, hence 2 * 1.5 / 3.5; size 2 gives 2 * 3 / 5 = 1.2.
    const struct {
        CameraCommand mode;
        s32 size;
        bool both;
        Vec3f eye, target;
    } shots[] = {
        {Focus, 0, false, {0, 1, 0}, {2, 1, 0}},
        {Focus, 2, false, {-4, 1, 0}, {2, 1, 0}},
        {Focus, 9, false, {-2, 1, 0}, {2, 1, 0}},
        {Dialog, 0, true, {0.2f, 1.15f, -0.3f}, {2, 1, 0}},
        {Dialog, 1, true, {-1.5f, 1, -1}, {2 * 1.5f / 3.5f, 1, 0}},
        {Dialog, 2, true, {-3, 1, -2}, {1.2f, 1, 0}},
        {Travelling, 0, false, {2 + 3 * swungX, 1, 3 * swungZ}, {2, 1, 0}},
        {Travelling, 0, true, {1 + 5 * swungX, 1, 5 * swungZ}, {1, 1, 0}},
        {Forced, 1, true, {0, 1, 0}, {2, 1, 0}},
        {Forced, 1, false, {5, 5, 5}, {2, 1, 0}},
    };
    for (const auto& shot : shots) {
        SCOPED_TRACE(&shot - shots);
        // All shots get the same Pos, but only a forced shot without a partner goes there.
        Send(shot.mode, {.Focus = Of(speaker),
                         .TalkingTo = shot.both ? Of(partner) : Node_ZHdl(),
                         .ShotSize = shot.size,
                         .Pos = {5, 5, 5}});
        Run();
        EXPECT_LT((Eye() - shot.eye).GetNorm(), 0.03f);
        EXPECT_THAT(lens.GetTarget(), IsAt(shot.target));
        EXPECT_NEAR(lens.GetFov(), 90 * CameraDegree, 1e-4f);
    }
}

TEST_F(Framing, GlidesOrJumpsAsTheCommandSays) {
    Send(CameraCommand::Forced, {.Focus = Of(speaker), .TalkingTo = Of(partner), .Fov = 1});
    Run();
    EXPECT_EQ(lens.GetFov(), 1);
    // The forced shot puts the eye at the partner, so moving the partner 1 away along z asks for a
    // way of exactly 1. The answer is the part of it that two frames cover. Each call starts from
    // the eye's present z, so earlier calls don't matter.
    const auto partCovered = [&] {
        const f32 from = Eye().z;
        Move(partner, {0, 1, from - 1});
        Run(2);
        return from - Eye().z;
    };
    camera.SendCAMCommand(CameraCommand::Smooth);
    EXPECT_NEAR(partCovered(), 0.02f, 0.001f) << "a command without values leaves the smoothing as it is";
    Send(CameraCommand::Smooth, {.PosSmooth = 0});
    EXPECT_NEAR(partCovered(), 1, 1e-4f);
    Send(CameraCommand::Smooth, {.PosSmooth = 0.5f});
    EXPECT_EQ(partCovered(), 0) << "with so low a value the camera stays where it is";

    // Both commands take effect, and the later one sets the camera's mode.
    Send(CameraCommand::LookAt, {.Pos = {1, 2, 3}});
    Send(CameraCommand::FixedEye, {.Pos = {4, 5, 6}});
    Run();
    EXPECT_EQ(camera.GetMode(), CameraCommand::FixedEye);
    EXPECT_THAT(Eye(), IsAt(4, 5, 6));
    EXPECT_THAT(lens.GetTarget(), IsAt(1, 2, 3));

    for (s32 idle : {7, 8, 13, 14, 15, 16, 17, 18, 20}) camera.SendCAMCommand(CameraCommand(idle));
    Run();
    EXPECT_EQ(camera.GetMode(), CameraCommand::FixedEye);
    Send(CameraCommand(40), {.Focus = Of(speaker)});
    Run();
    EXPECT_THAT(Eye(), IsAt(4, 5, 6)) << "in an unknown mode the camera doesn't move";
}

TEST_F(Framing, ADialogueKeepsItsSideUnlessAWallIsThere) {
    const auto speak = [&](Node_Z& who, Node_Z& to) {
        Send(CameraCommand::Dialog, {.Focus = Of(who), .TalkingTo = Of(to)});
        Run();
    };
    speak(speaker, partner);
    speak(partner, speaker);
    // Swapping the roles alone would turn the shot half round and put the eye at z = 1. The side
    // of the first shot, z < 0, has to win.
    EXPECT_THAT(Eye(), IsAt(3.5, 1, -1)) << "the answer is filmed from the same side";

    Send(CameraCommand::Smooth, {.PosSmooth = 0, .TargetSmooth = 0});
    Move(speaker, {2.4f, 1, 0});
    Run();
    EXPECT_THAT(Eye(), IsAt(3.5, 1, -1)) << "a small step doesn't move the camera";
    // This is only 0.2 from the last step, but 0.6 from where the speaker stood when the shot was
    // set up, so small steps add up. The eye is again 1.5 beyond the speaker: 2.6 + 1.5 = 4.1.
    Move(speaker, {2.6f, 1, 0});
    Run();
    EXPECT_THAT(Eye(), IsAt(4.1, 1, -1));

    // The first block fills the side with z < 0, so the camera changes to the mirrored place at z
    // = 1. The second then stands between that place and the partner.
    AddBlock({-7, 0, -1}, {7, 2, -0.5f});
    speak(partner, speaker);
    EXPECT_THAT(Eye(), IsAt(4.1, 1, 1));
    AddBlock({3, 0, -0.5f}, {4, 2, 7});
    speak(partner, speaker);
    EXPECT_NEAR((Eye() - partner.GetWorldTranslation()).GetNorm(), 5, 0.02f);
    EXPECT_TRUE(Eye().x < 3 && Eye().z > 0) << "the camera goes wherever there is room";
}

TEST_F(Framing, ATravellingShotSwingsAndFollowsItsTarget) {
    Send(CameraCommand::Travelling, {.Focus = Of(speaker), .ShotSize = 0});
    Run();
    Move(speaker, {3, 4, 0});
    // 157 steps of 0.1 are about 5 pi. By then the swing has reached the mirrored angle, so z is 3
    // * sin(0.5) instead of -3 * sin(0.5).
    for (s32 i = 0; i < 157; ++i) camera.Update(0.1f);
    EXPECT_THAT(lens.GetTarget(), IsAt(3, 1, 0)) << "the target follows horizontally only";
    EXPECT_LT((Eye() - Vec3f(3 - 3 * std::cos(0.5f), 1, 3 * std::sin(0.5f))).GetNorm(), 0.03f);
}

TEST_F(Framing, ASplitScreenShowsLessOfTheDistanceWhileItsFramesAreLate) {
    Send(CameraCommand::FixedEye, {.Pos = VEC3F_BACK});
    gData.FrameStep = 0.05f;
    Run();
    EXPECT_EQ(lens.GetFarClip(), 100);
    gData.MainRdr->InitViewport(2);
    // Each late frame takes off 3: two make 94, and 30 more would lead to 4 if the distance didn't
    // stop at 40. Frames in time give back only 0.8 each, so ten of them make 48.
    Run(2);
    EXPECT_EQ(lens.GetFarClip(), 94);
    Run(30);
    EXPECT_EQ(lens.GetFarClip(), 40);
    gData.FrameStep = 2 * Step; // two retraces per frame, so that no frame counts as late
    Run(10);
    EXPECT_NEAR(lens.GetFarClip(), 48, 1e-3f);
}
