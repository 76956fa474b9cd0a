/// A volume that shelters from the particles before the camera.
#pragma once

#include "NumberTypes.h"

class CameraFxVolumeAgent_G {
public:
    static s32 GetAgentCount() { return 0; }
    // To build: the volume, of the kind AgentKind::CameraFxVolume.
};
