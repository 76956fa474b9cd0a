/// What the program itself says to the player, so that every disc has it in the player's language. What a disc says
/// stands in its own texts, which `TT` knows by their numbers.
///
/// To add a phrase: a name here, and a row at the same place of the table in Phrase.cpp.
#pragma once

#include "NumberTypes.h"

enum class Phrase : u8 {
    // Lines of menus
    Yes,
    No,
    Back,
    GoOn,
    More,
    Again,
    Save,
    Options,
    Controls,

    // The main menu
    TouchToPlay,
    Continue,
    LoadGame,
    NewGame,
    Extras,
    LosesSinceSave,
    NothingSaved,
    BeginAnew,
    NothingToPlay,
    LevelNotLoaded,
    LeaveGame,
    AskToLeave,

    // The options
    Language,
    Music,
    Effects,
    Speech,
    Subtitles,
    CameraSideways,
    CameraUpDown,
    Rumble,
    Difficulty,
    Picture,
    AsTheWindow,
    VolumeOf,
    On,
    Off,
    Reversed,
    Normal,
    BabyMode,
    EasyMode,
    NormalMode,
    DifficultMode,
    NightmareMode,

    // The controls: what they do
    Keyboard,
    Controller,
    Run,
    Jump,
    Dash,
    Use,
    PutDown,
    Sniff,
    MoveCamera,
    CameraBehind,
    HowHeIs,
    WhatIsToDo,
    PauseControl,
    ChooseInMenu,
    BackInMenu,
    FillScreen,

    // The controls: what is printed on the keys that differ (see KeyName.h), and what a controller's are called
    SpaceKey,
    ShiftKey,
    CtrlKey,
    EscapeKey,
    OrArrows,
    LowerButton,
    LeftButton,
    RightButton,
    UpperButton,
    RightShoulder,
    LeftTrigger,
    RightTrigger,
    StartButton,
    PadLeft,
    PadRight,
    PadUp,
    PadDown,
    LeftStick,
    RightStick,

    // The pause
    Pause,
    BackToGame,
    LeaveMission,
    GiveUp,
    Quit,
    StillToDo,
    AllDoneHere,
    StillToDoElsewhere,
    Progress,
    Points,

    // What may be bought
    OnFire,
    InAHurry,
    Wrath,
    NoDamage,
    Shielded,
    Stealth,
    Windy,
    Torvek,

    // The end of a mission
    WellDone,
    GameWon,
    Finish,
    PointsWon,
    Failed,
    BeginsAnew,

    // Before a door
    AskToGo,
    WayClosed,
    WayClosedUntil,

    // The memory card
    AskToSave,
    Saving,
    Loading,
    Formatting,
    Saved,
    NoCard,
    NotACard,
    DamagedCard,
    FullCard,
    NoMemory,
    LockedCard,
    AnothersGame,
    ReplaceIt,
    FormatCard,
    FormatIt,
    LosesCard,
    UnreadableSave,
    CardIsDamaged,
    SaveIsDamaged,
    SaveIsForeign,

    // A race for several
    NeedsController,
    NeedsKeyboard,
    PressButton,
    PressSpaceOrButton,
    PlugIn,
    Place,
    First,
    Second,
    Third,
    Fourth,

    Go,

    // A cutscene
    HoldToSkip,

    // How numbers are written
    DecimalMark,

    Count
};

/// In the language of the disc's texts. Those with a "%" are for FormatText.
const char* Say(Phrase phrase);
const char* Say(Phrase phrase, s32 language);
/// The disc's own name of the game, if it has one.
const char* GetShownTitle();
