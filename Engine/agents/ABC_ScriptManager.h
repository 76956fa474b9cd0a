/// Runs the agents and delivers their timed messages. The game derives its own from it.
#pragma once

#include "Memory_Z.h"

class ABC_Agent;

class ABC_ScriptManager : public HeapObject_Z {
public:
    virtual ~ABC_ScriptManager() = default;
    virtual void Init() {}
    virtual void Shut() {}
    virtual void Update(f32 dt) {}
    virtual void MarkHandles() {}
    virtual void Minimize() {}
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    /// Delivers a message after `delay` seconds.
    void SendTimed(s32 message, ABC_Agent* target, f32 delay, f32 param) {}
    // To build: agents and timed messages.

private:
    bool paused = false;
};
