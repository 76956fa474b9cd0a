// Movements that are added to a creature's animation, and some that only the hero has.
#include "AtticWithPegs.h"
#include "Bones_G.h"
#include "CreaturesBoneManip.h"
#include "GameParticleMgr_G.h"
#include "SoundManager_Z.h"
#include "Steering.h"
#include "Strip.h"

struct Posing : AtticWithPegs {
    /// An axis of one of Nib's bones, in the world.
    Vec3f Axis(s32 bone, const Vec3f& axis) const {
        // The bone's rotation is relative to the creature, so the creature's own rotation is
        // applied on top of it.
        return mover.GetRot() * BoneOf(mover, bone).GetWorldRotation() * axis;
    }
    /// How far his head is turned on his shoulders; positive towards his left.
    f32 HeadYaw() const { return YawBetween(Axis(Bone::Spine, VEC3F_FRONT), Axis(Bone::Neck, VEC3F_FRONT)); }
};

TEST_F(Posing, ABoneIsTurnedForOneFrameByTheWantedShare) {
    CreaturesBoneManip& bones = *nib.Agent().GetBoneManip();
    // The bones are brought to their plain pose before measuring. No frame is played in this test,
    // so the animation stands still and each difference comes from the calls below.
    bones.Update(Dt);
    Skel_Z::Of(mover.Node)->Update();
    const Vec3f pelvis = Axis(Bone::Pelvis, VEC3F_FRONT), spine = Axis(Bone::Spine, VEC3F_FRONT);
    const Vec3f hips = BoneOf(mover, BoneId::Hips).GetWorldTranslation();

    // A turn of 1 with a share of 0.5 gives 0.5. The next call adds 0.3 with its full share, so
    // turns within a frame add up to 0.8.
    bones.ChangeBoneRotation(Bone::Pelvis, YawRotation(1), 0.5f);
    EXPECT_NEAR(YawBetween(pelvis, Axis(Bone::Pelvis, VEC3F_FRONT)), 0.5f, 0.02f);
    bones.ChangeBoneRotation(Bone::Pelvis, YawRotation(0.3f), 1);
    EXPECT_NEAR(YawBetween(pelvis, Axis(Bone::Pelvis, VEC3F_FRONT)), 0.8f, 0.02f);
    bones.ChangeBoneRotation(Bone::Spine, YawRotation(1), 1);
    EXPECT_THAT(Axis(Bone::Spine, VEC3F_FRONT), IsAt(spine)) << "this bone can't be turned";
    bones.ShiftBone(BoneId::Hips, VEC3F_UP);
    // The hips are shifted twice so that the next update has to take back the whole sum and not
    // just the last shift.
    bones.ShiftBone(BoneId::Hips, VEC3F_UP);

    bones.Update(Dt);
    Skel_Z::Of(mover.Node)->Update();
    EXPECT_THAT(Axis(Bone::Pelvis, VEC3F_FRONT), IsAt(pelvis));
    EXPECT_THAT(BoneOf(mover, BoneId::Hips).GetWorldTranslation(), IsAt(hips));
}

TEST_F(Posing, OnARampTheHeroTiltsHisPelvisAndNoFootSinksIn) {
    // The normal of the board, which is tilted by about 20 degrees: 0.94 is the cosine and 0.342
    // the sine.
    const Vec3f normal = {0, 0.94f, -0.342f};
    nib.PutAt(MiddleOfBoard, VEC3F_RIGHT); // across: one foot is higher up the slope
    play.Seconds(0.5f);
    play.Look("ramp");
    // The product of two directions is the cosine of the angle between them, so 0.995 allows the
    // pelvis to be off the normal by less than 6 degrees.
    EXPECT_GT(Axis(Bone::Pelvis, VEC3F_UP) * normal, 0.995f);
    for (s32 foot : {Bone::LeftFoot, Bone::RightFoot}) {
        const Vec3f ankle = mover.Node->GetWorldMatrix() * BoneOf(mover, foot).GetWorldTranslation();
        // Along the normal this is the height of the ankle above the board. Both feet must have
        // nearly the same, 0.007 to 0.015, although one stands higher up the slope.
        EXPECT_NEAR((ankle - nib.Position()) * normal, 0.011f, 0.004f);
    }

    nib.Press(Pad::A);
    // The tilt has to be gone as soon as he jumps, since there is no slope under his feet to
    // follow.
    EXPECT_EQ(mover.PelvisWeight, 0) << nib;
}

TEST_F(Posing, TheHeroLooksAndLeansIntoACurve) {
    nib.PutAt({0.9f, 0, -2});
    nib.Steer(VEC3F_FRONT);
    play.Seconds(0.6f);
    // Running straight ahead gives no lean, so what is measured below comes from the curve alone.
    EXPECT_NEAR(mover.RunLean, 0, 0.01f);

    Strip film(play, "curve", 1);
    f32 lean = 0, look = 0;
    nib.Steer(VEC3F_RIGHT);
    During(0.4f, [&] {
        // Up crossed with his front points to the side he turns to, which is +x when he faces +z.
        // The product is therefore the sine of his lean into the curve, and would be negative if
        // he leaned outwards.
        lean = Max(lean, Axis(BoneId::Hips, VEC3F_UP) * (VEC3F_UP ^ nib.Front()));
        look = Max(look, HeadYaw());
        EXPECT_LE(Abs(mover.RunLean), 0.2f);
    });
    EXPECT_GT(lean, 0.08f);
    EXPECT_GT(look, 0.3f);
}

TEST_F(Posing, TheHeroLooksAtATallCreatureCloseAhead) {
    // The second peg is sent away, so that only the first can draw his look.
    Peg("PEG2").SetMyFuturePos({3, 0, 3});
    const struct {
        f32 distance, bearing, look;
    } cases[] = {{0.5f, 0.5f, 0.5f}, {0.5f, -1.3f, -0.75f}, {0.5f, 2, 0}, {2.8f, 0.5f, 0.5f}, {3.2f, 0.5f, 0}};
    for (const auto& [distance, bearing, look] : cases) {
        nib.PutAt({-1, 0, -2});
        Peg("PEG1").SetMyFuturePos(nib.Position() + YawRotation(bearing) * VEC3F_FRONT * distance);
        // The head turns gradually, so it gets 0.7 seconds to arrive.
        play.Seconds(0.7f);
        if (look < 0) play.Look("head");
        EXPECT_NEAR(HeadYaw(), look, 0.12f) << distance << " away, at " << bearing;
    }
}

TEST_F(Posing, TheHeroIgnoresAHiddenFigure) {
    nib.PutAt({-1, 0, -2});
    Peg("PEG1").SetMyFuturePos(nib.Position() + Vec3f(0.3f, 0, 0.5f));
    play.Seconds(0.3f);
    // The look must be fully on first, or its end after the hiding would show nothing.
    EXPECT_EQ(mover.HeadLookWeight, 1);
    FindNode("PEG1")->Hide(true);
    play.Seconds(0.3f);
    EXPECT_LE(mover.HeadLookWeight, 0);
}

TEST_F(Posing, AHeadThatIsTurnedAtRestIsNotTurnedAgain) {
    constexpr f32 AtRest = 0.5f;
    // This changes the rest pose of the skeleton itself. The peg stands at the same angle of 0.5,
    // so if the look were simply added to the rest pose, the head would end at 1.
    BoneNode_Z& neck = *Skel_Z::Of(mover.Node)->GetOrgBoneNode(Bone::Neck);
    neck.SetRotation(YawRotation(AtRest));
    neck.SetRotInWorld(YawRotation(AtRest));
    nib.PutAt({-1, 0, -2});
    Peg("PEG1").SetMyFuturePos(nib.Position() + YawRotation(AtRest) * VEC3F_FRONT * 0.5f);
    play.Seconds(0.7f);
    // The full weight shows that he does look at the peg, and that the right angle isn't just the
    // rest pose of a head left alone.
    EXPECT_EQ(mover.HeadLookWeight, 1);
    EXPECT_NEAR(HeadYaw(), AtRest, 0.05f) << "he faces the peg anyway";
}

TEST_F(Posing, AnyCreatureCanTurnItsHeadToTheHero) {
    CreaturesMove_G& peg = Peg("PEG1");
    Vec3f front;
    peg.GetPersoHDir(front);
    nib.PutAt(peg.GetPos() + YawRotation(0.5f) * front);
    // The function is called directly, once for each frame of a second, while the game itself
    // stands still. The progress of the turn is kept between the calls in the peg's own two
    // fields.
    for (s32 i = 0; i < Play::FramesIn(1); ++i)
        CreaturesMove_G::TurnHeadTowardsPlayer(Dt, peg.HeadLookReset, peg.HeadLookDir, peg.Node, false);
    const Vec3f looks = peg.GetRot() * BoneOf(peg, Bone::Head).GetWorldRotation() * VEC3F_FRONT;
    EXPECT_NEAR(YawBetween(front, looks), 0.5f, 0.03f);
    // The peg is taller than the hero, so the look has to go down as well as sideways.
    EXPECT_LT(looks.y, -0.2f) << "it looks down to him";
}

using HeroOnly = AtticWithPegs;

TEST_F(HeroOnly, TheHeroBlinksForAWhileAndIsVisibleAfterwards) {
    Skel_Z& skeleton = *Skel_Z::Of(mover.Node);
    const ObjectDatas_Z& mesh = *skeleton.GetOtherDatas(0);
    mover.StartFlashing(2);
    s32 blinks = 0, shownFor = 0;
    During(1.9f, [&] {
        const bool hidden = mesh.HasFlag(ObjectDataFlag::Hidden);
        // A blink is counted only when the mesh changes from shown to hidden. This needs the old
        // `shownFor`, so the line has to stay before the one that updates it.
        blinks += hidden && shownFor > 0;
        shownFor = hidden ? 0 : shownFor + 1;
        // Between two blinks he is visible for a tenth of a second at the most. The extra 0.001
        // allows for rounding.
        EXPECT_LE(f32(shownFor) * Dt, 0.101f);
    });
    EXPECT_GT(blinks, 6);
    // With the 1.9 seconds above this makes 2.1, just past the end of the blinking.
    play.Seconds(0.2f);
    During(0.3f, [&] { EXPECT_FALSE(mesh.HasFlag(ObjectDataFlag::Hidden)); });

    // A mesh that was hidden before he blinks is still hidden afterwards, whether it was hidden with or without `lock`.
    for (const bool locked : {false, true}) {
        // Blinking hides and shows the same mesh, so its end must bring back the state from before
        // and not simply show it.
        skeleton.HideObjectNamed(mesh.GetName(), locked);
        mover.StartFlashing(0.2f);
        play.Seconds(0.3f);
        EXPECT_TRUE(mesh.HasFlag(ObjectDataFlag::Hidden)) << locked;
    }
}

TEST_F(HeroOnly, TheHeroSpeaksAfterADelayAndThenIsQuietForAWhile) {
    // Name, probability, cooldown, urgent, delay, period, lines
    ASSERT_TRUE(play.Run("AddIngameDiaLoG CHATTER 1 2 0 0.4 0 330 331"));
    ASSERT_TRUE(play.Run("AddIngameDiaLoG NEVER 0 0 0 0.1 0 332"));
    const auto speaks = [] { return gData.SoundMgr->IsAnyStreamPlaying(); };
    const auto silent = [&] { return !speaks(); };
    // This group has a probability of 0. Waiting 0.4 seconds is well beyond its delay of 0.1, so
    // the silence isn't the delay.
    mover.WantGroupDialog(Name_Z("NEVER"));
    EXPECT_FALSE(play.Until(speaks, Play::FramesIn(0.4f)));

    mover.WantGroupDialog(Name_Z("CHATTER"));
    // The delay is 0.4 seconds: still silent after 0.32, but speaking before 0.64.
    EXPECT_FALSE(play.Until(speaks, Play::FramesIn(0.32f)));
    ASSERT_TRUE(play.Until(speaks, Play::FramesIn(0.32f)));
    mover.StopLastDialog();
    EXPECT_TRUE(play.Until(silent, 3)) << "this stops the line that he has started, not the group's next one";

    // The group has a cooldown of 2 seconds, so this request stays without an answer. The next one
    // is spoken after the usual delay.
    mover.WantGroupDialog(Name_Z("CHATTER"));
    EXPECT_FALSE(play.Until(speaks, Play::FramesIn(2)));
    mover.WantGroupDialog(Name_Z("CHATTER"));
    EXPECT_TRUE(play.Until(speaks, Play::FramesIn(0.6f)));

    // A line that couldn't be spoken in time doesn't hold up others, however urgent it was.
    ASSERT_TRUE(play.Run("AddIngameDiaLoG ALERT 1 1 1 0.2 0 332"));
    // The line from before is still playing, so this one can't start in its time.
    mover.WantGroupDialog(Name_Z("ALERT"));
    // The three seconds pass first, and then it must be quiet: the old line is over and the late
    // one hasn't been spoken after all.
    ASSERT_TRUE(play.Seconds(3) && silent());
    mover.WantGroupDialog(Name_Z("ALERT"));
    EXPECT_TRUE(play.Until(speaks, Play::FramesIn(0.6f)));
}

TEST(HeroEffects, FireFollowsTheHeroUntilItIsOutAndWadingLeavesAWake) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    const auto plays = [&](const char* effect) {
        // Asks for the effect by its name and the hero's node, so the same effect on something
        // else doesn't count.
        return ParticleMgr()->IsPlayingParticlesAgent(GameParticleMgr_G::Request(Name_Z(effect), nib.Mover().Node));
    };
    nib.Mover().SetFireRunTime(0.6f);
    play.Seconds(0.4f);
    EXPECT_TRUE(plays("FX_Burn"));
    play.Look("burning");
    // The fire lasts 0.6 seconds, of which 0.4 have passed. The time must end at exactly 0 and not
    // run below it.
    ASSERT_TRUE(play.Until([&] { return nib.Mover().FireRunTime == 0; }, Play::FramesIn(0.4f)));
    EXPECT_FALSE(plays("FX_Burn"));
    // The end of the fire has an effect of its own, which takes the place of the flames.
    EXPECT_TRUE(plays("FX_Burn_Stop"));

    nib.PutAt(Place("PUDDLE") + Vec3f(-0.6f, 0, 0), VEC3F_RIGHT);
    nib.Steer(VEC3F_RIGHT);
    play.Seconds(0.5f);
    EXPECT_TRUE(plays("FX_RWATER01")) << nib;
    EXPECT_FALSE(plays("FX_PWATER01")) << "the water is too shallow to swim";
    play.Look("wading");
    ASSERT_TRUE(nib.Rest());
    // The wake belongs to his movement: he still stands near the puddle, but within a second it is
    // gone.
    EXPECT_TRUE(play.Until([&] { return !plays("FX_RWATER01"); }, Play::FramesIn(1)));
}
