/// The triangles by which a mesh can be touched, sorted into a tree of boxes.
/// What loads without a complaint can be followed without checks: a child stands behind its parent, leaves hold only
/// triangles that are there, and triangles only vertices and materials that the mesh has.
#pragma once

#include "DynArray_Z.h"
#include "Math_Z.h"

class DataReader_Z;

class AABBCol_Z {
public:
    /// Solid on the side of (B - A) x (C - A).
    struct Triangle {
        u16 A, B, C;  ///< vertices of the mesh
        u16 Material; ///< its ColFlag is what queries select by
    };
    struct Node {
        Vec3f Min, Max;
        u16 Child[2]; ///< nodes; 0 and 0 for a leaf
        // Of a leaf:
        u16 FirstTriangle;
        u16 NbTriangles;

        bool IsLeaf() const { return Child[0] == 0; }
    };

    void Load(DataReader_Z& in);
    /// Whether the triangles fit a mesh with so many vertices and materials.
    bool Fits(s32 nbVertices, s32 nbMaterials) const;
    void Flush() { triangles.Flush(), nodes.Flush(); }

    const DynArray_Z<Triangle>& GetTriangles() const { return triangles; }
    const DynArray_Z<Node>& GetNodes() const { return nodes; } ///< the root comes first

private:
    DynArray_Z<Triangle> triangles;
    DynArray_Z<Node> nodes;
};
