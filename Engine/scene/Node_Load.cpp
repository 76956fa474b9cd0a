// Loads the record of a node, and builds the tree from the links in it.
#include "Bitmap_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"
#include "Node_Z.h"
#include "UserDefine_Z.h"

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

/// links: parent, first child, previous and next sibling, object, user define, radiosity, a spare one
/// inverse world matrix; rows of the world rotation and of its inverse, one unused word after each
/// world rotation, translation, flags, rotation, scale, world scale, its inverse, occluder zones
/// default colour, world sphere, cells in the draw grid, cells in the collision grid
/// world matrix, first entries in the collision and the draw grid, world id, sound distances: near, far
void Node_Z::Load(DataReader_Z& in) {
    if (in.Left() < FileSize) return in.Fail("shorter than a node");
    in.Skip(4); // the parent; AdoptSons sets it, and also the previous sibling, which is skipped below
    headSon.Load(in);
    in.Skip(4);
    next.Load(in);
    object.Load(in);
    userDefine.Load(in);
    radiosityLink.Load(in);
    spareLink.Load(in);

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
    radiosityLink.Update();
    radiosity = IsOfKind(radiosityLink, LinkKind<Bitmap_Z>()) ? Handle_Z<Bitmap_Z>(radiosityLink.GetHandle())
                                                              : Handle_Z<Bitmap_Z>();
    spareLink.Update();
}

/// Follows the link to the first child, and from each child to the next. In a damaged archive, these links can form a
/// loop. So the list ends before a node that already has a parent or is the root of this tree.
void Node_Z::AdoptSons() {
    const Node_Z* root = GetRoot().Get();
    Node_Z* last = nullptr;
    for (PtrLink_Z<Node_Z>* link = &headSon;; link = &last->next) {
        link->Update();
        Node_Z* son = *link;
        if (!son) return;
        if (son->parent || son == root) {
            LogLine("node %s: the links of its sons run in a ring and are cut", NameText(GetName()));
            *link = nullptr;
            return;
        }
        son->parent = this;
        son->previous = last;
        if (son->HasFlag(NeedsUpdate)) son->ReportChange();
        last = son;
    }
}

void Node_Z::AfterEndLoad() {
    Node_Z* above = this;
    for (s32 depth = 0; depth < MaxDepth && above->parent; ++depth) above = above->parent;
    if (above->parent) {
        LogLine("node %s: nested too deep and cut off", NameText(above->GetName()));
        above->Unlink();
    }
    BuildNonShared();
}
