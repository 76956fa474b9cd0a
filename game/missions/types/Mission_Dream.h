/// A course in a dream.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Dream : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::DREAM;
    // To build: its rules.
};
