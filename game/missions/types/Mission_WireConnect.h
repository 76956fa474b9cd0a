/// Paths of wires to follow.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_WireConnect : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::WIRECONNECT;
    // To build: its rules.
};
