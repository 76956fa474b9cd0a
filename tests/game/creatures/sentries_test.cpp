// The sentries of the study, and the trap, the mouse and the bin behind them.
#include "GuardAgent_G.h"
#include "IT_Carrying.h"
#include "InGamePlayer_G.h"
#include "MissionDef_G.h"
#include "Nooks.h"
#include "RaceRaft_G.h"
#include "ScriptManager_G.h"
#include "WanderingPath_G.h"

using testing::HasSubstr;

namespace {

/// A place in the hall from which the sentry's whole path is in view.
constexpr Vec3f Lookout(-5.5f, 0, 0.4f);

struct Sentries : Nooks {
    // Each test starts with the hero at a place where the walker comes into being but doesn't
    // notice him.
    Sentries() { Begin(Lookout); }

    Stealth_G& Stealth() const { return nib.Mover().Stealth; }
    // Turns seconds into frames and lets the game run until the condition holds, or until the time
    // is up, which gives false.
    template <class Condition>
    bool Within(f32 seconds, Condition condition) {
        return play.Until(condition, Play::FramesIn(seconds));
    }
    /// Replaces the creature with a new one at its dummy.
    void Recall(const char* dummy) {
        // The old creature is first moved to its dummy, because the dummy takes the place of the
        // next one from it. Without this the new one would appear where the old one had walked to.
        Of(dummy)->SetMyPosAndRot(FindNode(dummy)->GetWorldTranslation(), FindNode(dummy)->GetWorldRotation());
        Dummy(dummy).UpdateNextGenerationPosAndRot();
        Dummy(dummy).Remove();
        // The dummy remembers the path and how far its walker had come. This is cleared before
        // Generate, or the new walker would go on from there.
        Dummy(dummy).Wander = {};
        Dummy(dummy).Generate();
    }
    // The paths are read from their nodes once, so a rewritten path has no effect until this is
    // called.
    static void ReadPaths() { WanderingPath().SharedDataInit(PlayedGame()); }
    void Take(const char* thing) {
        Begin(Place(thing) + VEC3F_FRONT * -0.17f);
        // X stays pressed after the return, because he carries the thing only as long as it is
        // held. A failed ASSERT leaves only this function, and the test goes on.
        nib.Hold(Pad::X);
        ASSERT_TRUE(play.Until(nib.Carries(thing))) << nib;
        ASSERT_TRUE(Reaches(State::CARRYWAIT)) << nib;
    }
    static bool Holds(const char* dummy, const char* thing) {
        // The creature may have been removed, so it is checked before it is asked what it carries.
        return Of(dummy) && ObjectMove_Z::NodeOf(Of(dummy)->GetCarried()) == FindNode(thing);
    }
};

TEST_F(Sentries, TheWalkerWaitsAtTheEndOfAPathAndThenTakesTheNextOrTurnsRound) {
    Rewrite("BEAT", "WANDERING;END;WAIT 1;SPLINE FAR_BEAT");
    ReadPaths();
    play.Look("sentries_bay");
    ASSERT_TRUE(Gets("WALKER", State::STATIC_ACTION, 8));
    EXPECT_EQ(Of("WALKER")->CurrentAnim, Anim::PathEnd);
    const Vec3f end = Where("WALKER");
    EXPECT_LT((end - Vec3f(-6, 0, 3)).GetNorm(), 0.12f);
    // The walker waits for 1 second, so after 0.95 it must still be in its place. Then it sets out
    // on the next path, towards smaller x.
    play.Seconds(0.95f);
    EXPECT_LT((Where("WALKER") - end).GetNorm(), 0.02f);
    ASSERT_TRUE(Within(2, [&] { return Where("WALKER").x < -6.3f; }));

    // The walker is removed when it is out of view. When it comes back, it continues from where it was.
    Begin({5, 0, 0}, VEC3F_LEFT);
    ASSERT_EQ(Of("WALKER"), nullptr);
    Begin(Lookout);
    ASSERT_TRUE(Gets("WALKER", State::STATIC_ACTION, 5));
    EXPECT_EQ(Of("WALKER")->CurrentAnim, Anim::PathEnd + 1);
    // This is the end of the second path. No other path is given there, so the walker turns round
    // and comes back.
    EXPECT_NEAR(Where("WALKER").x, -8, 0.12f);
    ASSERT_TRUE(Gets("WALKER", State::UTURNBYCOMMAND));
    EXPECT_TRUE(Within(3, [&] { return Where("WALKER").x > -7.5f; }));
    // In all this time it hasn't noticed the hero, so nothing but the path has led it.
    EXPECT_EQ(Stealth().SeenLevel, 0);
}

TEST_F(Sentries, TheWalkerThatFollowsABeatenOneForgetsItsPath) {
    Rewrite("WALKER", "GEN_NMY SENTRY;WANDERINGSPLINE;NB 2");
    KeepOnly({"WALKER"});
    ASSERT_TRUE(Obeys("WALKER", CommandType::WanderingSpline));
    Dummy("WALKER").UpdateNextGenerationPosAndRot(); // as the generator does in each frame
    ASSERT_NE(Dummy("WALKER").Wander.index, -1);
    Of("WALKER")->MustDisappear = true;
    // This walker goes for good and not because it is out of view. Its successor must therefore
    // start anew, which the index of -1 stands for. A walker that was merely out of view would
    // keep its place on the path.
    ASSERT_TRUE(Goes("WALKER"));
    EXPECT_EQ(Dummy("WALKER").Wander.index, -1);
}

TEST_F(Sentries, TheWalkerStaysAtAnEndUntilItsMissionIsWon) {
    // The mission has to exist before the paths are read, since that is when the names in them are
    // looked up.
    ASSERT_TRUE(play.Run("AddMISSION STUDY MISSION_CHECK9"));
    Rewrite("BEAT", "WANDERING;END;WAIT_M_WON MISSION_CHECK9;SPLINE FAR_BEAT");
    ReadPaths();
    ASSERT_TRUE(Gets("WALKER", State::STATIC_ACTION, 8));
    // For two seconds nothing may happen. Only then is the mission won, so the departure below can
    // have no other cause.
    EXPECT_FALSE(Within(2, [&] { return Where("WALKER").x < -6.1f; }));
    ScriptMgr().GetMission("STUDY", "MISSION_CHECK9")->Now().Won = true;
    EXPECT_TRUE(Within(2, [&] { return Where("WALKER").x < -6.1f; }));
}

TEST_F(Sentries, TheWalkerIsStartledTurnsToNibCatchesHimAndLetsGo) {
    nib.PutAt({-5.8f, 0, 3}, VEC3F_LEFT);
    Strip film(play, "walker_catch", 3);
    ASSERT_TRUE(Gets("WALKER", State::SURPRISEDBYRUNNER));
    play.Frames(3);
    // He is moved while the walker is startled, so it has to turn to find him and doesn't simply
    // catch what is in front of it.
    nib.Mover().SetMyFuturePos(Where("WALKER") + Vec3f(-0.6f, 0, 0.47f));
    ASSERT_TRUE(Gets("WALKER", State::SURPRISEDBYRUNNERTURN, 0.3f));
    ASSERT_TRUE(Reaches(State::CAUGHTBYHUMAN)) << nib;
    play.Seconds(0.4f);
    EXPECT_EQ(Of("WALKER")->CurrentAnim, Anim::Hold);
    EXPECT_GT(nib.Position().y, 0.1f);
    play.Look("walker_holds");
    // He struggles free: six pushes to alternate sides, each lasting 0.16 seconds, about one
    // second in all.
    for (s32 i = 0; i < 6; ++i) {
        nib.Stick(i % 2 ? -1 : 1, 0);
        play.Seconds(0.16f);
    }
    nib.LetGo();
    EXPECT_TRUE(Gets("WALKER", State::SURPRISEDBYRUNNERCAUGHTEND, 0.2f));
    EXPECT_TRUE(Gets("WALKER", State::WAIT, 1.5f));
}

TEST_F(Sentries, TheWalkerForgetsNibWhenHeHidesOrIsBlindedOrTakenAway) {
    // The order matters. The second entry is recognised below by its address, and the third
    // switches off the generator, which isn't switched on again, so it comes last.
    const std::function<void()> endings[] = {
        [&] {
            nib.PutAt({-5, 0, 2.05f});
        },
        [&] { Of("WALKER")->EventFlags |= CreatureEvent::Blind; },
        [&] { Generator().Enabled = false; },
    };
    for (const auto& ending : endings) {
        Recall("WALKER");
        nib.PutAt({-5.5f, 0, 3}, VEC3F_LEFT);
        ASSERT_TRUE(Within(1, [&] { return Stealth().Seen; }));
        ending();
        EXPECT_TRUE(Within(0.6f, [&] {
            // Most events last for one frame only, so the blinding is repeated at every check
            // until the walker has lost him. The walker may be gone by then, so it is looked up
            // each time.
            if (Of("WALKER") && &ending == &endings[1]) ending();
            return Stealth().GetViewers().IsEmpty();
        }));
        // Only in the first round, where the hero hides, does the walker stay and end its alarm in
        // a state of its own.
        if (&ending == endings) {
            EXPECT_TRUE(Gets("WALKER", State::SURPRISEDBYRUNNEREND));
        }
        Begin(Lookout);
        // Whatever is left of the alarm is dropped, so that the next round doesn't begin with it.
        Stealth().ForgetSeen();
        play.Frames(2);
        EXPECT_FALSE(Stealth().InDanger);
    }
}

TEST_F(Sentries, TheGaugeStartsAgainWhenAGuardSeesNibToo) {
    const auto& clock = *AgentCast<GuardAgent_G>(FindNode("CLOCK")->GetAgent().Get());
    nib.PutAt({-5.5f, 0, 3}, VEC3F_LEFT);
    ASSERT_TRUE(Within(1, [&] { return Stealth().SeenLevel > 0.4f; }));
    Stealth().OnSightGuard(true, clock);
    // The same guard reports twice but counts once: with the walker that makes two viewers and not
    // three.
    Stealth().OnSightGuard(true, clock);
    Stealth().Update(nib.Mover(), 0.02f);
    EXPECT_EQ(Stealth().GetViewers().GetSize(), 2);
    EXPECT_EQ(Stealth().CatcherGuard.Get(), &clock);
    // The gauge was above 0.4 for the walker. It starts from the bottom for the guard that now
    // takes over as the catcher, so the hero isn't caught by the sum of both.
    EXPECT_LT(Stealth().SeenLevel, 0.05f);
}

TEST_F(Sentries, NoSentryStaysInMemoryInAnotherLevel) {
    nib.PutAt({-5.5f, 0, 3}, VEC3F_LEFT);
    // He leaves the level while a sentry is holding him, the moment at which the two are tied
    // together most closely.
    ASSERT_TRUE(Reaches(State::CAUGHTBYHUMAN));
    ASSERT_TRUE(play.GoTo("SHED"));
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_EQ(GuardAgent_G::instances.GetSize(), 0);
    EXPECT_TRUE(WanderingPath().splines.IsEmpty());
    EXPECT_FALSE(Stealth().Seen || Stealth().InDanger || nib.Agent().GetPlayerHud()->shakePad.IsVisible());
}

TEST_F(Sentries, TheWalkerNoticesATouchFromBehind) {
    Begin({-3.6f, 0, 3}, VEC3F_RIGHT);
    // Behind its back he isn't noticed, however near he is, so the turn below comes from the touch
    // alone.
    EXPECT_FALSE(Stealth().InDanger || Stealth().Seen);
    Of("WALKER")->EventFlags |= CreatureEvent::TouchedByPlayer;
    EXPECT_TRUE(Gets("WALKER", State::SURPRISEDBYRUNNERTURN, 0.2f));
}

TEST_F(Sentries, TheThrowerShootsAtAFullGaugeAndNeverCatches) {
    const s32 health = Health();
    nib.PutAt({-8.5f, 0, 5.1f});
    {
        Strip film(play, "thrower", 3);
        ASSERT_TRUE(Gets("PELTER", State::PREPARETHROWINGGUARD));
        // It gets ready before the gauge is full and throws only when it has reached exactly 1.
        EXPECT_LT(Stealth().SeenLevel, 1);
        ASSERT_TRUE(Gets("PELTER", State::SHOOTTHROWINGGUARD));
        EXPECT_EQ(Stealth().SeenLevel, 1);
        ASSERT_TRUE(Reaches(State::IMPACT, 60)) << nib;
        EXPECT_TRUE(Gets("PELTER", State::TAUNTTHROWINGGUARD));
        play.Seconds(0.4f);
    }
    EXPECT_EQ(Health(), health - 1);
    EXPECT_FALSE(nib.WentThrough({State::CAUGHTBYHUMAN}));

    Begin({-7.85f, 0, 5.35f});
    // From this place he can't be seen, and the thrower calms down. Then he is put nearly one unit
    // back, and it turns to face him.
    ASSERT_TRUE(Gets("PELTER", State::WAIT));
    EXPECT_FALSE(Stealth().Seen);
    Begin({-7.85f, 0, 4.4f});
    play.Seconds(0.5f);
    // It looks along -z with an error of less than 12 degrees, since the cosine of that is about
    // 0.98.
    EXPECT_LT((Of("PELTER")->GetRot() * VEC3F_FRONT).z, -0.98f);
}

TEST_F(Sentries, TheThrowerShovesNibWhenHeComesTooNear) {
    // This is right beside the thrower. The blow must come within ten frames, sooner than a gauge
    // could fill and a throw arrive.
    nib.PutAt({-8.3f, 0, 6.56f}, -VEC3F_FRONT);
    EXPECT_TRUE(Reaches(State::IMPACT, 10)) << nib;
}

TEST_F(Sentries, TheTrapSparesNibWhenHeJumpsAndBeatsHimWhenHeStepsOnIt) {
    Begin({-7.07f, 0, 5.35f});
    play.Look("trap");
    // He starts on one side of the trap and lands on the other, so he passes over it.
    ASSERT_TRUE(nib.DoubleJumpTo({-7.07f, 0, 6.15f})) << nib;
    EXPECT_FALSE(nib.WentThrough({State::IMPACT}));
    Begin({-7.07f, 0, 5.2f});
    Strip film(play, "trap_snaps", 3);
    nib.SteerTo("TRAP", 0.5f);
    ASSERT_TRUE(Gets("TRAP", State::TAPETTEATTACK)) << nib;
    // The trap snaps at 0.14 to 0.26 from its middle, so it doesn't wait until he stands on it.
    EXPECT_NEAR(nib.DistanceTo("TRAP"), 0.2f, 0.06f);
    nib.LetGo();
    // One bite takes all of his health, and so he goes back to the checkpoint.
    EXPECT_TRUE(Within(0.2f, [] { return Health() <= 0; }));
    EXPECT_TRUE(Reaches(State::CHECKPOINT)) << nib;
}

TEST_F(Sentries, AnEnemyUsesUpTheTrapUnlessTheTrapIsTough) {
    Begin({-7.07f, 0, 4.9f});
    const auto isBeaten = [](const char* dummy) { return Dummy(dummy).GetState() == DUMMY_STATES::Finished; };
    // The tough trap has to come first, since it survives and serves again in the second round.
    // The other way round there would be none left.
    for (const bool isTough : {true, false}) {
        Dummy("THIEF").Remove(DUMMY_STATES::Waiting);
        Dummy("THIEF").Generate();
        AgentCast<Enemies_G>(Of("TRAP")->Agent)->StickImpact = isTough ? 0 : 1;
        // The mouse is put on one side of the trap and ordered to the other, so its way leads
        // across.
        Of("THIEF")->SetMyPos({-7.07f, 0, 6.2f});
        Of("THIEF")->PCom_GOTOABSPOS(true, {-7.07f, 0, 5.3f}, 1, 0.05f);
        // The mouse must be beaten in both rounds, but the trap only when it isn't tough.
        EXPECT_TRUE(Within(4, [&] { return isBeaten("THIEF") && isBeaten("TRAP") != isTough; })) << isTough;
    }
}

TEST_F(Sentries, TheMouseTakesTheCrateKeepsAwayWithItAndDropsItWhenPunched) {
    Take("THIEFS_CRATE");
    Strip film(play, "thief", 7);
    // This is at the edge of the mouse's rug, where it dares to come and take the crate out of his
    // hands.
    ASSERT_TRUE(nib.WalkTo({-5.68f, 0, 5.4f})) << nib;
    ASSERT_TRUE(Within(5, [] { return Holds("THIEF", "THIEFS_CRATE"); })) << nib;
    nib.LetGo();
    // He stands still here, so the distance is the work of the mouse, and it must not lose the
    // crate on the way.
    ASSERT_TRUE(Within(4, [&] { return nib.DistanceTo(Where("THIEF")) > 0.8f; }));
    EXPECT_TRUE(Holds("THIEF", "THIEFS_CRATE"));

    // When Nib leaves the rug, the mouse settles in the middle of it.
    ASSERT_TRUE(nib.WalkTo({-5.68f, 0, 4.8f})) << nib;
    EXPECT_TRUE(Within(3, [] { return (Where("THIEF") - Place("THIEFS_RUG").Where()).HGetNorm() < 0.25f; }));
    nib.PutAt(Where("THIEF") + VEC3F_FRONT * -0.2f);
    nib.Press(Pad::X);
    ASSERT_TRUE(Gets("THIEF", State::IMPACTENEMIES, 1)) << nib;
    // The crate is let go a moment after the blow has begun.
    play.Frames(2);
    EXPECT_FALSE(Holds("THIEF", "THIEFS_CRATE"));
}

TEST_F(Sentries, TheBinSwallowsTheCrateDiesOfTheRocketAndGivesTheCrateBack) {
    Take("HIDERS_CRATE");
    ASSERT_TRUE(nib.WalkTo({-3.95f, 0, 5.6f})) << nib;
    ASSERT_TRUE(Gets("HIDER", State::HIDERATTLE));
    // At this distance the bin only rattles as a warning. It attacks when he comes about 0.3
    // nearer with the crate.
    EXPECT_FALSE(Gets("HIDER", State::HIDEATTACK, 0.5f));
    {
        Strip film(play, "hider_eats", 3);
        ASSERT_TRUE(nib.WalkTo({-3.95f, 0, 5.92f})) << nib;
        ASSERT_TRUE(Gets("HIDER", State::HIDEATTACKEND));
    }
    EXPECT_TRUE(IsHidden("HIDERS_CRATE"));
    // The crate is hidden inside the bin, and the hero must no longer count as carrying it, or he
    // couldn't take the rocket.
    EXPECT_FALSE(nib.Mover().GetCarried().IsValid());

    Take("HIDERS_ROCKET");
    ASSERT_TRUE(nib.WalkTo({-3.9f, 0, 5.92f})) << nib;
    Strip film(play, "hider_bursts", 5);
    ASSERT_TRUE(Gets("HIDER", State::HIDEDEATH));
    ASSERT_TRUE(Within(1, [] { return Dummy("HIDER").GetState() == DUMMY_STATES::Finished; }));
    nib.LetGo();
    EXPECT_FALSE(IsHidden("HIDERS_CRATE") || IsHidden("HIDER_GLOW"));
    play.Seconds(1);
    // The crate comes out near the bin, and he can pick it up as before. Being swallowed hasn't
    // spoiled it.
    EXPECT_LT((Place("HIDERS_CRATE").Where() - Place("HIDER").Where()).GetNorm(), 0.6f);
    Take("HIDERS_CRATE");
}

TEST_F(Sentries, TheBinBurstsAlsoWhileItSwallows) {
    Begin({-3.95f, 0, 5.6f});
    ASSERT_TRUE(Gets("HIDER", State::HIDERATTLE));
    // The state is requested directly, which saves feeding the bin, and the three frames let it
    // really run before the explosion.
    Of("HIDER")->Request(State::HIDEATTACKEND);
    play.Frames(3);
    Of("HIDER")->EventFlags |= CreatureEvent::Explosion;
    EXPECT_TRUE(Gets("HIDER", State::HIDEDEATHANIM, 0.1f));
}

TEST_F(Sentries, ARacerSteersOneUnitAheadAndPaddlesLessWhileItLeads) {
    // No frames are played while the strokes are counted, so the racer stays in this place and
    // only its decisions are tested.
    CreaturesMove_G& racer = *Enter<Friends_G>("Friends_G", {-4.6f, 0, 2}).GetMover();
    const auto strokesWithNibAt = [&](f32 x) {
        Begin({x, 0, 1});
        s32 strokes = 0;
        PCommand_Z pad;
        for (s32 i = 0; i < 3000; ++i) { // a minute, in steps of 0.02 seconds
            // The pad is emptied before each step, so a press that is found afterwards belongs to
            // this step.
            PaddleAlong(&racer, 0.02f, pad = {}, *FindNode("BEAT"));
            strokes += pad.Buttons[Button::Context].Pressed;
        }
        // The move has equal parts of -x and +z, as for a target one unit further along x and one
        // unit to the side.
        EXPECT_LT((pad.WantedMove - Vec3f(-0.707f, 0, 0.707f)).GetNorm(), 0.05f);
        return strokes;
    };
    // The path leads towards smaller x. With the hero at -6 the racer is behind and strokes every
    // 0.5 seconds, about 120 times. With him at -3 it leads and strokes every 0.62 seconds, about
    // 97 times. The two tolerances don't overlap, so the check can tell them apart.
    EXPECT_NEAR(strokesWithNibAt(-6), 60 / 0.5, 10);
    EXPECT_NEAR(strokesWithNibAt(-3), 60 / 0.62, 8);
}

TEST_F(Sentries, APathWithUnknownNamesIsReportedAndTurnsItsWalkerRound) {
    Rewrite("BEAT",
            "SPLINE FAR_BEAT;WANDERING;END;SPLINE NOWHERE;SPLINE BEAT 0.5;SPLINE TRAP;WAIT_M_OPEN MISSION_RAFT9");
    ReadPaths();
    // Reading the path is enough to find these errors. A path may not lead into itself, and TRAP
    // exists but isn't a path.
    for (const char* word : {": NOWHERE is", ": BEAT is", ": TRAP is", "MISSION_RAFT9"})
        EXPECT_THAT(play.complaints, HasSubstr(word));
    play.complaints.clear();
    ASSERT_TRUE(Gets("WALKER", State::UTURNBYCOMMAND, 8));
    // None of the names after END can be used, so the walker turns at the end of the first path.
    EXPECT_NEAR(Where("WALKER").x, -6, 0.12f);
}

TEST_F(Sentries, PathsWithoutAProbabilityShareWhatTheOthersLeave) {
    // -1 means that no probability is given. In the first case 0.5 is left over and two paths
    // share it, 0.25 each. In the last case the sum is 1.4, and the given values still stay as
    // they are.
    const struct {
        std::vector<f32> given, meant;
    } cases[] = {{{-1, 0.5f, -1}, {0.25f, 0.5f, 0.25f}}, {{-1, 0}, {0.5f, 0}}, {{0.7f, 0.7f}, {0.7f, 0.7f}}};
    for (const auto& each : cases) {
        NextSplineArray choices;
        for (const f32 probability : each.given) choices.Add({.probability = probability});
        WanderingSpline_G::NormalizeProba(choices);
        for (s32 i = 0; i < choices.GetSize(); ++i) EXPECT_FLOAT_EQ(choices[i].probability, each.meant[size_t(i)]);
    }
}

} // namespace
