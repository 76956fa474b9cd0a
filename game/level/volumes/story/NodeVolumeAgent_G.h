/// A plain volume. Missions find it by this class and read its links.
#pragma once

#include "VolumeAgent_Z.h"

class NodeVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(NodeVolumeAgent_G, VolumeAgent_Z);
};
