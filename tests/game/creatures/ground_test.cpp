// Creatures on floors, ramps, steps and lifts, against walls, and over nothing.
#include "AtticWithPegs.h"
#include "Flags_G.h"
#include "States_G.h"
#include "Steering.h"

using Ground = AtticWithPegs;

TEST_F(Ground, TheHeroStaysOnTheGroundOfARampAndDoesntSlide) {
    const auto onTheBoard = [&] {
        const Vec3f at = nib.Position();
        EXPECT_TRUE(mover.IsOnGround()) << nib;
        // The board rises by 0.364 for each unit of z and has a height of 0.15 at its middle. The
        // floor and the basket limit it: at z = -2.55 the formula gives about -0.05, so 0 counts,
        // and at -1.2 it gives about 0.45, so 0.3 counts.
        EXPECT_NEAR(at.y, Clamp(0.15f + (at.z - MiddleOfBoard.z) * 0.364f, 0.0f, 0.3f), 0.002f) << nib;
    };
    nib.PutAt(FootOfBoard);
    nib.SteerTo(OnBasket);
    During(0.9f, onTheBoard);
    ASSERT_TRUE(nib.Rest());
    EXPECT_NEAR(nib.Position().y, 0.3f, 0.002f);
    nib.SteerTo(FootOfBoard);
    During(0.7f, onTheBoard);

    ASSERT_TRUE(nib.Rest());
    // He looks across the slope, so a pull downhill could both move and turn him.
    nib.PutAt(MiddleOfBoard, {0.8f, 0, 0.6f});
    play.Seconds(0.4f);
    const Vec3f stood = nib.Position(), front = nib.Front();
    play.Seconds(2);
    EXPECT_LT((nib.Position() - stood).GetNorm(), 1e-5f);
    EXPECT_NEAR(YawBetween(front, nib.Front()), 0, 1e-4f);
}

TEST_F(Ground, TheHeroRunsUpLowStepsButNotUpTheBasket) {
    nib.PutAt({-2.2f, 0, -1.8f});
    ASSERT_TRUE(nib.WalkTo({-2.2f, 0, -1.05f})) << nib;
    EXPECT_NEAR(nib.Position().y, 0.06f, 0.002f);
    EXPECT_FALSE(nib.WentThrough({State::FALL})) << nib;

    nib.PutAt({-2.6f, 0, -1.2f}, VEC3F_LEFT);
    nib.Steer(VEC3F_LEFT);
    ASSERT_TRUE(play.Until([&] { return mover.WallHitThisFrame; })) << nib;
    EXPECT_THAT(mover.LastWallNormal, IsAt(1, 0, 0));
    During(0.5f, [&] { EXPECT_NEAR(nib.Position().x, -2.74f, 0.002f); });
    EXPECT_NEAR(nib.Position().y, 0, 0.002f);
}

TEST_F(Ground, AWallDoesntSlowTheHeroDownAlongIt) {
    // He moves along the side of the landing. This wall consists of many faces, and none of them may slow him down.
    nib.PutAt({2.73f, 0, -0.6f}, VEC3F_RIGHT);
    // Mostly into the wall, with a small part along it. The wall stops the first part but must
    // leave him his whole speed along Z.
    nib.Steer({0.95f, 0, 0.3f});
    play.Seconds(0.3f);
    f32 before = nib.Position().z;
    During(0.8f, [&] {
        EXPECT_NEAR(nib.Position().z - before, mover.TotalSpeed.z * Dt, 2e-4f);
        before = nib.Position().z;
    });
}

TEST_F(Ground, WaterThatTheHeroHasLeftDoesntLiftHim) {
    nib.PutAt({-2.2f, 0.5f, -1.8f});
    // As if he had just been in water 0.3 deep, although he is in the air. The old depth must not
    // hold him up.
    mover.GroundFlags = FlagsOf(GroundMaterial::Water);
    mover.SetDepthOrigin(0.3f);
    mover.SetDepthValue(0.3f);
    EXPECT_TRUE(play.Until(nib.IsOnGround(), 30)) << nib;
}

TEST_F(Ground, TheHeroStaysOnARisingLift) {
    const Node_Z& lift = *FindNode("LIFT");
    nib.PutAt(Place("LIFT") + Vec3f(0, 0.0625f, 0));
    play.Frames(2);
    During(2.2f, [&] {
        EXPECT_THAT(nib.Position(), IsAt(lift.GetWorldTranslation() + Vec3f(0, 0.0625f, 0)));
        EXPECT_LT(nib.Mover().EffectiveSpeed.GetNorm(), 0.01f) << "the lift's speed isn't his own";
        EXPECT_EQ(nib.GetState(), State::WAIT);
    });
    // He stands 0.0625 above the lift's place, so the lift itself is now at 0.5625.
    EXPECT_NEAR(nib.Position().y, 0.625f, 0.002f);

    nib.PutAt(OpenFloor);
    EXPECT_TRUE(play.Until([&] { return lift.GetWorldTranslation().y < 0.07f; })) << "the lift comes back for him";

    nib.PutAt(Place("LIFT") + Vec3f(0, 0.0625f, 0));
    // He is taken off while the lift is still moving, so its speed would show if he kept it.
    ASSERT_TRUE(play.Until([&] { return nib.Position().y > 0.2f; }));
    nib.PutAt(OpenFloor);
    play.Frame();
    EXPECT_LT(nib.Mover().EffectiveSpeed.GetNorm(), 0.01f) << "the lift's speed doesn't stay with him";
}

TEST_F(Ground, WithoutAnyGroundBelowTheHeroHangsInTheAirAndHisStateWaits) {
    nib.PutAt({6, 1, 0});
    play.Frames(2);
    const f32 time = mover.TimeInState;
    play.Seconds(0.5f);
    EXPECT_THAT(nib.Position(), IsAt(6, 1, 0));
    // Exactly the same time, although half a second has passed: his state doesn't run while there
    // is no ground.
    EXPECT_EQ(mover.TimeInState, time);

    nib.PutAt(OpenFloor + VEC3F_UP);
    play.Frames(2);
    EXPECT_NEAR(mover.GroundDist, mover.Position.y, 1e-3f);
    EXPECT_TRUE(play.Until(nib.Stands())) << nib;
}

TEST_F(Ground, APlaceThatIsSetForTheNextStepIgnoresCollisions) {
    const Vec3f halfInTheBasket = {-2.78f, 0, -1.2f};
    ColSphereResults contacts;
    ASSERT_TRUE(mover.DoesPositionCollide(halfInTheBasket, contacts));
    EXPECT_EQ(contacts[0].Node, FindNode("BASKET"));
    EXPECT_FALSE(mover.DoesPositionCollide(nib.Position(), contacts));
    EXPECT_TRUE(mover.Node->HasFlag(NodeFlag::Collides));

    mover.SetMyFuturePos(halfInTheBasket);
    // The first frame takes the place as it is. In the next one, collisions count again and push
    // him 0.04 out of the basket, from x = -2.78 to -2.74.
    play.Frame();
    EXPECT_THAT(nib.Position(), IsAt(halfInTheBasket));
    EXPECT_EQ(nib.Speed(), 0) << "being put somewhere gives him no speed";
    play.Frame();
    EXPECT_THAT(nib.Position(), IsAt(-2.74f, 0, -1.2f));
}

TEST_F(Ground, TheHeroTurnsToAPointBehindHimAtHisTurnSpeed) {
    mover.TurnSpeed = 3;
    mover.SetPositionToFace(nib.Position() - nib.Front());
    const Vec3f front = nib.Front();
    play.Frames(10);
    // 3 radians per second over 10 frames make 3 * 10 / 60 = 0.5 radians. The half turn takes 3.14
    // / 3 = 1.05 seconds in all, so the second allowed below is enough for the rest.
    EXPECT_NEAR(Abs(YawBetween(front, nib.Front())), 3 * 10 * Dt, 0.01f);
    ASSERT_TRUE(play.Until([&] { return !mover.FacingPosition; }, Play::FramesIn(1)));
    EXPECT_THAT(nib.Front(), IsAt(-front));
}

TEST_F(Ground, APegFallsStraightDownAndThenSeldomTestsCollisions) {
    CreaturesMove_G& peg = Peg("PEG1");
    nib.PutAt({-2.6f, 0, -2.7f}, VEC3F_LEFT);
    const Vec3f home = peg.GetPos();
    peg.SetMyFuturePos(home + Vec3f(0, 0.3f, 0));
    peg.SetRunForce(VEC3F_FRONT * 0.3f);
    play.Frame();
    // It is pushed forward while it falls, and still has to come down without any movement to the
    // side.
    peg.SetRunForce(VEC3F_FRONT);
    play.Seconds(0.12f);
    EXPECT_LT(peg.GetPos().y, 0.29f);
    EXPECT_LT((peg.GetPos() - home).HGetNorm(), 1e-4f);
    peg.SetRunForce(VEC3F_NULL);

    ASSERT_TRUE(play.Until([&] { return peg.StillTime > 1; }));
    s32 collided = 0;
    During(2.2f, [&] {
        collided += peg.HasFlag(MoverFlag::HitsWorld);
        EXPECT_TRUE(peg.IsOnGround());
        EXPECT_EQ(peg.CurrentState, State::WAIT);
        EXPECT_THAT(peg.GetPos(), IsAt(home));
    });
    // The 2.2 seconds have 132 frames, so a creature that stands still tests collisions about
    // twice a second.
    EXPECT_THAT(collided, testing::AllOf(testing::Ge(3), testing::Le(5)));
}

TEST_F(Ground, OnlyTheTwentyNearestCreaturesAreDrawnAndRun) {
    CreaturesMove_G& peg = Peg("PEG1");
    // 21 comes first, so that with 20 the creature also has to be shown and run again. No frame
    // runs in between that could change its rank.
    for (s32 rank : {21, 20}) {
        peg.CloseEnemyNb = rank;
        peg.PermanentUpdate(1.2f);
        peg.Agent->Restore();
        EXPECT_EQ(peg.Node->GetObjectDatas()->HasFlag(ObjectDataFlag::Hidden), rank > 20);
        EXPECT_EQ(peg.IsActive(), rank <= 20);
    }
}
