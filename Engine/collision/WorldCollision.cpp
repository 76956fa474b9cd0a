// What a world answers to whoever moves or looks around in it. The grid gives the candidates, their objects the hits.

#include "World_Z.h"

s32 World_Z::GetCollisionZone(SeadZone_Z& zone, const Vec2f& min, const Vec2f& max, u32 required, u32 excluded) const {
    zone.SetZone(min, max);
    return collisionGrid.SetZone(zone, required, excluded | NodeFlag::Hidden | ViewportExclusion(nbViewports));
}

bool World_Z::GetCollisionLines(SeadZone_Z& zone, const Segment_Z& segment, ColLineResult_Z& result, u64 include,
                                u64 exclude) const {
    zone.ValidSegment(collisionGrid, segment);
    result.Hit = false;
    for (const SeadZoneData_Z& found : zone) {
        // Movers withdraw their own node for the time of a query.
        if (!found.inside || !found.node->HasFlag(NodeFlag::Collides)) continue;
        if (Object_Z* object = found.node->UseObject())
            object->GetCollisionLines(found.node, found.objectDatas, segment, result, include, exclude);
        if (result.Hit && (include & ColKind::FirstNode)) break;
    }
    return result.Hit;
}

bool World_Z::GetCollisionLines(const Segment_Z& segment, ColLineResult_Z& result, u64 include, u64 exclude) const {
    LocalZone_Z<> zone(NodeFlag::Collides, NodeFlag::Hidden | ViewportExclusion(nbViewports));
    return GetCollisionLines(zone, segment, result, include, exclude);
}
