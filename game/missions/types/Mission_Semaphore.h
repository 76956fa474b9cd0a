/// The hero signals with two flags, and each right signal sends a runner one cutscene farther.
#pragma once

#include "Mission_WithoutRules.h"

struct RegMessage_Z;

class Mission_Semaphore : public Mission_WithoutRules {
public:
    static constexpr MISSION_TYPE OwnType = MISSION_TYPE::SEMAPHORE;

    void RtcMessageOnNode(const RegMessage_Z& message) {}
    // To build: the mission.
};
