// The springs that lead to the shed's loft, its trapdoor, and the plumb lines below it.
#include "IT_Bumper.h"
#include "PLTF02_GROUP.h"
#include "Restage.h"
#include "ScriptExternals_G.h"
#include "ScriptManager_G.h"
#include "ThingPlay.h"

using enum MOVE_STATES;

namespace {

struct Springs : ShedPlay {
    // The height of a spring's top when nobody presses it down.
    static constexpr f32 Top = 0.08f;

    // Lets go of the controls and drops him from 0.2 above the spring. Forget comes last, so that
    // WentThrough and Highest tell only of what follows.
    void DropOnto(const char* spring) {
        nib.LetGo();
        nib.PutAt(Place(spring) + VEC3F_UP * 0.2f, {1, 0, 0});
        nib.Forget();
    }
    f32 FullHeight() const { return Mover()->GetPlayerPP(Slot::BumperJumpHeight); }
    // Once he descends, the peak of the jump is behind him, and Highest can be compared with the
    // expected height.
    bool ComesDown() {
        return play.Until([&] { return nib.GetState() == BUMPERSJUMP && Mover()->JumpDescending; });
    }
};

TEST_F(Springs, APlainSpringThrowsTheHeroAgainAndAgainAndOntoTheLoft) {
    BeginBefore("SPRING1", 0.45f);
    play.Look("loft");
    Strip film(play, "spring", 4);
    nib.Press(Pad::A);
    nib.SteerTo("SPRING1", 0.6f);
    ASSERT_TRUE(Reaches(BUMPERSLINK)) << nib;
    nib.LetGo();
    ASSERT_TRUE(ComesDown());
    EXPECT_TRUE(nib.WentThrough({BUMPERSLINK, BUMPERSEJECT, BUMPERSJUMP})) << nib;
    EXPECT_NEAR(nib.Highest(), FullHeight(), 0.1f);

    // Tells how far the spring's eject animation has run since its action at the link bone, or -1
    // as long as that action is still to come.
    const auto shareAfterTheThrow = [] {
        return GetPercentAfterAction(*AgentOf<IT_Bumper>(FindNode("SPRING1")), Anim::SpringEject, BoneId::Link);
    };
    ASSERT_TRUE(Reaches(BUMPERSEJECT));
    EXPECT_EQ(shareAfterTheThrow(), -1);
    ASSERT_TRUE(Reaches(BUMPERSJUMP));
    // This accepts 0 to 0.5, and so rules out the -1 from before the throw.
    EXPECT_NEAR(shareAfterTheThrow(), 0.25f, 0.25f);
    // He has been thrown straight up with the stick released. He is steered sideways only near the
    // height of the loft, whose floor is at 0.775.
    ASSERT_TRUE(play.Until([&] { return nib.Position().y > 0.6f; })) << nib;
    nib.Steer({1, 0, 0});
    ASSERT_TRUE(Reaches(RUN) && nib.Rest()) << nib;
    EXPECT_NEAR(nib.Position().y, 0.775f, 0.01f);
}

TEST_F(Springs, AnInstantSpringNeverHoldsTheHero) {
    DropOnto("SPRING2");
    ASSERT_TRUE(ComesDown()) << nib;
    // Two separate questions, because one list with both states would ask whether he went through
    // them in sequence.
    EXPECT_FALSE(nib.WentThrough({BUMPERSLINK}) || nib.WentThrough({BUMPERSEJECT})) << nib;
    EXPECT_NEAR(nib.Highest(), Top + FullHeight(), 0.1f);
}

TEST_F(Springs, AChargedSpringThrowsHigherWhenTheButtonIsHeldLonger) {
    DropOnto("SPRING3");
    ASSERT_TRUE(nib.Rest()) << nib;
    // The drop began 0.2 above the spring. Had that height stayed on record, it would count
    // towards the highest point of the weak jump below.
    nib.Forget();
    nib.Press(Pad::X);
    ASSERT_TRUE(ComesDown()) << nib;
    EXPECT_LT(nib.Highest(), Top + 0.25f * FullHeight());
    ASSERT_TRUE(nib.Rest()) << nib;

    nib.Hold(Pad::X);
    play.Seconds(1);
    EXPECT_EQ(nib.GetState(), BUMPERSLINK);
    // While the button is held, he stays linked and the spring sinks under him by more than 0.04.
    EXPECT_LT(nib.Position().y, Top - 0.04f);
    nib.LetGo();
    ASSERT_TRUE(ComesDown()) << nib;
    EXPECT_NEAR(nib.Highest(), FullHeight(), 0.1f);
    // The health is read before the landing, as a fall from the full height must not cost any.
    const s32 health = Health();
    ASSERT_TRUE(nib.Rest());
    EXPECT_EQ(Health(), health);
}

TEST_F(Springs, ASpringPullsAJumpAsFastAt60FramesASecondAsAt30) {
    // The value of SetFrame is the length of a frame in fiftieths of a second: 50 / 60 = 0.83333
    // and 50 / 30 = 1.66667. Each call sets the frame, place and state anew, so it doesn't matter
    // which argument is evaluated first.
    const auto pullWith = [&](const char* frame) {
        play.Run(frame);
        nib.PutAt(Place("SPRING3") + Vec3f(-0.22f, 0.05f, 0), {1, 0, 0});
        Mover()->ForceCurrentState(JUMP);
        EXPECT_TRUE(play.Until([&] { return Mover()->TotalSpeed.x > 0; })) << nib;
        return Mover()->TotalSpeed.x;
    };
    EXPECT_NEAR(pullWith("SetFrame 0.83333"), pullWith("SetFrame 1.66667"), 0.01f);
}

TEST_F(Springs, ASpringWithoutALinkThrowsTheHeroFromWhereHeStands) {
    // He uses SPRING1 first, so that there is an earlier spring he could wrongly be drawn to.
    DropOnto("SPRING1");
    ASSERT_TRUE(Reaches(BUMPERSJUMP));
    // The trapdoor takes over the text of SPRING1 before it is recast, as the new agent is to be
    // set up from it.
    FindNode("TRAPDOOR")->SetUserDefine(FindNode("SPRING1")->GetUserDefine());
    Recast<IT_Bumper>("TRAPDOOR");
    DropOnto("TRAPDOOR");
    ASSERT_TRUE(ComesDown()) << nib;
    EXPECT_TRUE(nib.WentThrough({BUMPERSLINK, BUMPERSJUMP})) << nib;
    EXPECT_LT(nib.DistanceTo("TRAPDOOR"), 0.05f) << "he isn't drawn to the spring that he used before";
}

TEST_F(Springs, TheCatapultThrowsTheHeroOntoTheBenchOrDropsHimBesideIt) {
    DropOnto("SPRING4");
    ASSERT_TRUE(nib.Rest());
    {
        Strip film(play, "catapult");
        // The button stays down, and the catapult throws him all the same, whereas SPRING3 holds
        // him until it is released.
        nib.Hold(Pad::X);
        ASSERT_TRUE(Reaches(BUMPERSJUMP) && nib.Rest()) << nib;
    }
    EXPECT_LT((nib.Position() - Place("DESTINATION").Where()).GetNorm(), 0.2f) << nib;

    DropOnto("SPRING4");
    ASSERT_TRUE(nib.Rest());
    nib.Hold(Pad::X);
    ASSERT_TRUE(Reaches(BUMPERSLINK));
    Mover()->Request(BUMPERSCANCEL);
    ASSERT_TRUE(Plays(Anim::BumperCancelLand) && nib.Rest()) << nib;
    EXPECT_LT(nib.DistanceTo("CANCEL"), 0.15f) << nib;

    // In the state BUMPERSCANCEL, the catapult throws the hero to its node CANCEL, right beside it. With this text, he
    // flies there in a higher and slower arc.
    Rewritten<IT_Bumper>("SPRING4", "BUMPER_CATAPULTE;HEIGHT_CANCEL 0.6;COEF_SPEED_CANCEL 0.5");
    DropOnto("SPRING4");
    ASSERT_TRUE(nib.Rest());
    nib.Hold(Pad::X);
    ASSERT_TRUE(Reaches(BUMPERSLINK));
    Mover()->Request(BUMPERSCANCEL);
    // He was at rest on the catapult, so only the throw can bring him above 0.5. The text asks for
    // a height of 0.6.
    EXPECT_TRUE(play.Until([&] { return nib.Position().y > 0.5f; }, 60)) << nib;
    ASSERT_TRUE(Plays(Anim::BumperCancelLand) && nib.Rest()) << nib;
    EXPECT_LT(nib.DistanceTo("CANCEL"), 0.15f) << nib;
}

TEST_F(Springs, ASpringLetsTheHeroGoAfterAHitOrWhenItIsRemoved) {
    DropOnto("SPRING1");
    ASSERT_TRUE(Reaches(BUMPERSLINK));
    Hit(CreatureEvent::CaughtInChase);
    play.Frame();
    EXPECT_NE(nib.GetState(), BUMPERSLINK);
    EXPECT_FALSE(Mover()->GetSupportNode().IsValid());
    ASSERT_TRUE(nib.Rest()) << nib;

    DropOnto("SPRING1");
    ASSERT_TRUE(Reaches(BUMPERSLINK));
    nib.Agent().GetGame().Get()->UnRegisterFromGame(FindNode("SPRING1")->GetAgent());
    EXPECT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(Mover()->GetSupportNode().IsValid());
    // He was dropped right onto SPRING1, so getting SPRING2 as the nearest shows that the removed
    // spring is no longer considered.
    EXPECT_EQ(IT_Bumper::GetNearestBumper(nib.Position()), &AgentOn<IT_Bumper>("SPRING2"));
}

TEST_F(Springs, ASpringThatIsHiddenWhileItIsChargedLetsTheHeroGo) {
    DropOnto("SPRING3");
    ASSERT_TRUE(nib.Rest());
    nib.Hold(Pad::X);
    ASSERT_TRUE(Reaches(BUMPERSLINK));
    // The button is still held, so it isn't its release that frees him.
    FindNode("SPRING3")->Hide(true);
    EXPECT_TRUE(nib.Rest()) << nib;
}

using Loft = ShedPlay;

TEST_F(Loft, TheTrapdoorCarriesTheHeroForASecondAndThenWorksAgain) {
    const auto isSolid = [] { return FindNode("TRAPDOOR")->HasFlag(NodeFlag::Collides); };
    for (s32 round = 0; round < 2; ++round) {
        Begin(Place("TRAPDOOR") + VEC3F_BACK * 0.5f);
        Strip film(play, "trapdoor");
        nib.PutAt("TRAPDOOR");
        // After 0.9 seconds he still stands at the loft's height, and after 1.8 seconds he has
        // fallen well below it.
        play.Seconds(0.9f);
        EXPECT_GT(nib.Position().y, 0.77f);
        play.Seconds(0.9f);
        EXPECT_LT(nib.Position().y, 0.4f) << nib;
        // The second round ends with the trapdoor open, so that the reset below has something to
        // close. It gets 3 frames for it, where the trapdoor alone may take up to 3.4 seconds.
        if (round == 1) break;
        Begin(Place("TRAPDOOR") + VEC3F_BACK * 0.5f);
        EXPECT_FALSE(isSolid());
        ASSERT_TRUE(play.Until(isSolid, Play::FramesIn(3.4f)));
        play.Seconds(0.8f);
    }
    ASSERT_TRUE(play.Run("ResetGame 1"));
    EXPECT_TRUE(play.Until(isSolid, 3));
}

TEST_F(Loft, NibGetsOutOfTheGapBesideTheTrapdoor) {
    for (bool hammers : {false, true}) {
        nib.PutAt({2.94f, 0.775f, -0.71f});
        ASSERT_TRUE(Reaches(DEGAGJUMP)) << nib;
        // Until asks this in each frame, so with hammers set the button is pressed again and
        // again.
        const auto getsOut = [&] {
            if (hammers) nib.Press(Pad::A);
            return nib.Mover().IsOnGround();
        };
        EXPECT_TRUE(play.Until(getsOut)) << nib << (hammers ? " pressing the jump button" : "");
    }
}

TEST_F(Loft, APlumbLineThatWasOutOfSightSwingsInStep) {
    const auto player = [](const char* node) { return AgentOn<PLTF02_GROUP>(node).GetPlayer().Get(); };
    // The value is static and outlives the level, so loading SHED again must not let it set the
    // pace of the lines.
    PLTF02_GROUP::animDefaultDuration = 7; // as an earlier level may have left it
    ASSERT_TRUE(play.Seconds(3) && play.GoTo("SHED"));
    Begin({0.5f, 0, -0.7f}, {-1, 0, 0});
    play.Seconds(0.7f);
    ASSERT_FALSE(player("PENDULUM1")->IsActive());
    Begin({0.5f, 0, -0.7f}, {1, 0, 0});
    play.Seconds(0.3f);
    for (const char* line : {"PENDULUM1", "PENDULUM2"}) {
        ASSERT_TRUE(player(line)->IsActive());
        // The remainder is the distance to the nearest multiple of the 2 second period, from -1 to
        // 1. A difference of 3.98 gives -0.02 and passes, where a plain modulo would give 1.98.
        EXPECT_NEAR(std::remainder(player(line)->GetCurTime(0) - ScriptMgr().GetPlatformClock(), 2.0f), 0, 0.05f);
    }
}

} // namespace
