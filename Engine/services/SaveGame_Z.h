/// Saves and loads progress. This one has nowhere to save to; the console's own derives from it.
#pragma once

#include "Memory_Z.h"

class SaveGame_Z : public HeapObject_Z {
public:
    virtual ~SaveGame_Z() = default;
    virtual bool Init() { return true; }
    /// Waits until the operation in progress has ended.
    virtual void Shut() {}
    virtual void Update(f32 dt) {}
    virtual bool IsBusy() const { return false; }
    // To build: saving.
};
