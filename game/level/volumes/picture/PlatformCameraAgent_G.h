/// In this volume, the camera looks down on the hero, for jumps that need aiming.
#pragma once

#include "Visitors_G.h"
#include "ZoneVolume_G.h"

class PlatformCameraAgent_G : public ZoneVolume_G {
    AGENT_Z(PlatformCameraAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        if (PlayerMove_G* player = PlayerMoveOf(agent)) player->InPlatformCamera = isInside;
    }
};
