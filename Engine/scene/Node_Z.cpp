/*
 * Keeps the node tree linked correctly while nodes are added, removed, copied, searched, hidden
 * and destroyed. Structural changes go through LinkSon and Unlink, which also keep the list of
 * changed children in step, so pending updates follow a node to its new parent. Searches and
 * recursive operations share one walk, GetFollowing, whose end node decides whether later siblings
 * are included. A node's worldId links it to the grids: it has to stay set until the node has left
 * them. New places and objects are only marked as changed here; the next update computes the world
 * data and enters the grids.
 */
#include "Node_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "Log_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "NameText_Z.h"
#include "UserDefine_Z.h"
#include "WorldManager_Z.h"
#include "World_Z.h"

// ---- Lifecycle

Node_Z::Node_Z() : flags(NodeFlag::Collides), worldMatrixId(gData.MatrixBuffer->GetNewMatrix()) {
    worldMatrix = gData.MatrixBuffer->GetMatrix(worldMatrixId);
    worldRotation.GetMatrix(worldRotationMatrix);
    // The stale flags start clear, so the getters return both inverses as they are set here.
    inverseWorldMatrix = Mat4x4::Identity();
    inverseRotationMatrix = worldRotationMatrix;
}

// The grids are left first, while worldId still leads to the world. Each Unlink moves headSon on
// to the next child, which ends the loop. The children are detached, not deleted.
Node_Z::~Node_Z() {
    UnRef();
    while (headSon) headSon->Unlink();
    Unlink();
    gData.MatrixBuffer->RemoveMatrix(worldMatrixId);
}

bool Node_Z::MarkOwn() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    if (object) object->MarkHandles();
    if (objectDatas) objectDatas->MarkHandles();
    if (userDefine) userDefine->MarkHandles();
    if (light) light->MarkHandles();
    if (fog) fog->MarkHandles();
    MarkLink(agent);
    radiosityLink.MarkHandles();
    spareLink.MarkHandles();
    return true;
}

/// Marks the node, its later siblings and all their descendants as in use, so that they aren't deleted. False when the
/// node was marked already.
bool Node_Z::MarkHandles() {
    if (!MarkOwn()) return false;
    // Ending at the parent instead of at this node brings the later siblings into the walk.
    const Node_Z* end = parent;
    for (Node_Z* node = GetFollowing(end); node;) {
        // If P has the children A, B and C, and B is already marked, a walk from A stops at B. A
        // walk that started at P goes on with P's next sibling.
        if (node->MarkOwn())
            node = node->GetFollowing(end);
        else // marked already, and so are its descendants and its later siblings
            node = node->parent == end ? nullptr : node->parent->GetFollowingSons(end);
    }
    return true;
}

// ---- The tree

Node_ZHdl Node_Z::GetRoot() {
    Node_Z* root = this;
    while (root->parent) root = root->parent;
    return Node_ZHdl(root->GetHandle());
}

// A node isn't its own ancestor. A null handle gives false, because the loop ends before it could
// compare with null.
bool Node_Z::IsSon(const Node_ZHdl& ancestor) const {
    const Node_Z* wanted = ancestor.Get();
    for (const Node_Z* node = parent; node; node = node->parent)
        if (node == wanted) return true;
    return false;
}

s32 Node_Z::CountLevels() const {
    s32 below = 0;
    for (const Node_Z* son = headSon; son; son = son->next) below = Max(below, son->CountLevels());
    return 1 + below;
}

void Node_Z::LinkSon(Node_Z* son) {
    son->parent = this;
    son->next = headSon;
    if (headSon) headSon->previous = son;
    headSon = son;
    // Changes made while the son had no parent are only in its flags, as ReportChange had no list
    // to enter it in. Without this call, updates from above would miss them.
    if (son->HasFlag(NeedsUpdate)) son->ReportChange();
}

void Node_Z::Unlink() {
    if (!parent) return;
    // Otherwise the old parent's next update would still reach this node through its list of
    // changed children.
    ForgetChange();
    (previous ? previous->next : parent->headSon) = next;
    if (next) next->previous = previous;
    parent = previous = nullptr;
    next = nullptr;
}

void Node_Z::AddSon(const Node_ZHdl& handle, bool keepWorld) {
    CHECK_Z(!gData.ClassMgr->IsAsynchDelHandle(GetHandle()), "Node_Z::AddSon during ASynchCheckHandles");
    Node_Z* son = handle.Get();
    if (!son || !CHECK_Z(son != this && !IsSon(handle), "a node can't be its own ancestor")) return;
    if (!CHECK_Z(!son->parent, "a son must be removed from its parent first")) son->Remove(true, false);
    // Becomes the number of ancestors of the deepest node in the son's subtree. A leaf added to a
    // child of the root gives 1 + 1 = 2.
    s32 depth = son->CountLevels();
    for (const Node_Z* ancestor = parent; ancestor; ancestor = ancestor->parent) ++depth;
    if (depth > MaxDepth) return LogLine("node %s: nested too deep and left out", NameText(son->GetName()));

    // Done before linking: a son without parent and siblings limits the walk to its own subtree.
    // Afterwards, it would also visit the other children of this node.
    son->SetWorldId(worldId);
    LinkSon(son);
    if (keepWorld) {
        Mat4x4 local = GetInverseWorldMatrix() * *son->worldMatrix;
        son->translation = local.GetTranslation();
        son->rotation = worldRotation.Conjugate() * son->worldRotation;
        // Row 0 is the scaled X axis, so its length is the scale. With a parent at world scale 2
        // and a son at 6, the length is 3, and worldScale becomes 3 * 2 = 6 again.
        son->scale = local.Row(0).GetNorm();
        son->worldScale = son->scale * worldScale;
        son->inverseWorldScale = 1.0f / son->worldScale;
    }
    son->Changed();
}

void Node_Z::Remove(bool withSons, bool keepRef) {
    if (!parent) return;
    CHECK_Z(!gData.ClassMgr->IsAsynchDelHandle(GetHandle()), "Node_Z::Remove during ASynchCheckHandles");
    if (!withSons) {
        // AddSon puts each child first in the parent's list. Going from last to first keeps their order.
        Node_Z* son = headSon;
        while (son && son->next) son = son->next;
        while (son) {
            // Read before Remove, which clears the link.
            Node_Z* before = son->previous;
            son->Remove(true, keepRef);
            parent->AddSon(Node_ZHdl(son->GetHandle()), true);
            son = before;
        }
    }

    // Without a parent, local and world place are the same, so the world data of the last update
    // becomes the local place.
    translation = worldMatrix->GetTranslation();
    rotation = worldRotation;
    // Measured from the matrix, because OverrideWorldMatrix can change that without changing
    // worldScale.
    scale = worldScale = worldMatrix->Row(0).GetNorm();
    inverseWorldScale = 1.0f / worldScale;
    Unlink();
    Changed();
    for (Node_Z* node = this; node; node = node->GetFollowing(this)) node->LeaveWorld(keepRef);
}

void Node_Z::LeaveWorld(bool keepRef) {
    if (keepRef)
        UnRefKeepRef(true);
    else
        UnRef();
    // Must come last, since UnRef and UnRefKeepRef find the world through this id.
    worldId = -1;
}

// Writes only the ids. Grid entries don't move, so the nodes must have left the grids of another
// world before.
void Node_Z::SetWorldId(s16 id) {
    for (Node_Z* node = this; node; node = node->GetFollowing(parent)) node->worldId = id;
}

// ---- Searches

Node_Z* Node_Z::GetFollowingSons(const Node_Z* top) const {
    // Climbs until a node has a next sibling. If top has the children B and C, the last descendant
    // of B leads to C, and C leads to top, which ends the walk before top's own siblings. A null
    // top lets it climb past the root.
    for (const Node_Z* node = this; node && node != top; node = node->parent)
        if (node->next) return node->next;
    return nullptr;
}

template <class Matches>
Node_ZHdl Node_Z::FindFirst(bool brothers, Matches matches) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers)))
        if (matches(*node)) return Node_ZHdl(node->GetHandle());
    return {};
}

Node_ZHdl Node_Z::GetByName(const Name_Z& name, bool brothers) {
    return FindFirst(brothers, [&](const Node_Z& node) { return node.GetName() == name; });
}

Node_ZHdl Node_Z::GetByObjectName(const Name_Z& name, bool brothers) {
    return FindFirst(brothers, [&](const Node_Z& node) { return node.object && node.object->GetName() == name; });
}

void Node_Z::GetByObjectType(NodeArray& out, GeometryType_Z type) {
    for (Node_Z* node = this; node; node = node->GetFollowing(this))
        if (node->object && node->object->GetGeometryType() == type) out.Add(Node_ZHdl(node->GetHandle()));
}

void Node_Z::GetNodesFromFlag(NodeArray& out, u32 with, u32 without, bool brothers) {
    // A `with` of 0 finds nothing, and a `without` of 0 excludes nothing.
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers)))
        if (node->HasFlag(with) && !node->HasFlag(without)) out.Add(Node_ZHdl(node->GetHandle()));
}

void Node_Z::GetAllSons(NodeArray& out, bool brothers) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers))) out.Add(Node_ZHdl(node->GetHandle()));
}

s32 Node_Z::GetSonsCount(bool brothers) const {
    s32 count = 0;
    for (const Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers))) ++count;
    return count;
}

// ---- Flags

void Node_Z::EnableFlag(u32 bits, bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) node->EnableFlag(bits);
}

void Node_Z::DisableFlag(u32 bits, bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) node->DisableFlag(bits);
}

// ---- The object that it shows

Object_Z* Node_Z::UseObject() const { return object ? Object_ZHdl(object->GetHandle()).Get() : nullptr; }

void Node_Z::SetObject(Object_Z* shown) {
    // Ref ignores a node without an object, so the next update wouldn't take the node out of its
    // cells.
    if (!shown) UnRef();
    object = shown;
    Changed();
}

Node_ZHdl Node_Z::Clone(bool ownData) {
    Node_ZHdl handle(gData.ClassMgr->NewObject(Name_Z("Node_Z"), gData.ClassMgr->GetHandleName(GetHandle())));
    Node_Z* copy = handle.Get();
    if (!copy) return {};
    // Flags that the copy doesn't get.
    constexpr u32 Own = NeedsUpdate | NodeFlag::SharesData | NodeFlag::InZone | NodeFlag::ZoneMark;
    // The inverses aren't copied, so they are marked for computing on first use.
    copy->flags = (flags & ~Own) | NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
    copy->light = light;
    copy->fog = fog;
    copy->translation = translation;
    copy->rotation = rotation;
    copy->scale = scale;
    // The copied world data serves until the next update, which SetObject requests through
    // Changed.
    copy->worldRotation = worldRotation;
    copy->worldRotationMatrix = worldRotationMatrix;
    *copy->worldMatrix = *worldMatrix;
    copy->defaultColor = defaultColor;
    copy->SetObject(object);
    // BuildNonShared needs the object and the default colour, so both are set before. Otherwise,
    // copy and original point to the same data.
    if (ownData)
        copy->BuildNonShared();
    else
        copy->objectDatas = objectDatas;
    return handle;
}

Node_ZHdl Node_Z::CloneTree() {
    const Node_ZHdl handle = Clone(true);
    Node_Z* copy = handle.Get();
    if (!copy) return {};
    // AddSon puts each new child first, so copy them from last to first.
    Node_Z* son = headSon;
    while (son && son->next) son = son->next;
    // The local places are kept as they are, relative to the copied parent. A child that couldn't
    // be copied gives a null handle, which AddSon ignores, so its whole branch is left out.
    for (; son; son = son->previous) copy->AddSon(son->CloneTree(), false);
    return handle;
}

void Node_Z::BuildNonShared() {
    if (!object || objectDatas || HasFlag(NodeFlag::SharesData)) return;
    ObjectDatas_Z* defaults = object->GetDefaultDatas().Get();
    if (!defaults) return;
    ObjectDatas_ZHdl copy = defaults->Clone(Object_ZHdl(object->GetHandle()));
    objectDatas = copy.Get();
    // Without default data or a copy, objectDatas stays null, and a later call tries again.
    if (!objectDatas) return;
    CHECK_Z(gData.ClassMgr->GetClassName(copy) == gData.ClassMgr->GetClassName(defaults->GetHandle()),
            "a copy must have its original's class");
    objectDatas->SetDfltColor(defaultColor);
    object->UpdateObject(this, objectDatas);
    objectDatas->UpdatePointers(object);
}

// ---- Visibility and grids

World_Z* Node_Z::GetWorld() const {
    return worldId >= 0 && gData.WorldMgr ? gData.WorldMgr->GetWorld(worldId) : nullptr;
}

void Node_Z::Hide(bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) {
        // Skips only this node; the walk still goes down to its children, which may be visible.
        if (node->HasFlag(NodeFlag::Hidden)) continue;
        node->UnRef();
        node->EnableFlag(NodeFlag::Hidden);
    }
}

void Node_Z::UnHide(bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) {
        if (!node->HasFlag(NodeFlag::Hidden)) continue;
        // Cleared first, because Ref does nothing for a hidden node. The node is back in the grids
        // at once, without waiting for an update.
        node->DisableFlag(NodeFlag::Hidden);
        node->Ref(node->GetWorld(), node->object);
    }
}

void Node_Z::HideSons() {
    for (Node_Z* son = headSon; son; son = son->next) son->Hide(true);
}

// The flags only prevent entering. A node that is already in a grid stays there until UnRef.
void Node_Z::Ref(World_Z* world, Object_Z* shown) {
    if (!world || !shown || HasFlag(NodeFlag::Hidden)) return;
    if (!HasFlag(NodeFlag::NoDrawGrid) && !shown->HasFlag(ObjectFlag::NoDrawGrid))
        world->GetDrawGrid().Ref(this, drawPlace);
    if (!HasFlag(NodeFlag::NoCollisionGrid) && !shown->HasFlag(ObjectFlag::NoCollisionGrid))
        world->GetCollisionGrid().Ref(this, collisionPlace);
}

void Node_Z::UnRef() {
    World_Z* world = GetWorld();
    if (!world) return;
    world->GetDrawGrid().UnRef(this, drawPlace);
    world->GetCollisionGrid().UnRef(this, collisionPlace);
}

void Node_Z::UnRefKeepRef(bool removeFromWorld) {
    // Saved here and put back at the end, so that leaving the grids and the world can't lose them.
    // The list heads aren't restored, as the entries are gone.
    const u32 zones = occluderZones;
    const Rect_Z drawCells = drawPlace.cells, collisionCells = collisionPlace.cells;
    UnRef();
    World_Z* world = removeFromWorld ? GetWorld() : nullptr;
    if (world) world->UnRef(Node_ZHdl(GetHandle()));
    occluderZones = zones;
    drawPlace.cells = drawCells;
    collisionPlace.cells = collisionCells;
}
