/// Things that appear, go and move when something has happened.
#pragma once

#include "LevelService_G.h"

enum class ConditionEvent : s32 { None = 0, MissionStarts = 5, MissionEnds = 6, PlayerDied = 13 };

/// What has just happened.
struct ConditionSet {
    ConditionEvent event = ConditionEvent::None;
};

class IT_Condition : public LevelService_G {
public:
    void CheckOneCondition(const ConditionSet& set) {}
    // To build: the conditions.
};
