/// What a creature's mover remembers, in groups. CreaturesMove_G derives from all of them, so each field is one of its
/// own: `creature->JumpTime`. The values here are those of a new creature, and of one that was reset.
/// Lengths are in units, times in seconds, angles in radians.
#pragma once

#include "DynArray_Z.h"
#include "PCom_Z.h"
#include "PCommand_Z.h"

#include <array>

class Agent_Z;

// States_G.h and Anim_G.h have the names. They grow, and most of who includes this needs none of them.
enum class MOVE_STATES : s32;
using State = MOVE_STATES;
constexpr s32 StoppedAnim = -1, NoAnim = 0; ///< Anim::Stopped, Anim::None

/// Gives those groups of a mover their first values.
template <class... Groups, class Mover>
void StartAnew(Mover& mover) {
    ((static_cast<Groups&>(mover) = Groups()), ...);
}

/// Which state it is in.
struct CreatureMachine {
    State CurrentState;        ///< the one that was asked for: it runs next
    State RunningState;        ///< the one that ran last; another while a change is pending
    State PreviousState;       ///< left at the last change
    bool StateEntered = false; ///< the state's function runs for the first time
    bool StateLeaving = false; ///< and for the last
    f32 TimeInState = 0;
    u32 StayNumber = 0; ///< tells this stay in a state from every other, also of other creatures

    /// INIT is asked for, and none has run.
    CreatureMachine();
    /// 0 while it is the current state, -1 when it never was.
    f32 TimeSinceState(State state) const { return timeSinceState[u32(state)]; }

protected:
    static constexpr s32 MaxStates = 192;
    std::array<f32, MaxStates> timeSinceState;
};

/// A state's notes, from its entry to its end. Each gives them a meaning of its own.
struct CreatureScratch {
    f32 StartDuration = 0, StateDuration = 0, StateTimer = 0;
    Vec3f StateDir = VEC3F_NULL, StatePos = VEC3F_NULL;
    Handle_Z<Node_Z> StateNode;
    s32 StateCount = 0;
    bool StateFlag = false;
};

struct CreatureSpeeds {
    Vec3f CommandMove = VEC3F_NULL; ///< what the pad wants in this frame
    Vec3f RunForce = VEC3F_NULL;    ///< that, smoothed and turned no faster than it can; at most 1 long
    Vec3f DashForce = VEC3F_NULL;   ///< where a dash goes
    Vec3f TotalSpeed = VEC3F_NULL;  ///< what its state asks for: see SetTotalSpeed

    // Measured: how its node has really moved.
    Vec3f EffectiveSpeed = VEC3F_NULL, PreviousEffectiveSpeed = VEC3F_NULL, VerySmoothEffectiveSpeed = VEC3F_NULL;
    f32 SmoothSpeedNorm = 0;
    Vec3f LastPosition = VEC3F_NULL; ///< when it was last measured
    f32 LastDt = 0;
    bool ResetEffectiveSpeed = true; ///< it was put somewhere else: that was no movement
};

struct CreatureFacing {
    Vec3f WatchTotalSpeed = VEC3F_NULL; ///< where it turns to
    f32 WatchTime = 0;                  ///< since that was set
    Vec3f PositionToFace = VEC3F_NULL;  ///< holds over it while FacingPosition is set
    bool FacingPosition = false;
    static constexpr f32 UsualTurnSpeed = 12;
    f32 TurnSpeed = UsualTurnSpeed; ///< per second

    Vec3f BodyUp = VEC3F_UP;
    Vec3f AlignNormal = VEC3F_UP; ///< BodyUp follows it while one of the next two says so
    bool AlignBodyOnGround = false, AlignBodyAlways = false;

    Vec3f HeadLookDir = VEC3F_NULL; ///< in the world, while its head follows somebody
    bool HeadLookReset = true;      ///< the next look begins straight ahead
};

struct CreaturePlace {
    Vec3f Position = {10000, 10000, 10000}; ///< of its node when the frame began
    Vec3f FuturePos = VEC3F_NULL;           ///< it stays there whatever this frame's collision says
    Quat FutureRot = QUAT_NULL;
    bool FuturePosPending = false, FuturePosRotPending = false;
    f32 ForcedY = 0;   ///< its height after this frame's step; 0: none
    s32 LockNode = -1; ///< the bone that its animation holds in place
    Vec3f LockNodePos = VEC3F_NULL;
};

/// What it stands on and what it touches.
struct CreatureGround {
    u64 GroundFlags = 0; ///< see GroundKindOf and GroundMaterialOf
    Vec3f GroundNormal = VEC3F_UP;
    Handle_Z<Node_Z> GroundNode; ///< met in the last step; gone when the states have run
    f32 GroundDist = 0;          ///< from its feet down
    f32 HeightAboveGround = 0;   ///< the same, but 0 over water
    f32 AirTime = 0;
    f32 EdgeStuckTime = 0;         ///< for which it has been in the air without sinking
    bool GroundFound = false;      ///< there is any below it
    f32 TimeOverNothing = 0;       ///< for which it has hung in the air, as there is no ground however far below
    bool GroundUnderFeet = false;  ///< it counts as standing: it hasn't been in the air for long
    bool KeepGroundNormal = false; ///< the ground far below doesn't tilt it

    bool WallHitThisFrame = false;
    Vec3f LastWallNormal = VEC3F_NULL; ///< on a pole, its direction; the camera reads it while he climbs

    f32 DepthOrigin = 0; ///< the height of the water's surface
    f32 DepthValue = 0;  ///< below it

    bool HeldThisFrame = false;    ///< set it each frame: it doesn't collide
    bool MovingObjectFlag = false; ///< its gravity turns back to straight down
    bool CollisionActive = true;

    // Of the last frame in which it collided with the world.
    u64 PrevGroundFlags = 0, PrevMoveFlags = 0;
    Vec3f PrevGroundNormal = VEC3F_UP;
};

/// The jump that it is in: see JumpTools_G.h.
struct CreatureJump {
    f32 JumpDecayTime = 0;               ///< of the level speed
    f32 JumpGravity = 0;                 ///< positive
    f32 JumpHSpeed0 = 0, JumpHSpeed = 0; ///< level: as it took off, and now
    f32 JumpTime = 0;                    ///< since it took off
    Vec3f JumpDir = VEC3F_NULL;
    f32 JumpTopHeight = 0; ///< since it left the ground
    bool JumpDescending = false, JumpLanded = false;
    bool JumpReported = false; ///< the log has been told that its jumps aren't tuned
};

/// On ice and on slides it has momentum.
struct CreatureSlide {
    Vec3f SlideVelocity = VEC3F_NULL;
    Vec3f SlideForce = VEC3F_NULL; ///< of this frame
    f32 SlideGrip = 0;             ///< on ice with a load; it grows from nothing
    f32 SlideStopTime = 0;         ///< since it last stalled on a slope
    f32 SlideBoostTime = 0;        ///< since the last boost
    f32 SlideOffTime = 0;          ///< since he was on the chute
    bool SlideKind2 = false;       ///< the last slide that was found is a chute
};

/// What is done to it.
struct CreatureFate {
    u64 EventFlags = 0; ///< CreatureEvent
    s32 ImpactDamage = 0;
    Vec3f ImpactVector = VEC3F_NULL; ///< towards what hit it, or the point that it is thrown to
    bool Dead = false;               ///< it reads no pad
    bool MustDisappear = false;      ///< an enemy that is beaten, and done with dying

    f32 StartledTime = 0; ///< in states with SP_STARTLED
    // These three run down past 0.
    f32 NoticeTime = 0;  ///< for which an enemy remembers the hero
    f32 EnemyTimer2 = 0; ///< until it notices him
    f32 EnemyTimer3 = 0; ///< for which its last hit counts as a success
};

struct CreatureAnimation {
    s32 CurrentAnim = StoppedAnim; ///< the last that was started
    s32 LandAnim = NoAnim;         ///< starts when it next touches ground
    f32 NextAnimSpeed = 1;         ///< of the next that PST_TOOLS_SetAnim starts
    bool InWalkAnim = false;       ///< the next cycle goes on with the same foot
    f32 EffectTimer = 0;           ///< since its dust was last looked after
};

/// How much work it is worth.
struct CreatureDetail {
    static constexpr s32 Near = 2;
    s32 LodNear = Near;     ///< 0 when it is far from the camera or not drawn
    bool NoEffects = false; ///< farther still: no dust
    s32 CloseEnemyNb = 1;   ///< its rank by distance from the hero; the nearest is 1
    f32 StillTime = 0;      ///< see IsResting
    /// Until it is next asked whether it is drawn, what its ground is made of, and how deep its water is.
    f32 SkelDrawTimer = 0, VolumeCheckTimer = 0, DepthCheckTimer = 0;
    Handle_Z<Agent_Z> LightVolume;
    bool LightVolumeDirty = true; ///< look for the light volume that it is in
    bool LightVolumeSnap = true;  ///< and take its light at once
};

/// Its orders. A reset leaves them, and starts them again.
struct CreatureOrders {
    DynArray_Z<PCom_Z, 1> CommandStack;
    s32 CurrentCommand = 0; ///< the index of the one that it follows
    s32 LastRunCommand = -1;
    f32 TimeInCommand = 0;
    bool NewCommand = false;  ///< the order runs for the first time
    Handle_Z<Node_Z> MoveRef; ///< an enemy's home: its patrol goes round it

    // The running order's notes. Each sets those that it needs when it is new.
    Handle_Z<Node_Z> CommandNode; ///< what it goes to, or along
    f32 CommandProgress = 0;      ///< on a spline, the ratio reached
    f32 CommandSide = 0;          ///< on a square, its way to the right
    f32 CommandTimer = 0;
    f32 CommandJitter = 0;            ///< how far it may stray from a spline
    Vec3f CommandOffset = VEC3F_NULL; ///< by so much it does; for a U-turn, the point to turn to
    Vec3f CommandPrevOffset = VEC3F_NULL;

    s32 WanderIndex = -1;       ///< its spline among the level's wandering paths
    bool WanderForward = false; ///< it walks that from start to end
    bool WanderEndReached = false;
    s32 StaticAnim = NoAnim;     ///< what STATIC_ACTION plays
    s32 StaticWaitAnim = NoAnim; ///< and STATIC_WAIT, which follows it
    f32 SeenEyeHeight = 0;       ///< of its eyes when it first saw the hero
    f32 PaddleTimer = 0;         ///< since a racer's last stroke
};
