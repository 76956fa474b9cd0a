/*
 * Loads parts of a level as trees of nodes, attaches them to a running world and takes them out
 * again. Load reads the links of a part, EndLoad updates them, and AfterEndLoad then notes the
 * names of the nodes in each tree. The names must be taken before UnHide lets things in the trees
 * move, because Remove relies on them, through Disentangle and Owns, to tell a leaf's nodes from
 * others.
 */
#include "SubWorld_Z.h"
#include "ABC_ScriptManager.h"
#include "AnimFrame_Z.h"
#include "ClassManager_Z.h"
#include "Game_Z.h"
#include "Globals_Z.h"
#include "MovingAgent_Z.h"
#include "ObjectMove_Z.h"
#include <algorithm>

/// Rectangle (min x, min z, max x, max z), two unused words, the points of the polygon, a list of unused 64-byte
/// records.
void SubWorldRange_Z::Load(DataReader_Z& in) {
    rect.Min = in.V2();
    rect.Max = in.V2();
    in.Skip(8);
    polygon.SetSize(in.Count(8));
    for (Vec2f& point : polygon) point = in.V2();
    in.Skip(u32(in.Count(64)) * 64);
}

bool SubWorldRange_Z::Inside(const Vec2f& point) const {
    return rect.Inside(point) && IsPointInNPoly(point, polygon.GetArrayPtr(), polygon.GetSize());
}

static void LoadIndices(DynArray_Z<s32>& indices, DataReader_Z& in) {
    indices.SetSize(in.Count(4));
    for (s32& index : indices) index = in.S32();
}

/// Kind, id, four unused words, range, text, then three lists of entries.
void SubWorldData_Z::Load(DataReader_Z& in) {
    kind = in.S32();
    id = in.S32();
    in.Skip(16);
    range.Load(in);
    const s32 length = in.Count(1, MaxText);
    in.Bytes(text, u32(length));
    // With the longest text, 256 bytes, the zero goes into text[256], the last byte of the array.
    text[length] = 0;
    LoadIndices(further, in);
    LoadIndices(companions, in);
    LoadIndices(covered, in);
}

/// Parent, node, further links, an unused word, range.
void SubWorldLeaf_Z::Load(DataReader_Z& in) {
    parent.Load(in);
    node.Load(in);
    LoadLinks(links, in);
    in.Skip(4);
    SubWorldRange_Z().Load(in); // not needed: the world's table has the range, too
}

void SubWorldLeaf_Z::EndLoad() {
    parent.Update();
    node.Update();
    UpdateLinks(links);
}

void SubWorldLeaf_Z::GetNodesRscName(DynArray_Z<Name_Z>& out) const {
    if (!node.Get()) return;
    NodeArray found;
    node.Get()->GetAllSons(found, false);
    for (const Node_ZHdl& son : found) out.Add(gData.ClassMgr->GetHandleName(son));
    std::sort(out.begin(), out.end(), [](const Name_Z& a, const Name_Z& b) { return a.GetID() < b.GetID(); });
}

// Compares names, not places in the tree, so a node that now hangs elsewhere still counts as the
// leaf's own. Null belongs to no leaf.
bool SubWorldLeaf_Z::Owns(const Node_Z* other) const {
    return other && nodeNames.Contains(gData.ClassMgr->GetHandleName(other->GetHandle())) >= 0;
}

void SubWorldLeaf_Z::Disentangle() const {
    NodeArray own;
    for (const Name_Z& name : nodeNames) own.Add(Node_ZHdl(FindResource(name, LinkKind<Node_Z>())));
    for (const Node_ZHdl& handle : own) {
        Node_Z* stray = handle.Get();
        // The root of the leaf rightly has a foreign parent. Of the others, just those directly
        // under a foreign node are moved, and what hangs below them comes along. They return to
        // the leaf's root, not to their former parent.
        if (!stray || stray == node.Get() || Owns(stray->GetParent())) continue;
        stray->Remove(true, false);
        node.Get()->AddSon(handle, true);
    }
    for (const Node_ZHdl& handle : own)
        for (Node_Z* next = handle.IsValid() ? handle.Get()->GetHeadSon() : nullptr; Node_Z* son = next;) {
            // Read before the call below, which may take the son out of this list.
            next = son->GetNext();
            if (ObjectMove_Z* mover = MovingAgent_Z::MoverOf(son->GetAgent().Get()); mover && !Owns(son))
                mover->FatherUnLinked();
        }
}

/// Five unused words, leaves, animations.
void SubWorld_Z::Load(DataReader_Z& in) {
    in.Skip(20);
    leaves.SetSize(0);
    leaves.SetSize(in.Count(SubWorldLeaf_Z::MinFileSize));
    for (SubWorldLeaf_Z& leaf : leaves) leaf.Load(in);
    ::LoadLinks(animations, in);
}

void SubWorld_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    for (SubWorldLeaf_Z& leaf : leaves) leaf.EndLoad();
    UpdateLinks(animations);
}

void SubWorld_Z::AfterEndLoad() {
    for (SubWorldLeaf_Z& leaf : leaves) {
        // GetNodesRscName appends, so names from an earlier load would stay in the list.
        leaf.nodeNames.Empty();
        leaf.GetNodesRscName(leaf.nodeNames);
    }
}

bool SubWorld_Z::MarkHandles() {
    if (!ResourceObject_Z::MarkHandles()) return false;
    for (const SubWorldLeaf_Z& leaf : leaves) {
        leaf.parent.MarkHandles();
        leaf.node.MarkHandles();
    }
    for (const Link_Z<AnimFrame_Z>& animation : animations) animation.MarkHandles();
    return true;
}

void SubWorld_Z::UnHide(const Game_ZHdl& handle) {
    Game_Z* game = handle.Get();
    World_Z* world = game ? game->GetWorld().Get() : nullptr;
    if (!world) return;
    for (const Link_Z<AnimFrame_Z>& animation : animations) world->AddAnimation(animation);
    for (const SubWorldLeaf_Z& leaf : leaves) {
        Node_Z* node = leaf.node.Get();
        if (!node) continue;
        // After a Remove that only hid the tree, the node still has its parent and isn't added
        // again.
        if (Node_Z* parent = leaf.parent.Get(); parent && !node->GetParent()) parent->AddSon(leaf.node, true);
        node->UnHide(true);
        node->DisableFlag(NodeFlag::Detached, true);
        world->NoClippingRoot(leaf.node);
    }
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->ResetAnim();
    // The light and fog come from the nodes above, so this waits until the trees are attached.
    for (const SubWorldLeaf_Z& leaf : leaves)
        if (Node_Z* node = leaf.node.Get()) node->SetLighting(node->GetUpperDLight(), node->GetUpperHFog(), true);
    // Start the agents last, so that they find the whole part loaded.
    for (const SubWorldLeaf_Z& leaf : leaves) {
        if (!leaf.node.Get()) continue;
        game->InitAgent(leaf.node.Get());
        if (gData.ScriptMgr) gData.ScriptMgr->StreamDone(handle, leaf.node);
    }
}

void SubWorld_Z::Remove(const Game_ZHdl& handle) {
    const bool fromArchive = gData.ClassMgr->IsBigFileRead;
    for (SubWorldLeaf_Z& leaf : leaves) {
        Node_Z* node = leaf.node.Get();
        if (!node) continue;
        // Comes first, so that the steps below act on the leaf's own nodes, including those that
        // had strayed.
        leaf.Disentangle();
        if (gData.ScriptMgr) gData.ScriptMgr->StreamRemoving(handle, leaf.node);
        if (Game_Z* game = handle.Get()) game->ReleaseAgent(node);
        node->EnableFlag(NodeFlag::Detached, true);
        if (fromArchive) {
            node->Remove(true, true);
            // With the link empty, a second Remove or a later UnHide passes over this leaf.
            leaf.node = {};
        } else {
            node->Hide(true);
        }
    }
    // A part that was just hidden keeps its animations, because UnHide adds them to the world
    // again.
    if (fromArchive) animations.Empty();
}
