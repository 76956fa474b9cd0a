/// Moves a thing that can be carried and thrown. The movers of characters derive from it. Unlike the plain mover, it
/// keeps its speed from frame to frame.
///
/// - At rest, it only moves along with its ground.
/// - While it is carried, its carrier places it and handles its shadow and its volumes. The two don't collide.
/// - When it is thrown, its body sphere flies and bounces until it comes to rest, usually on a floor. Its node then
///   stands up on that surface and, unless it is a character's, becomes a child of the surface's node.
#pragma once

#include "ObjectMove_Z.h"

class Lod_Z;
class Skel_Z;
struct ObjectMoveSphereColl_Z;
using ObjectThrow_ZHdl = Handle_Z<ObjectThrow_Z>;

/// How something is thrown.
struct ObjectMoveData_Z {
    f32 gravity = ObjectMove_Z::ThrowGravity;
    f32 floorFactor = 0.8f; ///< the fraction of its speed that it keeps when it bounces off a floor; 0: stops there
    f32 wallFactor = 1.1f;  ///< its speed is multiplied by this at walls and ceilings; above 1, it gets faster there
    f32 stopSpeed = 2;      ///< if it hits a floor more slowly than this, it stops there
    f32 liveTime = -1;      ///< seconds of flight until EndLiveTimeObject; negative: never

    // The thrower computes the velocity from speed and angle.
    f32 speed = 5;
    f32 angle = -1.3962634f; ///< around the thrower's right axis; negative: upwards
    Vec3f velocity = VEC3F_NULL;

    ObjectMove_ZHdl thrower{}, target{};
};

class ObjectThrow_Z : public ObjectMove_Z {
public:
    static constexpr f32 TurnTime = 0.2f; ///< seconds that it takes to stand up

    void Init() override;
    /// Also takes the thing away from its carrier, lets it collide again and shows it.
    void Reset() override;
    void Update(f32 dt) override;
    void SetNodeObject(const Node_ZHdl& moved) override;
    ObjectThrow_Z* AsThrowable() override { return this; }

    /// The object that its node shows; null when it has no levels of detail.
    Lod_Z* GetLod() const;
    /// Null for a node without NodeFlag::HasSkeleton.
    const Handle_Z<Skel_Z>& GetSkel() const { return skeleton; }
    /// Shows a part of the skeleton, even one that was hidden with `lock` (see Skel_Z::HideObjectNamed).
    void UnHideMesh(const Name_Z& part);

    // ---- Carrying
    /// Lets go of the current load and takes `load`, even from another carrier. Null: only lets go.
    void SetCarrying(ObjectThrow_ZHdl load);
    /// The load's side of SetCarrying: the load leaves its old carrier and notes the new one. Null: it only leaves.
    void SetCarrier(ObjectThrow_ZHdl newCarrier);
    const ObjectThrow_ZHdl& GetCarried() const { return carried; }
    const ObjectThrow_ZHdl& GetCarrier() const { return carrier; }

    // ---- Flying
    /// Leaves its carrier and flies. It passes through the thrower until the two have parted.
    virtual void UnLinkThrow(const ObjectMoveData_Z& data);
    /// Ends the flight where it is.
    void Abort() override;
    void FatherUnLinked() override;
    /// Called when the flight has lasted `liveTime`.
    virtual void EndLiveTimeObject() {}
    /// Called when the object bounces after it has left its thrower. If it answers false, the object goes no farther in
    /// this step.
    virtual bool Bounce(const ColLineResult_Z& hit) { return true; }

    // ---- How it stands
    /// Turns the node, within TurnTime, until its upper side points in the direction `up` in the world.
    void SlerpToUp(const Vec3f& up);
    /// For callers that turn the node themselves: takes over its rotation and stops turning it.
    void SetOrientation(const Quat& rotation);
    /// The normal of the surface that it last hit. For a surface that faces upwards, it is limited to 20 degrees from
    /// the vertical.
    const Vec3f& GetTiltedUp() const { return tiltedUp; }

    // These limits aren't angles, but sines or cosines.
    /// If the `y` of the ground's normal is less than this, the ground is a slope to slide on.
    virtual f32 GetSLidingSlopeAngle() const { return 0.707f; }
    /// A contact counts as a wall or a ceiling if it pushes a character less steeply upwards than this. With 1, which
    /// is straight up, every slope counts as a wall. A subclass can set a lower limit.
    virtual f32 GetHCollMinAngle() const { return 1; }
    /// A character gets MoverFlag::Repelled when a wall turns its motion by more than a certain angle. Answers the
    /// cosine of that angle, negated: 0.707 stands for 135 degrees.
    virtual f32 GetReflexLimitAngle() const { return 0.707f; }

    // ---- A step
    void DisableCollision(f32 dt) override;
    void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) override;
    /// Reacts to a contact in flight. True when the object goes no farther in this step.
    virtual bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, f32 dt);
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    void UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags) override;
    void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start) override;
    /// With MoverFlag::PicksUp: picks up a thing in reach.
    virtual void UpdateCollisionCarrying(SeadZone_Z& zone, const Vec3f& start, const Vec3f& wanted) {}
    /// Called with the distance and direction in which its ground has moved it in this step.
    virtual void SetNodeDepl(const Vec3f& displacement, f32 dt) {}
    void Place(const MoveStep_Z& step, f32 dt) override;
    void RestoreCollision(SeadZone_Z& zone) override;

protected:
    /// What its body collides with, according to its flags.
    ColMasks GetBodyMasks() const;

    // The flight; see ObjectMoveData_Z.
    f32 floorFactor = 0, wallFactor = 0, stopSpeed = 0;
    f32 liveTime = -1;
    u32 nbBounces = 0; ///< on floors

    ObjectThrow_ZHdl carried;
    f32 carryTime = 0; ///< seconds since its load was first placed; negative before that

    Vec3f groundNormal = VEC3F_UP; ///< of the last hit
    Vec3f tiltedUp = VEC3F_UP;

private:
    static constexpr u64 ThrowFlags = MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::TurnsWithHand;

    void LetGo();
    void Take(ObjectThrow_Z& load);
    /// Changes the object's speed according to the kind of contact; true when that ends the flight.
    bool Damp(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep);
    void TakeNodeRotation();

    Object_ZHdl object;
    Handle_Z<Skel_Z> skeleton;
    ObjectMove_ZHdl thrower, target;
    ObjectThrow_ZHdl carrier;
    /// The nodes of its carrier and its load, which don't collide during its step. Stored here, because carrying may
    /// end during the step.
    Node_ZHdl parked[2];

    Quat orientation = QUAT_NULL, targetOrientation = QUAT_NULL; ///< in the parent's space
    f32 orientationTime = TurnTime;
};
