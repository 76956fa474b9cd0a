/// The states of a creature: what it is doing. StateTable_G.cpp has a row for each, in this order, with the function
/// that runs it.
///
/// To add a state, put it after the last one, and into NbStates. Most code asks for its properties in the table
/// (StateProperty). But these functions test whether a state's number is between the first and the last of a group, so
/// also add a new state of that group there:
///     on a ball          CreaturesMove_G::IsOnBall, and the cameras: DoingsOf, MissionCamera::Observe
///     climbing a wall    CreaturesMove_G::IsWallClimbing, and both cameras
///     on a springboard   CatchSpringboard, DoingsOf
///     on a spot          PlayerMove_G::ReleaseStaleHolds
#pragma once

#include "NumberTypes.h"

enum class MOVE_STATES : s32 {
    // Starting and waiting
    INIT = 0,
    INVALIDSTATE = 1,
    WAIT = 2,
    INACTIVE = 3,
    TELEPORTFALL = 4,
    UTURNBYCOMMAND = 5,
    WAITRTC = 6, ///< while a cutscene plays

    // On foot
    WALK = 7,
    RUN = 8,
    RUNEND = 9,
    FALL = 10,
    NEARFALL = 11, ///< the hero teeters at an edge
    RUNUTURNSTART = 12,
    RUNUTURNEND = 13,
    REPULSED = 14, ///< the hero stands on something that pushes him off
    DASH = 15,
    DASHFALL = 16,
    DASHBUMP = 17,
    DASHUTURNSTART = 18,
    DASHUTURNEND = 19,

    // Jumps
    JUMP = 20,
    DASHJUMP = 21,
    DEGAGJUMP = 22, ///< an automatic jump that frees the hero: he fell and got stuck, or something pushes him off
    DOUBLEJUMP = 23,

    // Hit, caught and beaten
    IMPACT = 24,
    IMPACTENEMIES = 25,
    IMPACTEJECTENEMIES = 26,
    IMPACTHIDE = 27,
    IMPACTWATER = 28,
    DEATHENEMIES = 29,
    DAZED = 30,
    SEENBYHUMAN = 31,
    CAUGHTBYHUMAN = 32,
    RELEASEDBYDOG = 33,
    IMPACTFALL = 34,
    FIRERUN = 35,

    // Enemies that keep watch, once they have seen the hero. He is the "runner" in the names.
    SURPRISEDBYRUNNER = 36,
    SURPRISEDBYRUNNERTURN = 37,
    SURPRISEDBYRUNNEREND = 38,
    SURPRISEDBYRUNNERCAUGHT = 39,
    SURPRISEDBYRUNNERCAUGHTEND = 40,
    SURPRISETHROWINGGUARD = 41,
    PREPARETHROWINGGUARD = 42,
    SHOOTTHROWINGGUARD = 43,
    TAUNTTHROWINGGUARD = 44,

    // Carrying
    CARRYSTART = 45,
    CARRYPICKUP = 46,
    CARRYEND = 47,
    CARRYENDBACK = 48,
    CARRYENDDROP = 49,
    CARRYWALK = 50,
    CARRYWAIT = 51,
    CARRYUSESTICK = 52,
    CARRYHIDE = 53,

    // On a ball
    LANDBALL = 54,
    LANDBALLEND = 55,
    BALLWALKING = 56,

    // On a tightrope. "AGGRIP" is hanging by the hands.
    LANDROPE = 57,
    LANDROPEJUMPEND = 58,
    LANDROPEJUMP = 59,
    AGGRIPROPE = 60,
    UPAGGRIPROPE = 61,
    WAITROPE = 62,
    UTURNROPE = 63,
    WALKROPE = 64,
    JUMPROPE = 65,
    FALLAGGRIPROPE = 66,

    // Under a glider
    FLYLAND = 67,
    FLY = 68,

    // On a beam
    LANDBEAMRUN = 69,
    LANDBEAMRUNJUMPEND = 70,
    LANDBEAMRUNJUMP = 71,
    WAITBEAMRUN = 72,
    WALKBEAMRUN = 73,
    JUMPBEAMRUN = 74,
    UTURNBEAMRUN = 75,

    // On a slide
    GLISMOVE = 76,
    GLISMOVEIMPACT = 77,
    GLISMOVEONOBJECT = 78,
    GLISJUMP = 79,

    // On a spot: a small place that the hero hops onto
    LANDPOINTJUMP = 80,
    LANDPOINTJUMPJUMP = 81,
    LANDPOINTJUMPJUMPEND = 82,
    WAITPOINTJUMP = 83,
    JUMPPOINTJUMP = 84,

    // At a ledge, on a pole, on a wall
    GRAB = 85,
    CLIMB = 86,
    POLEGRAB = 87,
    POLELOOP = 88,
    POLEJUMP = 89,
    POLETURN = 90,
    WALLCLIMBWAIT = 91,
    WALLCLIMBMOVE = 92,
    WALLCLIMBGETUP = 93,
    WALLCLIMBGETDOWN = 94,
    WALLCLIMBLAND = 95,

    // An enemy's attack
    NOTICE = 96,
    NEARATTACK = 97,
    ATTACKSUCCESS = 98,
    ATTACKTHROW = 99,
    ATTACKBOUNCE = 100,
    ATTACKCHARGE = 101,
    ATTACKTHIEF = 102,
    ATTACKCHARGEIMPACT = 103,
    ATTACKCHARGESLIDE = 104,

    // Enemies that hide
    HIDEWAIT = 105,
    HIDERATTLE = 106,
    HIDEATTACK = 107,
    HIDEATTACKEND = 108,
    HIDEDEATH = 109,
    HIDEDEATHANIM = 110,
    TAPETTEATTACK = 111, ///< a trap snaps

    // The hero's punch; on ice; in glue
    PUNCH = 112,
    SKIDWAIT = 113,
    SKIDRUN = 114,
    SKIDJUMP = 115,
    SKIDDOUBLEJUMP = 116,
    STICKYWAIT = 117,
    STICKYRUN = 118,
    STICKYJUMPTRY = 119,

    // In missions: the hero signals to a runner, or pushes the button of a lift
    SEMAPHORE_INIT = 120,
    SEMAPHORE_CORE = 121,
    PUSHLIFTSTART = 122,
    PUSHLIFTEND = 123,
    PUSHLIFTCURRENT = 124,

    // On a raft
    RAFT = 125,
    RAFT_FRAPPE = 126, ///< the hero strikes with the paddle
    RAFTEXITJUMP = 127,
    RAFTEXITDOUBLEJUMP = 128,

    // On a springboard
    BUMPERSLINK = 129,
    BUMPERSEJECT = 130,
    BUMPERSJUMP = 131,
    BUMPERSCANCEL = 132,

    SHOOTTARGETINIT = 133,
    DROWN = 134,

    // At a control panel
    CONTROLPANEL_WAIT = 135,
    CONTROLPANEL_STRAF_LEFT = 136,
    CONTROLPANEL_STRAF_RIGHT = 137,
    CONTROLPANEL_ACTION_LEFT = 138,
    CONTROLPANEL_ACTION_RIGHT = 139,

    // Fishing, posing and sniffing
    FISHING_WAIT = 140,
    STATIC_WAIT = 141,   ///< plays the animation StaticWaitAnim
    STATIC_ACTION = 142, ///< plays the animation StaticAnim
    SMELLOSEARCH = 143,  ///< the hero sniffs to find the way

    // Dying, and coming back at the checkpoint
    CHECKPOINT = 144,
    DEATHBLUR = 145,
    DEATHEND = 146,
};
using State = MOVE_STATES;
constexpr s32 NbStates = s32(State::DEATHEND) + 1;

/// The properties of a state that other code asks for.
enum StateProperty : u32 {
    SP_NOCONTROL = 0x1,      ///< the player can't control the hero
    SP_NOGROUNDNEEDED = 0x2, ///< needs no ground below
    SP_JUMP = 0x20,          ///< in the air after a jump, where the creature may catch hold of something
    SP_ROPE = 0x40,          ///< on a rope or a beam
    SP_POLE = 0x80,
    SP_UTURN = 0x100,
    SP_SLIDE = 0x200,
    SP_RAFT = 0x400,
    SP_ONPOINTJUMP = 0x800,
    SP_HIT = 0x1000, ///< no watcher can catch the hero, because he is hit, held, hidden or dying
    SP_STARTLED = 0x2000,
    SP_THROWINGGUARD = 0x4000,
    SP_NOUNSTICK = 0x8000, ///< no automatic jump (DEGAGJUMP) when the hero falls and gets stuck
    SP_NOCATCH = 0x10000,  ///< the hero doesn't catch ropes, beams, spots or springboards
    SP_NOHEADLOOK = 0x20000,
    SP_USESTICK = 0x40000,
    SP_GROUNDMOVE = 0x80000, ///< standing, walking or running; the hero's hips then follow the slope of the ground
    SP_LANDING = 0x100000,   ///< landing on a rope, beam or spot
    /// Being hurt. A hero who has lost health starts to blink only after such a state. Some volumes wait until it is
    /// over (VolumeDelayedStart_G).
    SP_HURT = 0x200000,
    SP_NOEXTREQUEST = 0x400000, ///< code outside the states can't end the state with SetExtCurrentState
    SP_BEAM = 0x800000,
    SP_CONTROLPANEL = 0x1000000,
};

enum class DeathCause : s32 { Drowned, CaughtByHuman, CaughtByDog, Fall, LongFall, Damage };
