/// Switches to set as the lights say.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_ControlPanel : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CONTROLPANEL;
    // To build: its rules.
};
