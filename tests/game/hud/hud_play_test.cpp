/*
 * Plays the ATTIC level and checks what the game's HUD and the player's own HUD show, sound and
 * allocate. Commands, saved values and pad buttons go in, and the state of the pages, their texts
 * and the pixels of a picture are read back. Frames from `play` run the whole game, while Skip
 * updates just the two HUDs, which makes long waits cheap and keeps the rest of the level still. A
 * change that the game itself must notice therefore needs a frame before it is checked.
 */
#include "DVXGameMgr_G.h"
#include "GameManager_Z.h"
#include "GlobalInGameDatas_G.h"
#include "InGamePlayer_G.h"
#include "Language_Z.h"
#include "MenuPlayer.h"
#include "Player_G.h"
#include "ProgramControl_Z.h"
#include "Renderer_Z.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "SoundManager_Z.h"
#include "TextVariables_G.h"
#include "controllers.h"
#include <gmock/gmock.h>

using namespace testing;
using enum INTERFACEPAGE_STATE;

namespace {

struct HudPlay : Test {
    /// The sum of red, green and blue in the middle of row `y`.
    static s32 Brightness(const Picture& picture, u32 y) {
        return picture.At(320, y)[0] + picture.At(320, y)[1] + picture.At(320, y)[2];
    }
    /// Lets time pass for the HUDs alone, without frames.
    void Skip(f32 seconds) {
        // Stopping at half a step keeps rounding errors from adding or losing an update:
        // Skip(0.5f) makes 10 of them, and Skip(0.05f) makes one.
        for (; seconds > 0.025f; seconds -= 0.05f) hud.Update(0.05f), PlayerHud().Update(0.05f);
    }
    // Looks the HUD up anew at every call, because the main player can be replaced during a test.
    // There must be a main player at that moment.
    static InGamePlayer_G& PlayerHud() { return *MainPlayer()->GetPlayerHud(); }
    static f32 Volume() { return Profile().GetFadeVolume(); }

    LevelPlay play{"ATTIC"};
    GlobalInGameDatas_G& hud = *Hud();
};

TEST_F(HudPlay, FadesAndStripsCoverTheScreen) {
    ASSERT_GT(Brightness(play.Look(), 398), 0);
    // A strip of 0.175 of 480 rows is 84 rows high, so the lower one starts at row 396. Row 394
    // therefore shows the white fade and row 398 the black strip.
    hud.StartStripOn(0, 0.175f);
    hud.StartFadeToBlack(0, {.white = true, .betweenStrips = true});
    const Picture white = play.Look();
    EXPECT_GT(Brightness(white, 394), 3 * 250);
    EXPECT_EQ(Brightness(white, 398), 0);
    EXPECT_EQ(Volume(), 0);
    EXPECT_FALSE(PlayerHud().IsShown(InGamePlayer_G::InGame));

    hud.DisableFade(false);
    hud.StartSepiaFilter(0.6f, 0.6f);
    hud.StartDialog("Who left the light on?", 1);
    EXPECT_EQ(Brightness(play.Look("strips"), 470), 0);
    EXPECT_EQ(Volume(), 1);

    // A fade doesn't uncover a level whose parts are still being loaded.
    auto& parts = gData.GameMgr->GetGame(0)->GetWorld().Get()->GetSubLevels();
    // Adds a part that never finishes loading. The fade takes 0.3 s but is still at 1 after 1.1 s.
    // Once the part is removed, 0.4 s are enough.
    parts[parts.Add()].state = SubWorldData_Z::Coming;
    hud.SetBlackScreen();
    hud.StartFadeFromBlack(0.3f);
    Skip(1.1f);
    EXPECT_EQ(hud.GetFadeLevel(), 1);
    EXPECT_EQ(hud.GetSubtitle(), nullptr);
    parts.Remove(parts.GetSize() - 1);
    Skip(0.4f);
    EXPECT_EQ(hud.GetFadeState(), FADE::None);
}

TEST_F(HudPlay, ACountdownCallsItsNumbers) {
    hud.StartCountdown(4);
    // One pass lasts 0.99 s, so the checks fall just before and just after each full second.
    // "Two", for example, is silent at 0.99 s and heard at 1.29 s. After four passes 3.96 s are
    // over, and the last 0.1 s ends the countdown.
    for (const HudSound call : {HudSound::Three, HudSound::Two, HudSound::One, HudSound::Go}) {
        const auto isHeard = [&] { return gData.SoundMgr->FindTrack(hud.GetSound(call), {}, nullptr) >= 0; };
        EXPECT_FALSE(isHeard()) << s32(call);
        // A countdown that is already running ignores a new start. Otherwise the next number would
        // not be called on time.
        hud.StartCountdown(9);
        hud.Update(0.3f);
        EXPECT_TRUE(isHeard()) << s32(call);
        if (call == HudSound::Go) play.Look("go");
        hud.Update(0.69f);
    }
    hud.Update(0.1f);
    EXPECT_FALSE(hud.IsCountingDown());
}

TEST_F(HudPlay, AHintShowsItsPiecesWhileTheHeroIsFree) {
    const PageInfosText& hint = hud.GetTextInfos();
    ASSERT_TRUE(play.Run("AddInGameTextInfos 320 6"));
    ASSERT_TRUE(play.Until([&] { return hint.GetState() == Shown; }));
    play.Look("hint");
    EXPECT_THAT(hint.GetText(), StartsWith("Good evening"));
    Skip(2.5f);
    play.Run("AddInGameTextInfos 320 6");
    EXPECT_THAT(hint.GetText(), StartsWith("Somebody")) << "the hint doesn't start again";

    // Hiding the player's interface only interrupts the hint: it is visible again one frame after
    // the interface returns, and disappears for good later.
    MainPlayer()->HidePlayerInterface();
    play.Frame();
    EXPECT_EQ(hint.GetState(), Hidden);
    MainPlayer()->ShowPlayerInterface();
    play.Frame();
    EXPECT_TRUE(hint.IsVisible());
    Skip(3.1f);
    play.Frame();
    EXPECT_EQ(hint.GetState(), Hidden);
}

TEST_F(HudPlay, AHintShowsValuesAndTheWholeOfALongText) {
    const PageInfosText& hint = hud.GetTextInfos();
    std::string rest = " more crumbs of light";
    // The text grows to 21 + 20 * 19 = 401 characters, and the value in front of it adds one more.
    for (s32 i = 0; i < 20; ++i) rest += ", and a little more";
    AddString(900, ("{apples}" + rest).c_str());
    TextVariables().AddTextVariable(Name_Z("apples"), "3");
    ASSERT_TRUE(play.Run("AddInGameTextInfos 900 20"));
    ASSERT_TRUE(play.Until([&] { return hint.GetState() == Shown; }));
    play.Look("long_hint");
    EXPECT_EQ(hint.GetText(), "3" + rest);
    // The value is filled in again while the hint is on the screen, so a new one appears after a
    // frame. When the variable is gone, the last value stays instead of the bare name in braces.
    TextVariables().AddTextVariable(Name_Z("apples"), "2");
    play.Frame();
    EXPECT_EQ(hint.GetText(), "2" + rest);
    TextVariables().RemoveTextVariable(Name_Z("apples"));
    play.Frame();
    EXPECT_EQ(hint.GetText(), "2" + rest) << "the mission that counts them is over";
}

TEST_F(HudPlay, TheLifeGaugeComesWhenHealthChangesOrThePlayerAsks) {
    PageLife& life = PlayerHud().life;
    PlayerSaveStruct_G& nib = ScriptMgr().PlayerSave;
    // Returns the strongest red of a point during half a second. A blinking point changes all the
    // time, so a single sample could catch it at its darkest.
    const auto reddest = [&](s32 point) {
        f32 most = 0;
        for (s32 i = 0; i < 10; ++i) Skip(0.05f), most = Max(most, life.GetSegment(point)->quad.color.r);
        return most;
    };
    nib.HealthMax = 5;
    ASSERT_TRUE(play.Until([&] { return life.GetState() == Shown; }));
    Skip(8);
    EXPECT_EQ(life.GetState(), Gone);
    pressPadButtons(0, PadButton::Up);
    ASSERT_TRUE(play.Until([&] { return life.GetState() == Shown; }, 30));
    play.Look("life");
    releasePadButtons(0, PadButton::Up);
    // Skip updates the HUDs alone, so these frames give the rest of the game a chance to take in
    // the released button.
    play.Frames(3);
    Skip(8);

    nib.Health = 2;
    EXPECT_NEAR(reddest(3), 0.75f, 0.02f) << "the lost point blinks";
    EXPECT_EQ(life.GetState(), Shown);
    // With a maximum of 5, the points are segments 1 to 5, the end piece is segment 6, and what
    // follows is hidden.
    EXPECT_EQ(life.GetSegment(6)->quad.texture, HudTexture::LifeEnd3);
    EXPECT_TRUE(life.GetSegment(7)->hidden);
    Skip(2);
    EXPECT_FLOAT_EQ(reddest(3), 0.15f);

    nib.Health = 1;
    // Eight seconds were enough for the gauge to go away before. With one point left it stays even
    // after ten, and that point keeps blinking.
    Skip(10);
    EXPECT_EQ(life.GetState(), Shown);
    EXPECT_NEAR(reddest(1), 0.75f, 0.02f);

    nib.Health = nib.HealthMax = 100; // more than the gauge can show
    EXPECT_NEAR(reddest(8), 1, 0.02f);
}

TEST_F(HudPlay, ANewCharacterInTheMiddleOfALevelHasALifeGaugeAndCounters) {
    const auto counts = [&](const char* text) {
        return play.Until(
            [=] { return PlayerHud().collect.IsVisible() && PlayerHud().collect.GetText() == std::string(text); });
    };
    ASSERT_TRUE(counts("0/20"));
    // Kept only to recognize the new player by a different address. It must not be dereferenced
    // after the change.
    const Player_G* nib = MainPlayer();
    ASSERT_TRUE(play.Run("ChangeCurrentPerso WICK"));
    // There may be no main player for a while during the change, and PlayerHud() can't be called
    // until there is one.
    ASSERT_TRUE(play.Until([&] { return MainPlayer() && MainPlayer() != nib; }));
    EXPECT_TRUE(play.Until([] { return PlayerHud().life.GetState() == Shown; }));
    EXPECT_TRUE(counts("0/20"));
    play.Look("wick");
}

TEST_F(HudPlay, ACountdownWaitsInAPauseAndEndsWithItsLevel) {
    hud.StartCountdown(4);
    ProgramPause();
    // Five seconds would finish a countdown from 4 if the pause didn't hold it.
    play.Seconds(5);
    EXPECT_TRUE(hud.IsCountingDown());
    ProgramUnPause();
    ASSERT_TRUE(play.GoTo("SHED"));
    EXPECT_FALSE(hud.IsCountingDown());
}

TEST_F(HudPlay, ASteadyFrameAllocatesNothing) {
    InGamePlayer_G& own = PlayerHud();
    // Switches on many parts of both HUDs together, so that the count below covers their updates
    // and drawing at the same time.
    own.timer.time = 9.7f;
    own.timer.shown = own.timer.needToBeDrawn = own.wrongWay.needToBeDrawn = true;
    hud.AddInGameTextInfos(310, 20);
    hud.StartCountdown(4);
    play.Run("PersoSPEED");
    ASSERT_TRUE(play.Until([&] { return hud.GetTextInfos().GetState() == Shown; }));
    EXPECT_EQ(own.timer.GetState(), Shown);
    EXPECT_EQ(own.wrongWay.GetState(), Shown);
    play.Look("everything");

    // Counts only what the HUDs do: the level may load from auxiliary RAM at any time.
    const auto countAllocations = [&] {
        // No frame passes between the two readings, so their difference covers just the 10 updates
        // from Skip and the two draws.
        const s32 before = MemManager.GetFrameNbAlloc();
        Skip(0.5f);
        own.Draw(&gData.MainRdr->GetViewport(0));
        hud.Draw(&gData.MainRdr->GetViewport(hud.FullScreen));
        return MemManager.GetFrameNbAlloc() - before;
    };
    countAllocations(); // not checked: the first time, the renderer's lists may still grow
    play.Frame();
    EXPECT_EQ(countAllocations(), 0);
}

TEST(PlayerHud, APageThatAnOptionSwitchesComesAndGoesWithThePause) {
    // Declared before `play` and so destroyed after it: the page outlives the level whose HUD it
    // is added to.
    struct Counter : InterfacePage {
        bool NeedToBeDrawn() const override { return Profile().GetConfig().invertX; }
    } counter;
    LevelPlay play("ATTIC");
    MenuPlayer menu(play);
    InGamePlayer_G& hud = *MainPlayer()->GetPlayerHud();
    hud.AddPage(counter);
    counter.InitPage(hud);
    // Choosing the option flips it, so the page must be visible after the first visit to the menu
    // and hidden after the second.
    for (const bool isSwitchedOn : {true, false}) {
        menu.Press(PadButton::Start);
        ASSERT_TRUE(menu.Choose("Options") && menu.Choose("Camera left/right"));
        menu.Press(PadButton::B);
        menu.Press(PadButton::B);
        ASSERT_TRUE(play.Seconds(0.5f) && !MenuPlayer::IsOpen()) << MenuPlayer::Text();
        EXPECT_EQ(counter.IsVisible(), isSwitchedOn);
    }
}

} // namespace
