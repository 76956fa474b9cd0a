/// Moves many small objects of one agent, each with its own speed and flags. An `index` is the slot of an object, which
/// must be in use. Inherited functions without an index are about the first object.
///
/// It is up to a subclass to add the objects and to step them. The game itself only calls Update, which changes the
/// speeds of the objects and ends those whose time is up.
#pragma once

#include "HoleArray_Z.h"
#include "ObjectMove_Z.h"

struct ObjectMoveSphereColl_Z;

/// One of the small objects that an ObjectsMove_Z moves.
struct ObjectMove {
    using Relocatable_Z = void;
    bool HasFlag(u64 bits) const { return (flags & bits) != 0; }

    Node_ZHdl node{};
    BoneNode_Z* bone = nullptr; ///< for ObjectsBreak_Z: the bone that it moves
    u64 flags = 0;              ///< MoverFlag
    Vec3f speed = VEC3F_NULL, acceleration = VEC3F_NULL;
    f32 liveTime = -1; ///< seconds left; negative: for ever

    // For ObjectsBounce_Z. The factors: how much of its speed the object keeps when it hits a floor or a wall; 0: it
    // stays there. Below `stopSpeed`, it comes to rest on a floor; above it, a bounce off a wall doesn't slow it down.
    f32 floorFactor = 0, wallFactor = 0, stopSpeed = 0;
    // For ObjectsBreak_Z, in seconds: the object starts to shrink when ObjectsBreak_Z::age reaches `shrinkStart`, and
    // is gone `shrinkDuration` later.
    f32 shrinkStart = 0, shrinkDuration = 0;

    ObjectMove_ZHdl owner{}; ///< the object passes through this mover
    /// Two movers that are told when the object hits something, or null. The agent of the first gets `objectMessage`,
    /// the agent of the second gets msg_struck_partner.
    ObjectMove_ZHdl firstPartner{};
    ObjectMove_ZHdl secondPartner{};

    f32 shadowHeight = -1;
    ObjectMoveCollNode_Z link{};
};

/// What an object last ran into.
struct ObjectMoveCollData_Z {
    Vec3f point = VEC3F_NULL;
    u64 flags = 0;
    Vec3f speed = VEC3F_NULL;
};

class ObjectsMove_Z : public ObjectMove_Z {
public:
    using ObjectMove_Z::ComputeNewPos;
    using ObjectMove_Z::DisableCollision;
    using ObjectMove_Z::GetPos;
    using ObjectMove_Z::GetSphere;
    using ObjectMove_Z::Place;
    using ObjectMove_Z::SetPos;
    using ObjectMove_Z::UpdateCollision;
    using ObjectMove_Z::UpdateCollisionMsg;
    using ObjectMove_Z::UpdateShadow;
    void Init() override;
    /// Removes all objects.
    void Reset() override;
    void ResetPosAndRot(const Vec3f& position, const Quat& rotation) override { Reset(); }
    /// Removes all objects and frees the object bank that their nodes came from. If there is no bank, this does
    /// nothing, and the objects stay.
    virtual void Shut();
    void Update(f32 dt) override;

    // ---- The objects
    /// Makes room for exactly `count` objects.
    virtual void SetNodeObjectNb(s32 count);
    bool HasObjects() const { return objects.GetLive() > 0; }
    /// Whether any object has been drawn since the last call. For an ObjectsBreak_Z: whether it has any objects.
    virtual bool IsVisible();
    /// Called before an object's speed and remaining time change. If it answers false, they don't change in this frame.
    virtual bool CheckObjectMove(s32 index, f32 dt) { return true; }
    virtual void EndLiveTimeObject(s32 index) { RemoveObjectMove(index); }
    /// Removes the object and informs the agent (Agent_Z::RemoveObjectMove). If the object's node came from an object
    /// bank, gives it back.
    virtual void RemoveObjectMove(s32 index);
    /// Sets the object message: each contact sends it to the agent of this mover and to the first partner's agent.
    void SetObjectMessage(s32 message) { objectMessage = message; }

    const Node_ZHdl& GetNode() const override { return GetNode(0); }
    /// Null for a free slot.
    const Node_ZHdl& GetNode(s32 index) const;
    Vec3f& GetLastEffectiveSpeed(s32 index) { return objects[index].speed; }
    virtual Vec3f GetPos(s32 index) const;
    virtual void SetPos(const Vec3f& position, s32 index);
    /// Answers the sphere of the first object for any index. A subclass with other spheres overrides this.
    virtual bool GetSphere(Sphere_Z& sphere, MoverSphere_Z kind, s32 index) const;
    /// For an object whose ground is unloaded: lets it fall.
    void FatherUnLinked(s32 index);
    void FatherUnLinked() override { FatherUnLinked(0); }

    // ---- The step of one object, in this order
    void ComputeNewPos(MoveStep_Z& step, f32 dt, s32 index);
    void DisableCollision(f32 dt, s32 index);
    /// Finds what is in the object's way. May change where the object goes, or remove it. In any case, the caller must
    /// end the step with RestoreCollision.
    void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt, s32 index);
    virtual void Place(const MoveStep_Z& step, f32 dt, s32 index) { SetPos(step.wanted, index); }
    virtual void UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index);
    void RestoreCollision(SeadZone_Z& zone) override;

    /// What an object last ran into, even if that ended it.
    const ObjectMoveCollData_Z& GetCollideData(s32 index) const { return collideData[index]; }
    /// Sets what the object with this node last ran into. For contacts that weren't found by the object's own step.
    /// Answers the object's slot, or -1.
    s32 SetCollideData(const Node_ZHdl& node, const ObjectMoveCollData_Z& data);

protected:
    /// Reacts to a contact; true: the object goes no farther in this step. This class reports the contact and removes
    /// the object.
    virtual bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, s32 index);
    /// Sends the messages of a contact to everybody concerned.
    void UpdateCollisionMsg(const ColLineResult_Z& hit, s32 index);
    /// Puts an object into the lowest free slot, or into a new one; -1 when the heap is full.
    s32 AddObjectMove(const ObjectMove& object);

    HoleArray_Z<ObjectMove, 1> objects;
    s32 bank = -1; ///< the object bank that nodes and their data came from; -1: none
    s32 objectMessage = 0;

private:
    using ObjectMove_Z::EndUpdateCollision;
    World_Z* GetWorldOf(s32 index) const;
    void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start, s32 index);

    DynArray_Z<ObjectMoveCollData_Z, 1> collideData;

    /// The nodes of the first object and of the current object's owner, which don't collide during a step. Stored here,
    /// because objects may end during the step.
    Node_ZHdl parked[2];
};
