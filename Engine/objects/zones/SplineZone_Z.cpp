/*
 * Loads the zones of a level and finds the one that a position is in. Load reads all arrays and
 * the grid, then has IsSound check the indices, and empties the object if anything failed, so that
 * the lookups can use those indices unchecked. GetZone takes the few zones listed in the grid's
 * cell, tests each with IsInside, and chooses by height among those that pass.
 */
#include "SplineZone_Z.h"
#include "Bitmap_Z.h"
#include <utility>

/// Bounds, 1 / width and 1 / depth of the grid, a word, number of cells along x and along z; the cells; the zones that
/// they list.
void SplineZone_Z::Grid::Load(DataReader_Z& in) {
    Min = in.V2();
    in.Skip(8); // the upper bounds
    InverseExtent = in.V2();
    in.Skip(4);
    NbX = in.S32();
    NbZ = in.S32();
    // Multiplied in 64 bits, as the product of two s32 can overflow. A cell takes 4 bytes, so 400
    // bytes left allow at most 100 cells. This limit is tested before the array is sized.
    const s64 nbCells = s64(NbX) * NbZ;
    if (NbX < 0 || NbZ < 0 || nbCells > in.Left() / 4 || !Cells.SetSize(s32(nbCells))) {
        in.Fail("a grid larger than its record");
        return;
    }
    for (Cell& cell : Cells) cell = {in.U16(), in.U16()};
    LoadArray(in, Zones, 2, &DataReader_Z::U16);
}

// In a grid 200 wide with 10 cells along x, a position 50 past Min.x gives 1 / 200 * 10 * 50 =
// 2.5, so cell 2. An empty grid has NbX = 0 and answers null everywhere.
const SplineZone_Z::Grid::Cell* SplineZone_Z::Grid::Find(const Vec2f& position) const {
    const s32 x = TruncToS32(InverseExtent.x * f32(NbX) * (position.x - Min.x));
    const s32 z = TruncToS32(InverseExtent.y * f32(NbZ) * (position.y - Min.y));
    if (x < 0 || z < 0 || x >= NbX || z >= NbZ) return nullptr;
    return &Cells[x + NbX * z];
}

/// Bounds, points, edges, zones, sides, portals, grid. A portal: x, z, the zone behind it, two spare bytes.
void SplineZone_Z::Load(DataReader_Z& in) {
    Object_Z::Load(in);
    in.Skip(16);
    LoadArray(in, points, 12, &DataReader_Z::V3);
    // The braces make the two reads run from left to right. Arguments of a call in parentheses
    // have no such fixed order.
    LoadArray(in, edges, 4, [](DataReader_Z& from) { return Edge{{from.U16(), from.U16()}}; });
    LoadArray(in, zones, 16, [](DataReader_Z& from) {
        return Zone{from.F32(), from.U16(), from.U16(), from.U16(), from.U16(), from.U16(), from.U16()};
    });
    LoadArray(in, sideEdges, 2, &DataReader_Z::U16);
    LoadArray(in, portals, 12, [](DataReader_Z& from) {
        const Portal portal = {from.V2(), from.U16()};
        from.Skip(2);
        return portal;
    });
    grid.Load(in);
    if (!IsSound()) in.Fail("a zone without its sides, or a side without its points");
    if (in.IsFailed()) Clean();
}

bool SplineZone_Z::IsSound() const {
    for (const Edge& edge : edges)
        if (Max(edge.Points[0], edge.Points[1]) >= points.GetSize()) return false;
    for (u16 edge : sideEdges)
        if (edge >= edges.GetSize()) return false;
    for (const Zone& zone : zones)
        if (zone.NbSides > MaxSides || zone.FirstSide + zone.NbSides > sideEdges.GetSize()) return false;
    for (u16 zone : grid.Zones)
        if (zone >= zones.GetSize()) return false;
    for (const Grid::Cell& cell : grid.Cells)
        if (cell.NbZones > 0 && cell.FirstZone + cell.NbZones > grid.Zones.GetSize()) return false;
    return true;
}

void SplineZone_Z::Clean() {
    Object_Z::Clean();
    points.Flush();
    edges.Flush();
    zones.Flush();
    sideEdges.Flush();
    portals.Flush();
    grid = {};
}

void SplineZone_Z::DrawBitmap(Bitmap_Z* bitmap, const Sphere_Z& area, const Vec2f& scale) {
    const Vec2f corner(area.Centre.x - area.Radius, area.Centre.z - area.Radius);
    const auto onBitmap = [&](u16 point) {
        const Vec2f way = OnGround(point) - corner;
        return Vec2f(way.x * scale.x, way.y * scale.y);
    };
    for (const Edge& edge : edges) bitmap->DrawLine(onBitmap(edge.Points[0]), onBitmap(edge.Points[1]), COLOR_BLACK);
}

SplineZone_Z::Side SplineZone_Z::GetSide(const Zone& zone, s32 side) const {
    const u16 edge = sideEdges[zone.FirstSide + side];
    const bool forward = zone.Directions >> side & 1;
    return {edge, edges[edge].Points[forward ? 0 : 1], edges[edge].Points[forward ? 1 : 0]};
}

bool SplineZone_Z::IsInside(const Zone& zone, const Vec2f& position) const {
    // The position is inside when an odd number of sides lies to the left of it.
    bool inside = false;
    for (s32 i = 0; i < zone.NbSides; ++i) {
        const Side side = GetSide(zone, i);
        Vec2f low = OnGround(side.From), high = OnGround(side.To);
        if (low.y > high.y) std::swap(low, high);
        // A side counts at its upper end but not at its lower one. At y = 4, a side from 0 to 4
        // counts and the next from 4 to 8 doesn't, so their corner is crossed once. Level sides
        // are skipped too, which avoids a division by zero below.
        if (position.y <= low.y || position.y > high.y) continue;
        if (position.x > low.x + (position.y - low.y) * (high.x - low.x) / (high.y - low.y)) inside = !inside;
    }
    return inside;
}

s32 SplineZone_Z::GetZone(const Vec3f& position) const {
    const Vec2f onGround(position.x, position.z);
    const Grid::Cell* cell = grid.Find(onGround);
    s32 found = -1;
    constexpr f32 FarAbove = 1e11f;
    f32 nearest = FarAbove;
    for (s32 i = 0; cell && i < cell->NbZones; ++i) {
        const s32 index = grid.Zones[cell->FirstZone + i];
        if (!IsInside(zones[index], onGround)) continue;
        const f32 above = zones[index].Height - position.y;
        // At height 1, zones of heights 5, 3 and 0 give 4, 2 and -1, so the one of height 3 wins.
        // A zone that isn't above is taken only while nothing is found, and one above can still
        // replace it.
        const bool nearer = above > 0.0f && above < nearest;
        if (nearer) nearest = above;
        if (nearer || found < 0) found = index;
    }
    return found;
}
