/// A plain volume whose links a mission reads; it finds them by this class.
#pragma once

#include "VolumeAgent_Z.h"

class NodeVolumeAgent_G : public VolumeAgent_Z {
    AGENT_Z(NodeVolumeAgent_G, VolumeAgent_Z);
};
