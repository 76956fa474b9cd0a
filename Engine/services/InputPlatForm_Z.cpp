/*
 * Turns the raw readings of controllers into actions that a game can query. GetControls mixes raw
 * inputs into a device's controls, UpdateInput feeds these to the actions of the active contexts,
 * and GetInputAction hands out the result. A context starts as a copy of a definition, so a
 * definition needs its actions before SetActionContext copies it. The copy stays inactive until
 * UseActionContext switches it on.
 */
#include "InputPlatForm_Z.h"
#include <algorithm>

void InputDevice_Z::Clear() {
    // The assignment below resets every member, so these two are saved across it.
    const bool wasConnected = connected;
    const s32 start = startButton;
    *this = InputDevice_Z();
    connected = wasConnected;
    startButton = start;
}

// ---- Actions

void InputAction_Z::Update(const InputDevice_Z& from, f32 dt) {
    const bool wasPressed = pressed;
    // A control number out of range, negative ones included, reads as 0.
    const f32 raw = u32(control) < u32(InputDevice_Z::NbControls) ? from.controls[control] : 0.0f;
    pressed = raw > threshold;
    // Stretches the range from low to high over 0 to 1: with 0.2 and 0.8, a raw 0.35 gives 0.25.
    // If both limits are equal, the first two cases catch everything and nothing is divided by
    // zero.
    value = raw >= high ? 1.0f : raw < low ? 0.0f : (raw - low) / (high - low);

    justPressed = pressed && !wasPressed;
    justReleased = wasPressed && !pressed;
    timeSincePress = justPressed ? 0.0f : timeSincePress + dt;
    timeSinceRelease = justReleased ? 0.0f : timeSinceRelease + dt;
    // The step of the press already counts: with a dt of 0.02, heldTime is 0.02 while
    // timeSincePress is still 0.
    heldTime = pressed ? heldTime + dt : 0.0f;
}

s32 InputActionContext_Z::AddAction(s32 control) {
    const s32 index = actions.Add();
    if (index < 0) return index;
    actions[index].control = control;
    return index + idBase;
}

// ---- Contexts

void InputPlatForm_Z::UpdateInput(f32 dt) {
    for (s32 i = contexts.FindFirst(); i >= 0; i = contexts.FindNext(i)) {
        InputActionContext_Z& context = contexts[i];
        if (!context.active || (paused && !context.runsWhilePaused)) continue;
        const bool hasDevice = u32(context.device) < u32(devices.GetSize());
        for (InputAction_Z& action : context.actions) {
            // Without a device there is no new reading. Clearing both edges keeps an old press
            // from being reported in every step; the other values stay.
            if (hasDevice)
                action.Update(devices[context.device], dt);
            else
                action.justPressed = action.justReleased = false;
        }
    }
}

s32 InputPlatForm_Z::CreateActionContext(WhilePaused whilePaused) {
    const s32 slot = definitions.Add();
    if (slot < 0) return None;
    definitions[slot].runsWhilePaused = whilePaused == WhilePaused::Run;
    // The slot sits above the low IndexBits bits of an id, and the action's index within them.
    // Slot 0 with index 3 gives 3; slot 2 adds 2 << IndexBits.
    definitions[slot].idBase = slot << InputActionContext_Z::IndexBits;
    return slot;
}

s32 InputPlatForm_Z::SetActionContext(s32 definition, s32 device) {
    if (!CHECK_Z(definitions.IsUsed(definition), "no such input definition")) return None;
    const s32 slot = contexts.Add(definitions[definition]);
    if (slot < 0) return None;
    contexts[slot].device = device;
    contexts[slot].active = false;
    for (InputAction_Z& action : contexts[slot].actions) {
        // Takes in the present state without letting time pass. A button that is already down then
        // counts as held, not as newly pressed, once the context becomes active.
        if (u32(device) < u32(devices.GetSize())) action.Update(devices[device], 0);
        action.justPressed = false;
    }
    return slot;
}

s32 InputPlatForm_Z::UseActionContext(s32 context, s32 previous, s32 device) {
    // Switched off first, so that a context passed as both `previous` and `context` ends up
    // active.
    if (contexts.IsUsed(previous)) contexts[previous].active = false;
    if (contexts.IsUsed(context)) {
        contexts[context].device = device;
        contexts[context].active = true;
    }
    return context;
}

void InputPlatForm_Z::ReleaseActionContext(s32 context) { contexts.Remove(context); }

const InputAction_Z& InputPlatForm_Z::GetInputAction(s32 context, s32 id) const {
    // Static, because the method answers a reference that must outlive the call.
    static constexpr InputAction_Z Untouched;
    const s32 index = InputActionContext_Z::IndexOf(id);
    if (!contexts.IsUsed(context) || index >= contexts[context].actions.GetSize()) return Untouched;
    return contexts[context].actions[index];
}

void InputPlatForm_Z::Minimize() {
    devices.Minimize();
    definitions.Minimize();
    contexts.Minimize();
}

// ---- Controllers

bool InputPlatForm_Z::IsConnected(s32 index) const {
    return u32(index) < u32(devices.GetSize()) && devices[index].connected;
}

bool InputPlatForm_Z::IsAnyButton(u32 bits) const {
    return std::ranges::any_of(devices, [bits](const InputDevice_Z& device) { return device.HasButton(bits); });
}

void InputPlatForm_Z::ResetPads() {
    for (InputDevice_Z& device : devices) device.Clear();
}

void InputPlatForm_Z::SetControl(s32 control, const Name_Z& first, const Name_Z& second) {
    if (!CHECK_Z(u32(control) < u32(InputDevice_Z::NbControls), "no such binding")) return;
    auto numberOf = [](const Name_Z& name) {
        const auto* found = std::ranges::find(InputButtonName, name);
        // A name that isn't in the table becomes None, which GetControls leaves out of the sum.
        return found == std::end(InputButtonName) ? None : s32(found - InputButtonName);
    };
    bindings[control] = {numberOf(first), numberOf(second)};
}

void InputPlatForm_Z::GetControls(InputDevice_Z& device, const f32 (&raw)[RawInput::Count]) const {
    for (s32 i = 0; i < InputDevice_Z::NbControls; ++i) {
        const Binding& binding = bindings[i];
        f32 sum = 0;
        if (binding.first != None) sum += raw[binding.first];
        if (binding.second != None) sum += raw[binding.second];
        // Two inputs can add up to more than a full press: 0.7 and 0.6 give 1.3, which is cut to
        // 1.
        device.controls[i] = Min(sum, 1.0f);
    }
}
