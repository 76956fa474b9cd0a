/// Every end volume is to be visited.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Goto : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::GOTO;
    // To build: its rules.
};
