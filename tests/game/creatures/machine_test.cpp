// The virtual pad, the state machine, and the limits of speeds.
#include "Anim_G.h"
#include "AtticWithPegs.h"
#include "Flags_G.h"
#include "RtcScriptAgent_G.h"
#include "StateTable_G.h"
#include "Steering.h"

// Each row is one frame, and its expected times follow from the rows before it. The press in the
// fifth row is latched, so it isn't reported, although the held time counts from 1 again. The
// latch then stays until the button is up: the sixth row is no press, the seventh no release, and
// only the eighth is a new press. SinceRelease still starts at 0 in the seventh row, so it follows
// the button and not the report.
TEST(VirtualPad, AButtonReportsEachPressAndReleaseOnceUnlessItIsLatched) {
    const struct {
        bool pressed, latched;
        bool justPressed, justReleased;
        f32 held, sincePress, sinceRelease;
    } frames[] = {
        {false, true, false, false, 0, 1, 1}, // latching a button that isn't pressed has no effect
        {true, false, true, false, 1, 0, 2},  //
        {true, false, false, false, 2, 1, 3}, //
        {false, false, false, true, 0, 2, 0}, //
        {true, true, false, false, 1, 3, 1},  // pressed in a menu
        {true, false, false, false, 2, 4, 2}, // and still held after it
        {false, false, false, true, 0, 5, 0}, //
        {true, false, true, false, 1, 0, 1},
    };
    PCButton_Z last;
    for (const auto& frame : frames) {
        SCOPED_TRACE(&frame - frames);
        PCButton_Z now{.Pressed = frame.pressed, .Latched = frame.latched};
        // A step of 1 instead of a frame's length keeps the times whole, so that they can be
        // compared exactly.
        now.Follow(last, 1);
        EXPECT_EQ(std::tie(now.JustPressed, now.JustReleased, now.PressedTime, now.SincePress, now.SinceRelease),
                  std::tie(frame.justPressed, frame.justReleased, frame.held, frame.sincePress, frame.sinceRelease));
        // Follow takes the times and the latch from the frame before, so the row just checked has
        // to become `last`.
        last = now;
    }
}

// Upper and lower case count, and a name that isn't found gives -1.
TEST(StateTable, StatesAreFoundByTheirExactNames) {
    EXPECT_EQ(PST_TOOL_GetStateIdFromName("WAIT"), s32(State::WAIT));
    EXPECT_EQ(PST_TOOL_GetStateIdFromName("PUNCH"), s32(State::PUNCH));
    EXPECT_EQ(PST_TOOL_GetStateIdFromName("DEATHEND"), s32(State::DEATHEND));
    EXPECT_EQ(PST_TOOL_GetStateIdFromName("wait"), -1);
}

using Machine = AtticWithPegs;

TEST_F(Machine, ARequestRestartsAStateAndAnInvalidStateStopsTheCreature) {
    play.Seconds(0.4f);
    // Setting the state that already runs changes nothing: its time goes on past 0.4 seconds. Only
    // Request, below, starts it again from its first frame.
    mover.SetCurrentState(State::WAIT);
    play.Frame();
    EXPECT_GT(mover.TimeInState, 0.4f);
    mover.Request(State::WAIT);
    play.Frame();
    EXPECT_NEAR(mover.TimeInState, Dt, 1e-3f);
    EXPECT_EQ(mover.PreviousState, State::INVALIDSTATE) << "the state wasn't left";

    // INIT changes to WAIT within the same frame.
    mover.Request(State::INIT);
    play.Frame();
    EXPECT_EQ(mover.RunningState, State::WAIT);
    EXPECT_EQ(mover.PreviousState, State::INIT);
    play.Frames(2);
    // INIT was left two frames ago. The state that runs now gives 0, and one that hasn't run since
    // the creature was made gives -1, so 0 doesn't mean "not yet".
    EXPECT_NEAR(mover.TimeSinceState(State::INIT), 2 * Dt, 1e-3f);
    EXPECT_EQ(mover.TimeSinceState(State::WAIT), 0);
    EXPECT_EQ(mover.TimeSinceState(State::JUMP), -1);

    // These are the values just outside the two ends of the table. Either must end in INVALIDSTATE
    // and not be used as an index.
    for (s32 bad : {-1, NbStates}) {
        mover.SetCurrentState(State(bad));
        play.Frame();
        EXPECT_EQ(mover.RunningState, State::INVALIDSTATE);
        EXPECT_EQ(mover.CurrentState, State::INVALIDSTATE);
    }
}

TEST_F(Machine, DrowningIsEndedOnlyByForce) {
    mover.SetExtCurrentState(State::DROWN);
    mover.SetExtCurrentState(State::WAIT);
    EXPECT_EQ(mover.CurrentState, State::DROWN);
    // A running timer shows that the force also ends what the old state had begun: it must be
    // below 0 afterwards.
    mover.RopeCatchTimer = 1;
    mover.ForceCurrentState(State::WAIT);
    EXPECT_EQ(mover.CurrentState, State::WAIT);
    EXPECT_LT(mover.RopeCatchTimer, 0);
}

TEST_F(Machine, AMissionHoldsTheHeroAndReleasesHim) {
    // The hero is in the air when the mission takes him, so the jump has to come to its end before
    // he can wait.
    nib.Press(Pad::A);
    play.Seconds(0.1f);
    RtcScriptAgent_G::IsPlayingRtc = true;
    mover.StartMissionNonInteractiveState();
    play.Seconds(0.8f);
    // The flag is static and outlives the test, so it is cleared before the checks.
    RtcScriptAgent_G::IsPlayingRtc = false;
    EXPECT_EQ(nib.GetState(), State::WAITRTC);
    EXPECT_TRUE(nib.IsOnGround()()) << "a jump ends also in a cutscene";

    nib.Steer(VEC3F_FRONT);
    // This order is left over on purpose. Starting the interactive state has to drop it, or the
    // hero would go on waiting instead of following the stick, which is already pushed.
    mover.PCom_WAITFOR(false, 100);
    mover.Node->Hide(false);
    mover.StartMissionInteractiveState();
    EXPECT_EQ(nib.GetState(), State::INIT);
    EXPECT_EQ(mover.GetCommandType(), CommandType::None);
    EXPECT_TRUE(play.Until(nib.IsIn(State::RUN))) << nib;

    // A dead hero ignores his pad.
    mover.SetDead(true);
    EXPECT_TRUE(play.Until(nib.IsIn(State::WAIT))) << nib;
}

TEST_F(Machine, AResetMakesACreatureNewAgain) {
    CreaturesMove_G& peg = Peg("PEG1");
    const Vec3f home = peg.GetPos();
    peg.SetMyPos(OpenFloor);
    peg.ForceCurrentState(State::INACTIVE);
    peg.SetDead(true);
    peg.StaticWaitAnim = Anim::Run;
    // INACTIVE has to run for some frames here. If it hadn't, the -1 that is expected after the
    // reset would prove nothing.
    play.Frames(2);
    peg.Agent->HideCreature();

    peg.Reset();
    play.Frames(3);
    EXPECT_EQ(peg.RunningState, State::WAIT);
    EXPECT_EQ(peg.TimeSinceState(State::INACTIVE), -1);
    EXPECT_FALSE(peg.Dead);
    EXPECT_EQ(peg.StaticWaitAnim, Anim::None);
    EXPECT_TRUE(peg.IsOnGround());
    EXPECT_THAT(peg.GetPos(), IsAt(home));
    EXPECT_THAT(peg.EffectiveSpeed, IsAt(0, 0, 0));
}

TEST_F(Machine, MostEventsLastOneFrame) {
    mover.EventFlags = CreatureEvent::GrabMoment | CreatureEvent::Alert;
    play.Frame();
    EXPECT_EQ(mover.EventFlags, CreatureEvent::Alert);
}

TEST_F(Machine, TheRunForceTurnsAndGrowsNoFasterThanItsTuning) {
    constexpr f32 Short = 0.01f;
    const f32 turn = mover.GetPlayerPP(Slot::TurnRate) * Short, gain = mover.GetPlayerPP(Slot::Acceleration) * Short;
    // Each call sets the force anew, so the cases don't depend on each other. In one step of 0.01
    // seconds the force may turn by `turn` and grow or shrink by `gain`.
    const auto follow = [&](const Vec3f& force, const Vec3f& wanted) {
        mover.SetRunForce(force);
        mover.ComputeRunForce(Short, {.WantedMove = wanted});
        return mover.RunForce;
    };
    // A push of 0.09 is too weak to set him moving.
    EXPECT_THAT(follow(VEC3F_NULL, VEC3F_FRONT * 0.09f), IsAt(0, 0, 0));
    EXPECT_THAT(follow(VEC3F_FRONT * 0.5f, VEC3F_FRONT), IsAt(0, 0, 0.5f + gain));
    EXPECT_THAT(follow(VEC3F_FRONT, VEC3F_NULL), IsAt(0, 0, 1 - gain));
    // The force keeps its length of 1 while it turns, since the squares of the sine and the cosine
    // add up to 1.
    EXPECT_THAT(follow(VEC3F_FRONT, VEC3F_RIGHT), IsAt(std::sin(turn), 0, std::cos(turn)));
    EXPECT_THAT(follow(VEC3F_RIGHT, VEC3F_LEFT), IsAt(std::cos(turn), 0, -std::sin(turn)))
        << "it turns round instead of passing through 0";

    // Off the ground he slows down twice as fast.
    mover.HeightAboveGround = 0.1f;
    EXPECT_THAT(follow(VEC3F_FRONT, VEC3F_NULL), IsAt(0, 0, 1 - 2 * gain));

    // In a dash the direction is kept in DashForce, which turns with only 0.15 of the usual rate.
    mover.SetCurrentState(State::DASH);
    follow(VEC3F_FRONT, VEC3F_RIGHT);
    EXPECT_NEAR(YawBetween(VEC3F_FRONT, mover.DashForce), 0.15f * turn, 1e-4f);
}

TEST_F(Machine, SpeedsHaveTheirLimits) {
    // The limit of the fall holds as soon as the speed is set, without an update: -10 becomes -4.
    mover.SetTotalSpeed({0, -10, 0});
    EXPECT_THAT(mover.TotalSpeed, IsAt(0, -4, 0));

    // These limits hold in a state that sets no speed of its own.
    mover.SetCurrentState(State::INVALIDSTATE);
    // Sideways 40 is cut to 30, and upwards 20 to 15. The first entry names its type, from which
    // the type of the plain braces after it follows.
    for (const auto& [asked, got] : {std::pair{Vec3f(40, 0, 0), Vec3f(30, 0, 0)}, {{0, 20, 0}, {0, 15, 0}}}) {
        mover.SetTotalSpeed(asked);
        mover.Update(Dt);
        EXPECT_THAT(mover.GetSpeed(), IsAt(got));
    }
}
