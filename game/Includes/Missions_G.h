/// The kinds of missions and menus. Saves, scripts and levels rely on their order.
#pragma once

#include "NumberTypes.h"

/// Levels and scripts call a mission "MISSION_", its type and a number from 1 to 24: MISSION_COLLECT1.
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

/// From where the running mission was started. The last three are for menus that offer missions; this game has none.
enum class LAUNCHER : s32 { Level, Menu, Championship, Tutorial };

enum class MENU_TYPE : s32 {
    Language = 0,
    Main = 1,
    Pause = 2,
    MissionSuccess = 3,
    MiniGameSuccess = 4,
    MissionFailure = 5,
    TextInfos = 7,
    Question = 9, ///< before a door or a mission
    Tutorial = 10,
    Save = 11,
    Infos = 12,
    LevelSuccess = 13,
    ChampionshipNextPlayer = 16,
    ChampionshipResult = 17,
    ChampionshipStart = 19,
    SplashScreen = 20,
    GameWon = 21,
    CollectEnd = 23,
};

/// What a menu is about; each kind takes what it needs.
struct MenuParams {
    s32 about = 0;  ///< the number (Numbered_G) of a mission, or of the volume that asks a question
    s32 level = -1; ///< behind the door that asks; a question without one is about a mission
    s32 text = -1;  ///< what is told or asked
    s32 player = 0; ///< who has paused
};
