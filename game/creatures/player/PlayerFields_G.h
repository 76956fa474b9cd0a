/// What only a player's mover remembers, in groups: PlayerMove_G derives from all of them. CreatureFields_G.h has what
/// every creature's mover remembers, and explains units and values.
#pragma once

#include "DynArray_Z.h"
#include "Handle_Z.h"
#include "Math_Z.h"
#include "States_G.h"

class Agent_Z;
class DialogGroup_G;
class FXVolumeAgent_G;
class IT_Bumper;
class Node_Z;
class ObjRopes_G;
class ObjectDatas_Z;
class ObjectMove_Z;
class V_RaftMove;
struct ObjPointJump_G;

/// The rope or spot that he holds on to. ForceCurrentState resets these fields.
struct PlayerHolds {
    f32 RopeCatchTimer = -1;           ///< until he may catch a rope again
    ObjRopes_G* CurrentRope = nullptr; ///< the rope, beam or pole that he is on: see SetCurrentRope
    f32 RopePos = 0;                   ///< along it, from 0 to 1
    f32 RopeHeight = 0;                ///< the margin at the rope's ends: see GetRopePos
    f32 RopeWeight = 1;                ///< how hard he pulls it down
    f32 LeanAngle = 0;                 ///< positive to his left
    const ObjPointJump_G* CurrentPointJump = nullptr;
    Handle_Z<Node_Z> SignsHiddenOn; ///< see HideSignsOn
    Handle_Z<Node_Z> JustLeft;      ///< the rope or spot that he has left with the button held: see NoteLeaving
    f32 JustLeftTimer = -1;         ///< until he may catch that one again
};

/// What carries or throws him.
struct PlayerRides {
    Handle_Z<ObjectMove_Z> RiddenBall; ///< the ball that he is on, or was on last
    Handle_Z<IT_Bumper> CurrentBumper; ///< the springboard that he is on, or was on last
    /// For a springboard of the kind Charged: how far he has pressed it down, from 0 to 1. Decides how high he flies.
    f32 BumperCharge = 0;

    // The raft writes these after each of its steps.
    Handle_Z<V_RaftMove> CurrentRaft;
    f32 RaftSteer = 0;      ///< how fast the stick turns it, from -1 to 1
    s32 RaftForcedAnim = 0; ///< played instead of paddling

    f32 RaftSprintTime = 0; ///< time left
    bool RaftSprint = false;
    f32 RaftAnimTime = 0; ///< since the stroke began
};

/// His move to what he takes hold of: see LinkMoves_G.h.
struct PlayerLink {
    Vec3f LinkStart = VEC3F_NULL, LinkTarget = VEC3F_NULL;
    f32 LinkTime = 0;        ///< how long the whole move takes
    f32 SmoothMoveSpeed = 0; ///< his speed before the move; he keeps it, unless it is too slow
};

struct PlayerCarry {
    Handle_Z<Agent_Z> CarryCandidate; ///< the thing that he bends down for
    f32 CarryBackTime = 0;            ///< how long he has been stepping back, to make room for his load
};

/// Damage, fire and falls.
struct PlayerFate {
    ::DeathCause DeathCause = ::DeathCause::Damage;
    bool Respawning = false; ///< the screen has begun to fade out, and he isn't back yet
    f32 FireRunTime = 0;     ///< time left; see SetFireRunTime

    /// A hero who falls but stays near this point is stuck. Otherwise, the point follows him.
    Vec3f FallStartPos = VEC3F_NULL;
    f32 FallStuckTime = 0;
    bool FallGuardAnim = false; ///< he flails because he is stuck
    f32 RepulsedTime = 0;       ///< how long he has been pushed aside without a break

    bool Speeded = false; ///< RunSpeedFactor makes him faster; nothing in the game does this today
};

/// Where he is.
struct PlayerPlace {
    /// How long ago he last stood on wet ground; -1: never. His wet feet leave footprints for a while.
    f32 SurfaceTime = -1;
    bool InPlatformCamera = false, InBehindCamera = false; ///< he is in a volume for such a camera: see ChaseDoings
    bool InRaftJumpZone = false;                           ///< he is where he can steer his jump off the raft
    Handle_Z<FXVolumeAgent_G> FxVolume;                    ///< the volume whose particles play on him
};

/// His pose, on top of the animation, and his blinking.
struct PlayerLook {
    f32 RunLean = 0; ///< towards the inside of a curve
    f32 PelvisWeight = 0;
    f32 HeadBend = 0;                  ///< towards where the stick points
    Vec3f HeadLookTarget = VEC3F_NULL; ///< the direction of the guard or creature that he looks at
    f32 HeadLookWeight = 0;

    bool JustHurt = false; ///< he has lost health, and the player isn't in control again yet
    bool Flashing = false, FlashHidden = false;
    f32 FlashTime = -1;                               ///< how long he still blinks
    f32 FlashPhase = 0;                               ///< how long he has been visible since he was last hidden
    DynArray_Z<Handle_Z<ObjectDatas_Z>> FlashedParts; ///< the parts that his blinking has hidden
};

struct PlayerSpeech {
    Handle_Z<DialogGroup_G> DialogToPlay, LastDialog;
    f32 DialogDelay = 0;    ///< until he speaks
    f32 DialogCooldown = 0; ///< until he may speak again
};
