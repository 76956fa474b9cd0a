#include "VibrationManager_C.h"
#include "DVXGameMgr_G.h"
#include "ScriptManager_G.h"

VibrationManager_C& VibrationMgr() { return ScriptMgr().GetVibrationMgr(); }

namespace {
/// A pattern: the times at which the motor is on. The motor has only one speed.
struct VibrationAnim_C {
    struct Run {
        f32 from = 0, to = 0;
    };

    bool IsOn(f32 time) const {
        for (const Run& run : runs)
            if (time >= run.from && time < run.to) return true;
        return false;
    }

    f32 length = 0; ///< seconds
    bool loop = false;
    Run runs[3] = {};
};
/// Indexed by Rumble.
constexpr VibrationAnim_C Patterns[] = {
    {.length = 2, .loop = true},
    {.length = 0.2f, .runs = {{0, 0.2f}}},
    {.length = 0.4f, .runs = {{0, 0.4f}}},
    {.length = 1.2f, .runs = {{0, 0.4f}, {0.6f, 0.8f}, {1.0f, 1.2f}}},
};

// Seconds. StopAllVibrations sets `cooldown` to the first value. New patterns can start when it has fallen to the
// second.
constexpr f32 Cooldown = 1, CooledDown = 0.1f;
/// A pattern can only start while GetFadeVolume is at least this. If it is lower, the screen counts as faded out.
constexpr f32 LeastFadeVolume = 0.95f;
} // namespace

void VibrationManager_C::Init() {
    Manipulator_Z::Init();
    Activate();
}

void VibrationManager_C::Reset() {
    StopAllVibrations();
    Activate();
    cooldown = 0;
}

void VibrationManager_C::ActionOnDeactivate() {
    for (s32 pad = 0; pad < InputPlatForm_Z::NbPads; ++pad) StopVibration(pad);
}

void VibrationManager_C::ActivateVibrations() {
    enabled = true;
    Activate();
}

void VibrationManager_C::DeactivateVibrations() {
    enabled = false;
    StopAllVibrations();
    Deactivate();
}

bool VibrationManager_C::Play(s32 pad, Rumble pattern, u8 priority) {
    if (cooldown > CooledDown || !enabled || Profile().GetFadeVolume() < LeastFadeVolume) return false;
    if (!gData.InputMgr->IsConnected(pad)) return false;
    if (running[pad] && priority < running[pad]->priority) return false;
    StopVibration(pad);
    running[pad] = PlayerVibration_C{pattern, priority};
    return true;
}

void VibrationManager_C::StopAllVibrations() {
    cooldown = Cooldown;
    ActionOnDeactivate();
}

bool VibrationManager_C::StopVibration(s32 pad) {
    if (pad < 0 || !running[pad]) return false;
    gData.InputMgr->Vibration(pad, 0, 0);
    running[pad].reset();
    return true;
}

void VibrationManager_C::Update(f32 dt) {
    cooldown = Max(cooldown - dt, 0.0f);
    for (s32 pad = 0; pad < InputPlatForm_Z::NbPads; ++pad) {
        if (!running[pad]) continue;
        const VibrationAnim_C& pattern = Patterns[s32(running[pad]->pattern)];
        f32& time = running[pad]->time;
        time += dt;
        if (pattern.loop && time >= pattern.length) time -= pattern.length;
        if (time >= pattern.length)
            StopVibration(pad);
        else
            gData.InputMgr->Vibration(pad, 0, pattern.IsOn(time));
    }
}
