/*
 * Runs a pool of objects in slots: Update changes their speeds and counts down their time, while
 * the step functions carry one object at a time. `objects` and `collideData` share their indices,
 * so both are sized together. A contact may free the slot in the middle of a step, so
 * UpdateCollision checks it again after the sweep. `link` remembers the ground under an object
 * from one step to the next, so that the sweep can allow for a moving carrier.
 */
#include "ObjectsMove_Z.h"
#include "Agent_Z.h"
#include "Globals_Z.h"
#include "Lod_Z.h"
#include "ObjectBankManager_Z.h"
#include "ObjectMoveSphereColl_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"

// ---- Lifecycle

void ObjectsMove_Z::Init() {
    ObjectMove_Z::Init();
    EnableFlag(MoverFlag::Hits | MoverFlag::SeveralObjects);
}

void ObjectsMove_Z::Reset() {
    for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) RemoveObjectMove(i);
}

void ObjectsMove_Z::Shut() {
    if (bank < 0 || !gData.ObjectBankMgr) return;
    // The bank must still be set here, because RemoveObjectMove gives nodes back only while it is.
    // The exchange below then makes a second Shut do nothing.
    ObjectsMove_Z::Reset();
    gData.ObjectBankMgr->FreeBank(std::exchange(bank, -1));
}

void ObjectsMove_Z::Update(f32 dt) {
    for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) {
        if (!CheckObjectMove(i, dt)) continue;
        ObjectMove& object = objects[i];
        object.speed += object.acceleration * dt;
        if (object.liveTime < 0) continue;
        object.liveTime -= dt;
        // With 0.05 left and a dt of 0.03, the object ends in the second frame. If an override of
        // EndLiveTimeObject keeps it, its time is now negative and it isn't ended again.
        if (object.liveTime >= 0) continue;
        object.owner = {};
        EndLiveTimeObject(i);
    }
}

// ---- The objects

void ObjectsMove_Z::SetNodeObjectNb(s32 count) {
    objects.SetReserve(count);
    collideData.SetSize(count);
}

s32 ObjectsMove_Z::AddObjectMove(const ObjectMove& object) {
    if (objects.GetLive() == objects.GetSize()) SetNodeObjectNb(objects.GetSize() + 1);
    // Either array may have failed to grow. With 3 live objects, 4 slots but only 3 entries in
    // `collideData`, 3 < 3 fails and the answer is -1.
    return objects.GetLive() < Min(objects.GetSize(), collideData.GetSize()) ? objects.Add(object) : -1;
}

void ObjectsMove_Z::RemoveObjectMove(s32 index) {
    if (!objects.IsUsed(index)) return;
    if (Agent_Z* driver = GetAgent().Get()) driver->RemoveObjectMove(index);
    if (const Node_Z* moved = GetNode(index).Get(); moved && bank >= 0 && gData.ObjectBankMgr) {
        const ObjectDatas_Z* shown = moved->GetObjectDatas();
        ObjectDatas_ZHdl data = shown ? ObjectDatas_ZHdl(shown->GetHandle()) : ObjectDatas_ZHdl();
        gData.ObjectBankMgr->FreeNode(objects[index].node);
        gData.ObjectBankMgr->FreeObject(bank, data);
    }
    objects.Remove(index);
}

const Node_ZHdl& ObjectsMove_Z::GetNode(s32 index) const {
    // Static, because the function returns a reference that must outlive the call.
    static constexpr Node_ZHdl None;
    return objects.IsUsed(index) ? objects[index].node : None;
}

World_Z* ObjectsMove_Z::GetWorldOf(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorld() : nullptr;
}

bool ObjectsMove_Z::IsVisible() {
    bool drawn = false;
    for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) {
        Node_Z* moved = objects[i].node.Get();
        if (!moved) continue;
        drawn |= moved->HasFlag(NodeFlag::Drawn);
        // Cleared on every node, which is why the loop doesn't stop at the first drawn one: a flag
        // left set would count again next time.
        moved->DisableFlag(NodeFlag::Drawn);
    }
    return drawn;
}

Vec3f ObjectsMove_Z::GetPos(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorldTranslation() : VEC3F_NULL;
}

void ObjectsMove_Z::SetPos(const Vec3f& position, s32 index) {
    if (Node_Z* moved = GetNode(index).Get()) moved->SetFromWorldTrans(position);
}

bool ObjectsMove_Z::GetSphere(Sphere_Z& sphere, MoverSphere_Z kind, s32 index) const {
    return ObjectMove_Z::GetSphere(sphere, kind);
}

void ObjectsMove_Z::FatherUnLinked(s32 index) {
    ObjectMove& object = objects[index];
    if (Node_Z* moved = object.node.Get()) ChangeLink(object.node, moved->GetRoot().Get(), true);
    object.acceleration = VEC3F_UP * ThrowGravity;
    // Replaces the object's own flags with the mover's, so a flag that only the object had, such
    // as AtRest after a bounce, is lost.
    object.flags = flags;
}

// ---- The step of one object

void ObjectsMove_Z::ComputeNewPos(MoveStep_Z& step, f32 dt, s32 index) {
    objects[index].flags &= ~MoverFlag::PerStep;
    step.facing = step.wanted = step.previous + objects[index].speed * dt;
}

void ObjectsMove_Z::DisableCollision(f32 dt, s32 index) {
    ObjectMove_Z::DisableCollision(dt);
    const ObjectMove_Z* passed = objects[index].owner.Get();
    // Kept as a handle, because GetNode() answers an empty one once the first object is removed.
    parked[0] = GetNode();
    parked[1] = passed ? passed->GetNode() : Node_ZHdl();
    ParkCollision(parked[1].Get());
}

void ObjectsMove_Z::RestoreCollision(SeadZone_Z& zone) {
    ObjectMove_Z::RestoreCollision(zone);
    for (const Node_ZHdl& handle : parked) UnparkCollision(handle.Get());
}

// The two flags work independently: without HitsWorld the scenery mask is 0, and HitsThings can
// still add the Lod kind.
static ColMasks MasksOf(const ObjectMove& object) {
    const ColMasks scenery =
        object.HasFlag(MoverFlag::HitsWorld) ? SceneryQuery.With(ColKind::Walls) : ColMasks{0, SceneryQuery.Exclude};
    return object.HasFlag(MoverFlag::HitsThings) ? scenery.With(ColKind::Lod) : scenery.Without(ColKind::Lod);
}

void ObjectsMove_Z::UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt, s32 index) {
    if (objects[index].HasFlag(MoverFlag::SnapsToGround)) return ObjectMove_Z::UpdateCollision(zone, step, dt);
    const World_Z* world = GetWorldOf(index);
    Sphere_Z body;
    if (!world || !objects[index].HasFlag(MoverFlag::HitsThings | MoverFlag::HitsWorld) ||
        !GetSphere(body, BodySphere, index))
        return EndUpdateCollision(zone, step, step.previous, index);
    // Makes the centre an offset from the object's position: a centre at height 5 and a position
    // at height 4 give 1.
    body.Centre -= step.previous;

    const ObjectMoveCollNode_Z& below = objects[index].link;
    const Node_Z* carrier = below.node.Get();
    // How far the carrier has moved the contact point since the link was made: from x = 10 to x =
    // 12 gives 2 along x.
    const Vec3f carriedBy = carrier ? carrier->GetWorldMatrix() * below.localPoint - below.worldPoint : VEC3F_NULL;
    ObjectMoveSphereColl_Z sweep(body, step.previous, step.wanted, carriedBy);
    // The link stays as it is, so the next step measures the carrier's motion from the same point.
    if (sweep.length < ObjectMoveSphereColl_Z::NoMotion) return;
    const auto respond = [&](const ColLineResult_Z& hit) { return UpdateCollision(hit, sweep, index); };
    step.wanted = sweep.Fly(*world, zone, MasksOf(objects[index]), respond);

    // The response may have removed the object, as this class's own does, and a free slot must not
    // get a link.
    if (!objects.IsUsed(index)) return;
    ColLineResult_Z ground;
    const bool isCarried = FindCarrier(zone, GetNode(index).Get(), step.wanted, body, ground);
    objects[index].link = isCarried ? ObjectMoveCollNode_Z(ground, step.facing) : ObjectMoveCollNode_Z();
    EndUpdateCollision(zone, step, step.previous + carriedBy, index);
}

bool ObjectsMove_Z::UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, s32 index) {
    // Reads the object's slot, so it must come before the removal.
    UpdateCollisionMsg(hit, index);
    RemoveObjectMove(index);
    return true;
}

/// The last part of an object's UpdateCollision. If the object pushes the bones of figures that it touches, it spares
/// the figure of its `firstPartner`.
void ObjectsMove_Z::EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start, s32 index) {
    const ParkedCollision_Z spared(NodeOf(objects[index].firstPartner));
    ObjectMove_Z::EndUpdateCollision(zone, step, start);
}

void ObjectsMove_Z::UpdateShadow(SeadZone_Z& zone, f32 dt, s32 index) {
    constexpr u64 AsksForGround = MoverFlag::Shadow | MoverFlag::GroundKind | MoverFlag::GroundLight;
    constexpr f32 Above = 0.1f;
    const World_Z* world = GetWorldOf(index);
    Sphere_Z shade;
    if (!world || !objects[index].HasFlag(AsksForGround) || !GetSphere(shade, ShadowSphere, index)) return;
    ObjectMove& object = objects[index];
    Node_Z& moved = *object.node.Get();
    ObjectDatas_Z* data = moved.GetObjectDatas();

    const Vec3f from = shade.Centre + VEC3F_UP * Above;
    ColLineResult_Z ground;
    const bool found = FindShadowGround(*world, zone, from, object.shadowHeight, ground);
    // Measured from the raised point: 2.1 above ground at 0.5 gives 1.6. The next search is given
    // this value.
    if (found) object.shadowHeight = from.y - ground.Point.y;
    if (found && data) {
        if (LodData_Z* lit = LodData_Z::Of(&moved); lit && object.HasFlag(MoverFlag::GroundLight))
            lit->SetLightingData(&moved, ground.Node, dt);
        data->SetShadowData(&moved, from, ground, shade.Radius);
    }
    if (!found || !object.HasFlag(MoverFlag::Shadow)) moved.DisableFlag(NodeFlag::CastsShadow);
    // Cleared first, so that the flag goes when the object leaves a mirror.
    if (data) data->DisableFlag(ObjectDataFlag::Mirrored);
    if (found && data && object.HasFlag(MoverFlag::GroundKind) && (ground.Flags & PrimitiveFlag::Mirror))
        data->EnableFlag(ObjectDataFlag::Mirrored);

    // The ground of an object at rest stays the same: don't look for it again.
    if (object.HasFlag(MoverFlag::AtRest)) object.flags &= ~AsksForGround;
}

// ---- What it hits

void ObjectsMove_Z::UpdateCollisionMsg(const ColLineResult_Z& hit, s32 index) {
    const ObjectMove& object = objects[index];
    // ObjectsBounce_Z calls this before it reflects the object, so the speed is that of the
    // impact.
    collideData[index] = {Vec3f(hit.Point), hit.Flags, object.speed};
    if (const ObjectMove_Z* partner = object.firstPartner.Get()) Send(objectMessage, partner->GetAgent().Get());
    if (const ObjectMove_Z* partner = object.secondPartner.Get()) Send(msg_struck_partner, partner->GetAgent().Get());
    if (hit.Node) hit.Node->Send(objectMessage, GetAgent().Get(), f32(index));
}

s32 ObjectsMove_Z::SetCollideData(const Node_ZHdl& node, const ObjectMoveCollData_Z& data) {
    // Searches used slots only, so the node of a removed object gives -1.
    for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) {
        if (objects[i].node != node) continue;
        collideData[i] = data;
        return i;
    }
    return -1;
}
