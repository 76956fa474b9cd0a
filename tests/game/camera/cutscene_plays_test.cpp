// Plays some of the sample disc's cutscenes.
#include "Audience.h"
#include "ChangeLevelVolumeAgent_G.h"
#include "MenuPlayer.h"
#include "Player_G.h"
#include "Restage.h"
#include "ScriptManager_G.h"
#include "Skel_Z.h"
#include "Strip.h"

namespace {

// Both the full and the skipped opening must end in this state. A failed ASSERT leaves this
// function but not the test that called it.
void ExpectReadyToSetOut(Play& play, Hero& nib) {
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    EXPECT_LT(nib.DistanceTo("Plot1"), 0.01f);
    EXPECT_GT(nib.Front().z, 0.99f);
    EXPECT_FALSE(IsHidden("SENTRY"));
    ExpectHandedBack(play, nib);
}

struct Story : NibPlay {
    // Returns once the cutscene is on the screen, not when the command has been given, so the
    // tests can count their times from its start.
    void Open() {
        play.Run("DPlayRtc OPENING");
        ASSERT_TRUE(play.Until(Shows("OPENING")));
    }
};

struct StoryInTheGutter : NibPlay {
    StoryInTheGutter() : NibPlay("GUTTER") {}
};

} // namespace

TEST(Opening, StartsANewGameAndThenLetsThePlayerPlay) {
    LevelPlay play("MENU02");
    Hero nib(play);
    ASSERT_TRUE(MenuPlayer(play).Choose("New game"));
    {
        // The block ends this strip before the next one begins.
        Strip film(play, "opening_start", 3);
        ASSERT_TRUE(play.Until(Shows("OPENING")));
        EXPECT_EQ(Hud()->GetFadeLevel(), 1) << "the screen is dark until then";
        play.Seconds(0.8f);
    }
    Strip film(play, "opening", 30);
    EXPECT_LT(nib.DistanceTo("BED"), 0.01f);
    ASSERT_TRUE(play.Until(Says("gone dark")));
    EXPECT_EQ(Hud()->GetStripState(), STRIP::InPlace);
    play.Look("opening_major");
    // The words must come in this order, each within 24 s of the ones before.
    for (const char* words : {"glows", "doors", "little lamp"})
        ASSERT_TRUE(play.Until(Says(words), Play::FramesIn(24))) << words;

    ASSERT_TRUE(play.Until(nib.IsNear("Plot1", 0.6f), Play::FramesIn(24))) << nib;
    EXPECT_GT(nib.Speed(), 0.3f) << "he walks there";
    ASSERT_TRUE(play.Until(IsOver, Play::FramesIn(6)));
    ExpectReadyToSetOut(play, nib);

    // The way through another level loads ATTIC a second time. Thirty frames are far too few for
    // the opening to play, so if the hero stands by then, it didn't start.
    ASSERT_TRUE(play.GoTo("SHED") && play.GoTo("ATTIC"));
    EXPECT_TRUE(play.Until(nib.Stands(), 30)) << "the opening isn't shown again";
}

TEST_F(Story, TheOpeningCanBeSkippedAfterItsFirstSecondAndLeavesTheSameScene) {
    Open();
    // A is held from the start. After 0.9 s the cutscene must still run, and within the next 15
    // frames it must be over.
    nib.Hold(Pad::A);
    play.Seconds(0.9f);
    EXPECT_TRUE(Runs());
    ASSERT_TRUE(play.Until(IsOver, 15));
    // Forget comes right after the skip, so that WentThrough covers just the time in which the
    // button is still down. A is also the button to jump.
    nib.Forget();
    play.Seconds(1.2f);
    EXPECT_FALSE(nib.WentThrough({State::JUMP})) << "the button that skipped is still down";
    nib.LetGo();
    ExpectReadyToSetOut(play, nib);
}

TEST_F(Story, AShortPressOnlyShowsHowToSkip) {
    Open();
    ASSERT_TRUE(play.Until(Says("gone dark")));
    EXPECT_FALSE(Hud()->OffersSkip());
    // Three presses over 0.9 s must not add up to one long press. They bring up the offer, and a
    // press that is held then ends the cutscene within 1.2 s.
    for (s32 presses = 0; presses < 3; ++presses) {
        nib.Press(Pad::A);
        play.Seconds(0.3f);
    }
    EXPECT_TRUE(Runs() && Hud()->OffersSkip());
    play.Look("skip_offer");
    nib.Hold(Pad::A);
    ASSERT_TRUE(play.Until(IsOver, Play::FramesIn(1.2f)));
    EXPECT_FALSE(Hud()->OffersSkip());
}

TEST_F(Story, APauseHoldsACutsceneAndAResetOrAnotherLevelEndsIt) {
    Open();
    ASSERT_TRUE(play.Until(Says("gone dark")));
    nib.Agent().CallMenuPause(MENU_TYPE::Pause, nullptr);
    const f32 paused = RtcScriptAgent_G::GetPlaying()->GetCurTime();
    ASSERT_TRUE(MenuPlayer::IsOpen());
    play.Seconds(0.4f);
    EXPECT_NEAR(RtcScriptAgent_G::GetPlaying()->GetCurTime(), paused, 0.05f);
    // This press closes the menu and stays down while the cutscene goes on to its next words. A
    // press that began in the menu must not count as the start of a skip.
    nib.Hold(Pad::A);
    ASSERT_TRUE(play.Until([] { return !MenuPlayer::IsOpen(); }, 10));
    ASSERT_TRUE(play.Until(Says("glows"))) << "the press that ends the pause skips nothing";
    nib.LetGo();

    ASSERT_TRUE(play.Run("ResetGame 1"));
    EXPECT_TRUE(IsOver());
    ExpectHandedBack(play, nib);

    Open();
    ASSERT_TRUE(play.Until(Says("gone dark")) && play.GoTo("SHED"));
    EXPECT_TRUE(IsOver());
    ExpectHandedBack(play, nib);
}

TEST_F(StoryInTheGutter, AResetEndsACutsceneWhoseSpeechIsStillLoading) {
    play.Run("DPlayRtc DTH_FALL");
    // While its speech is loading, a cutscene is neither over nor running. The reset has to end it
    // in this state too, and give the hero back.
    ASSERT_TRUE(play.Until([] { return !IsOver(); }));
    ASSERT_FALSE(Runs());
    ASSERT_TRUE(play.Run("ResetGame 1"));
    EXPECT_TRUE(IsOver());
    ExpectHandedBack(play, nib);
}

TEST_F(Story, TheMajorRefusesAnEarlyReportAndMovesHisJaw) {
    Begin(Place("BED") + Vec3f(0.2f, 0, 0.3f), VEC3F_BACK);
    play.Look("bedside");
    nib.SteerTo("AUDIENCE", 0.6f);
    ASSERT_TRUE(play.Until(Shows("ADVICE"))) << nib;
    ASSERT_TRUE(play.Until(Says("Your report? Not yet!")));

    Strip film(play, "advice", 4);
    const Skel_Z* major = Skel_Z::Of(RtcScriptAgent_G::GetPlaying()->RetrieveNodeRtcNode(Name_Z("MAJOR"), false).Get());
    const BoneNode_Z& jaw = *major->FindNodeByName(Name_Z("JawDown"));
    f32 least = 1, most = 0;
    for (s32 frame = 0; frame < Play::FramesIn(2.4f) && play.Frame(); ++frame) {
        // The product of the head's downward and the jaw's forward direction is the sine of the
        // angle by which the jaw is open: 0 when it is shut, and 0.15 at about 9 degrees.
        const f32 drop = (major->FindNodeByName(Name_Z("HEAD"))->GetWorldRotation() * VEC3F_DOWN) *
                         (jaw.GetWorldRotation() * VEC3F_FRONT);
        least = Min(least, drop), most = Max(most, drop);
    }
    EXPECT_EQ(CameraMove_G::Of(PlayedGame().Get())->GetMode(), CameraCommand::Forced);
    EXPECT_NEAR(least, 0, 0.05f);
    EXPECT_GT(most, 0.15f);
    ASSERT_TRUE(play.Until(IsOver));
    ExpectHandedBack(play, nib);
}

TEST_F(Story, TakingAThingPlaysTheCutsceneThatItNames) {
    // The glow gets the text of the node AUDIENCE, which names the cutscene ADVICE, so taking the
    // glow has to play it.
    FindNode("GLOW1")->SetUserDefine(FindNode("AUDIENCE")->GetUserDefine());
    ASSERT_TRUE(nib.Face("GLOW1"));
    nib.SteerTo("GLOW1");
    ASSERT_TRUE(play.Until(Shows("ADVICE")) && play.Until(IsOver)) << nib;
    ExpectHandedBack(play, nib);
}

TEST(Doors, PlayTheCutsceneOfTheLevelBehindThem) {
    LevelPlay play("SHED", "AddLevelRTC ATTIC ADVICE NONE");
    Hero nib(play);
    ASSERT_TRUE(play.Until(nib.Stands()));
    Rewrite("ATTIC", "");
    Recast<ChangeLevelVolumeAgent_G>("ATTIC");
    nib.PutAt("Plot1_ATTIC");
    nib.SteerTo("ATTIC");
    // There is no main player while the levels change. The stick is let go at that point, so that
    // the hero neither stops before the door nor walks on behind it.
    ASSERT_TRUE(play.Until([] { return !MainPlayer(); })) << nib;
    nib.LetGo();
    ASSERT_TRUE(play.Until(Shows("ADVICE")) && play.Until(IsOver));
    ExpectHandedBack(play, nib);
}

TEST_F(StoryInTheGutter, EachCauseOfDeathHasItsCutsceneAndCostsOneLife) {
    const s32 lives = ScriptMgr().PlayerSave.Lives;
    // With a health of 1, the next harm is enough to kill him.
    Health() = 1;
    nib.PutAt(Place("PIT") + Vec3f(0, 0.3f, 0));
    ASSERT_TRUE(play.Until(Shows("DTH_FALL"))) << nib;
    {
        Strip film(play, "death_fall", 8);
        ASSERT_TRUE(play.Until(IsOver));
    }
    ExpectHandedBack(play, nib);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 1);

    // The second death has to start from a hero who is at rest and no longer flashes after the
    // first, or the two would mix.
    ASSERT_TRUE(nib.Rest() && play.Until([&] { return !Mover()->Flashing; }));
    Health() = 1;
    Hit(CreatureEvent::Blow);
    ASSERT_TRUE(play.Until(Shows("DTH_HEAL"))) << nib;
    Strip film(play, "death_heal", 8);
    // This cutscene is skipped while the one before was watched to its end. Both ways have to cost
    // exactly one life.
    nib.Hold(Pad::A);
    ASSERT_TRUE(play.Until(IsOver, Play::FramesIn(1.2f)));
    ExpectHandedBack(play, nib);
    EXPECT_EQ(ScriptMgr().PlayerSave.Lives, lives - 2);
}
