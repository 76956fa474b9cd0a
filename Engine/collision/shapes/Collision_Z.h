/// Collision queries and their results.
///
/// - A query has a shape (`Segment_Z`, `Sphere_Z`, `Capsule_Z`), two masks and a result that the caller owns. A result
///   takes no memory from the heap, unless it is a list of shapes for rigid bodies.
/// - The low half of a mask selects primitives by the flags that they have in the data. Usually, a query touches a
///   primitive that has a flag of the include mask and none of the exclude mask. The high half of the include mask
///   switches on whole kinds of primitives.
/// - Primitive tests work in the space of the object. They fill a `CollisionReport_Z` or add contacts; the queries of
///   objects and worlds convert these to world space. The nearest hit wins.
/// - Results hold plain pointers: read them in the frame of the query, or keep handles.
/// - Queries and their results are in world units; Y points up.
///
/// `shapes/` tests one shape against another. `queries/` holds the queries of objects and worlds; a query starts in
/// WorldCollision.cpp. `movers/` moves things, and uses the queries to find what they hit; start at ObjectMove_Z.h.
#pragma once

#include "Box_Z.h"
#include "Flags_Z.h"
#include "Segment_Z.h"
#include "Sphere_Z.h"
#include "StaticArray_Z.h"

class BoneNode_Z;
class Node_Z;
class ObjectDatas_Z;
class Object_Z;

/// The kinds of primitives: the high half of masks and of result flags. Mesh triangles have no kind of their own. A
/// query with any of the mesh kinds touches them, and the high half of their result flags is 0.
namespace ColKind {
constexpr u64 Patches = 0x1ull << 32; ///< in an exclude mask: leaves out all patches; in an include mask: no effect
constexpr u64 Walls = 0x2ull << 32;   ///< invisible walls that rise from edges of a surface (Surface_Z)
constexpr u64 VolumeBoxes = 0x4ull << 32;
constexpr u64 RotatingShapes = 0x8ull << 32;
constexpr u64 Particles = 0x10ull << 32;
constexpr u64 MeshCylinders = 0x20ull << 32;
constexpr u64 MeshBoxes = 0x40ull << 32;
constexpr u64 MeshSpheres = 0x80ull << 32;
constexpr u64 Mesh = MeshCylinders | MeshBoxes | MeshSpheres;
constexpr u64 LodCylinders = 0x100ull << 32;
constexpr u64 LodBoxes = 0x200ull << 32;
constexpr u64 LodSpheres = 0x400ull << 32;
constexpr u64 Lod = LodCylinders | LodBoxes | LodSpheres;
constexpr u64 BoneBoxes = 0x800ull << 32;
constexpr u64 BoneSpheres = 0x1000ull << 32;
constexpr u64 MoreBoneSpheres = 0x2000ull << 32; ///< the named spheres of a skeleton
/// The patches of a surface that changes its shape. Has no effect, because no hit is ever of this kind.
constexpr u64 ChangingPatches = 0x80000ull << 32;
// Not kinds, but options of a query:
constexpr u64 MergeContacts = 0x8000ull << 32; ///< a sphere query merges its contacts into a few
constexpr u64 FirstNode = 0x10000ull << 32;    ///< line casts and sphere queries stop after the first node that is hit
} // namespace ColKind

/// What a query may touch: ColKind and PrimitiveFlag. The usual ones have names in QueryMasks.h.
struct ColMasks {
    u64 Include = 0;
    u64 Exclude = 0;

    /// Whether the include mask has any of these bits.
    constexpr bool Includes(u64 bits) const { return (Include & bits) != 0; }
    constexpr bool Excludes(u64 bits) const { return (Exclude & bits) != 0; }
    /// Whether the query touches a primitive with these flags.
    constexpr bool Selects(u64 flags) const { return Includes(flags) && !Excludes(flags); }
    /// The same masks, but including these bits.
    constexpr ColMasks With(u64 bits) const { return {Include | bits, Exclude & ~bits}; }
    /// The same masks, but excluding these bits.
    constexpr ColMasks Without(u64 bits) const { return {Include & ~bits, Exclude | bits}; }
};

/// The nearest hit of several primitive tests. A test usually accepts a hit up to `Dist`, and then lowers `Dist` to it.
struct CollisionReport_Z {
    static constexpr f32 Nothing = 1e10f;

    Vec4f Point;  ///< the hit; for a moving sphere its centre at the contact
    Vec4f Normal; ///< unit, back towards the query
    f32 Dist = Nothing;
    s32 Index = -1;
    u64 Flags = 0; ///< kind and primitive flags
    BoneNode_Z* SubNode = nullptr;

    bool HasHit() const { return Dist < Nothing; }
    /// Stores a hit. Always answers true, so that a test can end with `return report.Set(...)`.
    bool Set(f32 distance, const Vec3f& point, const Vec3f& normal) {
        Dist = distance, Point = Vec4f(point), Normal = Vec4f(normal);
        return true;
    }
};

/// How deep a shape is in another.
struct PENETRATION {
    f32 Depth;
    Vec3f Point;  ///< where they touch
    Vec3f Normal; ///< unit, the way out for the first shape
};

/// The nearest hit of a line cast or a moving sphere, in world space.
struct ColLineResult_Z {
    Vec4f Point;  ///< the hit; for a moving sphere its centre at the contact
    Vec4f Normal; ///< unit
    f32 Dist = 0.0f;
    f32 U, V;               ///< line casts and moving spheres set both to 0; for an edge that a character catches, `U`
                            ///< is the place along it, from 0 to 1
    s32 Index = -1;         ///< of the primitive in its object; has no meaning for particles and mesh triangles
    u64 Flags = 0;          ///< kind and primitive flags
    Node_Z* Node = nullptr; ///< null, like the next two, until something is hit
    Object_Z* Object = nullptr;
    ObjectDatas_Z* ObjectData = nullptr;
    BoneNode_Z* SubNode = nullptr; ///< only when a skeleton was hit
    bool Hit = false;

    /// Whether a hit at this distance replaces the present one.
    bool IsNearer(f32 distance) const { return !Hit || distance < Dist; }
};

/// One contact of a sphere that overlaps something.
struct ColSphereResult_Z {
    Vec3f Point;            ///< where the two touch
    f32 Dist;               ///< from the sphere's centre to the surface touched; negative behind it
    Vec3f Normal;           ///< unit, away from the surface
    Node_Z* Node = nullptr; ///< null while the contact is still in the object's space
    u64 Flags = 0;
    s32 Index = -1; ///< of a patch, or of a shape in a skeleton's list; has no meaning for others
};
using ColSphereResults = StaticArray_Z<ColSphereResult_Z, 256>;

/// Adds a contact for the caller to fill in. In a full array it replaces the last one.
template <s32 Capacity>
ColSphereResult_Z& AddContact(StaticArray_Z<ColSphereResult_Z, Capacity>& contacts) {
    if (contacts.IsFull()) contacts.Remove(Capacity - 1);
    return contacts[contacts.Add({})];
}

/// The nearest edge that a character can hold on to.
struct ClingLineResult_Z {
    Vec3f Point;      ///< on the edge
    f32 Dist = 0.0f;  ///< from the origin of the query
    Vec3f Normal;     ///< level, at right angles to the edge
    f32 Along = 0.0f; ///< place on the edge's curve
    Node_Z* Node = nullptr;
    s32 Index = -1; ///< of the edge
    bool Found = false;
};
