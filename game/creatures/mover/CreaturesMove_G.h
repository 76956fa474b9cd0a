/// Moves a creature: reads its pad, runs its state, and turns what that asks for into the speed of the engine's mover.
///
/// A frame has two halves:
/// - Update(dt), in the creature's group: the pad, the search for ground, the run force, the state. A state moves
///   nobody: it sets a speed (SetTotalSpeed) and where to face (SetWatchTotalSpeed).
/// - The step, later, by the game's registry: LodMove_Z collides, then Update(zone...) turns, places and poses it.
/// What a step met (MoverFlag::OnGround, GroundNode, WallHitThisFrame) is read by the states of the next frame.
///
/// Its fields are open to the states and stand in CreatureFields_G.h. Those of the engine's mover: HasFlag and its like
/// for the MoverFlag word, `down` for where gravity pulls, GetCarried for its load.
/// Agent and Node are never null while a state runs.
///
/// All that is here is for every creature: friends, enemies, and those that stand about in cutscenes. PlayerMove_G.h
/// has what only the hero does, and fills the places that are left open to him at the end of this class.
///
/// Sources: CreaturesMove_G.cpp (life and frame), _Speeds, _States, _Collision, _Placing, _Posing, _Commands.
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
    // ---- Its life
    void Init() override;
    /// It is whole and visible again, and begins with INIT.
    void Reset() override;
    void SetNodeObject(const Node_ZHdl& moved) override;
    /// Finds Agent and Node; false when one is missing.
    bool UpdateFastPtrs();

    // ---- A frame
    void Update(f32 dt) override;
    /// Also while it is suspended: only the nearest creatures are drawn.
    virtual void PermanentUpdate(f32 dt);
    /// Fills the empty pad; here from its orders.
    virtual void GetCurrentCommand(f32 dt, PCommand_Z& command);
    /// Adds the edges and times of the buttons.
    void UpdateCommand(PCommand_Z& command, f32 dt);
    void ComputeRunForce(f32 dt, const PCommand_Z& command);
    /// Runs its state, and those that follow from it at once: nine at most.
    void ManageStates(f32 dt, PCommand_Z& command);

    // ---- States
    /// The state begins with the next pass; the one that it is in begins anew. True, for a state to return.
    bool Request(State state);
    /// The same, but asking for the state that it is in changes nothing.
    void SetCurrentState(State state) { CurrentState = state; }
    /// Not while its state has SP_NOEXTREQUEST.
    void SetExtCurrentState(State state);
    /// Whatever it was doing: it drops its load and lets go of what it holds on to.
    virtual void ForceCurrentState(State state);
    /// Whether CurrentState has one of these StateProperty bits.
    bool IsInState(u32 properties) const;
    bool IsOnBall() const;
    bool IsWallClimbing() const;
    bool HasEvent(u64 events) const { return (EventFlags & events) != 0; }
    void SetDead(bool dead) { Dead = dead; }
    /// A mission gives the creature back to who steers it.
    virtual void StartMissionInteractiveState();
    /// A mission holds it still.
    void StartMissionNonInteractiveState();

    // ---- Who it is
    /// Null for a creature that nobody plays.
    virtual PlayerMove_G* AsPlayer() { return nullptr; }
    const PlayerMove_G* AsPlayer() const { return const_cast<CreaturesMove_G*>(this)->AsPlayer(); }
    bool GetIsSkelFlag() const { return isSkel; }
    /// One of its tuning values.
    f32 GetPlayerPP(Slot slot) const;
    virtual f32 GetRunSpeed();
    // Factors of its speed on the ground, and of how fast that changes, for ground that is a little slow or slippery.
    // There is none today: ice and glue have states of their own.
    f32 GetGroundStickyness() const { return 1; }
    f32 GetGroundGrip() const { return 1; }

    // ---- Speeds
    /// Its speed from this frame's step on; it falls no faster than 4.
    void SetTotalSpeed(const Vec3f& velocity);
    void SetRunForce(const Vec3f& force) { RunForce = DashForce = force; }
    void SetEffectiveSpeed(const Vec3f& velocity) { EffectiveSpeed = PreviousEffectiveSpeed = velocity; }
    void SetVerySmoothEffectiveSpeed(const Vec3f& velocity);

    // ---- Facing
    /// It turns that way. Next to no speed doesn't end a turn that has just begun.
    void SetWatchTotalSpeed(const Vec3f& velocity);
    void SetPositionToFace(const Vec3f& point);
    void ClearPositionToFace() { FacingPosition = false; }
    /// Where it looks; on a slope that is not level.
    Vec3f GetFront() const { return GetRot() * VEC3F_FRONT; }
    /// Its level front; false, and the front as it is, when that points straight up or down.
    bool GetPersoHDir(Vec3f& front) const;

    // ---- Placing, with the objects on its bones. `resetSpeed`: the move isn't measured as speed.
    void SetMyPos(const Vec3f& position, bool resetSpeed = true);
    void SetMyPosAndRot(const Vec3f& position, Quat rotation, bool updateLinked = true, bool resetSpeed = true);
    void SetMyPositionToFaceNow(const Vec3f& target);
    // With these, this frame's collision doesn't move it either.
    void SetMyFuturePos(const Vec3f& position);
    void SetMyFuturePosAndRot(const Vec3f& position, const Quat& rotation);
    void ResetPosAndRot(const Vec3f& position, const Quat& rotation) override;

    // ---- Where it is
    bool IsOnGround() const { return HasFlag(MoverFlag::OnGround); }
    /// The nearest hit that is neither its own body nor what it carries or is carried by.
    bool CastLine(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks);
    /// The same for what one can stand on. What isn't wanted may be null.
    bool GetCollisionLinesGround(const Segment_Z& segment, f32* hitDist = nullptr, Vec3f* hitNormal = nullptr,
                                 ColLineResult_Z* result = nullptr);
    /// Whether its body would touch anything there; `result` is the first contact.
    bool DoesPositionCollide(const Vec3f& position, ColSphereResult_Z& result);
    /// Others pass through it, until CollisionOn or its next frame.
    void CollisionOff();
    void CollisionOn();
    /// For who knows better than the last step; it becomes GroundNormal with the next frame.
    void SetMoverGroundNormal(const Vec3f& normal) { groundNormal = normal; }
    f32 GetDepthValue() const { return DepthValue; }
    /// Of the first player's viewport; the origin when there is none.
    Vec3f GetCameraPosition() const;

    // ---- Its skeleton at rest; the origin, or no rotation, for a bone that it lacks
    Vec3f GetBoneOrgPosInWorld(s32 bone) const;
    /// Turned like its node, but not moved.
    Vec3f GetBoneOrgPosInWorldRot(s32 bone) const;
    Quat GetBoneOrgRotLocal(s32 bone) const;
    /// Turns the head of any figure to the player. The caller keeps `reset` and `lookDir` from frame to frame.
    static void TurnHeadTowardsPlayer(f32 dt, bool& reset, Vec3f& lookDir, Node_Z* node, bool fading);

    // ---- Its orders (CommandFuncs_G.h). `reset`: the new one replaces all.
    /// False, and the pad as it was, when it has none to follow.
    bool GetMachineCommand(f32 dt, PCommand_Z& command);
    CommandType GetCommandType() const;
    void ResetCommandStack();
    void ReStartCommandStack();
    void PCom_AddCommand(bool reset, const PCom_Z& order);
    void PCom_WAITFOR(bool reset, f32 seconds);
    void PCom_RESTART(bool reset);
    void PCom_GOTOABSPOS(bool reset, const Vec3f& point, f32 pace, f32 radius);
    void PCom_GOTONODE(bool reset, const char* name, f32 pace, f32 radius);
    void PCom_AVOIDNODE(bool reset, const char* name, f32 pace, f32 fleeRadius, f32 herdRadius);
    void PCom_FOLLOWSPLINE(bool reset, const char* name, f32 pace, f32 jitter);
    void PCom_FS_CONST(bool reset, const char* name, f32 pace, f32 jitter);
    void PCom_RaceRaft(bool reset);

    // ---- What the engine's step asks and tells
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
    PCommand_Z LastCommand; ///< its pad of the last frame, with edges; a reset leaves it

protected:
    // ---- What players do in a way of their own, in the order of a frame
    /// False: that was all of it.
    virtual bool BeginFrame(f32 dt, PCommand_Z& command);
    /// Reads the pad, and does what that says.
    virtual void Act(f32 dt, PCommand_Z& command);
    virtual void RunState(State state, f32 dt, PCommand_Z& command);
    virtual void EndFrame(f32 dt) {}
    /// It has been placed. `turned`: by how much it has turned by itself, about the vertical.
    virtual void EndStep(f32 turned, f32 dt) {}
    /// It rests where it stands, falls straight down, and has the ground that it had while no step looks for another.
    virtual bool MovesSimply() const { return true; }
    /// How fast its run force follows the pad.
    struct Response {
        f32 haste = 1;        ///< as a factor of what is usual
        f32 acceleration = 1; ///< per second
    };
    virtual Response GetResponse() const { return {}; }

    void ReadPad(f32 dt, PCommand_Z& command);
    void DoCommand(f32 dt, PCommand_Z& command);
    void SetDrawn(bool drawn);
    /// Null for one that its skeleton lacks.
    const BoneNode_Z* GetRestBone(s32 bone) const;

private:
    /// All that it may ask of a step.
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

    // After it
    Quat TurnBody(const Vec3f& position, const Quat& groundTurn, f32 dt, f32& turned);

    bool isSkel = false;
    f32 reflexLimitAngle = UsualReflexLimit;
    Vec3f linkSpeed = VEC3F_NULL; ///< of the ground that takes it along
};
using CreaturesMove_GHdl = Handle_Z<CreaturesMove_G>;
