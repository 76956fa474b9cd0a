/*
 * Plays two strength missions of the garden from start to end: a carrot pulled out with timed
 * swings, and a lift driven by hammering a button. Both fixtures build on MissionPlay, which gives
 * the tests the hero, the menu and the mission's record, and cast the running mission to its own
 * class, so Dial and Button are for use only while that mission runs. A test gets the mission
 * going, drives it with swings, hammering or a script command, and then looks at its state, the
 * record or the hero. At the end both missions also go through the Interruptions suite.
 */
#include "Anim_G.h"
#include "CharsData_G.h"
#include "DVXGameMgr_G.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "Interruptions.h"
#include "MemoryCardManager_C.h"
#include "Mission_PushButton.h"
#include "Mission_PushLift.h"
#include "Parameters_Z.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "Strip.h"
#include "WinStrength.h"
#include "console_os.h"
#include <gmock/gmock.h>

namespace {

// A direction, not a place: PutAt takes it as its second argument, after the position.
constexpr Vec3f FromThePath(0, 0, -1);
// Where a swing must stop to be good. It is taken from the mission itself, so the tests follow if
// the zone moves.
constexpr f32 Green = Mission_PushButton::ZoneCentre;

// Checks that the mission has let go of the hero, the camera and the buttons. The ASSERT leaves
// only this function, so a calling test goes on after a failure here.
void ExpectHandedBack(MissionPlay& played) {
    ASSERT_TRUE(played.GoOn() && played.nib.Rest()) << played;
    EXPECT_FALSE(played.Running());
    // Both names are looked up whichever mission was played, so neither node may be missing or
    // renamed when this runs.
    for (const char* fixed : {"CAMERA_POS", "LIFT_CAMERA"})
        EXPECT_GT((Place(fixed).Where() - played.nib.Camera().GetWorldTranslation()).GetNorm(), 0.05f);
    // A belongs to the mission while it runs; that it makes him jump within 5 frames shows that
    // the normal controls are back.
    played.nib.Press(Pad::A);
    EXPECT_TRUE(played.play.Until(played.nib.IsIn(State::JUMP), 5) && played.nib.Rest()) << played;
}

// ---- The carrot

struct Carrot : testing::Test, MissionPlay {
    Carrot() : MissionPlay("GARDEN", "MISSION_PUSHBUTTON1") {}
    Mission_PushButton& Dial() const { return *Running<Mission_PushButton>(); }
    // Looks the mission up again at each check, so it must still be running while this waits.
    bool UntilReady() {
        return play.Until([&] { return Dial().GetState() == BUTTON_STATE::Ready; });
    }
    /// How much of the rope's animation has been played.
    static f32 RopeShare() {
        const MixAnim_Z& layer =
            AgentCast<AnimatedAgent_Z>(FindNode("CARROT_ROPE")->GetAgent().Get())->GetPlayer().Get()->GetLayer(0);
        return layer.time / layer.animation.Get()->GetDuration();
    }
};

TEST_F(Carrot, IsPulledOutWithThreeGoodSwings) {
    nib.PutAt({1.3f, 0, -2.8f}, FromThePath);
    ASSERT_TRUE(nib.Rest());
    play.Look("carrot_before");
    {
        // The braces end the strip as soon as the mission is won, so the checks below stay out of
        // it.
        Strip film(play, "carrot", 16);
        ASSERT_TRUE(WinPushButton(play, nib)) << *this;
    }
    ExpectHandedBack(*this);
    EXPECT_TRUE(IsHidden("CARROT_ROPE") && !IsHidden("PRIZE_CARROT"));
    play.Look("carrot_after");
}

TEST_F(Carrot, IsWonBeforeAClosedWindowEndsTheProgram) {
    // Saves first and waits for the card, so that the win is all that is unsaved when the window
    // closes.
    ASSERT_TRUE(Start(FromThePath) && play.Run("Save") && play.Until([] { return !MemoryCard().IsBusy(); }));
    ASSERT_TRUE(play.Run("WinCurrentMission") && play.Seconds(0.3f));
    closeWindow();
    ASSERT_TRUE(menu.UntilOpen()) << "the program has ended during the fade to black";
    EXPECT_THAT(menu.Lines(), testing::Contains("Save first"));
}

TEST_F(Carrot, TheScreenIsDarkWhileTheCharacterChanges) {
    ASSERT_TRUE(WalkIn(FromThePath));
    s32 framesWithout = 0, seen = 0;
    // Counts the frames without a main player, and among them those in which the screen isn't
    // fully dark. The wait ends only when he is back after at least one such frame, so the test
    // can't pass by missing the change.
    ASSERT_TRUE(play.Until([&] {
        const bool isThere = MainPlayer();
        framesWithout += !isThere;
        seen += !isThere && Hud()->GetFadeLevel() < 1;
        return isThere && framesWithout > 0;
    }));
    EXPECT_EQ(seen, 0) << "of " << framesWithout << " frames";
}

TEST_F(Carrot, AGoodPushAddsItsScoreAndEachKindOfMissCostsATwentieth) {
    ASSERT_TRUE(WalkIn(FromThePath) && UntilMenu(MENU_TYPE::Tutorial)) << *this;
    play.Look("carrot_tutorial");
    ASSERT_TRUE(UntilStarted()) << *this;
    const Vec3f stand = nib.Position();
    // With the stick held to the side he must still stay within 0.01 of his place, and the rope
    // must not have moved.
    nib.Stick(1, 0);
    play.Seconds(0.4f);
    play.Look("carrot_ready");
    EXPECT_LT(nib.DistanceTo(stand), 0.01f);
    EXPECT_EQ(RopeShare(), 0);

    ASSERT_TRUE(SwingDial(play, nib, 0.62f, Green)) << *this;
    f32 progress = 0.25f;
    EXPECT_FLOAT_EQ(Dial().GetReussitePercent(), progress);
    play.Frames(3);
    play.Look("carrot_push");
    EXPECT_EQ(nib.GetState(), State::STATIC_ACTION);
    ASSERT_TRUE(UntilReady());
    EXPECT_NEAR(RopeShare(), progress, 0.04f);

    // Power first, then the stop. The first and the last stop at Green, so only their powers of 2
    // and 0.1 can make them miss; the two in between stop elsewhere.
    const std::pair<f32, f32> misses[] = {{2, Green}, {0.5f, -1}, {0.7f, 0.45f}, {0.1f, Green}};
    for (const auto& [power, stop] : misses) {
        SwingDial(play, nib, power, stop);
        ASSERT_TRUE(UntilReady());
        // The progress shrinks inside the check and carries over to the next pass: 0.25, 0.2375,
        // 0.2256, 0.2143, 0.2036. A miss costs a twentieth of what is left, not of the whole.
        EXPECT_FLOAT_EQ(Dial().GetReussitePercent(), progress *= 0.95f) << power << ' ' << stop;
    }
    play.Look("carrot_miss");
    nib.Press(Pad::A);
    EXPECT_EQ(Dial().GetState(), BUTTON_STATE::Ready) << "he needs half a second";
    play.Seconds(0.5f);
    // After a miss the rope's layer is expected at the rest of the way instead of at the progress
    // itself: 1 - 0.2036, about 0.796.
    EXPECT_NEAR(RopeShare(), 1 - progress, 0.04f);

    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost()) << *this;
    ExpectHandedBack(*this);
}

TEST_F(Carrot, HasAGaugeThatRisesAsFastAt60FramesASecondAsAt30) {
    ASSERT_TRUE(Start(FromThePath) && play.Seconds(1) && SwingDial(play, nib, 0.62f, Green)) << *this;
    // Sets the frame length and lets one frame pass with it before measuring. C++ doesn't fix
    // which of the two calls below runs first, so each sets its own length and starts from the
    // value it finds.
    const auto riseWith = [&](const char* frame, s32 frames) {
        play.Run(frame);
        play.Frame();
        const auto& gauge = MissionTemplate_G::HeroHud()->pushButtonJauge;
        const f32 from = gauge.GetShownValue();
        play.Frames(frames);
        return gauge.GetShownValue() - from;
    };
    // 10 x 0.83333 and 5 x 1.66667 both come to 8.3333, so the same time passes and the gauge must
    // rise equally.
    EXPECT_NEAR(riseWith("SetFrame 0.83333", 10), riseWith("SetFrame 1.66667", 5), 1e-4f);
}

TEST_F(Carrot, NeedsASpeedForItsCursorButNeitherARopeNorACamera) {
    // Kept to be put back below, because the second half needs a mission that starts.
    const f32 speeds[] = {GetParameter(100), GetParameter(101)};
    AddParameters(100, 0.0f), AddParameters(101, 0.0f);
    ASSERT_TRUE(WalkIn(FromThePath) && nib.Rest()) << *this;
    EXPECT_THAT(play.TakeComplaints(), testing::ContainsRegex("MISSION_PUSHBUTTON1 lacks .* cursor"));
    EXPECT_TRUE(!Running() && IsHandedBack()) << *this;

    AddParameters(100, speeds[0]), AddParameters(101, speeds[1]);
    // Now the text names a rope that isn't there, and CAMERA_POS gets another name so that a
    // search for it fails. Both may only lead to complaints; the mission must still be won.
    Rewrite("MISSION_PUSHBUTTON1", "DEF_ROPE NOWHERE;DONTASKFORSAVE");
    Volume().GetNode().Get()->GetByName(Name_Z("CAMERA_POS"), false).Get()->SetName(Name_Z("GONE"), true);
    ASSERT_TRUE(Start(FromThePath) && WinPushButton(play, nib)) << *this;
    EXPECT_THAT(play.TakeComplaints(),
                testing::AllOf(testing::HasSubstr("DEF_ROPE"), testing::HasSubstr("CAMERA_POS")));
}

// ---- The lift

struct Lift : testing::Test, MissionPlay {
    Lift() : MissionPlay("GARDEN", "MISSION_PUSHLIFT1") {}
    Mission_PushLift& Button() const { return *Running<Mission_PushLift>(); }
};

TEST_F(Lift, StartsAfterElevenSecondsOfHammeringAndTakesTheHeroUp) {
    nib.PutAt({-1.1f, 0, -3.9f}, FromThePath);
    ASSERT_TRUE(nib.Rest());
    play.Look("lift_before");
    {
        Strip film(play, "lift", 18);
        ASSERT_TRUE(WinPushLift(play, nib)) << *this;
    }
    // Accepts 10 to 13 seconds.
    EXPECT_NEAR(Record().CurrentTime, 11.5f, 1.5f);
    ExpectHandedBack(*this);
    ASSERT_TRUE(play.Until([&] { return nib.Position().y > 0.9f; })) << nib;
    play.Look("lift_after");
    EXPECT_TRUE(nib.WalkTo("STORE_GLOW2") && nib.Position().y > 0.85f) << nib;

    // The hero has fallen off, and keeps walking towards the lift. It comes down in front of him, not onto him. Then it
    // takes him up again.
    nib.PutAt({-1.1f, 0, -4.2f}, FromThePath);
    nib.SteerTo("STORE_LIFT");
    const auto isOnIt = [&] { return nib.DistanceTo("STORE_LIFT") < Hero::Near; };
    ASSERT_TRUE(play.Until(isOnIt, Play::FramesIn(20))) << nib;
    EXPECT_LT(Place("STORE_LIFT").Where().y, 0.1f);
    EXPECT_TRUE(nib.Rest() && play.Until([&] { return nib.Position().y > 0.9f; }, Play::FramesIn(10))) << nib;
}

TEST_F(Lift, ThrowsTheHeroBackToTheStartWhenHeStopsAfterTheFirstPhase) {
    ASSERT_TRUE(Start(FromThePath) && play.Until(nib.IsIn(State::PUSHLIFTCURRENT))) << *this;
    EXPECT_LT(Place("LIFT_RING").Where().z - Profile().GetFirmPlace().position.z, 0.2f)
        << "if the player quits now, the hero goes on in front of the lift";
    // WentThrough is to judge only the states from here on, without those of the way into the
    // mission.
    nib.Forget();
    play.Seconds(1.5f);
    play.Look("lift_ready");
    EXPECT_FALSE(nib.WentThrough({State::PUSHLIFTEND})) << "before the first phase he can take his time";

    ASSERT_TRUE(HammerUntil(
        play, nib, [&] { return Button().GetPhasesPassed() == 1; }, 5))
        << *this;
    play.Look("lift_pushing");
    EXPECT_EQ(nib.Mover().CurrentAnim, Anim::LiftChangeGrip);
    // Nobody presses the button any more. He must go through the end and the start again until he
    // stands ready, and the phase he had passed no longer counts.
    ASSERT_TRUE(play.Until([&] {
        return nib.WentThrough({State::PUSHLIFTEND, State::PUSHLIFTSTART, State::PUSHLIFTCURRENT});
    })) << *this;
    play.Seconds(0.4f);
    EXPECT_EQ(Button().GetPhasesPassed(), 0);
    EXPECT_EQ(nib.GetState(), State::PUSHLIFTCURRENT);
    EXPECT_EQ(nib.Mover().CurrentAnim, Anim::LiftPushLow);
}

TEST_F(Lift, DoesNotStartWithoutItsCharactersButDoesWithoutItsCamera) {
    // A reference to the name itself, so StrCpy renames the character. It also serves to put the
    // name back, when a search for P_PELO would fail.
    String_Z<12>& name = ScriptMgr().GetCharacter(ScriptMgr().GetIdCharacter(Name_Z("P_PELO")))->CharName;
    name.StrCpy("NOBODY");
    ASSERT_TRUE(WalkIn(FromThePath) && menu.Choose("Yes") && GoOn() && nib.Rest()) << *this;
    EXPECT_THAT(play.TakeComplaints(), testing::HasSubstr("MISSION_PUSHLIFT1 lacks the character P_Pelo"));
    EXPECT_TRUE(!Running() && IsHandedBack()) << *this;

    name.StrCpy("P_PELO");
    FindNode("LIFT_TARGET")->SetName(Name_Z("GONE"), true);
    ASSERT_TRUE(Start(FromThePath) && play.Until(nib.IsIn(State::PUSHLIFTCURRENT))) << *this;
    ASSERT_TRUE(play.Run("LoseCurrentMission") && UntilLost()) << *this;
    ExpectHandedBack(*this);
}

// Gives the start the form that a MissionCase takes, a function of the mission alone, with the
// direction filled in.
bool StartFromThePath(MissionPlay& played) { return played.Start(FromThePath); }
INSTANTIATE_TEST_SUITE_P(
    Strength, Interruptions,
    testing::Values(MissionCase{"GARDEN", "MISSION_PUSHBUTTON1", "", StartFromThePath,
                                [](MissionPlay& played) { return WinPushButton(played.play, played.nib); }},
                    MissionCase{"GARDEN", "MISSION_PUSHLIFT1", "", StartFromThePath,
                                [](MissionPlay& played) { return WinPushLift(played.play, played.nib); }}));

} // namespace
