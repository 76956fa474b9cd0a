/// The hero's companion, a ghost that is only visible while it talks to him. Its mover does all the work.
#pragma once

#include "MovingAgent_Z.h"

class MavironAgent : public MovingAgent_Z {
    AGENT_Z(MavironAgent, MovingAgent_Z);

public:
    MavironAgent() { DisableFlag(AgentFlag::Mover); }
    void Init() override;
    void RegisterWithGame(const Game_ZHdl& newGame) override;
};
