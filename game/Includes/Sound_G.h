/// The numbers of the sounds in a figure's table. Discs contain them, so never change them. HudSound has the sounds of
/// the menus and the HUD.
#pragma once

#include "NumberTypes.h"

namespace Sound {
enum : s32 {
    // Moving about
    DoubleJump = 4,
    Jump = 11,
    Puff = 90, ///< played at the take-off of a jump while the cheat Fart is on
    Land = 13,
    Sniff = 35,
    Teeter = 36,
    DashSteps = 3, ///< a loop, like those for other surfaces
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
    Strike = 10, ///< a blow of the hero that hits a creature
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
    JumpOnto = 98, ///< a jump to a rope, a beam, a spot or a ball
    PoleCatch = 99,

    // Carrying
    CoverHit = 27, ///< played by the cover that the hero hides under
    PickUp = 41,
    StickSwing = 95,
    Fly = 96, ///< a loop

    // Objects to carry
    Explosion = 27,
    ThingLandsSoftly = 86,
    ThingLands = 87,
    ThingVanishes = 114,
    ThingReturns = 115,

    // Sliding. All three are loops.
    Slide = 91,
    SlideBrake = 92,
    SlideFast = 93,

    // Footsteps. Most surfaces have three sounds. The numbers here are those of the first.
    Step = 49,
    StepRopeWood = 52, ///< a rope uses a single sound
    StepRopeEarth = 55,
    StepRopeMetal = 58,
    StepRopeWater = 61,
    StepRope = 76,
    StepBeam = 77,
    StepSticky = 78, ///< a single sound; so is StepSkid
    StepSkid = 79,
    StepWall = 80,
    StepBall = 83,
    Paddle = 97, ///< a single sound

    Note = 0,        ///< played the first time that a creature gets the message msg_note_track_sound
    Thud = 7,        ///< the noise of a hit or a collision; `Hit` is the creature's cry
    BallBounces = 6, ///< played by the ball
    BallRolls = 88,  ///< played by the ball; a loop
};
/// The first of the three step sounds for each GroundMaterial. For a material with a 0, the GroundKind decides: sticky
/// and slippery ground have sounds of their own, and any other ground has those from `Step` on.
constexpr s32 StepsOn[16] = {0, 61, 55, 64, 52, 58, 70, 67, 73, 0, 55};
/// A player's sounds that play until they are stopped.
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
