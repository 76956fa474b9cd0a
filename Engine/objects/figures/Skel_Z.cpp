/*
 * Answers queries on a loaded skeleton, and changes its pose, the visibility of its meshes and its
 * bounding sphere. Ids index `bones`, `materials` and `morphMap` directly; these tables have gaps,
 * so lookups answer null, -1 or a default. Reset copies the shared rest pose into the bones but
 * doesn't compute their places: call Update before UpdateBSphere, which reads world matrices.
 * Hiding and showing set flags on the attached data, found by name.
 */
#include "Skel_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Lod_Z.h"
#include "Material_Z.h"
#include "Node_Z.h"
#include <algorithm>

Skel_Z* Skel_Z::From(ObjectDatas_Z* data) {
    return data && IsOfKind(data->GetHandle(), LinkKind<Skel_Z>()) ? static_cast<Skel_Z*>(data) : nullptr;
}

Skel_Z* Skel_Z::Of(const Node_Z* node) {
    if (!node) return nullptr;
    const LodData_Z* levels = LodData_Z::Of(node);
    // Levels may share one skeleton or have their own; only that of level 0 is looked at.
    return From(levels ? levels->GetLevelData(0) : node->GetObjectDatas());
}

// ---- Bones

BoneNode_Z* Skel_Z::FindNodeByName(const Name_Z& name) const {
    for (BoneNode_Z* bone : bones)
        if (bone && bone->GetName() == name) return bone;
    return nullptr;
}

s32 Skel_Z::GetNodeIndex(const BoneNode_Z* bone) const {
    return bone ? bones.Contains(const_cast<BoneNode_Z*>(bone)) : -1;
}

BoneNode_Z* Skel_Z::GetOrgBoneNode(s32 id) const {
    if (skelId < 0) return nullptr;
    const BoneArray& rest = gData.AnimMgr->GetSkelNodes(skelId);
    // The two tables can differ in length, since InsertNode rebuilds `bones` but not the rest
    // table. The unsigned comparison also turns away negative ids.
    return u32(id) < u32(Min(rest.GetSize(), bones.GetSize())) ? rest[id] : nullptr;
}

// ---- Pose

void Skel_Z::Update() {
    // Starts below the root, whose own place must be right already, as its sons are computed from
    // it.
    if (store) Update(store->GetHeadSon(), true);
}

void Skel_Z::Update(BoneNode_Z* bone, bool brothers) {
    // Each bone is computed from its parent, so the parent has to be up to date. Without
    // `brothers` the loop ends after one bone.
    for (; bone; bone = brothers ? bone->GetNext() : nullptr) bone->Update(bone->GetParent());
}

void Skel_Z::Reset() {
    ResetBoneNodes();
    ResetMorphTarget();
    DefaultObjectsVisibility();
}

void Skel_Z::ResetBoneNodes() {
    for (s32 id = 0; id < bones.GetSize(); ++id) {
        BoneNode_Z* bone = bones[id];
        const BoneNode_Z* rest = bone ? GetOrgBoneNode(id) : nullptr;
        // A bone without a rest pose, such as one from InsertNode, keeps its current pose.
        if (!rest) continue;
        bone->SetTranslation(rest->GetTranslation());
        bone->SetRotation(rest->GetRotation());
        bone->SetScale(rest->GetScale());
        bone->DisableBoneFlag(BoneFlag::Strikes);
    }
}

void Skel_Z::ResetMorphTarget() {
    for (MorphTarget_Z& target : morphTargets) target.Weight = 0;
}

Material_Z* Skel_Z::GetMaterial(s32 id) const {
    return u32(id) < u32(materials.GetSize()) ? materials[id].Get() : nullptr;
}

s32 Skel_Z::FindMorphTarget(s32 channel) const {
    // With a map of -1, -1, -1, 0, channel 3 gives target 0, while channels 1 and 9 both give -1.
    return u32(channel) < u32(morphMap.GetSize()) ? morphMap[channel] : -1;
}

const MorphTarget_Z& Skel_Z::GetMorphTargetObject(s32 channel) const {
    const s32 index = FindMorphTarget(channel);
    return index < 0 ? DfltMorphTarget : morphTargets[index];
}

void Skel_Z::SetMorphWeight(s32 channel, f32 weight) {
    if (const s32 index = FindMorphTarget(channel); index >= 0) morphTargets[index].Weight = weight;
}

// ---- Attached data

constexpr u32 Hidden = ObjectDataFlag::Hidden, Locked = ObjectDataFlag::VisibilityLocked;

s32 Skel_Z::FindOtherDatas(const Name_Z& name) const {
    for (s32 i = 0; i < datas.GetSize(); ++i)
        if (const ObjectDatas_Z* data = datas[i].Get(); data && data->GetName() == name) return i;
    return -1;
}

// Lets the bones linked to a mesh collide again. Both hiding and showing call it.
void Skel_Z::LetBonesCollide(s32 data) {
    if (data >= boneLinks.GetSize()) return;
    for (s16 id : boneLinks[data])
        if (BoneNode_Z* bone = GetBoneNode(id)) bone->DisableBoneFlag(BoneFlag::NoCollision);
}

bool Skel_Z::HideObjectNamed(const Name_Z& name, bool lock) {
    const s32 index = FindOtherDatas(name);
    if (index < 0) return false;
    ObjectDatas_Z& data = *datas[index].Get();
    const u32 state = data.GetFlag() & (Hidden | Locked);
    // True means that the mesh was found, not that it changed. Without `lock`, a mesh that is
    // hidden or locked is left as it is; with `lock`, only one that is already both.
    if (lock ? state == (Hidden | Locked) : state != 0) return true;
    data.EnableFlag(lock ? Hidden | Locked : Hidden);
    LetBonesCollide(index);
    return true;
}

bool Skel_Z::UnhideObjectNamed(const Name_Z& name, bool lock) {
    const s32 index = FindOtherDatas(name);
    if (index < 0) return false;
    ObjectDatas_Z& data = *datas[index].Get();
    const u32 state = data.GetFlag() & (Hidden | Locked);
    // Without `lock`, only a mesh that is hidden and not locked goes on from here.
    if (lock ? state == Locked : state != Hidden) return true;
    // The lock stays: a mesh hidden with `lock` is now visible but still ignores calls without
    // `lock`.
    data.DisableFlag(Hidden);
    LetBonesCollide(index);
    return true;
}

/// Calls `apply` with the name alone, then with 01, 02 and so on appended, until a numbered name gives false. Answers
/// how often `apply` was true.
template <class Apply>
static s32 ForNumberedNames(const char* name, Apply apply) {
    // The bare name may be missing without ending the search. With ARM01, ARM02 and ARM04, the
    // count is 2: ARM isn't found, and 03 stops the loop before ARM04.
    s32 count = apply(Name_Z(name)) ? 1 : 0;
    String_Z<256> numbered;
    for (s32 number = 1; name; ++number, ++count) {
        // Cutting the name at 240 characters leaves room for the digits, at most 10, and the
        // terminator in the 256 bytes.
        numbered.Sprintf("%.240s%02d", name, number);
        if (!apply(Name_Z(numbered))) break;
    }
    return count;
}

s32 Skel_Z::HideObjects(const char* name, bool lock) {
    return ForNumberedNames(name, [&](const Name_Z& each) { return HideObjectNamed(each, lock); });
}

s32 Skel_Z::UnhideObjects(const char* name, bool lock) {
    return ForNumberedNames(name, [&](const Name_Z& each) { return UnhideObjectNamed(each, lock); });
}

s32 Skel_Z::DefaultObjectsVisibility() {
    // Covers four neighbouring flag bits, one for each viewport, starting with HiddenInViewport.
    constexpr u32 HiddenInAnyViewport = ObjectDataFlag::HiddenInViewport * 0xF;
    for (s32 i = 0; i < datas.GetSize(); ++i) {
        LetBonesCollide(i);
        if (ObjectDatas_Z* data = datas[i].Get()) data->DisableFlag(Locked | HiddenInAnyViewport);
    }
    return datas.GetSize();
}

// ---- Shapes

const SphereColBone_Z* Skel_Z::ItSphere(s32& index, const Name_Z& name) const {
    return NextPrimitive(namedSpheres, index, [&](const SphereCol_Z& each) { return each.Name == name; });
}

bool Skel_Z::UpdateBSphere() {
    // The bounding sphere leaves out the spheres with these names.
    static constexpr Name_Z Ranges[] = {Name_Z("LOD"), Name_Z("SHADOW"), Name_Z("KICK"), Name_Z("NFADE"),
                                        Name_Z("FADE")};
    bool used = false;
    const auto add = [&](const SphereColBone_Z& shape) {
        if (!shape.Bone) return;
        const Sphere_Z placed = shape.Bone->GetWorldMatrix() * shape.Shape;
        // After a restart, the first sphere replaces the old bounds and the next ones are joined
        // to it. If no sphere has a bone, the flag stays set for the next call.
        sphere = HasFlag(ObjectDataFlag::SphereRestarts) ? placed : sphere + placed;
        DisableFlag(ObjectDataFlag::SphereRestarts);
        used = true;
    };
    for (const SphereColBone_Z& shape : spheres) add(shape);
    for (const SphereColBone_Z& shape : namedSpheres)
        if (std::ranges::find(Ranges, shape.Name) == std::end(Ranges)) add(shape);
    return used;
}
