/// Stations to be done in turn before the time is up.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Heist : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::HEIST;
    void AddTime(f32 seconds) {}
    // To build: its rules.
};
