/// The clock that measures how long frames take. It is a class of its own so that players on a network could share one
/// clock. This console has no network, so the class only reads the console's clock.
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
