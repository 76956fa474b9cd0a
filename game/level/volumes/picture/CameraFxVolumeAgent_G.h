/// A shelter from the particles in front of the camera, such as rain. They pause while the space just ahead of the
/// camera touches the volume.
#pragma once

#include "Flags_G.h"
#include "VolumeAgent_Z.h"

class CameraFxVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(CameraFxVolumeAgent_G, VolumeAgent_Z);

public:
    CameraFxVolumeAgent_G() {
        EnableKind(AgentKind::CameraFxVolume);
        ++count;
    }
    ~CameraFxVolumeAgent_G() override { --count; }
    static s32 GetAgentCount() { return count; }

private:
    static inline constinit s32 count = 0;
};
