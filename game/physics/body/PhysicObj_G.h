/// A rigid body: a mover whose node is placed by the physics world, and not by the engine's step. That step only finds
/// its shadow, its water and the volumes that it is in. A class of bodies adds its forces in GetForces.
///
/// Its position is the node's origin and its centre of mass; the node's scale doesn't count.
/// The hooks for classes of bodies, Upon... and AfterHeightStabilized, have no user today.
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
    /// Both are as the level began, where they began.
    void ResetWithItem();
    /// Learns place, shapes and mass, where it has to. False: it belongs in no group.
    bool InitPhysics();
    virtual void ResetAndSetPos(const Vec3f& position);
    /// So far no class of bodies needs it.
    virtual void ResetAndSetPosAndRot(const Vec3f& position, const Quat& rotation);
    /// Shows and wakes it there.
    void SetMyPosAndRot(const Vec3f& position, const Quat& rotation);
    /// Somebody else places the node.
    virtual void InvalidatePosition();
    void UpdateEngineWorldPos();
    /// Nobody bumps into its node.
    void LeaveCollisions();
    /// Null when it has none.
    IT_DYNBASE_G* GetItem() const;

    void Place(const MoveStep_Z& step, f32 dt) override {}
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;

    // ---- For its class
    virtual void GetForces() {}
    /// In every frame, also asleep.
    virtual void PermanentUpdate(f32 dt) {}
    virtual void BeforeUpdate(f32 dt) {}
    virtual void AfterUpdate(f32 dt) {}
    virtual void UponInitPosition() {}
    virtual void AfterHeightStabilized() {}
    virtual void UponWakeUp() {}
    virtual void UponSleep() {}
    virtual void UponExplode() {}

    // ---- Forces, for GetForces (PhysicObj_Forces.cpp)
    void AddWeight() { Forces.Force += Gravity * Mass; }
    void AddForce(const Vec3f& point, const Vec3f& force);
    /// With a lever no longer than its radius.
    void AddForceLimited(const Vec3f& point, const Vec3f& force);
    void Damping();
    /// Its drag grows with the square of the speed.
    void AirFriction(f32 linear, f32 angular);
    /// Its drag grows like the speed.
    void LinearAirFriction(f32 linear, f32 angular);
    /// Adds the strongest force field that touches it, cut to `maxValue`. Answers its uncut strength; 0 for none,
    /// and when a field that was met on the way has a flag of `ignoreMask`.
    f32 ComputeForceFieldsMax(f32 maxValue, u32 ignoreMask = 0);
    /// The velocity of a point of it.
    Vec3f GetLocalSpeed3(const Vec3f& point) const { return State.Speed + (State.RotSpeed ^ (point - State.Pos)); }

    // ---- A step, in this order (PhysicObj_Step.cpp)
    void InitUpdateDT(f32 dt);
    /// The sub-step that it asks for.
    f32 GetTimeStep(bool contacts, f32 dt);
    void UpdateWorldInertia();
    void LimitSpeed();
    /// Sums the forces and makes accelerations of them.
    void ComputeIntegratorAccel();
    /// Speeds.
    void Integration1a(f32 h);
    /// Places.
    void Integration1b(f32 h);
    void ExitIntegrator(f32 dt);

    // ---- Shapes (PhysicObj_Shapes.cpp)
    /// Places them in the world.
    void LocalizeDynDur();
    Vec3f GetWorldBoundingCenter() const { return State.Pos + State.Rot * BoundCenter; }
    Sphere_Z GetMarginSphere() const { return {GetWorldBoundingCenter(), Radius + Margin}; }
    bool DoesTouchSphere(const Sphere_Z& sphere) const;

    // ---- Finding contacts (contacts/PhysicObj_Contacts.cpp)
    void UpdateMarginShapes();
    void ChooseCandidates(const NearScenery& scenery);
    /// Whether their margins overlapped as the step began.
    bool MayTouch(const PhysicObj_G& other) const;
    /// With its candidates and neighbours. `mirrored`: those get the contact too.
    void FindContacts(bool mirrored);
    std::span<const Contact_G> GetContacts() const { return ContactBuffer.first(size_t(ContactCount)); }
    /// Lifts it out of what it stands in.
    void StabilizeHeight();

    // ---- Answering them (contacts/PhysicObj_Impulses.cpp)
    void ComputeImpacts();
    void ComputeLinkImpacts();

    // ---- Sleep (PhysicObj_Sleep.cpp)
    bool IsSleeping(f32 dt);
    /// Whether the level below it is there.
    bool TestStreamGroundUnderFeed();
    void SleepMe();
    /// And its group. It sleeps again at once unless something moves it or SleepTimer is set back.
    void WakeMe();
    void PhysWakeUp() { UponWakeUp(); }
    void PhysSleep() { UponSleep(); }
    virtual void SleepAgent();
    virtual void WakeAgent();
    /// Hidden and still, until WakeItem.
    void InitSleepItem();
    /// The same, and nothing else wakes it.
    void ExitSleepItem();
    /// The same, back in the pool of items.
    virtual void SleepItem();
    void WakeItem();
    /// Its agent runs while it is drawn, and otherwise for one frame every second or two.
    void UpdateLighting(f32 dt);

    // ---- Water (PhysicObj_Water.cpp)
    f32 GetDepthOrigin() const override { return DepthOrigin; }
    void SetDepthOrigin(f32 height) override { DepthOrigin = height, DepthFound = true; }
    void SetDepthValue(f32 depth) override { DepthValue = depth; }
    void SetNoDepthFound() override;
    bool ReachesWater(f32 above = 0) const { return GetDepthOrigin() + Radius + above > State.Pos.y; }
    /// The surface over or under a point, with its waves.
    WaterSurface GetWorldDepthOrigin(const Vec3f& point) const;
    /// Lift and drag, for GetForces, if it reaches water.
    void AddWaterForces();

    /// It is hidden, or replaced: at once or by a fade. (PhysicObj_Life.cpp)
    void SetDestructState(bool instant);

    DynArray_Z<PointLink_G, 2> Links;
    Vec3f StartPos = VEC3F_NULL;

    // The world's business; 0: in no group.
    PhysicWorld_G* World = nullptr;
    s32 GroupIndex = 0, IndexInGroup = 0;

protected:
    /// What the engine's step does for a body that is seen.
    static constexpr u64 GroundFlagsOfStep = MoverFlag::GroundKind | MoverFlag::GroundLight;
    static constexpr u64 ActiveFlags = MoverFlag::Shadow | GroundFlagsOfStep | MoverFlag::Depth;

    /// Until its shapes are known.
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

    /// Straight down, past its own node.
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

    DynArray_Z<u16> StreamZones; ///< those that were there when it found its ground
};
