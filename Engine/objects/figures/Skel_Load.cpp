// Lifecycle of a skeleton: its record, its tables by id, copies of it, and bones that are added later.
#include "AnimationManager_Z.h"
#include "DynamicAnim2_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Material_Z.h"
#include "Skel_Z.h"
#include <algorithm>

// Also runs at the start of Load and whenever loading or registering fails, so it has to cope with
// a half-built skeleton and with being called twice. `bones` and the shapes point into `store` and
// can't outlive it. Resetting `skelId` keeps the slot from being given back a second time.
void Skel_Z::Release() {
    delete[] std::exchange(store, nullptr);
    storeSize = 0;
    if (skelId >= 0 && gData.AnimMgr) gData.AnimMgr->RemoveSkelNodes(skelId);
    skelId = -1;
    bones.Flush();
    spheres.Flush();
    namedSpheres.Flush();
    boxes.Flush();
}

// The visitor gets the pointer by reference and may replace it. InsertNode depends on two calls
// visiting the shapes in the same order.
template <class Visit>
void Skel_Z::ForEachShapeBone(Visit visit) {
    for (SphereColBone_Z& shape : namedSpheres) visit(shape.Bone);
    for (SphereColBone_Z& shape : spheres) visit(shape.Bone);
    for (BoxColBone_Z& shape : boxes) visit(shape.Bone);
}

// ---- The record

/// A count, then each shape and the name of its bone.
template <class T>
void Skel_Z::LoadShapes(DataReader_Z& in, DynArray_Z<BonePrimitive_Z<T>, 8>& shapes) {
    LoadSize(in, shapes, ColPrimitive_Z<T>::FileSize + 4);
    for (BonePrimitive_Z<T>& shape : shapes) {
        shape.Load(in);
        // Searches `bones`, so Load must have filled that list before it reads any shapes.
        shape.Bone = FindNodeByName(in.Name());
    }
}

/// object data, sphere, bones, materials, attached data, for each of those the names of its bones, names of morph
/// targets, spheres, named spheres, boxes
void Skel_Z::Load(DataReader_Z& in) {
    Release();
    ObjectDatas_Z::Load(in);
    sphere.Load(in);
    store = BoneNode_Z::LoadStore(in, storeSize);
    // File order is enough for FindNodeByName while loading. RegisterBones later rebuilds the list
    // by id.
    for (s32 i = 0; i < storeSize; ++i) bones.Add(store + i);
    LoadArray(in, materials, 4);
    LoadArray(in, datas, 4);
    LoadSize(in, boneLinks, 4);
    for (DynArray_Z<s16>& ids : boneLinks)
        LoadArray(in, ids, 4, [](DataReader_Z& from) { return s16(gData.AnimMgr->GetNodeByName(from.Name())); });
    LoadArray(in, morphTargets, 4, [](DataReader_Z& from) { return MorphTarget_Z{from.Name()}; });
    LoadShapes(in, spheres);
    LoadShapes(in, namedSpheres);
    LoadShapes(in, boxes);
    if (in.IsFailed()) Release();
}

void Skel_Z::EndLoad() {
    ObjectDatas_Z::EndLoad();
    // A rejected entry becomes an empty link instead of being removed, because `boneLinks` and the
    // callers use the same indices as `datas`.
    for (Link_Z<ObjectDatas_Z>& data : datas) {
        data.Update();
        if (!IsOfKind(data.GetHandle(), LinkKind<Skel_Z>() | LinkKind<LodData_Z>())) continue;
        LogLine("Skeleton %s: a whole figure is attached to it, and left out", GetDebugName());
        data = {};
    }
    // Must come before RegisterAndRemap, which reads the names of the materials through these
    // links.
    UpdateLinks(materials);
    for (s32 i = 0; i < storeSize; ++i) store[i].EndLoad();
    RegisterAndRemap();
}

bool Skel_Z::MarkHandles() {
    if (!ObjectDatas_Z::MarkHandles()) return false;
    if (store) store->MarkHandles();
    for (const Link_Z<Material_Z>& material : materials) material.MarkHandles();
    for (const Link_Z<ObjectDatas_Z>& data : datas) data.MarkHandles();
    return true;
}

// ---- Tables by id

/// Fills a table of `size` ids with the bones. False when a bone's id is beyond the end of the table.
static bool ListById(BoneNode_Z* store, s32 count, s32 size, BoneArray& table) {
    // When the heap is full the table ends up empty, so every bone fails the range test below and
    // the answer is false.
    if (!table.SetSize(size)) table.Flush();
    std::ranges::fill(table, nullptr);
    bool fits = true;
    for (s32 i = 0; i < count; ++i) {
        const s32 id = gData.AnimMgr->GetNodeByName(store[i].GetName());
        // The unsigned comparison also rejects negative ids. If two bones share a name, the later
        // one takes the entry.
        if (u32(id) < u32(table.GetSize()))
            table[id] = store + i;
        else
            fits = false;
    }
    return fits;
}

void Skel_Z::RegisterAndRemap() {
    RegisterBones();
    RegisterMaterials();
    RegisterMorphTargets();
}

void Skel_Z::RegisterBones() {
    if (!store) return;
    AnimationManager_Z& manager = *gData.AnimMgr;
    store->InitNode();
    // The results are dropped on purpose: each name must have its number before GetNbNodes is used
    // as the size of the table.
    for (s32 i = 0; i < storeSize; ++i) manager.GetNodeByName(store[i].GetName());
    // A skeleton that already has a slot keeps it, so registering again doesn't take a second one.
    if (skelId < 0) skelId = manager.AddSkelId(GetName());
    if (skelId < 0) return Release();

    BoneArray& rest = manager.GetSkelNodes(skelId);
    // Only the first skeleton of a name gets here. Its bones are copied before anything animates
    // them, and the copy becomes the rest pose for all later ones.
    if (!manager.GetOriginalArray(skelId)) {
        BoneNode_Z* copy = BoneNode_Z::CopyStore(store, storeSize);
        if (!copy) return Release();
        manager.SetOriginalArray(skelId, copy);
        ListById(copy, storeSize, manager.GetNbNodes(), rest);
    }
    // Takes the size of the rest table, so that an id means the same in both. If the first
    // skeleton was registered with 40 known names, a later one's bone with id 45 stays in `store`
    // but can't be found through `bones`.
    if (!ListById(store, storeSize, rest.GetSize(), bones))
        LogLine("Skeleton %s has bones that the first of its name lacks: they are left out", GetDebugName());

    for (s32 id = 0; id < bones.GetSize(); ++id)
        if (DynamicAnim2_Z::IsNodeDynamic(bones[id], id))
            bones[id]->EnableBoneFlag(BoneFlag::Dynamic | BoneFlag::DynamicOn);
}

// Turns the list from file order into a table by id. With 12 known materials, a skeleton that uses
// ids 3 and 7 ends up with 12 entries, 10 of them empty links.
void Skel_Z::RegisterMaterials() {
    MaterialLinks byId;
    for (const Link_Z<Material_Z>& link : materials) {
        const Material_Z* material = link.Get();
        if (!material) continue;
        const s32 id = gData.AnimMgr->GetMaterialByName(material->GetName());
        // The table is resized inside the loop because looking up a new name can raise the number
        // of materials.
        if (id >= 0 && byId.SetSize(gData.AnimMgr->GetNbMaterials())) byId[id] = link;
    }
    materials.Swap(byId);
}

void Skel_Z::RegisterMorphTargets() {
    morphMap.Flush();
    for (s32 i = 0; i < morphTargets.GetSize(); ++i) {
        const s32 channel = gData.AnimMgr->GetMeshByName(morphTargets[i].Name);
        // Pads the map with -1 up to the channel: if the first target has channel 3, the map
        // becomes -1, -1, -1, 0. When the heap is full, the remaining targets stay out of reach. A
        // negative channel adds nothing.
        while (morphMap.GetSize() <= channel)
            if (morphMap.Add(-1) < 0) return;
        if (channel >= 0) morphMap[channel] = s16(i);
    }
    morphMap.Minimize();
}

// ---- Copies and new bones

ObjectDatas_ZHdl Skel_Z::Clone(const Object_ZHdl& object) {
    const Skel_ZHdl handle(ObjectDatas_Z::Clone(object));
    Skel_Z* copy = handle.Get();
    // Without bones, the copy has only what the base class gives it.
    if (!copy || !store) return handle;

    copy->sphere = sphere;
    const s32 count = store->GetNodeCount();
    BoneNode_Z* cursor = new BoneNode_Z[u32(count)];
    if (!cursor) return {};
    copy->store = store->Clone(cursor);
    copy->storeSize = count;
    // Takes the slot again under the same name, because the copy's own Release will give it back.
    copy->skelId = gData.AnimMgr->AddSkelId(GetName());
    CHECK_Z(skelId == copy->skelId, "SkelId==Skel->SkelId");
    ListById(copy->store, count, bones.GetSize(), copy->bones);

    copy->boneLinks = boneLinks;
    copy->datas = datas;
    // The links still lead to this skeleton's data. Each is replaced by a clone, so that hiding a
    // mesh on one figure leaves the other alone.
    for (Link_Z<ObjectDatas_Z>& link : copy->datas)
        if (ObjectDatas_Z* data = link.Get()) link = data->Clone(object);

    copy->namedSpheres = namedSpheres;
    copy->spheres = spheres;
    copy->boxes = boxes;
    // The copied shapes still point at this skeleton's bones, so each bone is looked up by name in
    // the copy. This needs `copy->bones`, which ListById has filled above.
    copy->ForEachShapeBone([&](BoneNode_Z*& bone) { bone = bone ? copy->FindNodeByName(bone->GetName()) : nullptr; });

    copy->materials = materials;
    // Animations change materials, so the copy can't go on sharing them.
    for (Link_Z<Material_Z>& link : copy->materials)
        if (Material_Z* material = link.Get()) link = material->Clone();
    copy->morphTargets = morphTargets;
    // When the heap is full, the copy may lack targets to which the map leads.
    if (copy->morphTargets.GetSize() == morphTargets.GetSize()) copy->morphMap = morphMap;
    return handle;
}

bool Skel_Z::InsertNode(const Name_Z& newName, const Name_Z& parentName) {
    // Remember the bones of the shapes by their indices, which are the same in the new store.
    DynArray_Z<s32> places;
    // Reserved before the bones move: once the old store is gone, the indices could no longer be
    // worked out from the pointers.
    if (!places.SetSize(namedSpheres.GetSize() + spheres.GetSize() + boxes.GetSize())) return false;
    s32* place = places.begin();
    ForEachShapeBone([&](const BoneNode_Z* bone) { *place++ = bone ? s32(bone - store) : -1; });
    if (!BoneNode_Z::InsertNode(store, storeSize, newName, parentName)) return false;

    ListById(store, storeSize, gData.AnimMgr->GetNbNodes(), bones);
    place = places.begin();
    // Walks the shapes in the same order as the first pass. `place` has to advance for shapes
    // without a bone too, or all later shapes would get their neighbour's bone.
    ForEachShapeBone([&](BoneNode_Z*& bone) {
        bone = *place < 0 ? nullptr : store + *place;
        ++place;
    });
    return true;
}
