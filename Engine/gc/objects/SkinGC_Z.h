/// Draws skins: the processor bends each mesh into memory that lasts for the frame, and the mesh draws its lists over
/// those vertices. For a shadow it is bent into the volume of the mesh's data instead.
#pragma once

#include "MeshGC_Z.h"
#include "Skel_Z.h"
#include "Skin_Z.h"

/// The bent vertices of one mesh.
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
    /// Brings the matrices up to date, once in a frame.
    void Draw(DrawInfo_Z& info) override;
    void UpdateMatrices();

    /// What takes a point from the rest pose to the present one with this bone; null for a bone that it lacks.
    const Mat4x4* GetSkinningMatrix(s32 id) const {
        return u32(id) < u32(matrixOfBone.GetSize()) && matrixOfBone[id] >= 0 ? &matrices[matrixOfBone[id]] : nullptr;
    }
    /// One for each attached data; null beyond them.
    SkinStreamList_Z* GetStreams(s32 mesh) { return mesh < streams.GetSize() ? &streams[mesh] : nullptr; }

private:
    void InitConstant();

    DynArray_Z<Mat4x4> matrices;
    DynArray_Z<s16> matrixOfBone; ///< by id; -1 for none
    u32 updatedFrame;
    DynArray_Z<SkinStreamList_Z> streams;
};

class SkinGC_Z final : public Skin_Z {
public:
    static constexpr s32 MaxVertices = 2450;  ///< a mesh with more isn't drawn
    static constexpr f32 StepsPerUnit = 4096; ///< of its packed positions

    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;
    void DrawCastingShadow(DrawInfo_Z& info, ObjectDatas_Z* data) override;
    void UpdateBSphere(const ObjectDatas_ZHdl& data) override;

    /// Mesh number `index` in the pose of the skeleton's matrices, packed as the mesh is; the arrays are as long as the
    /// mesh's. A vertex without a weight stays at the origin. False when a weight names what the mesh lacks.
    bool CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec3f_S16_Z* positions, s8* normals);
    /// Only the positions, as floats.
    bool CalcSkin(const SkelGC_Z& skeleton, s32 index, const MeshGC_Z& mesh, Vec4f* positions);

private:
    /// Calls `visit(matrix, blend)` for each bone that moves the mesh; false at the first that doesn't fit it.
    template <class Visit>
    bool ForEachBlend(const SkelGC_Z& skeleton, s32 index, s32 nbVertices, s32 nbNormals, Visit visit);
    void DrawMesh(DrawInfo_Z& info, SkelGC_Z& skeleton, s32 index, bool fading);

    bool isMisfitReported = false;
};
