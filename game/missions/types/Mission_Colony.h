/// Things to collect for the colony, with a counter of their own.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Colony : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::COLONY;
    // To build: its rules.
};
