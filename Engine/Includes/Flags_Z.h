/// The flag words of the whole program, one namespace each; test them with `HasFlag(NodeFlag::Hidden)`.
/// Words that are stored in data or switched by scripts keep these values for good.
#pragma once

#include "NumberTypes.h"

/// `gData.ProgramFlags`: development switches, most of them set by console commands or the popup menu.
namespace ProgramFlag {
enum : u32 {
    Wireframe = 0x2,
    Profiler = 0x4,
    PosPerso = 0x8,
    DisplayFps = 0x10,
    DisplayFrameBar = 0x20,
    DisableConsole = 0x40, ///< all console messages off
    DisableAssert = 0x80,
    DisableMusic = 0x100,
    DisableMovie = 0x200,
    SkipMovie = 0x400,
    KeepMessages = 0x800, ///< the console keeps its message text and the renderer draws it
    DoSkelDynamic = 0x1000,
    EnableL2R2 = 0x2000,
    Occluder = 0x4000,
    DmaProfiler = 0x8000,
    CheckMemoryEveryFrame = 0x10000,
    DisplayStream = 0x20000, ///< map of the streamed sub-levels
    DebugMouseOff = 0x40000,
    MouseForCameraOff = 0x80000,
    PopupMenu = 0x100000,
    StackTrace = 0x200000,
    MemoryInfos = 0x400000,
    NoTexture = 0x800000,
    NoOmni = 0x1000000,
    OnePixelTexture = 0x2000000,
    OneTriangle = 0x4000000,
    LockView = 0x8000000,
    DebugSound = 0x20000000,
};
}

/// `gData.GameFlags`: set once at start-up by the game.
namespace GameFlag {
enum : u32 {
    Timing50Hz = 0x80,
    ScriptsFromHost = 0x400, ///< with FilesFromDisc: ".TSC" files still come from the development host
    FilesFromDisc = 0x800,
    TwoRetraces = 0x8000, ///< a frame lasts two retraces
};
}

/// `Renderer_Z` effect flags.
namespace EffectFlag {
enum : u32 {
    ImagesOff = 0x2, ///< cleared while "DisplayImage" shows one
    ColorFilter = 0x4,
    DepthOfField = 0x10,
    VSync = 0x20, ///< every frame waits for a retrace; loads and movies switch it off
    MenuScene = 0x40,
    SpecialVision = 0x80,
    SpecialVision2 = 0x200,
    ScreenDistortion = 0x400,
    Bloom = 0x800,
    BlackAndWhite = 0x1000,
    RadialBlur = 0x8000,
    DebugBuffers = 0x20000000,
    Recording = 0x80000000,
};
}

/// `Console_Z` flag word: who holds the scripts and the queued lines.
namespace ConsoleFlag {
enum : u32 {
    WaitRtcEnd = 0x01, ///< no script line is read until the cutscene has ended
    BlockMode = 0x10,  ///< the next script started runs all its lines in one frame
    Wait = 0x20,       ///< a load, movie, menu, cutscene or collection is running: queued lines and scripts wait
};
}

/// A record of the handle table.
namespace HandleFlag {
enum : u8 {
    XRam = 0x02,       ///< the object's data is kept in auxiliary RAM
    XRamLoaded = 0x04, ///< a main-RAM copy of that data is loaded into the object
    Rsc = 0x08,        ///< a named resource, entered in the resource index
    Loaded = 0x10,
    Queued = 0x20,   ///< queued for reading from the secondary archive
    Deferred = 0x40, ///< left in the secondary archive
};
}

/// Type flags of a registered class.
namespace ClassFlag {
enum : u8 {
    DataInXRam = 0x1,    ///< resource data of this class lives in auxiliary RAM
    DataDeferrable = 0x2 ///< resource data of this class may stay in the secondary archive until asked for
};
}
