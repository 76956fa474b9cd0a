/// The clock that frame steps are measured with. With a network it would be the one that all players share; this
/// console has none, so it is its own.
#pragma once

#include "Globals_Z.h"
#include "Memory_Z.h"

class NetManager_Z : public HeapObject_Z {
public:
    /// Reads the clock.
    void FixNetTime() { netTime = GetAbsoluteTime(); }
    f32 GetNetTime() const { return netTime; }

private:
    f32 netTime = 0;
};
