/// Draws skins: computes the vertices of each mesh in the skeleton's current pose, and has the mesh draw its display
/// lists with them. If a draw is deferred, these vertices last until it is done. For a shadow, the vertices are written
/// to the shadow volume in the mesh's data instead.
#pragma once

#include "MeshGC_Z.h"
#include "Skel_Z.h"
#include "Skin_Z.h"

/// The vertices of one mesh in the current pose.
class SkinStreamList_Z final : public StreamList_Z {
public:
    using Relocatable_Z = void;
    void SetStream() override;
    void SetVtxDesc() override;

    const Vec3f_S16_Z* positions = nullptr;
    const s8* normals = nullptr;
    const s16* coordinates = nullptr;
    u32 nbPositions = 0, nbNormals = 0, nbCoordinates = 0;
};

class SkelGC_Z final : public Skel_Z {
public:
    SkelGC_Z();
    void AfterEndLoad() override { InitConstant(); }
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;
    /// The first call in each frame updates the matrices.
    void Draw(DrawInfo_Z& info) override;
    void UpdateMatrices();

    /// The matrix by which this bone moves points from the rest pose to the current pose; null if the skeleton lacks
    /// the bone.
    const Mat4x4* GetSkinningMatrix(s32 id) const {
        return u32(id) < u32(matrixOfBone.GetSize()) && matrixOfBone[id] >= 0 ? &matrices[matrixOfBone[id]] : nullptr;
    }
    /// The vertices of a mesh, by its number; null beyond the last.
    SkinStreamList_Z* GetStreams(s32 mesh) { return mesh < streams.GetSize() ? &streams[mesh] : nullptr; }

private:
    void InitConstant();

    DynArray_Z<Mat4x4> matrices;
    DynArray_Z<s16> matrixOfBone; ///< by the bone's id; -1 for none
    u32 updatedFrame;
    DynArray_Z<SkinStreamList_Z> streams;
};

class SkinGC_Z final : public Skin_Z {
public:
    static constexpr s32 MaxVertices = 2450;  ///< a mesh with more isn't drawn
    static constexpr f32 StepsPerUnit = 4096; ///< the scale of packed positions

    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;
    void DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) override;
    void UpdateBSphere(const ObjectDatas_ZHdl& data) override;

    /// Computes the vertices of mesh number `index` in the current pose, packed like the mesh's own. Both arrays must
    /// be as long as the mesh's. A vertex without a weight ends up at the origin. False when the mesh has too many
    /// vertices, or when a weight names a vertex or normal that the mesh lacks.
    bool CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec3f_S16_Z* positions, s8* normals);
    /// Computes only the positions, as floats. The mesh may have any number of vertices.
    bool CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec4f* positions);

private:
    /// Calls `visit(matrix, blend)` for each bone that moves the mesh. Stops and answers false at a bone with a weight
    /// for a vertex or normal that the mesh lacks.
    template <class Visit>
    bool ForEachBlend(const SkelGC_Z& skeleton, s32 index, s32 nbVertices, s32 nbNormals, Visit visit);
    void DrawMesh(DrawInfo_Z& info, SkelGC_Z& skeleton, s32 index, bool fading);

    bool isMisfitReported = false;
};
