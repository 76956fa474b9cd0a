/// The four controller ports, and the keyboard, which is read like a fifth controller. A game controller of the host
/// gets the first free port when it is plugged in, and keeps it until it is pulled out. A port that a script uses
/// ignores the host's controllers. The mouse has no port: it only says how far it has moved, and its left button counts
/// as a key.
#pragma once

#include "NumberTypes.h"
#include <optional>

namespace PadButton {
enum : u16 {
    Left = 0x0001,
    Right = 0x0002,
    Down = 0x0004,
    Up = 0x0008,
    Z = 0x0010,
    R = 0x0020,
    L = 0x0040,
    A = 0x0100,
    B = 0x0200,
    X = 0x0400,
    Y = 0x0800,
    Start = 0x1000
};
}

inline constexpr u32 KeyboardPort = 4, PadPorts = 5;

inline constexpr const char* KeyboardHelp = "Keys, as on an English keyboard:\n"
                                            "  WASD or arrows        main stick\n"
                                            "  IJKL                  C stick\n"
                                            "  TFGH                  directional pad\n"
                                            "  Space, E, Q, R        A, B, X, Y\n"
                                            "  Shift, Ctrl, Tab      L, R, Z\n"
                                            "  Enter                 START\n"
                                            "  Escape                START and B: pauses, or goes back\n";

/// Sticks are positive to the right and up; triggers go from 0 to 255.
struct PADStatus {
    u16 buttons = 0;
    s8 stickX = 0, stickY = 0;
    s8 cStickX = 0, cStickY = 0;
    u8 triggerLeft = 0, triggerRight = 0;
    s8 error = 0; ///< 0, or PadMissing
};
inline constexpr s8 PadMissing = -1;

inline void PADSetAnalogMode(u32) {}
void PADInit();
void PADRead(PADStatus* status);
/// Removes the dead zone of the sticks and limits them to a circle, so that a diagonal counts no more than an axis.
void PADClampCircle(PADStatus* status);
/// Whether the keyboard has the letters A and Z where most have Q and W. Empty when this is unknown: without a window,
/// or when these keys type other letters, such as Greek ones.
std::optional<bool> hasFrenchLetters();
/// Whether neither keys nor controllers reach the program, because its window doesn't have the focus. Always false if
/// no player can be at the machine, or if SDL's settings let controllers work in the background. With some old window
/// managers, or none, SDL doesn't notice the focus. So a key that arrives also proves that the window has it.
bool isInBackground();

/// How far the mouse has moved, in its own steps: positive to the right and down.
struct MouseMove {
    s32 x = 0, y = 0;
};
/// Answers the moves since the last call. They only count while the mouse is caught: it then can't leave the window,
/// and no pointer is seen. `isWanted`: whether the program uses the mouse now. It is only caught if a player can be at
/// the machine, and not while he holds a key that is meant for the desktop, such as Alt.
MouseMove readMouse(bool isWanted);

inline void PADReset(u32) {}
inline void PADRecalibrate(u32) {}

enum class PadMotor : u32 { Stop = 0, Run = 1 };
void PADControlMotor(u32 port, PadMotor command);

// The answers of SIProbe. SINone means that there is no controller.
enum SIType : u32 { SINone = 0, SIStandard = 0x0900'0000, SIWireless = 0x8B10'0000 };
SIType SIProbe(u32 port);

/// Call when a key of the host changes; `scancode` is SDL's. The next PADRead shows the change, even if the key has
/// changed back by then.
void noteKeyDown(u32 scancode);
void noteKeyUp(u32 scancode);
void noteMouseMove(s32 x, s32 y);
/// Call when the left button of the mouse changes. A press while the mouse isn't caught doesn't count: pass false.
void noteMouseButton(bool isDown);
/// Call when the window's size changes. This may move the pointer, so the next move doesn't count.
void noteNewWindowSize();
/// Call when the window loses the focus, and when the pointer leaves it: the focus may follow the pointer.
void noteFocusLost();
/// Call when a button of a game controller changes; `instance` and `button` are SDL's numbers.
void noteControllerButton(s32 instance, u32 button, bool isDown);

// ---- Ports for scripts: from the first of these calls on, a port belongs to the script

void pressPadButtons(u32 port, u16 buttons);
void releasePadButtons(u32 port, u16 buttons);
/// Positions as PADClampCircle leaves them: up to 56 for the main stick and 44 for the C stick.
void movePadStick(u32 port, s32 x, s32 y);
void movePadCStick(u32 port, s32 x, s32 y);
void pullPadTriggers(u32 port, u8 left, u8 right);
/// SINone pulls the controller out.
void plugPad(u32 port, SIType type);
/// Gives every port back to the host's controllers.
void releaseScriptedPads();
