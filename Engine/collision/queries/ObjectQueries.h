/// What all kinds of objects have in common when they answer a query: they bring the shape into their own space
/// (`Node_Z::GetLocal`), test what the masks select, and bring the answer back into the world.
#pragma once

#include "CollisionFastTriangle_Z.h"
#include "DynArray_Z.h"

/// Calls `visit(primitive, index, kind | its flags)` for the primitives of a list that the masks select.
template <class Primitives, class Visit>
void ForSelected(const Primitives& primitives, u64 kind, ColMasks masks, Visit visit) {
    if (!masks.Includes(kind)) return;
    for (s32 i = 0; i < primitives.GetSize(); ++i)
        if (masks.Selects(primitives[i].Flags)) visit(primitives[i], i, kind | primitives[i].Flags);
}

/// The same for the nearest hit: the report names the last primitive for which `hits(primitive)` was true.
template <class Primitives, class Hits>
void FindNearest(const Primitives& primitives, u64 kind, ColMasks masks, CollisionReport_Z& report, Hits hits) {
    ForSelected(primitives, kind, masks, [&](const auto& primitive, s32 index, u64 flags) {
        if (hits(primitive)) report.Index = index, report.Flags = flags;
    });
}

/// Copies a hit from the node's space into the result, unless that has a hit as near. True when it did.
bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, Node_Z* node, Object_Z* object,
                   ObjectDatas_Z* data);
/// The same for a report whose distance isn't measured in the node's space: `distance` is the one in the world.
bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, f32 distance, Node_Z* node,
                   Object_Z* object, ObjectDatas_Z* data);

/// Brings contacts from the node's space into the world.
void UpdateLocalCollisionSphere(ColSphereResult_Z* first, s32 count, Node_Z* node);
/// The same for all contacts that were added since the array had `before` entries; false when there are none.
bool UpdateLocalCollisionSphereSA(ColSphereResults& contacts, s32 before, Node_Z* node);

// What lies around a rigid body: shapes in world space, with their PrimitiveFlag.
struct TriangleFlag_Z {
    CollisionFastTriangle_Z Triangle;
    u32 Flags;
};
struct SphereFlag_Z {
    Sphere_Z Sphere;
    u32 Flags;
};
struct BoxFlag_Z {
    FastBox_Z Box;
    u32 Flags;
};

/// Appends the triangle if the sphere touches it; both are in world space.
void GatherTriangle(const CollisionFastTriangle_Z& triangle, u32 flags, const Sphere_Z& sphere,
                    DynArray_Z<TriangleFlag_Z, 8>& out);
