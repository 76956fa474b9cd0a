// Nib goes round the attic high above its floor: over the washing line, the cane, the trapezes, the candles and the
// jack-in-the-box, and up the ledge.
#include "HighWay.h"
#include "PointJump_G.h"
#include "Restage.h"
#include "Strip.h"

using enum MOVE_STATES;

TEST_F(HighWay, NibJumpsOntoTheLineWalksToItsKnotAndFallsOffItsOpenEnd) {
    Begin({1.95f, 0.8f, -3.3f}, AlongLine);
    Strip film(play, "line", 6);
    ASSERT_TRUE(JumpAndCatch(LANDROPEJUMP, AlongLine, 0.05f)) << nib;
    ASSERT_TRUE(Reaches(WAITROPE)) << nib;
    EXPECT_TRUE(nib.WentThrough({JUMP, LANDROPEJUMP, LANDROPEJUMPEND, WAITROPE}));
    // He starts at z -3.3 and the line runs along z -3.45, so the jump has to bring him exactly
    // above it, with 0.001 units to spare.
    EXPECT_NEAR(nib.Position().z, -3.45f, 0.001f);
    EXPECT_TRUE(SignsHidden("WASHING_LINE"));

    // RopePos is compared with exactly 1, the end that he walks towards. The extra 0.12 s below
    // keep him walking against the knot and show that he stays on the line and in WALKROPE.
    ASSERT_TRUE(BalanceUntil([&] { return Mover()->RopePos == 1; })) << nib;
    play.Seconds(0.12f);
    EXPECT_EQ(nib.GetState(), WALKROPE);
    EXPECT_NEAR(nib.Position().x, -0.6f, 0.03f) << "he stops half his height before the end";

    nib.Steer(-AlongLine);
    ASSERT_TRUE(Reaches(UTURNROPE, 20)) << nib;
    EXPECT_GT(nib.Front().x, 0.99f);
    // X stays down while he walks back past the open end. A held X must not make him grab the line
    // that he has just left, so 0.16 s later he still has no rope.
    nib.Hold(Pad::X);
    ASSERT_TRUE(BalanceUntil([&] { return !Mover()->CurrentRope; })) << nib;
    EXPECT_GT(nib.Position().x, 1.9f);
    EXPECT_FALSE(SignsHidden("WASHING_LINE"));
    play.Seconds(0.16f);
    EXPECT_EQ(Mover()->CurrentRope, nullptr) << "X doesn't catch the line again at once";
    EXPECT_FALSE(nib.WentThrough({FALLAGGRIPROPE})) << nib;
}

TEST_F(HighWay, TheLineSagsUnderNibWhoSlipsIfHeDoesNothingAndGetsUpAgain) {
    // The height is taken before he gets on. The end of the test compares with it again, three
    // seconds after he has jumped off.
    const f32 unloaded = HeightOfLine();
    ASSERT_TRUE(GetOnLine()) << nib;
    play.Seconds(1.5f);
    EXPECT_LT(HeightOfLine(), unloaded - 0.04f);
    EXPECT_NEAR(nib.Position().y, HeightOfLine() + 0.008f, 0.01f);

    ASSERT_TRUE(Reaches(FALLAGGRIPROPE)) << nib;
    Strip film(play, "slip");
    // The product is positive when both values have the same sign: -0.5 and -0.4 give 0.2 and
    // pass, while 0.5 and -0.4 give -0.2 and fail. The limit of 0.1 also rules out a lean close to
    // zero.
    EXPECT_GT(Mover()->BodyUp.z * Mover()->LeanAngle, 0.1f) << "he leans to the side that he slips off";
    EXPECT_EQ(Mover()->RopeWeight, 2);
    ASSERT_TRUE(Reaches(WAITROPE));
    EXPECT_EQ(Mover()->RopeWeight, 1);
    EXPECT_LT(Abs(Mover()->LeanAngle), 0.1f);

    nib.Steer(VEC3F_FRONT);
    nib.Press(Pad::A);
    ASSERT_TRUE(Reaches(JUMP, 2));
    ASSERT_TRUE(nib.Rest());
    play.Seconds(3);
    EXPECT_NEAR(HeightOfLine(), unloaded, 0.005f);
}

TEST_F(HighWay, NibCatchesTheLineWithHisHandsWhenHeFallsPastIt) {
    ASSERT_TRUE(DropOnto(AGGRIPROPE, {0.62f, 0.69f, -3.4f}, AlongLine)) << nib;
    Strip film(play, "catch");
    ASSERT_TRUE(Reaches(WAITROPE));
    EXPECT_TRUE(nib.WentThrough({AGGRIPROPE, UPAGGRIPROPE, WAITROPE}));
}

TEST_F(HighWay, NibRunsOverTheCaneWithoutBalancing) {
    Begin({-0.7f, 0.8f, -3.3f});
    Strip film(play, "cane", 8);
    ASSERT_TRUE(JumpAndCatch(LANDBEAMRUNJUMP, VEC3F_FRONT, 0.05f)) << nib;
    ASSERT_TRUE(Reaches(WAITBEAMRUN));
    EXPECT_TRUE(nib.WentThrough({LANDBEAMRUNJUMP, LANDBEAMRUNJUMPEND, WAITBEAMRUN}));
    play.Seconds(1);
    // The lean has to be exactly 0 after a second without input. On the line, even a Nib who has
    // just got up is only held to less than 0.1.
    EXPECT_EQ(Mover()->LeanAngle, 0);

    for (const Vec3f& way : {VEC3F_BACK, VEC3F_FRONT}) {
        nib.Steer(way);
        ASSERT_TRUE(Reaches(UTURNBEAMRUN, 20)) << nib;
        nib.LetGo();
        ASSERT_TRUE(Reaches(WAITBEAMRUN));
        EXPECT_GT(nib.Front() * way, 0.99f);
    }
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(Reaches(WALKBEAMRUN));
    const f32 from = nib.Position().z;
    play.Seconds(0.4f);
    // The distance covered in 0.4 s, divided by that time, is his mean speed. A tolerance of 0.15
    // units a second allows an error of 0.06 units in the way that is measured.
    EXPECT_NEAR((nib.Position().z - from) / 0.4f, Mover()->GetPlayerPP(Slot::BeamSpeed), 0.15f);
    // CurrentRope becomes null when he runs off the end of the cane, just as it does on the line.
    ASSERT_TRUE(play.Until([&] { return !Mover()->CurrentRope; }));
    ASSERT_TRUE(nib.Rest());
    EXPECT_NEAR(nib.Position().y, 0.8f, 0.03f) << "he is on the tray " << nib;
}

TEST_F(HighWay, NibSwingsFromTrapezeToTrapezeAndHopsOverTheSpotsToTheLanding) {
    ASSERT_TRUE(GetOnTrapeze()) << nib;
    {
        Strip film(play, "trapeze", 2);
        play.Seconds(0.8f);
        EXPECT_NEAR(nib.Position().y, 1.05f - Mover()->GetPlayerPP(Slot::PoleHang), 0.001f);
        for (const Vec3f& way : {VEC3F_LEFT, VEC3F_RIGHT}) {
            nib.Steer(way);
            ASSERT_TRUE(Reaches(POLETURN)) << nib;
            nib.LetGo();
            ASSERT_TRUE(Reaches(POLELOOP));
            EXPECT_GT(nib.Front() * way, 0.99f);
        }
    }
    play.Seconds(0.3f);
    nib.Press(Pad::A);
    EXPECT_EQ(nib.GetState(), POLELOOP) << "the jump waits for his feet to swing ahead";
    Strip film(play, "spots", 6);
    // A is not pressed again, so the jump that comes within 0.8 s is the one that was asked for
    // during POLELOOP.
    ASSERT_TRUE(Reaches(POLEJUMP, Play::FramesIn(0.8f)));
    play.Seconds(0.2f);
    nib.Press(Pad::X);
    ASSERT_TRUE(Reaches(POLELOOP, Play::FramesIn(0.8f))) << nib;
    EXPECT_LT(nib.DistanceTo("TRAPEZE2"), 0.1f);

    for (const char* perch : {"CANDLE1", "CANDLE2", "JACK"}) {
        // The direction is taken from where he is now to the next perch, so each jump starts from
        // the place that the previous one reached. A perch that he misses ends the test here.
        ASSERT_TRUE(JumpAndCatch(LANDPOINTJUMPJUMP, Place(perch).Where() - nib.Position())) << perch << nib;
        ASSERT_TRUE(Reaches(WAITPOINTJUMP));
        EXPECT_LT(nib.DistanceTo(perch), 0.02f) << perch;
    }
    EXPECT_TRUE(nib.JumpTo({3.05f, 0.4f, -0.85f})) << nib;
    for (const char* glow : {"GLOW6", "GLOW11", "GLOW15"}) EXPECT_TRUE(IsHidden(glow)) << "he has taken " << glow;
}

TEST_F(HighWay, NibJumpsOffWhileXIsHeldAndANewPressCatchesAgain) {
    // The ordinary frames come first because nothing in these loops clears TwoRetraces once it is
    // set. With the order reversed, both rounds would run with the flag.
    for (const bool isSlow : {false, true})
        for (const auto getOn : {&HighWay::GetOnLine, &HighWay::GetOnCane, &HighWay::GetOnJack}) {
            if (isSlow) gData.GameFlags |= GameFlag::TwoRetraces;
            ASSERT_TRUE((this->*getOn)()) << nib;
            nib.Hold(Pad::X);
            nib.Press(Pad::A);
            play.Seconds(0.1f);
            EXPECT_TRUE(Mover()->IsInState(SP_JUMP)) << nib;
            nib.Release(Pad::X);
            // One frame has to pass with X up. Otherwise the game would see X held without a
            // break, and the catch below needs a new press.
            play.Frame();
            nib.Hold(Pad::X);
            EXPECT_TRUE(play.Until([&] { return Mover()->IsInState(SP_LANDING); }, Play::FramesIn(0.1f))) << nib;
            nib.LetGo();
            play.Seconds(1);
        }
}

TEST_F(HighWay, TheJackGivesWayAndSpringsBack) {
    ASSERT_TRUE(GetOnJack()) << nib;
    // GetOnJack() has to succeed first, because CurrentPointJump is followed here without a test
    // for null. The agent behind the spot's node is the jack itself, whose animation is checked
    // below.
    const Node_Z& node = *Mover()->CurrentPointJump->node.Get();
    const AnimatedAgent_Z& jack = *AgentCast<AnimatedAgent_Z>(node.GetAgent().Get());
    play.Seconds(0.6f);
    play.Look("jack");
    EXPECT_NEAR(nib.Position().y, 0.446f, 0.005f);

    Mover()->SetMyPos(nib.Position() + VEC3F_UP * 0.2f);
    // The spot is kept so that it can be put back once the state has been forced, before the next
    // frame runs. LANDPOINTJUMP then has a perch to bring him to.
    const ObjPointJump_G* spot = Mover()->CurrentPointJump;
    nib.Press(Pad::A);
    EXPECT_EQ(jack.GetPlayer().Get()->GetLayer(0).animation.Get(), jack.GetAnimation(1).Get());
    play.Seconds(0.16f);
    // The state LANDPOINTJUMP moves the hero onto a perch. Nothing in the game requests it, so the test sets it.
    Mover()->ForceCurrentState(LANDPOINTJUMP);
    Mover()->CurrentPointJump = spot;
    ASSERT_TRUE(Reaches(WAITPOINTJUMP, 30)) << nib;
    EXPECT_LT((nib.Position() - spot->GetPos()).GetNorm(), 0.02f);

    nib.Press(Pad::A);
    ASSERT_TRUE(nib.Rest()) << nib;
    play.Look("jack_again");
    EXPECT_GT(nib.Position().y, 0.44f) << "he comes down on the hat";
}

TEST_F(HighWay, JumpsAreAsHighAt60FramesASecondAsAt30) {
    // Both runs get ready and settle with the same frame length, and the one under test is set
    // only just before the jump. Forget() comes last, so that Highest() belongs to this jump. The
    // wait ends when JumpDescending is set, which is at the top and not at the landing.
    const auto heightOff = [&](const std::string& start, const std::string& retraces) {
        play.Run("SetFrame 2");
        EXPECT_TRUE(start == "the jack" ? GetOnJack() : (Begin(OpenFloor), true)) << nib;
        play.Seconds(1);
        play.Run("SetFrame " + retraces);
        play.Frame();
        nib.Forget();
        const f32 from = nib.Position().y;
        // Both branches have to be of type void, hence the cast of what Request() returns.
        start == "a raft's jump" ? void(Mover()->Request(RAFTEXITJUMP)) : nib.Press(Pad::A);
        EXPECT_TRUE(play.Until([&] { return Mover()->JumpDescending; })) << nib;
        return nib.Highest() - from;
    };
    for (const char* start : {"the floor", "the jack", "a raft's jump"})
        EXPECT_NEAR(heightOff(start, "0.83333"), heightOff(start, "1.66667"), 0.003f) << start;
}

TEST_F(HighWay, NibCatchesTheLedgeAndPullsHimselfUp) {
    Strip film(play, "ledge", 2);
    ASSERT_TRUE(HangAtLedge()) << nib;
    ASSERT_TRUE(nib.Rest());
    EXPECT_TRUE(nib.WentThrough({JUMP, GRAB, CLIMB, WAIT})) << nib;
    EXPECT_NEAR(nib.Position().y, 0.4f, 0.03f);
    EXPECT_GT(nib.Position().x, 2.8f);
}

TEST_F(HighWay, AHitKnocksNibOffTheLineAndTheCane) {
    for (const bool line : {true, false}) {
        ASSERT_TRUE(line ? GetOnLine() : GetOnCane()) << nib;
        Hit(CreatureEvent::Blow);
        ASSERT_TRUE(Reaches(IMPACT, 2));
        // The same field holds the line and the cane, so this one check shows for both that the
        // hit has made him let go.
        EXPECT_EQ(Mover()->CurrentRope, nullptr);
        ASSERT_TRUE(nib.Rest()) << nib;
        play.Seconds(3);
    }
}
