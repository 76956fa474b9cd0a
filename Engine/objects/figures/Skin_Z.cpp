#include "Skin_Z.h"
#include "AnimationManager_Z.h"
#include "Globals_Z.h"
#include "Mesh_Z.h"

/// Reads a list of vertices or normals with their weights. Answers the highest index in it.
static u32 LoadWeights(DataReader_Z& in, DynArray_Z<BlendVtx_Z>& weights) {
    LoadArray(in, weights, 8, [](DataReader_Z& from) { return BlendVtx_Z{from.U32(), from.F32()}; });
    u32 last = 0;
    for (const BlendVtx_Z& weight : weights) last = Max(last, weight.Index);
    return last;
}

/// Mesh, weights of vertices, weights of normals.
void ObjectBlend_Z::Load(DataReader_Z& in) {
    Mesh = in.S16();
    LastVertex = LoadWeights(in, Vertices);
    LastNormal = LoadWeights(in, Normals);
}

/// Name, blends.
void Bone_Z::Load(DataReader_Z& in) {
    Name = in.Name();
    LoadArray(in, Blends, 10);
}

const ObjectBlend_Z* Bone_Z::FindBlend(s32 mesh) const {
    for (const ObjectBlend_Z& blend : Blends)
        if (blend.Mesh == mesh) return &blend;
    return nullptr;
}

Skin_Z::Skin_Z() {
    geometryType = SKIN_Z;
    EnableFlag(ObjectFlag::Skinned);
}

/// Meshes, 8-byte records, bones, a byte that says whether tables of animations and sounds follow.
void Skin_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    LoadArray(in, meshes, 4);
    LoadArray(in, records, 8, &DataReader_Z::U64);
    LoadArray(in, bones, 8);
    if (in.U8()) tables.Load(in, *this, true);
    if (in.IsFailed()) Clean();
}

void Skin_Z::EndLoad() {
    Object_Z::EndLoad();
    UpdateLinks(meshes);
    tables.UpdateLinks();
    for (Bone_Z& bone : bones) bone.Id = gData.AnimMgr->GetNodeByName(bone.Name);
}

void Skin_Z::Clean() {
    Object_Z::Clean();
    bones.Flush();
    meshes.Empty();
    records.Empty();
}

bool Skin_Z::MarkHandles() {
    if (!Object_Z::MarkHandles()) return false;
    for (const Link_Z<Mesh_Z>& mesh : meshes) mesh.MarkHandles();
    tables.MarkHandles();
    return true;
}

Mesh_Z* Skin_Z::GetMesh(s32 index) const { return meshes[index].Get(); }
