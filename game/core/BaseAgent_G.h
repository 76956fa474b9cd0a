/// The base class of the agents of creatures, of things to collect, and of things that are rigid bodies.
#pragma once

#include "Flags_G.h"
#include "LodAgent_Z.h"

class BaseAgent_G : public LodAgent_Z {
    AGENT_Z(BaseAgent_G, LodAgent_Z, &BaseAgent_G::CheckReset);

public:
    BaseAgent_G() { EnableKind(AgentKind::GameAgent); }

    /// Sleep takes the agent out of play until WakeUp puts it back.
    virtual void Sleep() {}
    virtual void WakeUp() {}

    /// Resets the agent and its mover when msg_reset arrives.
    virtual void CheckReset();
};
