/*
 * Turns the state of the controllers into the devices that the game reads. UpdateInput lets the
 * base class work first, then fills `pads` once and has UpdatePaddle derive each device from its
 * entry. Each connected device gets two forms of the same input: button bits with whole-number
 * sticks, and raw values from 0 to 1 that go to GetControls. Scripts bring further ports into use
 * through AddInputDevice.
 */
#include "GCInput_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include <utility>

namespace {

constexpr s32 Full = 255;
// A stick's position is multiplied by these factors, so that it reaches 255 well before the stick is at its end.
constexpr f32 StickScale = 5.5f, CStickScale = 6.5f;
// Port 0 is the highest bit, 0x80000000, and port 3 is 0x10000000.
constexpr u32 PortMask(s32 port) { return 0x80000000u >> port; }

// Ties a button's bit in the pad to its bit in the device and its raw index. L and R aren't in the
// table, because their raw values come from the analog triggers.
struct ButtonOf {
    u16 pad;
    u32 device;
    s32 raw;
};
constexpr ButtonOf Buttons[] = {
    {PadButton::A, InputButton::A, RawInput::A},          {PadButton::B, InputButton::B, RawInput::B},
    {PadButton::X, InputButton::X, RawInput::X},          {PadButton::Y, InputButton::Y, RawInput::Y},
    {PadButton::Z, InputButton::Z, RawInput::Z},          {PadButton::Start, InputButton::Start, RawInput::Start},
    {PadButton::Left, InputButton::Left, RawInput::Left}, {PadButton::Right, InputButton::Right, RawInput::Right},
    {PadButton::Up, InputButton::Up, RawInput::Up},       {PadButton::Down, InputButton::Down, RawInput::Down},
};

/// Reads a controller into the inputs that actions are bound to, each from 0 to 1.
void ReadRawInputs(const PADStatus& pad, f32 (&raw)[RawInput::Count]) {
    auto stick = [&](s32 position, f32 scale, s32 negative, s32 positive) {
        // A position of 30 gives 30 * 5.5 / 255, about 0.65; from 47 on it is 1. Only one of the
        // two directions gets a value, the other 0.
        const f32 part = Clamp(f32(position) * scale / Full, -1.0f, 1.0f);
        raw[positive] = Max(part, 0.0f);
        raw[negative] = Max(-part, 0.0f);
    };
    for (const ButtonOf& button : Buttons) raw[button.raw] = pad.buttons & button.pad ? 1.0f : 0.0f;
    raw[RawInput::L] = f32(pad.triggerLeft) / Full;
    raw[RawInput::R] = f32(pad.triggerRight) / Full;
    stick(pad.stickX, StickScale, RawInput::StickLeft, RawInput::StickRight);
    stick(pad.stickY, StickScale, RawInput::StickDown, RawInput::StickUp);
    stick(pad.cStickX, CStickScale, RawInput::CStickLeft, RawInput::CStickRight);
    stick(pad.cStickY, CStickScale, RawInput::CStickDown, RawInput::CStickUp);
    // The caller's array isn't initialised, so every input has to be written here, even one
    // without a source.
    raw[RawInput::Cross] = 0;
}

u32 ReadButtons(const PADStatus& pad) {
    u32 held = 0;
    for (const ButtonOf& button : Buttons)
        if (pad.buttons & button.pad) held |= button.device;
    if (pad.buttons & PadButton::L) held |= InputButton::L;
    if (pad.buttons & PadButton::R) held |= InputButton::R;
    // A worn directional pad can report opposite directions.
    if (held & InputButton::Up) held &= ~InputButton::Down;
    // Up wins over Down and Left over Right, so a device never holds both.
    if (held & InputButton::Left) held &= ~InputButton::Right;
    return held;
}

bool AddInputDevice() {
    gData.InputMgr->AddDevice();
    return true;
}

} // namespace

bool GCInput_Z::Init() {
    gData.Cons->AddCommand("AddInputDevice", AddInputDevice, "Adds a gamepad.");
    if (!InputPlatForm_Z::Init()) return false;
    PADSetAnalogMode(3);
    PADInit();
    while (devices.GetSize() < NbPads) devices.Add();
    // The loop above must have made the devices, since this line and AddDevice index them.
    devices[Keyboard].connected = true;
    AddDevice();
    return true;
}

void GCInput_Z::Shut() {
    for (s32 port = 0; port < s32(PadPorts); ++port) PADRecalibrate(PortMask(port));
}

// Ports come into use in order from 0. Once nbPorts reaches Keyboard, further calls do nothing.
void GCInput_Z::AddDevice() {
    if (nbPorts < Keyboard) devices[nbPorts++].connected = true;
}

void GCInput_Z::ResetPads() {
    InputPlatForm_Z::ResetPads();
    for (u32 port = 0; port < PadPorts; ++port) {
        PADReset(PortMask(s32(port)));
        PADControlMotor(port, PadMotor::Stop);
    }
}

void GCInput_Z::Vibration(s32 device, u8 high, u8 low) {
    PADControlMotor(u32(device), high > 127 || low != 0 ? PadMotor::Run : PadMotor::Stop);
}

void GCInput_Z::UpdateInput(f32 dt) {
    InputPlatForm_Z::UpdateInput(dt);
    PADRead(pads);
    PADClampCircle(pads);
    for (s32 port = 0; port < devices.GetSize(); ++port) UpdatePaddle(port);
    // A request for the pointer lasts one frame: the exchange clears it, so whoever needs the
    // pointer must set isPointerUsed again.
    const MouseMove move = readMouse(std::exchange(isPointerUsed, false));
    pointer = {f32(move.x), f32(move.y)};
}

void GCInput_Z::UpdatePaddle(s32 port) {
    InputDevice_Z& device = devices[port];
    const PADStatus& pad = pads[port];
    // Clearing first makes sure that an unplugged controller leaves no button held.
    device.Clear();

    const SIType type = SIProbe(u32(port));
    const bool isInUse = port < nbPorts || port == Keyboard;
    // This is worked out anew in each update, so the value set by Init or AddDevice lasts only
    // until then; nbPorts is what remembers the ports in use.
    device.connected = isInUse && (type == SIStandard || type == SIWireless) && pad.error != PadMissing;
    if (!device.connected) {
        // Repeating the reset while a controller is missing lets one that is plugged in later be
        // found.
        PADReset(PortMask(port));
        return;
    }

    device.buttons = ReadButtons(pad);
    auto push = [&](s32 position, f32 scale, u32 back, u32 forth) -> s16 {
        // A held direction button replaces the stick with a full push of 255. Otherwise the
        // product is used unclamped, unlike the raw values: 20 gives 110 and 60 gives 330.
        return s16(device.HasButton(back) ? -Full : device.HasButton(forth) ? Full : TruncToS32(f32(position) * scale));
    };
    device.stickX = push(pad.stickX, StickScale, InputButton::Left, InputButton::Right);
    device.stickY = push(pad.stickY, StickScale, InputButton::Down, InputButton::Up);
    // No buttons stand in for the C stick, hence the empty masks.
    device.cStickX = push(pad.cStickX, CStickScale, 0, 0);
    device.cStickY = push(pad.cStickY, CStickScale, 0, 0);
    // L alone gives 255 and R alone -255; both together cancel out to 0, as if neither were held.
    device.triggers =
        s16((device.HasButton(InputButton::L) ? Full : 0) - (device.HasButton(InputButton::R) ? Full : 0));

    f32 raw[RawInput::Count];
    ReadRawInputs(pad, raw);
    GetControls(device, raw);

    // There is no test for a fresh press, so the script is called in each frame in which both are
    // held.
    if (gData.HasProgramFlag(ProgramFlag::EnableL2R2) && device.HasButton(InputButton::L) &&
        device.HasButton(InputButton::R))
        gData.Cons->InterpCommandLine("Source GCUser.tsc");
}
