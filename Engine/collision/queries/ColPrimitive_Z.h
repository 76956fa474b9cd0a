/// A collision shape of a mesh, of an object with levels of detail or of a skeleton.
#pragma once

#include "DataReader_Z.h"
#include "ObjectQueries.h"

template <class T>
struct ColPrimitive_Z {
    T Shape;       ///< in the space of its owner; in a skeleton, of its bone
    u32 Flags = 0; ///< PrimitiveFlag
    Name_Z Name;

    static constexpr u32 FileSize = T::FileSize + 8;
    void Load(DataReader_Z& in) {
        Shape.Load(in);
        Flags = in.U32();
        Name = in.Name();
    }
};
using SphereCol_Z = ColPrimitive_Z<Sphere_Z>;
using BoxCol_Z = ColPrimitive_Z<Box_Z>;
using CylindreCol_Z = ColPrimitive_Z<Cylindre_Z>;

/// The collision cylinders, boxes and spheres of a mesh or of an object with levels of detail. The triangles of a mesh
/// are in AABBCol_Z.
class ColPrimitives_Z {
public:
    /// `kinds`: ColKind::Mesh or ColKind::Lod.
    explicit ColPrimitives_Z(u64 kinds) : kinds(kinds) {}
    void Flush() { Spheres.Flush(), Boxes.Flush(), Cylinders.Flush(); }

    // Find the nearest hit, in the owner's space.
    void Intersect(const Segment_Z& segment, CollisionReport_Z& report, ColMasks masks) const;
    void Intersect(const Capsule_Z& capsule, CollisionReport_Z& report, ColMasks masks) const;
    void Intersect(const Sphere_Z& sphere, CollisionReport_Z& report, ColMasks masks) const;
    /// Adds all contacts, in the owner's space.
    void Intersects(const Sphere_Z& sphere, ColSphereResults& contacts, ColMasks masks) const;

    // Append, in world space, the shapes that touch `around` and have a flag of the include mask; answer how many.
    // `bounds`: the owner's bounding sphere, in its own space.
    s32 Gather(Node_Z* node, const Sphere_Z& bounds, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
               ColMasks masks) const;
    s32 Gather(Node_Z* node, const Sphere_Z& bounds, const Sphere_Z& around, DynArray_Z<SphereFlag_Z, 8>& out,
               ColMasks masks) const;

    DynArray_Z<SphereCol_Z, 8> Spheres;
    DynArray_Z<BoxCol_Z, 8> Boxes;
    DynArray_Z<CylindreCol_Z, 8> Cylinders;

private:
    template <class Visit>
    void ForEachList(Visit visit) const;

    u64 kinds;
};
