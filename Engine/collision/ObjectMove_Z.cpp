/*
 * Places a node in its world, moves it by its speed and tells the agents of volumes when it comes
 * in, stays or leaves. SetNodeObject records the node, its agent and its starting place, and Reset
 * goes back to that record. In a step, ComputeNewPos proposes a position, UpdateCollision compares
 * the volumes now touched with those remembered from the last time, and Update writes the position
 * to the node. Nodes are looked up through handles, and one that is gone makes a method do nothing
 * or answer a null value.
 */
#include "ObjectMove_Z.h"
#include "CollisionVol_Z.h"
#include "Lod_Z.h"
#include "VolumeAgent_Z.h"
#include "World_Z.h"
#include <algorithm>

// ---- What it moves -------------------------------------------------------------------------------------------------

void ObjectMove_Z::SetNodeObject(const Node_ZHdl& moved, s32 index) {
    node = moved;
    const Node_Z* given = node.Get();
    // An empty handle replaces the node, but the agent and the start keep their earlier values.
    if (!given) return;
    agent = given->GetAgent();
    start = {given->GetTranslation(), given->GetRotation(), given->GetScale(), {}};
    // The assignment above has cleared the parent. A node without one leaves it empty, and
    // RestoreStartingPos then does nothing.
    if (const Node_Z* parent = given->GetParent()) start.parent = Node_ZHdl(parent->GetHandle());
}

void ObjectMove_Z::Reset() {
    RestoreStartingPos();
    speed = VEC3F_NULL;
    flags &= MoverFlag::Player;
    // The volumes aren't told that the node has left. The next UpdateVolume finds an empty memory
    // and treats whatever the node touches as new.
    volumes.Empty();
}

void ObjectMove_Z::RestoreStartingPos() {
    Node_Z *moved = node.Get(), *parent = start.parent.Get();
    if (!moved || !parent) return;
    // The stored translation, rotation and scale are relative to the first parent, so the node
    // must hang below it again before they are set.
    if (moved->GetParent() != parent) {
        moved->Remove(true, false);
        parent->AddSon(node, true, true);
    }
    moved->SetTranslation(start.translation);
    moved->SetRotation(start.rotation);
    moved->SetScale(start.scale);
    moved->Changed();
    moved->Update();
}

// ---- Its place in the world ----------------------------------------------------------------------------------------

Vec3f ObjectMove_Z::GetPos(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorldTranslation() : VEC3F_NULL;
}

Quat ObjectMove_Z::GetRot(s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    return moved ? moved->GetWorldRotation() : QUAT_NULL;
}

void ObjectMove_Z::SetPos(const Vec3f& position, s32 index) {
    if (Node_Z* moved = GetNode(index).Get()) moved->SetFromWorldTrans(position);
}

void ObjectMove_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation, s32 index) {
    if (Node_Z* moved = GetNode(index).Get()) moved->SetFromWorldTransRot(position, rotation);
}

void ObjectMove_Z::ResetPosAndRot(const Vec3f& position, const Quat& rotation) {
    SetPosAndRot(position, rotation);
    if (Node_Z* moved = GetNode().Get()) moved->Update();
}

bool ObjectMove_Z::GetSphere(Sphere_Z& sphere, MoverSphere_Z kind, s32 index) const {
    const Node_Z* moved = GetNode(index).Get();
    const Object_Z* object = moved ? moved->GetObject() : nullptr;
    if (!object) return false;
    // An object without levels of detail has one sphere for all purposes, and the node's matrix
    // takes it into the world.
    if (object->GetGeometryType() != LOD_Z) {
        sphere = moved->GetWorldMatrix() * object->GetSphere();
        return true;
    }
    s32 first = 0;
    const SphereCol_Z* named = static_cast<const Lod_Z*>(object)->ItSphere(first, Name_Z("COLLECT"));
    // The centre is added to the node's world translation as it stands: the node's rotation and
    // scale don't act on this sphere.
    if (named) sphere = {moved->GetWorldTranslation() + named->Shape.Centre, named->Shape.Radius};
    return named != nullptr;
}

// ---- A step --------------------------------------------------------------------------------------------------------

void ObjectMove_Z::ComputeNewPos(const Vec3f& previous, Vec3f& wanted, Vec3f& facing, f32 dt, s32 index) {
    // At a speed of (2, 0, 0) and a `dt` of 0.5, a node at (1, 0, 0) wants to go to (2, 0, 0).
    wanted = previous + speed * dt;
    facing = GetRot(index) * VEC3F_FRONT;
}

void ObjectMove_Z::UpdateCollision(SeadZone_Z& zone, const Vec3f& previous, Vec3f& wanted, Vec3f& faced, Vec3f& facing,
                                   f32 dt, s32 index) {
    if (HasFlag(MoverFlag::Volumes)) UpdateVolume(zone, false);
}

void ObjectMove_Z::Update(SeadZone_Z& zone, const Vec3f& previous, const Vec3f& wanted, const Vec3f& faced, f32 dt,
                          s32 index) {
    SetPos(wanted);
}

// ---- Volumes -------------------------------------------------------------------------------------------------------

static VolumeAgent_Z* FindVolumeAgent(const Node_ZHdl& node) {
    const Node_Z* volume = node.Get();
    Agent_Z* agent = volume ? volume->GetAgent().Get() : nullptr;
    // The class is checked before the cast, so a node whose agent is of another kind gives null,
    // like a node without an agent.
    return agent && agent->IsA(VolumeAgent_Z::GetClass()) ? static_cast<VolumeAgent_Z*>(agent) : nullptr;
}

/// The visitor's answer goes to the volume and to what hangs below it, but for other volumes.
static void AnswerAll(Agent_Z& visitor, VolumeAgent_Z& volume, s32 answer) {
    visitor.Send(answer, &volume, 0);
    visitor.RecurseMsg(volume.GetNode().Get(), answer, 0, 1 << COLLISIONVOL_Z, false);
}

// The volume registers the visitor first, then gets its message, and only then does the visitor's
// answer go out. The boxes of the volume can put their own message in place of the default.
static void Enter(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Entering(Agent_ZHdl(visitor.GetHandle()));
    s32 message = msg_entered_volume, answer;
    if (const CollisionVol_Z* boxes = volume.GetVolume()) boxes->GetInMessage(message);
    volume.Send(message, &visitor, 0);
    if (visitor.GetCollisionMessageIn(answer)) AnswerAll(visitor, volume, answer);
}

static void Leave(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Exiting(Agent_ZHdl(visitor.GetHandle()));
    s32 message = msg_left_volume, answer;
    if (const CollisionVol_Z* boxes = volume.GetVolume()) boxes->GetOutMessage(message);
    volume.Send(message, &visitor, 0);
    if (visitor.GetCollisionMessageOut(answer)) AnswerAll(visitor, volume, answer);
}

// Differs from Enter in the answer: it is sent only if the boxes have a message of their own, and
// it goes to the volume alone, not to what hangs below it.
static void BeInside(VolumeAgent_Z& volume, Agent_Z& visitor) {
    volume.Inside(Agent_ZHdl(visitor.GetHandle()));
    s32 message = msg_is_in_volume, answer;
    const CollisionVol_Z* boxes = volume.GetVolume();
    const bool hasMessage = boxes && boxes->GetInMessage(message);
    volume.Send(message, &visitor, 0);
    if (hasMessage && visitor.GetCollisionMessageIn(answer)) visitor.Send(answer, &volume, 0);
}

void ObjectMove_Z::UpdateVolume(SeadZone_Z& zone, bool initial) {
    const World_Z* world = node.IsValid() ? node.Get()->GetWorld() : nullptr;
    Agent_Z* visitor = agent.Get();
    Sphere_Z sphere;
    // Leaving here keeps the memory as it is, so no volume is told that the node has left.
    if (!world || !visitor || !GetSphere(sphere, SphereForVolumes)) return;
    ColLineResult_Z hits[MaxVolumes];
    // The sphere is swept one unit down. No more than `MaxVolumes` hits come back, which is also
    // what the memory can hold.
    const s32 nbHits = world->GetCollisions(zone, sphere, VEC3F_DOWN, 1, hits, MaxVolumes, ColKind::VolumeBoxes, 0);

    // The memory is up to date before anybody hears of it: an agent may reset the game.
    const auto isIn = [](const VolumeMemory& list, const Node_ZHdl& volume) {
        return std::ranges::find(list, volume) != list.end();
    };
    // The loops that send messages run over this copy and `touched`. A Reset during a message can
    // empty `volumes` without disturbing them.
    const VolumeMemory before = volumes;
    VolumeMemory touched;
    for (s32 i = 0; i < nbHits; ++i) touched.Add(Node_ZHdl(hits[i].Node->GetHandle()));
    volumes.Empty();
    // Volumes still touched keep their old order and new ones go behind them. If A, B, C were
    // remembered and C, D, A are touched, the first loop keeps A, C and the second adds D.
    for (const Node_ZHdl& volume : before)
        if (isIn(touched, volume)) volumes.Add(volume);
    for (const Node_ZHdl& volume : touched)
        if (!isIn(before, volume)) volumes.Add(volume);

    // Runs backwards, so the volume entered last hears first. All remembered volumes are told
    // before new ones, so a node that changes volumes leaves the old one before it enters the
    // next.
    for (s32 i = before.GetSize() - 1; i >= 0; --i) {
        VolumeAgent_Z* told = FindVolumeAgent(before[i]);
        if (!told) continue;
        if (isIn(touched, before[i]))
            told->Staying(agent);
        else
            Leave(*told, *visitor);
    }
    for (const Node_ZHdl& volume : touched) {
        VolumeAgent_Z* told = FindVolumeAgent(volume);
        if (!told) continue;
        // With `initial`, the memory isn't asked: a volume that was already remembered gets both
        // Staying and BeInside.
        if (initial)
            BeInside(*told, *visitor);
        else if (!isIn(before, volume))
            Enter(*told, *visitor);
    }
}

// For callers that have no zone at hand: a temporary one is filled for this query.
void ObjectMove_Z::UpdateCollisionVolume(const World_Z& world, bool initial) {
    WorldZone_Z zone(world);
    UpdateVolume(zone, initial);
}
