/// One of a crowd that stands around and pushes the hero aside. If its node's parent is the start volume of a mission,
/// it is agitated while that mission runs.
#pragma once

#include "Flags_G.h"
#include "InstanceList.h"
#include "LightVolAnimatedAgent_Z.h"

class GangAgent_G : public LightVolAnimatedAgent_Z {
    AGENT_Z(GangAgent_G, LightVolAnimatedAgent_Z, &GangAgent_G::CheckPlayerDist);

public:
    static inline constinit InstanceList<GangAgent_G> instances;

    GangAgent_G() { EnableKind(AgentKind::Repulsing); }
    ~GangAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Reset() override;

    /// Despite its name, this doesn't check how far away the player is. It starts the next animation when the last one
    /// has ended, or at once when the mission starts.
    virtual void CheckPlayerDist();

private:
    void BeginIdling();
    bool IsMissionRunning() const;

    Agent_ZHdl father; ///< the agent of the node's parent; may be the start volume of a mission
};
