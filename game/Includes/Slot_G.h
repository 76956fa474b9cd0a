/// The tuning values of a creature. They are in the disc's parameter script (sample/disc/param/pp000.tsc). A figure can
/// have a block of parameters there, which starts with the figure's name; slot n is n parameters after that. A figure
/// without one uses the first block, which is the hero's.
///
///     PutParameter 10000 NIB
///     PutParameter 10001 0.36     // Slot::JumpHeight
///
/// Read one with `creature->GetPlayerPP(Slot::RunSpeed)`. Lengths are in units and times in seconds.
#pragma once

#include "NumberTypes.h"

enum class Slot : s32 {
    // Jumps: height, length, and speed as a factor of the run speed. StartTunedJump (JumpTools_G.h) reads the three
    // together.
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
    EscapeJumpHeight = 25, ///< the jump of State::DEGAGJUMP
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
    HurtingDrop = 42,   ///< a longer fall hurts
    DropPerDamage = 43, ///< a fall costs another point of health for every further stretch of this length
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
    Acceleration = 101, ///< how quickly a running hero speeds up and slows down, in multiples of RunSpeed per second
    TurnRate = 102,     ///< radians a second
    Gravity = 103,
    FallingSpeed = 104, ///< a creature in the air that sinks faster than this is falling
    LateJumpTime = 105, ///< how long after leaving an edge the hero can still jump
    RunSpeed = 107,
    RunAnimSpeed = 108, ///< the run speed for which the animation was made
    DashFactor = 109,
    ChaseDashFactor = 110,
    GroundReach = 111, ///< a creature whose feet are farther above the ground than this is in the air
    CarryDrop = 112,   ///< the creature drops its load in a fall longer than this
    FireTime = 113,

    /// How fast a collectable accelerates towards the hero, per unit of distance. This is parameter 120 itself,
    /// not a part of a figure's block: it is the same for all creatures.
    CollectPull = 120,

    // Water
    BuoyancyDepth = 121,
    Buoyancy = 123, ///< the upward acceleration for each unit of depth
    /// Slows rising and sinking in water. The same value is also a distance: the search for water starts this far above
    /// the hero.
    WaterDamping = 124,

    // The pull that leads a jump to a springboard or to a thing to carry
    MagnetStrength = 130, ///< the fraction of the distance that is covered in 1/30 s
    MagnetRange = 131,    ///< how near a target must be to pull, as a multiple of the creature's height
    MagnetDeadZone = 132, ///< the least horizontal distance of a target that pulls, also as a multiple of the height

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
    PoleHang = 210, ///< how far the hero hangs below the pole
    ClingEdgeBack = 212,
    ClingEdgeLandDist = 213,
    ClingEdgeRayAdd = 214,

    // The ball that the hero walks on
    BallGravity = 191,
    BallSpeedDrag = 192, ///< added to BallDrag for each unit of speed
    BallDrag = 193,      ///< the fraction of its speed that the ball loses in a second
    BallAcceleration = 194,
    BallSteer = 195,      ///< the sideways acceleration
    BallWallBounce = 196, ///< the fraction of its speed that the ball keeps when it bounces off a wall
    BallLandBounce = 197, ///< the same for a landing
    BallGlideTime = 199,  ///< how long the bonus Glide lasts; the next two are for Brake and Boost
    BallBrakeTime = 201,
    BallBoostTime = 203,
    BallBumpTime = 205, ///< how long two riders who have collided can't steer

    // Being seen and held
    SeenNearDistance = 220,
    SeenNearTime = 221,
    SeenFarDistance = 222,
    SeenFarTime = 223,
    SeenDecayTime = 224,
    SeenForgetDelay = 225,
    UnseenTime = 226, ///< how long guards don't see the hero after he has been released
    ShakesToEscape = 227,
    HeldDamageTime = 228, ///< the time between two losses of health; the difficulty changes it

    // The camera when a guard pulls the hero out of deep water. It shows the guard's hand first, then the hero. In each
    // shot it moves from the first distance and field of view to the second during Time1, and then stays for Time2.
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
