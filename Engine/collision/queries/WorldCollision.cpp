// The collision queries of a world. Its grid finds the nodes nearby, and their objects find the hits.

#include "World_Z.h"

// Sets the zone's area, then has the grid fill it with the nodes flagged `Collides`, leaving out
// the hidden ones and those shut out by the viewport count.
s32 World_Z::GetCollisionZone(SeadZone_Z& zone, const Vec2f& min, const Vec2f& max) const {
    zone.SetZone(min, max);
    return collisionGrid.SetZone(zone, NodeFlag::Collides, NodeFlag::Hidden | ViewportExclusion(nbViewports));
}

/// Makes the zone cover the area between two points, with a margin of `reach`.
static void Cover(SeadZone_Z& zone, const SeadHandle_Z& grid, const Vec3f& from, const Vec3f& to, f32 reach) {
    // Height is dropped: the grid is searched by x and z alone.
    const Vec2f a(from.x, from.z), b(to.x, to.z), around(reach, reach);
    // `Min` and `Max` put the corners in order, so the two points may come either way round. From
    // x = 10 to x = 0 with a reach of 2, the zone runs from -2 to 12.
    zone.ValidZone(grid, Min(a, b) - around, Max(a, b) + around);
}

/// The object to test; null when its node doesn't collide, like a mover's own node during its step. A mesh fetches its
/// data by itself when the query comes near it.
static Object_Z* GetCandidate(const SeadZoneData_Z& found) {
    return found.node->HasFlag(NodeFlag::Collides) ? found.node->GetObject() : nullptr;
}
// Also null when the zone doesn't mark the node as inside. `GetClingLines` and `GetCollisions` use
// `GetCandidate` directly, so they test such nodes too.
static Object_Z* GetNearCandidate(const SeadZoneData_Z& found) { return found.inside ? GetCandidate(found) : nullptr; }

// ---- The nearest hit

bool World_Z::GetCollisionLines(SeadZone_Z& zone, const Segment_Z& segment, ColLineResult_Z& result,
                                ColMasks masks) const {
    zone.ValidSegment(collisionGrid, segment);
    // The objects share this one result, so it is cleared before the first of them and not in
    // between.
    result.Hit = false;
    for (const SeadZoneData_Z& found : zone) {
        if (Object_Z* object = GetNearCandidate(found))
            object->GetCollisionLines(found.node, found.objectDatas, segment, result, masks);
        // With `FirstNode` the search ends at the first node that leaves a hit, even if a later
        // node has a nearer one.
        if (result.Hit && masks.Includes(ColKind::FirstNode)) break;
    }
    return result.Hit;
}

bool World_Z::GetCollisionLines(const Segment_Z& segment, ColLineResult_Z& result, ColMasks masks) const {
    WorldZone_Z zone(*this);
    return GetCollisionLines(zone, segment, result, masks);
}

bool World_Z::GetCollisionMovingSphere(SeadZone_Z& zone, const Capsule_Z& capsule, ColLineResult_Z& result,
                                       ColMasks masks) const {
    Cover(zone, collisionGrid, capsule.Origin, capsule.GetEnd(), capsule.Radius);
    result.Hit = false;
    // `FirstNode` doesn't end this loop: the masks only go on to the objects.
    for (const SeadZoneData_Z& found : zone)
        if (Object_Z* object = GetNearCandidate(found))
            object->GetCollisionMovingSphere(found.node, found.objectDatas, capsule, result, masks);
    return result.Hit;
}

bool World_Z::GetClingLines(SeadZone_Z& zone, const Segment_Z& segment, ClingLineResult_Z& result) const {
    // The origin serves as both points and the length as the margin, so the zone is a square
    // around the origin whichever way the segment points. A length of 5 at x = 10 covers 5 to 15.
    Cover(zone, collisionGrid, segment.Origin, segment.Origin, segment.Length);
    result.Found = false;
    for (const SeadZoneData_Z& found : zone)
        if (Object_Z* object = GetCandidate(found))
            object->GetClingLines(found.node, found.objectDatas, segment, result);
    return result.Found;
}

// ---- Several hits

s32 World_Z::GetCollisions(SeadZone_Z& zone, const Sphere_Z& sphere, const Vec3f& direction, f32 length,
                           ColLineResult_Z* results, s32 capacity, ColMasks masks) const {
    Cover(zone, collisionGrid, sphere.Centre, sphere.Centre + direction * length, sphere.Radius);
    s32 count = 0;
    for (const SeadZoneData_Z& found : zone) {
        // Checked before each object, so a capacity of 0 gives 0 without a test. The comparison
        // relies on no object answering more than the room it was given.
        if (count == capacity) break;
        // Each object appends behind the hits so far: with 3 found and a capacity of 8, the next
        // one writes from `results + 3` and has room for 5.
        if (Object_Z* object = GetCandidate(found))
            count += object->GetCollisions(found.node, found.objectDatas, sphere, direction, length, results + count,
                                           capacity - count, masks);
    }
    return count;
}

s32 World_Z::GetCollisions(const Sphere_Z& sphere, const Vec3f& direction, f32 length, ColLineResult_Z* results,
                           s32 capacity, ColMasks masks) const {
    WorldZone_Z zone(*this);
    return GetCollisions(zone, sphere, direction, length, results, capacity, masks);
}

// ---- The contacts of a sphere

bool World_Z::GetCollisionSphere(SeadZone_Z& zone, const Sphere_Z& sphere, ColSphereResults& results,
                                 ColMasks masks) const {
    Cover(zone, collisionGrid, sphere.Centre, sphere.Centre, sphere.Radius);
    const bool merges = masks.Includes(ColKind::MergeContacts);
    ColSphereResults unmerged;
    // Merging needs a list of its own, because `FilterSphereResult` empties its output before it
    // reads its input. Without merging, the objects write straight into `results`.
    ColSphereResults& contacts = merges ? unmerged : results;
    contacts.Empty();
    for (const SeadZoneData_Z& found : zone) {
        if (Object_Z* object = GetNearCandidate(found))
            object->GetCollisionSphere(found.node, found.objectDatas, sphere, contacts, masks);
        if (contacts.GetSize() > 0 && masks.Includes(ColKind::FirstNode)) break;
    }
    if (merges) FilterSphereResult(sphere, unmerged, results);
    // Can be false although objects reported contacts: merging drops those that have no depth.
    return results.GetSize() > 0;
}

bool World_Z::GetCollisionSphere(const Sphere_Z& sphere, ColSphereResults& results, ColMasks masks) const {
    WorldZone_Z zone(*this);
    return GetCollisionSphere(zone, sphere, results, masks);
}

/// Merges the contacts in `in` that push along `way` into one, and adds it to `out`. Each of them keeps only the depth
/// that the merged contact doesn't cover. In `in`, `Dist` is the depth of a contact, not a distance.
static void MergeAlong(const Vec3f& way, f32 radius, ColSphereResults& in, ColSphereResults& out) {
    f32 weight = 0, largest = 0;
    Vec3f point = VEC3F_NULL, push = VEC3F_NULL;
    const ColSphereResult_Z* leading = nullptr;
    for (ColSphereResult_Z& contact : in) {
        // The part of the contact's depth that lies along `way`: a depth of 2 with a normal 60
        // degrees off gives 1.
        const f32 share = way * contact.Normal * contact.Dist;
        // Written as a negation so that a NaN is skipped too, along with contacts that push
        // sideways or backwards.
        if (!(share > 0)) continue;
        if (share > largest) largest = share, leading = &contact;
        weight += share;
        point += contact.Point * share;
        push += contact.Normal * (share * contact.Dist);
        contact.Dist -= share;
    }
    // Keeps the divisions below away from zero. Past this point at least one share was positive,
    // so `leading` is set.
    if (weight <= 1e-6f) return;
    push = push / weight;
    const f32 depth = push.GetNorm();
    // `Dist` becomes a distance again: a radius of 5 and a depth of 2 give 3. Node and flags can't
    // be averaged, so they come from the contact with the largest share.
    AddContact(out) = {.Point = point / weight,
                       .Dist = radius - depth,
                       .Normal = push / depth,
                       .Node = leading->Node,
                       .Flags = leading->Flags | ColKind::MergeContacts,
                       .Index = 0};
}

// Each pass takes the deepest contact left, and merges everything that pushes its way. `in` is
// used up: its distances become depths, which the passes reduce.
void World_Z::FilterSphereResult(const Sphere_Z& sphere, ColSphereResults& in, ColSphereResults& out) {
    constexpr s32 MaxPasses = 10;
    constexpr f32 NoPush = 0.0001f;
    out.Empty();
    for (ColSphereResult_Z& contact : in) {
        // True when the sphere's centre is behind the contact's surface. One-sided and thin
        // primitives then get a depth of 0, and so never push.
        const bool behind = (contact.Point - sphere.Centre) * contact.Normal > 0;
        contact.Dist = behind && (contact.Flags & (PrimitiveFlag::FrontOnly | PrimitiveFlag::Thin))
                           ? 0
                           : sphere.Radius - contact.Dist;
    }
    // Depths of 2 and 1 with normals 60 degrees apart take two passes: the first leaves 0 and 0.5,
    // the second uses up the 0.5. The limit ends the loop when small remainders keep coming.
    for (s32 pass = 0; pass < MaxPasses; ++pass) {
        f32 deepest = 0;
        Vec3f push = VEC3F_NULL;
        for (const ColSphereResult_Z& contact : in)
            if (contact.Dist > deepest) deepest = contact.Dist, push = contact.Normal * deepest;
        const f32 length = push.GetNorm();
        // Also the way out for an empty list, where `push` is still null.
        if (length < NoPush) return;
        MergeAlong(push / length, sphere.Radius, in, out);
    }
}
