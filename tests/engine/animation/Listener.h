/// An agent that records the messages of animations.
#pragma once

#include "ABC_ScriptManager.h"
#include "AnimatedAgent_Z.h"
#include "AnimationManager_Z.h"
#include "World.h"

class Listener : public AnimatedAgent_Z {
    AGENT_Z(Listener, AnimatedAgent_Z, &Listener::Listen);

public:
    /// The messages that it listens for.
    static constexpr s32 First = 200, Last = 209;

    static Listener& On(World& world, Node_Z& node, u32 flags = 0) {
        RegisterAgents<Listener>();
        const Handle_Z<Listener> listener(gData.ScriptMgr->NewAgent("Listener"));
        world.Keep(listener);
        listener.Get()->EnableFlag(flags);
        listener.Get()->UseNode(Node_ZHdl(node.GetHandle()));
        return *listener.Get();
    }
    virtual void Listen() {
        for (s32 id = First; id <= Last; ++id)
            if (Message(id)) heard.push_back(id), param = GetMessageParam(), record = GetMessage();
    }
    std::vector<s32> Heard() { return std::exchange(heard, {}); }

    // The last message, and its parameter.
    f32 param = 0;
    RegMessage_Z record;

private:
    std::vector<s32> heard;
};
