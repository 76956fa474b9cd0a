/*
 * Bends the meshes of a skin by the bones of a skeleton, then draws them or casts their shadows.
 * The skeleton holds one matrix for each usable bone, and these must be up to date before a mesh
 * is bent. Each mesh's rest vertices go through the matrices, and the weighted results are added
 * up bone by bone in arrays that must start at zero. Drawing packs the sums into blocks from the
 * renderer and reuses the mesh's own display lists, while shadows and bounding spheres work on
 * floats.
 */
#include "SkinGC_Z.h"
#include "DrawInfo_Z.h"
#include "GCRenderer_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "Omni_Z.h"
#include <algorithm>

void SkinStreamList_Z::SetStream() {
    bindArray(GXAttribute::Position, positions, sizeof(Vec3f_S16_Z), nbPositions);
    bindArray(GXAttribute::Normal, normals, PerNormal, nbNormals);
    bindArray(GXAttribute::Texture0, coordinates, PerCoordinate * sizeof(s16), nbCoordinates);
}

void SkinStreamList_Z::SetVtxDesc() {
    constexpr GXSource Index = GXSource::Index16;
    describeVertex({.position = Index, .normal = Index, .texture0 = Index});
}

// ---- The skeleton's matrices

SkelGC_Z::SkelGC_Z() : updatedFrame(gData.FrameCount - 1) {}

ObjectDatas_ZHdl SkelGC_Z::Clone(const Object_ZHdl& object) {
    const Handle_Z<SkelGC_Z> copy(Skel_Z::Clone(object));
    if (SkelGC_Z* skeleton = copy.Get()) skeleton->InitConstant();
    return copy;
}

void SkelGC_Z::InitConstant() {
    streams.SetSize(GetNbOtherDatas());
    matrixOfBone.SetSize(GetNbBones());
    s16 count = 0;
    // Only bones with both a posed and a rest node get a matrix. If the second of three bones
    // lacks one, the slots are 0, -1, 1.
    for (s32 id = 0; id < matrixOfBone.GetSize(); ++id)
        matrixOfBone[id] = GetBoneNode(id) && GetOrgBoneNode(id) ? count++ : s16(-1);
    // An empty map keeps UpdateMatrices from writing to matrices that got no memory.
    if (!matrices.SetSize(count)) matrixOfBone.Flush();
}

void SkelGC_Z::Draw(DrawInfo_Z&) {
    // The exchange marks the frame as done, so the matrices are computed once even if the skin is
    // drawn several times and also casts a shadow. The constructor starts one frame behind so that
    // the first call counts.
    if (std::exchange(updatedFrame, gData.FrameCount) != gData.FrameCount) UpdateMatrices();
}

void SkelGC_Z::UpdateMatrices() {
    for (s32 id = 0; id < matrixOfBone.GetSize(); ++id) {
        if (matrixOfBone[id] < 0) continue;
        const BoneNode_Z* bone = GetBoneNode(id);
        // Undoes the rest pose, then applies the current one, so a bone still at rest leaves its
        // vertices where they are. A bone whose node has gone keeps its last matrix.
        if (BoneNode_Z* rest = bone ? GetOrgBoneNode(id) : nullptr)
            ConcatMat4x4(bone->GetWorldMatrix(), rest->GetInverseWorldMatrix(), matrices[matrixOfBone[id]]);
    }
}

// ---- Bending

namespace {

// The coordinates of a point are computed together, in one register.
using Lanes = f32 __attribute__((vector_size(16)));
using IntLanes = s32 __attribute__((vector_size(16)));

template <class Int>
Lanes Unpack(Int x, Int y, Int z) {
    return __builtin_convertvector((IntLanes{x, y, z, 0}), Lanes);
}

/// Rounds, and limits the values to the range of Int; NaN becomes the lowest.
template <class Int>
IntLanes Pack(Lanes v) {
    constexpr s32 Lowest = std::numeric_limits<Int>::min();
    constexpr Lanes Zero = {}, Range = Zero + f32(std::numeric_limits<Int>::max() - Lowest);
    // Shifts the range to start at 0, where cutting off the fraction rounds alike for both signs.
    // For s8, -2.6 becomes 125.9, then 125, and 125 - 128 is -3; 200 becomes 328.5, is held at 255
    // and ends as 127.
    v += 0.5f - f32(Lowest);
    v = v > Zero ? v : Zero;
    v = v < Range ? v : Range;
    return __builtin_convertvector(v, IntLanes) + Lowest;
}

struct Rows {
    Lanes x, y, z, place;

    // Copied byte for byte, so Mat4x4 must be four rows of four floats. The copy makes no demand
    // on the matrix's alignment.
    explicit Rows(const Mat4x4& matrix) { std::memcpy(static_cast<void*>(this), &matrix, sizeof(Rows)); }
    Lanes Turn(Lanes v) const { return x * v[0] + y * v[1] + z * v[2]; }
};

/// For drawing, CalcSkin adds up a mesh's vertex positions here, bone by bone, in the unit of packed positions.
Vec4f gVertexSkinning[SkinGC_Z::MaxVertices];

/// Adds one bone's share to the sums. `scale` converts packed positions to the unit of the sums.
void TransformVertices(const Mat4x4& matrix, const DynArray_Z<BlendVtx_Z>& weights, const Vec3f_S16_Z* rest, f32 scale,
                       Vec4f* sums) {
    const Rows rows(matrix);
    // Packed positions count steps, so the translation is converted to steps before the two are
    // added; `scale` then applies to both.
    const Lanes place = rows.place * SkinGC_Z::StepsPerUnit;
    for (const BlendVtx_Z& blend : weights) {
        const Vec3f_S16_Z& from = rest[blend.Index];
        void* target = sums + blend.Index;
        Lanes sum;
        std::memcpy(&sum, target, sizeof(sum));
        // Nothing divides by the total weight, so a vertex's weights should add up to 1: shares of
        // 0.75 at 4 and 0.25 at 8 give 3 + 2 = 5.
        sum += (rows.Turn(Unpack(from.X, from.Y, from.Z)) + place) * (blend.Weight * scale);
        std::memcpy(target, &sum, sizeof(sum));
    }
}

void TransformNormals(const Mat4x4& matrix, const DynArray_Z<BlendVtx_Z>& weights, const s8* rest, s8* sums) {
    const Rows rows(matrix);
    for (const BlendVtx_Z& blend : weights) {
        const s8* from = rest + blend.Index * PerNormal;
        s8* to = sums + blend.Index * PerNormal;
        // Each bone's share is rounded and limited as it is added, so the sum needs no array of
        // floats. A length of 1 is 64, which leaves headroom up to 127. Normals turn but don't get
        // the translation.
        const IntLanes sum =
            Pack<s8>(Unpack(to[0], to[1], to[2]) + rows.Turn(Unpack(from[0], from[1], from[2])) * blend.Weight);
        to[0] = s8(sum[0]), to[1] = s8(sum[1]), to[2] = s8(sum[2]);
    }
}

void PackVertex(const Vec4f* sums, Vec3f_S16_Z* out, s32 count) {
    for (s32 i = 0; i < count; ++i) {
        const IntLanes packed = Pack<s16>(Lanes{sums[i].x, sums[i].y, sums[i].z, sums[i].w});
        out[i] = {s16(packed[0]), s16(packed[1]), s16(packed[2])};
    }
}

s32 CountNormals(const MeshGC_Z& mesh) { return mesh.GetPackedNormals().GetSize() / PerNormal; }

/// Null when there is no skeleton, or it has no bones.
SkelGC_Z* SkeletonOf(ObjectDatas_Z* data) {
    Skel_Z* skeleton = Skel_Z::From(data);
    return skeleton && skeleton->GetRoot() ? static_cast<SkelGC_Z*>(skeleton) : nullptr;
}

} // namespace

template <class Visit>
bool SkinGC_Z::ForEachBlend(const SkelGC_Z& skeleton, s32 index, s32 nbVertices, s32 nbNormals, Visit visit) {
    for (const Bone_Z& bone : bones) {
        const ObjectBlend_Z* blend = bone.FindBlend(index);
        const Mat4x4* matrix = skeleton.GetSkinningMatrix(bone.Id);
        if (!blend || !matrix) continue;
        // Checked before the visit, because the visitors use the blend's indices unchecked. A
        // misfit stops the walk when earlier bones may have been added already, so the caller must
        // drop its sums. It is logged once per skin.
        if (!blend->Fits(nbVertices, nbNormals)) {
            if (!std::exchange(isMisfitReported, true))
                LogLine("Skin %s has a weight for a vertex that mesh %d lacks", GetDebugName(), index);
            return false;
        }
        visit(*matrix, *blend);
    }
    return true;
}

bool SkinGC_Z::CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec3f_S16_Z* positions,
                        s8* normals) {
    const DynArray_Z<Vec3f_S16_Z>& rest = mesh.GetColVertices();
    // gVertexSkinning has a fixed size and is shared by all skins, so a larger mesh is refused,
    // and the sums must be packed before the next mesh is bent.
    if (rest.GetSize() > MaxVertices) return false;
    std::fill_n(gVertexSkinning, rest.GetSize(), VEC4F_NULL);
    std::fill_n(normals, mesh.GetPackedNormals().GetSize(), s8(0));
    const auto bend = [&](const Mat4x4& matrix, const ObjectBlend_Z& blend) {
        TransformVertices(matrix, blend.Vertices, rest.GetArrayPtr(), 1, gVertexSkinning);
        TransformNormals(matrix, blend.Normals, mesh.GetPackedNormals().GetArrayPtr(), normals);
    };
    if (!ForEachBlend(skeleton, index, rest.GetSize(), CountNormals(mesh), bend)) return false;
    PackVertex(gVertexSkinning, positions, rest.GetSize());
    return true;
}

bool SkinGC_Z::CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec4f* positions) {
    const DynArray_Z<Vec3f_S16_Z>& rest = mesh.GetColVertices();
    // Sums straight into the caller's array, which must have room for all the mesh's vertices. The
    // scale of 1 / StepsPerUnit turns steps back into units.
    std::fill_n(positions, rest.GetSize(), VEC4F_NULL);
    const auto bend = [&](const Mat4x4& matrix, const ObjectBlend_Z& blend) {
        TransformVertices(matrix, blend.Vertices, rest.GetArrayPtr(), 1 / StepsPerUnit, positions);
    };
    return ForEachBlend(skeleton, index, rest.GetSize(), CountNormals(mesh), bend);
}

void SkinGC_Z::UpdateBSphere(const ObjectDatas_ZHdl& data) {
    SkelGC_Z* skeleton = SkeletonOf(data.Get());
    if (!skeleton) return;
    // Called directly, since Draw would skip the update if the frame already had one.
    skeleton->UpdateMatrices();
    DynArray_Z<Vec3f> posed;
    for (s32 i = 0; i < GetNbMeshes(); ++i) {
        auto* mesh = static_cast<MeshGC_Z*>(GetMesh(i));
        if (!mesh || mesh->GetPoints().IsEmpty() || !posed.SetSize(mesh->GetPoints().GetSize(), true)) continue;
        // `posed` is reused from mesh to mesh, so the last mesh's sums must go.
        std::ranges::fill(posed, VEC3F_NULL);
        const auto bend = [&](const Mat4x4& matrix, const ObjectBlend_Z& blend) {
            for (const auto& [vertex, weight] : blend.Vertices)
                posed[s32(vertex)] += matrix * mesh->GetPoints()[s32(vertex)] * weight;
        };
        if (!ForEachBlend(*skeleton, i, posed.GetSize(), CountNormals(*mesh), bend)) continue;
        Sphere_Z around = mesh->GetSphere();
        around.Set(posed.GetArrayPtr(), posed.GetSize());
        mesh->GrowSphere(around);
        GrowSphere(mesh->GetSphere());
    }
    skeleton->UpdateBSphere();
    sphere += skeleton->GetSphere();
}

// ---- Drawing

void SkinGC_Z::Draw(DrawInfo_Z& info, ObjectDatas_Z* data) {
    SkelGC_Z* skeleton = SkeletonOf(data);
    if (!skeleton) return;
    skeleton->Draw(info);

    GCRenderer_Z& renderer = GetGCRenderer();
    renderer.SetLocal2Cam(info.localToCamera);
    Omni_Z::SetOmnis(GetBox(), info);
    const bool fading = renderer.SetLights(info, skeleton->GetDfltColor());
    renderer.PushOrder(SortDepth(info.clip.sphere));
    SkinStreamList_Z().SetVtxDesc();
    renderer.SetRenderContext(RenderContext::LitMesh);
    for (s32 i = 0; i < GetNbMeshes(); ++i) DrawMesh(info, *skeleton, i, fading);
}

void SkinGC_Z::DrawMesh(DrawInfo_Z& info, SkelGC_Z& skeleton, s32 index, bool fading) {
    const ObjectDatas_Z* own = skeleton.GetOtherDatas(index);
    if (own && own->HasFlag(ObjectDataFlag::Hidden)) return;
    SkinStreamList_Z* streams = skeleton.GetStreams(index);
    auto* mesh = static_cast<MeshGC_Z*>(GetMesh(index));
    if (!streams || !mesh) return;

    GCRenderer_Z& renderer = GetGCRenderer();
    const s32 nbVertices = mesh->GetColVertices().GetSize();
    // A deferred draw reads the vertices after this method has returned, so they go in blocks of
    // the renderer and not in local memory.
    const s16 positionBlock = renderer.AllocBlock(nbVertices * s32(sizeof(Vec3f_S16_Z)));
    const s16 normalBlock = renderer.AllocBlock(mesh->GetPackedNormals().GetSize());
    auto* positions = static_cast<Vec3f_S16_Z*>(renderer.GetBlockPtr(positionBlock));
    auto* normals = static_cast<s8*>(renderer.GetBlockPtr(normalBlock));
    if (positions && normals && CalcSkin(skeleton, index, *mesh, positions, normals)) {
        streams->positions = positions, streams->nbPositions = u32(nbVertices);
        streams->normals = normals, streams->nbNormals = u32(CountNormals(*mesh));
        streams->coordinates = mesh->GetPackedCoordinates().GetArrayPtr();
        streams->nbCoordinates = u32(mesh->GetPackedCoordinates().GetSize() / PerCoordinate);
        const u32 drawFlags = flags | ObjectFlag::SkinMesh;
        // True means that a deferred draw still needs the blocks, so they are kept. In the other
        // cases they are given back below.
        if (mesh->DrawWithMaterials(info, *streams, skeleton.GetMaterials(), drawFlags, fading)) return;
    }
    renderer.FreeBlock(positionBlock);
    renderer.FreeBlock(normalBlock);
}

void SkinGC_Z::DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) {
    SkelGC_Z* skeleton = SkeletonOf(data);
    if (!skeleton) return;
    skeleton->Draw(info);
    GetGCRenderer().SetLocal2Cam(info.localToCamera);
    if (Omni_Z::SetOmnis(GetBox(), info, false, ObjectFlag::CastsShadow) == 0) return;
    const Vec3f back = -Vec3f(MeshVolume_Z::GetExtrusionDir(info));
    MeshDataGC_Z::BeginVolumes(info);

    // The volumes of all the meshes are appended to one chain of linked draws. A mesh that is
    // skipped leaves `linked` as it was, so the next one carries on from the same draw.
    s32 linked = -1;
    for (s32 i = 0; i < GetNbMeshes(); ++i) {
        MeshDataGC_Z* own = MeshDataGC_Z::From(skeleton->GetOtherDatas(i));
        if (!own || own->HasFlag(ObjectDataFlag::Hidden) || own->GetVolume().Vertices.IsEmpty()) continue;
        DynArray_Z<Vec4f>& volume = own->GetVolume().Vertices;
        const auto* mesh = static_cast<const MeshGC_Z*>(GetMesh(i));
        // CalcSkin writes one entry per vertex without looking at the array's size, so the size is
        // checked here.
        if (!mesh || mesh->GetColVertices().GetSize() > volume.GetSize()) continue;
        if (!CalcSkin(*skeleton, i, *mesh, volume.GetArrayPtr())) continue;
        // The shadow volume has room for this many edges on the outline, and for as many faces towards the light.
        const f32 room = 0.7f * f32(mesh->GetShadowSize());
        // A shadow size of 1000, for example, gives room for 700 edges and 700 faces.
        linked = own->CastShadow(back, linked, room, room);
    }
}
