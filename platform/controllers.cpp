#include "controllers.h"
#include "console_os.h"
#include "event_log.h"
#include "host_settings.h"

#include <SDL.h>
#include <algorithm>
#include <array>
#include <bitset>
#include <cmath>
#include <set>
#include <utility>

namespace {

// A released stick can be anywhere in the dead zone. Beyond it, a stick's position goes from 0 to its radius. The
// program counts a stick as fully pushed well before it reaches the radius, even on a diagonal.
constexpr f32 DeadZone = 15, StickRadius = 56, CStickRadius = 44;
/// What the program reads from a host's stick that is pushed to its end. DeadZone + StickRadius already counts as fully
/// pushed. The extra 7 is for sticks that stop a little short of their end.
constexpr f32 StickEnd = DeadZone + StickRadius + 7;
/// From this value on, a trigger also counts as a pressed button.
constexpr u8 TriggerClick = 220;

/// The buttons that are held, as the program reads them. A change is shown for at least one read, even if the button
/// has changed back by then: a tap, or the pause between two taps, may be shorter than a frame.
template <size_t Count>
class Held {
public:
    void note(size_t button, bool isDown) {
        now[button] = isDown;
        if (told[button] != isDown) changed[button] = true;
    }
    const std::bitset<Count>& read() {
        told ^= changed;
        changed = told ^ now;
        return told;
    }

private:
    std::bitset<Count> now, told, changed;
};

struct Port {
    SDL_GameController* controller = nullptr;
    Held<SDL_CONTROLLER_BUTTON_MAX> buttons;
    PadMotor motor = PadMotor::Stop;
    u32 rumbleUntil = 0; ///< in milliseconds of SDL's clock

    bool scripted = false;
    SIType scriptedType = SIStandard;
    PADStatus script;
};

std::array<Port, PadPorts> ports;
constexpr int MouseButton = SDL_NUM_SCANCODES; ///< the left one, which counts as one more key
Held<MouseButton + 1> keys;
MouseMove mouse;
bool isMouseMoved = false; ///< by the desktop, because the window has a new size
bool keysArrive = false;   ///< a key has been pressed since the window last lost the focus

struct ButtonOf {
    int host;
    u16 button;
};

constexpr ButtonOf ControllerButtons[] = {
    {SDL_CONTROLLER_BUTTON_A, PadButton::A},
    {SDL_CONTROLLER_BUTTON_X, PadButton::B},
    {SDL_CONTROLLER_BUTTON_B, PadButton::X},
    {SDL_CONTROLLER_BUTTON_Y, PadButton::Y},
    {SDL_CONTROLLER_BUTTON_RIGHTSHOULDER, PadButton::Z},
    {SDL_CONTROLLER_BUTTON_START, PadButton::Start},
    {SDL_CONTROLLER_BUTTON_DPAD_LEFT, PadButton::Left},
    {SDL_CONTROLLER_BUTTON_DPAD_RIGHT, PadButton::Right},
    {SDL_CONTROLLER_BUTTON_DPAD_DOWN, PadButton::Down},
    {SDL_CONTROLLER_BUTTON_DPAD_UP, PadButton::Up},
};

/// Four places tell players what these keys do: KeyboardHelp, README.md, the page "Controls" (MenuManager_Options.cpp)
/// and each disc's font (sample/font.txt). key_names_test.cpp compares them with this table.
constexpr ButtonOf Keys[] = {
    {SDL_SCANCODE_SPACE, PadButton::A},
    {SDL_SCANCODE_E, PadButton::B},
    {SDL_SCANCODE_Q, PadButton::X},
    {SDL_SCANCODE_R, PadButton::Y},
    {SDL_SCANCODE_TAB, PadButton::Z},
    {SDL_SCANCODE_RETURN, PadButton::Start},
    {SDL_SCANCODE_LSHIFT, PadButton::L},
    {SDL_SCANCODE_RSHIFT, PadButton::L},
    {SDL_SCANCODE_LCTRL, PadButton::R},
    {SDL_SCANCODE_RCTRL, PadButton::R},
    {SDL_SCANCODE_F, PadButton::Left},
    {SDL_SCANCODE_H, PadButton::Right},
    {SDL_SCANCODE_G, PadButton::Down},
    {SDL_SCANCODE_T, PadButton::Up},
    {SDL_SCANCODE_ESCAPE, PadButton::Start | PadButton::B},
};

struct Stick {
    s8 x, y;
};

/// The stick's position for a direction. A diagonal on the keyboard is longer than 1, and is shortened.
Stick stickAt(f32 x, f32 y) {
    const f32 length = std::max(1.0f, std::hypot(x, y));
    return {static_cast<s8>(std::lround(x / length * StickEnd)), static_cast<s8>(std::lround(y / length * StickEnd))};
}

PADStatus readController(Port& port) {
    SDL_GameController* controller = port.controller;
    auto axis = [&](SDL_GameControllerAxis which) { return SDL_GameControllerGetAxis(controller, which) / 32767.0f; };
    PADStatus status;
    for (const ButtonOf& entry : ControllerButtons) {
        const auto button = static_cast<SDL_GameControllerButton>(entry.host);
        port.buttons.note(size_t(entry.host), SDL_GameControllerGetButton(controller, button));
    }
    const auto& held = port.buttons.read();
    for (const ButtonOf& entry : ControllerButtons)
        if (held[size_t(entry.host)]) status.buttons |= entry.button;
    Stick stick = stickAt(axis(SDL_CONTROLLER_AXIS_LEFTX), -axis(SDL_CONTROLLER_AXIS_LEFTY));
    if (!SDL_GameControllerHasAxis(controller, SDL_CONTROLLER_AXIS_LEFTX)) // then the cross counts as the stick, too
        stick = stickAt(f32(held[SDL_CONTROLLER_BUTTON_DPAD_RIGHT]) - f32(held[SDL_CONTROLLER_BUTTON_DPAD_LEFT]),
                        f32(held[SDL_CONTROLLER_BUTTON_DPAD_UP]) - f32(held[SDL_CONTROLLER_BUTTON_DPAD_DOWN]));
    const Stick cStick = stickAt(axis(SDL_CONTROLLER_AXIS_RIGHTX), -axis(SDL_CONTROLLER_AXIS_RIGHTY));
    status.stickX = stick.x;
    status.stickY = stick.y;
    status.cStickX = cStick.x;
    status.cStickY = cStick.y;
    status.triggerLeft = static_cast<u8>(std::lround(axis(SDL_CONTROLLER_AXIS_TRIGGERLEFT) * 255));
    status.triggerRight = static_cast<u8>(std::lround(axis(SDL_CONTROLLER_AXIS_TRIGGERRIGHT) * 255));
    if (status.triggerLeft >= TriggerClick) status.buttons |= PadButton::L;
    if (status.triggerRight >= TriggerClick) status.buttons |= PadButton::R;
    return status;
}

PADStatus readKeyboard() {
    const auto& held = keys.read();
    auto direction = [&](SDL_Scancode more, SDL_Scancode less) { return f32(held[more]) - f32(held[less]); };
    PADStatus status;
    for (const ButtonOf& key : Keys)
        if (held[size_t(key.host)]) status.buttons |= key.button;
    if (held[MouseButton]) status.buttons |= PadButton::X;
    const f32 x = direction(SDL_SCANCODE_D, SDL_SCANCODE_A) + direction(SDL_SCANCODE_RIGHT, SDL_SCANCODE_LEFT);
    const f32 y = direction(SDL_SCANCODE_W, SDL_SCANCODE_S) + direction(SDL_SCANCODE_UP, SDL_SCANCODE_DOWN);
    const Stick stick = stickAt(std::clamp(x, -1.0f, 1.0f), std::clamp(y, -1.0f, 1.0f));
    const Stick cStick = stickAt(direction(SDL_SCANCODE_L, SDL_SCANCODE_J), direction(SDL_SCANCODE_I, SDL_SCANCODE_K));
    status.stickX = stick.x;
    status.stickY = stick.y;
    status.cStickX = cStick.x;
    status.cStickY = cStick.y;
    status.triggerLeft = status.buttons & PadButton::L ? 255 : 0;
    status.triggerRight = status.buttons & PadButton::R ? 255 : 0;
    return status;
}

/// Says, once for each device, why it isn't used as a controller. Perhaps it is none: SDL also lists steering wheels,
/// and parts of some keyboards and mice.
void reportUnknown(int index) {
    static std::set<SDL_JoystickID> reported;
    if (!reported.insert(SDL_JoystickGetDeviceInstanceID(index)).second) return;
    const char* name = SDL_JoystickNameForIndex(index);
    reportProblem("\"%s\" can't be used as a controller, because SDL doesn't know its buttons. If it is one, the "
                  "environment variable SDL_GAMECONTROLLERCONFIG can describe them.\n",
                  name ? name : "?");
}

/// Lets go of controllers that were pulled out and gives new ones the first free port.
void assignControllers() {
    for (Port& port : ports) {
        if (!port.controller || SDL_GameControllerGetAttached(port.controller)) continue;
        SDL_GameControllerClose(port.controller);
        port.controller = nullptr;
        port.buttons = {};
    }
    for (int i = 0; i < SDL_NumJoysticks(); ++i) {
        if (!SDL_IsGameController(i)) reportUnknown(i);
        if (!SDL_IsGameController(i) || SDL_GameControllerFromInstanceID(SDL_JoystickGetDeviceInstanceID(i))) continue;
        const auto free = std::ranges::find(ports, nullptr, &Port::controller);
        if (free == ports.begin() + KeyboardPort) return;
        free->controller = SDL_GameControllerOpen(i);
    }
}

/// Runs or stops the motor. SDL stops it by itself after the given time, so a running motor is started again before
/// that.
void keepRumbling(Port& port) {
    constexpr u32 Burst = 1000, RenewBefore = 300; // milliseconds
    const bool run = port.motor == PadMotor::Run;
    if (!port.controller || (!run && port.rumbleUntil == 0)) return;
    const u32 now = SDL_GetTicks();
    if (run && now + RenewBefore < port.rumbleUntil) return;
    const u16 strength = run ? 0xFFFF : 0;
    SDL_GameControllerRumble(port.controller, strength, strength, run ? Burst : 0);
    port.rumbleUntil = run ? now + Burst : 0;
}

PADStatus readPort(u32 index) {
    Port& port = ports[index];
    if (port.scripted) return port.script;
    if (index == KeyboardPort) return readKeyboard();
    return port.controller ? readController(port) : PADStatus();
}

SIType typeOf(u32 index) {
    const Port& port = ports[index];
    if (port.scripted) return port.scriptedType;
    return port.controller || index == KeyboardPort ? SIStandard : SINone;
}

void clampStick(s8& x, s8& y, f32 radius) {
    const f32 length = std::hypot(f32(x), f32(y));
    const f32 wanted = std::clamp(length - DeadZone, 0.0f, radius);
    const f32 scale = length > 0 ? wanted / length : 0;
    x = static_cast<s8>(std::lround(x * scale));
    y = static_cast<s8>(std::lround(y * scale));
}

/// The inverse of clampStick: the raw position of the stick that clampStick changes to (x, y).
Stick beforeClamping(s32 x, s32 y, f32 radius) {
    const f32 length = std::hypot(f32(x), f32(y));
    const f32 scale = length > 0 ? (std::min(length, radius) + DeadZone) / length : 0;
    return {static_cast<s8>(std::lround(x * scale)), static_cast<s8>(std::lround(y * scale))};
}

PADStatus& scriptOf(u32 port) {
    ports[port].scripted = true;
    return ports[port].script;
}

/// While the mouse turned the camera, it also moved the hidden pointer, often to the window's edge. From there, the
/// player's next click could land in another window.
void centerPointer() {
    SDL_Window* const window = SDL_GetKeyboardFocus();
    if (!window) return;
    s32 width = 0, height = 0;
    SDL_GetWindowSize(window, &width, &height);
    SDL_WarpMouseInWindow(window, width / 2, height / 2);
}

} // namespace

void PADInit() {
    // Use the positions of the buttons, because their letters differ between brands.
    SDL_SetHint(SDL_HINT_GAMECONTROLLER_USE_BUTTON_LABELS, "0");
    // A run without a window must not depend on what is plugged into the machine.
    if (!hostSettings().headless) SDL_InitSubSystem(SDL_INIT_GAMECONTROLLER);
}

void PADRead(PADStatus* status) {
    if (SDL_WasInit(SDL_INIT_GAMECONTROLLER)) assignControllers();
    for (u32 i = 0; i < PadPorts; ++i) {
        Port& port = ports[i];
        keepRumbling(port);
        if (typeOf(i) == SINone) {
            status[i] = {};
            status[i].error = PadMissing;
            continue;
        }
        status[i] = readPort(i);
    }
}

std::optional<bool> hasFrenchLetters() {
    if (hostSettings().headless) return {};
    const SDL_Keycode printed = SDL_GetKeyFromScancode(SDL_SCANCODE_Q);
    return printed == SDLK_a || printed == SDLK_q ? std::optional(printed == SDLK_a) : std::nullopt;
}

bool isInBackground() {
    return hostSettings().isPlayed() && !SDL_GetHintBoolean(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, SDL_FALSE) &&
           !SDL_GetKeyboardFocus() && !keysArrive;
}

MouseMove readMouse(bool isWanted) {
    // While the mouse is caught, some desktops ignore Alt+Tab.
    const bool isForDesktop = SDL_GetModState() & (KMOD_ALT | KMOD_GUI);
    const bool catches = isWanted && hostSettings().isPlayed() && SDL_GetKeyboardFocus() && !isForDesktop;
    if (catches != bool(SDL_GetRelativeMouseMode())) {
        SDL_SetRelativeMouseMode(SDL_bool(catches));
        if (!catches) centerPointer();
        mouse = {};
        noteMouseButton(false);
    }
    return std::exchange(mouse, {});
}

void noteMouseMove(s32 x, s32 y) {
    if (std::exchange(isMouseMoved, false) || !SDL_GetRelativeMouseMode()) return;
    mouse.x += x;
    mouse.y += y;
}

void noteMouseButton(bool isDown) { keys.note(MouseButton, isDown); }
void noteNewWindowSize() { isMouseMoved = true; }
void noteFocusLost() { keysArrive = false; }

void noteKeyDown(u32 scancode) {
    keysArrive = true;
    if (scancode < SDL_NUM_SCANCODES) keys.note(scancode, true);
}

void noteKeyUp(u32 scancode) {
    if (scancode < SDL_NUM_SCANCODES) keys.note(scancode, false);
}

void noteControllerButton(s32 instance, u32 button, bool isDown) {
    SDL_GameController* controller = SDL_GameControllerFromInstanceID(instance);
    const auto port = std::ranges::find(ports, controller, &Port::controller);
    if (controller && port != ports.end() && button < SDL_CONTROLLER_BUTTON_MAX) port->buttons.note(button, isDown);
}

void PADClampCircle(PADStatus* status) {
    for (u32 i = 0; i < PadPorts; ++i) {
        clampStick(status[i].stickX, status[i].stickY, StickRadius);
        clampStick(status[i].cStickX, status[i].cStickY, CStickRadius);
    }
}

void PADControlMotor(u32 port, PadMotor command) {
    if (port >= PadPorts || ports[port].motor == command) return;
    ports[port].motor = command;
    logEvent(LogKind::Motors, "motor %u %s", port, command == PadMotor::Run ? "runs" : "stops");
    keepRumbling(ports[port]);
}

SIType SIProbe(u32 port) { return port < PadPorts ? typeOf(port) : SINone; }

void pressPadButtons(u32 port, u16 buttons) { scriptOf(port).buttons |= buttons; }
void releasePadButtons(u32 port, u16 buttons) { scriptOf(port).buttons &= ~buttons; }

void movePadStick(u32 port, s32 x, s32 y) {
    const Stick stick = beforeClamping(x, y, StickRadius);
    scriptOf(port).stickX = stick.x;
    scriptOf(port).stickY = stick.y;
}

void movePadCStick(u32 port, s32 x, s32 y) {
    const Stick stick = beforeClamping(x, y, CStickRadius);
    scriptOf(port).cStickX = stick.x;
    scriptOf(port).cStickY = stick.y;
}

void pullPadTriggers(u32 port, u8 left, u8 right) {
    scriptOf(port).triggerLeft = left;
    scriptOf(port).triggerRight = right;
}

void plugPad(u32 port, SIType type) {
    scriptOf(port);
    ports[port].scriptedType = type;
}

void releaseScriptedPads() {
    for (Port& port : ports) {
        port.scripted = false;
        port.scriptedType = SIStandard;
        port.script = {};
    }
}
