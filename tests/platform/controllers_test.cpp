/*
 * Scripted pads, SDL events and virtual joysticks feed the emulated controller ports, and the
 * tests check what a reading then returns. The fixture empties the state that outlives a test, and
 * its read() passes PADRead's raw values through PADClampCircle. Input reaches a port in three
 * ways: straight through calls such as plugPad and noteKeyDown, as SDL events that takeHostEvents
 * hands on, or through an attached HostController. Tests of the last two kinds start the SDL
 * subsystem first and quit it at the end.
 */
#include "HostController.h"
#include "console_os.h"
#include "controllers.h"
#include "event_log.h"
#include "host_events.h"
#include "host_settings.h"
#include <SDL.h>
#include <algorithm>
#include <gtest/gtest.h>

namespace {

class Controllers : public testing::Test {
protected:
    // Scripted pads and logged events are shared by the tests of one process, so both are emptied
    // before PADInit. What an earlier test plugged in would otherwise answer here.
    Controllers() {
        hostSettings().headless = true;
        releaseScriptedPads();
        takeLoggedEvents(); // discards the events of earlier tests
        PADInit();
    }
    ~Controllers() override { releaseScriptedPads(); }

    // One call reads all ports into `status`, so another port can be looked at afterwards without
    // a second reading. Each call counts as a reading of its own and uses up a waiting tap. The
    // returned reference shows new values after the next call.
    const PADStatus& read(u32 port) {
        PADRead(status);
        PADClampCircle(status);
        return status[port];
    }

    PADStatus status[PadPorts];
};

TEST_F(Controllers, WithNothingPluggedInThereIsTheKeyboard) {
    EXPECT_EQ(SIProbe(KeyboardPort), SIStandard);
    EXPECT_EQ(read(KeyboardPort).error, 0);
    EXPECT_EQ(read(KeyboardPort).buttons, 0);
    EXPECT_EQ(SIProbe(0), SINone);
    EXPECT_EQ(read(0).error, PadMissing);
    EXPECT_EQ(SIProbe(7), SINone);
}

TEST_F(Controllers, AStickArrivesAsTheScriptMovedIt) {
    // A push of 56 on both axes is 79 long. Brought back to a circle of radius 56, each axis gets
    // a little less than 40, and dropping the fraction leaves 39. Single-axis moves up to 56 pass
    // unchanged.
    const struct {
        s32 x, y, arrivedX, arrivedY;
    } moves[] = {{46, 0, 46, 0}, {0, -47, 0, -47}, {56, 0, 56, 0}, {-30, 30, -30, 30}, {56, 56, 39, 39}, {0, 0, 0, 0}};
    for (const auto& move : moves) {
        movePadStick(1, move.x, move.y);
        EXPECT_EQ(read(1).stickX, move.arrivedX);
        EXPECT_EQ(read(1).stickY, move.arrivedY);
    }
    movePadCStick(1, 100, 0);
    EXPECT_EQ(read(1).cStickX, 44);
}

TEST_F(Controllers, AStickNearItsMiddleRests) {
    PADStatus raw[PadPorts];
    raw[0].stickX = 10;
    raw[0].stickY = -10;
    // The lowest value of a signed byte has no positive counterpart there. It must still land on
    // the rim with its sign kept.
    raw[1].stickX = -128;
    PADClampCircle(raw);
    EXPECT_EQ(raw[0].stickX, 0);
    EXPECT_EQ(raw[0].stickY, 0);
    EXPECT_EQ(raw[1].stickX, -56);
}

TEST_F(Controllers, ButtonsStayDownUntilTheyAreReleasedAndAPulledPadGivesNothing) {
    pressPadButtons(0, PadButton::A | PadButton::Start);
    releasePadButtons(0, PadButton::Start);
    EXPECT_EQ(read(0).buttons, PadButton::A);

    plugPad(0, SINone);
    EXPECT_EQ(read(0).error, PadMissing);
    EXPECT_EQ(read(0).buttons, 0);

    // Pulling the pad hid its buttons but didn't release them, so A is down again as soon as a pad
    // is back in the port.
    plugPad(0, SIWireless);
    EXPECT_EQ(SIProbe(0), SIWireless);
    EXPECT_EQ(read(0).buttons, PadButton::A);
}

TEST_F(Controllers, OnlyAChangeOfAMotorIsLogged) {
    takeLoggedEvents(); // discards earlier events
    switchLog(LogKind::Motors, true);
    // Three commands hold two changes: the second Run finds the motor running already and adds no
    // event.
    for (const PadMotor command : {PadMotor::Run, PadMotor::Run, PadMotor::Stop}) PADControlMotor(2, command);
    switchLog(LogKind::Motors, false);
    const auto events = takeLoggedEvents();
    ASSERT_EQ(events.size(), 2u);
    EXPECT_EQ(events[0].text, "motor 2 runs");
    EXPECT_EQ(events[1].text, "motor 2 stops");
}

// ---- The host's own devices

void sendKey(SDL_EventType type, SDL_Scancode scancode, SDL_Keycode symbol = SDLK_UNKNOWN, u16 modifiers = 0) {
    SDL_Event event = {};
    event.key.type = type;
    event.key.keysym = {scancode, symbol, modifiers, 0};
    SDL_PushEvent(&event);
    // The pushed event only waits in SDL's queue. Handing it on here lets the next reading see the
    // key, and keeps several keys in their order.
    takeHostEvents();
}

TEST_F(Controllers, KeysPressButtonsButNotTogetherWithAlt) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    sendKey(SDL_KEYDOWN, SDL_SCANCODE_W, SDLK_z); // a key's position counts, not its letter: this keyboard is French
    sendKey(SDL_KEYDOWN, SDL_SCANCODE_LEFT);
    sendKey(SDL_KEYDOWN, SDL_SCANCODE_SPACE);
    sendKey(SDL_KEYUP, SDL_SCANCODE_SPACE);
    EXPECT_EQ(read(KeyboardPort).buttons, PadButton::A) << "a tap between two frames counts";
    // The reading above used up the tap, while W and Left are still held and keep the stick
    // pushed.
    EXPECT_EQ(read(KeyboardPort).buttons, 0);
    EXPECT_EQ(read(KeyboardPort).stickX, -40);
    EXPECT_EQ(read(KeyboardPort).stickY, 40);
    sendKey(SDL_KEYUP, SDL_SCANCODE_W, SDLK_z);
    sendKey(SDL_KEYUP, SDL_SCANCODE_LEFT);
    EXPECT_EQ(read(KeyboardPort).stickY, 0);

    // The modifier travels inside the key event, so no Alt key has to go down first.
    sendKey(SDL_KEYDOWN, SDL_SCANCODE_RETURN, SDLK_RETURN, KMOD_LALT);
    sendKey(SDL_KEYDOWN, SDL_SCANCODE_TAB, SDLK_TAB, KMOD_LALT);
    EXPECT_EQ(read(KeyboardPort).buttons, 0) << "Alt+Enter isn't START, and Alt+Tab isn't Z";
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST_F(Controllers, AClickPressesAButtonUnlessTheMouseIsFree) {
    noteMouseButton(true);
    EXPECT_EQ(read(KeyboardPort).buttons, PadButton::X);
    noteMouseButton(false);
    EXPECT_EQ(read(KeyboardPort).buttons, 0);

    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_EVENTS), 0);
    // The same click as an SDL event. It passes through takeHostEvents, which gives no button for
    // it here, unlike the direct noteMouseButton calls above.
    SDL_Event click = {.button = {.type = SDL_MOUSEBUTTONDOWN, .button = SDL_BUTTON_LEFT, .state = SDL_PRESSED}};
    SDL_PushEvent(&click);
    takeHostEvents();
    EXPECT_EQ(read(KeyboardPort).buttons, 0) << "as on the title screen";
    SDL_QuitSubSystem(SDL_INIT_EVENTS);
}

TEST_F(Controllers, APressBetweenTwoReadingsIsReadOnce) {
    // SDL drops joystick events while no window of the program has the focus, which is the case in
    // a headless run. The hint is set before the subsystem starts.
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    if (SDL_NumJoysticks() > 0) GTEST_SKIP() << "a real controller is plugged in";
    HostController pad;
    read(0);
    // The button goes down (v) and up (^), and is read as held (#) or not (.).
    for (const std::string play : {"v###^..", "v^#..", "v#^v.##^..", "v#^v.^#..", "v#^v^..", "v^v##^.", "v^v^#.."}) {
        // Both strings are rebuilt from the readings and must equal `play`. In "v^#.." a tap is
        // over before the reading and still gives one #. In "v#^v.##^.." the button is released
        // and pressed again between two readings: the first shows the release, the next ones the
        // new press. In "v^v^#.." two taps count as one.
        std::string keys, buttons;
        for (const char step : play) {
            const bool goesDown = step == 'v';
            if (goesDown || step == '^') {
                keys += step, buttons += step;
                sendKey(goesDown ? SDL_KEYDOWN : SDL_KEYUP, SDL_SCANCODE_SPACE);
                SDL_JoystickSetVirtualButton(pad.joystick, SDL_CONTROLLER_BUTTON_A, goesDown);
                takeHostEvents();
                continue;
            }
            buttons += read(0).buttons == PadButton::A ? '#' : '.';
            // Taken from the reading that the line above made. A second read() would find the tap
            // used up.
            keys += status[KeyboardPort].buttons == PadButton::A ? '#' : '.';
        }
        EXPECT_EQ(keys, play);
        EXPECT_EQ(buttons, play);
    }
    SDL_JoystickDetachVirtual(pad.index);
    read(0);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

TEST_F(Controllers, AGameControllerComesPlaysRumblesAndGoes) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    if (SDL_NumJoysticks() > 0) GTEST_SKIP() << "a real controller is plugged in";
    HostController pad;
    ASSERT_NE(pad.joystick, nullptr) << SDL_GetError();
    read(0);

    SDL_JoystickSetVirtualButton(pad.joystick, SDL_CONTROLLER_BUTTON_X, SDL_PRESSED);
    // SDL's vertical axis grows downwards and the port's grows upwards, so SDL's minimum arrives
    // as +56.
    SDL_JoystickSetVirtualAxis(pad.joystick, SDL_CONTROLLER_AXIS_LEFTY, SDL_JOYSTICK_AXIS_MIN);
    SDL_JoystickSetVirtualAxis(pad.joystick, SDL_CONTROLLER_AXIS_RIGHTX, SDL_JOYSTICK_AXIS_MAX);
    SDL_JoystickSetVirtualAxis(pad.joystick, SDL_CONTROLLER_AXIS_TRIGGERLEFT, SDL_JOYSTICK_AXIS_MAX);
    takeHostEvents();
    // A copy, because read() returns a reference into `status`, which the readings below
    // overwrite.
    const PADStatus held = read(0);
    EXPECT_EQ(held.buttons, PadButton::B | PadButton::L);
    EXPECT_EQ(held.stickY, 56) << "pushed away from the player";
    EXPECT_EQ(held.cStickX, 44);
    EXPECT_EQ(held.triggerLeft, 255);
    EXPECT_EQ(held.triggerRight, 0);

    noteKeyDown(SDL_SCANCODE_ESCAPE);
    EXPECT_EQ(read(0).buttons, held.buttons) << "the keyboard keeps its own port";
    EXPECT_EQ(read(KeyboardPort).buttons, PadButton::Start | PadButton::B);
    noteKeyUp(SDL_SCANCODE_ESCAPE);

    PADControlMotor(0, PadMotor::Run);
    EXPECT_TRUE(pad.rumbles);
    PADControlMotor(0, PadMotor::Stop);
    EXPECT_FALSE(pad.rumbles);

    SDL_JoystickDetachVirtual(pad.index);
    takeHostEvents();
    EXPECT_EQ(read(0).error, PadMissing) << "whoever held it must notice";
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

TEST_F(Controllers, TheCrossReplacesAMissingStick) {
    SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    if (SDL_NumJoysticks() > 0) GTEST_SKIP() << "a real controller is plugged in";
    const HostController pad(SDL_JOYSTICK_TYPE_GAMECONTROLLER, 0);
    read(0);
    // The cross gives its own buttons and moves the stick too. Up and Left together give the same
    // 40 per axis as two direction keys.
    for (const int button : {SDL_CONTROLLER_BUTTON_DPAD_UP, SDL_CONTROLLER_BUTTON_DPAD_LEFT})
        SDL_JoystickSetVirtualButton(pad.joystick, button, SDL_PRESSED);
    takeHostEvents();
    EXPECT_EQ(read(0).buttons, PadButton::Up | PadButton::Left);
    EXPECT_EQ(status[0].stickX, -40);
    EXPECT_EQ(status[0].stickY, 40);
    SDL_JoystickDetachVirtual(pad.index);
    read(0);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

TEST_F(Controllers, ADeviceThatSdlDoesNotKnowIsNamedOnce) {
    ASSERT_EQ(SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER), 0) << SDL_GetError();
    if (SDL_NumJoysticks() > 0) GTEST_SKIP() << "a real controller is plugged in";
    const HostController device(SDL_JOYSTICK_TYPE_UNKNOWN);
    std::string report;
    captureReports(&report, nullptr, true);
    // The unknown device is met in each of the three readings. Counting line ends below shows that
    // only one of them reported it.
    for (s32 frame = 0; frame < 3; ++frame) EXPECT_EQ(read(0).error, PadMissing);
    captureReports(nullptr);
    EXPECT_EQ(std::ranges::count(report, '\n'), 1) << report;
    EXPECT_NE(report.find(SDL_JoystickName(device.joystick)), std::string::npos) << report;
    SDL_JoystickDetachVirtual(device.index);
    SDL_QuitSubSystem(SDL_INIT_GAMECONTROLLER);
}

} // namespace
