/// A flight from a chaser.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Chase : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CHASE;
    // To build: its rules.
};
