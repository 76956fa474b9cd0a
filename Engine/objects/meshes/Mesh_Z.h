/// Geometry, sorted by material, and the shapes for collisions with it.
///
/// - The data is kept in auxiliary RAM, and loaded into main memory when needed. So Load and Clean run again and again.
/// - The renderer's mesh derives from this class. It also loads the display lists, which come after this class's
///   record.
#pragma once

#include "AABBCol_Z.h"
#include "ColPrimitive_Z.h"
#include "DistanceFade_Z.h"
#include "MeshVolume_Z.h"
#include "Points_Z.h"
#include "Vec3f_S16_Z.h"

class Material_Z;
using Material_ZHdl = Handle_Z<Material_Z>;

class Mesh_Z : public Points_Z {
public:
    /// The node's mesh, with its data loaded into main memory; null when the node shows something else.
    static Mesh_Z* Of(const Node_Z* node);

    Mesh_Z();

    void Load(DataReader_Z& in) override;
    void EndLoad() override;
    void EndLoadLinks() override;
    /// Frees the mesh's data, but keeps the fade distances and the size of the shadow volume.
    void Clean() override;
    bool MarkHandles() override;
    /// Sets the alpha. The renderer's subclass draws.
    void Draw(DrawInfo_Z& info, ObjectDatas_Z* data) override;

    // These test the mesh's shapes and triangles (MeshCollision.cpp).
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                           ColMasks masks) override;
    bool GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                            ColMasks masks) override;
    bool GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule, ColLineResult_Z& result,
                                  ColMasks masks) override;
    s32 GetCollisionBoxes(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
                          ColMasks masks) override;
    /// Finds no triangles unless `gData.TriangleCollision` is set.
    s32 GetCollisionTriangles(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                              DynArray_Z<TriangleFlag_Z, 8>& out, ColMasks masks) override;
    s32 GetCollisionSpheres(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<SphereFlag_Z, 8>& out,
                            ColMasks masks) override;

    const MaterialLinks& GetMaterials() const { return materials; }
    const DynArray_Z<SphereCol_Z, 8>& GetColSpheres() const { return primitives.Spheres; }
    const DynArray_Z<BoxCol_Z, 8>& GetColBoxes() const { return primitives.Boxes; }
    const DynArray_Z<CylindreCol_Z, 8>& GetColCylinders() const { return primitives.Cylinders; }
    const AABBCol_Z& GetColTree() const { return tree; }
    const DynArray_Z<Vec3f_S16_Z>& GetColVertices() const { return colVertices; }
    const DistanceFade_Z& GetFade() const { return fade; }
    s32 GetShadowSize() const { return shadowSize; }

protected:
    u64 GetDataKind() const override { return LinkKind<MeshData_Z>(); }

    MaterialLinks materials;
    ColPrimitives_Z primitives{ColKind::Mesh};
    AABBCol_Z tree;
    DynArray_Z<Vec3f_S16_Z> colVertices; ///< vertices of the triangles in `tree`; also used for drawing
    DistanceFade_Z fade;
    /// Determines how much memory the mesh's shadow gets while it is drawn. If the shadow needs more, the mesh casts
    /// none.
    s32 shadowSize = 0;
};

/// A node's own data for a mesh: the volume that casts its shadow.
class MeshData_Z : public ObjectDatas_Z {
public:
    void Load(DataReader_Z& in) override;
    ObjectDatas_ZHdl Clone(const Object_ZHdl& object) override;

    MeshVolume_Z& GetVolume() { return volume; }

protected:
    MeshVolume_Z volume;
};
