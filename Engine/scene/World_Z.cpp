/*
 * Brings a level into memory, connects its parts and keeps it running. Load reads the links,
 * EndLoad updates them and puts nodes back into the grids, and LoadDone registers the world and
 * prepares light and shadows, so these three have to run in that order. Afterwards Update drives
 * the level step by step, with animations before light, and light before the tree. Nodes that must
 * escape clipping are held in two lists of their own, and their flags keep them out of the grids.
 * UnRef is the way back: it frees a node from the animations and from both lists.
 */
#include "World_Z.h"
#include "AnimFrame_Z.h"
#include "CameraZone_Z.h"
#include "Globals_Z.h"
#include "Graph_Z.h"
#include "Lod_Z.h"
#include "MaterialManager_Z.h"
#include "ParkedCollision.h"
#include "QueryMasks.h"
#include "SoundManager_Z.h"
#include "SystemDatas_Z.h"
#include "Warp_Z.h"
#include "WorldManager_Z.h"
#include <algorithm>

// ---- Loading

World_Z::~World_Z() {
    // Undoes the registration in EndLoad, under the same condition on the handle. The test of
    // SystemDatas lets a world be destroyed while that is null.
    if (gData.SystemDatas && objectLibrary.GetHandle().IsValid()) gData.SystemDatas->RemoveExtGameObj(objectLibrary);
    // Slots that were never filled are null, which delete ignores.
    for (Snapshot* snapshot : snapshots) delete snapshot;
}

// Reads a counted list into an array of fixed capacity, which is why Count is given Max as well.
// Add answers the index of the new, empty link, and Load then fills that link in place.
template <class T, s32 Max>
static void LoadFew(StaticArray_Z<Link_Z<T>, Max>& links, DataReader_Z& in) {
    links.Empty();
    for (s32 i = in.Count(4, Max); i > 0; --i) links[links.Add({})].Load(in);
}

/// Nodes, root, the grids for drawing and for collision, animations, camera zones, path graphs, occluders, zones, the
/// table of parts, sky, object library, two background objects. Everything except the grids and the table consists of
/// links; each list of links begins with its count.
void World_Z::Load(DataReader_Z& in) {
    ::LoadLinks(nodes, in);
    root.Load(in);
    drawGrid.Load(in);
    collisionGrid.Load(in);
    ::LoadLinks(animations, in);
    LoadFew(cameraZones, in);
    ::LoadLinks(graphs, in);
    LoadFew(occluders, in);
    LoadFew(zones, in);
    subLevels.SetSize(0);
    subLevels.SetSize(in.Count(SubWorldData_Z::MinFileSize));
    for (SubWorldData_Z& part : subLevels) part.Load(in);
    warp.Load(in);
    objectLibrary.Load(in);
    for (Link_Z<Object_Z>& object : backgrounds) object.Load(in);
    // The reads above don't stop at an error. The failure is noticed once, here, and whatever they
    // have stored by then is dropped.
    if (in.IsFailed()) Clean();
}

/// Empties the world. Load also does this when the record is damaged, since half a level would only fail later.
void World_Z::Clean() {
    nodes.Flush();
    root = {};
    animations.Flush();
    cameraZones.Empty();
    graphs.Flush();
    occluders.Empty();
    zones.Empty();
    subLevels.Flush();
    warp = {};
    objectLibrary = {};
    for (Link_Z<Object_Z>& object : backgrounds) object = {};
}

/// UpdateLinks for arrays of any kind.
template <class Links>
static void UpdateAll(Links& links) {
    for (auto& link : links) link.Update();
}

// Links are updated before anything is reached through them: the nodes before the loop that enters
// them in the grids, the object library before its handle is tested.
void World_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    UpdateAll(nodes);
    root.Update();
    // Nodes that were in the grids when the level was built enter them again.
    for (const Link_Z<Node_Z>& link : nodes) {
        Node_Z* node = link.Get();
        // A head of 0 or more marks a place in this grid. The two places are tested separately, so
        // a node can enter one grid, both or neither.
        if (node && node->GetDrawPlace().head >= 0) drawGrid.Ref(node, node->GetDrawPlace());
        if (node && node->GetCollisionPlace().head >= 0) collisionGrid.Ref(node, node->GetCollisionPlace());
    }
    UpdateAll(animations);
    UpdateAll(cameraZones);
    UpdateAll(graphs);
    UpdateAll(occluders);
    UpdateAll(zones);
    warp.Update();
    objectLibrary.Update();
    UpdateAll(backgrounds);
    if (objectLibrary.GetHandle().IsValid()) gData.SystemDatas->AddExtGameObj(objectLibrary);
}

void World_Z::LoadDone() {
    gData.WorldMgr->AddWorld(World_ZHdl(GetHandle()));
    Node_Z* top = root.Get();
    // A world without a root stays registered, but has nothing to light or to put in the grids.
    if (!top) return;
    // The first background is the land around the level. Every collision query tests it, wherever the query searches.
    if (const Object_Z* land = backgrounds[0].Get())
        for (const Node_Z* node = top; node; node = node->GetFollowing(top))
            if (node->GetObject() == land) collisionGrid.SetEverywhere(Node_ZHdl(node->GetHandle()));
    // Comes before the tree's update, so that flares and nodes with NoOccluders already carry the
    // flags that keep them out when the other nodes enter the grids.
    NoClippingRoot(root);
    // UpdateLighting returns at once unless the root has this flag, so the first pass has to be
    // asked for.
    top->EnableFlag(NodeFlag::LightingStale);
    UpdateLighting(true);
    top->Update(); // most nodes enter the grids only now, and UpdateLodData searches these for the ground
    UpdateLodData();
}

template <class Links>
static void MarkAll(const Links& links) {
    for (const auto& link : links) MarkLink(link);
}

bool World_Z::MarkHandles() {
    // An abandoned world stops before the base class is asked, and marks nothing that it refers
    // to. The same happens when the base class answers false.
    if (isAbandoned || !ResourceObject_Z::MarkHandles()) return false;
    root.MarkHandles();
    MarkAll(backgrounds);
    MarkAll(nodes);
    MarkAll(animations);
    MarkAll(cameraZones);
    MarkAll(graphs);
    MarkAll(occluders);
    MarkAll(zones);
    warp.MarkHandles();
    objectLibrary.MarkHandles();
    MarkAll(unclipped);
    for (const SubWorldData_Z& part : subLevels) MarkLink(part.part);
    MarkAll(sceneDrawers);
    return true;
}

// ---- Finding nodes

Node_ZHdl World_Z::GetNodeByName(const Name_Z& name) const {
    // The tree goes first, so when two nodes share a name, one in the tree wins over one that is
    // only in the list.
    Node_Z* top = root.Get();
    if (Node_ZHdl found = top ? top->GetByName(name, false) : Node_ZHdl(); found.IsValid()) return found;
    for (const Link_Z<Node_Z>& link : nodes)
        if (Node_Z* node = link.Get(); node && node->GetName() == name) return link;
    return {};
}

Node_ZHdl World_Z::GetNodeByObjectName(const Name_Z& name) const {
    Node_Z* top = root.Get();
    return top ? top->GetByObjectName(name, false) : Node_ZHdl();
}

// Goes by way of the nodes, several of which may show the same object. If the array already holds
// A and the nodes show A, B and B, only B is added and the answer is 2.
s32 World_Z::GetObjectByType(DynArray_Z<Object_ZHdl>& out, GeometryType_Z type) const {
    NodeArray nodes;
    GetNodesByObjectType(nodes, type);
    for (const Node_ZHdl& node : nodes) {
        const Object_ZHdl object(node.Get()->GetObject()->GetHandle());
        if (out.Contains(object) < 0) out.Add(object);
    }
    return out.GetSize();
}

s32 World_Z::GetNodesByObjectType(NodeArray& out, GeometryType_Z type) const {
    out.Empty();
    if (Node_Z* top = root.Get()) top->GetByObjectType(out, type);
    return out.GetSize();
}

void World_Z::UnRef(const Node_ZHdl& node) {
    // Each turn finds the first animation left on the node and takes it off the list, so the loop
    // ends when none is left. The flag spares other nodes the search.
    if (Node_Z* leaving = node.Get(); leaving && leaving->HasFlag(NodeFlag::Animated))
        for (AnimFrame_ZHdl bound; (bound = GetAnimationOnNode(node)).IsValid();) RemoveAnimation(bound);
    // EnterInList lets a node into each list just once, so removing one entry is enough.
    for (NodeArray* list : {&unclipped, &unoccluded})
        if (s32 index = list->Contains(node); index >= 0) list->Remove(index);
}

// ---- Camera zones

bool World_Z::GetCameraZone(const Vec3f& position, CameraZoneData_Z& out, s32 only) const {
    for (s32 i = cameraZones.GetSize(); i-- > 0;) {
        // With `only` at 2, every other index gives null here and is passed over. An index beyond
        // the end matches nothing, and the answer is false.
        const CameraZone_Z* zone = only < 0 || i == only ? cameraZones[i].Get() : nullptr;
        if (!zone || !zone->GetCameraZoneData(position, out)) continue;
        // GetCameraFromNode asks this zone for the interpolation, so it has to be set whenever the
        // answer is true.
        out.object = cameraZones[i];
        return true;
    }
    return false;
}

CameraZone_ZHdl World_Z::GetCameraZoneSphere(Sphere_Z& sphere) const {
    const s32 last = cameraZones.GetSize() - 1;
    const CameraZone_Z* zone = last < 0 ? nullptr : cameraZones[last].Get();
    // The sphere isn't written in this case, so its contents count only when the handle is valid.
    if (!zone) return {};
    sphere = zone->GetSphere();
    return cameraZones[last];
}

bool World_Z::GetCameraFromNode(const Node_ZHdl& node, const Vec3f& offset, CameraZoneInterpolData_Z& out) const {
    const Node_Z* filmed = node.Get();
    CameraZoneData_Z data;
    if (!filmed || !GetCameraZone(filmed->GetWorldTranslation(), data, -1)) return false;
    const Vec3f position = filmed->GetWorldTranslation();
    return data.object.Get()->GetCameraZoneInterpol(position, position + offset, data, out);
}

Graph_Z* World_Z::GetGraph(s32 index) const {
    // The cast turns a negative index into a huge one (-1 becomes 4294967295), so a single
    // comparison covers both ends.
    return u32(index) < u32(graphs.GetSize()) ? graphs[index].Get() : nullptr;
}

Occluder_ZHdl World_Z::GetOccluder() const {
    return occluders.GetSize() > 0 ? occluders[0].GetHandle() : Occluder_ZHdl();
}

// ---- Running in a game

void World_Z::Update(f32 dt) {
    // Animations can move nodes. Running them before the tree's update lets it work with this
    // step's positions.
    UpdateAnims(dt);
    UpdateLighting(false);
    if (Node_Z* top = root.Get()) top->Update();
    if (Warp_Z* around = warp.Get()) around->Update();
}

void World_Z::Reset() {
    ResetAnimFrames();
    UpdateLighting(false);
    gData.MaterialMgr->Reset();
    for (const Link_Z<Graph_Z>& link : graphs)
        if (Graph_Z* graph = link.Get()) graph->Reset();
    for (const Link_Z<CameraZone_Z>& link : cameraZones)
        if (CameraZone_Z* zone = link.Get()) zone->Reset();
    for (const ManipulatorSceneDraw_ZHdl& handle : sceneDrawers)
        if (ManipulatorSceneDraw_Z* drawer = handle.Get()) drawer->Reset();
}

void World_Z::ActionOnActivate() {
    for (const ManipulatorSceneDraw_ZHdl& handle : sceneDrawers)
        if (ManipulatorSceneDraw_Z* drawer = handle.Get()) drawer->Activate();
}

void World_Z::ActionOnDeactivate() {
    for (const ManipulatorSceneDraw_ZHdl& handle : sceneDrawers)
        if (ManipulatorSceneDraw_Z* drawer = handle.Get()) drawer->Deactivate();
}

// ---- Animations

void World_Z::UpdateAnims(f32 dt) {
    // Two passes: all animations have had UpdateMessage before the first one gets Update, so their
    // place in the list doesn't decide who sees a message step first.
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->UpdateMessage(dt);
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->Update();
    if (Warp_Z* around = warp.Get()) around->UpdateAnims(dt);
}

void World_Z::ResetAnimFrames() {
    // Two passes here as well: ShowHidden has run for the whole list before the first ResetAnim.
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->ShowHidden();
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (AnimFrame_Z* animation = link.Get()) animation->ResetAnim();
    if (Warp_Z* around = warp.Get()) around->ResetAnimFrames();
}

s32 World_Z::FindAnimation(const AnimFrame_ZHdl& animation) const {
    for (s32 i = 0; i < animations.GetSize(); ++i)
        if (animations[i].GetHandle() == animation) return i;
    return -1;
}

void World_Z::AddAnimation(const AnimFrame_ZHdl& animation) {
    if (!IsAnimation(animation)) animations.Add(animation);
}

bool World_Z::RemoveAnimation(const AnimFrame_ZHdl& animation) {
    // The search compares handles and doesn't touch the animation itself. An entry can therefore
    // be found and removed even if its animation is gone, in which case `playing` is null.
    const s32 index = FindAnimation(animation);
    if (index < 0) return false;
    // Sound is stopped by node, which only the animation can name, so this needs a living
    // animation.
    if (const AnimFrame_Z* playing = animation.Get(); playing && gData.SoundMgr)
        gData.SoundMgr->StopSoundOnNode(playing->GetNode());
    animations.Remove(index);
    return true;
}

AnimFrame_ZHdl World_Z::GetAnimationOnNode(const Node_ZHdl& node) const {
    for (const Link_Z<AnimFrame_Z>& link : animations)
        if (const AnimFrame_Z* animation = link.Get(); animation && animation->GetNode() == node) return link;
    return {};
}

bool World_Z::IsMoved(const Node_Z& node) const {
    // The flag is tested first and spares most callers the walk through the list. A node may have
    // several animations; one that moves it is enough.
    return node.HasFlag(NodeFlag::Animated) && std::ranges::any_of(animations, [&](const Link_Z<AnimFrame_Z>& link) {
               const AnimFrame_Z* animation = link.Get();
               return animation && animation->GetNode().Get() == &node && animation->MovesNode();
           });
}

bool World_Z::StartAnimationOnNode(const Node_ZHdl& node) {
    // If the node has several animations, just the first in the list is started.
    AnimFrame_Z* animation = GetAnimationOnNode(node).Get();
    if (animation) animation->DoStart(0, 0, -1);
    return animation != nullptr;
}

// ---- Light

void World_Z::UpdateLighting(bool byDefault) {
    Node_Z* top = root.Get();
    // Update calls this in each step. The flag on the root stands for the whole tree and is
    // cleared at the end, so a step without changes costs next to nothing.
    if (!top || !top->HasFlag(NodeFlag::LightingStale)) return;
    LightData_Z* light = byDefault ? nullptr : top->GetFirstDLight();
    if (!light) light = gData.SystemDatas->GetDefaultLight().Get();
    top->SetLighting(light, byDefault ? nullptr : top->GetFirstHFog(), false);
    top->DisableFlag(NodeFlag::LightingStale);
}

bool World_Z::FindGround(const Vec3f& point, f32 above, f32 depth, ColLineResult_Z& ground) const {
    // `depth` counts from the raised start, not from the point. For a point at height 2, with 0.5
    // above and a depth of 10, the segment runs from 2.5 down to -7.5.
    const Vec3f from = point + VEC3F_UP * above;
    return GetCollisionLines(Segment_Z(from, from + VEC3F_DOWN * depth), ground, ShadowQuery);
}

void World_Z::UpdateLodData() {
    // Starting a little above the point lets the search hit ground that is level with it.
    constexpr f32 AboveNode = 0.5f, AboveShadow = 0.1f, Depth = 10;
    NodeArray found;
    GetNodesByObjectType(found, LOD_Z);
    for (const Node_ZHdl& handle : found) {
        Node_Z* node = handle.Get();
        LodData_Z* data = LodData_Z::Of(node);
        if (!data || !data->HasLighting()) continue;

        // Lives until the end of the loop body, so it covers the search for the shadow too.
        const ParkedCollision_Z parked(node); // so that the search doesn't find the node itself
        ColLineResult_Z ground;
        // Without ground, or when SetLightingData answers false, the node keeps the fog it has.
        if (FindGround(node->GetWorldTranslation(), AboveNode, Depth, ground) &&
            data->SetLightingData(node, ground.Node, 0))
            node->SetHFog(ground.Node->GetHFog()); // even for an actor that keeps its light

        Sphere_Z shadow;
        // The shadow gets a search of its own, since its centre can lie over other ground than the
        // node's position. This overwrites `ground`, so the flags tested below belong to the
        // surface under the shadow.
        if (Lod_Z::Of(node)->GetWorldShadowSphere(node, shadow) &&
            FindGround(shadow.Centre, AboveShadow, Depth, ground)) {
            data->SetShadowData(node, shadow.Centre, ground, shadow.Radius);
            if (ground.Flags & PrimitiveFlag::NoShadow) node->DisableFlag(NodeFlag::CastsShadow);
            if (ground.Flags & PrimitiveFlag::Mirror) data->EnableFlag(ObjectDataFlag::Mirrored);
        }
    }
}

// ---- Nodes that stay out of the grids

/// Adds the node to the list. True when it wasn't there yet.
static bool EnterInList(NodeArray& list, const Node_ZHdl& node) {
    // False for a null node, for one already listed and when Add fails. The callers then leave the
    // node as it is, so its flags are changed only on the first entry.
    return node.IsValid() && list.Contains(node) < 0 && list.Add(node) >= 0;
}

void World_Z::NoFrustrumClipping(const Node_ZHdl& node) {
    if (!EnterInList(unclipped, node)) return;
    // The node is taken out first; the flags then keep it from entering either grid again.
    node.Get()->UnRef();
    node.Get()->EnableFlag(NodeFlag::NoCollisionGrid | NodeFlag::NoDrawGrid);
}

void World_Z::NoOccluderClipping(const Node_ZHdl& node) {
    if (!EnterInList(unoccluded, node)) return;
    Node_Z* free = node.Get();
    free->UnRef();
    free->EnableFlag(NodeFlag::NoDrawGrid);
    // With only the draw grid closed to it, the node is entered again after its removal, so that
    // it can still be touched.
    free->Ref(this, free->GetObject());
}

void World_Z::NoClippingRoot(const Node_ZHdl& top) {
    if (!top.IsValid()) return;
    NodeArray found;
    top.Get()->GetByObjectType(found, FLARE_Z);
    for (const Node_ZHdl& node : found) NoFrustrumClipping(node);
    // Without this, flares from the first search could be handled again by the second loop.
    found.Empty();
    top.Get()->GetNodesFromFlag(found, NodeFlag::NoOccluders, 0, false);
    for (const Node_ZHdl& node : found) NoOccluderClipping(node);
}
