// Bindings, buttons in texts, the players' controllers, and their motors.
#include "CInputDef_G.h"
#include "DVXGameMgr_G.h"
#include "Hero.h"
#include "Language_Z.h"
#include "PaddleChecker_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "States_G.h"
#include "VibrationManager_C.h"
#include "clock.h"
#include "event_log.h"
#include <gmock/gmock.h>

namespace {
// Drives a level by script commands, pressed buttons, pushed sticks and pulled plugs, and checks
// what reaches the hero, the texts, the players and the motors. The hero is built on the level, so
// the level has to be declared before him. Each test gets a level of its own, but its steps build
// on one another.
struct Input : testing::Test {
    LevelPlay play{"SHED"};
    Hero nib{play};
    PaddleChecker_G& pads = PaddleChecker();
};

TEST(Actions, AreNumberedByGroups) {
    const std::pair<const char*, s32> names[] = {
        {"LEFT_ACTION", 0}, {"jump", 0x0C},        {"HUD", 0x10},        {"MINIGAME_0", 0x20}, {"WII_LACC_Z", 0x30},
        {"MENU_UP", 0x40},  {"MENU_SELECT", 0x4B}, {"NEXTCONTEXT1", -1}, {"END_CONTEXT", -1},  {"", -1}};
    for (const auto& [name, id] : names) EXPECT_EQ(CInputDef_G::GetActionID(name), id) << name;
}

TEST_F(Input, AScriptBindsAnActionToOtherButtons) {
    ASSERT_TRUE(play.Run("InputDefAdd jump b y"));
    const std::pair<u16, bool> presses[] = {{Pad::A, false}, {Pad::B, true}, {Pad::Y, true}};
    for (const auto& [button, jumps] : presses) {
        // The hero must be at rest before each press, or the jump from B could still be running
        // when Y is tried.
        ASSERT_TRUE(nib.Rest());
        nib.Press(button);
        EXPECT_EQ(nib.GetState() == State::JUMP, jumps) << button << ": " << nib;
    }
}

TEST_F(Input, TextsNameButtonsAndOtherTexts) {
    ASSERT_TRUE(play.Run("RESETTextAdd"));
    // This text contains the key that it replaces. The key is expected to survive in the result,
    // so a replacement isn't searched again; otherwise this one would never end.
    AddString(9000, "<STR_LOOP>");
    AddString(9001, std::string(400, 'x').c_str());
    ASSERT_TRUE(play.Run("RemapTextAdd STR_OK CROSS; RemapTextAdd STR_LOOP 9000; RemapTextAdd STR_LONG 9001"));
    AddString(9002, "STR_OK, STR_OKSTR_OK! STR_LOOP STR_BACK");
    EXPECT_STREQ(TT(9002), "\1, \1\1! <STR_LOOP> STR_BACK");

    // The 16 bytes hold "a ", 13 of the 400 letters, and the terminator. The rest of the long text
    // and the " b" behind it are cut off.
    char cramped[16] = "a STR_LONG b";
    InputDef().Remap(cramped, sizeof cramped);
    EXPECT_STREQ(cramped, "a xxxxxxxxxxxxx");
}

TEST_F(Input, APlayerGetsThePadThatHeTouchesAndTheGamePausesWhenItIsGone) {
    // Withdrawing the wish and making it again leaves the player without a pad, so that the stick
    // has to earn him one.
    pads.SetPlayerWanted(0, false);
    pads.SetPlayerWanted(0, true);
    movePadStick(2, 16, 0);
    play.Frames(3);
    EXPECT_EQ(pads.GetPlayerPad(0), -1) << "the stick is only a little off its centre";
    movePadStick(2, 0, 56);
    EXPECT_TRUE(play.Until(nib.IsIn(State::RUN), 25)) << "the hero follows the stick";
    EXPECT_EQ(pads.GetPlayerPad(0), 2);

    plugPad(2, SINone);
    EXPECT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }, 5));
    EXPECT_EQ(pads.GetPlayerPad(0), -1);
}

TEST_F(Input, TheMotorFollowsItsPatternUnlessItIsRefused) {
    VibrationManager_C& rumble = VibrationMgr();
    plugPad(0, SIStandard);
    play.Seconds(1);
    const s32 pad = nib.Agent().GetPlayerPad();
    switchLog(LogKind::Motors, true);
    const u32 start = retraceCount();
    ASSERT_TRUE(rumble.Play(pad, Rumble::Pulses));
    EXPECT_FALSE(rumble.Play(pad, Rumble::Short, 10));
    play.Seconds(1.5f);
    switchLog(LogKind::Motors, false);
    std::vector<f32> switches;
    for (const LoggedEvent& event : takeLoggedEvents()) switches.push_back(f32(event.retrace - start) / 60);
    // Pointwise also compares the lengths, so an extra switch fails the test as well as a late
    // one.
    EXPECT_THAT(switches, testing::Pointwise(testing::FloatNear(0.05f), {0.0f, 0.4f, 0.6f, 0.8f, 1.0f, 1.2f}));
    EXPECT_FALSE(rumble.StopVibration(pad)) << "the pattern has ended";

    rumble.StopAllVibrations();
    play.Seconds(0.8f);
    // After everything was stopped, new patterns are refused for a while: still after 0.8 seconds,
    // but no longer after a full second.
    EXPECT_FALSE(rumble.Play(pad, Rumble::Idle));
    play.Seconds(0.2f);
    EXPECT_TRUE(rumble.Play(pad, Rumble::Idle));
    play.Seconds(2.2f);
    EXPECT_TRUE(rumble.StopVibration(pad)) << "the pattern loops";

    ASSERT_TRUE(rumble.Play(pad, Rumble::Idle));
    nib.Press(Pad::Start);
    ASSERT_TRUE(play.Until([] { return ScriptMgr().IsPaused(); }, 5));
    EXPECT_FALSE(rumble.StopVibration(pad)) << "the pause has done so";

    rumble.DeactivateVibrations();
    // Reset doesn't lift the deactivation.
    rumble.Reset();
    EXPECT_FALSE(rumble.Play(pad, Rumble::Short));
    rumble.ActivateVibrations();
    Profile().SetFadeVolume(0.9f);
    EXPECT_FALSE(rumble.Play(pad, Rumble::Short)) << "the game is fading";
    Profile().SetFadeVolume(1);
    EXPECT_TRUE(rumble.Play(pad, Rumble::Short));
    plugPad(0, SINone);
    play.Frames(2);
    EXPECT_FALSE(rumble.Play(pad, Rumble::Short));
}
} // namespace
