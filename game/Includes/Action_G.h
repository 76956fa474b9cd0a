/// The actions that a player can ask for. Their numbers are those of the controller's bindings; the disc's input script
/// binds each action by its name. Read one with `player.GetAction(Action::Jump)`, or `GetAction(context,
/// Action::MenuValid)`.
#pragma once

#include "NumberTypes.h"

enum class Action : s32 {
    // In a level
    Left = 0x00,
    Right,
    Up,
    Down,
    CameraLeft,
    CameraRight,
    CameraUp,
    CameraDown,
    CameraReset,
    Pause,
    Infos,
    Context,
    Jump,
    Fight,
    Dash,
    Search,
    Hud,
    PlayEnd, ///< not an action: marks the end of the group, like MiniGameEnd and MenuEnd

    // In mini-games. The nine from RightAccelX on are for a motion controller.
    MiniGame0 = 0x20,
    MiniGame1,
    MiniGame2,
    MiniGame3,
    MiniGame4,
    MiniGame5,
    MiniGame6,
    MiniGame7,
    RightAccelX,
    RightAccelY,
    RightAccelZ,
    PointerX,
    PointerY,
    PointerDistance,
    LeftAccelX,
    LeftAccelY,
    LeftAccelZ,
    MiniGameEnd,

    // In menus
    MenuUp = 0x40,
    MenuDown,
    MenuRight,
    MenuLeft,
    MenuValid,
    MenuCancel,
    MenuBack,
    MenuValid2,
    MenuL1,
    MenuR1,
    MenuStart,
    MenuSelect,
    MenuEnd,
};

/// The patterns in which a controller rumbles.
enum class Rumble : s32 { Idle, Short, Long, Pulses };
