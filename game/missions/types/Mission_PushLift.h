/// A button to hammer.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_PushLift : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::PUSHLIFT;
    // To build: its rules.
};
