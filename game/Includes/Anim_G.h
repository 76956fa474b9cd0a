/// The numbers of the animations in a figure's table. Discs contain them, so never change them.
#pragma once

#include "NumberTypes.h"

namespace Anim {
enum : s32 {
    Stopped = -1,
    None = 0,

    // On the ground
    Idle = 1,
    Walk = 7,
    Run = 11,
    RunEnd = 12,
    RunUturnStart = 16,
    RunUturnEnd = 17,
    Teeter = 18, ///< also played while something pushes the hero off, or when he falls and gets stuck
    RunStepUp = 19,
    ChaseRun = 20, ///< the first of four runs, one of which is chosen at random
    TurnRight = 24,
    TurnLeft = 25,
    IdleVariant1 = 272,
    IdleVariant2 = 273,
    Sniff = 417,
    SniffOverlay = 418, ///< played over a carrying pose
    Punch = 122,
    TorvekPunch = 124,

    // Dashing
    Dash = 246,
    DashJump = 247,
    DashJumpLand = 248,
    DashStart = 249,
    DashLeanRight = 250,
    DashLeanLeft = 251,
    DashBump = 252,
    DashTumble = 253,
    DashUturnStartLeft = 254,
    DashUturnEndLeft = 255,
    DashUturnEndRight = 256,
    DashUturnStartRight = 257,

    // In the air
    Fall = 26,
    HighFall = 28, ///< an overlay
    HardLanding = 29,
    FatalLanding = 30,
    Jump = 36,
    JumpLand = 37,
    DoubleJump = 38,
    DoubleJumpLand = 39,
    TeleportFall = 433,

    // Hurt, caught and beaten
    KnockedBack = 57,
    KnockedBackLand = 58,
    OutOfWater = 59,
    OutOfWaterLand = 60,
    EnemyHit = 61,
    EnemyDeath = 84,
    Caught = 103,
    HeldInHand = 104,
    HeldByDog = 106,
    ReleasedByDog = 107,
    Dazed = 108,
    EjectedLand = 225,
    Ejected = 226,
    KnockedBackByFire = 423,
    FireRunStart = 424,
    FireRun = 425,

    // Enemies
    Alarm = 109,
    Notice = 110,
    Gloat = 111,
    HideAttack = 112,
    NearAttack = 113, ///< also a trap's snap
    Throw = 114,
    Bounce = 115,
    ChargeRun = 116,
    ChargeStart = 117,
    ChargeImpact = 118,
    ChargeSlide = 119,
    ChargeTurn = 120,
    Steal = 121,
    StealStick = 432,
    PathEnd = 323, ///< the first of the animations for the end of a wanderer's path

    // Jump spots, ledges and poles
    SpotWait = 46,
    SpotLand = 47,
    SpotJump = 48,
    SpotJumpEnd = 49,
    LedgeGrab = 51,
    LedgeClimb = 52,
    PoleJump = 54,
    PoleSwing = 55,
    PoleTurn = 56,

    // Ropes and beams
    RopeLand = 65,
    RopeJumpOn = 66,
    RopeJumpOnEnd = 67,
    RopeWait = 68,
    RopeWalk = 69,
    RopeUturn = 70,
    RopeLean = 71, ///< an overlay
    RopeSlipPositive = 72,
    RopeSlipNegative = 73,
    RopeCatch = 74,
    RopeClimbUp = 75,
    BeamJumpOn = 76,
    BeamJumpOnEnd = 77,
    BeamRun = 78,
    BeamLand = 79,
    BeamWait = 80,
    BeamUturn = 81,

    // Walls
    WallWait = 125,
    WallDown = 126,
    WallUp = 127,
    WallLeft = 128,
    WallRight = 129,
    WallUpRight = 130,
    WallUpLeft = 131,
    WallDownRight = 132,
    WallDownLeft = 133,
    WallGetUp = 134,
    WallGetDown = 135,

    // Slides
    Slide = 156,
    SlideBrake = 157,
    SlideBoostFast = 158,
    SlideBoost = 159,
    SlideRight = 160,
    SlideBoostRight = 161,
    SlideLeft = 162,
    SlideBoostLeft = 163,
    SlideStart = 164,
    SlideJump = 165,
    SlideLeaveBoosting = 166,
    SlideLeave = 167,
    SlideLeaveBraking = 168,
    SlideBeforeLanding = 169,
    SlideLand = 170,
    SlideCrash = 171,

    // Ice and glue
    SkidWait = 236,
    SkidRun = 237,
    SkidJump = 238,
    SkidJumpLand = 239,
    SkidDoubleJump = 240,
    SkidDoubleJumpLand = 241,
    StickyWait = 242,
    StickyRun = 243,
    StickyJumpTry = 244,

    // Springboards
    BumperCharge = 219,
    BumperEject = 220,
    BumperFly = 221,
    BumperLand = 222,
    BumperCancel = 223,
    BumperCancelLand = 224,

    // Carrying. The names say what is carried: a stick, a cover to hide under, a glider to fly with, something small, a
    // chili; "Carry" is for everything else.
    StickStart = 172,
    StickWalk = 173,
    StickWait = 174,
    StickEnd = 175,
    StickDrop = 176,
    StickSwing = 177,
    StickSwingMoving = 178,
    StickPickUp = 188,
    StickEndBack = 197,
    CoverStart = 179,
    CoverWalk = 180,
    CoverWait = 181,
    CoverEnd = 183,
    CoverDrop = 184,
    CoverGoUnder = 185,
    CoverComeOut = 186,
    CoverPickUp = 187,
    CoverEndBack = 196,
    CarryPickUp = 189,
    CarryStart = 190,
    CarryWait = 191,
    CarryEnd = 192,
    CarryDrop = 193,
    CarryWalk = 194,
    CarryEndBack = 195,
    GliderStart = 198,
    GliderPickUp = 199,
    GliderWait = 200,
    GliderWalk = 201,
    GliderEnd = 202,
    GliderDrop = 203,
    SmallStart = 204,
    SmallPickUp = 205,
    SmallWalk = 206,
    SmallWait = 207,
    SmallEnd = 208,
    SmallEndBack = 209,
    SmallDrop = 210,
    ChiliStart = 211,
    ChiliPickUp = 212,
    ChiliWalk = 213,
    ChiliWait = 214,
    ChiliEnd = 215,
    ChiliEndBack = 216,
    ChiliDrop = 217,
    ThingCarried = 421, ///< played by the load itself; so is ThingReleased
    ThingReleased = 422,

    // Flying
    FlyTakeOff = 227,
    FlyLand = 228,
    GlideRight = 229,
    GlideLeft = 230,
    Glide = 231,
    Rise = 232,
    RiseRight = 233,
    RiseLeft = 234,

    // On a ball
    BallWait = 408,
    BallWalk = 409, ///< the first of eight, one for each direction
    BallLand = 426,
    BallLandEnd = 427,

    // On a raft, and on a floating book. Each has twelve animations, in the order of RaftAnim. These are the first.
    RaftWait = 275,
    BookWait = 287,

    // Platforms, switches and springboards
    PlatformOpen = 26,
    PlatformClose = 85,
    SwitchPosition = 304, ///< the first; one for each position
    SpringCancel = 312,
    SpringCompress = 313,
    SpringEject = 314,

    // Small creatures in groups, and gangs
    MemberStill = 5, ///< also played by a crawling swarm and a snapping clam
    MemberMove = 7,
    PigeonTakeOff = 428,
    PigeonLand = 429,
    GangIdleFirst = 343,
    GangIdleLast = 345,
    GangAgitatedFirst = 419,
    GangAgitatedLast = 420,

    // Guards. A round is a guard's whole patrol, in one animation.
    Round = 0,
    Startled = 91, ///< the first of four, one for each part of a round
    StartledTurnRight = 96,
    StartledTurnLeft = 97,
    GiveUp = 98, ///< the first of four, like Startled
    Catch = 103,
    Hold = 104,
    Release = 105,

    // In missions
    LiftStart = 136,
    LiftPushLow = 137, ///< the first of eight, from the least effort to the greatest
    LiftChangeGrip = 145,
    LiftPushHigh = 146, ///< the first of nine, also from the least effort to the greatest
    LiftEnd = 155,
    PanelWait = 315,
    PanelStepLeft = 316,
    PanelStepRight = 317,
    PanelActRight = 319,
    PanelActLeft = 321,
};
}
