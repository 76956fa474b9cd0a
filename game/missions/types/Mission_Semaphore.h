/// Signals behind a watcher's back.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Semaphore : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SEMAPHORE;
    // To build: its rules.
};
