// The console's settings and a developer's switches, in the whole program.
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "GameManager_Z.h"
#include "Language_Z.h"
#include "NibPlay.h"
#include "Renderer_Z.h"
#include "host_settings.h"
#include <gmock/gmock.h>

namespace {

using testing::HasSubstr;

TEST(ConsoleSettings, TheConsolesLanguageIsUsedWhenTheDiscOffersIt) {
    // Both languages use the English files here. The number of the movie track tells which language is chosen.
    SampleDisc disc("AddLangDefine 1 1 1 0 ENGLISH\nAddLangDefine 2 1 1 2 FRENCH\nInitGameMgr\n");
    Play play(disc.path);
    play.Frames(5);
    // The disc offers no Dutch, so the language stays English.
    hostSettings().language = ConsoleLanguage::Dutch;
    EXPECT_EQ(GetLanguage(false), LangEnglish);
    hostSettings().language = ConsoleLanguage::French;
    EXPECT_TRUE(gData.Cons->InterpCommandLine("SetLanguageAuto"));
    EXPECT_EQ(GetLanguageForMPEG(), 2);
    // The settings are shared by the whole program, so they are put back for the tests that
    // follow.
    hostSettings().language = ConsoleLanguage::English;
}

struct Developer : NibPlay {
    Developer() : NibPlay("SHED") {}

    // The button is down for one frame and up for the next, so that tapping it twice counts as two
    // presses. Only this button is released; a held Z stays down.
    void Tap(u16 button) {
        pressPadButtons(1, button);
        play.Frame();
        releasePadButtons(1, button);
        play.Frame();
    }
};

TEST_F(Developer, SwitchesAndACollectionOverSeveralFramesLeaveTheGamePlayable) {
    // A frame runs after each command, so that effects that show only while the game goes on are
    // covered too.
    for (const char* line : {"Help", "NbHandle", "DeltaTime", "DisplayMemStatus", "MemoryGraphColor 1",
                             "SetDFPath Work", "AddJoyStick", "CloseSBF", "SwitchScreenMode 1", "SwitchScreenMode 0"})
        EXPECT_TRUE(play.Run(line) && play.Frame()) << line;
    EXPECT_THAT(play.TakeComplaints(), HasSubstr("\nMovePlayerTo x y z\n")) << "the help is for the terminal";
    EXPECT_THAT(play.report, HasSubstr("since the last DeltaTime"));
    EXPECT_FALSE(play.Run("RemoveSysRtc NOTHING"));

    // The game doesn't use the second controller. Holding its Z keeps the popup menu open. The presses choose Debug,
    // then Debug Sound.
    ASSERT_TRUE(play.Run("EnablePopupMenu 1"));
    pressPadButtons(1, PadButton::Z);
    Tap(PadButton::Right);
    // Going up from the first item continues at the end of the page, which makes this the short
    // way.
    for (s32 i = 0; i < 3; ++i) Tap(PadButton::Up);
    Tap(PadButton::Right);
    EXPECT_TRUE(gData.HasProgramFlag(ProgramFlag::DebugSound));
    play.Look("popup_and_tracks");
    // Left goes back to the first page, two steps down choose another entry, and Right opens it.
    for (u16 button : {PadButton::Left, PadButton::Down, PadButton::Down, PadButton::Right}) Tap(button);
    // The test doesn't rely on bloom being on or off at the start; it only expects the press to
    // change it.
    const bool hadBloom = gData.MainRdr->IsEffectFlag(EffectFlag::Bloom);
    Tap(PadButton::Right);
    EXPECT_NE(gData.MainRdr->IsEffectFlag(EffectFlag::Bloom) != 0, hadBloom);
    for (u16 button : {PadButton::Left, PadButton::Down, PadButton::Right, PadButton::Right}) Tap(button);
    EXPECT_TRUE(gData.GameMgr->IsCameraUser(0));
    // The same item switches the user camera off again, so the game has its own camera for the
    // jump below.
    Tap(PadButton::Right);
    EXPECT_FALSE(gData.GameMgr->IsCameraUser(0));
    releasePadButtons(1, PadButton::Z);

    // Nothing but this handle knows the node, and the handle doesn't keep it alive, so the
    // collection has to remove it.
    const BaseObject_ZHdl stray = gData.ClassMgr->NewObject("Node_Z");
    ASSERT_TRUE(play.Run("AsynchCheckHandles"));
    // The collection is spread over frames, so the game must run on until it is done.
    ASSERT_TRUE(play.Until([] { return !gData.ClassMgr->IsAsynchChecking(); }));
    EXPECT_FALSE(stray.IsValid());
    EXPECT_EQ(gData.ClassMgr->CheckHandles(), 0) << "it found everything that a collection at once finds";
    // The command is a switch: the first call turns the check on, one frame runs with it, and the
    // second turns it off.
    ASSERT_TRUE(play.Run("CheckMemoryEveryFrame") && play.Frame() && play.Run("CheckMemoryEveryFrame"));
    // A jump starts from standing, and it shows that the game still obeys the first controller.
    ASSERT_TRUE(play.Until(nib.Stands())) << nib;
    nib.Press(Pad::A);
    EXPECT_TRUE(play.Until(nib.IsIn(State::JUMP), 10)) << nib;
}

} // namespace
