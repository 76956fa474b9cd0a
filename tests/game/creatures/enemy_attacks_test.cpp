/*
 * Lets enemies meet the hero and tests how they roam, notice him, attack, and go on afterwards.
 * The tests of attacks keep one enemy, place the hero, and wait for states and commands in the
 * order in which they must come, so a wait starts where the last one ended. Two tables rewrite an
 * enemy's text to test what it notices and how it takes a hit. The last test checks the
 * calculation of a throw without a level.
 */
#include "GameParticleMgr_G.h"
#include "Nooks.h"

using enum MOVE_STATES;

TEST_F(Nooks, TheMothChasesTheHeroBitesAndThenLeavesHimInPeace) {
    KeepOnly({"NMY1"});
    Begin(Aisle, VEC3F_RIGHT);
    ASSERT_TRUE(Comes("NMY1"));
    // The size of the area that it covers in this time. A circle is about as long as it is wide,
    // but the pouncer's line in the next test is 1.1 long and almost flat.
    const Vec3f circle = Roams("NMY1", 8).Size();
    EXPECT_NEAR(circle.x, 0.7f, 0.2f);
    EXPECT_NEAR(circle.z, 0.7f, 0.2f);

    ASSERT_TRUE(nib.WalkTo({7.4f, 0, 4.1f}));
    ASSERT_TRUE(Gets("NMY1", NOTICE, 8));
    EXPECT_EQ(Of("NMY1")->GetCommandType(), CommandType::Chase);
    {
        Strip film(play, "moth", 4);
        ASSERT_TRUE(Gets("NMY1", NEARATTACK));
        ASSERT_TRUE(Reaches(IMPACT, Play::FramesIn(1))) << nib;
        EXPECT_GT(Of("NMY1")->TimeInState, 0.5f) << "the hero has time to get away";
        ASSERT_TRUE(Gets("NMY1", ATTACKSUCCESS, 1));
    }
    EXPECT_EQ(Health(), 2);
    // These two waits follow each other: no attack within 4.5, but one within the next 2.5. So he
    // is left in peace for between 4.5 and 7.
    EXPECT_FALSE(Gets("NMY1", NEARATTACK, 4.5f));
    EXPECT_TRUE(Gets("NMY1", NEARATTACK, 2.5f));
}

TEST_F(Nooks, ThePouncerPacesPouncesAndGoesBackToPacing) {
    KeepOnly({"POUNCER"});
    nib.PutAt({6.3f, 0, 2.68f}, VEC3F_RIGHT);
    ASSERT_TRUE(Obeys("POUNCER", CommandType::RespawnOnSpline, 1));
    ASSERT_TRUE(Obeys("POUNCER", CommandType::GoLine));
    const Vec3f line = Roams("POUNCER", 7).Size();
    EXPECT_NEAR(line.x, 1.1f, 0.3f);
    EXPECT_LT(line.z, 0.15f);

    // The pouncer stops when it notices the hero. So wait until it is far from him.
    ASSERT_TRUE(play.Until([] { return Where("POUNCER").x > 8.1f; }));
    ASSERT_TRUE(nib.WalkTo({7.05f, 0, 2.68f}));
    ASSERT_TRUE(Gets("POUNCER", NOTICE));
    {
        Strip film(play, "pouncer", 4);
        ASSERT_TRUE(Gets("POUNCER", WAIT));
        nib.WalkTo(Where("POUNCER") + VEC3F_LEFT * 0.4f);
        ASSERT_TRUE(Gets("POUNCER", ATTACKBOUNCE));
        ASSERT_TRUE(Reaches(IMPACT, Play::FramesIn(1))) << nib;
        ASSERT_TRUE(Gets("POUNCER", ATTACKSUCCESS, 2));
    }
    EXPECT_EQ(Health(), 2);
    ASSERT_TRUE(nib.Rest() && nib.WalkTo({6.3f, 0, 2.68f}));
    EXPECT_TRUE(Obeys("POUNCER", CommandType::GoLine));
}

TEST_F(Nooks, TheThrowerMarchesRaisesTheAlarmAndThrowsAnAcorn) {
    KeepOnly({"THROWER"});
    Begin(Aisle, VEC3F_LEFT);
    ASSERT_TRUE(Comes("THROWER"));
    const Vec3f square = Roams("THROWER", 9).Size();
    EXPECT_NEAR(square.x, 0.65f, 0.2f);
    EXPECT_NEAR(square.z, 0.65f, 0.2f);

    ASSERT_TRUE(nib.WalkTo({5.05f, 0, 4.3f}));
    ASSERT_TRUE(Gets("THROWER", NOTICE));
    Strip film(play, "thrower", 3);
    ASSERT_TRUE(play.Until([] { return Of("THROWER")->CurrentAnim == Anim::Alarm; }, Play::FramesIn(1)));
    ASSERT_TRUE(Gets("THROWER", ATTACKTHROW));
    ASSERT_TRUE(Reaches(IMPACT, Play::FramesIn(1.6f))) << nib;
    ASSERT_TRUE(nib.Rest());
    EXPECT_EQ(Health(), 2);
    EXPECT_TRUE(Gets("THROWER", WAIT, 1.5f));
}

TEST_F(Nooks, TheRamKnocksTheHeroDown) {
    KeepOnly({"RAM"});
    Begin({7, 0, 5.7f}, VEC3F_RIGHT);
    ASSERT_TRUE(Gets("RAM", ATTACKCHARGE));
    Strip film(play, "ram", 4);
    ASSERT_TRUE(Gets("RAM", ATTACKCHARGEIMPACT));
    ASSERT_TRUE(Gets("RAM", ATTACKSUCCESS));
    EXPECT_EQ(Health(), 2);
}

TEST_F(Nooks, ARamThatMissesBreaksTheUrnOrSkidsAndTurnsRound) {
    KeepOnly({"RAM"});
    const auto dodge = [&](const Vec3f& side) {
        // Right after `Begin`, the ram may not be there yet, so the pointer is tested first.
        ASSERT_TRUE(play.Until([] { return Of("RAM") && Of("RAM")->CurrentAnim == Anim::ChargeRun; }));
        ASSERT_TRUE(nib.WalkTo(nib.Position() + side * 0.45f));
    };
    const Vec3f urn = Place("URN").Where();
    // He stands on the line from the urn to the ram, at 0.4 of the way. When he steps aside, the
    // ram runs on into the urn.
    Begin(urn + (Place("RAM").Where() - urn) * 0.4f, VEC3F_RIGHT);
    dodge(VEC3F_BACK);
    ASSERT_TRUE(Gets("RAM", ATTACKCHARGEIMPACT));
    EXPECT_TRUE(IsHidden("URN"));

    KeepOnly({"RAM"}); // at home, it has room for the whole slide
    Begin({7, 0, 5.7f}, VEC3F_RIGHT);
    ASSERT_TRUE(Gets("RAM", ATTACKCHARGE));
    Strip film(play, "ram_dodged", 4);
    dodge(VEC3F_BACK);
    ASSERT_TRUE(Gets("RAM", ATTACKCHARGESLIDE));
    const Vec3f start = Where("RAM");
    ASSERT_TRUE(play.Until([] { return Of("RAM")->CurrentAnim == Anim::ChargeTurn; }));
    play.Seconds(0.4f);
    EXPECT_NEAR((Where("RAM") - start).GetNorm(), 0.6f, 0.1f);
    // 0.7 is about the cosine of 45 degrees, so it has to look roughly along +X. The 0.99 below
    // allows a tilt of about 8 degrees.
    EXPECT_GT((Of("RAM")->GetRot() * VEC3F_FRONT).x, 0.7f);
    EXPECT_GT((Of("RAM")->GetRot() * VEC3F_UP).y, 0.99f);
    EXPECT_EQ(Health(), 3);
}

TEST_F(Nooks, TheTextOfAnEnemyDecidesWhatItNotices) {
    FindNode("MOTH_SEES")->SetAgent({}); // leaves the enemy without a volume to watch
    const Vec3f home = Place("NMY1").Where(), ahead = home + VEC3F_FRONT * 0.6f, behind = home + VEC3F_BACK * 0.6f;
    const Vec3f books = {8.1f, 0.22f, 5};
    // With SEE_FRONT, what is behind the enemy doesn't count, and with NEAR_ATTACK, the raised
    // place on the books doesn't. SEE_VOL alone sees nothing, because the volume was taken away
    // above.
    const struct {
        const char* text;
        Vec3f place;
        bool perceived;
    } cases[] = {
        {"SEE_DIST 1", behind, true},
        {"SEE_DIST 0.8", ahead, false},
        {"SEE_DIST 1;SEE_FRONT", ahead, true},
        {"SEE_DIST 1;SEE_FRONT", behind, false},
        {"SEE_DIST 1", books, true},
        {"SEE_DIST 1;NEAR_ATTACK", books, false},
        {"SEE_VOL", ahead, false},
    };
    for (const auto& [text, place, perceived] : cases) {
        Rewrite("NMY1", std::string("GEN_NMY DUSTER;DONTMOVE;") + text);
        // The enemy is taken out while the hero is moved, so that it comes back with its new text
        // and finds him already in place.
        KeepOnly({});
        Begin(place);
        KeepOnly({"NMY1"});
        ASSERT_TRUE(Comes("NMY1"));
        EXPECT_EQ(Gets("NMY1", NOTICE, 0.8f), perceived) << text << " at " << place.z;
    }
}

TEST_F(Nooks, TheTextOfAnEnemyDecidesHowItTakesAHit) {
    using namespace CreatureEvent;
    // Without numbers, STICK_EJECT throws the enemy 0.4 far. It applies to the stick: in the last
    // row, a punch costs half a life and moves nothing.
    const struct {
        const char* text;
        u64 hit;
        f32 life, flies;
        bool trails = false;
    } cases[] = {
        {"DANGER_SIDE", BallHit, 1, 0},
        {"BALL_IMPACT", BallHit, 0, 0},
        {"STICK_IMPACT 0.25;STICK_EJECT", StickHit, 0.75f, 0.4f},
        {"STICK_IMPACT 0.25;STICK_EJECT 0.1 0.2 0.5;EJECT_FX FX_Burn", StickHit, 0.75f, 0.2f, true},
        {"STICK_EJECT", Punched, 0.5f, 0},
    };
    Begin(Aisle, VEC3F_RIGHT);
    for (const auto& each : cases) {
        SCOPED_TRACE(each.text);
        Rewrite("NMY1", std::string("GEN_NMY DUSTER;DONOTHING;") + each.text);
        KeepOnly({"NMY1"});
        ASSERT_TRUE(Gets("NMY1", WAIT));
        play.Frames(5);
        CreaturesMove_G& enemy = *Of("NMY1");
        const Vec3f stood = enemy.GetPos();
        const auto trails = [&] {
            return ParticleMgr()->IsPlayingParticlesAgent(GameParticleMgr_G::Request(Name_Z("FX_Burn"), enemy.Node));
        };
        enemy.EventFlags |= each.hit;
        // The hit pushes towards -Z. That's why the distance flown is the old z minus the new one.
        enemy.ImpactVector = VEC3F_BACK;
        // These frames also let the hit take effect. The enemy was in WAIT before, so without them
        // the next wait could end at once.
        EXPECT_EQ(play.Until(trails, 3), each.trails);
        ASSERT_TRUE(play.Until([&] { return enemy.Dead || enemy.CurrentState == WAIT; }));
        EXPECT_EQ(enemy.Agent->Life, each.life);
        EXPECT_NEAR(stood.z - enemy.GetPos().z, each.flies, 0.07f);
        EXPECT_FALSE(trails());
    }
}

TEST(Ballistics, AThrownThingComesDownOnItsTarget) {
    constexpr f32 Gravity = 9.81f, Speed = 5, Step = 1e-4f;
    const Vec3f from = {1, 0.2f, -2}, to = {4, 0.7f, 2};
    for (const f32 drag : {0.0f, 0.2f, 0.8f}) {
        Vec3f velocity, place = from;
        ASSERT_TRUE(PST_TOOLS_CalcDynParam(velocity, from, to, Gravity, drag, Speed));
        // Ends at the target's x, and then the whole place is compared. With drag, a thing gets at
        // most speed / drag far, so a throw that was too weak could keep this loop running.
        while (place.x < to.x) {
            velocity += (VEC3F_DOWN * Gravity - velocity * drag) * Step;
            place += velocity * Step;
        }
        EXPECT_LT((place - to).GetNorm(), 0.02f) << drag;
    }
    Vec3f velocity;
    // At a speed of 5 and a drag of 0.2, nothing gets further than 5 / 0.2 = 25, so 30 is out of
    // reach. The next target is refused too: it is straight above, with no horizontal way to
    // cover.
    EXPECT_FALSE(PST_TOOLS_CalcDynParam(velocity, from, from + VEC3F_RIGHT * 30, Gravity, 0.2f, Speed));
    EXPECT_FALSE(PST_TOOLS_CalcDynParam(velocity, from, from + VEC3F_UP, Gravity, 0, Speed));
}
