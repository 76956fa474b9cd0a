/// Moves a creature: reads its pad, runs its state, and turns what the state asks for into the speed of the engine's
/// mover.
///
/// A frame has two halves:
/// - Update(dt), in the creature's group: the pad, the search for ground, the run force, the state. Most states
///   don't move the creature themselves: they set a speed (SetTotalSpeed) and the direction to turn to
///   (SetWatchTotalSpeed).
/// - The step, run later by the game's registry: LodMove_Z collides, then Place turns, places and poses the creature.
/// The states of the next frame read what the step has found (MoverFlag::OnGround, GroundNode, WallHitThisFrame).
///
/// The states use its fields directly; CreatureFields_G.h lists them. The engine's mover provides HasFlag and similar
/// functions for the flags (MoverFlag), `down` for the direction of gravity, and GetCarried for what the creature
/// carries. Agent and Node are never null while a state runs.
///
/// This class is for every creature. PlayerMove_G.h has what only players do; it overrides the functions near the end
/// of this class.
///
/// Sources: CreaturesMove_G.cpp (lifecycle and frame), _Speeds, _States, _Collision, _Placing, _Posing, _Commands.
#pragma once

#include "CreatureFields_G.h"
#include "LodMove_Z.h"
#include "Slot_G.h"

class BoneNode_Z;
class Creatures_G;
class PlayerMove_G;

class CreaturesMove_G : public LodMove_Z,
                        public CreatureMachine,
                        public CreatureScratch,
                        public CreatureSpeeds,
                        public CreatureFacing,
                        public CreaturePlace,
                        public CreatureGround,
                        public CreatureJump,
                        public CreatureSlide,
                        public CreatureFate,
                        public CreatureAnimation,
                        public CreatureDetail,
                        public CreatureOrders {
public:
    // ---- Lifecycle
    void Init() override;
    /// Makes it alive and visible again, and starts it with the state INIT.
    void Reset() override;
    void SetNodeObject(const Node_ZHdl& moved) override;
    /// Updates Agent and Node; false when one is missing.
    bool UpdateFastPtrs();

    // ---- A frame
    void Update(f32 dt) override;
    /// Draws the creature only while it is among those nearest to the hero, and suspends it otherwise. Also called
    /// while it is suspended.
    virtual void PermanentUpdate(f32 dt);
    /// Fills the pad, which is empty before. This class follows the creature's orders; a player's mover also reads the
    /// controller.
    virtual void GetCurrentCommand(f32 dt, PCommand_Z& command);
    /// Adds to each button whether it was just pressed or released, and how long ago that was.
    void UpdateCommand(PCommand_Z& command, f32 dt);
    void ComputeRunForce(f32 dt, const PCommand_Z& command);
    /// Runs its state. A state that this one requests runs in the same frame, up to nine in a row.
    void ManageStates(f32 dt, PCommand_Z& command);

    // ---- States
    /// Requests a state, which begins with the next pass of ManageStates. The current state can be requested, too, and
    /// then starts again. Always true, so that a state can return it.
    bool Request(State state);
    /// The same, but requesting the current state changes nothing.
    void SetCurrentState(State state) { CurrentState = state; }
    /// The same for code outside the states: does nothing while the current state has SP_NOEXTREQUEST.
    void SetExtCurrentState(State state);
    /// Starts a state, whatever the creature is doing: it throws its load away, and a player lets go of what he holds
    /// on to.
    virtual void ForceCurrentState(State state);
    /// Whether CurrentState has one of these StateProperty bits.
    bool IsInState(u32 properties) const;
    bool IsOnBall() const;
    bool IsWallClimbing() const;
    bool HasEvent(u64 events) const { return (EventFlags & events) != 0; }
    void SetDead(bool dead) { Dead = dead; }
    /// Lets the creature act again after a cutscene.
    virtual void StartMissionInteractiveState();
    /// Holds the creature still for a cutscene, unless it is on a ball or a rope.
    void StartMissionNonInteractiveState();

    // ---- Who it is
    /// Null for a creature that isn't a player.
    virtual PlayerMove_G* AsPlayer() { return nullptr; }
    const PlayerMove_G* AsPlayer() const { return const_cast<CreaturesMove_G*>(this)->AsPlayer(); }
    bool GetIsSkelFlag() const { return isSkel; }
    /// One of its tuning values.
    f32 GetPlayerPP(Slot slot) const;
    virtual f32 GetRunSpeed();
    // Factors for its speed on slightly sticky or slippery ground, and for how fast this speed changes. There is no
    // such ground today: ice and glue have states of their own.
    f32 GetGroundStickyness() const { return 1; }
    f32 GetGroundGrip() const { return 1; }

    // ---- Speeds
    /// Sets its speed. This frame's step already uses it. It falls no faster than 4 units per second.
    void SetTotalSpeed(const Vec3f& velocity);
    void SetRunForce(const Vec3f& force) { RunForce = DashForce = force; }
    void SetEffectiveSpeed(const Vec3f& velocity) { EffectiveSpeed = PreviousEffectiveSpeed = velocity; }
    void SetVerySmoothEffectiveSpeed(const Vec3f& velocity);

    // ---- Facing
    /// Turns the creature towards the direction of `velocity`. A velocity close to 0 stops the turn, but is ignored for
    /// 0.25 seconds after the last request.
    void SetWatchTotalSpeed(const Vec3f& velocity);
    void SetPositionToFace(const Vec3f& point);
    void ClearPositionToFace() { FacingPosition = false; }
    /// The direction that it faces; on a slope, this may not be horizontal.
    Vec3f GetFront() const { return GetRot() * VEC3F_FRONT; }
    /// Gets the horizontal direction that it faces, as a unit vector. If it faces straight up or down, there is none:
    /// then `front` points up or down, and the answer is false.
    bool GetPersoHDir(Vec3f& front) const;

    // ---- Placing it, with the objects on its bones. `resetSpeed`: the move doesn't count as speed.
    void SetMyPos(const Vec3f& position, bool resetSpeed = true);
    void SetMyPosAndRot(const Vec3f& position, Quat rotation, bool updateLinked = true, bool resetSpeed = true);
    void SetMyPositionToFaceNow(const Vec3f& target);
    // Like SetMyPos and SetMyPosAndRot, but the creature is still there after this frame's step, whatever its speed.
    void SetMyFuturePos(const Vec3f& position);
    void SetMyFuturePosAndRot(const Vec3f& position, const Quat& rotation);
    void ResetPosAndRot(const Vec3f& position, const Quat& rotation) override;

    // ---- Where it is
    bool IsOnGround() const { return HasFlag(MoverFlag::OnGround); }
    /// Finds the nearest thing that the line hits, except its own body, what it carries, and what carries it.
    bool CastLine(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks);
    /// The same, but only for what is solid, such as ground and walls. `result` may be null.
    bool GetCollisionLinesGround(const Segment_Z& segment, ColLineResult_Z* result = nullptr);
    /// Whether its body would touch the scenery, or an object with a collision box, if it were at `position`.
    bool DoesPositionCollide(const Vec3f& position, ColSphereResults& contacts);
    /// Lets others pass through it, until CollisionOn or its next frame.
    void CollisionOff();
    void CollisionOn();
    /// Replaces the ground's normal that the last step has found, until ground is found again.
    void SetMoverGroundNormal(const Vec3f& normal) { groundNormal = normal; }
    f32 GetDepthValue() const { return DepthValue; }
    /// Where the camera of the first player's viewport is; the origin when there is none.
    Vec3f GetCameraPosition() const;

    // ---- Where a bone would be if the skeleton were in its rest pose; the origin if the skeleton lacks the bone
    Vec3f GetBoneOrgPosInWorld(s32 bone) const;
    /// The bone's offset from the node, along the axes of the world.
    Vec3f GetBoneOrgPosInWorldRot(s32 bone) const;
    /// Turns the head of any figure towards the player or, with `fading`, back to where its animation has it. The
    /// caller keeps `reset` and `lookDir` from frame to frame.
    static void TurnHeadTowardsPlayer(f32 dt, bool& reset, Vec3f& lookDir, Node_Z* node, bool fading);

    // ---- Its orders (CommandFuncs_G.h)
    /// Fills the pad according to its current order. Without an order, answers false and leaves the pad as it is.
    bool GetMachineCommand(f32 dt, PCommand_Z& command);
    CommandType GetCommandType() const;
    void ResetCommandStack();
    void ReStartCommandStack();
    // These add an order. With `reset`, the new order replaces all others.
    void PCom_AddCommand(bool reset, const PCom_Z& order);
    void PCom_WAITFOR(bool reset, f32 seconds);
    void PCom_RESTART(bool reset);
    void PCom_GOTOABSPOS(bool reset, const Vec3f& point, f32 pace, f32 radius);
    void PCom_GOTONODE(bool reset, const char* name, f32 pace, f32 radius);
    void PCom_AVOIDNODE(bool reset, const char* name, f32 pace, f32 fleeRadius, f32 herdRadius);
    void PCom_FOLLOWSPLINE(bool reset, const char* name, f32 pace, f32 jitter);
    void PCom_FS_CONST(bool reset, const char* name, f32 pace, f32 jitter);
    void PCom_RaceRaft(bool reset);

    // ---- Called by the engine's step
    void Place(const MoveStep_Z& step, f32 dt) override;
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    bool UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) override;
    void UpdateShadow(SeadZone_Z& zone, const ColLineResult_Z& ground, f32 dt) override;
    void SetNodeDepl(const Vec3f& displacement, f32 dt) override;
    f32 GetDepthAdd() const override { return 0.1f; }
    f32 GetDepthOrigin() const override { return DepthOrigin; }
    void SetDepthOrigin(f32 height) override { DepthOrigin = height; }
    void SetDepthValue(f32 depth) override { DepthValue = depth; }
    f32 GetSLidingSlopeAngle() const override { return 0.5f; }
    f32 GetHCollMinAngle() const override { return 0.5f; }
    static constexpr f32 UsualReflexLimit = 0.707f;
    f32 GetReflexLimitAngle() const override { return reflexLimitAngle; }
    virtual void SetReflexLimitAngle(f32 cosine) { reflexLimitAngle = cosine; }

    Creatures_G* Agent = nullptr;
    Node_Z* Node = nullptr;
    PCommand_Z LastCommand; ///< its pad when it was last read; a reset keeps it

protected:
    // ---- What players do differently, in the order of a frame
    /// Begins the frame. False when the rest of the frame is to be skipped.
    virtual bool BeginFrame(f32 dt, PCommand_Z& command);
    /// Reads the pad, unless BeginFrame has already done so, and acts on it.
    virtual void Act(f32 dt, PCommand_Z& command);
    virtual void RunState(State state, f32 dt, PCommand_Z& command);
    virtual void EndFrame(f32 dt) {}
    /// Called after the step has placed it. `turned`: by how much it has turned itself around the vertical axis.
    virtual void EndStep(f32 turned, f32 dt) {}
    /// Whether it saves work by moving in a simple way: it rarely checks for collisions while it stands still, falls
    /// straight down, and keeps its last known ground in frames without such a check.
    virtual bool MovesSimply() const { return true; }
    /// How fast its run force follows the pad.
    struct Response {
        f32 haste = 1;        ///< at 2, it follows twice as fast
        f32 acceleration = 1; ///< how much the length of the force can change per second
    };
    virtual Response GetResponse() const { return {}; }

    void ReadPad(f32 dt, PCommand_Z& command);
    void DoCommand(f32 dt, PCommand_Z& command);
    void SetDrawn(bool drawn);
    /// Null for a bone that its skeleton lacks.
    const BoneNode_Z* GetRestBone(s32 bone) const;

private:
    /// The parts of the step that can be left out to save work, such as collisions and the shadow.
    static constexpr u64 AllWork = MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::Shadow | MoverFlag::PushesBones |
                                   MoverFlag::GroundKind | MoverFlag::Depth;

    void InitVariables();
    void EndPlacing(bool updateLinked, bool resetSpeed);

    // States
    void CountStateTimes(f32 dt);

    // The frame
    void Update_Master(f32 dt);
    void UpdateTimers(f32 dt);
    void SetAnimationPeriod();
    void UpdateLOD();
    void ManageMaxSkelToDraw(f32 dt);
    void ComputeEffectiveSpeed(f32 dt);
    void LimitTotalSpeed();
    void MoveNodeFromAnim(f32 dt);

    // Before the step
    bool UpdateMovingObjectParams(f32 dt);
    void RightGravity(f32 dt);
    void ChooseCollision();
    bool IsResting(f32 dt);
    void ProbeGround();
    bool IsOverWater() const;
    void ChooseChecks(f32 dt);
    void RecallGround();
    void UpdateAirTime(f32 dt);

    // After the step
    Quat TurnBody(const Vec3f& position, const Quat& groundTurn, f32 dt, f32& turned);

    bool isSkel = false;
    f32 reflexLimitAngle = UsualReflexLimit;
    Vec3f linkSpeed = VEC3F_NULL; ///< of the ground that moves it along
};
using CreaturesMove_GHdl = Handle_Z<CreaturesMove_G>;
