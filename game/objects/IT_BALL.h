/// A ball that rolls about.
#pragma once

#include "Flags_G.h"
#include "MovingAgent_Z.h"

class IT_BALL : public MovingAgent_Z {
    AGENT_Z(IT_BALL, MovingAgent_Z);

public:
    IT_BALL() { EnableKind(AgentKind::Ball); }
    /// Back to RespawnPos.
    void Teleport() {}

    Vec3f RespawnPos = VEC3F_NULL;
    // To build: the ball.
};
