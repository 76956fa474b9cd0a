/// A platform that gives way a second after a player has stepped on it, and closes again four seconds later.
#pragma once

#include "AnimatedAgent_Z.h"
#include "Flags_G.h"

class IT_TIMED_PLATFORM_G : public AnimatedAgent_Z {
    AGENT_Z(IT_TIMED_PLATFORM_G, AnimatedAgent_Z, &IT_TIMED_PLATFORM_G::CheckPlayer,
            {&IT_TIMED_PLATFORM_G::CheckRespawn, OnDemand});

public:
    IT_TIMED_PLATFORM_G() { EnableKind(AgentKind::TimedPlatform); }
    /// Makes it solid again.
    void Reset() override;

    /// Waits for a player's step, gives way, and closes again.
    virtual void CheckPlayer();
    /// Waits until it has closed. A step has no effect until then.
    virtual void CheckRespawn();

private:
    void SetSolid(bool solid);
};
