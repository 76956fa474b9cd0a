/// A platform that gives way a second after a player has stepped on it, and closes again four seconds later.
#pragma once

#include "AnimatedAgent_Z.h"
#include "Flags_G.h"

class IT_TIMED_PLATFORM_G : public AnimatedAgent_Z {
    AGENT_Z(IT_TIMED_PLATFORM_G, AnimatedAgent_Z, &IT_TIMED_PLATFORM_G::CheckPlayer,
            {&IT_TIMED_PLATFORM_G::CheckRespawn, OnDemand});

public:
    IT_TIMED_PLATFORM_G() { EnableKind(AgentKind::TimedPlatform); }
    /// One that stands open is solid again.
    void Reset() override;

    /// From his step until it begins to close.
    virtual void CheckPlayer();
    /// Until it has closed; meanwhile nobody sets it off.
    virtual void CheckRespawn();

private:
    void SetSolid(bool solid);
};
