// The camera in the levels of the sample disc, while the tests play Nib.
#include "CameraMove_G.h"
#include "CameraProbes.h"
#include "Game_Z.h"
#include "HFog_Z.h"
#include "Hero.h"
#include "PaddleChecker_G.h"
#include "Renderer_Z.h"
#include "Restage.h"
#include "SampleDisc.h"
#include "ScreenPlace.h"
#include "Strip.h"
#include "VectorMatchers.h"

namespace {
struct Filmed : testing::Test {
    explicit Filmed(const char* level) : play(level) {}

    static const Viewport_Z& View() { return gData.MainRdr->GetViewport(0); }
    static const Camera_Z& Lens() { return *View().GetCameraObject(); }
    static Vec3f Eye() { return Lens().GetPosition(); }
    /// The camera's horizontal direction, as an angle from +z towards +x.
    static f32 Heading() { return std::atan2(Lens().GetDirection().x, Lens().GetDirection().z); }
    CameraMove_G& Camera() const { return *CameraMove_G::Of(nib.Agent().GetGame().Get()); }
    // Looks for a point 0.1 above his position. It must lie between 0.2 and 0.8 of the screen's
    // width and between 0.1 and 0.9 of its height.
    bool ShowsNib() const {
        Vec2f at;
        f32 depth;
        return CAM_Get2DPos(&View(), nib.Position() + VEC3F_UP * 0.1f, at, depth) && Abs(at.x - 0.5f) < 0.3f &&
               Abs(at.y - 0.5f) < 0.4f;
    }

    LevelPlay play;
    Hero nib{play};
};
/// Gives tests access to what the mouse has done in this frame.
struct Mouse : InputPlatForm_Z {
    // Naming the member through Mouse gives the access of a derived class, while the pointer's
    // type stays that of InputPlatForm_Z, so it can be applied to the real input manager.
    static constexpr Vec2f InputPlatForm_Z::*Move = &Mouse::pointer;
};
struct AtticCamera : Filmed {
    AtticCamera() : Filmed("ATTIC") {}
};
struct RoofCamera : Filmed {
    RoofCamera() : Filmed("GUTTER") {}
};
} // namespace

TEST_F(AtticCamera, ObeysTheStickAndReturnsBehindTheHero) {
    Strip film(play, "camera_stick", 8);
    nib.PutAt("Plot1");
    nib.CStick(1, 0);
    // Lets the turn reach its full speed before it is measured: 3 radians a second, or 1.2 in the
    // 0.4 seconds.
    play.Seconds(0.2f);
    const f32 before = Heading();
    play.Seconds(0.4f);
    EXPECT_NEAR(Abs(Heading() - before) / 0.4f, 3, 0.3f);

    nib.LetGo();
    play.Seconds(0.2f);
    nib.Press(Pad::L);
    EXPECT_TRUE(play.Until([] { return Abs(Heading()) < 0.05f; }, Play::FramesIn(3)));

    gData.InputMgr->*Mouse::Move = {0, 10}; // down
    s32& pad = PaddleChecker().GetPlayer(0).pad;
    // Gives the player the keyboard just for this call. The old controller must come back, because
    // the rest of the test uses the stick.
    const s32 controller = std::exchange(pad, InputPlatForm_Z::Keyboard);
    EXPECT_GT(DescribeSubject(nib.Mover(), true, {}).pointer.y, 0);
    pad = controller;

    // The stick does nothing while the black bars are shown.
    nib.CStick(1, 0);
    play.Run("StartSTRIP");
    play.Seconds(0.4f);
    const f32 held = Heading();
    play.Seconds(0.2f);
    EXPECT_NEAR(Heading(), held, 0.01f);
}

TEST_F(AtticCamera, KeepsAJumpOnTheScreenAndBlursADash) {
    Strip film(play, "camera_dash", 6);
    nib.PutAt({0.2f, 0, -2.2f});
    ASSERT_TRUE(nib.Rest());
    nib.Hold(Pad::A);
    const auto losesHisHead = [&] {
        Vec2f at;
        f32 depth;
        return !CAM_Get2DPos(&View(), CAM_GetHeadPos(nib.Agent().GetNode()), at, depth) || at.y < 0.05f;
    };
    // This must run its full time. It would end early if his head left the screen or if the
    // camera's target rose above 0.31.
    EXPECT_FALSE(play.Until([&] { return losesHisHead() || Lens().GetTarget().y > 0.31f; }, Play::FramesIn(0.8f)));
    // Without a real jump, the check before would prove nothing.
    EXPECT_GT(nib.Highest(), 0.25f);
    ASSERT_TRUE(nib.Rest());

    nib.Stick(0, 1);
    nib.Hold(Pad::R);
    EXPECT_TRUE(play.Until([] { return Lens().GetFov() > 105 * CameraDegree; }, 90)) << nib;
    EXPECT_TRUE(gData.MainRdr->IsEffectFlag(EffectFlag::RadialBlur));
    nib.LetGo();
    EXPECT_TRUE(play.Until([] { return !gData.MainRdr->IsEffectFlag(EffectFlag::RadialBlur); }, 120));
}

TEST_F(AtticCamera, StaysOffTheWallAndGetsRoundThePillar) {
    Strip film(play, "camera_wall", 10);
    nib.PutAt({3.2f, 0, 0.35f}, VEC3F_LEFT);
    ASSERT_TRUE(nib.WalkTo({3.68f, 0, 0.35f}));
    play.Seconds(0.3f);
    EXPECT_NEAR(Eye().x, 3.88f, 0.02f);
    EXPECT_FLOAT_EQ(Lens().GetNearClip(), 0.06f);

    const Vec3f pillar = Place("PILLAR").Where();
    nib.PutAt({pillar.x + 0.22f, 0, pillar.z - 0.3f});
    // Leads him round the corner of the pillar, which can then come between him and the camera.
    // Within 1.7 seconds the camera must have a free line to him again.
    ASSERT_TRUE(nib.WalkAlong({{pillar.x + 0.22f, 0, pillar.z + 0.22f}, {pillar.x - 0.05f, 0, pillar.z + 0.22f}}));
    EXPECT_TRUE(play.Until(
        [&] { return !CameraProbes(*View().GetWorld().Get()).IsBlocked(nib.Position() + VEC3F_UP * 0.1f, Eye()); },
        Play::FramesIn(1.7f)));
    play.Seconds(0.5f);
    EXPECT_TRUE(ShowsNib());
}

TEST_F(AtticCamera, StaysInTheRoomBesideAnOpenDoor) {
    Strip film(play, "camera_door", 4);
    nib.PutAt(Place("DOOR_TO_GUTTER") + VEC3F_BACK * 0.45f);
    play.Seconds(1);
    nib.PutAt(Place("DOOR_TO_GUTTER") + Vec3f(0.32f, 0, -0.155f));
    nib.CStick(-1, 0);
    // The stick turns the camera for a second. The eye must stay on this side of WALL_AHEAD in
    // each frame, not just at the end.
    EXPECT_FALSE(play.Until([] { return Eye().z > Place("WALL_AHEAD").Where().z; }, Play::FramesIn(1)));
}

TEST_F(AtticCamera, FindsTheHeroAtTheFootOfALedge) {
    const auto isHidden = [&] {
        return CameraProbes(*View().GetWorld().Get()).IsBlocked(nib.Position() + VEC3F_UP * 0.1f, Eye());
    };
    for (const f32 height : {0.5f, 0.75f, 1.0f}) {
        // The crate's top is 0.41 above its node, so for a height of 0.5 the node goes to 0.09.
        MoveNode("NETTED_CRATE", {2.2f, height - 0.41f, -3.6f});
        Strip film(play, "camera_ledge" + std::to_string(s32(height * 100)), 4);
        nib.PutAt({2.2f, height, -3.4f});
        ASSERT_TRUE(nib.Rest());
        nib.Steer(VEC3F_FRONT, 0.6f);
        ASSERT_TRUE(play.Until([&] { return nib.Position().y < height - 0.1f; })) << nib;
        nib.LetGo();
        ASSERT_TRUE(play.Until(nib.IsOnGround()));
        s32 hidden = 0;
        // The frame must run before the look, hence the order around &&. He may be hidden for a
        // moment after the fall, but for less than 0.7 of the 3 seconds.
        for (s32 i = 0; i < Play::FramesIn(3); ++i) hidden += play.Frame() && isHidden();
        EXPECT_LT(hidden, Play::FramesIn(0.7f)) << height << nib;
    }
}

TEST_F(AtticCamera, DucksUnderTheTableAndShakesWhenTheBookFalls) {
    Strip film(play, "camera_table", 8);
    nib.PutAt(Place("TABLE") + VEC3F_BACK * 0.95f);
    ASSERT_TRUE(nib.WalkTo(Place("TABLE") + VEC3F_FRONT * 0.1f));
    ASSERT_TRUE(play.Until([] { return Place("BOOK").Where().y < 0.03f; }, 60));
    EXPECT_LT(Eye().y, 0.2f);
    EXPECT_TRUE(ShowsNib());

    // Counts how often the eye's height changes direction. Steps of 0.001 and then -0.001 have a
    // negative product and differ by 0.002, so they count. A tremble of 0.0002 or less between two
    // steps doesn't.
    const auto turnsWithin = [&](f32 seconds) {
        s32 turns = 0;
        f32 lastStep = 0;
        for (s32 i = 0; i < Play::FramesIn(seconds); ++i) {
            const f32 before = Eye().y;
            play.Frame();
            const f32 step = Eye().y - before;
            turns += step * lastStep < 0 && Abs(step - lastStep) > 2e-4f;
            lastStep = step;
        }
        return turns;
    };
    EXPECT_GE(turnsWithin(1.05f), 8);
    // The call before has played 1.05 seconds, so this looks at the time after it, when the
    // shaking must have died down.
    EXPECT_LE(turnsWithin(0.4f), 1);
}

TEST_F(AtticCamera, WatchesTheCornerBehindTheTrunkFromAbove) {
    Strip film(play, "camera_zone", 6);
    nib.PutAt({3.5f, 0, 2.5f});
    ASSERT_TRUE(nib.WalkTo({3.4f, 0, 3.85f}));
    play.Seconds(0.3f);
    EXPECT_THAT(Eye(), IsAt(3.5, 0.5, 3.32));
    EXPECT_TRUE(ShowsNib());
    const f32 far = Lens().GetFarClip();
    play.Seconds(0.5f);
    // The far plane comes closer gradually, by 5 in half a second, while he stays in the corner.
    EXPECT_NEAR(far - Lens().GetFarClip(), 5, 0.3f);

    ASSERT_TRUE(nib.WalkTo({3.4f, 0, 2.1f}));
    play.Seconds(0.3f);
    EXPECT_LT((Eye() - nib.Position()).GetNorm(), 0.8f) << "the camera follows him again";
}

TEST_F(AtticCamera, ShowsTheNodesThatACutsceneNames) {
    Strip film(play, "camera_shots", 1);
    nib.PutAt({0, 0, 0});
    const Node_ZHdl hero = nib.Agent().GetNode(), ball(FindNode("BALL")->GetHandle());
    const auto send = [&](CameraCommand command, const CAM_COMMUNICATION& with) {
        Camera().SendCAMCommand(command, &with);
        play.Frames(4);
    };
    send(CameraCommand::Cut, {});
    send(CameraCommand::Focus, {.Focus = hero, .ShotSize = 0});
    EXPECT_NEAR(Lens().GetTarget().y, 0.15f, 0.04f) << "the camera looks at his head";
    EXPECT_NEAR((Eye() - Lens().GetTarget()).HGetNorm(), 2, 0.01f);

    send(CameraCommand::ChaseNode, {.Focus = ball});
    EXPECT_LT((Lens().GetTarget() - Place("BALL").Where()).HGetNorm(), 0.4f);
    send(CameraCommand::BackToGame, {.ResetChase = true});
    // He stands at the origin, so this is a place behind him and a little above.
    EXPECT_THAT(Eye(), IsAt(0, 0.3, -0.434));
}

TEST_F(AtticCamera, TheFreeCameraTakesTheHeroAlong) {
    nib.PutAt({0, 0, -3});
    ASSERT_TRUE(play.Run("SwitchCameraUser 0"));
    nib.Hold(Pad::R);
    EXPECT_TRUE(play.Until([] { return Eye().y > 0.9f; }, 30));
    nib.LetGo();
    nib.Stick(0, 1);
    play.Frames(4);
    const Vec3f from = Eye();
    play.Frame();
    // The product with the direction keeps just the part of the movement along the line of sight.
    // Divided by the frame's length it is a speed, nearly 8 a second.
    EXPECT_NEAR((Eye() - from) * Lens().GetDirection() / gData.FrameStep, 7.95f, 0.05f);

    nib.LetGo();
    nib.CStick(1, 0);
    play.Seconds(0.3f);
    EXPECT_LT(Heading(), -0.3f) << "looking along +z, +x lies to the left";
    // He is carried one unit in front of the eye, along the line of sight.
    EXPECT_LT((nib.Position() - Eye() - Lens().GetDirection()).GetNorm(), 0.05f);
}

TEST_F(RoofCamera, ChangesTheFogFromPlaceToPlace) {
    Strip film(play, "camera_fog", 8);
    // A reference into the node's own data, so fog and depth show the present state after each
    // frame.
    const HFogValues_Z& fog = static_cast<const HFogData_Z*>(FindNode("FOG")->GetObjectDatas())->Values;
    const auto depth = [&] { return fog.Matrix.Row(1).GetNorm(); };
    nib.PutAt({1.5f, 0, -0.5f});
    play.Frame();
    const Vec3f night = fog.Color;
    EXPECT_NEAR(depth(), 26 * 1.2f, 0.01f);

    nib.Mover().SetMyFuturePos(Place("CISTERN").Where());
    ASSERT_TRUE(play.Until([&] { return fog.Color != night; }, Play::FramesIn(0.55f)));
    // The change has just begun: the depth comes from 31.2 and ends at 7.2.
    EXPECT_GT(depth(), 20) << "the fog changes gradually";
    EXPECT_TRUE(play.Until([&] { return Abs(depth() - 7.2f) < 0.02f; }, Play::FramesIn(3)));
    EXPECT_LT((fog.Matrix.GetTranslation() - Eye() - Lens().GetDirection() * 6).GetNorm(), 0.05f);

    // The fog fills a box that turns with the camera. The box must not collapse when the camera looks straight along z.
    const CAM_COMMUNICATION ahead = {.Pos = {-1, 0.5f, 9}}, eye = {.Pos = {-1, 0.5f, 2}};
    Camera().SendCAMCommand(CameraCommand::LookAt, &ahead);
    Camera().SendCAMCommand(CameraCommand::FixedEye, &eye);
    play.Frame();
    // The two places differ only in z, 2 and 9, so the camera looks exactly along +z. The row must
    // still have a length and a direction, which a collapsed box would not give.
    EXPECT_THAT(fog.Matrix.Row(1) / depth(), IsAt(0, 0, -1));
}
