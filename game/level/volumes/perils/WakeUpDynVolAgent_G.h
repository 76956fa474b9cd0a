/// Wakes the sleeping bodies of its first five links when a player comes in, so that things that hung in the air drop.
#pragma once

#include "VolumeAgent_Z.h"

class WakeUpDynVolAgent_G : public VolumeAgent_Z {
    AGENT_Z(WakeUpDynVolAgent_G, VolumeAgent_Z);

public:
    void RegisterWithGame(const Game_ZHdl& newGame) override;
    void Entering(const Agent_ZHdl& agent) override;
};
