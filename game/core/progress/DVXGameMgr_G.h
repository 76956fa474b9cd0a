/// The settings, and the writing and reading of all that a save holds.
#pragma once

#include "CInputDef_G.h"
#include "Math_Z.h"
#include "Memory_Z.h"

class DVXGameMgr_G : public HeapObject_Z, public CInputDef_G {
public:
    void InitConfiguration() {}
    void AddTime(f32 dt) {}
    void SetFadeVolume(f32 factor) {}
    const char* GetProfileName() const { return ""; }
    /// By the number of the mode, 1 (easy) to 4 (nightmare).
    bool IsDifficultyOpen(s32 mode) const { return true; }
    void OpenDifficulty(s32 mode) {}
    Vec3f GetSavedPosition() const { return VEC3F_NULL; }
    Quat GetSavedRotation() const { return QUAT_NULL; }
    f32 GetFadeVolume() const { return 1; }
    // To build: settings, shop and saves.
};
