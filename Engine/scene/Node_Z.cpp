#include "Node_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "HFog_Z.h"
#include "Light_Z.h"
#include "Log_Z.h"
#include "Mat4x4Buffer_Z.h"
#include "UserDefine_Z.h"
#include "WorldManager_Z.h"
#include "World_Z.h"
#include <utility>

// ---- Life ----------------------------------------------------------------------------------------------------------

Node_Z::Node_Z() : flags(NodeFlag::Collides), worldMatrixId(gData.MatrixBuffer->GetNewMatrix()) {
    worldMatrix = gData.MatrixBuffer->GetMatrix(worldMatrixId);
    worldRotation.GetMatrix(worldRotationMatrix);
    inverseWorldMatrix = Mat4x4::Identity();
    inverseRotationMatrix = worldRotationMatrix;
}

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
    linkA.MarkHandles();
    linkB.MarkHandles();
    return true;
}

/// Marks the subtree and the brothers that follow with theirs.
bool Node_Z::MarkHandles() {
    if (!MarkOwn()) return false;
    const Node_Z* end = parent;
    for (Node_Z* node = GetFollowing(end); node;) {
        if (node->MarkOwn())
            node = node->GetFollowing(end);
        else // so are its sons and the brothers behind it
            node = node->parent == end ? nullptr : node->parent->GetFollowingSons(end);
    }
    return true;
}

// ---- The record ----------------------------------------------------------------------------------------------------

static Mat3x3 LoadRotationRows(DataReader_Z& in) {
    Mat3x3 rows;
    for (f32(&row)[3] : rows.m) {
        for (f32& value : row) value = in.F32();
        in.Skip(4);
    }
    return rows;
}

static Rect_Z LoadCells(DataReader_Z& in) {
    Rect_Z cells;
    for (s16* side : {&cells.x0, &cells.z0, &cells.x1, &cells.z1}) *side = in.S16();
    return cells;
}

/// links: parent, first son, previous and next brother, object, user define, A, B
/// inverse world matrix; rows of the world rotation and of its inverse, one unused word behind each
/// world rotation, translation, flags, rotation, scale, world scale, its inverse, occluder zones
/// default colour, world sphere, cells in the draw grid, cells in the collision grid
/// world matrix, first entries in the collision and the draw grid, world id, sound distances: near, far
void Node_Z::Load(DataReader_Z& in) {
    if (in.Left() < FileSize) return in.Fail("shorter than a node");
    in.Skip(4); // the parent, and below the previous brother, follow from the links forward
    headSon.Load(in);
    in.Skip(4);
    next.Load(in);
    object.Load(in);
    userDefine.Load(in);
    linkA.Load(in);
    linkB.Load(in);

    inverseWorldMatrix = in.M44();
    worldRotationMatrix = LoadRotationRows(in);
    inverseRotationMatrix = LoadRotationRows(in);
    worldRotation = in.Q();
    translation = in.V3();
    flags = in.U32();
    rotation = in.Q();
    scale = in.F32();
    worldScale = in.F32();
    inverseWorldScale = in.F32();
    occluderZones = in.U32();
    defaultColor = in.Color4();
    worldSphere.Load(in);
    drawPlace.cells = LoadCells(in);
    collisionPlace.cells = LoadCells(in);
    *worldMatrix = in.M44();
    collisionPlace.head = in.S32();
    drawPlace.head = in.S32();
    worldId = in.S16();
    soundNear = in.F32();
    soundFar = in.F32();
}

void Node_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    AdoptSons();
    object.Update();
    userDefine.Update();
    linkA.Update();
    radiosity = IsOfKind(linkA, LinkKind<Bitmap_Z>()) ? Handle_Z<Bitmap_Z>(linkA.GetHandle()) : Handle_Z<Bitmap_Z>();
    linkB.Update();
}

/// Follows the links to the first son and from each to the next. A node that has a parent already, or stands above this
/// one, would close a ring: the sons end before it.
void Node_Z::AdoptSons() {
    const Node_Z* root = GetRoot().Get();
    Node_Z* last = nullptr;
    for (PtrLink_Z<Node_Z>* link = &headSon;; link = &last->next) {
        link->Update();
        Node_Z* son = *link;
        if (!son) return;
        if (son->parent || son == root) {
            LogLine("node %08X: the links of its sons run in a ring and are cut", GetName().GetID());
            *link = nullptr;
            return;
        }
        son->parent = this;
        son->previous = last;
        if (son->HasFlag(NeedsUpdate)) son->ReportChange();
        last = son;
    }
}

/// Updates go down the tree by recursion. No level nests its nodes like this; a damaged archive might.
constexpr s32 MaxDepth = 1000;

void Node_Z::AfterEndLoad() {
    Node_Z* above = this;
    for (s32 depth = 0; depth < MaxDepth && above->parent; ++depth) above = above->parent;
    if (above->parent) {
        LogLine("node %08X: nested too deep and cut off", above->GetName().GetID());
        above->Unlink();
    }
    BuildNonShared(false, false);
}

// ---- The tree ------------------------------------------------------------------------------------------------------

Node_ZHdl Node_Z::GetRoot() {
    Node_Z* root = this;
    while (root->parent) root = root->parent;
    return Node_ZHdl(root->GetHandle());
}

bool Node_Z::IsSon(const Node_ZHdl& ancestor) const {
    const Node_Z* wanted = ancestor.Get();
    for (const Node_Z* node = parent; node; node = node->parent)
        if (node == wanted) return true;
    return false;
}

void Node_Z::LinkSon(Node_Z* son) {
    son->parent = this;
    son->next = headSon;
    if (headSon) headSon->previous = son;
    headSon = son;
    if (son->HasFlag(NeedsUpdate)) son->ReportChange();
}

void Node_Z::Unlink() {
    if (!parent) return;
    ForgetChange();
    (previous ? previous->next : parent->headSon) = next;
    if (next) next->previous = previous;
    parent = previous = nullptr;
    next = nullptr;
}

void Node_Z::AddSon(const Node_ZHdl& handle, bool keepWorld, bool changed) {
    CHECK_Z(!gData.ClassMgr->IsAsynchDelHandle(GetHandle()), "Node_Z::AddSon during ASynchCheckHandles");
    Node_Z* son = handle.Get();
    if (!son || !CHECK_Z(son != this && !IsSon(handle), "a node stands above itself")) return;
    if (!CHECK_Z(!son->parent, "the son leaves its parent first")) son->Remove(true, false);

    son->SetWorldId(worldId, true);
    LinkSon(son);
    if (keepWorld) {
        Mat4x4 local = GetInverseWorldMatrix() * *son->worldMatrix;
        son->translation = local.GetTranslation();
        son->rotation = worldRotation.Conjugate() * son->worldRotation;
        son->scale = local.Row(0).GetNorm();
        son->worldScale = son->scale * worldScale;
        son->inverseWorldScale = 1.0f / son->worldScale;
    }
    if (changed) son->Changed();
}

void Node_Z::AddBrother(const Node_ZHdl& node, bool keepWorld) {
    if (parent) parent->AddSon(node, keepWorld, true);
}

void Node_Z::Remove(bool withSons, bool keepRef) {
    if (!parent) return;
    CHECK_Z(!gData.ClassMgr->IsAsynchDelHandle(GetHandle()), "Node_Z::Remove during ASynchCheckHandles");
    if (!withSons) {
        // From the last to the first, each to the head of the former parent's list: their order stays.
        Node_Z* son = headSon;
        while (son && son->next) son = son->next;
        while (son) {
            Node_Z* before = son->previous;
            son->Remove(true, keepRef);
            parent->AddSon(Node_ZHdl(son->GetHandle()), true, true);
            son = before;
        }
    }

    translation = worldMatrix->GetTranslation();
    rotation = worldRotation;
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
    worldId = -1;
}

void Node_Z::SetWorldId(s16 id, bool recursive) {
    worldId = id;
    if (!recursive) return;
    for (Node_Z* node = this; node; node = node->GetFollowing(parent)) node->worldId = id;
}

// ---- Searches ------------------------------------------------------------------------------------------------------

Node_Z* Node_Z::GetFollowingSons(const Node_Z* top) const {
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

void Node_Z::GetByObjectType(NodeArray& out, GeometryType_Z type, bool brothers) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers)))
        if (node->object && node->object->GetGeometryType() == type) out.Add(Node_ZHdl(node->GetHandle()));
}

void Node_Z::GetNodesFromFlag(NodeArray& out, u32 with, u32 without, bool brothers) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers)))
        if (node->HasFlag(with) && !node->HasFlag(without)) out.Add(Node_ZHdl(node->GetHandle()));
}

void Node_Z::GetAllSons(NodeArray& out, bool brothers) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers))) out.Add(Node_ZHdl(node->GetHandle()));
}

void Node_Z::GetSonsCount(s32& count, bool brothers) {
    for (Node_Z* node = this; node; node = node->GetFollowing(WalkEnd(brothers))) ++count;
}

// ---- Flags ---------------------------------------------------------------------------------------------------------

void Node_Z::EnableFlag(u32 bits, bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) node->EnableFlag(bits);
}

void Node_Z::DisableFlag(u32 bits, bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) node->DisableFlag(bits);
}

// ---- What it shows -------------------------------------------------------------------------------------------------

Object_Z* Node_Z::UseObject() const { return object ? Object_ZHdl(object->GetHandle()).Get() : nullptr; }

void Node_Z::SetObject(Object_Z* shown) {
    if (!shown) UnRef();
    object = shown;
    Changed();
}

Node_ZHdl Node_Z::Clone(bool ownData) {
    Node_ZHdl handle(gData.ClassMgr->NewObject(Name_Z("Node_Z"), gData.ClassMgr->GetHandleName(GetHandle())));
    Node_Z* copy = handle.Get();
    if (!copy) return {};
    // What concerns this node alone stays with it.
    constexpr u32 Own = NeedsUpdate | NodeFlag::SharesData | NodeFlag::InZone | NodeFlag::ZoneMark;
    copy->flags = (flags & ~Own) | NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
    copy->light = light;
    copy->fog = fog;
    copy->translation = translation;
    copy->rotation = rotation;
    copy->scale = scale;
    copy->worldRotation = worldRotation;
    copy->worldRotationMatrix = worldRotationMatrix;
    *copy->worldMatrix = *worldMatrix;
    copy->defaultColor = defaultColor;
    copy->SetObject(object);
    if (ownData)
        copy->BuildNonShared(false, false);
    else
        copy->objectDatas = objectDatas;
    return handle;
}

Node_ZHdl Node_Z::CloneTree() {
    const Node_ZHdl handle = Clone(true);
    Node_Z* copy = handle.Get();
    if (!copy) return {};
    // A new son comes first, so the last is copied first.
    Node_Z* son = headSon;
    while (son && son->next) son = son->next;
    for (; son; son = son->previous) copy->AddSon(son->CloneTree(), false, true);
    return handle;
}

void Node_Z::BuildNonShared(bool sons, bool brothers) {
    for (Node_Z* top = this; top; top = brothers ? top->next : nullptr)
        for (Node_Z* node = top; node; node = sons ? node->GetFollowing(top) : nullptr) node->BuildOwnData();
}

void Node_Z::BuildOwnData() {
    if (!object || objectDatas || HasFlag(NodeFlag::SharesData)) return;
    ObjectDatas_Z* defaults = object->GetDefaultDatas().Get();
    if (!defaults) return;
    ObjectDatas_ZHdl copy = defaults->Clone(Object_ZHdl(object->GetHandle()));
    objectDatas = copy.Get();
    if (!objectDatas) return;
    CHECK_Z(gData.ClassMgr->GetClassName(copy) == gData.ClassMgr->GetClassName(defaults->GetHandle()),
            "a copy is of its original's class");
    objectDatas->SetDfltColor(defaultColor);
    object->UpdateObject(this, objectDatas);
    objectDatas->UpdatePointers(object, 0);
}

// ---- Visibility and grids ------------------------------------------------------------------------------------------

World_Z* Node_Z::GetWorld() const {
    return worldId >= 0 && gData.WorldMgr ? gData.WorldMgr->GetWorld(worldId) : nullptr;
}

void Node_Z::Hide(bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) {
        if (node->HasFlag(NodeFlag::Hidden)) continue;
        node->UnRef();
        node->EnableFlag(NodeFlag::Hidden);
    }
}

void Node_Z::UnHide(bool recursive) {
    for (Node_Z* node = this; node; node = recursive ? node->GetFollowing(this) : nullptr) {
        if (!node->HasFlag(NodeFlag::Hidden)) continue;
        node->DisableFlag(NodeFlag::Hidden);
        node->Ref(node->GetWorld(), node->object);
    }
}

void Node_Z::HideSons() {
    for (Node_Z* son = headSon; son; son = son->next) son->Hide(true);
}

void Node_Z::UnHideSons() {
    for (Node_Z* son = headSon; son; son = son->next) son->UnHide(true);
}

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
    const u32 zones = occluderZones;
    const Rect_Z drawCells = drawPlace.cells, collisionCells = collisionPlace.cells;
    UnRef();
    World_Z* world = removeFromWorld ? GetWorld() : nullptr;
    if (world) world->UnRef(Node_ZHdl(GetHandle()));
    occluderZones = zones;
    drawPlace.cells = drawCells;
    collisionPlace.cells = collisionCells;
}
