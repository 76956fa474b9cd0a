/// A race of rafts.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Multi_Race : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::MULTI_RACE;
    // To build: its rules, as a Mission_MultiTemplate_G.
};
