/// What a creature's mover remembers, in groups. CreaturesMove_G derives from all of them, so that each field is a
/// field of the mover: `creature->JumpTime`. The values here are those of a new creature and, except for its orders, of
/// one that was reset. Lengths are in units, times in seconds, angles in radians.
#pragma once

#include "DynArray_Z.h"
#include "PCom_Z.h"
#include "PCommand_Z.h"

#include <array>

class Agent_Z;

// Stand-ins for States_G.h and Anim_G.h. These headers change often, and most files that include this one don't need
// them.
enum class MOVE_STATES : s32;
using State = MOVE_STATES;
constexpr s32 StoppedAnim = -1, NoAnim = 0; ///< Anim::Stopped, Anim::None

/// Resets the fields in these groups of a mover to their initial values.
template <class... Groups, class Mover>
void StartAnew(Mover& mover) {
    ((static_cast<Groups&>(mover) = Groups()), ...);
}

/// Which state it is in.
struct CreatureMachine {
    State CurrentState;        ///< the one that was asked for: it runs next
    State RunningState;        ///< the one that ran last; differs from CurrentState while a change is pending
    State PreviousState;       ///< left at the last change
    bool StateEntered = false; ///< this is the first call of the state's function
    bool StateLeaving = false; ///< this is the last call of the state's function
    f32 TimeInState = 0;
    u32 StayNumber = 0; ///< a new number each time it enters a state; no two creatures share one

    /// Requests the state INIT. No state has run yet.
    CreatureMachine();
    /// How long ago it was last in that state: 0 if it is now, -1 if it never was.
    f32 TimeSinceState(State state) const { return timeSinceState[u32(state)]; }

protected:
    static constexpr s32 MaxStates = 192;
    std::array<f32, MaxStates> timeSinceState;
};

/// The variables of the current state. Each state gives them a meaning of its own.
struct CreatureScratch {
    f32 StartDuration = 0, StateDuration = 0, StateTimer = 0;
    Vec3f StateDir = VEC3F_NULL, StatePos = VEC3F_NULL;
    Handle_Z<Node_Z> StateNode;
    s32 StateCount = 0;
    bool StateFlag = false;
};

struct CreatureSpeeds {
    Vec3f CommandMove = VEC3F_NULL; ///< the movement that the pad asks for in this frame
    Vec3f RunForce = VEC3F_NULL;    ///< CommandMove, smoothed
    Vec3f DashForce = VEC3F_NULL;   ///< the direction of a dash
    Vec3f TotalSpeed = VEC3F_NULL;  ///< what its state asks for: see SetTotalSpeed

    // Measured: how its node has really moved. For a player, without the movement of the ground that carries him.
    Vec3f EffectiveSpeed = VEC3F_NULL, PreviousEffectiveSpeed = VEC3F_NULL, VerySmoothEffectiveSpeed = VEC3F_NULL;
    f32 SmoothSpeedNorm = 0;
    /// How fast it rises. If the last frame was shorter than TunedFrame, the movement before it counts, too: in a very
    /// short time, even a low edge looks steep.
    f32 RiseSpeed = 0;
    /// The place of its node when the speed was last measured. For a player, it moves along with his ground.
    Vec3f LastPosition = VEC3F_NULL;
    f32 LastDt = 0;
    bool ResetEffectiveSpeed = true; ///< it was put somewhere else, which doesn't count as speed
};

struct CreatureFacing {
    Vec3f WatchTotalSpeed = VEC3F_NULL; ///< the direction that it turns to
    f32 WatchTime = 0;                  ///< since that direction was set
    Vec3f PositionToFace = VEC3F_NULL;  ///< the point that it turns to instead, while FacingPosition is set
    bool FacingPosition = false;
    static constexpr f32 UsualTurnSpeed = 12;
    f32 TurnSpeed = UsualTurnSpeed; ///< radians per second

    Vec3f BodyUp = VEC3F_UP;
    /// The direction that BodyUp turns to: on ground if AlignBodyOnGround is set, everywhere if AlignBodyAlways is set.
    /// Otherwise, BodyUp turns to VEC3F_UP.
    Vec3f AlignNormal = VEC3F_UP;
    bool AlignBodyOnGround = false, AlignBodyAlways = false;

    Vec3f HeadLookDir = VEC3F_NULL; ///< the direction in which it looks while its head follows somebody
    bool HeadLookReset = true;      ///< the next look begins straight ahead
};

struct CreaturePlace {
    Vec3f Position = {10000, 10000, 10000}; ///< of its node when the frame began
    /// SetMyFuturePos stores here where the creature must be after this frame's step, wherever the step itself leads.
    Vec3f FuturePos = VEC3F_NULL;
    Quat FutureRot = QUAT_NULL;
    bool FuturePosPending = false, FuturePosRotPending = false;
    f32 ForcedY = 0;   ///< its height after this frame's step; 0: the step decides
    s32 LockNode = -1; ///< the bone that its animation holds in place
    Vec3f LockNodePos = VEC3F_NULL;
};

/// What it stands on and what it touches.
struct CreatureGround {
    u64 GroundFlags = 0; ///< see GroundKindOf and GroundMaterialOf
    Vec3f GroundNormal = VEC3F_UP;
    Handle_Z<Node_Z> GroundNode; ///< found by the last step; null again once the states have run
    f32 GroundDist = 0;          ///< from its feet down to the ground
    f32 HeightAboveGround = 0;   ///< like GroundDist, but 0 over water and while HeldThisFrame is set
    f32 AirTime = 0;
    f32 EdgeStuckTime = 0;         ///< how long it has been in the air without falling
    bool GroundFound = false;      ///< there is ground below it
    f32 TimeOverNothing = 0;       ///< how long it has hung in the air because there is no ground below
    bool GroundUnderFeet = false;  ///< it counts as standing: on ground, off it for a moment only, or caught on an edge
    bool KeepGroundNormal = false; ///< true: in the air, GroundNormal isn't taken from the ground below

    bool WallHitThisFrame = false;
    Vec3f LastWallNormal = VEC3F_NULL; ///< of the wall that it last touched; on a pole, the pole's direction

    f32 DepthOrigin = 0; ///< the height of the water's surface
    f32 DepthValue = 0;  ///< how far below the surface it is

    bool HeldThisFrame = false;    ///< it doesn't collide in the next frame; must be set again in each frame
    bool MovingObjectFlag = false; ///< `down`, its direction of gravity, is turning back to vertical after a slide
    bool CollisionActive = true;

    // From the last frame in which it collided with the world.
    u64 PrevGroundFlags = 0, PrevMoveFlags = 0;
    Vec3f PrevGroundNormal = VEC3F_UP;
};

/// Its current jump: see JumpTools_G.h.
struct CreatureJump {
    f32 JumpDecayTime = 0;               ///< seconds in which its horizontal speed fades by about a tenth
    f32 JumpGravity = 0;                 ///< a positive value pulls it down
    f32 JumpHSpeed0 = 0, JumpHSpeed = 0; ///< horizontal: at take-off, and now
    f32 JumpTime = 0;                    ///< since it took off
    Vec3f JumpDir = VEC3F_NULL;
    f32 JumpTopHeight = 0; ///< the highest y of its current jump or fall
    bool JumpDescending = false, JumpLanded = false;
    bool JumpReported = false; ///< the log already says that its jumps aren't tuned
};

/// Its momentum on ice and on slides.
struct CreatureSlide {
    Vec3f SlideVelocity = VEC3F_NULL;
    Vec3f SlideForce = VEC3F_NULL; ///< its acceleration in this frame
    f32 SlideGrip = 0;             ///< its drag while it carries something on ice; rises from 0 to Slot::SkidDrag
    f32 SlideStopTime = 0;         ///< since it last stalled on a slope
    f32 SlideBoostTime = 0;        ///< since the last boost or the start of the slide, up to a limit
    f32 SlideOffTime = 0;          ///< since it was last on the chute
    bool SlideKind2 = false;       ///< the last slide was a chute
};

/// Hits, death, and what an enemy notices.
struct CreatureFate {
    u64 EventFlags = 0; ///< bits of CreatureEvent
    s32 ImpactDamage = 0;
    /// For the hero: the opposite of the direction in which a hit throws him, or the point that he is thrown to. For an
    /// enemy: the direction in which a blow throws it.
    Vec3f ImpactVector = VEC3F_NULL;
    bool Dead = false;          ///< an enemy that is dying or gone: it no longer follows its orders
    bool MustDisappear = false; ///< an enemy that has finished dying: its generator takes it back
    bool InAbyss = false;       ///< it has fallen into an abyss; only read for enemies

    f32 StartledTime = 0; ///< how long it has been in states with SP_STARTLED
    // These three count down, and continue below 0.
    f32 NoticeTime = 0;  ///< until an enemy may forget the hero
    f32 NoticeDelay = 0; ///< until an enemy notices the hero; counts down twice as fast while it sees him
    f32 GloatTime = 0;   ///< how long an enemy can still begin to gloat about its last hit
};

struct CreatureAnimation {
    s32 CurrentAnim = StoppedAnim; ///< the animation that AnimTools_G.h last set; not an overlay
    s32 LandAnim = NoAnim;         ///< starts when it next touches ground
    f32 NextAnimSpeed = 1;         ///< the speed of the next animation that PST_TOOLS_SetAnim starts
    bool InWalkAnim = false;       ///< it is running: the next run animation continues with the same foot
    f32 EffectTimer = 0;           ///< since its dust was last updated
};

/// How much work the program spends on it.
struct CreatureDetail {
    static constexpr s32 Near = 2;
    s32 LodNear = Near;     ///< Near while it is drawn close to the camera, otherwise 0
    bool NoEffects = false; ///< no dust: it is even farther away, or not drawn
    s32 CloseEnemyNb = 1;   ///< its rank by distance from the hero; the nearest is 1
    f32 StillTime = 0;      ///< see IsResting
    /// Time until the next check:
    /// - SkelDrawTimer: whether to draw the creature
    /// - VolumeCheckTimer: whether the ground reflects it; only used while NoEffects is set
    /// - DepthCheckTimer: how deep it is in the water; not used while LodNear is Near
    f32 SkelDrawTimer = 0, VolumeCheckTimer = 0, DepthCheckTimer = 0;
    Handle_Z<Agent_Z> LightVolume;
    bool LightVolumeDirty = true; ///< look for the light volume that it is in
    bool LightVolumeSnap = true;  ///< take the light of that volume at once, without a transition
};

/// Its orders. A reset of the mover keeps them, and starts again with the first.
struct CreatureOrders {
    DynArray_Z<PCom_Z, 1> CommandStack;
    s32 CurrentCommand = 0; ///< the index of the current order
    s32 LastRunCommand = -1;
    f32 TimeInCommand = 0;
    bool NewCommand = false;  ///< this is the order's first frame
    Handle_Z<Node_Z> MoveRef; ///< an enemy's home, around which it patrols

    // The variables of the current order. Each order sets those that it needs in its first frame.
    Handle_Z<Node_Z> CommandNode; ///< what it goes to, follows or avoids
    f32 CommandProgress = 0;      ///< its place along a spline, from 0 to 1; patrols use it differently
    /// Used by the order GoSquare, which leads the creature along a square around its home: 1 on the side that leads
    /// along the home's +X axis, -1 on the opposite side, 0 on the other two.
    f32 CommandSide = 0;
    f32 CommandTimer = 0;
    f32 CommandJitter = 0; ///< how far it may stray from a spline
    /// Depends on the order:
    /// - FollowSpline, FollowSplineConstraint, ChaseOnSpline: the offset from the spline to which it strays next
    /// - GoRound: the centre of the circle
    /// - WanderingSpline: the point behind it to which it turns round
    Vec3f CommandOffset = VEC3F_NULL;
    Vec3f CommandPrevOffset = VEC3F_NULL;

    s32 WanderIndex = -1;       ///< its spline among the level's wandering paths
    bool WanderForward = false; ///< it walks that spline from start to end
    bool WanderEndReached = false;
    s32 StaticAnim = NoAnim;     ///< what STATIC_ACTION plays
    s32 StaticWaitAnim = NoAnim; ///< what STATIC_WAIT plays
    f32 SeenEyeHeight = 0;       ///< the height of its eyes when it began to see the hero
    f32 PaddleTimer = 0;         ///< since a racer's last stroke
};
