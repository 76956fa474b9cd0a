/*
 * Steers Nib onto, around and off the rafts with simulated stick and buttons, and compares his
 * state, his animation and the raft's motion with expected values. Most tests place him with Begin
 * or Aboard, set the stick, let frames pass and then check. The stick keeps its direction until
 * LetGo or the next Steer, so a later wait still runs with the earlier input. Some tests also
 * write to the mover, the raft or the physics to reach a situation that input alone wouldn't give.
 */
#include "Afloat.h"

namespace {

using Paddling = Afloat;

TEST_F(Paddling, NibStepsAboardBreaksTheVaseAndJumpsAshore) {
    V_RaftMove& bark = RaftOn("BARK");
    Begin({1.5f, 0.1f, -3.1f});
    play.Look("landing");
    EXPECT_FALSE(bark.IsControlledByPlayer());
    {
        Strip film(play, "boarding", 2);
        nib.SteerTo("BARK", 0.6f);
        ASSERT_TRUE(Reaches(State::RAFT, Play::FramesIn(2.4f))) << nib;
        nib.LetGo();
        // The RAFT state begins while he is still more than 0.15 from the raft's centre. The
        // landing animation then brings him to within 0.01 of it in about a quarter of a second.
        EXPECT_GT(nib.DistanceTo("BARK"), 0.15f) << "he slides onto the raft";
        EXPECT_TRUE(Plays(bark.GetRiderAnim(RaftAnim::Atterit), 2));
        play.Seconds(0.25f);
        EXPECT_LT(nib.DistanceTo("BARK"), 0.01f);
        EXPECT_TRUE(Plays(Anim::RaftWait, 3) && HoldsSpoon());
        play.Seconds(0.4f);
    }
    EXPECT_NEAR(nib.Position().y, 0.02f, 0.015f) << "his feet stay dry";

    nib.Steer({0.1f, 0, 1}, 0.7f);
    ASSERT_TRUE(play.Until([&] { return nib.Position().z > Place("BANK_VASE").Where().z - 0.12f; })) << nib;
    nib.LetGo();
    {
        Strip film(play, "strike", 1);
        nib.Press(Pad::B);
        EXPECT_EQ(nib.GetState(), State::RAFT_FRAPPE);
        EXPECT_TRUE(Plays(bark.GetRiderAnim(RaftAnim::Frappe), 2) && HoldsSpoon());
        play.Seconds(0.36f);
        // After 0.36 s the blow must still be running, and it has 0.24 s more to end, so it takes
        // between 0.36 and 0.6 s.
        EXPECT_EQ(nib.GetState(), State::RAFT_FRAPPE);
        ASSERT_TRUE(Reaches(State::RAFT, Play::FramesIn(0.24f)));
    }
    EXPECT_TRUE(FindNode("BANK_VASE")->HasFlag(NodeFlag::Hidden)) << nib;
    EXPECT_FALSE(bark.IsBeingHit()) << "his own blow doesn't hit the raft";

    // Puts the raft close to the bank, since the paddling and the blow have moved it and the jump
    // has to reach the ground.
    Aboard("BARK", {0.85f, 0, -2});
    Strip film(play, "ashore", 2);
    nib.Steer(VEC3F_RIGHT, 0.6f);
    nib.Press(Pad::A);
    EXPECT_FALSE(HoldsSpoon());
    // The frames between the two presses let the first jump begin, so that the second press counts
    // as a double jump in the air.
    play.Frames(3);
    nib.Press(Pad::A);
    ASSERT_TRUE(play.Until(nib.IsOnGround(), Play::FramesIn(1.6f)) && nib.Rest()) << nib;
    EXPECT_TRUE(nib.WentThrough({State::RAFTEXITJUMP, State::RAFTEXITDOUBLEJUMP, State::WAIT})) << nib;
    EXPECT_NEAR(nib.Position().y, 0.1f, 0.01f);
    EXPECT_FALSE(bark.IsControlledByPlayer());
}

TEST_F(Paddling, TheStickRowsAndTurnsTheRaftAndASprintLastsHalfASecond) {
    V_RaftMove& bark = Aboard("BARK", {0, 0, -2.7f});
    Strip film(play, "paddling", 3);
    nib.Steer(VEC3F_FRONT);
    play.Seconds(0.9f);
    EXPECT_NEAR(bark.State.Speed.z, 0.75f, 0.1f);
    EXPECT_THAT(Mover()->CurrentAnim, testing::AnyOf(276, 277));
    nib.Press(Pad::X);
    play.Seconds(0.4f);
    EXPECT_NEAR(bark.State.Speed.z, 1, 0.15f);
    EXPECT_THAT(Mover()->CurrentAnim, testing::AnyOf(278, 279));
    // The stick is still held, but 0.8 s after the press the sprint is over and the extra effort
    // is back to zero.
    play.Seconds(0.4f);
    EXPECT_EQ(bark.PaddleEffort, 0);

    nib.Steer(VEC3F_RIGHT);
    EXPECT_TRUE(play.Until([&] { return Mover()->RaftSteer > 0.5f; }, 15));
    // A front with x above 0.9 is within about 26 degrees of the right.
    EXPECT_TRUE(play.Until([&] { return nib.Front().x > 0.9f; }, Play::FramesIn(2))) << nib;
    nib.LetGo();
    // Waits until the paddling has died down, so that the next press meets a raft with no stick
    // input.
    ASSERT_TRUE(Plays(Anim::RaftWait, Play::FramesIn(1.2f)));
    nib.Press(Pad::X);
    EXPECT_FALSE(Mover()->RaftSprint) << "there is no sprint without the stick";
}

TEST_F(Paddling, InTheAirTheStickDoesNothing) {
    V_RaftMove& bark = Aboard("BARK", {0, 0, -2.7f});
    // Lifts the raft off the water and stops it, so that horizontal speed could come from the
    // stick alone. A free fall of 0.3 s covers about 0.44 of the 2 units, so it is still in the
    // air at the check.
    bark.State.Pos.y += 2;
    bark.State.Speed = VEC3F_NULL;
    nib.Steer(VEC3F_FRONT);
    play.Seconds(0.3f);
    EXPECT_LT(bark.State.Speed.HGetNorm(), 0.05f);
}

TEST_F(Paddling, ARaceChangesWhatTheStickDoes) {
    V_RaftMove& tin = Aboard("SARDINES", {0, 0, -2});
    EXPECT_FALSE(tin.SlowDepth);
    Player_G& player = nib.Agent();
    // While the raft is locked, neither the stick nor the jump button has an effect: Nib stays in
    // RAFT and the raft stays in place.
    player.RaftFlags[RaftFlag::Locked] = true;
    nib.Steer(VEC3F_FRONT);
    nib.Press(Pad::A);
    play.Seconds(0.4f);
    EXPECT_EQ(nib.GetState(), State::RAFT);
    EXPECT_LT(nib.DistanceTo({0, 0, -2}), 0.05f);

    player.RaftFlags[RaftFlag::Locked] = false;
    // Both timers have 0.1 s left at the first check: the stick, still held forwards, pushes
    // backwards, and the effort is 1 without a press of X. At the second check, 1 s after the
    // start, they have run out and forwards is forwards again.
    player.PowerUpTimers[PowerUp::Speed] = player.PowerUpTimers[PowerUp::Inversion] = 0.5f;
    play.Seconds(0.4f);
    EXPECT_LT(tin.JoyForce.z, -0.9f);
    EXPECT_EQ(tin.PaddleEffort, 1);
    play.Seconds(0.6f);
    EXPECT_GT(tin.JoyForce.z, 0.9f);
}

TEST_F(Paddling, TheCurrentCarriesNibButHeCanPaddleAgainstIt) {
    V_RaftMove& bark = Aboard("BARK", {0, 0, 1}, VEC3F_BACK);
    play.Seconds(2);
    EXPECT_NEAR(bark.Water.flow.z, 0.3f, 0.05f);
    EXPECT_GT(bark.State.Speed.z, 0.15f);

    nib.Steer(VEC3F_BACK);
    play.Seconds(1);
    EXPECT_LT(bark.State.Speed.z, -0.6f);
    // The stick steers a jump off the raft only in some places. Here it doesn't, so Nib comes down on the raft again.
    nib.Steer(VEC3F_RIGHT);
    nib.Press(Pad::A);
    ASSERT_EQ(nib.GetState(), State::RAFTEXITJUMP);
    play.Seconds(0.3f);
    EXPECT_FALSE(bark.IsControlledByPlayer());
    // The raft lets go of him during the jump, yet he stays within 0.1 of it although the stick
    // points right. That is why he can be taken aboard again within 0.4 s.
    EXPECT_LT(nib.DistanceTo("BARK"), 0.1f);
    EXPECT_TRUE(Reaches(State::RAFT, Play::FramesIn(0.4f))) << nib;
}

TEST_F(Paddling, AWallKicksTheBookBackButNotTheBark) {
    V_RaftMove& book = RaftOn("ATLAS");
    Begin({0.6f, 0.1f, -4.1f}, VEC3F_BACK);
    nib.Steer(VEC3F_BACK);
    ASSERT_TRUE(Plays(book.GetRiderAnim(RaftAnim::Atterit), Play::FramesIn(1.2f))) << nib;
    play.Seconds(0.4f);
    EXPECT_NEAR(nib.Position().y, 0.02f, 0.015f);
    // He faces negative z, so 0.13 less in z means that he stands ahead of the book's centre.
    EXPECT_NEAR(nib.Position().z, book.GetPos().z - 0.13f, 0.01f);
    {
        Strip film(play, "book", 6);
        ASSERT_TRUE(Plays(book.GetRiderAnim(RaftAnim::RepousseFront), Play::FramesIn(6))) << nib;
        // He was paddling towards negative z, so a positive speed is the rebound from the wall.
        EXPECT_GT(book.State.Speed.z, 0.2f);
        nib.LetGo();
        play.Seconds(1.3f);
        EXPECT_EQ(Mover()->CurrentAnim, 293);
        EXPECT_TRUE(Plays(Anim::BookWait, Play::FramesIn(0.4f)));
    }
    ASSERT_TRUE(play.Run("ResetGame 1"));
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_FALSE(book.IsControlledByPlayer() || HoldsSpoon());

    V_RaftMove& bark = Aboard("BARK", {0.5f, 0, -2}, VEC3F_RIGHT);
    nib.Steer(VEC3F_RIGHT);
    play.Seconds(1.5f);
    EXPECT_NEAR(bark.GetPos().x, 0.9f, 0.04f);
    // The bark has run up against the wall at x 0.9 by now, and no animation has been forced on
    // Nib.
    EXPECT_EQ(Mover()->RaftForcedAnim, Anim::None);
}

TEST_F(Paddling, ABlastSpinsTheRaft) {
    V_RaftMove& bark = Aboard("BARK", {0, 0, -2});
    Physics().AddForceField(nullptr, bark.GetPos() + VEC3F_BACK * 0.2f, VEC3F_UP, 1, 0.05f, 0.2f, FieldFlag::Burns);
    ASSERT_TRUE(Plays(bark.GetRiderAnim(RaftAnim::Impact), 5));
    // A negative z means that he has turned more than a quarter circle away from positive z.
    EXPECT_TRUE(play.Until([&] { return nib.Front().z < 0; }, Play::FramesIn(1.44f)));
    EXPECT_TRUE(Plays(Anim::RaftWait, Play::FramesIn(1.8f)));
}

TEST_F(Paddling, AMissionPutsNibOnTheNearestFreeRaft) {
    Begin({-1.6f, 0.1f, -2.4f});
    Vec3f drift;
    EXPECT_TRUE(Mover()->GetNearestRaftSpeed(drift));
    ASSERT_TRUE(Mover()->ForcePlayerOnNearestRaft(false));
    EXPECT_TRUE(RaftOn("SARDINES").IsControlledByPlayer(Mover()));
    EXPECT_FALSE(Mover()->ForcePlayerOnNearestRaft(false)) << "he has a raft already";
    // Nib rides the sardine tin now, so it no longer counts as a free raft.
    EXPECT_FALSE(Mover()->GetNearestRaftSpeed(drift)) << "the bark is too far";

    ASSERT_TRUE(play.Run("ResetGame 1") && play.Until(nib.Stands()));
    // With true, the raft is brought to the future position set here, and Nib with it. Its height
    // becomes 0.02, that of a floating raft, and not the 0.05 given.
    Mover()->SetMyFuturePos({0.3f, 0.05f, -1.2f});
    ASSERT_TRUE(Mover()->ForcePlayerOnNearestRaft(true));
    play.Seconds(0.5f);
    EXPECT_EQ(nib.GetState(), State::RAFT);
    EXPECT_LT((Place("BARK").Where() - Vec3f(0.3f, 0.02f, -1.2f)).GetNorm(), 0.05f);
}

TEST_F(Paddling, ARaftDoesntTakeNibWhenHeIsTooFarTooHighOrBehindAThing) {
    V_RaftMove& bark = RaftOn("BARK");
    // Sets Nib down without any walking and gives the raft a single physics step to take him. Once
    // it has him it would go on answering true, so the places where it must refuse come first.
    const auto takesHimAt = [&](const Vec3f& place) {
        Mover()->SetMyPos(place);
        StepPhysics(PhysicsFrame);
        return bark.IsControlledByPlayer();
    };
    Begin({1.6f, 0.1f, -3});
    EXPECT_FALSE(takesHimAt({1.35f, 0.1f, -2.4f}));
    EXPECT_FALSE(takesHimAt({0.9f, 0.2f, -2.4f}));
    bark.SetMyPosAndRot({0.93f, 0.02f, -0.9f}, QUAT_NULL);
    EXPECT_FALSE(takesHimAt({1.3f, 0.1f, -0.9f})) << "behind the vase";
    // This place is about 0.33 from the raft, not much nearer than the 0.37 of the place before,
    // but the vase isn't in between.
    EXPECT_TRUE(takesHimAt({1.15f, 0.1f, -1.15f}));
}

TEST_F(Paddling, NibGoesOnAfterAHitWithoutHisRaftAndInAnotherLevel) {
    Aboard("BARK", {0.85f, 0, -2});
    const s32 health = Health();
    Hit(CreatureEvent::Blow);
    play.Frames(2);
    EXPECT_EQ(Health(), health - 1) << nib;
    ASSERT_TRUE(Reaches(State::RAFT, 60)) << nib;
    play.Seconds(0.3f);

    // Takes the raft out of the game while Nib is riding it. He must still be able to jump ashore,
    // and the list of rafts shrinks to the two others.
    nib.Agent().GetGame().Get()->ReleaseAgent(FindNode("BARK"));
    play.Frames(5);
    EXPECT_EQ(V_RAFT::instances.GetSize(), 2);
    nib.Steer(VEC3F_RIGHT);
    nib.Press(Pad::A);
    ASSERT_TRUE(play.Until(nib.IsOnGround(), Play::FramesIn(1.6f)) && nib.Rest()) << nib;

    Aboard("SARDINES", {0, 0, -2});
    ASSERT_TRUE(play.GoTo("GUTTER") && play.Until(nib.Stands()));
    // Rafts have to leave the shared list with their level, or the next level would find entries
    // of the old one.
    EXPECT_EQ(V_RAFT::instances.GetSize(), 0);
}

} // namespace
