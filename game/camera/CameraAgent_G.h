/// Gives a level's game its camera, a CameraMove_G.
#pragma once

#include "CameraAgent_Z.h"

class CameraAgent_G : public CameraAgent_Z {
    AGENT_Z(CameraAgent_G, CameraAgent_Z, &CameraAgent_G::CameraAgentQuartier);

public:
    CameraAgent_G() { DisableFlag(AgentFlag::Camera); }
    void Init() override;
    /// Not before there is somebody to follow.
    void Restore() override;

    /// Takes the news of a part of the level that has come in. The fog needs none: it looks for itself.
    virtual void CameraAgentQuartier();
};
