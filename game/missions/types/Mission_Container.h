/// Several missions that make one.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Container : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CONTAINER;
    // To build: its rules.
};
