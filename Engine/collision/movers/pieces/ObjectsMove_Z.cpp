#include "ObjectsMove_Z.h"
#include "Agent_Z.h"
#include "Globals_Z.h"
#include "Lod_Z.h"
#include "ObjectBankManager_Z.h"
#include "ObjectMoveSphereColl_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"

// ---- Its life

void ObjectsMove_Z::Init() {
    ObjectMove_Z::Init();
    EnableFlag(MoverFlag::Hits | MoverFlag::SeveralObjects);
}

void ObjectsMove_Z::Reset() {
    for (s32 i = objects.FindFirst(); i >= 0; i = objects.FindNext(i)) RemoveObjectMove(i);
}

void ObjectsMove_Z::Shut() {
    if (bank < 0 || !gData.ObjectBankMgr) return;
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
        if (object.liveTime >= 0) continue;
        object.owner = {};
        EndLiveTimeObject(i);
    }
}

// ---- The objects

void ObjectsMove_Z::SetNodeObjectNb(s32 count) {
    objects.SetReserve(count);
    SetNbObjects(count);
}

s32 ObjectsMove_Z::AddObjectMove(const ObjectMove& object) {
    if (objects.GetLive() == objects.GetSize()) SetNodeObjectNb(objects.GetSize() + 1);
    return objects.GetLive() < Min(objects.GetSize(), starts.GetSize()) ? objects.Add(object) : -1;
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
        moved->DisableFlag(NodeFlag::Drawn);
    }
    return drawn;
}

void ObjectsMove_Z::FatherUnLinked(s32 index) {
    ObjectMove_Z::FatherUnLinked(index);
    objects[index].flags = flags;
}

// ---- The step of one object

void ObjectsMove_Z::ComputeNewPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt, s32 index) {
    objects[index].flags &= ~MoverFlag::PerStep;
    facing = wanted = previous + objects[index].speed * dt;
}

void ObjectsMove_Z::DisableCollision(World_Z* world, f32 dt, s32 index) {
    ObjectMove_Z::DisableCollision(world, dt, index);
    const ObjectMove_Z* passed = objects[index].owner.Get();
    parked[0] = GetNode();
    parked[1] = passed ? passed->GetNode() : Node_ZHdl();
    ParkCollision(parked[1].Get());
}

void ObjectsMove_Z::RestoreCollision(SeadZone_Z& zone, s32 index) {
    ObjectMove_Z::RestoreCollision(zone);
    for (const Node_ZHdl& handle : parked) UnparkCollision(handle.Get());
}

static ColMasks MasksOf(const ObjectMove& object) {
    const ColMasks scenery =
        object.HasFlag(MoverFlag::HitsWorld) ? SceneryQuery.With(ColKind::Walls) : ColMasks{0, SceneryQuery.Exclude};
    return object.HasFlag(MoverFlag::HitsThings) ? scenery.With(ColKind::Lod) : scenery.Without(ColKind::Lod);
}

void ObjectsMove_Z::UpdateCollision(SeadZone_Z& zone, const Vec3f& previous, Vec3f& wanted, Vec3f& faced, Vec3f& facing,
                                    f32 dt, s32 index) {
    if (objects[index].HasFlag(MoverFlag::SnapsToGround))
        return ObjectMove_Z::UpdateCollision(zone, previous, wanted, faced, facing, dt, index);
    const World_Z* world = GetWorldOf(index);
    Sphere_Z body;
    if (!world || !objects[index].HasFlag(MoverFlag::HitsThings | MoverFlag::HitsWorld) ||
        !GetSphere(body, BodySphere, index))
        return EndUpdateCollision(zone, previous, previous, wanted, dt, index);
    body.Centre -= previous;

    const Vec3f carriedBy = UpdateCollisionNode(zone, previous, body, facing, faced, index, true);
    ObjectMoveSphereColl_Z sweep(body, previous, wanted, carriedBy);
    if (sweep.length < ObjectMoveSphereColl_Z::NoMotion) return;
    const auto respond = [&](const ColLineResult_Z& hit) { return UpdateCollision(hit, sweep, dt, index); };
    wanted = sweep.Fly(*world, zone, MasksOf(objects[index]), respond);

    if (!objects.IsUsed(index)) return;
    EndUpdateCollision(zone, previous, previous + carriedBy, wanted, dt, index);
    UpdateCollisionNode(zone, wanted, body, facing, faced, index, false);
}

bool ObjectsMove_Z::UpdateCollision(const ColLineResult_Z& hit, ObjectMoveSphereColl_Z& sweep, f32 dt, s32 index) {
    UpdateCollisionMsg(hit.Node, Vec3f(hit.Point), hit.Flags, index);
    RemoveObjectMove(index);
    return true;
}

void ObjectsMove_Z::UpdateDynamic(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, s32 index) {
    const ParkedCollision_Z spared(objects.IsUsed(index) ? NodeOf(objects[index].firstPartner) : nullptr);
    ObjectMove_Z::UpdateDynamic(zone, previous, wanted, index);
}

void ObjectsMove_Z::Update(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt,
                           s32 index) {
    Update(previous, wanted, faced, dt, index);
}

void ObjectsMove_Z::Update(const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt, s32 index) {
    SetPos(wanted, index);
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
    if (found) object.shadowHeight = from.y - ground.Point.y;
    if (found && data) {
        if (LodData_Z* lit = LodData_Z::Of(&moved); lit && object.HasFlag(MoverFlag::GroundLight))
            lit->SetLightingData(&moved, ground.Node, dt);
        data->SetShadowData(&moved, from, ground, shade.Radius);
    }
    if (!found || !object.HasFlag(MoverFlag::Shadow)) moved.DisableFlag(NodeFlag::CastsShadow);
    if (data) data->DisableFlag(ObjectDataFlag::Mirrored);
    if (found && data && object.HasFlag(MoverFlag::GroundKind) && (ground.Flags & PrimitiveFlag::Mirror))
        data->EnableFlag(ObjectDataFlag::Mirrored);

    // Where it has come to lie, its ground stays the same.
    if (object.HasFlag(MoverFlag::AtRest)) object.flags &= ~AsksForGround;
}

// ---- What it meets

bool ObjectsMove_Z::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position, s32 index) {
    UpdateCollisionMsg(hit.Node, Vec3f(hit.Point), hit.Flags, index);
    return true;
}

void ObjectsMove_Z::UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags, s32 index) {
    if (!objects.IsUsed(index)) return;
    const ObjectMove& object = objects[index];
    SetCollideData({point, hitFlags, object.speed}, index);
    if (const ObjectMove_Z* partner = object.firstPartner.Get()) Send(objectMessage, partner->GetAgent().Get());
    if (const ObjectMove_Z* partner = object.secondPartner.Get()) Send(msg_struck_partner, partner->GetAgent().Get());
    if (touched) touched->Send(objectMessage, GetAgent().Get(), f32(index));
}

// ---- The node that takes it along

void ObjectsMove_Z::InitLinkCollisionNode(const ColLineResult_Z& hit, const Vec3f& offset, s32 index) {
    if (objects.IsUsed(index)) objects[index].link = ObjectMoveCollNode_Z(hit, offset);
}

bool ObjectsMove_Z::EndCollisionNode(bool force, s32 index) {
    if (objects.IsUsed(index)) objects[index].link.node = {};
    return true;
}

Node_Z* ObjectsMove_Z::GetLinkCollisionNode(Vec3f& worldPoint, Vec3f& localPoint, Vec3f& localOffsetPoint, Vec3f& front,
                                            s32 index) {
    if (!objects.IsUsed(index)) return nullptr;
    const ObjectMoveCollNode_Z& own = objects[index].link;
    worldPoint = own.worldPoint, localPoint = own.localPoint, front = own.front;
    return own.node.Get();
}
