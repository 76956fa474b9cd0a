/// Levels of detail: one object that shows another mesh at each distance.
#pragma once

#include "Light_Z.h"

class LodData_Z : public ObjectDatas_Z {
public:
    /// The light changes: blend to it, or with a null handle to what the node's surroundings give.
    void SetLightingData(const LightData_ZHdl& light) {}
    // To build: levels of detail.
};
