/// The triangles of a mesh for collision queries, sorted into a tree of boxes.
/// A tree that has loaded without an error can be searched without checks: a child comes after its parent, and leaves
/// refer only to triangles that exist. `Fits` checks that the mesh has the vertices and materials of the
/// triangles.
#pragma once

#include "ObjectQueries.h"
#include "ResourceObject_Z.h"
#include "Vec3f_S16_Z.h"
#include <span>

class Material_Z;
using MaterialLinks = DynArray_Z<Link_Z<Material_Z>>;

class AABBCol_Z {
public:
    static constexpr s32 MaxDepth = 64; ///< of the stack that a search of the tree uses

    /// Solid only on the side of (B - A) x (C - A).
    struct Triangle {
        u16 A, B, C;  ///< vertices of the mesh
        u16 Material; ///< queries select triangles by its ColFlag
    };
    struct Node {
        Vec3f Min, Max;
        u16 Child[2]; ///< indices of nodes; 0 and 0 for a leaf
        // Only for a leaf:
        u16 FirstTriangle;
        u16 NbTriangles;

        bool IsLeaf() const { return Child[0] == 0; }
    };

    void Load(DataReader_Z& in);
    /// Whether a mesh with this many vertices and materials has all those that the triangles refer to.
    bool Fits(s32 nbVertices, s32 nbMaterials) const;
    void Flush() { triangles.Flush(), nodes.Flush(); }

    /// What a query needs besides its shape: the mesh's vertices and materials, and the masks.
    struct Selection {
        const DynArray_Z<Vec3f_S16_Z>& Vertices;
        const MaterialLinks& Materials;
        ColMasks Masks;
    };
    // Both of these work in the space of the mesh. They answer true when they have put a new hit into the report.
    bool Intersect(const Segment_Z& segment, const Selection& selection, CollisionReport_Z& report) const;
    bool Intersect(const Capsule_Z& capsule, const Selection& selection, CollisionReport_Z& report) const;
    /// Adds a contact for each triangle touched.
    void Intersects(const Sphere_Z& sphere, const Selection& selection, ColSphereResults& contacts) const;
    /// Appends the triangles that a sphere touches, in world space.
    void Intersects(Node_Z* node, const Sphere_Z& local, const Sphere_Z& world, const Selection& selection,
                    DynArray_Z<TriangleFlag_Z, 8>& out) const;

    const DynArray_Z<Triangle>& GetTriangles() const { return triangles; }
    const DynArray_Z<Node>& GetNodes() const { return nodes; } ///< the root comes first

private:
    bool IsSound() const;
    std::span<const Triangle> GetTriangles(u16 leaf) const {
        return {triangles.begin() + nodes[leaf].FirstTriangle, nodes[leaf].NbTriangles};
    }
    template <class Touches, class Visit>
    void ForLeaves(Touches touches, Visit visit) const;
    template <class Touches, class Visit>
    void ForTriangles(const Selection& selection, Touches touches, Visit visit) const;

    DynArray_Z<Triangle> triangles;
    DynArray_Z<Node> nodes;
};
