/// The network that isn't there: every operation answers as a program on its own would be answered. Its one service is
/// to be the clock that the frame steps are measured with.
#pragma once

#include "Memory_Z.h"

class NetManager_Z : public HeapObject_Z {
public:
    static constexpr s32 NoNetwork = 10;

    s32 Init() { return NoNetwork; }
    void Kill() {}
    /// Reads the clock.
    void FixNetTime();
    f32 GetNetTime() const { return netTime; }
    s32 EnterSession(const char*) { return NoNetwork; }
    s32 QuitSession() { return NoNetwork; }
    bool IsInSession() const { return state == 2; }
    bool IsMasterSession() const { return true; }

private:
    s32 state = 0;
    f32 netTime = 0;
};
