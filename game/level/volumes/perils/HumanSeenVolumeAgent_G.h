/// A detect volume in which humans can see the hero.
#pragma once

#include "DetectVolumeAgent_G.h"

class HumanSeenVolumeAgent_G : public DetectVolumeAgent_G {
    AGENT_Z(HumanSeenVolumeAgent_G, DetectVolumeAgent_G);
};
