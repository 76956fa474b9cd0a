/// What several kinds of objects share when they answer a query. They convert the query's shape to their own space
/// (`Node_Z::GetLocal`), test the primitives that the masks select, and convert the result to world space.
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

/// Calls `hits(primitive)` for the primitives that the masks select. `hits` must answer true only for a hit that is now
/// the report's nearest. The report then gets the index and the flags of the primitive.
template <class Primitives, class Hits>
void FindNearest(const Primitives& primitives, u64 kind, ColMasks masks, CollisionReport_Z& report, Hits hits) {
    ForSelected(primitives, kind, masks, [&](const auto& primitive, s32 index, u64 flags) {
        if (hits(primitive)) report.Index = index, report.Flags = flags;
    });
}

/// Converts a hit from the node's space to world space, and puts it into the result. True when it did so; false when
/// there is no hit, or when the result already has one that is as near.
bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, Node_Z* node, Object_Z* object,
                   ObjectDatas_Z* data);
/// The same, but takes the hit's distance in world space from the caller.
bool KeepNearerHit(ColLineResult_Z& result, const CollisionReport_Z& report, f32 distance, Node_Z* node,
                   Object_Z* object, ObjectDatas_Z* data);

/// Converts contacts from the node's space to world space.
void UpdateLocalCollisionSphere(ColSphereResult_Z* first, s32 count, Node_Z* node);
/// Converts the contacts that were added since the array had `before` entries; false when there are none.
bool UpdateLocalCollisionSphereSA(ColSphereResults& contacts, s32 before, Node_Z* node);

// The shapes around a rigid body, in world space, with their flags (PrimitiveFlag).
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
