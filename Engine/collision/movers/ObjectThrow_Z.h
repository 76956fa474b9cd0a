/// Moves what can be carried and thrown; characters derive from it. Unlike the plain mover it keeps its speed.
///
/// - At rest it goes only where its ground takes it.
/// - While it is carried, its carrier places it and looks after its shadow and its volumes. The two don't collide.
/// - When it is thrown, its body sphere flies and bounces until a floor stops it. Its node then becomes a child of the
///   floor's node and stands up on it.
#pragma once

#include "ObjectMove_Z.h"

class Lod_Z;
class Skel_Z;
struct ObjectMoveSphereColl_Z;
using ObjectThrow_ZHdl = Handle_Z<ObjectThrow_Z>;

/// How something is thrown. The defaults are for letting go.
struct ObjectMoveData_Z {
    f32 gravity = ObjectMove_Z::ThrowGravity;
    f32 floorFactor = 0.8f; ///< the part of its speed that it keeps when it bounces on a floor; 0: it stays there
    f32 wallFactor = 1.1f;  ///< the same for walls and ceilings
    f32 stopSpeed = 2;      ///< slower than this, it stays on a floor
    f32 liveTime = -1;      ///< seconds of flight until EndLiveTimeObject; negative: never

    // The thrower computes the velocity from speed and angle.
    f32 speed = 5;
    f32 angle = -1.3962634f; ///< about its right axis: negative is upwards
    Vec3f velocity = VEC3F_NULL;

    ObjectMove_ZHdl thrower{}, target{};
};

class ObjectThrow_Z : public ObjectMove_Z {
public:
    static constexpr f32 TurnTime = 0.2f; ///< seconds, to stand up

    void Init() override;
    /// Leaves its carrier, collides again and shows itself.
    void Reset() override;
    void Update(f32 dt) override;
    void SetNodeObject(const Node_ZHdl& moved) override;
    ObjectThrow_Z* AsThrowable() override { return this; }

    /// What its node shows; null when that has no levels of detail.
    Lod_Z* GetLod() const;
    /// Null for a node without NodeFlag::HasSkeleton.
    const Handle_Z<Skel_Z>& GetSkel() const { return skeleton; }
    /// Shows a part of the skeleton, even one that was hidden for good.
    void UnHideMesh(const Name_Z& part);

    // ---- Carrying
    /// Lets go of what it carries and takes `load` from whoever has it. Null: it only lets go.
    void SetCarrying(ObjectThrow_ZHdl load);
    /// The load's side of SetCarrying. Null: it leaves its carrier.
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
    /// Called after each contact that doesn't end the flight. False: it goes no farther in this step.
    virtual bool Bounce(const ColLineResult_Z& hit) { return true; }

    // ---- How it stands
    /// Turns the node, within TurnTime, until its upper side points this way in the world.
    void SlerpToUp(const Vec3f& up);
    /// For callers that turn the node themselves: takes over its rotation and stops turning it.
    void SetOrientation(const Quat& rotation);
    /// The normal of its ground, but at most 20 degrees off the vertical.
    const Vec3f& GetTiltedUp() const { return tiltedUp; }

    // Limits for the upward part of a direction.
    /// For the normal of the ground: below this limit it is a slope to slide on.
    virtual f32 GetSLidingSlopeAngle() const { return 0.707f; }
    /// For the direction of a push: below this limit a character has met a wall.
    virtual f32 GetHCollMinAngle() const { return 1; }
    /// How straight back a wall must send a character for MoverFlag::Repelled: the cosine of the angle.
    virtual f32 GetReflexLimitAngle() const { return 0.707f; }

    // ---- A step
    void DisableCollision(f32 dt) override;
    void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) override;
    /// Reacts to a contact in flight; true: it goes no farther in this step.
    virtual bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, f32 dt);
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) override;
    void UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags) override;
    void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start) override;
    /// MoverFlag::PicksUp
    virtual void UpdateCollisionCarrying(SeadZone_Z& zone, const Vec3f& start, const Vec3f& wanted) {}
    /// Called with the way that its ground has taken it along in this step.
    virtual void SetNodeDepl(const Vec3f& displacement, f32 dt) {}
    void Place(const MoveStep_Z& step, f32 dt) override;
    void RestoreCollision(SeadZone_Z& zone) override;

protected:
    /// What its body collides with, by its flags.
    ColMasks GetBodyMasks() const;

    // The flight; see ObjectMoveData_Z.
    f32 floorFactor = 0, wallFactor = 0, stopSpeed = 0;
    f32 liveTime = -1;
    u32 nbBounces = 0; ///< on floors

    ObjectThrow_ZHdl carried;
    f32 carryTime = 0; ///< seconds since it took its load; negative until that has been placed once

    Vec3f groundNormal = VEC3F_UP; ///< of the last hit
    Vec3f tiltedUp = VEC3F_UP;

private:
    static constexpr u64 ThrowFlags = MoverFlag::Hits | MoverFlag::Volumes | MoverFlag::TurnsWithHand;

    void LetGo();
    void Take(ObjectThrow_Z& load);
    /// Slows it down, by the kind of contact; true when that ends the flight.
    bool Damp(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep);
    void TakeNodeRotation();

    Object_ZHdl object;
    Handle_Z<Skel_Z> skeleton;
    ObjectMove_ZHdl thrower, target;
    ObjectThrow_ZHdl carrier;
    Node_ZHdl parked[2]; ///< the nodes of carrier and load when the step began: a carry may end during it

    Quat orientation = QUAT_NULL, targetOrientation = QUAT_NULL; ///< in the parent's space
    f32 orientationTime = TurnTime;
};
