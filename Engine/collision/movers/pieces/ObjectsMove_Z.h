/// Moves many small objects of one agent, each with its own node, speed and flags. An `index` is the slot of an object,
/// and must be one that is in use. What it inherits without an index speaks of the first object.
///
/// A subclass adds the objects, and steps them too: a game only lets their speed grow and their time run out.
#pragma once

#include "HoleArray_Z.h"
#include "ObjectMove_Z.h"

struct ObjectMoveSphereColl_Z;

/// One of the objects.
struct ObjectMove {
    using Relocatable_Z = void;
    bool HasFlag(u64 bits) const { return (flags & bits) != 0; }

    Node_ZHdl node{};
    BoneNode_Z* bone = nullptr; ///< that it was made from
    u64 flags = 0;              ///< MoverFlag
    Vec3f speed = VEC3F_NULL, acceleration = VEC3F_NULL;
    f32 liveTime = -1; ///< seconds left; negative: for ever

    // ObjectsBounce_Z
    f32 floorFactor = 0, wallFactor = 0, stopSpeed = 0;
    // ObjectsBreak_Z, in seconds of its age
    f32 shrinkStart = 0, shrinkDuration = 0;

    ObjectMove_ZHdl owner{};         ///< it passes through this one
    ObjectMove_ZHdl firstPartner{};  ///< its agent gets the object message of a contact; its bones aren't pushed
    ObjectMove_ZHdl secondPartner{}; ///< its agent gets msg_struck_partner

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
    /// The same, and gives up its bank.
    virtual void Shut();
    void Update(f32 dt) override;

    // ---- The objects
    /// Room for exactly so many.
    virtual void SetNodeObjectNb(s32 count);
    bool HasObjects() const { return objects.GetLive() > 0; }
    /// Whether any was drawn since the last call.
    virtual bool IsVisible();
    /// False: the object's speed and time stand in this frame.
    virtual bool CheckObjectMove(s32 index, f32 dt) { return true; }
    virtual void EndLiveTimeObject(s32 index) { RemoveObjectMove(index); }
    /// Its agent hears of it; node and data go back to the bank.
    virtual void RemoveObjectMove(s32 index);
    /// What a contact sends.
    void SetObjectMessage(s32 message) { objectMessage = message; }

    const Node_ZHdl& GetNode() const override { return GetNode(0); }
    /// Null for a free slot.
    const Node_ZHdl& GetNode(s32 index) const;
    Vec3f& GetLastEffectiveSpeed(s32 index) { return objects[index].speed; }
    virtual Vec3f GetPos(s32 index) const;
    virtual void SetPos(const Vec3f& position, s32 index);
    /// That of the first object, whatever the index: who has others knows their spheres.
    virtual bool GetSphere(Sphere_Z& sphere, MoverSphere_Z kind, s32 index) const;
    /// What it lay on is taken away: it falls.
    void FatherUnLinked(s32 index);
    void FatherUnLinked() override { FatherUnLinked(0); }

    // ---- The step of one object, in this order
    void ComputeNewPos(MoveStep_Z& step, f32 dt, s32 index);
    void DisableCollision(f32 dt, s32 index);
    /// The object may be gone afterwards; then its step goes on with RestoreCollision.
    void UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt, s32 index);
    /// Places it.
    virtual void Place(const MoveStep_Z& step, f32 dt, s32 index) { SetPos(step.wanted, index); }
    virtual void UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index);
    void RestoreCollision(SeadZone_Z& zone) override;

    /// What it last ran into, also when that has ended it.
    const ObjectMoveCollData_Z& GetCollideData(s32 index) const { return collideData[index]; }
    /// The same for whoever ran into something by other means: the slot of the object with that node, or -1.
    s32 SetCollideData(const Node_ZHdl& node, const ObjectMoveCollData_Z& data);

protected:
    /// What a contact does to the object; true: it goes no farther in this step. Here it is reported and removed.
    virtual bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, s32 index);
    /// Tells everybody whom the contact concerns.
    void UpdateCollisionMsg(const ColLineResult_Z& hit, s32 index);
    /// Takes the lowest free slot, and makes one if need be; -1 when the heap is full.
    s32 AddObjectMove(const ObjectMove& object);

    HoleArray_Z<ObjectMove, 1> objects;
    s32 bank = -1; ///< of the object bank manager, where nodes and their data came from; -1: none
    s32 objectMessage = 0;

private:
    using ObjectMove_Z::EndUpdateCollision;
    World_Z* GetWorldOf(s32 index) const;
    void EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start, s32 index);

    DynArray_Z<ObjectMoveCollData_Z, 1> collideData;

    Node_ZHdl parked[2]; ///< the first object's node and an owner's, for a step: objects may end within it
};
