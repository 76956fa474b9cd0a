/// The first steps: things to collect, a few at a time, and then the way out.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Tutorial : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::TUTORIAL;
    // To build: its rules.
};
