/// The kinds of menus, and what a menu needs to know.
#pragma once

#include "NumberTypes.h"

/// Where the current mission was started from. So far, this is always Level. The others are for menus with a choice of
/// missions, which this game doesn't have.
enum class LAUNCHER : s32 { Level, Menu, Championship, Tutorial };

enum class MENU_TYPE : s32 {
    Language = 0,
    Main = 1,
    Pause = 2,
    MissionSuccess = 3,
    MiniGameSuccess = 4,
    MissionFailure = 5,
    TextInfos = 7,
    Question = 9, ///< asked at a door, or before a mission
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

/// The subject of a menu. Each kind of menu reads the fields that it needs.
struct MenuParams {
    s32 about = 0;  ///< the number (Numbered_G) of a mission, of a door, or of the volume that starts a mission
    s32 level = -1; ///< the level behind a door; -1 when the question is about a mission
    s32 text = -1;  ///< the text that the menu shows
    s32 player = 0; ///< the player who opened the menu
};
