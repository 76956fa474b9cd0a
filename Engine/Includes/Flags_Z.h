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

/// A node of the scene graph. The word is stored in data; bits without a name are carried for who knows them.
namespace NodeFlag {
enum : u32 {
    SonChanged = 0x1,        ///< something below needs an update
    InZone = 0x2,            ///< listed by an open zone of its world's grids
    ZoneMark = 0x8,          ///< cleared with InZone when a zone is emptied
    TransformChanged = 0x10, ///< recompute the world data from here down
    LightingStale = 0x20,    ///< on a root: the tree is to be lit anew
    ObjectChanged = 0x40,    ///< the object changed: bounds and grid cells, but not the place
    InverseStale = 0x80,     ///< the inverse world matrix
    InverseRotationStale = 0x100,
    Animated = 0x200,    ///< an animation of the world is bound to it
    NoOmnis = 0x400,     ///< takes no point lights
    NoOccluders = 0x800, ///< drawn without occluder tests
    Detached = 0x1000,   ///< part of a sub-world that isn't attached
    MovedByAnimation = 0x2000,
    HasSkeleton = 0x4000,
    ParkedCollision = 0x8000, ///< stands in for Collides while its owner asks the grid
    NoCollisionGrid = 0x10000,
    NoDrawGrid = 0x20000,
    Hidden = 0x40000, ///< out of both grids
    LinksFixed = 0x80000,
    NotInOneViewport = 0x100000, ///< shifted left by n - 1: left out while the world is shown in n viewports
    SharesData = 0x1000000,      ///< never gets object data of its own
    Drawn = 0x2000000,           ///< drawn from its grid
    Collides = 0x4000000,        ///< takes part in grid queries
    CastsShadow = 0x8000000,
    MovesItself = 0x10000000, ///< its mover has the say, although it has MovedByAnimation
    Highlighted = 0x20000000, ///< in the special vision
};
}
/// The bit that leaves a node out of a world shown in `viewports` viewports; none for a world that isn't shown.
constexpr u32 ViewportExclusion(s32 viewports) {
    return viewports >= 1 && viewports <= 4 ? NodeFlag::NotInOneViewport << (viewports - 1) : 0;
}

/// An object; stored in data.
namespace ObjectFlag {
enum : u32 {
    SphereRestarts = 0x1, ///< the next bounding sphere replaces the old one instead of growing it
    SkinMesh = 0x2,       ///< a mesh of a skin: materials by name
    NoDrawGrid = 0x4,
    NoCollisionGrid = 0x8,
    HasBox = 0x10, ///< for the finer test against the view
    Draws = 0x20,
    Ambience = 0x40, ///< lights, fog and cameras
    DeferDraws = 0x100,
    LightGroups = 0xFFE00,    ///< a point light that shares one of these bits leaves the object out
    LightsSubtree = 0x100000, ///< on a light: it lights everything below its node
    Mesh = 0x300000,          ///< on every mesh
    Surface = 0x200000,       ///< on every patch surface
    MaskedFlare = 0x100000,   ///< on a flare: its first element masks the others
    // On an object with levels of detail:
    AnimationTable = 0x100000, ///< knows animations by number
    IsActor = 0x200000,        ///< takes its light from where it stands, and has an agent
    Skinned = 0x100000,        ///< is touched by the bones of its first level, not by that level's mesh
    KeepsLight = 0x400000,     ///< an actor whose light never follows the ground
    NoReceivers = 0x800000,    ///< an actor that doesn't list what its shadow falls on
    // On a point light:
    CastsShadow = 0x400000,
    Preferred = 0x2000000, ///< chosen before others where many lights meet
    Spot = 0x8000000,
    MostPreferred = 0x10000000,
    // On a directional light:
    LightsPainted = 0x800000, ///< also what has its light painted into a texture
    FromPosition = 0x2000000, ///< level-of-detail objects are lit from its position
};
}

/// A node's own data of its object; stored in data.
namespace ObjectDataFlag {
enum : u32 {
    Hidden = 0x2,
    HiddenToo = 0x4, ///< set and cleared together with Hidden
    IsClone = 0x8,
    Mirrored = 0x20,    ///< stands on ground that mirrors it
    Reflections = 0x60, ///< Mirrored and its companion, which sons inherit
    DrawsItself = 0x100,
    NoFog = 0x200,             ///< levels of detail: drawn without the height fog
    WasDrawn = 0x400,          ///< levels of detail: drawn, or lit from outside, since this was last cleared
    SphereRestarts = 0x800,    ///< a skeleton: as for objects
    FinestLevel = 0x10000,     ///< levels of detail: the first at any distance
    NoShadow = 0x20000,        ///< levels of detail: the shadow object isn't drawn
    HiddenInViewport = 0x1000, ///< shifted left by the viewport's index
};
}

/// What a collision primitive is, and the `ColFlag` of a material for its triangles and patches; stored in data. Bits
/// 18 to 25 are the game's kinds of ground.
namespace PrimitiveFlag {
enum : u64 {
    Clingable = 0x1,        ///< the top that a hanging character needs room on
    Solid = 0x2,            ///< stops and carries bodies
    StopsCamera = 0x4,      ///< and the view
    Liquid = 0x8,           ///< a surface that bodies sink through
    NoObstacle = 0x10,      ///< never in the way of who climbs over an edge
    StartsAnimation = 0x20, ///< of its node, when a character steps on it
    Mirror = 0x40,
    MirrorToo = 0x80,
    Unshaded = 0x100,  ///< no shadow of a figure falls on it
    NoShadow = 0x200,  ///< who stands on it casts none
    FrontOnly = 0x400, ///< it doesn't push a sphere whose centre is behind it
    Thin = 0x800,      ///< Unshaded and FrontOnly; rigid bodies pass through it
    Carry = 0x8000,    ///< where a thing is picked up
    Push = 0x10000,    ///< where a thing is pushed aside
    Listed = 0x20000,  ///< found by the query for several hits
};
}

/// A mover: what it is, what it asks of a step, and what it met in the last one.
namespace MoverFlag {
enum : u64 {
    // What it is.
    SeveralObjects = 0x1,
    Breaks = 0x2,
    StepsItself = SeveralObjects | Breaks, ///< its game has no step for it
    Character = 0x4,
    Player = 0x8, ///< never held still, however far away

    // What it asks of a step.
    TurnsWithGround = 0x10, ///< no need to set it beside PushesBones
    HitsThings = 0x400,     ///< the primitives of objects with levels of detail
    HitsWorld = 0x800,      ///< a character without it collides with nothing
    HitsWalls = 0x1000,     ///< of patch surfaces
    Hits = HitsThings | HitsWorld | HitsWalls,
    Volumes = 0x2000, ///< volumes notice it
    Shadow = 0x4000,
    PushesBones = 0x8000, ///< of the figures that it touches; it also turns with its ground
    GroundKind = 0x10000, ///< its object's data learns whether the ground mirrors
    GroundLight = 0x20000,
    Depth = 0x40000, ///< follows the water above or below it
    Collects = 0x80000,
    PicksUp = 0x100000,
    CatchesEdges = 0x200000,
    ChecksLedge = 0x400000, ///< catches only edges that it can climb
    NeedsZone = 0x7FFC00,   ///< any of those from HitsThings on
    TurnsWithHand = 0x800000,
    SnapsToGround = 0x1000000, ///< in the place of all other collision
    Spins = 0x2000000,         ///< a piece
    Shrinks = 0x4000000,       ///< a piece
    SecondSphere = 0x10000000, ///< is part of its body
    LoadCollides = 0x20000000, ///< what it carries is part of its body
    SticksToGround = 0x80ull << 32,
    NoGroundLink = 0x200ull << 32, ///< what it stands on doesn't take it along
    TimeStands = 0x80000ull << 32, ///< for one step it collides without moving by itself

    // What it would ask for, were it not carried.
    ParkedShadow = 0x8000000,
    ParkedGroundKind = 0x20,
    ParkedVolumes = 0x40,

    // It goes a way by itself.
    GoesTurning = 0x40000000, ///< from one rotation to another
    GoesFacingWay = 0x80000000,
    GoesOnTrack = 0x1ull << 32,
    GoesBesideTrack = 0x2ull << 32,
    GoesOntoTrack = 0x4ull << 32, ///< from beside it, within a second
    PassedCorner = 0x8ull << 32,
    Goes = GoesTurning | GoesFacingWay | GoesOnTrack | GoesBesideTrack | GoesOntoTrack | PassedCorner,

    // How it is.
    Clinging = 0x10ull << 32,
    InHand = 0x20ull << 32, ///< it has reached the hand of who carries it
    Thrown = 0x40ull << 32,
    Stuck = 0x100ull << 32, ///< its agent hears when nothing touches it any more

    // What happened in the last step. Who drives the mover asks for what it needs; this game does without some.
    Turned = 0x80,               ///< it has been given its heading
    AtRest = 0x100,              ///< a piece
    KeptGround = 0x400ull << 32, ///< found ground while it sticks to it
    OnGround = 0x800ull << 32,
    HitCeiling = 0x1000ull << 32,
    Repelled = 0x2000ull << 32, ///< a wall sent it back
    HitFloor = 0x4000ull << 32,
    OnlyVertical = 0x8000ull << 32, ///< it wanted to go nowhere but up or down
    HitWall = 0x10000ull << 32,     ///< a character was pushed sideways
    OnSlope = 0x20000ull << 32,     ///< too steep to stand on
    Wedged = 0x200000ull << 32,     ///< pushing it out came to no end
    DepthFound = 0x400000ull << 32,
    InWater = 0x800000ull << 32,
    TakesGroundSpeed = 0x2000000ull << 32, ///< the speed of what carries it adds to its own; nobody in this game has it
    /// Cleared when a step begins.
    PerStep = StepsItself | Turned | AtRest | 0x200 | 0xFFFFFC00ull << 32,
};
}

/// A bone of a skeleton; stored in data.
namespace BoneFlag {
enum : u32 {
    InverseStale = 0x1,
    RotationChanged = 0x2, ///< its rotation in the skeleton was computed anew
    Dynamic = 0x4,         ///< swings by itself, while DynamicOn is set
    Changed = 0x18,        ///< cleared when the bone is initialised
    NoCollision = 0x20,
    DynamicOn = 0x40,
    Inserted = 0x80,       ///< added while the game runs
    Strikes = 0x80,        ///< its spheres tell whom they touch
    Piece = 0x100,         ///< moved as a piece of something broken
    HoldsDynamics = 0x200, ///< on the root: nothing swings
};
}

/// A material's render flags; stored in data. The low five bits are its code.
namespace RenderFlag {
enum : u32 {
    CodeMask = 0x1F,
    Blend = 0x20,     ///< by the pixel's alpha
    AlphaTest = 0x40, ///< pixels without alpha leave no depth either
    NotDrawn = 0x80,  ///< meshes leave out its strips
    ClampU = 0x100,   ///< else the texture repeats
    ClampV = 0x200,
    Add = 0x1000, ///< light on light; takes no fog
    Subtract = 0x2000,
    AddByFrame = 0x4000, ///< added as strongly as the frame's alpha says
    TwoSided = 0x20000,
    BeforeOthers = 0x100000, ///< among what is transparent
    MadeByCode = 0x800000,   ///< what a new material starts with; no drawer asks for it
};
}

/// The code in a material's render flags.
namespace MaterialCode {
enum : u32 {
    Solid = 1, ///< the picture's alpha doesn't count
    Halo = 4,  ///< a turning shape that shows only while its middle can be seen
    Waves = 5, ///< has waves, like the next two, but its patches lie still
    Water = 7, ///< patches are cut finely and move with the waves
    WavesToo = 8,
    Invisible = 10, ///< particles that are there only to be touched
    DepthOnly = 11, ///< leaves its depth, and no colour
    // The system's own materials:
    Bloom = 12,
    Sonar = 15,
    Stencil = 16,
};
}

/// `MatFlag` of a material.
namespace MaterialFlag {
enum : u8 {
    HasBitmaps = 0x0F, ///< a bit for each picture that is there
    Centred = 0x10,    ///< the texture turns and grows about its middle
};
}

/// An agent. The class of an agent sets most of them in its constructor.
namespace AgentFlag {
enum : u32 {
    // What it creates for itself.
    Mover = 0x1,
    ThrownMover = 0x4,
    CharacterMover = 0x8,
    VehicleMover = 0x10, ///< with CharacterMover
    Animated = 0x80,
    MixesAnimations = 0x100, ///< a sequence for each layer
    Sequences = 0x200,       ///< queues of animations
    Camera = 0x800,
    Particles = 0x1000,
    Cutscene = 0x2000,
    Sounds = 0x4000, ///< has sounds by number
    BreakMover = 0x8000000,

    Thrown = 0x10000,         ///< flying
    KeptBySuspend = 0x20000,  ///< Suspend leaves mover, players and camera running
    StaysSuspended = 0x40000, ///< Restore doesn't start them again
    AlwaysRuns = 0x100000,    ///< also while the game is paused; set before anything is sent to it
    CutsceneReady = 0x400000, ///< the player of a cutscene is set up
    SuspendsGame = 0x800000,  ///< a cutscene holds the whole game
    KeepsCamera = 0x1000000,  ///< a cutscene leaves the game's camera alone
    EmitsOn = 0x2000000,      ///< Suspend leaves its particles running
    HasMover = 0x4000000,
    Broken = 0x10000000,

    // What it is, for who has only an agent. Contacts ask for animated ones, nobody for the others.
    IsLodDynAgent = 0x20,
    IsAnimatedAgent = 0x400,
    IsAgent = 0x200000, ///< an Agent_Z
    IsSkinAgent = 0x20000000,
};
}
