// What a world answers to whoever moves or looks around in it. The grid gives the candidates, their objects the hits.

#include "World_Z.h"

s32 World_Z::GetCollisionZone(SeadZone_Z& zone, const Vec2f& min, const Vec2f& max, u32 required, u32 excluded) const {
    zone.SetZone(min, max);
    // The caller's exclusions are added to, never replaced, so hidden nodes stay out whatever is
    // asked for.
    return collisionGrid.SetZone(zone, required, excluded | NodeFlag::Hidden | ViewportExclusion(nbViewports));
}

bool World_Z::GetCollisionLines(SeadZone_Z& zone, const Segment_Z& segment, ColLineResult_Z& result, u64 include,
                                u64 exclude) const {
    // The zone must cover the segment before the loop below reads its candidates.
    zone.ValidSegment(collisionGrid, segment);
    // Cleared first, so that a result reused from an earlier query can't pass for a hit of this
    // one.
    result.Hit = false;
    for (const SeadZoneData_Z& found : zone) {
        // Movers withdraw their own node for the time of a query.
        if (!found.inside || !found.node->HasFlag(NodeFlag::Collides)) continue;
        if (Object_Z* object = found.node->UseObject())
            object->GetCollisionLines(found.node, found.objectDatas, segment, result, include, exclude);
        // Normally all candidates are asked, and they share one result. With `FirstNode` the
        // search ends at the first node hit. Nothing here sorts the candidates by distance, so
        // that need not be the nearest.
        if (result.Hit && (include & ColKind::FirstNode)) break;
    }
    return result.Hit;
}

bool World_Z::GetCollisionLines(const Segment_Z& segment, ColLineResult_Z& result, u64 include, u64 exclude) const {
    WorldZone_Z zone(*this);
    return GetCollisionLines(zone, segment, result, include, exclude);
}

s32 World_Z::GetCollisions(SeadZone_Z& zone, const Sphere_Z& sphere, const Vec3f& direction, f32 length,
                           ColLineResult_Z* results, s32 capacity, u64 include, u64 exclude) const {
    const Vec3f from = sphere.Centre, to = from + direction * length;
    const Vec2f reach(sphere.Radius, sphere.Radius);
    // The grid is flat, so only x and z count. A sphere of radius 1 at the origin, swept 3 along
    // x, needs the rectangle from (-1, -1) to (4, 1).
    zone.ValidZone(collisionGrid, Vec2f(Min(from.x, to.x), Min(from.z, to.z)) - reach,
                   Vec2f(Max(from.x, to.x), Max(from.z, to.z)) + reach);
    s32 count = 0;
    for (const SeadZoneData_Z& found : zone) {
        // Each object writes behind the hits of those before it and is told how much room is left.
        // Once the array is full, the remaining candidates aren't asked.
        if (count == capacity) break;
        Object_Z* object = found.node->HasFlag(NodeFlag::Collides) ? found.node->UseObject() : nullptr;
        if (object)
            count += object->GetCollisions(found.node, found.objectDatas, sphere, direction, length, results + count,
                                           capacity - count, include, exclude);
    }
    return count;
}

s32 World_Z::GetCollisions(const Sphere_Z& sphere, const Vec3f& direction, f32 length, ColLineResult_Z* results,
                           s32 capacity, u64 include, u64 exclude) const {
    WorldZone_Z zone(*this);
    return GetCollisions(zone, sphere, direction, length, results, capacity, include, exclude);
}
