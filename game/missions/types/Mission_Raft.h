/// A ride on a raft behind a ghost.
#pragma once

#include "Mission_WithoutRules.h"

class Mission_Raft : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::RAFT;
    // To build: its rules.
};
