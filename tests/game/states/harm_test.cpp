// What hurts Nib, how he comes back, and what his fist does to others.
#include "Bones_G.h"
#include "CameraMove_G.h"
#include "DVXGameMgr_G.h"
#include "Enemies_G.h"
#include "GlobalInGameDatas_G.h"
#include "NibPlay.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "SoundManager_Z.h"
#include "Strip.h"

using enum MOVE_STATES;

// Hurts Nib in many ways and checks the state he goes through, the health and lives it costs and
// the place where he ends up; the last scenes turn this round and let him punch enemies. Most
// scenes put him at a known spot, cause the harm by an event, a forced state or the level itself,
// and then wait for states in the order they must come. He starts with three health and five
// lives, and the numbers below count down from there. Fixtures add what a group of scenes shares:
// the level of the roof, a creature that has caught him, or enemies within reach of his fist.
static f32 Darkness() { return Hud()->GetFadeLevel(); }

using Hurting = NibPlay;

TEST_F(Hurting, ThePinThrowsNibBackAndHeComplains) {
    Begin(Place("TACK") + VEC3F_FRONT * 0.5f, VEC3F_BACK);
    nib.SteerTo("TACK");
    ASSERT_TRUE(Reaches(IMPACT)) << nib;
    nib.LetGo();
    ASSERT_TRUE(Reaches(WAIT));
    EXPECT_EQ(Health(), 2);
    // He came from the front side, so being thrown back means a larger z than the pin's.
    EXPECT_GT(nib.Position().z - Place("TACK").Where().z, 0.25f);
    EXPECT_LT(nib.Front().z, -0.9f) << "he still faces the pin";
    EXPECT_TRUE(play.Until([] { return gData.SoundMgr->IsAnyStreamPlaying(); }, 20));
}

TEST_F(Hurting, AfterAHitNibIsSafeForTwoSeconds) {
    Begin(OpenFloor);
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(Reaches(IMPACT) && Reaches(WAIT));
    s32 spared = 0;
    // Hit him in every frame, until he loses health again.
    for (; Health() == 2 && spared < 300 && play.Frame(); ++spared) Hit(CreatureEvent::Blow);
    // The count starts when he is back in WAIT, not at the blow, and stops at the first blow that
    // costs health again. The limit of 300 frames ends the loop if none ever does.
    EXPECT_NEAR(spared, Play::FramesIn(2), 4);
}

TEST_F(Hurting, TheCostOfAHitDependsOnDifficultyAndExtras) {
    using namespace CreatureEvent;
    struct Case {
        u64 event;
        Difficulty difficulty;
        std::optional<Cheat> extra;
        bool thrown;
        s32 lost;
    };
    // Shielded and NoDamage differ: a shielded Nib is still thrown but loses nothing, while
    // NoDamage ignores a charge altogether and yet lets the hit of a volume through.
    const Case cases[] = {
        {Blow, Difficulty::Difficult, {}, true, 2},
        {Explosion, Difficulty::Nightmare, {}, true, 5},
        {Blow, Difficulty::Normal, Cheat::Shielded, true, 0},
        {ChargeHit, Difficulty::Normal, Cheat::NoDamage, false, 0},
        {VolumeHit, Difficulty::Normal, Cheat::NoDamage, true, 1},
    };
    DVXGameMgr_G& settings = Profile();
    for (const Case& hit : cases) {
        SCOPED_TRACE(&hit - cases);
        Begin(OpenFloor);
        // With his usual three health a loss of five couldn't be measured, so both the maximum and
        // the current value are raised to eight.
        Health() = ScriptMgr().PlayerSave.HealthMax = 8;
        settings.GetConfig().difficulty = hit.difficulty;
        // The reset comes first, so that the extra of the previous case is no longer active.
        settings.GetShop().Reset();
        settings.GetShop().BuyAll();
        if (hit.extra) settings.GetShop().SetActive(*hit.extra, true);
        Hit(hit.event);
        EXPECT_EQ(Reaches(IMPACT, 2), hit.thrown);
        EXPECT_EQ(8 - Health(), hit.lost);
    }
}

TEST_F(Hurting, FireMakesNibRunAndAnEjectionLandsOnItsPoint) {
    play.Run("PutParameter 10113 1");
    Begin(OpenFloor, VEC3F_LEFT);
    Hit(CreatureEvent::FireHit);
    ASSERT_TRUE(Reaches(FIRERUN)) << nib;
    EXPECT_TRUE(Hears(Sound::Burning));
    ASSERT_TRUE(Reaches(WAIT, Play::FramesIn(1.2f))) << nib;
    // He faced left, so the distance to the right, 1.7 give or take 0.2, shows that he turned
    // round and ran.
    EXPECT_NEAR(nib.Position().x - OpenFloor.x, 0.3f + 1.4f, 0.2f) << "he runs away from the fire, without the stick";
    EXPECT_FALSE(Hears(Sound::Burning));

    Begin(OpenFloor);
    const Vec3f goal = OpenFloor + Vec3f(0.6f, 0, 0.3f);
    Hit(CreatureEvent::EjectedToPoint);
    // For this event the vector holds the point where he is to land, not a direction. It is set
    // after the hit and before the next frame runs.
    Mover()->ImpactVector = goal;
    ASSERT_TRUE(Plays(Anim::KnockedBackLand));
    EXPECT_LT(nib.DistanceTo(goal), 0.06f) << nib;
}

TEST_F(Hurting, AHitOnHisCoverOnlyStopsNibWhileHeMoves) {
    Begin(OpenFloor, VEC3F_RIGHT);
    Hit(CreatureEvent::HitWhileHiding);
    // Standing still he isn't stopped by the hit at all.
    EXPECT_FALSE(Reaches(IMPACTHIDE, 2));
    nib.Steer(VEC3F_RIGHT);
    ASSERT_TRUE(Reaches(RUN));
    Hit(CreatureEvent::HitWhileHiding);
    // The stick is still held to the right. After 1.8 seconds he must still be stopped, and within
    // 0.6 more he must run on by himself, so the stop lasts between 1.8 and 2.4 seconds.
    play.Seconds(1.8f);
    EXPECT_EQ(nib.GetState(), IMPACTHIDE);
    EXPECT_EQ(nib.Speed(), 0);
    EXPECT_TRUE(Reaches(RUN, Play::FramesIn(0.6f)));
    EXPECT_EQ(Health(), 3);
}

TEST_F(Hurting, TheCommandThatKillsTakesAllLives) {
    ASSERT_TRUE(play.Run("KillPlayer") && Reaches(CHECKPOINT)) << nib;
    // An ordinary death takes one life; the command leaves none, but he still returns with full
    // health.
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 0);
    EXPECT_TRUE(ScriptMgr().PlayerSave.IsPlayerFullHealth());
}

TEST_F(Hurting, NibLosesOneLifeBehindABlackScreenWhenAChaserCatchesHim) {
    // Nib stands at the checkpoint when the scene begins, so this is where he must come back to.
    const Vec3f start = nib.Position();
    Begin(OpenFloor);
    Hit(CreatureEvent::CaughtInChase, 1000);
    ASSERT_TRUE(Reaches(CHECKPOINT)) << nib;
    // The fade is complete when he is moved, so the jump to the checkpoint isn't seen, and it is
    // gone again once he stands.
    EXPECT_EQ(Darkness(), 1);
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_TRUE(nib.WentThrough({TELEPORTFALL, CHECKPOINT, WAIT})) << nib;
    EXPECT_EQ(Darkness(), 0);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 4);
    EXPECT_LT(nib.DistanceTo(start), 0.01f);

    // Even if his return to the checkpoint is interrupted, he ends up there.
    Begin(OpenFloor);
    Mover()->Request(CHECKPOINT);
    play.Frames(2);
    // The other state cuts the return short after two frames, before he would have left it by
    // himself.
    Mover()->Request(WAIT);
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_LT(nib.DistanceTo(start), 0.01f);

    // He loses the life at the end of the cutscene that shows his death.
    Mover()->Request(DEATHEND);
    ASSERT_TRUE(Reaches(CHECKPOINT));
    // From four to three: the interrupted return above cost no life, only this death does.
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 3);
}

struct OnTheRoof : NibPlay {
    OnTheRoof() : NibPlay("GUTTER") {}
};

TEST_F(OnTheRoof, ThePuddleSplashesAndTheTubThrowsNibOutUntilHeDrowns) {
    Begin(Place("PUDDLE") + VEC3F_FRONT, VEC3F_BACK);
    nib.SteerTo("PUDDLE");
    // The sound of a step is one of three with consecutive numbers, and it is tied to the bone of
    // the foot. Looking for all three at the left foot finds it whichever was chosen.
    const auto splashes = [&] {
        BoneNode_Z* foot = Skel_Z::Of(Mover()->Node)->GetBoneNode(Bone::LeftFoot);
        const auto plays = [&](s32 sound) { return nib.Agent().GetSoundIsPlaying(sound, Mover()->Node, foot); };
        const s32 first = Sound::StepsOn[u32(GroundMaterial::Water)];
        return plays(first) || plays(first + 1) || plays(first + 2);
    };
    EXPECT_TRUE(play.Until(splashes, Play::FramesIn(1.6f))) << nib;
    ASSERT_TRUE(nib.WalkTo(Place("PUDDLE") + VEC3F_BACK)) << nib;
    // He has left the puddle on the far side, and the effect of the ground lasts beyond it.
    EXPECT_GT(Mover()->SurfaceTime, 0) << "his feet are wet";
    EXPECT_EQ(Health(), 3);

    // The first time, with three health, the water throws him out and costs one. The second time,
    // with two left, he drowns, loses a life and gets his health back.
    nib.PutAt(Place("POOL") + VEC3F_UP * 0.3f);
    ASSERT_TRUE(Plays(Anim::OutOfWater)) << nib;
    nib.Steer(VEC3F_FRONT);
    ASSERT_TRUE(Plays(Anim::OutOfWaterLand)) << nib;
    ASSERT_TRUE(nib.Rest());
    EXPECT_EQ(Health(), 2);

    nib.PutAt(Place("POOL") + VEC3F_UP * 0.3f);
    ASSERT_TRUE(Reaches(DROWN)) << nib;
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_LT(nib.DistanceTo("Plot1"), 0.01f);
    EXPECT_EQ(Health(), 3);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 4);
}

TEST_F(OnTheRoof, TheSecondFallFromTheTallChimneyCostsALife) {
    const Place top = Place("TALL_CHIMNEY") + VEC3F_UP * 1.25f;
    // Each fall costs two: three health become one, and the second fall leaves zero, not less.
    for (s32 left : {1, 0}) {
        nib.PutAt(top);
        ASSERT_TRUE(play.Until(nib.Stands())) << nib;
        nib.Steer(VEC3F_RIGHT);
        ASSERT_TRUE(Reaches(FALL));
        nib.LetGo();
        ASSERT_TRUE(Reaches(IMPACTFALL)) << nib;
        EXPECT_EQ(Health(), left);
    }
    // Only the second fall leads here. He comes back with full health and one life less.
    ASSERT_TRUE(Reaches(CHECKPOINT));
    ASSERT_TRUE(play.Until(nib.Stands()));
    EXPECT_EQ(Health(), 3);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 4);
}

TEST_F(OnTheRoof, NibComesDownUnhurtFromWhereTheHatchLeadsHoweverHeJumps) {
    nib.PutAt(Place("HATCH") + Vec3f(0, -0.1f, 0.5f), VEC3F_BACK);
    nib.SteerTo("HATCH");
    // The hatch uses the same state as a return after death, but takes him to the chimney and
    // costs no health.
    ASSERT_TRUE(Reaches(CHECKPOINT)) << nib;
    nib.LetGo();
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_LT(nib.DistanceTo("CHIMNEY_TOP"), 0.01f) << nib;

    Begin(Place(-6.5f, 1.1f, 3), VEC3F_LEFT);
    nib.Steer(VEC3F_LEFT);
    play.Seconds(1.5f);
    ASSERT_TRUE(nib.Rest());
    // The third starting point is found by running there, so it is wherever he comes to rest on
    // the slates.
    const Vec3f highSlates = nib.Position();
    const struct {
        Place from;
        Vec3f way;
    } edges[] = {{"CHIMNEY_TOP", VEC3F_LEFT}, {"CHIMNEY_TOP", VEC3F_RIGHT}, {highSlates, VEC3F_RIGHT}};
    // Three edges, running or dashing, and zero to two jumps make 18 descents, each with a fresh
    // start.
    for (const auto& [from, way] : edges)
        for (const u16 dash : {u16(0), u16(Pad::R)})
            for (const s32 jumps : {0, 1, 2}) {
                SCOPED_TRACE(testing::Message() << nib << (dash ? " dashes" : " runs") << ", jumps " << jumps);
                Begin(from, way);
                nib.Steer(way);
                // For a run the mask is 0, so no button is held.
                nib.Hold(dash);
                play.Frames(2);
                for (s32 jump = 0; jump < jumps; ++jump) {
                    nib.Hold(Pad::A);
                    play.Frames(8);
                    // A must be up for two frames before the next round, or the second jump
                    // wouldn't be a new press.
                    nib.Release(Pad::A);
                    play.Frames(2);
                }
                // Being on the ground isn't enough, since he may touch a roof on the way: he must
                // also be below 0.5.
                ASSERT_TRUE(play.Until([&] { return nib.Position().y < 0.5f && nib.IsOnGround()(); })) << nib;
                // Two more frames give the landing time to cost health, if it does.
                play.Frames(2);
                EXPECT_EQ(Health(), 3) << "from " << nib.Highest();
            }
}

TEST_F(OnTheRoof, NibStaysDownWhenHeStepsOffTheCisternBelowTheChannel) {
    Begin(Place(0.62f, 0.17f, 2.9f), VEC3F_BACK);
    nib.Steer(VEC3F_BACK);
    ASSERT_TRUE(play.Until([&] { return nib.Position().z < 2.25f; })) << nib;
    // He starts at 0.17, drops off the edge and then steers on at an angle. Getting above 0.2
    // would mean that he was lifted up into the channel.
    nib.Steer({0.5f, 0, -1});
    play.Seconds(1.5f);
    EXPECT_LT(nib.Highest(), 0.2f) << nib;
}

TEST_F(OnTheRoof, TheCameraShowsBothSidesWhenNibIsCaughtInDeepWater) {
    play.Run("PutParameter 10246 0"); // the camera's move to the hero takes no time
    const Friends_G& catcher = Enter<Friends_G>("Friends_G", (Place("POOL") + VEC3F_BACK * 0.8f).Where());
    // No creature really catches him here, so the link that the states of being caught rely on is
    // set by hand.
    nib.Mover().Stealth.CatcherCreature = Agent_ZHdl(catcher.GetHandle());
    const auto alpha = [](const Agent_Z& agent) { return agent.GetNode().Get()->GetObjectDatas()->GetDfltColor().a; };
    nib.PutAt(Place("POOL") + VEC3F_UP * 0.2f);
    ASSERT_TRUE(Reaches(IMPACTWATER));
    Mover()->ForceCurrentState(SEENBYHUMAN);

    // The shots are told apart by who is invisible: first Nib, then the catcher, with the camera
    // 0.25 from Nib.
    ASSERT_TRUE(play.Until([&] { return alpha(nib.Agent()) == 0; }, 2)) << nib;
    ASSERT_TRUE(play.Until([&] { return alpha(catcher) == 0; }, Play::FramesIn(1))) << nib;
    play.Frames(2);
    EXPECT_TRUE(Hears(Sound::Caught));
    EXPECT_NEAR(nib.DistanceTo(nib.Camera().GetWorldTranslation()), 0.25f, 0.02f);
    ASSERT_TRUE(Reaches(CAUGHTBYHUMAN, Play::FramesIn(0.4f)));
    // Each alpha is 1 when fully visible, so a sum of 2 means that both are shown again.
    EXPECT_EQ(alpha(catcher) + alpha(nib.Agent()), 2);
}

struct Catching : NibPlay {
    Catching() {
        // Nib stands half a unit in front of the creature, which is entered as his catcher, so
        // that the scenes can force the states of being caught right away.
        Begin(OpenFloor + VEC3F_FRONT * 0.5f);
        nib.Mover().Stealth.CatcherCreature = Agent_ZHdl(Enter<Friends_G>("Friends_G", OpenFloor).GetHandle());
    }
    CameraCommand CameraMode() const { return CameraMove_G::Of(nib.Agent().GetGame().Get())->GetMode(); }
    // The stick goes back to the middle after each push, so two calls with the same side are two
    // pushes and not one long one.
    void Shake(f32 side) {
        nib.Stick(side, 0);
        play.Frames(2);
        nib.Stick(0, 0);
        play.Frame();
    }
};

TEST_F(Catching, NibHangsInTheHandUntilTheStickWasShakenBothWays) {
    play.Run("PutParameter 10228 9");
    Mover()->ForceCurrentState(SEENBYHUMAN);
    ASSERT_TRUE(Reaches(CAUGHTBYHUMAN, 2)) << nib;
    // Eight pushes to the same side don't free him, however many they are.
    for (s32 i = 0; i < 8; ++i) Shake(1);
    EXPECT_EQ(nib.GetState(), CAUGHTBYHUMAN);
    // He is held 0.07 in front of the creature and 0.13 above the floor, no longer where he stood.
    EXPECT_LT(nib.DistanceTo(OpenFloor + VEC3F_FRONT * 0.07f), 0.02f) << nib;
    EXPECT_NEAR(nib.Position().y, 0.13f, 0.02f);
    EXPECT_EQ(CameraMode(), CameraCommand::FixedEye);

    // The last push went to the right, so this row starts on the left and each of the five changes
    // sides.
    for (f32 side : {-1.0f, 1.0f, -1.0f, 1.0f, -1.0f}) Shake(side);
    EXPECT_NE(nib.GetState(), CAUGHTBYHUMAN);
    // After he gets free he stays unseen for more than two seconds, or the catcher could take him
    // again at once.
    EXPECT_GT(nib.Mover().Stealth.UnseenTime, 2);
    play.Frames(2);
    EXPECT_EQ(CameraMode(), CameraCommand::BackToGame);
    EXPECT_EQ(Health(), 3);
}

TEST_F(Catching, NibLosesAPointEachSecondAndThenALifeWithoutShaking) {
    Mover()->ForceCurrentState(SEENBYHUMAN);
    ASSERT_TRUE(play.Until([] { return Health() == 2; }));
    // The first point goes after about one second in the state. Nobody shakes the stick, so it
    // goes on until he has lost a life and stands again.
    EXPECT_NEAR(Mover()->TimeInState, 1, 0.1f);
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, 4);
    EXPECT_EQ(CameraMode(), CameraCommand::BackToGame);
}

TEST_F(Catching, NibTumblesAwayAndRunsOnWhenADogDropsHim) {
    Begin(OpenFloor + VEC3F_RIGHT * 0.3f, VEC3F_RIGHT);
    Mover()->Request(RELEASEDBYDOG);
    play.Frames(3);
    // The blow comes in the middle of his tumble and must neither cost health nor shorten the way
    // of 1.5.
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(nib.Rest());
    EXPECT_NEAR(nib.Position().x - OpenFloor.x, 0.3f + 1.5f, 0.15f);
    EXPECT_EQ(Health(), 3) << "nothing can hit him meanwhile";
}

struct Punching : NibPlay {
    Punching() { Begin(OpenFloor); }
    // Puts a new enemy 0.28 ahead of him, moved sideways by `side`. Each call adds another one.
    Enemies_G& Enemy(f32 side = 0) { return Enter<Enemies_G>("Enemies_G", OpenFloor + Vec3f(side, 0, 0.28f)); }
    // Follows the enemy's state, not Nib's, and gives up after `seconds`.
    bool Gets(const Enemies_G& enemy, State state, f32 seconds = 4) {
        return play.Until([&] { return enemy.GetMover()->CurrentState == state; }, Play::FramesIn(seconds));
    }
};

TEST_F(Punching, ExtrasAddAWhirlToThePunchAndAPuffToTheJump) {
    Shop& shop = Profile().GetShop();
    shop.BuyAll();
    for (const bool on : {false, true}) {
        shop.SetActive(Cheat::Torvek, on);
        shop.SetActive(Cheat::Fart, on);
        Strip film(play, on ? "whirl" : "punch", 1);
        // With empty hands B does nothing, so the punch comes from X alone.
        nib.Press(Pad::B);
        nib.Press(Pad::X);
        ASSERT_TRUE(Reaches(PUNCH, 5)) << nib;
        EXPECT_EQ(Mover()->CurrentAnim, on ? Anim::TorvekPunch : Anim::Punch);
        ASSERT_TRUE(nib.Rest());
        nib.Press(Pad::A);
        ASSERT_TRUE(Reaches(JUMP, 5)) << nib;
        EXPECT_EQ(Hears(Sound::Puff), on);
        // The puff of the first jump is cut off here. Otherwise it might still be playing at the
        // second jump, which must not make one.
        nib.Agent().StopSound(Sound::Puff);
        ASSERT_TRUE(play.Until([&] { return Mover()->JumpDescending; }));
        nib.Press(Pad::A);
        ASSERT_TRUE(Reaches(DOUBLEJUMP, 5)) << nib;
        EXPECT_FALSE(Hears(Sound::Puff));
        ASSERT_TRUE(nib.Rest());
    }
}

TEST_F(Punching, APunchIsHeardWhenItHitsACreature) {
    nib.Press(Pad::B);
    nib.Press(Pad::X);
    EXPECT_THAT(nib.States(), testing::ElementsAre(WAIT, PUNCH));
    // A punch into the air stays silent for 0.48 seconds, longer than the 0.32 in which the blow
    // below must be heard.
    EXPECT_FALSE(play.Until([&] { return Hears(Sound::Strike); }, Play::FramesIn(0.48f)));

    Begin(Place("PEG2") + VEC3F_RIGHT * 0.25f, VEC3F_LEFT);
    nib.Press(Pad::X);
    EXPECT_TRUE(play.Until([&] { return Hears(Sound::Strike); }, Play::FramesIn(0.32f))) << nib;
}

TEST_F(Punching, OneBlowDazesASoftEnemyTwoBeatItAndAToughOneFeelsNone) {
    // They stand 0.1 to either side of his line, so that the same punch can reach both.
    Enemies_G &soft = Enemy(-0.1f), &tough = Enemy(0.1f);
    // These two fields make the soft one dazed after the blow, while -1 keeps the tough one from
    // feeling it.
    soft.DazedTime = 1;
    soft.DazedImpact = true;
    tough.PunchImpact = -1;
    nib.Press(Pad::X);
    ASSERT_TRUE(Gets(soft, IMPACTENEMIES, 0.32f));
    ASSERT_TRUE(Gets(soft, DAZED));
    EXPECT_EQ(soft.Life, 0.5f);

    nib.Press(Pad::X);
    // The first blow took half of its life, so the second takes the rest.
    ASSERT_TRUE(Gets(soft, DEATHENEMIES, 0.32f));
    const Node_Z& node = *soft.GetNode().Get();
    // A beaten enemy shrinks to almost nothing before its node is hidden.
    ASSERT_TRUE(play.Until([&] { return node.HasFlag(NodeFlag::Hidden); }));
    EXPECT_LT(node.GetScale(), 0.01f);
    EXPECT_EQ(tough.Life, 1);
    // A time below zero stands for a state it has never been in, so it didn't even flinch.
    EXPECT_LT(tough.GetMover()->TimeSinceState(IMPACTENEMIES), 0);
}

TEST_F(Punching, ALightEnemyFliesBackAndIsHurtWhenItLands) {
    Enemies_G& light = Enemy();
    light.PunchEject = true;
    nib.Press(Pad::X);
    ASSERT_TRUE(Gets(light, IMPACTEJECTENEMIES, 0.32f));
    // In the air it still has its full life; the half is taken only when it lands.
    EXPECT_EQ(light.Life, 1);
    ASSERT_TRUE(Gets(light, WAIT));
    EXPECT_EQ(light.Life, 0.5f);
    // It started 0.28 away and flies another 0.25, so it must stand at about 0.53.
    EXPECT_NEAR(light.GetMover()->GetPos().z - OpenFloor.z, 0.28f + 0.25f, 0.06f);
}
