/// Gives a level's game its camera, a CameraMove_G.
#pragma once

#include "CameraAgent_Z.h"

class CameraAgent_G : public CameraAgent_Z {
    AGENT_Z(CameraAgent_G, CameraAgent_Z, &CameraAgent_G::CameraAgentQuartier);

public:
    CameraAgent_G() { DisableFlag(AgentFlag::Camera); }
    void Init() override;
    /// Activates the camera, if it has somebody to follow.
    void Restore() override;

    /// Receives the message that a part of the level has been added. Nothing has to be done then, because the fog finds
    /// the new ground by itself.
    virtual void CameraAgentQuartier();
};
