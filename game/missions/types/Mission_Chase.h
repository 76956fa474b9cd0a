/// A flight from a chaser.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Chase : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::CHASE;

    /// The next cutscene that ends leaves the hero in his state, and clears this.
    bool DeathRtcStarted = false;
    // To build: its rules.
};
