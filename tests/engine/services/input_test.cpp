/*
 * Scripted controllers are pressed, moved and unplugged, and the tests check what the input
 * manager makes of it. A change on a pad reaches the device's buttons, sticks and controls in the
 * next UpdateInput, and the actions of a context one update later. Checks on a device therefore
 * run one frame, while checks on an action run at least two. The fixture binds the controls,
 * defines two actions on them and lets one context follow controller 0.
 */
#include "ConsoleSession.h"
#include "GCInput_Z.h"
#include "Globals_Z.h"
#include <gtest/gtest.h>

namespace {

constexpr f32 Frame = 0.02f;
constexpr s32 Jump = 12, Walk = 1, Fire = 13, Unbound = 40;

/// Two controllers, and a context that follows the first one.
struct Input : testing::Test {
    // The manager is made global and initialised before the console command adds the first device.
    // The definition gets its actions before Follow puts it to use.
    Input() {
        gData.InputMgr = &input;
        input.Init();
        session.Type("AddInputDevice");
        input.SetControl(Jump, Name_Z("A"), Name_Z("B"));
        input.SetControl(Walk, Name_Z("lanalog_right"), Name_Z());
        input.SetControl(Fire, Name_Z("CROSS"), Name_Z("TRIGGER"));

        definition = input.CreateActionContext(InputPlatForm_Z::WhilePaused::Wait);
        InputActionContext_Z& actions = input.GetDefinition(definition);
        jump = actions.AddAction(Jump);
        walk = actions.AddAction(Walk);
        actions.GetAction(walk).threshold = 0.2f;
        context = Follow(0);
    }
    // The global pointer is cleared while the manager still exists. Members are destroyed in
    // reverse order, so input goes before session, which must not find a dead manager there.
    ~Input() override {
        gData.InputMgr = nullptr;
        releaseScriptedPads();
    }
    // None in the middle means that no running context is replaced, so the new one takes the
    // lowest free slot.
    s32 Follow(s32 device) {
        return input.UseActionContext(input.SetActionContext(definition, device), InputPlatForm_Z::None, device);
    }
    /// Runs frames, and answers the action. It shows what the controller did one frame before.
    const InputAction_Z& After(s32 frames, s32 id) {
        while (frames-- > 0) input.UpdateInput(Frame);
        // The answer is a reference to live state: a test can keep it and read newer values after
        // further frames.
        return input.GetInputAction(context, id);
    }

    ConsoleSession session;
    GCInput_Z input;
    s32 definition, context, jump, walk;
};

} // namespace

TEST_F(Input, AButtonGoesDownStaysAndComesUp) {
    pressPadButtons(0, PadButton::A);
    EXPECT_FALSE(After(1, jump).pressed);
    const InputAction_Z& action = After(1, jump);
    EXPECT_TRUE(action.pressed && action.justPressed);
    // The frame of the press already counts as held, so heldTime is 0.02 here; timeSincePress
    // reads 0.02 one frame later.
    EXPECT_FLOAT_EQ(action.heldTime, Frame);
    After(1, jump);
    EXPECT_TRUE(action.pressed && !action.justPressed);
    EXPECT_FLOAT_EQ(action.timeSincePress, Frame);

    releasePadButtons(0, PadButton::A);
    After(2, jump);
    EXPECT_TRUE(!action.pressed && action.justReleased);
    EXPECT_EQ(action.heldTime, 0);
}

TEST_F(Input, AStickCountsFromItsDeadZoneToItsEnd) {
    // Walk is bound to the right half of the stick alone, so a full push to the left gives 0
    // instead of a negative value. 47 and 56 both give 1, because the value stops growing at the
    // end of the range.
    const struct {
        s32 stick;
        bool pressed;
        f32 value;
    } Positions[] = {{0, false, 0}, {9, false, 0}, {23, true, 0.4230f}, {47, true, 1}, {56, true, 1}, {-56, false, 0}};
    for (const auto& position : Positions) {
        movePadStick(0, position.stick, 0);
        const InputAction_Z& action = After(2, walk);
        EXPECT_EQ(action.pressed, position.pressed) << position.stick;
        EXPECT_NEAR(action.value, position.value, 0.001f) << position.stick;
    }
}

TEST_F(Input, TwoInputsOfOneBindingAreNoStrongerThanOne) {
    pressPadButtons(0, PadButton::A | PadButton::B);
    After(1, jump);
    // A and B are both bound to Jump and both held, yet the control reads 1 and not 2.
    EXPECT_EQ(input.GetDevice(0).controls[Jump], 1);
    EXPECT_EQ(input.GetDevice(0).controls[Fire], 0) << "no controller has these inputs";
    EXPECT_EQ(input.GetDevice(0).controls[Unbound], 0);
}

TEST_F(Input, EachContextFollowsItsController) {
    const s32 second = Follow(1);
    const s32 nobody = Follow(InputPlatForm_Z::None);
    pressPadButtons(1, PadButton::A);
    EXPECT_FALSE(After(2, jump).pressed);
    EXPECT_TRUE(input.GetInputAction(second, jump).pressed);
    EXPECT_FALSE(input.GetInputAction(nobody, jump).pressed);

    // The middle argument names the context to replace, so second stops being updated. The release
    // of A on controller 1 then never reaches it.
    input.UseActionContext(context, second, 1);
    releasePadButtons(1, PadButton::A);
    EXPECT_FALSE(After(2, jump).pressed);
    EXPECT_TRUE(input.GetInputAction(second, jump).pressed) << "its context was stopped and keeps its last state";

    input.ReleaseActionContext(second);
    EXPECT_FALSE(input.GetInputAction(second, jump).pressed);
    // The fixture's context and nobody still hold their slots, so the one just released is the
    // lowest free.
    EXPECT_EQ(Follow(0), second) << "the lowest free slot";
}

TEST_F(Input, APauseHoldsTheGamesActionsButNotTheMenus) {
    const s32 menus = input.CreateActionContext(InputPlatForm_Z::WhilePaused::Run);
    const s32 valid = input.GetDefinition(menus).AddAction(Jump);
    const s32 menu = input.UseActionContext(input.SetActionContext(menus, 0), InputPlatForm_Z::None, 0);
    input.SetPaused(true);
    pressPadButtons(0, PadButton::A);
    // Three frames are more than the two an action needs, so the pause and not the usual delay
    // keeps it up.
    EXPECT_FALSE(After(3, jump).pressed);
    EXPECT_TRUE(input.GetInputAction(menu, valid).pressed);
}

TEST_F(Input, TheDirectionalButtonsPushTheStick) {
    movePadStick(0, 46, -10);
    movePadCStick(0, 10, 44);
    After(1, walk);
    const InputDevice_Z& device = input.GetDevice(0);
    // The main stick scales by 5.5: 46 gives 253 and -10 gives -55. The C stick scales by 6.5, so
    // 10 gives 65.
    EXPECT_EQ(device.stickX, 253);
    EXPECT_EQ(device.stickY, -55);
    EXPECT_EQ(device.cStickX, 65);

    pressPadButtons(0, PadButton::Left | PadButton::Right | PadButton::Up | PadButton::L);
    After(1, walk);
    EXPECT_EQ(device.buttons, InputButton::Left | InputButton::Up | InputButton::L) << "never left and right at once";
    // The stick is still pushed to 46, but Left overrides it with the full -255; Up does the same
    // to the -55 on the other axis.
    EXPECT_EQ(device.stickX, -255);
    EXPECT_EQ(device.stickY, 255);
    EXPECT_EQ(device.triggers, 255);
    // One button of the mask is enough: L is held and R is not.
    EXPECT_TRUE(input.IsAnyButton(InputButton::L | InputButton::R));
    EXPECT_FALSE(input.IsAnyButton(InputButton::Start));
}

TEST_F(Input, AControllerCanBePulledOutAndPluggedIn) {
    pressPadButtons(0, PadButton::A);
    After(2, jump);
    plugPad(0, SINone);
    // A was never released in the script, so losing the controller is what ends the press.
    EXPECT_FALSE(After(2, jump).pressed);
    EXPECT_FALSE(input.IsConnected(0));
    plugPad(0, SIWireless);
    After(1, jump);
    EXPECT_TRUE(input.IsConnected(0));

    plugPad(3, SIStandard);
    After(1, jump);
    EXPECT_FALSE(input.IsConnected(3)) << "no script has asked for it";
    // With the fixture's own command this makes five requests for four ports. Port 3 was plugged
    // in beforehand and counts as connected without another update.
    for (s32 i = 0; i < 4; ++i) session.Type("AddInputDevice");
    EXPECT_TRUE(input.IsConnected(3));
    EXPECT_EQ(input.GetNbDevices(), 5) << "there are no more ports, and a keyboard";
}
