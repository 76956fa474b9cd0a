/// In this volume, the camera also moves behind the hero while he is in the air.
#pragma once

#include "Visitors_G.h"
#include "ZoneVolume_G.h"

class BehindCameraAgent_G : public ZoneVolume_G {
    AGENT_Z(BehindCameraAgent_G, VolumeAgent_Z);

private:
    void Mark(const Agent_ZHdl& agent, bool isInside) override {
        if (PlayerMove_G* player = PlayerMoveOf(agent)) player->InBehindCamera = isInside;
    }
};
