/// The console's controllers: device i is the one of port i.
#pragma once

#include "InputPlatForm_Z.h"
#include "Language_Z.h"
#include "controllers.h"

class GCInput_Z : public InputPlatForm_Z {
public:
    /// There is always a first controller; scripts add the others with "AddInputDevice".
    bool Init() override;
    void Shut() override;
    /// Actions lag the controllers by one frame: they are renewed before the controllers are read.
    void UpdateInput(f32 dt) override;
    void AddDevice() override;
    void ResetPads() override;
    /// The motor only runs or stands still.
    void Vibration(s32 device, u8 high, u8 low) override;
    bool HasFrenchLetters() const override { return hasFrenchLetters().value_or(GetLanguage(false) == LangFrench); }

private:
    void UpdatePaddle(s32 port);

    static_assert(KeyboardPort == Keyboard && PadPorts == NbPads);
    PADStatus pads[PadPorts];
    s32 nbPorts = 0; ///< that scripts have asked for
};
