/// Plays the material animations.
#pragma once

#include "Memory_Z.h"

class MaterialManager_Z : public HeapObject_Z {
public:
    void Update(f32 dt) {}
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    void MarkHandles() {}
    // To build: materials and their animations.

private:
    bool paused = false;
};
