/*
 * Gives movers access to their node: where it is, which spheres it collides with, what its parent
 * is and where it started. The node is held by a handle and looked up again when needed, so a
 * mover can outlive its node and then answers with neutral values. SetNodeObject must come first,
 * since it also fetches the agent and records the starting place, to which Reset returns. The
 * setters of position write to the node alone, while ResetPosAndRot and RestoreStartingPos also
 * update its world data. ParentLink and ChangeLink both change the parent through Rehang.
 */
#include "ObjectMove_Z.h"
#include "Lod_Z.h"
#include "World_Z.h"

void ObjectMove_Z::LimitSpeed(Vec3f& velocity) {
    // Comparing squares saves a root and keeps a zero vector away from the division. A speed of
    // 250 is scaled by 100 / 250 = 0.4, which keeps its direction.
    if (velocity.GetNorm2() > MaxSpeed * MaxSpeed) velocity *= MaxSpeed / velocity.GetNorm();
}

// ---- Lifecycle

void ObjectMove_Z::Reset() {
    RestoreStartingPos();
    speed = acceleration = VEC3F_NULL;
    turn = QUAT_NULL;
    flags = (flags & (MoverFlag::Character | MoverFlag::Player)) | DefaultFlags;
    extraExclude = 0;
    shadowHeight = -1;
    ignoredNode = way.track = way.target = {};
    owner = {};
    volumes.Empty();
}

// ---- What it moves

void ObjectMove_Z::SetNodeObject(const Node_ZHdl& moved) {
    // An empty handle takes the node away but leaves the old agent and starting place.
    node = moved;
    const Node_Z* given = node.Get();
    if (!given) return;
    agent = given->GetAgent();
    StoreStartingPos();
}

Node_Z* ObjectMove_Z::NodeOf(const ObjectMove_ZHdl& handle) {
    const ObjectMove_Z* mover = handle.Get();
    return mover ? mover->GetNode().Get() : nullptr;
}

World_Z* ObjectMove_Z::GetWorld() const {
    const Node_Z* moved = GetNode().Get();
    return moved ? moved->GetWorld() : nullptr;
}

static bool GetNamedSphere(Sphere_Z& sphere, MoverSphere_Z kind, Node_Z& node, Lod_Z& lod) {
    // Indexed by MoverSphere_Z, so the order must match the enum. The empty entry belongs to
    // ShadowSphere, which is answered before the lookup.
    static constexpr Name_Z Names[] = {Name_Z("DURL"), Name_Z("DUR_ADD"), Name_Z("COLLECT"), {}, Name_Z("STRENGTH")};
    if (kind == ShadowSphere) return lod.GetWorldShadowSphere(&node, sphere);
    s32 first = 0;
    const SphereCol_Z* named = kind < std::size(Names) ? lod.ItSphere(first, Names[kind]) : nullptr;
    if (!named) return false;

    const Sphere_Z& shape = named->Shape;
    const f32 scale = node.GetWorldScale();
    // Only the strength sphere turns with the node, and the reach ignores the scale. For a node at
    // (10, 0, 0) with scale 1.5, a shape centred on (1, 2, 0) with radius 0.5 becomes a reach at
    // (11, 2, 0) with radius 0.5, but a body at (10, 3, 0) with radius 0.75.
    if (kind == StrengthSphere)
        sphere = node.GetWorldMatrix() * shape;
    else if (kind == ReachSphere)
        sphere = {node.GetWorldTranslation() + shape.Centre, shape.Radius};
    else // right above the node's origin, so that the body stays in place when the node turns
        sphere = {node.GetWorldTranslation() + VEC3F_UP * (shape.Centre.y * scale), shape.Radius * scale};
    return true;
}

bool ObjectMove_Z::GetSphere(Sphere_Z& sphere, MoverSphere_Z kind) const {
    Node_Z* moved = GetNode().Get();
    Object_Z* object = moved ? moved->GetObject() : nullptr;
    if (!object) return false;
    // An object with levels of detail that lacks the named sphere gives false; its bounding sphere
    // doesn't stand in.
    if (Lod_Z* lod = Lod_Z::Of(moved)) return GetNamedSphere(sphere, kind, *moved, *lod);
    sphere = moved->GetWorldMatrix() * object->GetSphere();
    return true;
}

bool ObjectMove_Z::IsNodeFlag(u32 bits) const {
    const Node_Z* moved = GetNode().Get();
    return moved && moved->HasFlag(bits);
}

void ObjectMove_Z::EnableNodeFlag(u32 bits) {
    if (Node_Z* moved = GetNode().Get()) moved->EnableFlag(bits);
}

void ObjectMove_Z::DisableNodeFlag(u32 bits) {
    if (Node_Z* moved = GetNode().Get()) moved->DisableFlag(bits);
}

// ---- Its place in the world

Vec3f ObjectMove_Z::GetPos() const {
    const Node_Z* moved = GetNode().Get();
    return moved ? moved->GetWorldTranslation() : VEC3F_NULL;
}

Quat ObjectMove_Z::GetRot() const {
    const Node_Z* moved = GetNode().Get();
    return moved ? moved->GetWorldRotation() : QUAT_NULL;
}

f32 ObjectMove_Z::GetScale() const {
    const Node_Z* moved = GetNode().Get();
    return moved ? moved->GetWorldScale() : 1;
}

void ObjectMove_Z::SetPos(const Vec3f& position) {
    if (Node_Z* moved = GetNode().Get()) moved->SetFromWorldTrans(position);
}

void ObjectMove_Z::SetPosAndRot(const Vec3f& position, const Quat& rotation) {
    if (Node_Z* moved = GetNode().Get()) moved->SetFromWorldTransRot(position, rotation);
}

void ObjectMove_Z::SetPosAndScale(const Vec3f& position, f32 scale) {
    if (Node_Z* moved = GetNode().Get()) moved->SetFromWorldTransScale(position, scale);
}

void ObjectMove_Z::SetPosRotAndScale(const Vec3f& position, const Quat& rotation, f32 scale) {
    if (Node_Z* moved = GetNode().Get()) moved->SetFromWorldTransRotScale(position, rotation, scale);
}

void ObjectMove_Z::ResetPosAndRot(const Vec3f& position, const Quat& rotation) {
    SetPosAndRot(position, rotation);
    UpdateNode();
}

void ObjectMove_Z::UpdateNode() const {
    if (Node_Z* moved = GetNode().Get()) moved->Update();
}

// ---- Where it started, and its parent

void ObjectMove_Z::StoreStartingPos() {
    const Node_Z* moved = GetNode().Get();
    if (!moved) return;
    const Node_Z* parent = moved->GetParent();
    // These values are relative to the parent. If there is none, RestoreStartingPos won't move the
    // node.
    start = {moved->GetTranslation(), moved->GetRotation(), moved->GetScale(),
             parent ? Node_ZHdl(parent->GetHandle()) : Node_ZHdl()};
}

void ObjectMove_Z::RestoreStartingPos() {
    speed = VEC3F_NULL;
    Node_Z* moved = GetNode().Get();
    // The parent has to be back first, because the stored values are in its space.
    if (!moved || !ParentLink()) return;
    moved->SetTranslation(start.translation);
    moved->SetRotation(start.rotation);
    moved->SetScale(start.scale);
    moved->Changed();
    moved->Update();
}

/// Moves a node with its subtree to another parent. The node's place in the world stays the same.
static void Rehang(Node_Z& node, Node_Z& parent) {
    const Node_ZHdl handle(node.GetHandle());
    if (&parent == &node || parent.IsSon(handle)) return;
    node.Remove(true, false);
    parent.AddSon(handle, true);
}

bool ObjectMove_Z::ParentLink() {
    Node_Z* moved = GetNode().Get();
    Node_Z* parent = start.parent.Get();
    if (!moved || !parent) return false;
    // Calls Rehang directly, so NodeFlag::LinksFixed doesn't hold back the return to the first
    // parent.
    if (moved->GetParent() != parent) Rehang(*moved, *parent);
    return true;
}

void ObjectMove_Z::ChangeLink(const Node_ZHdl& handle, Node_Z* parent, bool update) {
    Node_Z* moved = handle.Get();
    if (!moved || !parent || moved->HasFlag(NodeFlag::LinksFixed)) return;
    Rehang(*moved, *parent);
    if (update) moved->Update();
}

void ObjectMove_Z::FatherUnLinked() {
    // The root takes over as parent, so that the node no longer hangs from the part that goes
    // away.
    if (Node_Z* moved = GetNode().Get()) ChangeLink(GetNode(), moved->GetRoot().Get(), true);
    acceleration = VEC3F_UP * ThrowGravity;
}
