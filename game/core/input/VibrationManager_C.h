/// Makes the controllers rumble in patterns, one at a time on each. It runs in a pause, too, so that no motor stays on.
#pragma once

#include "Action_G.h"
#include "InputPlatForm_Z.h"
#include "Manipulator_Z.h"
#include <optional>

class VibrationManager_C : public Manipulator_Z {
public:
    VibrationManager_C() : Manipulator_Z(GroupMenu) {}
    void Init() override;
    void Reset() override;
    void ActionOnDeactivate() override;
    void Update(f32 dt) override;

    /// Starts a pattern. False when that can't be done: the pad isn't plugged in, rumble is switched off, the screen is
    /// faded, StopAllVibrations was called just before, or the pad plays something more important. At present,
    /// everything is equally important.
    bool Play(s32 pad, Rumble pattern, u8 priority = 255);
    /// False when no pattern was playing.
    bool StopVibration(s32 pad);
    /// Also keeps new patterns from starting for the next 0.9 seconds.
    void StopAllVibrations();

    // ---- The player's option
    void ActivateVibrations();
    void DeactivateVibrations();
    bool AreVibrationsEnabled() const { return enabled; }

private:
    struct PlayerVibration_C {
        Rumble pattern = Rumble::Idle;
        u8 priority = 0;
        f32 time = 0;
    };

    std::optional<PlayerVibration_C> running[InputPlatForm_Z::NbPads];
    bool enabled = true;
    f32 cooldown = 0; ///< seconds; set by StopAllVibrations, to keep new patterns from starting
};

/// The only instance; it exists for the whole run.
VibrationManager_C& VibrationMgr();
