/// The console's controllers: device i is the controller in port i.
#pragma once

#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "controllers.h"

class GCInput_Z : public InputPlatForm_Z {
public:
    /// The first controller port and the keyboard are always in use; scripts add the other ports with "AddInputDevice".
    bool Init() override;
    void Shut() override;
    /// Updates the actions, then reads the controllers. So actions are one frame behind.
    void UpdateInput(f32 dt) override;
    void AddDevice() override;
    void ResetPads() override;
    /// The motor has only one speed. It runs if `high` is above 127 or `low` isn't 0; otherwise it stops.
    void Vibration(s32 device, u8 high, u8 low) override;
    bool IsInBackground() const override { return isInBackground(); }
    bool HasFrenchLetters() const override { return hasFrenchLetters().value_or(GetLanguage(false) == LangFrench); }

private:
    void UpdatePaddle(s32 port);

    static_assert(KeyboardPort == Keyboard && PadPorts == NbPads);
    PADStatus pads[PadPorts];
    s32 nbPorts = 0; ///< controller ports in use: the first, and those that scripts have added
};
