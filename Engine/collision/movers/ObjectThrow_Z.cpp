/*
 * Keeps the two-way link between a carrier and its load, and turns a mover's node. SetCarrying on
 * the carrier is the way in: it lets go of the old load, then takes the new one, and the load's
 * SetCarrier answers. While the link holds, the load's task flags are parked, and the partners'
 * nodes are out of collision from DisableCollision to RestoreCollision, so those two calls belong
 * in pairs. SlerpToUp only sets a goal; Place turns the node towards it in later steps.
 */
#include "ObjectThrow_Z.h"
#include "Agent_Z.h"
#include "Lod_Z.h"
#include "ParkedCollision.h"
#include "Skel_Z.h"

// ---- Lifecycle

void ObjectThrow_Z::Init() {
    ObjectMove_Z::Init();
    EnableFlag(ThrowFlags);
}

void ObjectThrow_Z::Reset() {
    SetCarrier({});
    ObjectMove_Z::Reset();
    EnableFlag(ThrowFlags);
    // This call is virtual. With `force`, a character that hangs from an edge drops its grip
    // instead of trying to climb.
    EndCollisionNode(true);
    EnableNodeFlag(NodeFlag::Collides);
    if (const Node_Z* moved = GetNode().Get(); moved && moved->GetObjectDatas())
        moved->GetObjectDatas()->UnHideObject(-1);
    TakeNodeRotation();
    thrower = target = {};
    floorFactor = wallFactor = 0;
    nbBounces = 0;
}

void ObjectThrow_Z::SetNodeObject(const Node_ZHdl& moved) {
    ObjectMove_Z::SetNodeObject(moved);
    TakeNodeRotation();
    const Node_Z* given = moved.Get();
    const Object_Z* shown = given ? given->GetObject() : nullptr;
    object = shown ? Object_ZHdl(shown->GetHandle()) : Object_ZHdl();
    const Skel_Z* bones = given && given->HasFlag(NodeFlag::HasSkeleton) ? Skel_Z::Of(given) : nullptr;
    skeleton = bones ? Handle_Z<Skel_Z>(bones->GetHandle()) : Handle_Z<Skel_Z>();
}

Lod_Z* ObjectThrow_Z::GetLod() const {
    Object_Z* shown = object.Get();
    return shown && shown->GetGeometryType() == LOD_Z ? static_cast<Lod_Z*>(shown) : nullptr;
}

void ObjectThrow_Z::UnHideMesh(const Name_Z& part) {
    if (Skel_Z* bones = skeleton.Get()) bones->UnhideObjectNamed(part, true);
}

// ---- How it stands

void ObjectThrow_Z::SetOrientation(const Quat& rotation) {
    // With equal rotations and the time at its end, Place returns early and leaves the node's
    // rotation alone.
    orientation = targetOrientation = rotation;
    orientationTime = TurnTime;
}

void ObjectThrow_Z::TakeNodeRotation() {
    const Node_Z* moved = GetNode().Get();
    SetOrientation(moved ? moved->GetRotation() : QUAT_NULL);
}

void ObjectThrow_Z::SlerpToUp(const Vec3f& up) {
    const Node_Z* moved = GetNode().Get();
    if (!moved) return;
    const Quat& now = moved->GetWorldRotation();
    targetOrientation = Quat(now * VEC3F_UP, up) * now;
    // Place sets the rotation in the parent's space, so the parent's own turn is taken out here;
    // otherwise it would count twice.
    if (const Node_Z* parent = moved->GetParent())
        targetOrientation = parent->GetWorldRotation().Conjugate() * targetOrientation;
    targetOrientation.Normalize();
    orientation = moved->GetRotation();
    orientationTime = 0;
}

void ObjectThrow_Z::Place(const MoveStep_Z& step, f32 dt) {
    SetPos(step.wanted);
    Node_Z* moved = GetNode().Get();
    if (!moved || orientationTime >= TurnTime) return;
    // Each step goes on from the last result, so the fraction applies to the turn that is still
    // left. With a `dt` of 0.05, the fractions are 0, 0.25, 0.5 and 0.75.
    orientation = Slerp(orientation, targetOrientation, orientationTime / TurnTime);
    orientation.Normalize();
    moved->SetRotation(orientation);
    orientationTime += dt;
}

// ---- Carrying

/// The tasks that a carrier takes over from its load. `own` is the load's flag for the task. While the load is carried,
/// it has the flag `parked` instead.
static constexpr struct {
    u64 own, parked;
} Duties[] = {
    {MoverFlag::Shadow, MoverFlag::ParkedShadow},
    {MoverFlag::GroundKind, MoverFlag::ParkedGroundKind},
    {MoverFlag::Volumes, MoverFlag::ParkedVolumes},
};

/// The first value of `carryTime`: it must stay below 0 until the load is placed for the first time.
static constexpr f32 NotYetPlaced = -10;

// Afterwards `to` is set only if `from` was. A load without Shadow thus has neither Shadow nor
// ParkedShadow while it is carried, and gets no Shadow when it is let go.
static void MoveFlag(ObjectMove_Z& mover, u64 from, u64 to) {
    const bool wasSet = mover.HasFlag(from);
    mover.DisableFlag(from | to);
    if (wasSet) mover.EnableFlag(to);
}

void ObjectThrow_Z::SetCarrier(ObjectThrow_ZHdl newCarrier) {
    // The handle is cleared before the call, because the former carrier's LetGo calls
    // SetCarrier({}) on this object again. That inner call then finds no carrier and the recursion
    // ends.
    if (ObjectThrow_Z* former = std::exchange(carrier, {}).Get()) former->SetCarrying({});
    // Only a new carrier stops the motion. Leaving a carrier keeps the speed, so a throw isn't
    // cancelled when the thrower lets go.
    if (newCarrier.IsValid()) {
        speed = acceleration = VEC3F_NULL;
        DisableFlag(MoverFlag::Thrown);
    }
    DisableFlag(MoverFlag::InHand);
    carrier = newCarrier;
}

void ObjectThrow_Z::SetCarrying(ObjectThrow_ZHdl load) {
    LetGo();
    if (ObjectThrow_Z* taken = load.Get()) Take(*taken);
}

void ObjectThrow_Z::LetGo() {
    ObjectThrow_Z* load = std::exchange(carried, {}).Get();
    if (!load) return;
    if (const Agent_Z* sender = load->GetAgent().Get()) sender->Send(msg_let_go, GetAgent().Get());
    for (const auto& duty : Duties) MoveFlag(*load, duty.parked, duty.own);
    EndOwnerNoCollision();
    load->SetCarrier({});
}

void ObjectThrow_Z::Take(ObjectThrow_Z& load) {
    // Take the load away from an animated parent, which would go on moving it.
    Node_Z* moved = load.GetNode().Get();
    if (const Node_Z* parent = moved ? moved->GetParent() : nullptr; parent && parent->HasFlag(NodeFlag::Animated))
        ChangeLink(load.GetNode(), moved->GetRoot().Get(), true);

    // Do this first: a former carrier gives the load its flags back.
    load.SetCarrier(ObjectThrow_ZHdl(GetHandle()));
    for (const auto& duty : Duties) MoveFlag(load, duty.own, duty.parked);
    carried = ObjectThrow_ZHdl(load.GetHandle());
    carryTime = NotYetPlaced;
}

void ObjectThrow_Z::DisableCollision(f32 dt) {
    ObjectMove_Z::DisableCollision(dt);
    const auto nodeOf = [](const ObjectThrow_Z* mover) { return mover ? mover->GetNode() : Node_ZHdl(); };
    parked[0] = nodeOf(carrier.Get());
    parked[1] = nodeOf(carried.Get());
    for (const Node_ZHdl& partner : parked) ParkCollision(partner.Get());
    // A call with a `dt` of 0, as for climbing an edge, parks the nodes without advancing the
    // carrying time.
    if (carried.IsValid()) carryTime += dt;
}

// The walk covers loads that carry loads themselves, and stops if the chain leads back to this
// mover.
void ObjectThrow_Z::RestoreCollision(SeadZone_Z& zone) {
    // A load that is carried doesn't look for volumes in its own step, so do it here.
    for (ObjectThrow_Z* load = carried.Get(); load && load != this; load = load->carried.Get())
        if (load->HasFlag(MoverFlag::ParkedVolumes)) load->UpdateVolume(zone, false);
    ObjectMove_Z::RestoreCollision(zone);
    for (const Node_ZHdl& partner : parked) UnparkCollision(partner.Get());
}
