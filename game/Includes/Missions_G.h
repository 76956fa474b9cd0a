/// The types of missions. Saves contain their numbers, so never change their order.
#pragma once

#include "NumberTypes.h"

/// In levels and scripts a mission's name is "MISSION_", its type and a number from 1 to 24: MISSION_COLLECT1.
enum class MISSION_TYPE : s32 {
    GLOBAL,
    TUTORIAL,
    MINIGAME,
    CHECK,
    COLONY,
    COLLECT,
    COLLECTTRIGGER,
    GOTO,
    CHASE,
    TIMECOUNT,
    SWITCH,
    CONTAINER,
    RAFT,
    DREAM,
    GLISSADE,
    MULTI_RACE,
    MULTI_COLLECT,
    MULTI_BALL,
    MULTI_ROPE,
    WII_FISH,
    WII_WASH,
    WII_CREPE,
    HEIST,
    COOKINGCAKE,
    COOKINGSOUP,
    COOKINGSOUPYESNO,
    PUSHLIFT,
    PUSHBUTTON,
    SEMAPHORE,
    SHOOTTARGET,
    CONTROLPANEL,
    WIRECONNECT,
    CUTTINGPOTATOES,
    COOKINGFENNIMAR,
    FENNIMARMAKING,
    PREFENNIMARMAKING,
    COOKINGPLATE,
    Count,
    NONE = 38
};
constexpr s32 NbMissionTypes = s32(MISSION_TYPE::Count);
static_assert(MISSION_TYPE::Count <= MISSION_TYPE::NONE, "no disc or save holds NONE: give it a higher number");
constexpr s32 MaxMissionsOfType = 24;
