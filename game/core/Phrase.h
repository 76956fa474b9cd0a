/// The program's own texts for the player, in six languages. They are the same on every disc. A disc's texts are in its
/// own files; `TT` finds them by number.
///
/// To add a phrase, add a name here, and a row in the same place in the table in Phrase.cpp.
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
    SaveFirst,
    StartAgain,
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
    MouseSpeed,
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

    // The controls: what is printed on keys that differ between keyboards (see KeyName.h), and the names of a
    // controller's buttons
    SpaceKey,
    ShiftKey,
    CtrlKey,
    EscapeKey,
    OrArrows,
    OrMouse,
    OrClick,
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

    // The cheats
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
    FromTheStart,

    // At a door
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
    SavedGame,
    FreeSlot,
    AnothersGame,
    ReplaceIt,
    FormatCard,
    FormatIt,
    LosesCard,
    UnreadableSave,
    CardIsDamaged,
    SaveIsDamaged,
    SaveIsForeign,

    // A race for several players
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

/// The phrase in the language of the disc's texts, or in the given one; in English if the program doesn't have that
/// language. Phrases with a "%" are formats for FormatText.
const char* Say(Phrase phrase);
const char* Say(Phrase phrase, s32 language);
/// The name that the disc gives the game, or else GameTitle.
const char* GetShownTitle();
