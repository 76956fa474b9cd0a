// How a mesh answers collision queries: first with its cylinders, boxes and spheres, then with its triangles.

#include "Globals_Z.h"
#include "Mesh_Z.h"
#include "Node_Z.h"
#include "OverlapTests.h"

/// Whether a mesh takes part in a query. A skin leaves the answer to its bones, and a hidden mesh isn't in the way.
static bool Answers(const Mesh_Z& mesh, const ObjectDatas_Z* data, ColMasks masks) {
    return masks.Includes(ColKind::Mesh) && !mesh.HasFlag(ObjectFlag::SkinMesh) &&
           !(data && data->HasFlag(ObjectDataFlag::Hidden));
}

/// Brings the data of a mesh into main memory; false when there is no room. Before calling this, test the mesh's
/// bounds, which are always in memory. Otherwise every query would fetch all meshes around it, and even creatures that
/// stand still make queries.
static bool Fetch(const Mesh_Z& mesh) { return mesh.GetHandle().Get() != nullptr; }

bool Mesh_Z::GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                               ColMasks masks) {
    if (!Answers(*this, data, masks) || !SegmentVsSphere(segment, Loosen(node->GetWorldSphere())) || !Fetch(*this))
        return false;
    Segment_Z local;
    node->GetLocal(segment, local);
    CollisionReport_Z report;
    primitives.Intersect(local, report, masks);
    tree.Intersect(local, {colVertices, materials, masks}, report);
    KeepNearerHit(result, report, node, this, data);
    return result.Hit;
}

bool Mesh_Z::GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule,
                                      ColLineResult_Z& result, ColMasks masks) {
    if (!Answers(*this, data, masks)) return false;
    const Capsule_Z local = node->GetInverseWorldMatrix() * capsule;
    if (!SphereVsCapsule(sphere, local) || !Fetch(*this)) return false;
    CollisionReport_Z report;
    primitives.Intersect(local, report, masks);
    tree.Intersect(local, {colVertices, materials, masks}, report);
    return KeepNearerHit(result, report, node, this, data);
}

bool Mesh_Z::GetCollisionSphere(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, ColSphereResults& results,
                                ColMasks masks) {
    if (!Answers(*this, data, masks)) return false;
    const Sphere_Z local = node->GetInverseWorldMatrix() * around;
    if (!SphereVsSphere(local, sphere) || !Fetch(*this)) return false;
    const s32 before = results.GetSize();
    primitives.Intersects(local, results, masks);
    tree.Intersects(local, {colVertices, materials, masks}, results);
    return UpdateLocalCollisionSphereSA(results, before, node);
}

s32 Mesh_Z::GetCollisionBoxes(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
                              ColMasks masks) {
    return primitives.Gather(node, sphere, around, out, masks);
}

s32 Mesh_Z::GetCollisionSpheres(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                                DynArray_Z<SphereFlag_Z, 8>& out, ColMasks masks) {
    return primitives.Gather(node, sphere, around, out, masks);
}

s32 Mesh_Z::GetCollisionTriangles(Node_Z* node, ObjectDatas_Z* data, const Sphere_Z& around,
                                  DynArray_Z<TriangleFlag_Z, 8>& out, ColMasks masks) {
    if (!gData.TriangleCollision) return 0;
    Sphere_Z local;
    node->GetLocal(around, local);
    if (!SphereVsSphere(local, sphere)) return 0;
    const s32 before = out.GetSize();
    tree.Intersects(node, local, around, {colVertices, materials, masks}, out);
    return out.GetSize() - before;
}
