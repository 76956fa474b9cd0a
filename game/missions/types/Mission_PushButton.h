/// Three presses at the right moments.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_PushButton : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::PUSHBUTTON;
    // To build: its rules.
};
