/// Meshes that bend with a skeleton, and lists that say which vertices follow which bone. A node's data for a skin is a
/// Skel_Z, which has attached data for each mesh. The renderer's skin derives from this class.
#pragma once

#include "NameTables_Z.h"
#include "Object_Z.h"

struct BlendVtx_Z {
    u32 Index; ///< of a vertex or a normal
    f32 Weight;
};

/// The vertices and normals of one mesh that one bone moves.
struct ObjectBlend_Z {
    using Relocatable_Z = void;

    s16 Mesh = 0;
    DynArray_Z<BlendVtx_Z> Vertices, Normals;
    u32 LastVertex = 0, LastNormal = 0; ///< the highest indices

    void Load(DataReader_Z& in);
    /// Whether a mesh of this size has all vertices and normals that are listed here.
    bool Fits(s32 nbVertices, s32 nbNormals) const {
        return (Vertices.IsEmpty() || LastVertex < u32(nbVertices)) &&
               (Normals.IsEmpty() || LastNormal < u32(nbNormals));
    }
};

struct Bone_Z {
    using Relocatable_Z = void;

    Name_Z Name;
    s32 Id = -1;
    DynArray_Z<ObjectBlend_Z> Blends;

    void Load(DataReader_Z& in);
    /// The bone's first entry for the mesh; further ones are ignored. Null when there is none.
    const ObjectBlend_Z* FindBlend(s32 mesh) const;
};

class Skin_Z : public Object_Z {
public:
    Skin_Z();

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void Clean() override;
    bool MarkHandles() override;
    /// Grows the bounding sphere around the skeleton's current pose.
    virtual void UpdateBSphere(const ObjectDatas_ZHdl& skeleton) {}

    // These test the shapes of the skeleton. Moving spheres never hit a skin.
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                           ColMasks masks) override;
    bool GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                            ColMasks masks) override;

    s32 GetNbMeshes() const { return meshes.GetSize(); }
    /// A mesh, with its data loaded into main memory; null when it is missing.
    Mesh_Z* GetMesh(s32 index) const;

protected:
    u64 GetDataKind() const override { return LinkKind<Skel_Z>(); }

    DynArray_Z<Bone_Z> bones;
    DynArray_Z<Link_Z<Mesh_Z>> meshes;
    DynArray_Z<u64> records; ///< loaded, but not used
    NameTables_Z tables;
};
