/*
 * Runs segment, capsule and sphere queries against a mesh's lists of cylinders, boxes and spheres.
 * ForEachList passes each list with its kind to a generic visitor, and the overloads of Test pick
 * the routine for each pair of shapes at compile time. The Intersect methods carry one report
 * through the three lists, while Intersects collects contacts. Gather instead copies the boxes or
 * spheres near a place into world space.
 */
#include "ColPrimitive_Z.h"
#include "Node_Z.h"
#include "OverlapTests.h"
#include "SweepTests.h"

// Gives all tests one name; the types of the shapes choose between them. `out`: a report, contacts and their flags, or
// nothing.
static bool Test(const Segment_Z& s, const Cylindre_Z& shape, auto& out) { return SegmentVsCylindre(s, shape, out); }
static bool Test(const Segment_Z& s, const Box_Z& shape, auto& out) { return SegmentVsBox(s, shape, out); }
static bool Test(const Segment_Z& s, const Sphere_Z& shape, auto& out) { return SegmentVsSphere(s, shape, out); }
static bool Test(const Capsule_Z& c, const Cylindre_Z& shape, auto& out) {
    return MovingSphereVsCylindre(c, shape, out);
}
// The box's bounding sphere is tested first. If the capsule misses it, the costlier test doesn't
// run and `out` stays as it was.
static bool Test(const Capsule_Z& c, const Box_Z& shape, auto& out) {
    return SphereVsCapsule(shape.GetSphere(), c) && MovingSphereVsBox(c, shape, out);
}
static bool Test(const Capsule_Z& c, const Sphere_Z& shape, auto& out) { return MovingSphereVsSphere(c, shape, out); }
// The sphere tests take a pack because they are called in three ways: with a report, with contacts
// and flags, and by GatherList with nothing, just for a yes or no.
static bool Test(const Sphere_Z& s, const Cylindre_Z& shape, auto&... out) {
    return SphereVsCylindre(s, shape, out...);
}
static bool Test(const Sphere_Z& s, const Box_Z& shape, auto&... out) { return SphereVsBox(s, shape, out...); }
static bool Test(const Sphere_Z& s, const Sphere_Z& shape, auto&... out) { return SphereVsSphere(s, shape, out...); }

/// Calls `visit(list, kind)` for each list of shapes.
template <class Visit>
void ColPrimitives_Z::ForEachList(Visit visit) const {
    // Each list gets only the bits of its own shape. If `kinds` holds MeshBoxes and LodSpheres,
    // the cylinders get 0, the boxes MeshBoxes and the spheres LodSpheres.
    visit(Cylinders, kinds & (ColKind::MeshCylinders | ColKind::LodCylinders));
    visit(Boxes, kinds & (ColKind::MeshBoxes | ColKind::LodBoxes));
    visit(Spheres, kinds & (ColKind::MeshSpheres | ColKind::LodSpheres));
}

static auto NearestOfList(const auto& query, CollisionReport_Z& report, ColMasks masks) {
    // The query and the report are captured by reference, so the visitor mustn't outlive the call
    // that made them. `masks` is a parameter of this function and has to be copied.
    return [&query, &report, masks](const auto& list, u64 kind) {
        FindNearest(list, kind, masks, report,
                    [&](const auto& primitive) { return Test(query, primitive.Shape, report); });
    };
}

void ColPrimitives_Z::Intersect(const Segment_Z& segment, CollisionReport_Z& report, ColMasks masks) const {
    ForEachList(NearestOfList(segment, report, masks));
}

void ColPrimitives_Z::Intersect(const Capsule_Z& capsule, CollisionReport_Z& report, ColMasks masks) const {
    ForEachList(NearestOfList(capsule, report, masks));
}

void ColPrimitives_Z::Intersect(const Sphere_Z& sphere, CollisionReport_Z& report, ColMasks masks) const {
    ForEachList(NearestOfList(sphere, report, masks));
}

void ColPrimitives_Z::Intersects(const Sphere_Z& sphere, ColSphereResults& contacts, ColMasks masks) const {
    ForEachList([&](const auto& list, u64 kind) {
        // Contacts add up over all three lists, each with the flags of its primitive; no shape
        // replaces another as the nearest.
        ForSelected(list, kind, masks,
                    [&](const auto& primitive, s32, u64 flags) { Test(sphere, primitive.Shape, contacts, flags); });
    });
}

static SphereFlag_Z ToWorld(const SphereCol_Z& sphere, const Mat4x4& m) { return {m * sphere.Shape, sphere.Flags}; }

static BoxFlag_Z ToWorld(const BoxCol_Z& box, const Mat4x4& m) {
    BoxFlag_Z out;
    out.Box = box.Shape * m;
    out.Flags = box.Flags;
    return out;
}

static s32 GatherList(const auto& list, Node_Z* node, const Sphere_Z& bounds, const Sphere_Z& around, auto& out,
                      ColMasks masks) {
    // The query goes into the node's space once, so that only the primitives that pass have to be
    // transformed to world space. `bounds` must therefore be in the node's space too.
    Sphere_Z local;
    node->GetLocal(around, local);
    if (!SphereVsSphere(local, bounds)) return 0;
    const s32 before = out.GetSize();
    for (const auto& primitive : list)
        if (masks.Includes(primitive.Flags) && Test(local, primitive.Shape))
            out.Add(ToWorld(primitive, node->GetWorldMatrix()));
    // Counts only what this call has added, since `out` may already hold results from other nodes:
    // from 5 entries to 8 gives 3.
    return out.GetSize() - before;
}

// The element type of `out` selects the list: boxes here, spheres in the overload below.
s32 ColPrimitives_Z::Gather(Node_Z* node, const Sphere_Z& bounds, const Sphere_Z& around, DynArray_Z<BoxFlag_Z, 8>& out,
                            ColMasks masks) const {
    return GatherList(Boxes, node, bounds, around, out, masks);
}

s32 ColPrimitives_Z::Gather(Node_Z* node, const Sphere_Z& bounds, const Sphere_Z& around,
                            DynArray_Z<SphereFlag_Z, 8>& out, ColMasks masks) const {
    return GatherList(Spheres, node, bounds, around, out, masks);
}
