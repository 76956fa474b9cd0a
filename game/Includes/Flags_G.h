/// The game's flag words: the kinds of agents, the events that happen to creatures, the surfaces of the ground.
#pragma once

#include "NumberTypes.h"

/// The kinds of agents. Code can test for a kind with `Agent_Z::IsKind`. These kinds are set, but nothing asks for them
/// yet: GameAgent, Friend, Transformer, MenuLogic, Collectable, LightVolume, DynamicItem, Object, FleeVolume,
/// DetectVolume, GroupZone and WalkingBall.
namespace AgentKind {
enum : u32 {
    GameAgent = 0x1,
    Creature = 0x2,
    Friend = 0x4,
    Player = 0x8,
    Transformer = 0x10,
    GameLogic = 0x20,
    MenuLogic = 0x40,
    Collectable = 0x80,
    PhysicObject = 0x100,
    Ball = 0x200,
    Enemy = 0x400,
    TimedPlatform = 0x800,
    LightVolume = 0x4000,
    CameraFxVolume = 0x10000,
    DynamicItem = 0x20000,
    Object = 0x40000,
    Flammable = 0x80000, ///< burning force fields look for such agents, but don't set them on fire yet
    FleeVolume = 0x800000,
    Carryable = 0x1000000,
    DetectVolume = 0x4400000,
    GroupZone = 0x8000000,
    WalkingBall = 0x10000000,
    Springboard = 0x40000000,
    Repulsing = 0x80000000, ///< pushes the hero off when he stands on it
};
}

/// `CreaturesMove_G::EventFlags`: events that happened to a creature, which its state reads. Most last for one frame.
namespace CreatureEvent {
enum : u64 {
    // Hits
    HitWhileHiding = 0x4, ///< the hero was hit under his cover; nothing sets it yet
    Explosion = 0x8,
    LoadExploded = 0x10, ///< the creature's load has exploded in its hands; not a hit in itself
    StickHit = 0x80000,  ///< hit with a stick; also set on a trap that has snapped at an enemy
    ThrownHit = 0x100000,
    EjectedToPoint = 0x200000,
    Punched = 0x400000,
    CaughtInChase = 0x800000,
    ChargeHit = 0x1000000,
    BounceHit = 0x2000000,
    Blow = 0x4000000, ///< a blow or a bite
    VolumeHit = 0x8000000,
    FireHit = 0x10000000,
    HarmfulContact = 0x20000000,
    BallHit = 0x40000000,
    Ejected = 0x80000000,
    Blast = 0x20'00000000,
    Attacks = ThrownHit | ChargeHit | BounceHit | Blow,
    AnyHit = Attacks | Explosion | StickHit | EjectedToPoint | Punched | CaughtInChase | VolumeHit | FireHit |
             HarmfulContact | BallHit | Ejected | Blast,

    // From the creature's own animations. Nothing reads them yet.
    ContextSound1 = 0x40,
    ContextSound2 = 0x80,

    // Grabbing, and what enemies and guards notice
    GrabMoment = 0x100,
    DangerSide = 0x10000, ///< set by DANGER_SIDE in the text of an enemy's node; has no effect yet
    SeesHero = 0x20000,
    Alert = 0x40000,
    TouchedByPlayer = 0x1'00000000,
    GuardSeesPlayer = 0x4'00000000,
    PlayerInViewCone = 0x8'00000000,
    LookingForPlayer = 0x10'00000000,
    AboutToNotice = 0x40'00000000,
    Blind = 0x80'00000000,

    // Moving
    NoDecor = 0x2'00000000, ///< the creature passes through the level's walls, and needs no ground
    FallsFromJump = 0x100'00000000,

    /// These stay set after the frame, until code clears them.
    Lasting = DangerSide | Alert | TouchedByPlayer | GuardSeesPlayer | PlayerInViewCone | LookingForPlayer |
              AboutToNotice | NoDecor | FallsFromJump,
};
}

/// The fields in a surface's collision flags that belong to the game. The other bits are PrimitiveFlag.
namespace GroundField {
enum : u32 { Material = 0xF << 18, Kind = 0xF << 22, Growth = 0x3 << 26, Mark = 0x3 << 28 };
}

/// The effect of a surface on a creature that touches it.
enum class GroundKind : u32 {
    Plain = 0,
    Slide = 0x400000,
    SecondSlide = 0x800000,
    DeepWater = 0xC00000, ///< hurts
    Climbable = 0x1000000,
    Skid = 0x1400000,
    Sticky = 0x1800000,
    Harmful = 0x1C00000,
    NoDashBump = 0x2000000,
    SecondHarmful = 0x2400000,
};
constexpr GroundKind GroundKindOf(u64 colFlags) { return GroundKind(colFlags & GroundField::Kind); }
/// Whether a creature can be put down on such ground and stay there unhurt.
constexpr bool IsFirm(GroundKind kind) {
    switch (kind) { // without a default, so that the compiler reports a new kind that is missing here
    case GroundKind::Slide:
    case GroundKind::SecondSlide:
    case GroundKind::DeepWater:
    case GroundKind::Harmful:
    case GroundKind::SecondHarmful: return false;
    case GroundKind::Plain:
    case GroundKind::Climbable:
    case GroundKind::Skid:
    case GroundKind::Sticky:
    case GroundKind::NoDashBump: return true;
    }
    return true; // a kind that the game doesn't know has no effect
}

/// The material of a surface, for example for the sound of steps.
enum class GroundMaterial : u32 { Plain = 0, Water = 1, Earth = 2, Grass = 3, Stone = 4, Wood = 5, Dust = 10 };
constexpr u64 FlagsOf(GroundMaterial material) { return u64(material) << 18; }
constexpr GroundMaterial GroundMaterialOf(u64 colFlags) {
    return GroundMaterial((colFlags & GroundField::Material) >> 18);
}

/// The object that grows on a surface: "PROCEDURAL_1", "PROCEDURAL_2" or "PROCEDURAL_3".
enum class GroundGrowth : u32 { None = 0, First = 0x4000000, Second = 0x8000000, Third = 0xC000000 };

/// What a surface does for footprints. Marks: creatures leave footprints on it. Wets: it wets the hero's feet, which
/// then leave footprints on other ground for a while.
enum class GroundMark : u32 { None = 0, Marks = 1, Wets = 2 };
constexpr u64 FlagsOf(GroundMark mark) { return u64(mark) << 28; }
constexpr GroundMark GroundMarkOf(u64 colFlags) { return GroundMark((colFlags & GroundField::Mark) >> 28); }

/// The bits of `ScriptManager_G::UnlockFlags`.
namespace Ability {
enum : u32 { WallJump = 1, PowerJump = 2, SmashJump = 4, LongJump = 8, All = 15 };
}
