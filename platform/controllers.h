/// The four controller ports, and the keyboard, which is read like a fifth controller. Game controllers of the host
/// take the first free port when they are plugged in, and keep it until they are pulled out. A port that a script
/// drives belongs to the script alone.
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

inline constexpr const char* KeyboardHelp = "Keys, as an English keyboard has them:\n"
                                            "  WASD or arrows        main stick\n"
                                            "  IJKL                  C stick\n"
                                            "  TFGH                  directional pad\n"
                                            "  Space, E, Q, R        A, B, X, Y\n"
                                            "  Shift, Ctrl, Tab      L, R, Z\n"
                                            "  Enter                 START\n"
                                            "  Escape                START and B: a pause, and back\n";

/// Sticks point right and up; triggers go from 0 to 255.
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
/// Takes the sticks' dead zone away and keeps them inside a circle, so that a diagonal counts no more than an axis.
void PADClampCircle(PADStatus* status);
/// Whether A and Z are printed where most keyboards have Q and W. Empty without a window, which knows the keyboard, and
/// where other letters than those are typed: they may well be printed beside them.
std::optional<bool> hasFrenchLetters();
inline void PADReset(u32) {}
inline void PADRecalibrate(u32) {}

enum class PadMotor : u32 { Stop = 0, Run = 1 };
void PADControlMotor(u32 port, PadMotor command);

// What SIProbe answers. Anything else is no controller.
enum SIType : u32 { SINone = 0, SIStandard = 0x0900'0000, SIWireless = 0x8B10'0000 };
SIType SIProbe(u32 port);

/// A key of the host, by its SDL scancode. The next PADRead finds it changed, even if it is as before by then.
void noteKeyDown(u32 scancode);
void noteKeyUp(u32 scancode);
/// The same for a button of a game controller, by SDL's numbers.
void noteControllerButton(s32 instance, u32 button, bool isDown);

// ---- Ports driven by a script; each call takes the port over

void pressPadButtons(u32 port, u16 buttons);
void releasePadButtons(u32 port, u16 buttons);
/// Positions as PADClampCircle hands them on: up to 56 for the main stick and 44 for the C stick.
void movePadStick(u32 port, s32 x, s32 y);
void movePadCStick(u32 port, s32 x, s32 y);
void pullPadTriggers(u32 port, u8 left, u8 right);
/// SINone pulls the controller out.
void plugPad(u32 port, SIType type);
/// Gives every port back to the host's controllers.
void releaseScriptedPads();
