/// Moves many small objects of one agent, each with its own node, speed and flags. The `index` of the mover's
/// operations is the slot of an object, and must be one that is in use.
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
    ObjectMove_Z::VolumeMemory volumes{};
    ObjectMoveCollNode_Z link{};
};

class ObjectsMove_Z : public ObjectMove_Z {
public:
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

    /// Null for a free slot.
    const Node_ZHdl& GetNode(s32 index = 0) const override;
    Vec3f& GetLastEffectiveSpeed(s32 index = 0) override { return objects[index].speed; }
    Vec3f& GetLastEffectiveAccel(s32 index = 0) override { return objects[index].acceleration; }
    VolumeMemory& GetVolumeMemory(s32 index = 0) override { return objects[index].volumes; }
    void FatherUnLinked(s32 index = 0) override;

    // ---- The step of one object
    void ComputeNewPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt, s32 index = 0) override;
    void DisableCollision(World_Z* world, f32 dt, s32 index = 0) override;
    /// The object may be gone afterwards; then its step goes on with RestoreCollision.
    void UpdateCollision(SeadZone_Z& zone, const Vec3f& previous, Vec3f& wanted, Vec3f& faced, Vec3f& facing, f32 dt,
                         s32 index = 0) override;
    /// What a contact does to the object; true: it goes no farther in this step. Here it is reported and removed.
    virtual bool UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, f32 dt, s32 index);
    void UpdateDynamic(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, s32 index = 0) override;
    void Update(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt,
                s32 index = 0) override;
    void Update(const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt, s32 index = 0) override;
    void UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index = 0) override;
    void RestoreCollision(SeadZone_Z& zone, s32 index = 0) override;

    // ---- What it meets
    bool UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position, s32 index = 0) override;
    void UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags, s32 index = 0) override;

    // ---- The node that takes it along
    void InitLinkCollisionNode(const ColLineResult_Z& hit, const Vec3f& offset, s32 index = 0) override;
    bool EndCollisionNode(bool force, s32 index = 0) override;
    Node_Z* GetLinkCollisionNode(Vec3f& worldPoint, Vec3f& localPoint, Vec3f& localOffsetPoint, Vec3f& front,
                                 s32 index = 0) override;

protected:
    /// Takes the lowest free slot, and makes one if need be; -1 when the heap is full.
    s32 AddObjectMove(const ObjectMove& object);

    HoleArray_Z<ObjectMove, 1> objects;
    s32 bank = -1; ///< of the object bank manager, where nodes and their data came from; -1: none
    s32 objectMessage = 0;

private:
    World_Z* GetWorldOf(s32 index) const;

    Node_ZHdl parked[2]; ///< the first object's node and an owner's, for a step: objects may end within it
};
