/*
 * Writes zones bounded by sides, and two formats that begin with the same zone data and add their
 * own tables. Sides that zones share become one edge, and a zone finds its sides and portals
 * through the number of its first one in a common list. GetEdges gives the same order each time
 * for the same zones, so the camera sets can look up edge numbers that agree with those already
 * written.
 */
#include "ZoneWriter.h"
#include <algorithm>

/// The edges of all zones. Zones that share a side have the same edge there.
static std::vector<std::pair<u16, u16>> GetEdges(const ZoneWriter& writer) {
    std::vector<std::pair<u16, u16>> edges;
    for (const ZoneWriter::Zone& zone : writer.zones)
        for (const ZoneWriter::Side& side : zone.sides) {
            // An edge keeps the direction in which the first zone lists it. A zone that lists it
            // the other way has a 0 in its direction bits.
            const std::pair there(side.from, side.to), back(side.to, side.from);
            if (std::none_of(edges.begin(), edges.end(), [&](const auto& e) { return e == there || e == back; }))
                edges.push_back(there);
        }
    return edges;
}

static u16 FindEdge(const std::vector<std::pair<u16, u16>>& edges, u16 from, u16 to, bool& forward) {
    for (u16 i = 0; i < edges.size(); ++i) {
        forward = edges[i] == std::pair(from, to);
        if (forward || edges[i] == std::pair(to, from)) return i;
    }
    return 0xFFFF;
}

ZoneWriter::operator ByteWriter() const {
    // There must be a first point, and the points must spread along both x and z, because the grid
    // below divides by these extents.
    Vec3f min = points[0], max = points[0];
    for (const Vec3f& p : points) min = Min(min, p), max = Max(max, p);
    ByteWriter out;
    out.F32(min.x).F32(min.z).F32(max.x).F32(max.z);
    out.U32(u32(points.size()));
    for (const Vec3f& p : points) out.V3(p);
    const auto edges = GetEdges(*this);
    out.U32(u32(edges.size()));
    for (const auto& [from, to] : edges) out.U16(from).U16(to);

    // The zones' records come first in the output, so their sides and portals are collected here
    // meanwhile.
    ByteWriter sides, portals;
    u16 nbSides = 0, nbPortals = 0;
    out.U32(u32(zones.size()));
    for (const Zone& zone : zones) {
        u16 directions = 0, kinds = 0;
        const u16 firstSide = nbSides, firstPortal = nbPortals;
        for (u32 i = 0; i < zone.sides.size(); ++i) {
            const Side& side = zone.sides[i];
            bool forward;
            sides.U16(FindEdge(edges, side.from, side.to, forward));
            ++nbSides;
            directions |= u16(forward << i);
            // Two bits for each side, so 16 bits have room for eight sides: kind 2 at side 3 adds
            // 2 << 6 = 128.
            kinds |= u16(side.kind << 2 * i);
            // The zone's record has no count of portals. They follow the order of the sides whose
            // kind includes Passage.
            if (!(side.kind & Passage)) continue;
            const Vec3f middle = (points[side.from] + points[side.to]) * 0.5f;
            portals.F32(middle.x).F32(middle.z).U16(side.neighbour).U16(0);
            ++nbPortals;
        }
        out.F32(zone.height).U16(u16(zone.sides.size())).U16(firstSide);
        out.U16(firstPortal).U16(directions).U16(kinds).U16(zone.flags);
    }
    out.U32(nbSides).Append(sides).U32(nbPortals).Append(portals);

    // Every cell lists every zone. This is slower to search than a real grid, but finds the same.
    out.F32(min.x).F32(min.z).F32(max.x).F32(max.z).F32(1 / (max.x - min.x)).F32(1 / (max.z - min.z));
    out.U32(0).S32(nbCells).S32(nbCells);
    for (s32 i = 0; i < nbCells * nbCells; ++i) out.U16(u16(zones.size())).U16(0);
    out.U32(u32(zones.size()));
    for (u16 i = 0; i < zones.size(); ++i) out.U16(i);
    return out;
}

OccluderWriter::operator ByteWriter() const {
    ByteWriter lists;
    lists.U32(0); // number 0 means no list
    for (const std::vector<u32>& list : zoneLists) {
        // One list with zones 0 and 3 makes the values 0, 2, 2, 5, and its length is at position
        // 1.
        lists.U32(u32(list.size()));
        for (u32 zone : list) lists.U32(zone + 2);
    }
    return ByteWriter(zones).U32(lists.GetSize() / 4).Append(lists).U32(0);
}

CameraZoneWriter::operator ByteWriter() const {
    ByteWriter out(zones), entries, indices;
    const auto edges = GetEdges(zones);
    out.U32(u32(sets.size()));
    for (const Set& set : sets) {
        bool forward;
        // The set must lie on a side of some zone, because the number found is used as an index
        // next.
        const u16 edge = FindEdge(edges, set.from, set.to, forward);
        // Follows the stored edge, even if the set names the two points the other way round.
        Vec3f direction = zones.points[edges[edge].second] - zones.points[edges[edge].first];
        const f32 length = direction.GetNorm();
        direction.Normalize();
        out.F32(set.heading).F32(set.fov).F32(set.height).F32(set.distance).F32(0).F32(set.far).Zeros(16);
        out.F32(set.last).U16(set.flags).U16(edge).U16(set.point).U16(0).F32(length).V3(direction);
    }
    u16 nbIndices = 0;
    for (const std::vector<u16>& list : setsOfZone) {
        // The lists {0, 1} and {1} give the entries (2, 0) and (1, 2), and the indices 0, 1, 1.
        entries.U16(u16(list.size())).U16(nbIndices);
        for (u16 set : list) indices.U16(set);
        nbIndices += u16(list.size());
    }
    out.U32(u32(setsOfZone.size())).Append(entries);
    return out.U32(nbIndices).Append(indices);
}
