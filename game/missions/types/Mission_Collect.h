/// Everything below the volume is to be collected.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Collect : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::COLLECT;
    // To build: its rules.
};
