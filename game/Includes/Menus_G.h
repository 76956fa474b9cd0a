/// The kinds of menus, which scripts know by their numbers, and what they say about the mission that they start.
#pragma once

#include "NumberTypes.h"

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
