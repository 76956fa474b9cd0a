/*
 * Loads an animation, checks it, connects it to the game's numbering and searches its messages.
 * All bones share one set of tracks, and so do the materials, parts and morph targets; each item
 * only holds ranges of keys in them. Load therefore reads the tracks before the items and checks
 * every range against its track, because playing uses the ranges unchecked. The items have no
 * usable ids until AfterEndLoad has looked up their names.
 */
#include "Animation_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include <algorithm>

// ---- Loading

static KeyRange_Z ReadRange(DataReader_Z& in) { return {in.S16(), in.S16()}; }

/// Name, id, an unused word, range.
void AnimationConcat_Z::Load(DataReader_Z& in) {
    name = in.Name();
    // The stored id is passed over: AfterEndLoad sets the id from the name.
    in.Skip(4);
    keys = ReadRange(in);
}

/// Name, id, defaults, ranges.
void AnimationConcatNode_Z::Load(DataReader_Z& in) {
    name = in.Name();
    in.Skip(2);
    defaults = in.U16();
    // The ranges don't come in the order of the tracks: translation is first here, but fourth in
    // AnimationNodeData_Z::Load.
    for (KeyRange_Z* range : {&translation, &rotation, &bezierRotation, &scale, &messages}) *range = ReadRange(in);
}

/// Name, id, an unused word, ranges.
void AnimationConcatMtl_Z::Load(DataReader_Z& in) {
    name = in.Name();
    in.Skip(4);
    // This order, too, differs from that of the tracks, where `v` comes second and `diffuse`
    // before `emissive`.
    for (KeyRange_Z* range : {&u, &emissive, &diffuse, &rotation, &v}) *range = ReadRange(in);
}

/// An unused word, then the tracks.
void AnimationNodeData_Z::Load(DataReader_Z& in) {
    in.Skip(2);
    rotation.Load(in);
    bezierRotation.Load(in);
    scale.Load(in);
    translation.Load(in);
    messages.Load(in);
}

void AnimationNodeData_Z::Flush() {
    rotation.Flush();
    bezierRotation.Flush();
    scale.Flush();
    translation.Flush();
    messages.Flush();
}

void AnimationMtlData_Z::Load(DataReader_Z& in) {
    u.Load(in);
    v.Load(in);
    diffuse.Load(in);
    emissive.Load(in);
    rotation.Load(in);
}

void AnimationMtlData_Z::Flush() {
    for (KeyframerFloatComp_Z* track : {&u, &v, &rotation}) track->Flush();
    diffuse.Flush();
    emissive.Flush();
}

/// Clears the key ranges of `items` when the track has no keys: a file may contain ranges even then.
static void ForgetKeys(DynArray_Z<AnimationConcat_Z>& items, const KeyframerFloatComp_Z& track) {
    // Must run before RangesFit, which would otherwise reject the whole animation for a leftover
    // range such as {0, 4} in an empty track.
    if (!track.Keys.IsEmpty()) return;
    for (AnimationConcat_Z& item : items) item.keys = {};
}

/// Duration, blend factor, flags; the tracks of bones, materials, parts and morph targets; their items in that order.
void Animation_Z::Load(DataReader_Z& in) {
    duration = in.F32();
    blendFactor = in.F32();
    flags = in.U16();
    nodes.data.Load(in);
    materialData.Load(in);
    meshData.visibility.Load(in);
    morphData.weight.Load(in);
    LoadArray(in, nodes.items, AnimationConcatNode_Z::FileSize);
    LoadArray(in, materialItems, AnimationConcatMtl_Z::FileSize);
    LoadArray(in, meshItems, AnimationConcat_Z::FileSize);
    LoadArray(in, morphItems, AnimationConcat_Z::FileSize);

    ForgetKeys(meshItems, meshData.visibility);
    ForgetKeys(morphItems, morphData.weight);
    if (!std::isfinite(duration) || !std::isfinite(blendFactor)) in.Fail("a time that isn't a number");
    // BuildSmooth makes two keys for each bone and refers to them with s16 indices.
    if (nodes.items.GetSize() > INT16_MAX / 2) in.Fail("more bones than a transition has keys for");
    if (!RangesFit()) in.Fail("keys outside their track, out of order or not numbers");
    if (!in.IsFailed()) return;
    // A failed load leaves an empty animation instead of half of one. With no items, no range is
    // left that could lead outside a track.
    Clean();
    duration = 0;
    blendFactor = 1;
    flags = 0;
}

template <class Track>
static bool Fits(const KeyRange_Z& range, const Track& track) {
    // An empty range fits whatever its `first` is, since no key is read through it.
    if (range.count == 0) return true;
    // The range {6, 3} needs a track of at least 9 keys. The keys themselves are checked last,
    // because reading them requires that the range lies within the track.
    return range.first >= 0 && range.count > 0 && range.first + range.count <= track.Keys.GetSize() &&
           AreKeysSound(track.Keys.begin() + range.first, range.count);
}

bool Animation_Z::RangesFit() const {
    const auto nodeFits = [&data = nodes.data](const AnimationConcatNode_Z& item) {
        return Fits(item.translation, data.translation) && Fits(item.rotation, data.rotation) &&
               Fits(item.bezierRotation, data.bezierRotation) && Fits(item.scale, data.scale) &&
               Fits(item.messages, data.messages);
    };
    const auto materialFits = [&data = materialData](const AnimationConcatMtl_Z& item) {
        return Fits(item.u, data.u) && Fits(item.v, data.v) && Fits(item.emissive, data.emissive) &&
               Fits(item.diffuse, data.diffuse) && Fits(item.rotation, data.rotation);
    };
    const auto meshFits = [&](const AnimationConcat_Z& item) { return Fits(item.keys, meshData.visibility); };
    const auto morphFits = [&](const AnimationConcat_Z& item) { return Fits(item.keys, morphData.weight); };
    return std::ranges::all_of(nodes.items, nodeFits) && std::ranges::all_of(materialItems, materialFits) &&
           std::ranges::all_of(meshItems, meshFits) && std::ranges::all_of(morphItems, morphFits);
}

void Animation_Z::EndLoad() {
    ResourceObject_Z::EndLoad();
    // Of all the tracks, only the messages take part in this step, in EndLoadLinks and in
    // MarkHandles.
    nodes.data.messages.EndLoad();
}

void Animation_Z::EndLoadLinks() { nodes.data.messages.EndLinks(*this); }

// Numbers depend on the order in which names are first asked for, so they are looked up anew after
// each load. The manager must exist by then. Parts and morph targets share the numbering of
// meshes.
void Animation_Z::AfterEndLoad() {
    AnimationManager_Z& manager = *gData.AnimMgr;
    for (AnimationConcatNode_Z& item : nodes.items) item.id = s16(manager.GetNodeByName(item.name));
    for (AnimationConcatMtl_Z& item : materialItems) item.id = s16(manager.GetMaterialByName(item.name));
    for (AnimationConcat_Z& item : meshItems) item.id = s16(manager.GetMeshByName(item.name));
    for (AnimationConcat_Z& item : morphItems) item.id = s16(manager.GetMeshByName(item.name));
}

// Items and tracks go together: an item that stayed behind would have ranges into an emptied
// track.
void Animation_Z::Clean() {
    nodes.items.Flush();
    materialItems.Flush();
    meshItems.Flush();
    morphItems.Flush();
    nodes.data.Flush();
    materialData.Flush();
    meshData.visibility.Flush();
    morphData.weight.Flush();
}

bool Animation_Z::MarkHandles() {
    // When the base class answers false, the messages aren't visited, and the caller gets the same
    // answer.
    if (!ResourceObject_Z::MarkHandles()) return false;
    nodes.data.messages.MarkHandles();
    return true;
}

// ---- Messages

const AnimationConcatNode_Z* Animation_Z::FindItem(s32 bone) const {
    // Compares ids, so it finds bones only after AfterEndLoad. If several items have the same id,
    // the first one counts.
    const AnimationConcatNode_Z* item = std::ranges::find(nodes.items, bone, &AnimationConcatNode_Z::id);
    return item == nodes.items.end() ? nullptr : item;
}

f32 Animation_Z::GetTimeFromMessage(s32 message, s32 bone, f32 time) const {
    // A negative `bone` starts the search at the first item. A bone that the animation doesn't
    // have gives null, which skips the loop and answers -1.
    const AnimationConcatNode_Z* item = bone < 0 ? nodes.items.begin() : FindItem(bone);
    for (; item && item != nodes.items.end(); ++item)
        for (s32 i = 0; i < item->messages.count; ++i) {
            const KeyMessage_Z& key = nodes.data.messages.Keys[item->messages.first + i];
            // A key exactly at `time` counts. The first match in the order of the items wins, even
            // if a later item has an earlier key: with matches at 2.0 in the first item and 1.0 in
            // the second, a search of all bones from 0 answers 2.0.
            if (key.time >= time && std::ranges::count(key.messages, message, &Message_Z::id) > 0) return key.time;
        }
    // Can't be mistaken for a found time as long as `time` isn't negative, because a found key is
    // never earlier than `time`.
    return -1.0f;
}
