/// The controllers and the actions they stand for. This one has no controller; the console's own derives from it.
#pragma once

#include "DynArray_Z.h"

/// A controller, as it stood at the last update.
struct InputPad_Z {
    s32 startButton = 2; ///< 2 or 4
    // The popup menu's buttons.
    bool menu = false, up = false, down = false, left = false, right = false;
};

class InputPlatForm_Z : public HeapObject_Z {
public:
    virtual ~InputPlatForm_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    virtual void UpdateInput(f32 dt) {}
    virtual void AddDevice() {}
    virtual void Minimize() {}
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    s32 GetNbPads() const { return pads.GetSize(); }
    InputPad_Z& GetPad(s32 index) { return pads[index]; }
    // To build: controllers, actions and contexts.

protected:
    DynArray_Z<InputPad_Z, 4> pads;
    bool paused = false;
};
