/// The base of what stands in a level and moves there: creatures, groups, loose things.
#pragma once

#include "Flags_G.h"
#include "LodAgent_Z.h"

class BaseAgent_G : public LodAgent_Z {
    AGENT_Z(BaseAgent_G, LodAgent_Z, &BaseAgent_G::CheckReset);

public:
    BaseAgent_G() { EnableKind(AgentKind::GameAgent); }

    /// Out of the play and back into it, for those that are kept for later.
    virtual void Sleep() {}
    virtual void WakeUp() {}

    /// At msg_reset it is as it began, and so is its mover.
    virtual void CheckReset();
};
