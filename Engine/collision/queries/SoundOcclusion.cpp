// How far a sound has to go around the walls of an occluder: from room to room, through their passages.

#include "Occluder_Z.h"
#include "Track_Z.h"

static f32 GetDistance(const Vec2f& a, const Vec2f& b) { return Vec3f(a.x - b.x, 0, a.y - b.y).HGetNorm(); }

/// Finds the length of a short route from one room to another. Each room between them is entered only once, by the
/// first route that reaches it. Negative when there is no route, or when there are too many.
f32 Occluder_Z::GetWayLength(const Vec2f& from, s32 fromZone, const Vec2f& to, s32 toZone) {
    constexpr s32 MaxOpen = 118, MaxSteps = 190;
    constexpr f32 NoWay = 1e10f;
    struct Way {
        s32 zone; ///< the room that this route has reached; -1 when the search is done with this entry
        Vec2f place;
        f32 length;
    };
    StaticArray_Z<Way, MaxOpen> open;
    open.Add({fromZone, from, 0});
    visitedZones.ClearAllBits();
    visitedZones.SetBit(fromZone);
    f32 best = NoWay;
    s32 nbSteps = 1;

    for (bool more = true; std::exchange(more, false);) {
        for (s32 slot = 0; slot < open.GetSize(); ++slot) {
            const Way way = open[slot];
            open[slot].zone = -1;
            if (way.zone < 0 || !(way.length < best)) continue;
            const std::span<const Portal> passages = GetPortals(zones[way.zone]);
            for (const Portal& portal : passages) {
                const Way next = {portal.Neighbour, portal.Place, way.length + GetDistance(way.place, portal.Place)};
                if (next.zone == toZone) {
                    best = Min(next.length + GetDistance(next.place, to), best);
                    nbSteps += 2;
                } else if (!visitedZones.GetBit(next.zone)) {
                    visitedZones.SetBit(next.zone);
                    if (zones[next.zone].Flags & (Closed | Soundproof)) continue;
                    if (&portal == &passages.back())
                        open[slot] = next;
                    else if (open.Add(next) < 0)
                        return -1;
                    ++nbSteps, more = true;
                }
                if (nbSteps > MaxSteps) return -1;
            }
        }
    }
    return best < NoWay ? best : -1;
}

bool Occluder_Z::OccludeTrack(const Vec3f& listener, const Vec3f& source, s32 listenerZone, Track_Z& track) {
    if (track.distance > track.farDistance) return false;
    const s32 sourceZone = listenerZone < 0 ? -1 : GetZone(source);
    if (sourceZone >= 0 && sourceZone == listenerZone) return false;

    const f32 length =
        sourceZone < 0 ? -1 : GetWayLength({source.x, source.z}, sourceZone, {listener.x, listener.z}, listenerZone);
    track.occlusion = {};
    if (length < 0) return false;
    track.occlusion = {.listenerZone = listenerZone,
                       .sourceZone = sourceZone,
                       .factor = track.distance > 0 ? Max(length / track.distance, 1.0f) : 1};
    return true;
}
