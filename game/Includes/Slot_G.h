/// A creature's tuning values. They stand on the disc, in the parameter script (sample/disc/param/pp000.tsc): a block
/// begins with the parameter that holds a figure's name, and its slot n is n parameters further on.
///
///     PutParameter 10000 NIB
///     PutParameter 10001 0.36     // Slot::JumpHeight
///
/// Read one with `creature->GetPlayerPP(Slot::RunSpeed)`. Lengths are in units and times in seconds.
#pragma once

#include "NumberTypes.h"

enum class Slot : s32 {
    // Jumps: how high, how far, and how fast as a factor of the run speed. StartTunedJump (JumpTools_G.h) reads the
    // three together.
    JumpHeight = 1,
    JumpLength = 2,
    JumpSpeed = 3,
    DoubleJumpHeight = 4,
    DoubleJumpLength = 5,
    DoubleJumpSpeed = 6,
    BumperJumpHeight = 16,
    BumperJumpLength = 17,
    BumperJumpSpeed = 18,
    KnockBackHeight = 19,
    KnockBackLength = 20,
    KnockBackSpeed = 21,
    EscapeJumpHeight = 25, ///< out of a place where he is stuck
    EscapeJumpLength = 26,
    EscapeJumpSpeed = 27,
    DashJumpHeight = 31,
    DashJumpLength = 32,
    DashJumpSpeed = 33,
    PoleJumpHeight = 34,
    PoleJumpLength = 35,
    PoleJumpSpeed = 36,
    WaterJumpHeight = 37,
    WaterJumpLength = 38,
    WaterJumpSpeed = 39,

    // The body
    Height = 40,
    PickUpReach = 41,
    HurtingDrop = 42,
    DropPerDamage = 43, ///< each such further drop costs another point
    ChaseSpeed = 44,

    // Flying
    FlyGravity = 50,
    FlyForwardForce = 51,
    FlyVerticalDamping = 52,
    FlyHorizontalDrag = 53,
    FlySteer = 54,

    // Ice and glue
    SkidDrag = 70,
    SkidRunForce = 71,
    SkidGravity = 72,
    SkidAirForce = 73,
    SkidAnimSpeedFactor = 74,
    SkidJumpSpeed = 75,
    StickyRunSpeed = 80,
    StickyAnimSpeedFactor = 81,

    // Running and falling
    StartSmoothing = 100,
    Acceleration = 101, ///< of the run force, per second
    TurnRate = 102,     ///< radians a second
    Gravity = 103,
    FallingSpeed = 104, ///< from here on it counts as a fall
    LateJumpTime = 105, ///< after leaving an edge
    RunSpeed = 107,
    RunAnimSpeed = 108, ///< the speed at which the run cycle plays as it was drawn
    DashFactor = 109,
    ChaseDashFactor = 110,
    GroundReach = 111, ///< ground this far below is still under the feet
    CarryDrop = 112,   ///< a drop that loses what he carries
    FireTime = 113,

    /// How fast a collectable gains speed, per unit of its way; the same for all creatures.
    CollectPull = 120,

    // Water
    BuoyancyDepth = 121,
    Buoyancy = 123,     ///< per unit of depth
    WaterDamping = 124, ///< also how high the ray for the depth begins

    // What draws a jump to its goal
    MagnetStrength = 130, ///< the part of the way that one frame covers
    MagnetRange = 131,    ///< in heights of the creature, like the next
    MagnetDeadZone = 132, ///< level

    // Slides
    SlideGravity = 150,
    SlideDrag = 151,
    SlideBoostDrag = 152,
    SlideBrakeDrag = 153,
    SlideBrakeStick = 154,
    SlideSteer = 155,
    SlideBoostPush = 156,
    SlideSteerRecovered = 157,
    SlideJumpGravity = 158,
    SlideJumpImpulse = 159,
    SlideAirSteer = 160,
    SlideLandLookAhead = 161,
    SlideBoostRecoverTime = 162,

    // Beams, ropes, poles and ledges
    BeamSpeed = 180,
    RopeLeanGrowth = 181,
    RopeLeanGain = 182,
    RopeLeanLimit = 183,
    RopeSpeed = 184,
    RopeLeanShown = 185,
    PoleHang = 210, ///< below the grip
    ClingEdgeBack = 212,
    ClingEdgeLandDist = 213,
    ClingEdgeRayAdd = 214,

    // The ball that he walks on
    BallGravity = 191,
    BallSpeedDrag = 192, ///< adds to the next, for each unit of speed
    BallDrag = 193,      ///< the part of its speed that it loses in a second
    BallAcceleration = 194,
    BallSteer = 195,      ///< the acceleration across its way
    BallWallBounce = 196, ///< the part of its speed that it keeps, like the next
    BallLandBounce = 197,
    BallGlideTime = 199, ///< seconds for which a bonus lasts, like the next two
    BallBrakeTime = 201,
    BallBoostTime = 203,
    BallBumpTime = 205, ///< without control, after two riders have met

    // Being seen and held
    SeenNearDistance = 220,
    SeenNearTime = 221,
    SeenFarDistance = 222,
    SeenFarTime = 223,
    SeenDecayTime = 224,
    SeenForgetDelay = 225,
    UnseenTime = 226, ///< after he was let go
    ShakesToEscape = 227,
    HeldDamageTime = 228, ///< between two losses

    // The camera when he is caught: first on the hand, then behind him. Each rushes in for its first time, and holds
    // for its second.
    HandShotTime1 = 240,
    HandShotTime2 = 241,
    HandShotDistanceFrom = 242,
    HandShotDistanceTo = 243,
    HandShotFovFrom = 244,
    HandShotFovTo = 245,
    HeroShotTime1 = 246,
    HeroShotTime2 = 247,
    HeroShotDistanceFrom = 248,
    HeroShotDistanceTo = 249,
    HeroShotFovFrom = 250,
    HeroShotFovTo = 251,
};
