/// A checkpoint. After a fall, a player or a ball returns to the last checkpoint it has passed.
#pragma once

#include "InstanceList.h"
#include "VolumeDelayedStart_G.h"

class CheckpointVolAgent_G : public VolumeDelayedStart_G {
    AGENT_Z(CheckpointVolAgent_G, VolumeDelayedStart_G);

public:
    static inline constinit InstanceList<CheckpointVolAgent_G> instances;

    ~CheckpointVolAgent_G() override { instances.Remove(this); }
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void UnRegisterFromGame(const Game_ZHdl& oldGame) override;
    void Entering(const Agent_ZHdl& agent) override { DelayedEntering(agent); }
    void DelayedEntering(const Agent_ZHdl& agent) override;
};
