// Nib on his feet and in the air.
#include "Bones_G.h"
#include "Message_G.h"
#include "NibPlay.h"
#include "Skel_Z.h"

using enum MOVE_STATES;
using testing::ElementsAre;

using Walking = NibPlay;

TEST_F(Walking, NibSpeedsUpTurnsOnTheSpotAndStopsWithASkid) {
    Begin(OpenFloor, VEC3F_RIGHT);
    // A quarter of the stick for 0.4 s must leave him where he is, to within 0.001 units. The full
    // stick below has to bring him to RUN within 0.24 s.
    nib.Steer(VEC3F_RIGHT, 0.25f);
    play.Seconds(0.4f);
    EXPECT_LT(nib.DistanceTo(OpenFloor), 0.001f) << "a touch of the stick doesn't make him creep";

    nib.Steer(VEC3F_RIGHT);
    ASSERT_TRUE(Reaches(RUN, Play::FramesIn(0.24f))) << nib;
    play.Seconds(0.8f);
    EXPECT_NEAR(nib.Speed(), 1.4f, 0.01f);

    nib.Steer(VEC3F_LEFT);
    ASSERT_TRUE(Reaches(RUNUTURNEND, Play::FramesIn(0.48f))) << nib;
    // When RUNUTURNEND begins he already faces left to within about 45 degrees, so the turn itself
    // belongs to RUNUTURNSTART.
    EXPECT_LT(nib.Front().x, -0.7f);
    play.Seconds(0.6f);
    ASSERT_TRUE(nib.Rest());
    // The second RUN is the run to the left after the turn, and RUNEND is the skid that comes
    // before he stands.
    EXPECT_TRUE(nib.WentThrough({RUN, RUNUTURNSTART, RUNUTURNEND, RUN, RUNEND, WAIT})) << nib;
}

TEST_F(Walking, AFootOnTheGroundStaysWhereItIs) {
    play.Run("SetFrame 0.25"); // short frames: a running foot is on the ground for only two or three ordinary ones
    // The bone's translation is relative to his figure, so the matrix of his node has to take it
    // into the world. Without that, a foot would seem to slide back as he runs.
    const auto foot = [&] {
        return Mover()->Node->GetWorldMatrix() *
               Skel_Z::Of(Mover()->Node)->GetBoneNode(Bone::LeftFoot)->GetWorldTranslation();
    };
    for (f32 pace : {0.5f, 1.0f}) {
        Begin(OpenFloor, VEC3F_RIGHT);
        nib.Steer(VEC3F_RIGHT, pace);
        // The first 0.35 units are left out, so that he has got going before his steps are
        // measured.
        ASSERT_TRUE(play.Until([&] { return nib.DistanceTo(OpenFloor) > 0.35f; }));
        f32 slid = 0, gone = 0;
        // The two captured positions are those of the frame before, which is why the lambda is
        // mutable. A frame counts if the foot is below 0.012 both now and then. The measuring ends
        // when his body has gone 0.1 units in such frames.
        ASSERT_TRUE(play.Until([&, lastFoot = foot(), last = nib.Position()]() mutable {
            if (foot().y < 0.012f && lastFoot.y < 0.012f)
                slid += foot().x - lastFoot.x, gone += nib.Position().x - last.x;
            lastFoot = foot(), last = nib.Position();
            return gone > 0.1f;
        }));
        // The foot may slide by a fifth of the way that his body has gone, so about 0.02 units for
        // 0.1.
        EXPECT_LT(Abs(slid), 0.2f * gone) << pace;
    }
}

TEST_F(Walking, NibTeetersAtAnEdgeAndCanStillJumpAMomentAfterHeSteppedOff) {
    const Place lid = Place("BASKET") + Vec3f(-0.3f, 0.15f, 0);
    Begin(lid, VEC3F_RIGHT);
    // Half the stick lets him stop and teeter at the edge, while the full stick below takes him
    // over it.
    nib.Steer(VEC3F_RIGHT, 0.5f);
    ASSERT_TRUE(Reaches(NEARFALL)) << nib;
    play.Seconds(0.32f);
    EXPECT_TRUE(Hears(Sound::Teeter));
    EXPECT_NEAR(nib.Position().y, 0.3f, 0.001f);

    nib.Steer(VEC3F_RIGHT);
    ASSERT_TRUE(Reaches(FALL)) << nib;
    // A press 0.05 s after FALL begins still gives an ordinary jump. The second half of the test
    // waits 0.15 s, and then the same press must do nothing, so the time allowed ends somewhere
    // between the two.
    play.Seconds(0.05f);
    nib.Press(Pad::A);
    EXPECT_EQ(nib.GetState(), JUMP);

    Begin(OpenFloor);
    // He is put one unit above the floor, so FALL begins without a step off an edge.
    nib.PutAt(OpenFloor + VEC3F_UP);
    ASSERT_TRUE(Reaches(FALL));
    play.Seconds(0.15f);
    nib.Press(Pad::A);
    ASSERT_TRUE(nib.Rest());
    EXPECT_FALSE(nib.WentThrough({JUMP})) << "that was too late";
}

TEST_F(Walking, NibPlaysIdleAnimationsAndSniffsWhileYIsHeld) {
    // SetFrame 1.666667 makes frames of 1/30 s, so 4 makes frames of 0.08 s. The 400 frames below
    // then cover 32 s of waiting.
    play.Run("SetFrame 4");
    ASSERT_TRUE(play.Until([&] { return Mover()->CurrentAnim != Anim::Idle; }, 400));
    EXPECT_THAT(Mover()->CurrentAnim, testing::AnyOf(Anim::IdleVariant1, Anim::IdleVariant2));
    EXPECT_GT(Mover()->TimeInState, 5);

    nib.Hold(Pad::Y);
    ASSERT_TRUE(Reaches(SMELLOSEARCH, 4));
    // The stick is pushed while Y is held, and his speed must still be exactly 0: he doesn't walk
    // while he sniffs.
    nib.Steer(VEC3F_FRONT);
    play.Frames(5);
    EXPECT_TRUE(Hears(Sound::Sniff));
    EXPECT_EQ(nib.Speed(), 0);
    ASSERT_TRUE(nib.Rest());
    // The same call was true a moment ago, so Hears() tells what sounds now and not what has
    // sounded before.
    EXPECT_FALSE(Hears(Sound::Sniff));
}

TEST_F(Walking, OtherCodeCanStopNibTurnHimAndLimitHisDirections) {
    Begin(OpenFloor);
    Mover()->Request(INACTIVE);
    nib.Steer(VEC3F_RIGHT);
    play.Seconds(0.32f);
    EXPECT_LT((nib.Position() - OpenFloor).GetNorm(), 0.001f) << nib;
    nib.LetGo();
    play.Frames(3);

    // Nothing holds him in these states, so he is free at once.
    for (State state : {WAITRTC, REPULSED, INIT, DAZED, DEATHENEMIES}) {
        Mover()->Request(state);
        EXPECT_TRUE(Reaches(WAIT, 4)) << nib;
    }

    // The point is one unit to the right and one unit back from OpenFloor, where he stands.
    Mover()->CommandOffset = OpenFloor + Vec3f(1, 0, -1);
    Mover()->Request(UTURNBYCOMMAND);
    ASSERT_TRUE(Plays(Anim::TurnRight, 2));
    ASSERT_TRUE(Reaches(WAIT));
    // This vector is about 1.414 long, so a product above 1.4 means that he faces the point to
    // within about 8 degrees.
    EXPECT_GT(nib.Front() * Vec3f(1, 0, -1), 1.4f);

    // When he may only move along his own axes, he takes the nearest of the four directions.
    Begin(OpenFloor);
    // The larger part of the force decides. In the first case 0.8 towards the back beats 0.6 to
    // the right, and in the second 0.95 to the right beats 0.312 to the front.
    for (const auto& [force, way] : {std::pair(Vec3f(0.6f, 0, -0.8f), VEC3F_BACK), {{0.95f, 0, 0.312f}, VEC3F_RIGHT}}) {
        Mover()->SetRunForce(force);
        PST_TOOLS_UpdateWalkSpeed(Mover(), 0.04f, 1, true);
        // Divided by the run speed, his speed must be the bare direction of length 1. The smaller
        // part of the force is dropped and doesn't slow him down.
        EXPECT_LT((Mover()->TotalSpeed / Mover()->GetRunSpeed() - way).HGetNorm(), 0.01f);
    }
}

using Jumping = NibPlay;

TEST_F(Jumping, APressOnTheWayUpBecomesASecondJumpAtTheTop) {
    Begin(OpenFloor);
    nib.Press(Pad::A);
    EXPECT_TRUE(Hears(Sound::Jump));
    ASSERT_TRUE(Plays(Anim::JumpLand));
    ASSERT_TRUE(nib.Rest());
    // The height of a single jump is the measure for the second part, where the double jump has to
    // start near it and end about 0.26 above it.
    const f32 single = nib.Highest();
    EXPECT_NEAR(single, 0.35f, 0.05f);

    nib.Forget();
    nib.Press(Pad::A);
    play.Seconds(0.04f);
    nib.Press(Pad::A);
    // The second press comes 0.04 s into the jump and must not change the state yet. It is
    // remembered until he is near the top, as the height at DOUBLEJUMP shows.
    EXPECT_EQ(nib.GetState(), JUMP);
    ASSERT_TRUE(Reaches(DOUBLEJUMP));
    EXPECT_NEAR(nib.Highest(), single, 0.1f);
    play.Seconds(0.24f);
    nib.Press(Pad::A); // there is no third jump
    ASSERT_TRUE(nib.Rest());
    EXPECT_NEAR(nib.Highest(), single + 0.26f, 0.04f);
    // The list has to match entry for entry, so a third jump or a FALL in between would fail the
    // test.
    EXPECT_THAT(nib.States(), ElementsAre(WAIT, JUMP, DOUBLEJUMP, WAIT));

    // The middle of the basket is 0.15 above the floor and its lid is at 0.3, so this jump leads
    // from the floor onto the lid.
    Begin(Place("BASKET") + Vec3f(0, -0.15f, 0.75f), VEC3F_BACK);
    EXPECT_TRUE(nib.JumpTo(Place("BASKET") + Vec3f(0, 0.15f, 0.25f))) << nib;
}

TEST_F(Jumping, LongFramesChangeNeitherTheHeightNorTheNumberOfJumps) {
    // One unit of SetFrame is 0.02 s, so 0.833333 gives 1/60 s and 3.333333 gives 1/15 s.
    constexpr const char *At60 = "SetFrame 0.833333", *At15 = "SetFrame 3.333333";
    for (const char* frames : {At60, "SetFrame 1.666667", "SetFrame 2.5", At15}) {
        play.Run(frames);
        Begin(OpenFloor);
        nib.Press(Pad::A);
        ASSERT_TRUE(nib.Rest());
        EXPECT_NEAR(nib.Highest(), 0.318f, 0.004f) << frames;
    }
    // With 0, the long frame is the first one that sees A held. With 1 or 2, it follows that many
    // short frames. Each time the held button must give exactly one jump.
    for (s32 before = 0; before < 3; ++before) { // one long frame, just before or after the press is noticed
        play.Run(At60);
        Begin(OpenFloor);
        nib.Hold(Pad::A);
        play.Frames(before);
        play.Run(At15);
        play.Frame();
        play.Run(At60);
        ASSERT_TRUE(nib.Rest());
        EXPECT_THAT(nib.States(), ElementsAre(WAIT, JUMP, WAIT)) << before;
    }
}

TEST_F(Jumping, ACeilingEndsTheRise) {
    const Vec3f table = Place("TABLE").Where();
    Begin({table.x, 0, table.z});
    ColLineResult_Z board;
    // This makes sure that there is a board at most 0.5 above his feet: the line starts 0.1 above
    // them and is 0.4 long. Without a board, the check below would have nothing to compare with.
    ASSERT_TRUE(
        Mover()->CastLine(Segment_Z::Along(nib.Position() + VEC3F_UP * 0.1f, VEC3F_UP, 0.4f), board, WALLCOLFLAGS));
    nib.Press(Pad::A);
    ASSERT_TRUE(nib.Rest());
    EXPECT_LT(nib.Highest() + 0.15f, board.Point.y);
}

TEST_F(Jumping, TheArcEndsWhereAndWhenItWasAskedTo) {
    struct Case {
        f32 height, length, speed, loss, rise;
    };
    play.Run("SetFrame 1.666667"); // 1/30 s: in other frames, jumps get a small correction
    Begin(OpenFloor);
    CreaturesMove_G* c = Mover();
    for (const Case& jump : {Case{0.5f, 4, 4, 0.1f, 0}, {0.4f, 4, 4, 0.1f, 1}, {0.3f, 1.5f, 3, 0.5f, -0.2f}}) {
        constexpr s32 Steps = 500;
        // The jump has to last length / speed seconds, cut into 500 steps. For the first case that
        // is 1 s in steps of 0.002 s. So speed is the mean horizontal speed, although he slows
        // down on the way.
        const f32 dt = jump.length / jump.speed / Steps;
        PST_TOOLS_DynamicJump(c, jump.height, jump.length, jump.speed, jump.loss, jump.rise);
        // PST_TOOLS_DynamicJump is given numbers but no direction, so the test sets the direction
        // itself.
        c->JumpDir = VEC3F_RIGHT;
        Vec3f way = VEC3F_NULL;
        for (s32 step = 1; step <= Steps; ++step) {
            PST_TOOLS_UpdateDynamicConstraintJumpSpeed(c, dt, false, true);
            way += c->TotalSpeed * dt;
            if (step != Steps / 2) continue;
            // The height counts from the straight line between start and goal. In the second case,
            // half the rise of 1 is added to 0.4, so he has to be at 0.9 halfway.
            EXPECT_NEAR(way.y, jump.height + jump.rise / 2, 0.01f);
        }
        EXPECT_NEAR(way.x, jump.length, 0.01f);
        EXPECT_NEAR(way.y, jump.rise, 0.01f);
        // The loss is the share of the horizontal speed that is gone at the end. A loss of 0.5
        // leaves half of the speed at the start.
        EXPECT_NEAR(c->JumpHSpeed / c->JumpHSpeed0, 1 - jump.loss, 0.002f);
    }

    PST_TOOLS_DynamicJumpGoto(c, nib.Position() + VEC3F_UP * 0.1f, 0.1f, 1);
    // The sum is finite only if both parts are, so one check covers the speed and the gravity.
    EXPECT_TRUE(std::isfinite(c->TotalSpeed.GetNorm() + c->JumpGravity))
        << "a goal straight above must not break the jump";
}

TEST_F(Jumping, NibFreesHimselfFromTheSlit) {
    nib.PutAt("SLIT");
    ASSERT_TRUE(Reaches(DEGAGJUMP, Play::FramesIn(1.6f))) << nib;
    EXPECT_TRUE(play.Until(nib.Stands())) << nib;
}

TEST_F(Jumping, WithoutTuningValuesNibGetsNowhereAndTheLogSaysWhyOnce) {
    // This sets the parameters 10001 to 10259 to 0, one for each slot from 1 to 259.
    for (s32 slot = 1; slot < 260; ++slot) play.Run("PutParameter " + std::to_string(10'000 + slot) + " 0");
    nib.Steer(VEC3F_RIGHT);
    for (u16 button : {Pad::A, Pad::A, Pad::R, Pad::X}) {
        nib.Press(button);
        play.Seconds(0.32f);
    }
    Hit(CreatureEvent::EjectedToPoint);
    play.Seconds(0.8f);
    EXPECT_TRUE(std::isfinite(nib.Position().GetNorm())) << nib;
    // The pattern has to match the whole log, and [^\n]* can't run past the end of a line. So a
    // second complaint, even the same one, would fail the test.
    EXPECT_THAT(play.TakeComplaints(), testing::MatchesRegex("[^\n]*A jump has no length or no speed[^\n]*\n"));
}

using Dashing = NibPlay;

TEST_F(Dashing, NibTurnsRoundJumpsFarAndStops) {
    Begin(OpenFloor, VEC3F_RIGHT);
    nib.Hold(Pad::R);
    nib.Steer(VEC3F_RIGHT, 0.8f);
    play.Seconds(0.24f);
    EXPECT_FALSE(nib.WentThrough({DASH})) << "a dash takes a full stick";
    nib.Steer(VEC3F_RIGHT);
    ASSERT_TRUE(play.Until([&] { return nib.Position().x > 1; })) << nib;
    // That is 1.8 times the 1.4 that he reaches when he runs.
    EXPECT_NEAR(nib.Speed(), 2.52f, 0.01f);
    EXPECT_TRUE(Hears(Sound::DashSteps));

    nib.Steer(VEC3F_LEFT);
    ASSERT_TRUE(Reaches(DASHUTURNEND)) << nib;
    ASSERT_TRUE(Reaches(DASH));
    nib.Press(Pad::A);
    const Vec3f takeOff = nib.Position();
    ASSERT_TRUE(Plays(Anim::DashJumpLand)) << nib;
    // He jumps to the left, so the start minus the landing is positive.
    EXPECT_NEAR(takeOff.x - nib.Position().x, 1.3f, 0.15f);
    ASSERT_TRUE(nib.Rest());
    EXPECT_FALSE(Hears(Sound::DashSteps));
    EXPECT_TRUE(nib.WentThrough({DASH, DASHUTURNSTART, DASHUTURNEND, DASH, DASHJUMP, WAIT})) << nib;
}

TEST_F(Dashing, AWallStopsNibAndARiseTripsHim) {
    // Each attempt starts afresh, facing the way he is going to dash, and has one second to reach
    // the mishap.
    const auto dashesInto = [&](State mishap, const Place& start, const Vec3f& direction) {
        Begin(start, direction);
        nib.Hold(Pad::R);
        nib.Steer(direction);
        return Reaches(mishap, Play::FramesIn(1));
    };
    // The wall may stop him anywhere in his last step.
    for (s32 i = 0; i < 10; ++i)
        EXPECT_TRUE(dashesInto(DASHBUMP, {-1.2f, 0, -2.85f + 0.01f * f32(i)}, VEC3F_BACK)) << nib;
    EXPECT_TRUE(dashesInto(DASHFALL, Place("WASHBOARD") + Vec3f(0, -0.15f, -1.1f), VEC3F_FRONT)) << nib;
    EXPECT_TRUE(nib.Rest());
    EXPECT_EQ(Health(), 3);
}

TEST_F(Dashing, NibCrossesATowelWithoutStumbling) {
    // The plus turns Pad::R into an int like the 0 beside it, because the list needs one type.
    // With 0 no button is held and he runs, and with R he dashes.
    for (const u16 button : {0, +Pad::R}) {
        Begin({-2.2f, 0, -2.6f});
        nib.Hold(button);
        nib.Steer(VEC3F_FRONT);
        bool stepsUp = false;
        ASSERT_TRUE(play.Until([&] {
            // The flag collects over all frames, so a long stride counts even if it lasts for one
            // frame.
            stepsUp |= Mover()->CurrentAnim == Anim::RunStepUp;
            return nib.Position().z > -1 || nib.GetState() == DASHFALL;
        })) << nib;
        EXPECT_FALSE(stepsUp) << "he takes a long stride only for higher steps";
        EXPECT_FALSE(nib.WentThrough({DASHFALL})) << nib;
    }
}

using Animating = NibPlay;

TEST_F(Animating, StartsSpeedsAndWindowsFollowWhatPlays) {
    CreaturesMove_G* c = Mover();
    const MixAnim_Z& layer = nib.Agent().GetPlayer().Get()->GetLayer(0);
    const f32 walk = PST_GETANIMDURATION(c, Anim::Walk), run = PST_GETANIMDURATION(c, Anim::Run);

    // At double speed the walk takes half its time, which the length has to show. Walk is playing
    // already, so SwitchAnim reports false, while SetAnim starts it anew at the ordinary speed.
    c->NextAnimSpeed = 2;
    PST_TOOLS_SetAnim(c, Anim::Walk);
    EXPECT_FLOAT_EQ(PST_TOOLS_GetAnimLength(c, Anim::Walk), walk / 2);
    EXPECT_FLOAT_EQ(PST_TOOLS_GetAnimLength(c, Anim::Run, 9), run);
    EXPECT_FALSE(PST_TOOLS_SwitchAnim(c, Anim::Walk));
    PST_TOOLS_SetAnim(c, Anim::Walk);
    EXPECT_EQ(layer.speed, 1) << "a new speed holds for one start only";

    // When he changes from walking to running, the new animation continues at the same phase. A start beyond the end of
    // an animation wraps round.
    PST_TOOLS_SetAnimEx(c, Anim::Walk, 1.25f, 0, false);
    // The walk was started directly, so the test sets the flag that marks it as a walking
    // animation.
    c->InWalkAnim = true;
    PST_TOOLS_SetWalkAnim(c, Anim::Run);
    // The start at 1.25 wraps round to 0.25, so the run must go on from a quarter of its own
    // length.
    EXPECT_NEAR(layer.time, run / 4, 1e-5f);

    // The blow begins at about 0.1 and is over before 0.3. At 0.3 he can't hit any more, but the
    // message that begins the blow still counts as passed.
    for (const auto& [time, inside] : {std::pair(0.05f, false), {0.2f, true}, {0.3f, false}}) {
        PST_TOOLS_SetAnimEx2(c, Anim::Punch, time, 0, false);
        EXPECT_EQ(PST_TOOLS_CanHitFromAnim(c), inside) << time;
        EXPECT_EQ(PST_TOOLS_IsAfterMsgInAnim(c, msg_anim_blow_begins), time > 0.1f) << time;
        EXPECT_FALSE(PST_TOOLS_InsideMessagesInAnim(c, msg_anim_blow_begins, msg_anim_roll_ends))
            << "the window has no end in this animation";
    }

    // An animation that his figure lacks is over at once.
    PST_TOOLS_SetAnim(c, Anim::Dazed);
    // The animation is noted as the current one even so, and HasAnimEnded() is true at once, so
    // that a wait for its end is over too.
    EXPECT_EQ(c->CurrentAnim, Anim::Dazed);
    EXPECT_TRUE(HasAnimEnded(c, Anim::Dazed));
}

TEST_F(Animating, ResumesWhatACutsceneHasReplaced) {
    CreaturesMove_G* c = Mover();
    const PlayAnim_Z& player = *nib.Agent().GetPlayer().Get();
    // A restart means that layer 0 holds his own animation and is at time 0. If it was still
    // playing, its time has moved on from 0 and the answer is false.
    const auto restarts = [&](s32 own) {
        ResumeAnim(c);
        return player.GetLayer(0).animation == nib.Agent().GetAnimation(own) && player.GetCurTime(0) == 0;
    };
    Mover()->Request(INACTIVE); // this state starts no animation itself
    play.Frame();
    for (const s32 own : {Anim::Run, Anim::Punch}) {
        PST_TOOLS_SetAnim(c, own);
        play.Frames(2);
        EXPECT_FALSE(restarts(own)) << "it is still playing";
        for (const s32 pose : {Anim::Idle, Anim::RunUturnEnd}) {
            // The pose goes straight to the agent, past PST_TOOLS_SetAnim, so CurrentAnim still
            // names his own animation and ResumeAnim can bring it back.
            nib.Agent().SetAnim(pose, 0);
            play.Seconds(1);
            EXPECT_TRUE(restarts(own)) << pose;
        }
    }
    // The loop ended with a restarted Punch. After one more second it has run out by itself, and
    // ResumeAnim must not start it once more.
    play.Seconds(1);
    EXPECT_FALSE(restarts(Anim::Punch)) << "it is over";
}
