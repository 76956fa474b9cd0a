/// A plain volume. Missions read its links.
#pragma once

#include "VolumeAgent_Z.h"

class NodeVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(NodeVolumeAgent_G, VolumeAgent_Z);
};
