/*
 * Lets the hero step into volumes that show notes and hints, speak, play cutscenes or work a
 * switch, and checks that each reacts at the right moment and no more often than it should. Where
 * a level has no fitting volume, a test rewrites a node's text and casts its agent again with
 * Recast, which has to come after the new text. Many tests first show that nothing happens, and
 * then change the one thing that was lacking. The airlock is called directly, without a hero.
 */
#include "Enemies_G.h"
#include "EvenementVolAgent_G.h"
#include "GlobalInGameDatas_G.h"
#include "IT_Condition.h"
#include "IT_DYNBASE_G.h"
#include "IT_Switch.h"
#include "MavironMove.h"
#include "MenuPlayer.h"
#include "PhysicObj_G.h"
#include "Restage.h"
#include "RtcScriptAgent_G.h"
#include "SASVolumeAgent_G.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "VolumeWriter.h"

TEST(Events, TheNoteShowsTheControlsEachTimeTheHeroStepsOnIt) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    MenuPlayer menu(play);
    play.Look("start");
    nib.SteerTo("WELCOME");
    ASSERT_TRUE(play.Until(MenuPlayer::IsOpen));
    nib.LetGo();
    ASSERT_TRUE(menu.UntilOpen());
    EXPECT_NE(MenuPlayer::Text().find("to run"), std::string::npos);
    play.Look("note");
    ASSERT_TRUE(menu.Choose("More") && menu.Choose("Continue") && play.Until(nib.Stands()));

    // He is still on the note after closing it. A jump takes him off the floor but must not count
    // as a new visit; walking to Plot1 and back does.
    nib.Press(Pad::A);
    ASSERT_TRUE(nib.Rest()) << nib;
    EXPECT_FALSE(MenuPlayer::IsOpen()) << "he can try the jump there";

    ASSERT_TRUE(nib.WalkTo("Plot1")) << nib;
    nib.SteerTo("WELCOME");
    EXPECT_TRUE(play.Until(MenuPlayer::IsOpen));
}

TEST(Events, AHintStaysUntilItCanBeRead) {
    LevelPlay play("DREAM");
    Hero nib(play);
    const PageInfosText& hint = Hud()->GetTextInfos();
    ASSERT_TRUE(nib.WalkTo({0, 0, 0.7f})) << nib;
    ASSERT_TRUE(play.Until([&] { return hint.IsVisible(); }));
    // The hint must still be there after 2.5 seconds, and then go away without a button.
    play.Seconds(2.5f);
    EXPECT_STREQ(hint.GetText(), "Follow the scarf to the ^963alarm clock^000.");
    EXPECT_TRUE(play.Until([&] { return !hint.IsVisible(); }));
}

TEST(Events, TheShedTellsOnlyOnceHowToFindTheWay) {
    LevelPlay play("SHED");
    Hero nib(play);
    // Walks him away from the ATTIC's door for a second and tells whether the hint came up. Both
    // calls take the same way, so their results can be compared.
    const auto tells = [&] {
        nib.PutAt("Plot1_ATTIC", VEC3F_BACK);
        nib.Steer(VEC3F_BACK);
        const bool comes = play.Until([] { return Hud()->GetTextInfos().IsVisible(); }, Play::FramesIn(1));
        nib.LetGo();
        return comes;
    };
    EXPECT_TRUE(tells());
    // Going to the ATTIC and back enters the level anew. That the hint has been shown must outlast
    // this.
    ASSERT_TRUE(play.GoTo("ATTIC") && play.GoTo("SHED"));
    EXPECT_FALSE(tells());
}

TEST(Events, TheDiaryAsksOnlyWhenTheHeroHasLanded) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    MenuPlayer menu(play);
    nib.PutAt({-1.6f, 0, -3.1f}, {0, 0, -1});
    play.Look("diary");
    // The jump comes before the steering, so that he gets to the diary through the air.
    nib.Press(Pad::A);
    nib.SteerTo("SAVE");
    ASSERT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); })) << nib;
    nib.LetGo();
    // The first check proves that he really jumped, the second that he was down again when the
    // game paused.
    EXPECT_GT(nib.Highest(), 0.15f);
    EXPECT_LT(nib.Position().y, 0.1f);
    ASSERT_TRUE(menu.UntilOpen());
    play.Look("save");
    // Exactly one line may say Save. Two would mean that the entry was added twice.
    EXPECT_EQ(std::ranges::count(MenuPlayer::Lines(), "Save"), 1);
}

TEST(Events, AVolumeThatNeedsTheButtonReactsOnlyToAHeroWhoFacesIt) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    Rewrite("RUSTLE", "ACTION_DANS_VOLUME");
    Recast<EvenementVolAgent_G>("RUSTLE");
    // He stands on the positive x side of the volume both times. With way 1 he looks away from it
    // and X does nothing, which the check at the start of the second round confirms. With way -1
    // he faces it, and the button hides it.
    for (const f32 way : {1.0f, -1.0f}) {
        nib.PutAt(Place("RUSTLE") + Vec3f(0.3f, -0.1f, 0), {way, 0, 0});
        // A few frames let the volume notice him before the button is pressed.
        play.Frames(5);
        ASSERT_FALSE(IsHidden("RUSTLE"));
        nib.Press(Pad::X);
        ASSERT_TRUE(nib.Rest());
    }
    EXPECT_TRUE(IsHidden("RUSTLE"));
}

TEST(Events, AVolumeThatNeedsTheButtonIgnoresAHeroWhoWasPutElsewhere) {
    LevelPlay play("SHED");
    Hero nib(play);
    nib.PutAt(Place("AT_THE_DIAL") + Vec3f(0, -0.1f, 0));
    play.Frames(5);
    nib.Mover().Reset(); // as when a mission restarts: he leaves the volume without walking out
    nib.Mover().PutAt(Place("AT_THE_DIAL").Where() + Vec3f(0, -0.1f, -3), QUAT_NULL);
    ASSERT_TRUE(play.Until(nib.Stands()));
    // The volume last saw him inside, and he never walked out. The press must still count as one
    // from outside.
    nib.Press(Pad::X);
    ASSERT_TRUE(nib.Rest());
    EXPECT_FALSE(IsHidden("AT_THE_DIAL"));
}

TEST(Events, AVolumeInAChainWaitsForTheNodeBeforeIt) {
    LevelPlay play("GUTTER");
    Hero nib(play);
    Rewrite("RUSTLE", "ACTIVE_IF_PREVIOUS_DONE");
    Recast<EvenementVolAgent_G>("RUSTLE");
    nib.PutAt({0, 0, 5}, {-1, 0, 0});
    ASSERT_TRUE(nib.WalkTo("RUSTLE"));
    // Hiding LEAVES counts as done for the node before RUSTLE. He is inside the volume at this
    // moment, and neither staying nor leaving may set it off; only the next time he walks in does.
    FindNode("LEAVES")->Hide(false);
    ASSERT_TRUE(nib.WalkTo({0, 0, 5}));
    EXPECT_FALSE(IsHidden("RUSTLE"));
    ASSERT_TRUE(nib.WalkTo("RUSTLE"));
    EXPECT_TRUE(IsHidden("RUSTLE"));
}

TEST(Events, AnAirlockOpensForItsEnemiesAndTurnsRoundWhenTheLastHasGone) {
    LevelPlay play("ATTIC");
    SASVolumeAgent_G& airlock = Recast<SASVolumeAgent_G>("CP1");
    const AnimFrame_Z& door = *airlock.GetNodeAnim(0).Get();
    Enemies_G& enemy = Recast<Enemies_G>("PEG1");
    const Agent_ZHdl visitor(enemy.GetHandle());
    // Staying has to be called again before each frame, as for a visitor who remains in the
    // volume.
    const auto stays = [&](s32 frames) {
        for (s32 i = 0; i < frames; ++i) airlock.Staying(visitor), play.Frame();
    };
    stays(3);
    EXPECT_FALSE(door.IsRunning());
    enemy.OpenSas = true;
    stays(3);
    ASSERT_TRUE(door.IsRunning());
    const f32 opened = door.GetTime();
    // The door must have opened by less than a third. Near the middle, the time before and after
    // the turn would be almost the same.
    ASSERT_LT(opened, door.GetDuration() / 3);
    airlock.Exiting(visitor);
    play.Frame();
    // The time is mirrored when the door turns round, so that it goes back from where it was. If
    // it took 1 second and had run for 0.1, it would now stand near 0.9. The tolerance leaves room
    // for the frame just played.
    EXPECT_NEAR(door.GetTime(), door.GetDuration() - opened, 0.05f);
}

TEST(Events, TheCompanionSpeaksWithoutAPauseToAHeroWhoLooksItsWay) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    // The first number comes back in the name of the stream that has to play, TT 330.
    VolumeWriter spoken{.numbers = {330, 1, 1}};
    spoken.boxes = {VolumeWriter::Box(VEC3F_DOWN * 0.4f, VEC3F_ONE * 0.1f)};
    LoadRecord(*FindNode("WELCOME")->GetObject(), spoken);
    FindNode("WELCOME")->SetUserDefine(FindNode("SAVE")->GetUserDefine());
    Rewrite("WELCOME", "ALWAYS_ACTIVE");
    Recast<EvenementVolAgent_G>("WELCOME");
    const Vec3f way = FindNode("WELCOME")->GetRotation() * VEC3F_FRONT;
    nib.PutAt("WELCOME", -way);
    EXPECT_FALSE(ScriptMgr().GetMavironMove()->IsMavironActive());
    // He starts 0.4 behind the volume and walks the way it points, so he has the right direction
    // when he enters.
    nib.PutAt(Place("WELCOME") + -way * 0.4f, way);
    ASSERT_TRUE(nib.WalkTo("WELCOME")) << nib;
    const MavironMove& companion = *ScriptMgr().GetMavironMove();
    EXPECT_TRUE(companion.IsMavironActive());
    EXPECT_TRUE(gData.SoundMgr->IsStreamPlaying("TT 330"));
    EXPECT_TRUE(play.Until([&] { return !companion.IsMavironActive(); }));
}

TEST(Events, AVolumeCanPlayACutsceneThatHidesAndShowsThings) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    Rewrite("SAVE", "PLAYRTC intro");
    Recast<EvenementVolAgent_G>("SAVE");
    // The two nodes behave in opposite ways: SHED disappears during the cutscene and GUTTER is
    // seen only then. The volume says intro and the rule says INTRO, and both must mean the same
    // cutscene.
    Rewrite("SHED", "CONDITION_OBJECT;HIDEBYRTC");
    Rewrite("GUTTER", "CONDITION_OBJECT;DEFAULTHIDE;UNHIDE_R_RUNNING INTRO");
    Conditions().SharedDataInit(PlayedGame());

    nib.PutAt({-1.6f, 0, -3.1f}, {0, 0, -1});
    EXPECT_TRUE(IsHidden("GUTTER"));
    nib.SteerTo("SAVE");
    ASSERT_TRUE(play.Until([] { return IsHidden("SHED"); })) << nib;
    nib.LetGo();
    EXPECT_FALSE(IsHidden("GUTTER"));
    ASSERT_TRUE(play.Run("SetFrame 8") && play.Until([] { return !IsHidden("SHED"); }, 400));
    EXPECT_TRUE(IsHidden("GUTTER"));
    EXPECT_TRUE(play.Until(nib.Stands())) << nib;
}

TEST(Events, ACutsceneThatStartsOnABlackScreenFadesIn) {
    LevelPlay play("ATTIC");
    ASSERT_TRUE(play.Run("StartFadeToBlack 0") && play.Frame());
    play.Run("DPlayRtc INTRO");
    ASSERT_TRUE(play.Until([] { return RtcScriptAgent_G::IsRtcReallyStarted; }));
    // Nothing here asks for a fade from black, so the cutscene itself must have ended the dark. It
    // must still be running, or its end could have done that.
    play.Seconds(0.5f);
    EXPECT_TRUE(RtcScriptAgent_G::IsRtcReallyStarted);
    EXPECT_EQ(Hud()->GetFadeState(), FADE::None);
}

TEST(Events, TheButtonTurnsTheDialInTheShed) {
    LevelPlay play("SHED");
    Hero nib(play);
    const IT_Switch& dial = *AgentCast<IT_Switch>(FindNode("SWITCH")->GetAgent().Get());
    nib.PutAt({-1.45f, 0, 2.48f});
    play.Frames(5);
    EXPECT_EQ(dial.GetPosition(), 0);
    nib.Press(Pad::X);
    ASSERT_TRUE(nib.Rest());
    EXPECT_EQ(dial.GetPosition(), 1);
    play.Look("dial");
}

TEST(Events, ALooseBrickWakesTheTower) {
    LevelPlay play("SHED");
    Hero nib(play);
    const PhysicObj_G& top = *AgentCast<IT_DYNBASE_G>(FindNode("BLOCK3")->GetAgent().Get())->GetBody();
    nib.PutAt({-0.5f, 0, 2.3f}, {-1, 0, 0});
    // The tower has to come to rest first. Blocks still awake from the start of the level would
    // make the last check pass without the brick.
    ASSERT_TRUE(play.Until([&] { return top.Asleep; }));
    nib.SteerTo("TREMOR");
    EXPECT_TRUE(play.Until([&] { return !top.Asleep; }, 30)) << nib;
}
