/// A detect volume like any other. The class exists for levels that name it.
#pragma once

#include "DetectVolumeAgent_G.h"

class HumanSeenVolumeAgent_G : public DetectVolumeAgent_G {
    AGENT_Z(HumanSeenVolumeAgent_G, DetectVolumeAgent_G);
};
