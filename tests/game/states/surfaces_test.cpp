// Nib on ice, in glue, down the slides and up the net.
#include "GameParticleMgr_G.h"
#include "NibPlay.h"
#include "Restage.h"
#include "Strip.h"

using enum MOVE_STATES;

// The effect is looked up by its name together with Nib's own node, so the same effect playing on
// another node doesn't count.
static bool RaisesDust(const Hero& nib) {
    return ParticleMgr()->IsPlayingParticlesAgent(GameParticleMgr_G::Request(Name_Z("FX_RunEarth"), nib.Mover().Node));
}

using OnIce = NibPlay;

// He runs onto the ice from 1.4 units before it. The glide, the jump and the double jump are then
// measured in turn, and each measurement starts from SKIDWAIT.
TEST_F(OnIce, NibGlidesOnWithoutTheStickAndJumpsWithHisMomentum) {
    Begin(Place("SUDS") + VEC3F_BACK * 1.4f);
    Strip film(play, "ice", 10);
    nib.Steer(VEC3F_FRONT);
    // The dust must have been seen once on the run-up. Otherwise its absence on the ice further
    // down would prove nothing.
    EXPECT_TRUE(play.Until([&] { return RaisesDust(nib); })) << "the dust belongs to his run";
    ASSERT_TRUE(Reaches(SKIDWAIT)) << nib;
    nib.LetGo();
    // Taken after the stick is released, so the 0.3 units checked below come from his momentum and
    // not from steering.
    const Vec3f start = nib.Position();
    ASSERT_TRUE(Plays(Anim::SkidWait));
    play.Seconds(0.3f);
    EXPECT_FALSE(RaisesDust(nib));
    EXPECT_GT(nib.Speed(), 0.4f);
    EXPECT_GT(nib.Position().z - start.z, 0.3f);

    const f32 before = nib.Position().z;
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(SKIDJUMP, 3)) << nib;
    ASSERT_TRUE(Plays(Anim::SkidJumpLand)) << nib;
    EXPECT_GT(nib.Position().z - before, 0.15f);
    ASSERT_TRUE(Reaches(SKIDWAIT));

    // The height reached with a single jump is the yardstick: the double jump has to beat it by
    // more than 0.03.
    const f32 once = nib.Highest();
    nib.Press(Pad::A);
    // The second press must come while he is in the air, so wait until he is above 0.15.
    ASSERT_TRUE(play.Until([&] { return nib.Position().y > 0.15f; }));
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(SKIDDOUBLEJUMP, 3)) << nib;
    ASSERT_TRUE(Reaches(SKIDWAIT)) << nib;
    EXPECT_GT(nib.Highest(), once + 0.03f);

    nib.Steer(VEC3F_BACK);
    EXPECT_TRUE(Plays(Anim::SkidRun));
    EXPECT_TRUE(Reaches(RUN)) << nib;
}

using InGlue = NibPlay;

TEST_F(InGlue, NibCreepsAndCantJump) {
    Begin(Place("HONEY") + VEC3F_BACK * 0.6f);
    Strip film(play, "glue", 9);
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(Reaches(STICKYRUN)) << nib;
    // Half a second lets his speed settle before it is compared.
    play.Seconds(0.5f);
    EXPECT_FALSE(RaisesDust(nib));
    // The expected speed is read from the player's own parameters, so a new tuning value doesn't
    // break the test.
    EXPECT_NEAR(nib.Speed(), Mover()->GetPlayerPP(Slot::StickyRunSpeed), 0.02f);
    nib.LetGo();
    ASSERT_TRUE(Reaches(STICKYWAIT)) << nib;
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(STICKYJUMPTRY, 3));
    ASSERT_TRUE(Reaches(STICKYWAIT)) << nib;
    EXPECT_LT(nib.Highest(), 0.02f);
    nib.Steer(VEC3F_FRONT);
    EXPECT_TRUE(Reaches(RUN)) << nib;
}

struct OnTheNet : NibPlay {
    // GoogleTest's ASSERT macros return from the function and can't be used in a constructor,
    // hence EXPECT here. A failed grab is reported, but the test body still runs.
    OnTheNet() {
        Begin({2.2f, 0, -3.05f}, VEC3F_BACK);
        nib.Hold(Pad::X);
        EXPECT_TRUE(Reaches(WALLCLIMBWAIT)) << nib;
        nib.LetGo();
    }
    // Leaves the stick pushed up, so Nib goes on climbing after the return until the caller moves
    // or releases the stick.
    void ClimbTo(f32 height) {
        nib.Stick(0, 1);
        EXPECT_TRUE(play.Until([&] { return nib.Position().y > height; })) << nib;
    }
};

TEST_F(OnTheNet, NibClimbsOverTheTop) {
    Strip film(play, "climbing", 4);
    ClimbTo(0.3f);
    const f32 height = nib.Position().y;
    play.Seconds(0.2f);
    // He climbs at 0.8 of his running speed, and the time is 0.2 seconds. The stick is still up
    // from ClimbTo.
    EXPECT_NEAR(nib.Position().y - height, 0.8f * Mover()->GetRunSpeed() * 0.2f, 0.01f);
    EXPECT_EQ(Mover()->CurrentAnim, Anim::WallUp);
    ASSERT_TRUE(Reaches(WALLCLIMBGETUP)) << nib;
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0.8f, 0.01f);
    EXPECT_TRUE(nib.WentThrough({WALLCLIMBLAND, WALLCLIMBWAIT, WALLCLIMBMOVE, WALLCLIMBGETUP, WAIT})) << nib;
}

TEST_F(OnTheNet, NibStopsAtItsEdgeAndStepsOffAtItsFoot) {
    ClimbTo(0.25f);
    nib.Stick(1, 0); // he looks along -Z, so his right is +X
    EXPECT_TRUE(Plays(Anim::WallRight));
    ASSERT_TRUE(Plays(Anim::WallWait));
    // He grabbed the net at x = 2.2, so he has moved about 0.4 to the right. The stick is still
    // pushed, yet he waits at the edge.
    EXPECT_NEAR(nib.Position().x, 2.6f, 0.06f);
    play.Seconds(1);
    EXPECT_NEAR(nib.Camera().GetWorldTranslation().x, 2.6f, 0.1f) << "the camera faces the wall squarely";
    // The diagonal takes him away from the edge and down at once, until he gets off at the foot.
    nib.Stick(-0.7f, -0.7f);
    EXPECT_TRUE(Plays(Anim::WallDownLeft));
    ASSERT_TRUE(Reaches(WALLCLIMBGETDOWN)) << nib;
    ASSERT_TRUE(nib.Rest());
    EXPECT_NEAR(nib.Position().y, 0, 0.01f);
}

TEST_F(OnTheNet, ATeleportInTheLastFrameOfGettingOffIsNotLost) {
    for (const State state : {WALLCLIMBGETUP, WALLCLIMBGETDOWN}) {
        Begin(OpenFloor);
        Mover()->Request(state);
        play.Frame();
        // The state's time is over but the state hasn't changed yet. That is the one frame in
        // which the teleport has to strike, and the next check makes sure of it.
        ASSERT_TRUE(play.Until([&] { return Mover()->TimeInState > Mover()->StateDuration; }, 50)) << nib;
        ASSERT_EQ(nib.GetState(), state);
        nib.Agent().DoTeleportTo(OpenFloor + VEC3F_RIGHT, QUAT_NULL);
        ASSERT_TRUE(nib.Rest()) << nib;
        EXPECT_LT(nib.DistanceTo(OpenFloor + VEC3F_RIGHT), 0.01f) << nib;
    }
}

TEST_F(OnTheNet, AHitMakesNibLetGoAndCollideAgain) {
    ClimbTo(0.3f);
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(Reaches(IMPACT, 2));
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0, 0.01f);
}

struct Sliding : NibPlay {
    Sliding() : NibPlay("GUTTER") {}
    /// Starts a slide from the top of the roof.
    void SetOff(f32 z) {
        // Input left from the slide before would steer or speed up this one, and Forget keeps its
        // states out of WentThrough. Several tests set off repeatedly and judge each slide by
        // itself.
        nib.LetGo();
        nib.PutAt({-7.1f, 1.56f, z}, {1, 0, 0});
        nib.Forget();
        EXPECT_TRUE(Reaches(GLISMOVE)) << nib;
    }
    // He slides towards +X. The result is false if he hasn't got past x within 400 frames, for
    // example because he stopped.
    bool Passes(f32 x) {
        return play.Until([&] { return nib.Position().x > x; }, 400);
    }
    // These are z values for SetOff: each picks the lane he slides down.
    static constexpr f32 Tin = -0.7f, TinBeforeBrick = -1.3f, Copper = -2.2f;
};

TEST_F(Sliding, TheDashButtonSpeedsNibUpAndPullingBackBrakes) {
    SetOff(Tin);
    ASSERT_TRUE(Passes(-4));
    // The free speed at x = -4 is the measure for the other two slides, which are read at the same
    // place. At 1.25, the boosted slide needs more than 1.625 and the braked one less than 0.75.
    const f32 free = nib.Speed();
    EXPECT_GT(free, 1.2f);
    EXPECT_TRUE(Hears(Sound::Slide));
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_GT(nib.Position().x, -2.1f);
    EXPECT_FALSE(Hears(Sound::Slide));

    SetOff(Tin);
    nib.Hold(Pad::R);
    EXPECT_TRUE(Plays(Anim::SlideBoost));
    ASSERT_TRUE(Passes(-4));
    EXPECT_GT(nib.Speed(), 1.3f * free);
    EXPECT_EQ(Mover()->CurrentAnim, Anim::SlideBoostFast);

    SetOff(Tin);
    ASSERT_TRUE(Passes(-5));
    nib.Steer({-1, 0, 0});
    EXPECT_TRUE(Plays(Anim::SlideBrake));
    ASSERT_TRUE(Passes(-4));
    EXPECT_LT(nib.Speed(), 0.6f * free);
}

TEST_F(Sliding, NibJumpsOnTinButNotInTheChute) {
    for (const f32 lane : {Tin, Copper}) {
        Strip film(play, lane == Tin ? "sliding" : "chute", 6);
        SetOff(lane);
        ASSERT_TRUE(Passes(-6));
        Mover()->SlideOffTime = 0.2f; // as if he had just crossed a gap in the slide
        nib.Press(Pad::A);
        EXPECT_EQ(Mover()->SlideOffTime, 0) << "the times of several gaps don't add up";
        ASSERT_TRUE(Passes(-2.7f));
        // Comparing with the lane checks both directions: on tin the jump must be there, in the
        // chute it must not.
        EXPECT_EQ(nib.WentThrough({GLISMOVE, GLISJUMP, GLISMOVE}), lane == Tin) << nib;
        EXPECT_TRUE(nib.Rest()) << nib;
    }
}

TEST_F(Sliding, NibCrashesIntoTheBrickUnlessHeSteersPastIt) {
    // Put the brick straight across the slide. Off the turned one, he sometimes just glances.
    MoveNode("TIN_STOP", "TIN_STOP");
    for (s32 i = 0; i < 8; ++i) { // the brick may stop him anywhere in his last step
        // The eight starts lie 0.01 apart, from z = -1.3 to -1.23.
        SetOff(TinBeforeBrick + 0.01f * f32(i));
        EXPECT_TRUE(Reaches(GLISMOVEIMPACT)) << nib;
        EXPECT_TRUE(Reaches(GLISMOVE));
    }

    SetOff(TinBeforeBrick);
    ASSERT_TRUE(Passes(-4.2f));
    // Front is +Z, so this moves him from z = -1.3 past -1.1, out of the brick's way.
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(play.Until([&] { return nib.Position().z > -1.1f; }));
    EXPECT_EQ(Mover()->CurrentAnim, Anim::SlideLeft);
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(nib.WentThrough({GLISMOVEIMPACT}));
}

TEST_F(Sliding, NibSlipsPastTheTurnedBrickByHimself) {
    s32 crashes = 0;
    for (s32 i = 0; i < 8; ++i) {
        SetOff(TinBeforeBrick + 0.01f * f32(i));
        EXPECT_TRUE(nib.Rest()) << nib;
        // Adds 1 for a slide with a crash and 0 for one without. Coming to rest is required of all
        // eight slides, a crash of four.
        crashes += nib.WentThrough({GLISMOVEIMPACT});
    }
    EXPECT_GE(crashes, 4) << "the brick is in his way";
}

TEST_F(Sliding, TheWetBoardMakesNibSlideFast) {
    Begin(Place("WET_BOARD") + VEC3F_BACK * 1.3f);
    nib.Steer(VEC3F_FRONT, 0.5f);
    ASSERT_TRUE(Reaches(GLISMOVEONOBJECT)) << nib;
    // From here on the board alone must bring him above 1.5, since he came on with half a stick
    // and now has none.
    nib.LetGo();
    ASSERT_TRUE(play.Until([&] { return nib.Speed() > 1.5f; }, 50)) << nib;
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_GT(nib.Position().z, Place("WET_BOARD").Where().z + 0.95f);
}
