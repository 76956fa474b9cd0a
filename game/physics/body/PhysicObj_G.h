/// A rigid body: a mover whose node is placed by the physics world, not by the engine's step. The engine's step only
/// finds its shadow, its ground, its water and the volumes that it is in. A class of bodies adds its forces in
/// GetForces.
///
/// A body's position is the origin of its node and also its centre of mass. Its shapes ignore the node's scale.
#pragma once

#include "LodMove_Z.h"
#include "PhysicFields_G.h"
#include <span>

class IT_DYNBASE_G;
class PhysicWorld_G;

class PhysicObj_G : public LodMove_Z,
                    public BodyShapes,
                    public BodyMatter,
                    public BodyMotion,
                    public BodyOptions,
                    public BodySurroundings,
                    public BodyTouch,
                    public BodySleep,
                    public BodyActivity,
                    public BodyWater,
                    public BodyLife {
public:
    using BodyMotion::MaxSpeed;

    // ---- Coming and going (PhysicObj_G.cpp)
    void Init() override;
    ~PhysicObj_G() override;
    void Reset() override;
    /// Puts the body and its item back to how they were at the start of the level.
    void ResetWithItem();
    /// Finds the body's position, shapes and mass, unless they are known. False when the body belongs in no group.
    bool InitPhysics();
    virtual void ResetAndSetPos(const Vec3f& position);
    /// Resets the body and its item, moves the body there and makes it visible. The game itself doesn't use this yet.
    virtual void ResetAndSetPosAndRot(const Vec3f& position, const Quat& rotation);
    /// Moves the body there, makes it visible and wakes it.
    void SetMyPosAndRot(const Vec3f& position, const Quat& rotation);
    /// Call this when something else has moved the node, so that the body takes over the node's position.
    virtual void InvalidatePosition();
    void UpdateEngineWorldPos();
    /// Takes the node out of collisions, so that nothing but other rigid bodies bumps into it.
    void LeaveCollisions();
    /// The item whose body this is; null when there is none.
    IT_DYNBASE_G* GetItem() const;

    void Place(const MoveStep_Z& step, f32 dt) override {}
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;

    // ---- Hooks for classes of bodies
    virtual void GetForces() {}
    /// Runs in every update of the physics world, even while the body sleeps.
    virtual void PermanentUpdate(f32 dt) {}
    virtual void BeforeUpdate(f32 dt) {}
    virtual void AfterUpdate(f32 dt) {}
    // No class of bodies overrides the following hooks yet.
    virtual void UponInitPosition() {}
    virtual void AfterHeightStabilized() {}
    virtual void UponWakeUp() {}
    virtual void UponSleep() {}
    virtual void UponExplode() {}

    // ---- Forces, for GetForces (PhysicObj_Forces.cpp)
    void AddWeight() { Forces.Force += Gravity * Mass; }
    void AddForce(const Vec3f& point, const Vec3f& force);
    /// Like AddForce, but with a lever no longer than the body's radius.
    void AddForceLimited(const Vec3f& point, const Vec3f& force);
    void Damping();
    /// Adds a drag that grows with the square of the speed. The drag on the body's rotation is proportional to the
    /// speed at which it turns.
    void AirFriction(f32 linear, f32 angular);
    /// Adds a drag that is proportional to the speed.
    void LinearAirFriction(f32 linear, f32 angular);
    /// Adds the force of the strongest field that touches the body, at most `maxValue`. Answers its full strength. Does
    /// nothing and answers 0 without a field, or when FieldForce::flags has one of `ignoreMask`.
    f32 ComputeForceFieldsMax(f32 maxValue, u32 ignoreMask = 0);
    /// The velocity of the body at a point of the world.
    Vec3f GetLocalSpeed3(const Vec3f& point) const { return State.Speed + (State.RotSpeed ^ (point - State.Pos)); }

    // ---- A step, in this order (PhysicObj_Step.cpp)
    void InitUpdateDT(f32 dt);
    /// The length of the sub-step that the body needs.
    f32 GetTimeStep(bool contacts, f32 dt);
    void UpdateWorldInertia();
    void LimitSpeed();
    /// Sums up the forces and computes the accelerations.
    void ComputeIntegratorAccel();
    /// Updates the speeds.
    void Integration1a(f32 h);
    /// Updates position and rotation.
    void Integration1b(f32 h);
    void ExitIntegrator(f32 dt);

    // ---- Shapes (PhysicObj_Shapes.cpp)
    /// Moves the shapes to the body's position in the world.
    void LocalizeDynDur();
    Vec3f GetWorldBoundingCenter() const { return State.Pos + State.Rot * BoundCenter; }
    Sphere_Z GetMarginSphere() const { return {GetWorldBoundingCenter(), Radius + Margin}; }
    bool DoesTouchSphere(const Sphere_Z& sphere) const;

    // ---- Finding contacts (contacts/PhysicObj_Contacts.cpp)
    void UpdateMarginShapes();
    void ChooseCandidates(const NearScenery& scenery);
    /// Whether the margins of the two bodies overlapped at the start of the step.
    bool MayTouch(const PhysicObj_G& other) const;
    /// Finds where the body touches the scenery and its neighbours. With `mirrored`, each contact with a neighbour is
    /// also added to the neighbour's contacts.
    void FindContacts(bool mirrored);
    std::span<const Contact_G> GetContacts() const { return ContactBuffer.first(size_t(ContactCount)); }
    /// Lifts the body out of what it has sunk into.
    void StabilizeHeight();

    // ---- Solving contacts (contacts/PhysicObj_Impulses.cpp)
    void ComputeImpacts();
    void ComputeLinkImpacts();

    // ---- Sleep (PhysicObj_Sleep.cpp)
    bool IsSleeping(f32 dt);
    /// Whether the body has ground below it, or needs none (GroundAlwaysValid). Without ground the body sleeps, because
    /// that part of the level may not be loaded yet.
    bool TestStreamGroundUnderFeed();
    void SleepMe();
    /// Wakes the body and its group. A body that lies still usually falls asleep again at once. To keep it awake for a
    /// moment, also set SleepTimer to 0.
    void WakeMe();
    void PhysWakeUp() { UponWakeUp(); }
    void PhysSleep() { UponSleep(); }
    virtual void SleepAgent();
    virtual void WakeAgent();
    /// Hides the body, stops it and puts it to sleep. SetMyPosAndRot shows it again.
    void InitSleepItem();
    /// Like InitSleepItem, and also sets ForcedSleep.
    void ExitSleepItem();
    /// Like ExitSleepItem, and puts the item back into the pool.
    virtual void SleepItem();
    void WakeItem();
    /// Wakes the body's agent when the body comes into view, and suspends it when the body is no longer drawn. While
    /// the body isn't drawn, the agent wakes for one frame every second or two. BodyActivity has options that change
    /// this.
    void UpdateLighting(f32 dt);

    // ---- Water (PhysicObj_Water.cpp)
    f32 GetDepthOrigin() const override { return DepthOrigin; }
    void SetDepthOrigin(f32 height) override;
    void SetDepthValue(f32 depth) override { DepthValue = depth; }
    void SetNoDepthFound() override;
    bool ReachesWater(f32 above = 0) const { return GetDepthOrigin() + Radius + above > State.Pos.y; }
    /// The water's surface above or below `point`, with its waves.
    WaterSurface GetWorldDepthOrigin(const Vec3f& point) const;
    /// Adds the lift and drag of water, if the body reaches any. For GetForces.
    void AddWaterForces();

    /// Puts the body's replacement in its place: at once if `instant`, otherwise with a fade. A body without a
    /// replacement is hidden. (PhysicObj_Life.cpp)
    void SetDestructState(bool instant);

    DynArray_Z<PointLink_G, 2> Links;
    Vec3f StartPos = VEC3F_NULL;

    // Only the physics world sets these. An index of 0 means that the body is in no group.
    PhysicWorld_G* World = nullptr;
    s32 GroupIndex = 0, IndexInGroup = 0;

protected:
    /// What the engine's step finds out about the ground below a body that is seen.
    static constexpr u64 GroundFlagsOfStep = MoverFlag::GroundKind | MoverFlag::GroundLight;
    static constexpr u64 ActiveFlags = MoverFlag::Shadow | GroundFlagsOfStep | MoverFlag::Depth;

    /// Sets a mass for the time until the shapes are known.
    void AssumeMass() { Mass = 1000, InvMass = 1 / Mass; }

private:
    void SetBodyFlags();
    void InitPosition();
    void InitObject();
    void InitDynDur();
    void UpdateObjectDimensions();
    void UpdateMasse();
    void Stop() { State.Speed = State.RotSpeed = VEC3F_NULL; }
    void StopIfLost();

    /// Finds the first thing straight below `from`, except the body's own node.
    bool LookDown(const Vec3f& from, f32 length, ColMasks masks, ColLineResult_Z& hit) const;
    bool FindGround() const;
    void ProbeGround(f32 dt);

    bool TestSleeping(f32 dt);
    bool HasMoved() const;
    bool IsSeenInWater() const;
    void FindPlayer();
    void SwitchOn(bool withShadow);
    void SwitchOff();

    WaterSurface FindWater(const Vec3f& point) const;
    void ComputeWaterArchimede();
    void WaterArchimedePoint(const Vec3f& corner, f32 belowTop);
    void WaterEffects();

    void Burn(f32 dt);
    void Explode();
    void PlayDynamicsSound(f32 dt);

    DynArray_Z<u16> StreamZones; ///< the loaded parts of the level that it was in at the last check
};
