// One step of a plain mover, and what it hits on the way.
#include "ABC_Message_Engine.h"
#include "AnimatedAgent_Z.h"
#include "ObjectMove_Z.h"
#include "ParkedCollision.h"
#include "PlayAnim_Z.h"
#include "QueryMasks.h"
#include "World_Z.h"

void ObjectMove_Z::ComputeNewPos(MoveStep_Z& step, f32 dt) {
    DisableFlag(MoverFlag::PerStep);
    if (HasFlag(MoverFlag::Goes)) {
        ComputeGotoPos(step, dt);
        return;
    }
    step.wanted = step.previous + speed * dt;
    step.facing = GetRot() * VEC3F_FRONT;
}

// RestoreCollision undoes this by reading `ignoredNode` and `owner` again. Code that changes
// either of them during a step must therefore put the old node back itself, as EndOwnerNoCollision
// does, or that node stays out of collision.
void ObjectMove_Z::DisableCollision(f32 dt) {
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

void ObjectMove_Z::UpdateCollision(SeadZone_Z& zone, MoveStep_Z& step, f32 dt) {
    // Snapping comes first because it may change `step.wanted`, which the depth and the parting
    // from the owner then read.
    if (HasFlag(MoverFlag::SnapsToGround)) SnapToGround(zone, step);
    EndUpdateCollision(zone, step, step.previous);
}

void ObjectMove_Z::EndUpdateCollision(SeadZone_Z& zone, const MoveStep_Z& step, const Vec3f& start) {
    if (HasFlag(MoverFlag::PushesBones)) UpdateDynamic(zone, step);
    if (HasFlag(MoverFlag::Volumes)) UpdateVolume(zone, false);
    if (HasFlag(MoverFlag::Depth)) UpdateDepth(zone, step.wanted);
    PartFromOwner(step);
}

void ObjectMove_Z::Place(const MoveStep_Z& step, f32 dt) { SetPos(step.wanted); }

/// Whether its body touches no solid wall, patch or thing. Meshes don't count.
bool ObjectMove_Z::IsFree(SeadZone_Z& zone) const {
    constexpr ColMasks InTheWay = ThingQuery.With(ColKind::Walls).Without(PrimitiveFlag::Liquid);
    const World_Z* world = GetWorld();
    Sphere_Z body;
    ColSphereResults contacts;
    // Without a world or a body sphere the answer is false, so a mover that is Stuck stays so.
    return world && GetSphere(body, BodySphere) && !world->GetCollisionSphere(zone, body, contacts, InTheWay);
}

void ObjectMove_Z::RestoreCollision(SeadZone_Z& zone) {
    // The other nodes must be back before IsFree runs, or it would miss them and report a free way
    // too early.
    UnparkCollision(ignoredNode.Get());
    UnparkCollision(NodeOf(owner));
    if (HasFlag(MoverFlag::Stuck) && IsFree(zone)) {
        // Cleared before sending, so that the agent can set the flag again while it handles the
        // message.
        DisableFlag(MoverFlag::Stuck);
        Send(msg_way_free, agent.Get());
    }
    // The mover's own node comes last, because IsFree could otherwise find the mover itself.
    UnparkCollision(GetNode().Get());
}

// ---- What it hits

bool ObjectMove_Z::UpdateCollisionLineFlag(const ColLineResult_Z& hit, const Vec3f& position) {
    UpdateCollisionMsg(hit.Node, Vec3f(hit.Point), hit.Flags);
    return true;
}

bool ObjectMove_Z::UpdateCollisionSphereFlag(const ColSphereResult_Z& contact, const Vec3f& position) {
    UpdateCollisionMsg(contact.Node, contact.Point, contact.Flags);
    return true;
}

void ObjectMove_Z::UpdateCollisionMsg(Node_Z* touched, const Vec3f& point, u64 hitFlags) {
    Agent_Z* driver = agent.Get();
    if (driver && !(hitFlags & PrimitiveFlag::Liquid)) driver->Send(msg_struck, driver);
}

void ObjectMove_Z::UpdateDynamic(SeadZone_Z& zone, const MoveStep_Z& step) {
    constexpr f32 Strength = 20, Spread = 1.3f;
    const World_Z* world = GetWorld();
    Sphere_Z sphere;
    if (!world || !GetSphere(sphere, StrengthSphere)) return;
    ColSphereResults contacts;
    world->GetCollisionSphere(zone, sphere, contacts, PushQuery);
    // The push grows with the distance covered in this step, but the radius sets a lower limit, so
    // a mover at rest still pushes. With a radius of 0.5, a step of 0.2 gives 20 * 0.5 = 10, and a
    // step of 2 gives 40.
    const f32 power = Strength * Max((step.wanted - step.previous).GetNorm(), sphere.Radius);
    for (const ColSphereResult_Z& contact : contacts) {
        const Agent_Z* touched = AgentOf(contact.Node);
        if (!touched || !touched->HasFlag(AgentFlag::Animated) || !touched->HasFlag(AgentFlag::IsAnimatedAgent)) return;
        if (PlayAnim_Z* player = static_cast<const AnimatedAgent_Z*>(touched)->GetPlayer().Get())
            player->AddSphericForce(sphere, power, Spread);
    }
}

// ---- Its owner

void ObjectMove_Z::EndOwnerNoCollision() {
    ObjectMove_Z* other = owner.Get();
    owner = {};
    if (!other) return;
    // During a step of this mover, the other's node is out of collision. RestoreCollision puts back the node of
    // `owner`, but `owner` is empty now. So put the node back here.
    UnparkCollision(other->GetNode().Get());
    other->owner = {};
}

void ObjectMove_Z::PartFromOwner(const MoveStep_Z& step) {
    const ObjectMove_Z* other = owner.Get();
    if (!other) return;
    if (UpdateRestoreNodeCollide(other->GetNode(), step, speed))
        EndOwnerNoCollision();
    else
        LimitSpeed(speed);
}

bool ObjectMove_Z::UpdateRestoreNodeCollide(const Node_ZHdl& handle, const MoveStep_Z& step, Vec3f& velocity) {
    Node_Z* other = handle.Get();
    Object_Z* object = other ? other->UseObject() : nullptr;
    Sphere_Z body;
    if (!object || !GetSphere(body, BodySphere)) return false;
    // GetSphere answers for the place before the step, so the sphere is shifted to where the step
    // leads.
    body.Centre += step.wanted - step.previous;
    ColSphereResults found, contacts;
    // The object is asked directly, since its node is out of collision during the step and a query
    // of the world wouldn't find it.
    object->GetCollisionSphere(other, other->GetObjectDatas(), body, found, ThingQuery);
    World_Z::FilterSphereResult(body, found, contacts);
    if (contacts.GetSize() == 0) return true;

    const ColSphereResult_Z& contact = contacts[0];
    // Leaving takes a velocity along the contact's normal and enough horizontal motion. Even then
    // the answer is false: the two count as parted only when no contact is left.
    const bool leaves = velocity * contact.Normal > 0 && velocity.x * velocity.x + velocity.z * velocity.z >= NoLength;
    if (!leaves) velocity += contact.Normal * (2 * (contact.Dist < 0 ? body.Radius - contact.Dist : contact.Dist));
    return false;
}
