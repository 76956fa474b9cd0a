/// Won when all the things that it has shown are gone.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_CollectTrigger : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::COLLECTTRIGGER;
    // To build: its rules.
};
