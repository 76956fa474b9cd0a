/// The controllers, and the actions that the game reads from them.
///
/// The game reads actions, and hardly ever buttons. Scripts bind an action to one or two raw inputs by name.
/// - A definition lists the actions once, at start-up. Whoever needs input takes a copy of it for one controller:
///       s32 context = input.SetActionContext(definition, pad);
///       input.UseActionContext(context, InputPlatForm_Z::None, pad);
///       if (input.GetInputAction(context, jump).justPressed) ...
///       input.ReleaseActionContext(context);
/// - The definition gives each action an id, which is the same in every copy.
///
/// This class reads no controller; the console's subclass does.
#pragma once

#include "HoleArray_Z.h"
#include "Math_Z.h"
#include "Name_Z.h"

/// The inputs of a controller, each from 0 to 1. Scripts use the names in `InputButtonName`.
///
/// To add a button to controllers:
/// - Add it to PadButton (controllers.h), to InputButton, and to this list, just before `Cross`.
/// - Add its name for scripts to `InputButtonName`, just before "CROSS".
/// - Add its keyboard key and its name for players at the end of InputNames (MenuManager_Options.cpp).
/// - Add it to the tables ControllerButtons and Keys (controllers.cpp) and Buttons (GCInput_Z.cpp).
namespace RawInput {
enum : s32 {
    A,
    B,
    X,
    Y,
    Z,
    L,
    R,
    Start,
    Left,
    Right,
    Up,
    Down,
    StickLeft,
    StickRight,
    StickUp,
    StickDown,
    CStickLeft,
    CStickRight,
    CStickUp,
    CStickDown,
    Cross, ///< always 0: scripts may name it, but no button sets it
    Count
};
}

inline constexpr Name_Z InputButtonName[RawInput::Count] = {
    Name_Z("A"),
    Name_Z("B"),
    Name_Z("X"),
    Name_Z("Y"),
    Name_Z("Z"),
    Name_Z("L"),
    Name_Z("R"),
    Name_Z("START"),
    Name_Z("LEFT"),
    Name_Z("RIGHT"),
    Name_Z("UP"),
    Name_Z("DOWN"),
    Name_Z("LANALOG_LEFT"),
    Name_Z("LANALOG_RIGHT"),
    Name_Z("LANALOG_UP"),
    Name_Z("LANALOG_DOWN"),
    Name_Z("RANALOG_LEFT"),
    Name_Z("RANALOG_RIGHT"),
    Name_Z("RANALOG_UP"),
    Name_Z("RANALOG_DOWN"),
    Name_Z("CROSS"),
};

/// Bits of InputDevice_Z::buttons.
namespace InputButton {
enum : u32 {
    Y = 1 << 0,
    X = 1 << 1,
    A = 1 << 2,
    B = 1 << 3,
    Up = 1 << 6,
    Right = 1 << 7,
    Left = 1 << 8,
    Down = 1 << 9,
    Z = 1 << 10,
    Start = 1 << 11,
    L = 1 << 12,
    R = 1 << 13,
    All = 0xFFFFFFFF
};
}

/// A controller and its state at the last update.
struct InputDevice_Z {
    static constexpr s32 NbControls = 96;

    bool HasButton(u32 bits) const { return (buttons & bits) != 0; }
    /// Releases all buttons and sticks.
    void Clear();

    bool connected = false;
    u32 buttons = 0; ///< InputButton
    // Positions, positive to the right and up. A stick at its end gives more than 255; a directional button moves the
    // first stick to exactly 255.
    s16 stickX = 0, stickY = 0;
    s16 cStickX = 0, cStickY = 0;
    s16 triggers = 0;              ///< 255 L, -255 R, 0 neither or both
    f32 controls[NbControls] = {}; ///< the value of each binding
    /// The number of the start button, 2 or 4. Only the command "SwapStartButton" changes it, and nothing uses it.
    s32 startButton = 2;
};

/// Something that the player can do, and its state at the last update.
struct InputAction_Z {
    void Update(const InputDevice_Z& from, f32 dt);

    s32 control = -1; ///< the index of its binding
    // The action is pressed while its control is above `threshold`. Its value goes from 0 to 1 while the control goes
    // from `low` to `high`.
    f32 threshold = 0.5f;
    f32 low = 0.2f, high = 0.9f;

    bool pressed = false, justPressed = false, justReleased = false;
    f32 value = 0;            ///< 0 to 1
    f32 heldTime = 0;         ///< seconds; 0 while not pressed
    f32 timeSincePress = 0;   ///< seconds since it was last pressed
    f32 timeSinceRelease = 0; ///< seconds since it was last released
};

/// A set of actions: a definition, or a copy of one that follows a controller.
struct InputActionContext_Z {
    using Relocatable_Z = void;

    /// An action's id has its index in these low bits, and the number of its definition above them.
    static constexpr s32 IndexBits = 16;
    static constexpr s32 IndexOf(s32 id) { return id & ((1 << IndexBits) - 1); }

    /// `control`: the index of a binding. Answers the action's id.
    s32 AddAction(s32 control);
    InputAction_Z& GetAction(s32 id) { return actions[IndexOf(id)]; }

    DynArray_Z<InputAction_Z> actions;
    s32 device = -1; ///< -1 for none; the actions then keep their state
    s32 idBase = 0;
    bool runsWhilePaused = false;
    bool active = false;
};

class InputPlatForm_Z : public HeapObject_Z {
public:
    static constexpr s32 None = -1;
    enum class WhilePaused { Wait, Run };

    virtual ~InputPlatForm_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    /// Updates the actions of every context in use. During a pause, only those with WhilePaused::Run.
    virtual void UpdateInput(f32 dt);
    void Minimize();
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }

    // ---- Controllers: device i is the one in port i. The last is the keyboard, which is used like a controller.
    static constexpr s32 Keyboard = 4, NbPads = 5;
    virtual void AddDevice() { devices.Add(); }
    s32 GetNbDevices() const { return devices.GetSize(); }
    InputDevice_Z& GetDevice(s32 index) { return devices[index]; }
    bool IsConnected(s32 index) const;
    /// Whether any controller holds one of these buttons (InputButton). Sticks don't count.
    bool IsAnyButton(u32 bits) const;
    /// Releases all buttons until the controllers are read again, and stops all vibrations.
    virtual void ResetPads();
    /// Whether nothing that players press reaches the game, because its window doesn't have the focus.
    virtual bool IsInBackground() const { return false; }
    virtual void Vibration(s32 device, u8 high, u8 low) {}
    /// Whether texts show the keyboard's keys, in place of a controller's buttons.
    void ShowKeys(bool show) { keysShown = show; }
    bool AreKeysShown() const { return keysShown; }
    /// Whether the keyboard has A and Z where most have Q and W.
    virtual bool HasFrenchLetters() const { return false; }
    /// How far the mouse has moved since the last frame, in its own steps: positive to the right and down. The mouse is
    /// caught in the window as long as this is called in each frame. The first call answers (0, 0).
    const Vec2f& UsePointer() {
        isPointerUsed = true;
        return pointer;
    }

    // ---- Bindings
    /// Binds one or two raw inputs to a control. An unknown name leaves its half of the binding empty.
    void SetControl(s32 control, const Name_Z& first, const Name_Z& second);
    /// The first RawInput of a binding, or None.
    s32 GetFirstInput(s32 control) const { return bindings[control].first; }

    // ---- Definitions: made once, never released
    s32 CreateActionContext(WhilePaused whilePaused);
    InputActionContext_Z& GetDefinition(s32 definition) { return definitions[definition]; }

    // ---- Contexts in use
    /// Copies the definition for a device; the copy does nothing before UseActionContext. Buttons that are held already
    /// don't count as just pressed. None when there is no such definition.
    s32 SetActionContext(s32 definition, s32 device);
    /// Makes `context` follow the device, and stops the context `previous`. Answers `context`.
    s32 UseActionContext(s32 context, s32 previous, s32 device);
    void ReleaseActionContext(s32 context);
    /// Without such a context, answers an action that is never pressed.
    const InputAction_Z& GetInputAction(s32 context, s32 id) const;

protected:
    /// Computes the value of each binding from the controller's raw inputs.
    void GetControls(InputDevice_Z& device, const f32 (&raw)[RawInput::Count]) const;

    DynArray_Z<InputDevice_Z, 4> devices;
    Vec2f pointer = {0, 0};
    bool isPointerUsed = false; ///< in this frame

private:
    struct Binding {
        s32 first = None, second = None; ///< RawInput; their values are added, up to 1
    };

    Binding bindings[InputDevice_Z::NbControls];
    HoleArray_Z<InputActionContext_Z, 4> definitions;
    HoleArray_Z<InputActionContext_Z, 4> contexts;
    bool paused = false, keysShown = true;
};
