/// A shape that a mesh, a level-of-detail object or a skeleton can be touched by.
#pragma once

#include "Box_Z.h"
#include "DataReader_Z.h"
#include "Sphere_Z.h"

template <class T>
struct ColPrimitive_Z {
    T Shape;       ///< in the space of its owner
    u32 Flags = 0; ///< what queries select by (Collision_Z.h)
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
