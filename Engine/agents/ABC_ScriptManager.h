/// Runs the agents and delivers their timed messages. The game derives its own from it.
#pragma once

#include "ABC_Agent.h"

class Game_Z;
class Node_Z;
class World_Z;

class ABC_ScriptManager : public HeapObject_Z {
public:
    virtual ~ABC_ScriptManager() = default;
    /// Registers the engine's agent classes.
    virtual void Init();
    virtual void Shut() {}
    virtual void Update(f32 dt) {}
    virtual void MarkHandles();
    virtual void Minimize() {}
    void SetPaused(bool on) { paused = on; }
    bool IsPaused() const { return paused; }
    /// Delivers a message after `delay` seconds.
    void SendTimed(s32 message, ABC_Agent* target, f32 delay, f32 param) {}
    /// A world has been loaded.
    virtual void WorldAdded(const Handle_Z<World_Z>& world) {}
    /// A streamed part of a level now hangs in its game's world.
    virtual void StreamDone(const Handle_Z<Game_Z>& game, const Handle_Z<Node_Z>& part) {}
    /// Makes the agent that has archives loaded; `cls` is StreamAgent_Z or derived from it.
    void SetStreamAgent(const Name_Z& cls);
    const ABC_AgentHdl& GetStreamAgent() const { return streamAgent; }
    // To build: agents and timed messages.

private:
    bool paused = false;
    ABC_AgentHdl streamAgent;
};
