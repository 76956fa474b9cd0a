// One step of a plain mover, and what it meets on the way.
#include "ABC_Message_Engine.h"
#include "Agent_Z.h"
#include "ObjectMove_Z.h"
#include "ParkedCollision.h"
#include "World_Z.h"

void ObjectMove_Z::ComputeNewPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt, s32 index) {
    DisableFlag(MoverFlag::PerStep);
    if (HasFlag(MoverFlag::Goes)) {
        ComputeGotoPos(previous, wanted, facing, dt);
        return;
    }
    wanted = previous + speed * dt;
    facing = GetRot(index) * VEC3F_FRONT;
}

void ObjectMove_Z::DisableCollision(World_Z* world, f32 dt, s32 index) {
    ParkCollision(GetNode().Get());
    ParkCollision(ignoredNode.Get());
    ParkCollision(NodeOf(owner));
}

void ObjectMove_Z::BeforeUpdateCollision(SeadZone_Z& zone, const Vec3f& previous) {
    if (HasFlag(MoverFlag::Collects)) UpdateCollisionCollectable(zone, previous);
}

void ObjectMove_Z::UpdateCollisionCollectable(SeadZone_Z& zone, const Vec3f& position) {
    if (Sphere_Z reach; GetSphere(reach, ReachSphere)) UpdateSphereCollisionCollectable(zone, reach);
}

void ObjectMove_Z::UpdateCollision(SeadZone_Z& zone, const Vec3f& previous, Vec3f& wanted, Vec3f& faced, Vec3f& facing,
                                   f32 dt, s32 index) {
    if (HasFlag(MoverFlag::SnapsToGround)) SnapToGround(zone, previous, wanted);
    EndUpdateCollision(zone, previous, previous, wanted, dt, index);
}

void ObjectMove_Z::EndUpdateCollision(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& start, const Vec3f& wanted,
                                      f32 dt, s32 index) {
    if (HasFlag(MoverFlag::PushesBones)) UpdateDynamic(zone, previous, wanted);
    if (HasFlag(MoverFlag::Volumes)) UpdateVolume(zone, false);
    if (HasFlag(MoverFlag::Depth)) UpdateDepth(zone, wanted);
    PartFromOwner(previous, wanted);
}

void ObjectMove_Z::Update(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt,
                          s32 index) {
    Update(previous, wanted, faced, dt);
}

void ObjectMove_Z::Update(const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt, s32 index) {
    SetPos(wanted);
}

void ObjectMove_Z::RestoreCollision(SeadZone_Z& zone, s32 index) {
    UnparkCollision(ignoredNode.Get());
    UnparkCollision(NodeOf(owner));
    // STUCK
    UnparkCollision(GetNode().Get());
    ColLineResult = {};
}

// ---- What it meets -------------------------------------------------------------------------------------------------

bool ObjectMove_Z::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position, s32 index) {
    UpdateCollisionMsg(hit.Node, Vec3f(hit.Point), hit.Flags);
    return true;
}

bool ObjectMove_Z::UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) {
    UpdateCollisionMsg(contact.Node, contact.Point, contact.Flags);
    return true;
}

void ObjectMove_Z::UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags, s32 index) {
    Agent_Z* driver = agent.Get();
    if (driver && !(hitFlags & 0x8)) driver->Send(msg_struck, driver);
}

s32 ObjectMove_Z::SetCollideData(const Node_ZHdl& moved, const ObjectMoveCollData_Z& data) {
    SetCollideData(data, 0);
    return 0;
}

void ObjectMove_Z::UpdateDynamic(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, s32 index) {}

// ---- Its owner -----------------------------------------------------------------------------------------------------

void ObjectMove_Z::EndOwnerNoCollision() {
    ObjectMove_Z* other = owner.Get();
    owner = {};
    if (!other) return;
    // Within a step of either, the other is parked, and nobody would remember it.
    UnparkCollision(other->GetNode().Get());
    other->owner = {};
}

void ObjectMove_Z::PartFromOwner(const Vec3f& previous, const Vec3f& wanted) {}
bool ObjectMove_Z::UpdateRestoreNodeCollide(const Node_ZHdl&, const Vec3f&, const Vec3f&, Vec3f&) { return false; }
