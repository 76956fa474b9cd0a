/// The numbers under which a figure's table holds its sounds, and those of the menus. They stay as they are.
#pragma once

#include "NumberTypes.h"

namespace Sound {
enum : s32 {
    // Moving about
    DoubleJump = 4,
    Jump = 11,
    Puff = 90, ///< with each jump from the ground, for a player who is windy
    Land = 13,
    Sniff = 35,
    Teeter = 36,
    DashSteps = 3, ///< a loop, like those for other grounds
    DashStepsGrass = 42,
    DashStepsEarth = 43,
    DashStepsWood = 44,
    DashStepsStone = 45,
    DashStepsWater = 46,
    Dash = 47, ///< a loop
    DashUturn = 48,

    // Fighting and being hurt
    Hit = 6,
    Burning = 8, ///< a loop
    Splash = 9,
    Strike = 10, ///< a blow that meets something
    HardLanding = 16,
    FatalLanding = 17,
    Dying = 18,
    Drown = 21,
    Punch = 28,
    Spotted = 29,
    Caught = 37,
    EnemyDeath = 113,

    // Climbing
    PoleJump = 38,
    Grab = 39,
    Climb = 40,
    RopeLand = 94,
    JumpOnto = 98, ///< towards a rope, a beam, a spot or a ball
    PoleCatch = 99,

    // Carrying
    CoverHit = 27, ///< of the thing that he hides under
    PickUp = 41,
    StickSwing = 95,
    Fly = 96, ///< a loop

    // Of a thing to carry
    Explosion = 27,
    ThingLandsSoftly = 86,
    ThingLands = 87,
    ThingVanishes = 114,
    ThingReturns = 115,

    // Sliding; all are loops
    Slide = 91,
    SlideBrake = 92,
    SlideFast = 93,

    // Steps; a ground has three, from its number on
    Step = 49,
    StepRopeWood = 52, ///< a rope has only one
    StepRopeEarth = 55,
    StepRopeMetal = 58,
    StepRopeWater = 61,
    StepRope = 76,
    StepBeam = 77,
    StepSticky = 78, ///< only one, like the next
    StepSkid = 79,
    StepWall = 80,
    StepBall = 83,
    Paddle = 97, ///< only one

    Note = 0,        ///< where a track asks for it
    Thud = 7,        ///< of any hit
    BallBounces = 6, ///< the ball's own
    BallRolls = 88,  ///< the ball's own; a loop
};
/// The first step on each GroundMaterial; 0: like plain ground.
constexpr s32 StepsOn[16] = {0, 61, 55, 64, 52, 58, 70, 67, 73, 0, 55};
/// Those of a player that go on until they are stopped.
constexpr s32 Loops[] = {Slide,          SlideFast,     SlideBrake,     Dash,           DashStepsGrass,
                         DashStepsEarth, DashStepsWood, DashStepsStone, DashStepsWater, DashSteps,
                         Sniff,          Fly,           Burning};
} // namespace Sound

enum class HudSound : s32 {
    Change,
    Valid,
    Invalid,
    Back,
    Shift,
    TurnPage,
    Three,
    Two,
    One,
    Go,
    Ring,
    HeistTimer,
    Count
};
