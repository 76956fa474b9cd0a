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
/// Sources: CreaturesMove_G.cpp (life and frame), _Speeds, _States, _Collision, _Placing, _Posing, _Commands, and for
/// players _Hero, _Holds, _Effects.
#pragma once

#include "CreatureFields_G.h"
#include "LodMove_Z.h"
#include "Slot_G.h"
#include <span>

class BoneNode_Z;
class Creatures_G;
class IT_BallWalk_G;
class Player_G;

class CreaturesMove_G : public LodMove_Z,
                        public CreatureMachine,
                        public CreatureScratch,
                        public CreatureSpeeds,
                        public CreatureFacing,
                        public CreaturePlace,
                        public CreatureGround,
                        public CreatureJump,
                        public CreatureSlide,
                        public CreatureLink,
                        public CreatureFate,
                        public CreatureAnimation,
                        public CreatureDetail,
                        public CreaturePose,
                        public CreatureHero,
                        public CreatureCarry,
                        public CreatureTraversal,
                        public CreatureRaft,
                        public CreatureOrders {
public:
    // ---- Its life
    void Init() override;
    /// It is whole and visible again, and begins with INIT.
    void Reset() override;
    void ActionOnActivate() override;
    void SetNodeObject(const Node_ZHdl& moved) override;
    /// Finds Agent and Node; false when one is missing.
    bool UpdateFastPtrs();

    // ---- A frame
    using LodMove_Z::Update;
    void Update(f32 dt) override;
    /// Also while it is suspended: only the nearest creatures are drawn.
    void PermanentUpdate(f32 dt);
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
    void ForceCurrentState(State state);
    /// Whether CurrentState has one of these StateProperty bits.
    bool IsInState(u32 properties) const;
    bool IsOnBall() const;
    bool IsWallClimbing() const;
    bool HasEvent(u64 events) const { return (EventFlags & events) != 0; }
    void SetDead(bool dead) { Dead = dead; }
    /// Puts out the fire that burns.
    void SetFireRunTime(f32 seconds);
    /// A mission gives the creature back to who steers it.
    void StartMissionInteractiveState();
    /// A mission holds it still.
    void StartMissionNonInteractiveState();

    // ---- Who it is
    bool GetIsPlayerFlag() const { return isPlayer; }
    bool GetIsSkelFlag() const { return isSkel; }
    /// Null for who isn't played, and once he has left his game.
    Player_G* GetPlayer() const;
    /// -1 for who isn't played.
    s32 GetPlayerId() const;
    /// One of its tuning values.
    f32 GetPlayerPP(Slot slot) const;
    virtual f32 GetRunSpeed();
    virtual f32 GetDashSpeed();
    // Factors of its speed on the ground, and of how fast that changes. Ice and glue have states of their own.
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

    // ---- Placing. `resetSpeed`: the move isn't measured as speed.
    void SetMyPos(const Vec3f& position, bool updateLinked, bool resetSpeed);
    void SetMyPosAndRot(const Vec3f& position, Quat rotation, bool updateLinked, bool resetSpeed);
    void SetMyPositionToFaceNow(const Vec3f& target, bool updateLinked);
    // With these, this frame's collision doesn't move it either.
    void SetMyFuturePos(const Vec3f& position, bool resetSpeed);
    void SetMyFuturePosAndRot(const Vec3f& position, const Quat& rotation, bool resetSpeed);
    /// Players only.
    void SetMyFuturePosAndRotToCheckPoint();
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
    /// What holds or carries it, and so isn't in its way.
    void SetSupportNode(const Node_ZHdl& support) { ignoredNode = support; }
    const Node_ZHdl& GetSupportNode() const { return ignoredNode; }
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

    // ---- Players
    /// He blinks for that long.
    void StartFlashing(f32 seconds);
    void StopFlashing();
    void StopSpeeded();
    /// He may say a line of that group, after its delay.
    void WantGroupDialog(const Name_Z& group);
    void StopLastDialog();

    // ---- What a player holds on to
    /// Null: none. The signs on it are hidden meanwhile.
    void SetCurrentRope(ObjRopes_G* rope);
    /// Those that it has hidden before show again.
    void HideSignsOn(const Node_ZHdl& held);
    /// False when there is no rope or beam within 10 units.
    bool ForcePlayerOnNearestRope();
    /// Null when there is no free one.
    IT_BallWalk_G* ForcePlayerOnNearestBall();
    /// `moveRaft`: it comes to him, not he to it. False when he has one already, or there is no free one.
    bool ForcePlayerOnNearestRaft(bool moveRaft);
    /// Of a free one within 1.5 units; false, and no speed, when there is none.
    bool GetNearestRaftSpeed(Vec3f& out) const;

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
    void Update(SeadZone_Z& zone, const MoveStep_Z& step, f32 dt) override;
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
    f32 ClingEdgeBack() const override { return GetPlayerPP(Slot::ClingEdgeBack); }
    f32 ClingEdgeAddY() const override { return -0.02f; }
    f32 ClingEdgeRayAdd() const override { return GetPlayerPP(Slot::ClingEdgeRayAdd); }
    f32 ClingEdgeLandDist() const override { return GetPlayerPP(Slot::ClingEdgeLandDist); }

    Creatures_G* Agent = nullptr;
    Node_Z* Node = nullptr;
    PCommand_Z LastCommand; ///< its pad of the last frame, with edges; a reset leaves it

private:
    /// All that it may ask of a step.
    static constexpr u64 AllWork = MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::Shadow | MoverFlag::PushesBones |
                                   MoverFlag::GroundKind | MoverFlag::Depth;

    void InitVariables();
    const BoneNode_Z* GetRestBone(s32 bone) const;
    void SetDrawn(bool drawn);
    void EndPlacing(bool updateLinked, bool resetSpeed);

    // States
    void CountStateTimes(f32 dt);
    void RunState(State state, f32 dt, PCommand_Z& command);

    // The frame
    void Update_Master(f32 dt);
    void UpdateTimers(f32 dt);
    void ReadPad(f32 dt, PCommand_Z& command);
    void SetAnimationPeriod();
    void DoCommand(f32 dt, PCommand_Z& command);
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
    void ChooseChecks(f32 dt);
    void RecallGround();
    void UpdateAirTime(f32 dt);

    // After it
    Quat TurnBody(const Vec3f& position, const Quat& groundTurn, f32 dt, f32& turned);
    void Lean(f32 turned, f32 dt);
    void OrientPelvisFromGround(f32 dt);
    void OrientHead(f32 dt);
    bool FindLookTarget(Vec3f& direction) const;
    void BendHead(f32 dt);
    void TurnHeadTowards(f32 dt, bool fading, f32 weight);

    // Players
    void Update_Runner(f32 dt, PCommand_Z& command);
    void ReleaseStaleHolds();
    void CatchHolds(const PCommand_Z& command);
    void CatchRopeFromJump(std::span<const Vec3f> path);
    void CatchRopeFromFall();
    void LandOn(ObjRopes_G& rope, f32 ratio, State landing);
    void CatchSpot(std::span<const Vec3f> path);
    void KeepApartOnRope(f32 dt);
    void EndPlayerFrame(f32 dt);
    void RescueIfStuck(f32 dt);
    void StartAnimBlindageIfNeeded();
    void StopAnimBlindageIfNeeded();
    void UpdateFlashing(f32 dt);
    void ShowHideableMeshes(bool shown);
    void UpdateDialog(f32 dt);
    void PlayDialog();
    bool IsInDeepWater() const;
    /// One that plays goes on. Without a position it follows him.
    void KeepHeroEffect(const Name_Z& effect, const Vec3f* position = nullptr);
    void StopHeroEffect(const Name_Z& effect);
    void UpdateFire(f32 dt);
    void UpdateWaterEffects();
    void PressOnPhysics(f32 dt);

    bool isPlayer = false, isSkel = false;
    f32 reflexLimitAngle = UsualReflexLimit;
    Vec3f linkSpeed = VEC3F_NULL; ///< of the ground that takes it along
};
using CreaturesMove_GHdl = Handle_Z<CreaturesMove_G>;
