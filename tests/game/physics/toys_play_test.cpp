/*
 * Plays with the toys of the SHED level: a marble on its run, a tower of blocks, a chest that
 * blasts and a drum that the blast sets off. The tests follow sounds, sleep, explosions and the
 * return to the start after a reset. Tests with Nib or the chest run through play, while those
 * with added bodies step the physics directly.
 */
#include "Bodies.h"
#include "IT_BALL.h"
#include "Message_G.h"
#include "SampleDisc.h"
#include "Strip.h"
#include <gtest/gtest.h>

namespace {

constexpr s32 RollingSound = 116, ImpactSound = 117;

struct Toys : testing::Test {
    LevelPlay play{"SHED"};
    // Nib is built from play, so he has to be declared after it.
    Hero nib{play};
};

TEST_F(Toys, TheMarbleRollsDownItsRunAndNibPushesIt) {
    PhysicObj_G& marble = BodyOf("MARBLE");
    IT_BALL& ball = *AgentCast<IT_BALL>(marble.GetItem());
    nib.PutAt({-2.2f, 0, -0.2f}, {-0.1f, 0, 1});
    ball.Teleport();
    EXPECT_GT(marble.GetPos().y, 0.45f);
    {
        Strip film(play, "marble", 5);
        EXPECT_TRUE(play.Until([&] { return ball.GetSoundIsPlaying(ImpactSound); }, Play::FramesIn(0.6f)))
            << "the marble is heard when it lands";
        EXPECT_TRUE(play.Until([&] { return marble.GetPos().z < 0.9f; })) << marble.GetPos().z;
        EXPECT_TRUE(ball.GetSoundIsPlaying(RollingSound));
        // A marble that rolls without sliding has a spin times radius equal to its speed. The
        // margin of 0.2 allows some slip.
        EXPECT_NEAR(marble.State.RotSpeed.GetNorm() * marble.Radius, marble.State.Speed.GetNorm(), 0.2f);
        EXPECT_TRUE(play.Until([&] { return marble.State.Speed.GetNorm() < 0.05f; }));
    }
    EXPECT_NEAR(marble.GetPos().z, -0.615f, 0.1f) << "the marble rests at the stop";
    EXPECT_TRUE(BodyOf("BLOCK3").Asleep) << "the marble has passed far enough from the tower";

    marble.ResetAndSetPos({-0.5f, 0.06f, 0});
    nib.PutAt({-0.5f, 0, -0.5f});
    nib.Steer(VEC3F_FRONT);
    EXPECT_TRUE(play.Until([&] { return marble.GetPos().z > 0.6f; })) << nib;
    EXPECT_LT(nib.Position().z, marble.GetPos().z);

    // A body that hits a creature hard makes a sound. No class of bodies reports such hits yet, so the test does.
    marble.LastSoundVolume = marble.ImpactStrength = 0;
    // The other impact strength was cleared just before, so the full volume can come from the hit
    // on the creature alone.
    marble.CreatureImpact = 20;
    marble.ExitIntegrator(PhysicsFrame);
    EXPECT_EQ(marble.LastSoundVolume, 1);
}

TEST_F(Toys, TheChestsBlastThrowsTheBlocksAndLightsTheDrumAndAResetPutsAllBack) {
    PhysicObj_G &top = BodyOf("BLOCK3"), &drum = BodyOf("DRUM");
    nib.PutAt({-1.65f, 0, -0.7f});
    play.Look("toys");
    const Vec3f stacked = top.GetPos();
    EXPECT_NEAR(stacked.y, 0.5f, 0.04f);
    EXPECT_NEAR(top.Mass, 4.05f, 0.001f);
    EXPECT_TRUE(Physics().GetGroupOf(top)->Asleep);
    EXPECT_TRUE(top.AgentActive) << "the block is drawn";

    // The message makes the chest blast. The top block waking up is the first sign of it, and the
    // times below count from there.
    nib.Agent().Send(msg_transform, FindNode("CHEST")->GetAgent().Get());
    ASSERT_TRUE(play.Until([&] { return !top.Asleep; }, 30));
    {
        Strip film(play, "blast", 2);
        play.Seconds(0.3f);
        EXPECT_FALSE(drum.Exploded);
        // The command switches the pause on and, when it is run again, off. In between, the block
        // must keep exactly the same position, although it was flying.
        ASSERT_TRUE(play.Run("PauseTheDynamics"));
        const Vec3f held = top.GetPos();
        play.Frames(3);
        EXPECT_EQ(top.GetPos(), held);
        ASSERT_TRUE(play.Run("PauseTheDynamics"));
        play.Seconds(0.4f);
        // The drum goes off with a delay: it was still whole 0.3 s after the block woke, and has
        // exploded 0.4 s of play later.
        EXPECT_TRUE(drum.Exploded);
        play.Seconds(1);
    }
    EXPECT_EQ(FindNode("DRUM")->GetObjectDatas()->GetDfltColor().a, 0) << "its remains are seen in its place";
    // The marble never sleeps, and keeps awake whatever comes to rest beside it. So it is taken away.
    BodyOf("MARBLE").ExitSleepItem();
    // Gives the bodies up to 30 s to come to rest, and stops early once both sleep.
    for (s32 i = 0; i < 30 && !(top.Asleep && drum.Asleep); ++i) StepPhysics(1);
    EXPECT_TRUE(top.Asleep && drum.Asleep);
    // The block began at about 0.5 on top of the tower. Below 0.35 it has come down from there,
    // and above 0.05 it hasn't sunk into the floor.
    EXPECT_LT(top.GetPos().y, 0.35f);
    EXPECT_GT(top.GetPos().y, 0.05f);
    play.Look("toys_thrown");

    ASSERT_TRUE(play.Run("ResetGame 1"));
    play.Frames(5);
    EXPECT_LT((top.GetPos() - stacked).GetNorm(), 0.001f);
    EXPECT_FALSE(drum.Exploded);
    EXPECT_EQ(drum.Life, 1);
    EXPECT_EQ(FindNode("DRUM")->GetObjectDatas()->GetDfltColor().a, 1);
}

TEST_F(Toys, ABodyThatExplodesOnTouchDoesSoNearACreature) {
    nib.PutAt({0, 0, -2.2f});
    PhysicObj_G &mine = AddBody("BLOCK", {0, 0.1f, -1.95f}), &far = AddBody("BLOCK", {1, 0.1f, -2.2f});
    // Both blocks get the same settings, so the distance decides: one is 0.25 from Nib and the
    // other 1.
    for (PhysicObj_G* body : {&mine, &far}) body->ExplodeOnContact = body->ExploTouch = true;
    StepPhysics(0.1f);
    EXPECT_TRUE(mine.Exploded);
    EXPECT_FALSE(far.Exploded);
}

TEST_F(Toys, ABodyWithoutAReplacementIsGoneAfterItsExplosion) {
    PhysicObj_G& bomb = AddBody("BLOCK", BodyOf("BLOCK3").GetPos() + VEC3F_UP * 0.4f);
    bomb.ExplodeOnContact = true;
    bomb.ExplosionStrength = -0.01f; // its blast pulls
    for (s32 i = 0; i < 60 && !bomb.Exploded; ++i) StepPhysics(PhysicsFrame);
    // The explosion itself takes one step, and one more lets the body be hidden and leave its
    // group.
    StepPhysics(PhysicsFrame);
    EXPECT_TRUE(bomb.IsNodeFlag(NodeFlag::Hidden));
    EXPECT_EQ(bomb.GroupIndex, 0);
    // The blast leaves a force field behind. The two points have no radius, so its edge lies
    // between 0.7 and 0.8 above the bomb.
    EXPECT_TRUE(Physics().DoesTouchForceField({bomb.GetPos() + VEC3F_UP * 0.7f, 0}));
    EXPECT_FALSE(Physics().DoesTouchForceField({bomb.GetPos() + VEC3F_UP * 0.8f, 0}));
}

} // namespace
