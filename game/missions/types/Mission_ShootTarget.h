/// A shooting gallery.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_ShootTarget : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SHOOTTARGET;
    // To build: its rules.
};
