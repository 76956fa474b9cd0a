/// Flag words that many parts of the program use, one namespace for each. Test them with functions such as
/// `HasFlag(NodeFlag::Hidden)`.
/// Flags that data contains or that scripts switch must always keep these values.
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
    DisableConsole = 0x40, ///< new console messages are neither logged nor shown
    DisableAssert = 0x80,
    DisableMusic = 0x100,
    DisableMovie = 0x200,
    SkipMovie = 0x400,
    KeepMessages = 0x800, ///< the console keeps the text of its messages, and the renderer draws it
    DoSkelDynamic = 0x1000,
    EnableL2R2 = 0x2000,
    Occluder = 0x4000,
    DmaProfiler = 0x8000,
    CheckMemoryEveryFrame = 0x10000,
    DisplayStream = 0x20000, ///< shows a map of the streamed sub-levels, and one of the secondary archive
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

/// `gData.GameFlags`: set by the game at start-up. TwoRetraces may change later: see GCRenderer_Z::ChoosePace. The
/// popup menu can also switch it.
namespace GameFlag {
enum : u32 {
    Timing50Hz = 0x80,
    ScriptsFromHost = 0x400, ///< with FilesFromDisc: ".TSC" files still come from the development host
    FilesFromDisc = 0x800,
    TwoRetraces = 0x8000, ///< with VSync, a frame lasts at least two retraces
};
}

/// `Renderer_Z` effect flags.
namespace EffectFlag {
enum : u32 {
    ImagesOff = 0x2, ///< meant to switch off the images of the command "DisplayImage"; nothing tests it
    ColorFilter = 0x4,
    DepthOfField = 0x10,
    VSync = 0x20, ///< frames last two retraces if TwoRetraces is set; off during loads and movies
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

/// `Console_Z` flags. Most of them make scripts and queued lines wait.
namespace ConsoleFlag {
enum : u32 {
    WaitRtcEnd = 0x01, ///< no script line is read until the cutscene has ended
    BlockMode = 0x10,  ///< the next script that starts runs its lines in one frame, up to one that makes it wait

    // Each of these makes queued lines and scripts wait, until the code that has set it calls `Console_Z::Release`.
    WaitPause = 0x20, ///< set by the commands "Pause" and "PauseConsole"; every call of `Console_Z::Release` ends it
    WaitLoad = 0x40,
    WaitStream = 0x80, ///< until the first load of the secondary archive has ended
    WaitMovie = 0x100,
    WaitMenu = 0x200,
    WaitCutscene = 0x400,
    WaitCollection = 0x800,
    Wait = 0xfe0, ///< any of them
};
}

/// The flags of a record of the handle table.
namespace HandleFlag {
enum : u8 {
    XRam = 0x02,       ///< the object's data is kept in auxiliary RAM
    XRamLoaded = 0x04, ///< the data has also been loaded into main RAM
    Rsc = 0x08,        ///< a resource; its name is in the resource index
    Loaded = 0x10,
    Queued = 0x20,   ///< its data is about to be read from the secondary archive
    Deferred = 0x40, ///< its data was left in the secondary archive, to be read when needed
};
}

/// Type flags of a registered class.
namespace ClassFlag {
enum : u8 {
    DataInXRam = 0x1,    ///< resources of this class can keep their data in auxiliary RAM
    DataDeferrable = 0x2 ///< resources of this class can leave their data in the secondary archive until it is needed
};
}

/// The flags of a node of the scene graph, stored in the game data. Nodes also keep the bits that have no name here.
namespace NodeFlag {
enum : u32 {
    SonChanged = 0x1,        ///< a node in its subtree needs an update
    InZone = 0x2,            ///< a zone (SeadZone_Z) lists it; other zones then leave it out
    ZoneMark = 0x8,          ///< never tested; cleared together with InZone
    TransformChanged = 0x10, ///< the world data of the node and its subtree must be recomputed
    LightingStale = 0x20,    ///< on a root: the light and fog of the whole tree must be found again
    ObjectChanged = 0x40,    ///< its object has changed: bounds and grid cells need an update, but not the transform
    InverseStale = 0x80,     ///< its inverse world matrix must be recomputed
    InverseRotationStale = 0x100,
    Animated = 0x200,    ///< an AnimFrame_Z animates it, or has done so before
    NoOmnis = 0x400,     ///< point lights don't light it
    NoOccluders = 0x800, ///< occluders never hide it
    Detached = 0x1000,   ///< belongs to a sub-world that isn't attached
    MovedByAnimation = 0x2000,
    HasSkeleton = 0x4000,
    ParkedCollision = 0x8000, ///< replaces Collides during a search that must not find this node
    NoCollisionGrid = 0x10000,
    NoDrawGrid = 0x20000,
    Hidden = 0x40000,     ///< isn't drawn, and is in neither of the world's two grids
    LinksFixed = 0x80000, ///< ObjectMove_Z::ChangeLink doesn't give it another parent
    /// Isn't drawn or hit while the world is shown in exactly one viewport. The next three bits do the same for two,
    /// three and four viewports.
    NotInOneViewport = 0x100000,
    SharesData = 0x1000000, ///< never gets its own copy of the object's data
    Drawn = 0x2000000,      ///< found in the draw grid and drawn since this flag was last cleared
    Collides = 0x4000000,   ///< collision searches find it
    CastsShadow = 0x8000000,
    MovesItself = 0x10000000, ///< its mover moves it; animations don't, even with MovedByAnimation
    Highlighted = 0x20000000, ///< stands out in the special vision (Renderer_Z::SetSpecialVisionColor)
};
}
/// The NodeFlag of nodes that are left out while a world is shown in `viewports` viewports; 0 for a world that isn't
/// shown.
constexpr u32 ViewportExclusion(s32 viewports) {
    return viewports >= 1 && viewports <= 4 ? NodeFlag::NotInOneViewport << (viewports - 1) : 0;
}

/// The flags of an object. They are stored in the game data.
namespace ObjectFlag {
enum : u32 {
    SphereRestarts = 0x1, ///< the next bounding sphere replaces the old one instead of growing it
    SkinMesh = 0x2,       ///< part of a skin: finds its materials by name; such a mesh isn't drawn or hit by itself
    NoDrawGrid = 0x4,
    NoCollisionGrid = 0x8,
    HasBox = 0x10, ///< culling tests its box, too
    Draws = 0x20,
    Ambience = 0x40, ///< a directional light, fog, camera, flare or particle effect
    DeferDraws = 0x100,
    LightGroups = 0xFFE00,  ///< a point light that shares one of these bits doesn't light the object
    SwitchedOn = 0x100000,  ///< on a light: the light is on
    Mesh = 0x300000,        ///< on every mesh
    Surface = 0x200000,     ///< on every patch surface
    MaskedFlare = 0x100000, ///< on a flare: the first of its pictures is an invisible mask. The second ignores it;
                            ///< all others only show inside it
    // On an object with levels of detail:
    AnimationTable = 0x100000, ///< its record contains a table of animations
    IsActor = 0x200000,        ///< an actor: takes its light from the ground below it, and may have an agent
    Skinned = 0x100000,        ///< the same bit as AnimationTable: such an object counts as a figure with bones
    KeepsLight = 0x400000,     ///< an actor whose light doesn't depend on the ground
    NoReceivers = 0x800000,    ///< an actor that doesn't list the things on which its shadow falls
    // On a point light:
    CastsShadow = 0x400000,
    Preferred = 0x2000000, ///< chosen before others where there are too many lights
    Spot = 0x8000000,
    MostPreferred = 0x10000000,
    // On a directional light:
    LightsPainted = 0x800000, ///< also lights objects whose light is painted into a texture
    FromPosition = 0x2000000, ///< lights actors from its position, not from its direction
};
}

/// The flags of a node's own copy of its object's data. They are stored in the game data.
namespace ObjectDataFlag {
enum : u32 {
    Hidden = 0x2,
    /// Locks a part of a skin as it is, hidden or shown: Skel_Z::HideObjects and UnhideObjects then change it only when
    /// they are called with `lock`. On other objects, this flag has no effect.
    VisibilityLocked = 0x4,
    IsClone = 0x8,
    Mirrored = 0x20,           ///< the ground below it has PrimitiveFlag::Mirror
    Reflections = 0x60,        ///< both bits for reflecting ground: Mirrored, and 0x40 for PrimitiveFlag::MirrorToo
    DrawsItself = 0x100,       ///< the data has something to draw after the object, such as particles or a shadow
    NoFog = 0x200,             ///< with levels of detail: drawn without fog
    WasDrawn = 0x400,          ///< with levels of detail: has been drawn or lit since this flag was last cleared
    SphereRestarts = 0x800,    ///< on a skeleton: the same as ObjectFlag::SphereRestarts
    FinestLevel = 0x10000,     ///< with levels of detail: uses the finest level at any distance
    NoShadow = 0x20000,        ///< with levels of detail: the shadow object isn't drawn
    HiddenInViewport = 0x1000, ///< not drawn in viewport 0; the next three bits: in viewports 1 to 3
};
}

/// The flags of a collision primitive. Triangles and patches get theirs from their material (Material_Z::GetColFlag).
/// The flags are stored in the game data; bits 18 to 29 belong to the game (GroundField).
namespace PrimitiveFlag {
enum : u64 {
    Clingable = 0x1,        ///< a character that hangs from an edge can climb onto this surface
    Solid = 0x2,            ///< stops movers, and they can stand on it
    StopsCamera = 0x4,      ///< the camera can't pass or see through it
    Liquid = 0x8,           ///< a surface into which bodies sink
    NoObstacle = 0x10,      ///< doesn't stop a character that climbs over an edge
    StartsAnimation = 0x20, ///< a character that steps on it starts the animation of its node
    Mirror = 0x40,
    MirrorToo = 0x80,
    Unshaded = 0x100,  ///< painted shadows don't fall on it, but shadow volumes do
    NoShadow = 0x200,  ///< whatever stands on it loses NodeFlag::CastsShadow; the renderer still draws its shadow
    FrontOnly = 0x400, ///< it doesn't push a sphere whose centre is behind it
    Thin = 0x800,      ///< acts like Unshaded and FrontOnly; rigid bodies pass through it
    Carry = 0x8000,    ///< a character that touches this part of a thing can pick the thing up, or collect it
    Push = 0x10000,    ///< on a figure: a mover with PushesBones that touches it pushes the figure's swinging bones
    Listed = 0x20000,  ///< found by searches that list several hits
};
}

/// The flags of a mover: its kind, what each of its steps does, and what happened in the last one.
namespace MoverFlag {
enum : u64 {
    // Its kind.
    SeveralObjects = 0x1,
    Breaks = 0x2,
    StepsItself = SeveralObjects | Breaks, ///< the mover runs its own steps; for all others, the game does
    Character = 0x4,
    Player = 0x8, ///< keeps moving, however far away it is

    // What its steps do.
    TurnsWithGround = 0x10, ///< turns with the ground that it stands on; PushesBones has this effect, too
    HitsThings = 0x400,     ///< collides with objects that have levels of detail
    HitsWorld = 0x800,      ///< collides with the scenery; a character that walks needs this to collide with anything
    HitsWalls = 0x1000,     ///< collides with the walls of patch surfaces
    Hits = HitsThings | HitsWorld | HitsWalls,
    Volumes = 0x2000, ///< volumes notice it
    Shadow = 0x4000,
    PushesBones = 0x8000, ///< pushes the bones of figures that it touches, and turns with its ground
    GroundKind = 0x10000, ///< notes in its object's data whether the ground reflects it
    GroundLight = 0x20000,
    Depth = 0x40000, ///< measures how deep it is in water
    Collects = 0x80000,
    PicksUp = 0x100000,
    CatchesEdges = 0x200000,
    ChecksLedge = 0x400000, ///< only catches edges that it can climb
    NeedsZone = 0x7FFC00,   ///< any flag from HitsThings to ChecksLedge: each step first lists the nodes near the mover
    TurnsWithHand = 0x800000,
    SnapsToGround = 0x1000000, ///< is put on the ground, but doesn't collide with anything else
    Spins = 0x2000000,         ///< a piece of something broken turns in flight
    Shrinks = 0x4000000,       ///< a piece of something broken gets smaller until it is gone
    SecondSphere = 0x10000000, ///< its second sphere collides, too
    LoadCollides = 0x20000000, ///< the thing that it carries collides, too
    SticksToGround = 0x80ull << 32,
    NoGroundLink = 0x200ull << 32, ///< doesn't move along with the ground that it stands on
    TimeStands = 0x80000ull << 32, ///< for one step, it collides but doesn't move by itself

    // On a thing that is being carried: which flags it gets back afterwards.
    ParkedShadow = 0x8000000,
    ParkedGroundKind = 0x20,
    ParkedVolumes = 0x40,

    // How it moves to a place by itself.
    GoesTurning = 0x40000000, ///< turns from one rotation to another
    GoesFacingWay = 0x80000000,
    GoesOnTrack = 0x1ull << 32,
    GoesBesideTrack = 0x2ull << 32,
    GoesOntoTrack = 0x4ull << 32, ///< moves from beside the track onto it, within a second
    PassedCorner = 0x8ull << 32,
    Goes = GoesTurning | GoesFacingWay | GoesOnTrack | GoesBesideTrack | GoesOntoTrack | PassedCorner,

    // Its state.
    Clinging = 0x10ull << 32,
    InHand = 0x20ull << 32, ///< it is in the hand of its carrier
    Thrown = 0x40ull << 32,
    Stuck = 0x100ull << 32, ///< its agent gets msg_way_free as soon as nothing touches it

    // What happened in the last step. This game doesn't use all of these.
    FacingSet = 0x80,            ///< its ground, or a subclass of the mover, has set the direction in which it faces
    AtRest = 0x100,              ///< an object in an ObjectsBounce_Z has come to rest
    KeptGround = 0x400ull << 32, ///< set when a mover with SticksToGround has found ground
    OnGround = 0x800ull << 32,
    HitCeiling = 0x1000ull << 32,
    Repelled = 0x2000ull << 32, ///< a wall pushed it back
    HitFloor = 0x4000ull << 32,
    OnlyVertical = 0x8000ull << 32, ///< its own motion was only up or down, or none at all
    HitWall = 0x10000ull << 32,     ///< it touched a wall; only characters get this flag
    OnSlope = 0x20000ull << 32,     ///< its ground is too steep to stand on
    Wedged = 0x200000ull << 32,     ///< couldn't be pushed out of everything that it touches
    DepthFound = 0x400000ull << 32,
    InWater = 0x800000ull << 32,
    TakesGroundSpeed = 0x2000000ull << 32, ///< adds the speed of its ground to its own; never set in this game
    /// Cleared when the game begins a step of the mover. The game doesn't step movers with StepsItself, so they keep
    /// that flag.
    PerStep = StepsItself | FacingSet | AtRest | 0x200 | 0xFFFFFC00ull << 32,
};
}

/// The flags of a bone of a skeleton. They are stored in the game data.
namespace BoneFlag {
enum : u32 {
    InverseStale = 0x1,
    RotationChanged = 0x2, ///< its rotation in the skeleton has been recomputed
    Dynamic = 0x4,         ///< swings by itself, while DynamicOn is set
    Changed = 0x18,        ///< never tested; cleared when the bone is initialised
    NoCollision = 0x20,
    DynamicOn = 0x40,
    Inserted = 0x80,       ///< on bones that Skel_Z::InsertNode adds. It is the same bit as Strikes, but these bones
                           ///< have no spheres to strike with
    Strikes = 0x80,        ///< its spheres send a message to the figures that they touch
    Piece = 0x100,         ///< never tested; cleared when a piece of something broken is removed
    HoldsDynamics = 0x200, ///< on the root bone: stops all bones that swing by themselves
};
}

/// A material's render flags, which are stored in data. The low five bits are the material's code.
namespace RenderFlag {
enum : u32 {
    CodeMask = 0x1F,
    Blend = 0x20,     ///< transparent according to the alpha of its pixels
    AlphaTest = 0x40, ///< set for cut-out pictures; changes nothing, since pixels with alpha 0 are left out anyway
    NotDrawn = 0x80,  ///< meshes, surfaces and RotShape_Z with this material aren't drawn
    ClampU = 0x100,   ///< the texture doesn't repeat
    ClampV = 0x200,
    Add = 0x1000, ///< adds its light to what is behind it; fog doesn't cover it
    Subtract = 0x2000,
    AddByFrame = 0x4000, ///< adds its light in proportion to the alpha that is in the frame buffer already
    TwoSided = 0x20000,
    BeforeOthers = 0x100000, ///< drawn before other transparent things
    MadeByCode = 0x800000,   ///< set in every new material; the renderer ignores it
};
}

/// The code in a material's render flags.
namespace MaterialCode {
enum : u32 {
    Solid = 1, ///< ignores the alpha of its picture
    Halo = 4,  ///< with Blend: a RotShape_Z that is drawn only while its centre isn't covered
    Waves = 5, ///< its waves are computed but not drawn; for waves that can be seen, use Water
    Water = 7, ///< its patches are finely divided and move with the waves
    WavesToo = 8,
    Invisible = 10, ///< for particles: they aren't drawn
    DepthOnly = 11, ///< for shapes that code draws (Draw2D_Z, Draw3D_Z): writes no colour
    // The system's own materials:
    Bloom = 12,
    Sonar = 15,
    Stencil = 16,
};
}

/// `MatFlag` of a material.
namespace MaterialFlag {
enum : u8 {
    HasBitmaps = 0x0F, ///< one bit for each picture that the material has
    Centred = 0x10,    ///< the texture turns and grows around its centre
};
}

/// The flags of an agent. Most of them are set in the constructor of its class.
/// The game suspends agents that are far away or out of view, but leaves those with KeptBySuspend or StaysSuspended
/// alone.
namespace AgentFlag {
enum : u32 {
    // What the agent creates for itself.
    Mover = 0x1,
    ThrownMover = 0x4,
    CharacterMover = 0x8,
    VehicleMover = 0x10, ///< with CharacterMover: a vehicle's mover instead of a character's
    Animated = 0x80,
    MixesAnimations = 0x100, ///< with Sequences: has a queue of animations for each layer
    Sequences = 0x200,       ///< has a queue of animations
    Camera = 0x800,
    Particles = 0x1000,
    Cutscene = 0x2000,
    Sounds = 0x4000, ///< finds the sound tables of its object, and plays sounds by number
    BreakMover = 0x8000000,

    Thrown = 0x10000,         ///< is flying
    KeptBySuspend = 0x20000,  ///< Suspend doesn't stop its mover, animations, particles and camera
    StaysSuspended = 0x40000, ///< Restore doesn't restart its mover, animations, particles and camera
    AlwaysRuns = 0x100000,    ///< runs even while the game is paused; must be set before the agent gets a message
    CutsceneReady = 0x400000, ///< its cutscene has been set up
    SuspendsGame = 0x800000,  ///< its cutscene suspends the game (Game_Z::Suspend)
    KeepsCamera = 0x1000000,  ///< its cutscene is seen through the game's camera
    EmitsOn = 0x2000000,      ///< on the agent of a particle effect with EmitterFlag::NeverSuspended: Suspend doesn't
                              ///< stop the particles
    HasMover = 0x4000000,
    Broken = 0x10000000,

    // Each is set by the class of that name. Only IsAnimatedAgent is ever tested: without it, a figure neither strikes
    // others with its bones nor is struck, and its bones aren't pushed.
    IsLodDynAgent = 0x20,
    IsAnimatedAgent = 0x400,
    IsAgent = 0x200000, ///< an Agent_Z
    IsSkinAgent = 0x20000000,
};
}
