// The chase camera behind a hero who goes exactly where the test says.
#include "CameraProbes.h"
#include "CameraView.h"
#include "ChaseCamera.h"
#include "Dice.h"
#include "ObjectMove_Z.h"
#include "Studio.h"

namespace {
// The camera reads the hero through these two overrides, so a test moves him by writing the
// fields, without any physics.
struct Puppet : ObjectMove_Z {
    Vec3f GetPos() const override { return place; }
    Quat GetRot() const override { return turn; }
    Vec3f place = VEC3F_NULL;
    Quat turn = QUAT_NULL;
};

struct Chase : Studio {
    Chase() {
        AddBlock({-7, -1, -7}, {7, 0, 7});
        lens.SetFov(95 * CameraDegree);
        viewport.UpdateFrustrum();
    }

    // The hero moves before the camera is updated, so the camera sees his new place in the same
    // step. A restart and a press of reset reach one update each, while the stick and the pointer
    // stay as they are until the test changes them. Run(Step) makes exactly one update.
    void Run(f32 seconds, const Vec3f& speed = VEC3F_NULL, f32 step = Step) {
        for (f32 time = 0; time < seconds; time += step) {
            hero.place += speed * step;
            CameraProbes probes(level);
            camera.Update(subject, probes, viewport, step, std::exchange(restart, false));
            subject.stick.ResetPressed = false;
        }
    }
    // Needs a subject with a player; `player` is empty after a reset().
    void Enter(State state, u32 properties = 0) {
        subject.player->state = state, subject.player->properties = properties;
    }
    Vec3f FromHero() const { return view.CurPos - hero.place; }
    /// The camera's horizontal direction; 0 when it looks along +z.
    f32 Bearing() const { return std::atan2(view.CurTarget.x - view.CurPos.x, view.CurTarget.z - view.CurPos.z); }
    bool SeesHero() { return !CameraProbes(level).IsBlocked(hero.place + VEC3F_UP * 0.1f, view.CurPos); }

    // The order of these members matters: the subject refers to the hero, and the camera writes
    // its results into the view.
    Puppet& hero = *world.Enter(new Puppet, "HERO").Get();
    CameraSubject subject = {.mover = hero, .player = FollowedPlayer{}};
    CameraView view;
    ChaseCamera camera{view};
    bool restart = true;
};
} // namespace

TEST_F(Chase, FramesEachFigureByItsHeight) {
    Run(1);
    EXPECT_THAT(view.CurTarget, IsAt(0, 0.2, 0.066));
    EXPECT_THAT(view.CurPos, IsAt(0, 0.3, -0.434));

    subject.player.reset();
    restart = true;
    Run(Step);
    // Height scales the whole framing: 0.3 and 0.434 above become 1.5 and 2.17, five times as
    // much, so the hero with a player counts as 0.2 tall.
    EXPECT_THAT(view.CurPos, IsAt(0, 1.5, -2.17)) << "a figure without a player counts as 1 tall";

    subject.player = FollowedPlayer{.isFennimar = true};
    restart = true;
    Run(Step);
    EXPECT_THAT(view.CurTarget, IsAt(0, 1.44, 0.36));
    EXPECT_THAT(view.CurPos - view.CurTarget, IsAt(0, 1.35 * std::sin(0.25), -1.35 * std::cos(0.25)));
}

TEST_F(Chase, FollowsTheHeroAndStaysDownWhenHeJumps) {
    Run(Step);
    hero.turn = Quat(90 * CameraDegree, VEC3F_UP);
    Run(2, {1.4f, 0, 0});
    EXPECT_NEAR(Bearing(), 90 * CameraDegree, 0.05f);

    const f32 height = view.CurTarget.y;
    Run(0.25f, {0, 1.4f, 0});
    EXPECT_NEAR(view.CurTarget.y, height, 1e-3f);
    // The hero is in the air at x = 2.8 when this block appears under him. The camera follows the
    // ground below him, not his own height, so it starts to rise now and needs 0.3 s for the 0.3.
    AddBlock({2, 0, -1}, {4, 0.3f, 1}, PrimitiveFlag::Solid);
    Run(0.1f);
    EXPECT_LT(view.CurTarget.y, height + 0.11f) << "higher ground lifts the camera by one unit a second";
    Run(1);
    EXPECT_NEAR(view.CurTarget.y, height + 0.3f, 1e-3f);

    hero.place = {-4, 0, 3};
    Run(Step);
    EXPECT_THAT(FromHero(), IsAt(-0.434, 0.3, 0)) << "when he is put elsewhere, the camera is behind him at once";
}

TEST_F(Chase, TheStickTurnsTheCameraWithinItsLimits) {
    Run(Step);
    subject.stick.X = 0.5f;
    Run(0.3f);
    // The first 0.3 s let the turn reach its full speed. Even after 0.6 s at 3 radians a second
    // the bearing is below Pi, so it doesn't wrap round between the two readings.
    const f32 before = Bearing();
    Run(0.3f);
    EXPECT_NEAR(Abs(Bearing() - before) / 0.3f, 3, 0.2f);

    subject.stick = {.Y = -0.5f};
    Run(2);
    // The tilt is measured from a point 0.1 above the target.
    const Vec3f offset = view.CurPos - view.CurTarget - VEC3F_UP * 0.1f;
    EXPECT_NEAR(std::atan2(offset.y, offset.HGetNorm()), 0.95f, 0.02f);
    subject.stick = {.Y = 0.5f};
    Run(2);
    EXPECT_NEAR(view.CurPos.y, 0.12f, 0.02f) << "the camera rests on the floor";

    // Run clears the press after one update, so the camera has to finish the turn by itself.
    subject.stick = {.ResetPressed = true};
    Run(3);
    EXPECT_NEAR(Bearing(), 0, 0.05f);

    hero.turn = Quat(Pi, VEC3F_UP);
    subject.stick.ResetPressed = true;
    Run(1.5f);
    EXPECT_NEAR(Abs(Bearing()), Pi, 0.05f) << "also when he looks into the camera";
}

// 1500 units of the pointer make 3/4 Pi, however they are spread: all in one frame, or 25 in each
// of 60 frames. The turn stays below Pi so that the bearing also shows its direction.
TEST_F(Chase, AMoveOfTheMouseTurnsTheCameraEquallyFarAtAnyPace) {
    constexpr f32 Turn = 3 * Pi / 4;
    constexpr struct {
        f32 step;
        s32 frames;
    } Paces[] = {{1.0f / 30, 1}, {1.0f / 30, 30}, {1.0f / 60, 1}, {1.0f / 60, 60}, {1.0f / 25, 3}};
    for (const auto& [step, frames] : Paces) {
        restart = true;
        Run(step, VEC3F_NULL, step);
        // The 30 frames without movement let the camera catch up with a turn that came in a single
        // frame.
        for (s32 i = 0; i < frames + 30; ++i) {
            subject.pointer.x = i < frames ? 1500.0f / f32(frames) : 0.0f;
            Run(step, VEC3F_NULL, step);
            EXPECT_NEAR(FromHero().HGetNorm(), 0.45f, 0.12f);
        }
        EXPECT_NEAR(Bearing(), -Turn, 0.05f) << frames << " frames of " << step;
    }

    // One unit a frame doesn't cancel the return behind the hero, but the 30 units below do: the
    // camera then stays where it is.
    subject.stick.ResetPressed = true;
    subject.pointer.x = 1;
    Run(0.1f);
    EXPECT_GT(Bearing(), -Turn + 0.2f) << "somebody has only touched the mouse";
    subject.pointer.x = 30;
    Run(Step);
    subject.pointer.x = 0;
    Run(0.2f);
    const f32 stopped = Bearing();
    Run(0.5f);
    EXPECT_NEAR(Bearing(), stopped, 0.02f);

    const f32 height = view.CurPos.y;
    subject.pointer.y = 30;
    Run(0.2f);
    EXPECT_GT(view.CurPos.y, height + 0.02f) << "to look down";
}

TEST_F(Chase, LeavesItsTargetEvenIfTheMouseMovesFastThere) {
    hero.turn = {0, 0, 0, 0}; // without a direction, the camera starts exactly at its target
    Run(Step);
    hero.turn = QUAT_NULL;
    subject.pointer.x = 1500;
    Run(Step);
    subject.pointer.x = 0;
    Run(1);
    EXPECT_NEAR(FromHero().HGetNorm(), 0.45f, 0.12f);
}

TEST_F(Chase, GoesBehindAHeroWhoClimbsOrHangs) {
    const struct {
        State state;
        u32 properties;
        f32 distance, fov;
    } holds[] = {{State::WALLCLIMBWAIT, 0, 0.4f, 110},
                 {State::POLELOOP, SP_POLE, 0.7f, 95},
                 {State::WAITROPE, SP_ROPE, 0.5f, 95},
                 {State::WAITBEAMRUN, SP_ROPE | SP_BEAM, 0.5f, 95}};
    hero.place.y = 2;
    for (const auto& hold : holds) {
        SCOPED_TRACE(s32(hold.state));
        Enter(State::WAIT);
        hero.turn = QUAT_NULL;
        restart = true;
        Run(Step);
        Enter(hold.state, hold.properties);
        hero.turn = Quat(150 * CameraDegree, VEC3F_UP);
        // The hero faces what he holds on to, so the normal of its surface points back at him.
        subject.player->contactNormal = hero.turn * VEC3F_BACK;
        Run(0.1f, {0, 0.3f, 0});
        Run(5);
        EXPECT_NEAR(Bearing(), 150 * CameraDegree, 0.05f);
        EXPECT_NEAR((view.CurPos - view.CurTarget).HGetNorm(), hold.distance, 0.02f);
        EXPECT_NEAR(view.Fov / CameraDegree, hold.fov, 0.1f);
    }
}

TEST_F(Chase, OnlyADashAwayFromTheCameraBlursTheScreen) {
    hero.place.z = -3;
    Run(Step);
    Enter(State::DASH);
    Run(2, {0, 0, 2.5f});
    EXPECT_GT(camera.GetBlur(), 0.9f);
    EXPECT_NEAR(view.Fov / CameraDegree, 110, 1.5f);
    // He is still in the state DASH but now runs towards the camera, so the state alone must not
    // cause the blur.
    Run(0.7f, {0, 0, -2.5f});
    EXPECT_LT(camera.GetBlur(), 0.05f);
}

TEST_F(Chase, BacksOffAWallAndDucksUnderATable) {
    AddBlock({-3, 0, -2}, {3, 2, -1});
    Run(3);
    EXPECT_GT(view.Near, 0.1f);
    // The hero ends at z = -0.72, where the usual 0.434 behind him would put the camera inside the
    // wall. It stops 0.12 in front of the wall's face at -1, and the near plane moves in so that
    // it doesn't cut into the wall.
    Run(0.6f, {0, 0, -1.2f});
    Run(1);
    EXPECT_NEAR(view.CurPos.z, -0.88f, 0.02f);
    EXPECT_LT(view.Near, 0.06f);

    // The underside of the table is at 0.3, the camera's usual height.
    AddBlock({-1, 0.3f, 1}, {1, 0.34f, 4});
    Run(2.5f, {0, 0, 1.2f});
    EXPECT_LT(view.CurPos.y, 0.19f);
    EXPECT_TRUE(SeesHero());
}

TEST_F(Chase, ComesCloserWhenItIsTurnedTowardsAWallBesideTheHero) {
    AddBlock({-1, 0, -3}, {-0.08f, 2, 3});
    Run(1);
    subject.stick.X = 0.5f;
    Run(2);
    EXPECT_NEAR((view.CurPos - view.CurTarget).HGetNorm(), 0.25f, 0.05f);
    EXPECT_TRUE(SeesHero());
}

TEST_F(Chase, RisesOverALowObstacleAndJumpsRoundAHighOne) {
    Run(Step);
    // The line of sight starts 0.1 above the floor and rises to 0.3 at z = -0.434. At the fence it
    // is about 0.19 high, below the fence's top at 0.23, so the camera has to rise.
    Node_Z& fence = AddBlock({-2, 0, -0.2f}, {2, 0.23f, -0.18f});
    ASSERT_FALSE(SeesHero());
    Run(1);
    EXPECT_TRUE(SeesHero());
    EXPECT_NEAR(Bearing(), 0, 0.05f);
    EXPECT_GT(view.CurPos.y, 0.38f);

    Move(fence, {0, -0.5f, 0});
    // A wall of 2 is too high to rise over. The camera puts up with it for more than 1.3 s before
    // it jumps.
    AddBlock({-2, 0, -0.2f}, {2, 2, -0.18f});
    Run(1.3f);
    EXPECT_FALSE(SeesHero());
    Run(0.4f);
    EXPECT_TRUE(SeesHero());
}

TEST_F(Chase, StaysBehindAHeroWhoseHeadItSeesOverAWall) {
    // SeesHero would say no here, as its line starts only 0.1 up. A line from the top of his head,
    // at 0.2, passes above the wall's 0.18. The test lasts 3 s, longer than the camera waits
    // before it jumps round an obstacle.
    AddBlock({-2, 0, -0.2f}, {2, 0.18f, -0.05f});
    for (f32 time = 0; time < 3; time += 0.1f) {
        Run(0.1f);
        ASSERT_NEAR(Bearing(), 0, 0.05f) << time;
    }
}

TEST_F(Chase, NeverLosesTheHeroForLongAmongPillars) {
    // The hero runs in a walled yard, along the lanes between the pillars.
    for (const f32 side : {-1.0f, 1.0f}) {
        AddBlock({side * 2.5f - 0.3f, 0, -3}, {side * 2.5f + 0.3f, 2, 3});
        AddBlock({-3, 0, side * 2.5f - 0.3f}, {3, 2, side * 2.5f + 0.3f});
    }
    for (const f32 x : {-1.5f, -0.5f, 0.5f, 1.5f})
        for (const f32 z : {-1.5f, -0.5f, 0.5f, 1.5f}) AddBlock({x - 0.25f, 0, z - 0.25f}, {x + 0.25f, 2, z + 0.25f});

    Dice dice;
    f32 hidden = 0;
    for (s32 leg = 0; leg < 40 && !HasFailure(); ++leg) {
        const Vec3f ways[] = {VEC3F_FRONT, VEC3F_BACK, VEC3F_LEFT, VEC3F_RIGHT};
        // The cast rounds down, so 3.99 keeps the index between 0 and 3.
        Vec3f way = ways[s32(dice.Between(0, 3.99f))];
        // The product is how far he is from the middle in that direction. Past 1.5 he turns back,
        // before he reaches the outer wall at 2.2.
        if (hero.place * way > 1.5f) way = -way;
        hero.turn = Quat(std::atan2(way.x, way.z), VEC3F_UP);
        subject.stick = leg % 3 ? CamJoy{} : CamJoy{.X = dice.Between(-0.5f, 0.5f), .Y = dice.Between(-0.5f, 0.5f)};
        for (s32 frame = 0; frame < 40; ++frame) {
            Run(Step, way * 1.5f);
            // Counts the time without a break in which he is hidden, also across the legs. The
            // limit leaves the camera its wait before a jump.
            hidden = SeesHero() ? 0 : hidden + Step;
            ASSERT_LT(hidden, 1.7f) << leg;
            ASSERT_LT(FromHero().GetNorm(), 1.3f) << leg;
        }
    }
}
