#include "SeadHandle_Z.h"
#include "BitArray_Z.h"
#include "Camera_Z.h"
#include "DrawInfo_Z.h"
#include "Occluder_Z.h"
#include "Omni_Z.h"

// ---- Zones

constinit s32 SeadZone_Z::SeadZonesCount = 0;

SeadZone_Z::SeadZone_Z() {
    CHECK_Z(SeadZonesCount <= 1, "Trop de SeadZones");
    ++SeadZonesCount;
}

SeadZone_Z::~SeadZone_Z() {
    Flush();
    --SeadZonesCount;
}

void SeadZone_Z::Init(SeadZoneData_Z* storage, s32 newCapacity, u32 newRequired, u32 newExcluded) {
    Flush();
    records = storage, capacity = newCapacity;
    required = newRequired, excluded = newExcluded;
}

void SeadZone_Z::Flush() {
    for (SeadZoneData_Z& record : *this) record.node->DisableFlag(NodeFlag::InZone | NodeFlag::ZoneMark);
    count = 0;
    valid = false;
}

void SeadZone_Z::SetZone(const Vec2f& newMin, const Vec2f& newMax) {
    min = newMin, max = newMax;
    valid = true;
}

/// Extends the rectangle. True when the zone covers more than before.
bool SeadZone_Z::Widen(const Vec2f& from, const Vec2f& to) {
    if (!valid) {
        SetZone(from, to);
        return true;
    }
    if (min.x <= from.x && min.y <= from.y && max.x >= to.x && max.y >= to.y) return false;
    SetZone(Min(min, from), Max(max, to));
    return true;
}

void SeadZone_Z::ValidZone(const SeadHandle_Z& grid, const Vec2f& from, const Vec2f& to) {
    if (Widen(from, to)) grid.SetZone(*this, required, excluded);
}

void SeadZone_Z::ValidSegment(const SeadHandle_Z& grid, const Segment_Z& segment) {
    const Vec3f start = segment.Origin, end = segment.GetEnd();
    const Vec2f a(start.x, start.z), b(end.x, end.z);
    Widen(Min(a, b), Max(a, b));
    grid.SetZone(*this, required, excluded);
}

SeadZoneData_Z* SeadZone_Z::AddNode(Node_Z* node) {
    if (count == capacity) return nullptr;
    node->EnableFlag(NodeFlag::InZone);
    records[count] = {node, node->GetObjectDatas(), false};
    return &records[count++];
}

void SeadZone_Z::FindInside() {
    const Vec2f centre = (min + max) * 0.5f, corner = max - centre;
    const f32 radius = std::sqrt(corner.x * corner.x + corner.y * corner.y);
    for (SeadZoneData_Z& record : *this) {
        const Sphere_Z& sphere = record.node->GetWorldSphere();
        const f32 x = sphere.Centre.x - centre.x, z = sphere.Centre.z - centre.y, reach = sphere.Radius + radius;
        record.inside = x * x + z * z < reach * reach;
    }
}

// ---- The grid

/// Corners (min x, min z, max x, max z), inverse extent (x, z), cells across and along, first free entry, number of
/// free entries, then the first entry of each cell and the entries: four numbers and a node.
void SeadHandle_Z::Load(DataReader_Z& in) {
    constexpr s32 MaxSide = 0x7FFF; // the indices in Rect_Z have 16 bits
    const Vec2f low = in.V2(), high = in.V2(), inverseExtent = in.V2();
    const s32 across = in.S32(), along = in.S32();
    in.Skip(8);
    const s32 nbCells = in.Count(4);
    in.Skip(u32(nbCells) * 4);
    in.Skip(u32(in.Count(20)) * 20);
    if (across < 0 || along < 0 || across > MaxSide || along > MaxSide || s64(across) * along != nbCells)
        in.Fail("the cells of a grid don't match its size");

    entries.Flush();
    freeHead = -1;
    nbX = nbZ = 0;
    if (in.IsFailed() || !cells.SetSize(nbCells)) return;
    for (s32& first : cells) first = -1;
    min = low, max = high;
    nbX = across, nbZ = along;
    cellsPerUnit = {inverseExtent.x * f32(nbX), inverseExtent.y * f32(nbZ)};
}

/// The index of the cell at a position that is given in cells. Truncates towards zero, so positions up to one cell
/// before the grid belong to the first cell, too.
static s32 ToCell(f32 place, s32 nb) { return TruncToS32(Clamp(place, -2.0f, f32(nb))); }

bool SeadHandle_Z::GetGridRect(const Vec2f& from, const Vec2f& to, Rect_Z& rect) const {
    const s32 x0 = Max(ToCell(cellsPerUnit.x * (from.x - min.x), nbX), 0);
    const s32 z0 = Max(ToCell(cellsPerUnit.y * (from.y - min.y), nbZ), 0);
    const s32 x1 = Min(ToCell(cellsPerUnit.x * (to.x - min.x), nbX) + 1, nbX);
    const s32 z1 = Min(ToCell(cellsPerUnit.y * (to.y - min.y), nbZ) + 1, nbZ);
    if (x0 >= x1 || z0 >= z1) return false;
    rect = {s16(x0), s16(z0), s16(x1), s16(z1)};
    return true;
}

/// Whether the place leads to an entry of this node. It may lead to one of another node: when the node's world has been
/// removed, a new world may get its id, but the node still has its place in the old grid.
bool SeadHandle_Z::IsEntered(const Node_Z* node, const GridPlace_Z& place) const {
    return u32(place.head) < u32(entries.GetSize()) && entries[place.head].node == node;
}

void SeadHandle_Z::Ref(Node_Z* node, GridPlace_Z& place) {
    const Sphere_Z& sphere = node->GetWorldSphere();
    const Vec2f centre(sphere.Centre.x, sphere.Centre.z), reach(sphere.Radius, sphere.Radius);
    Rect_Z rect;
    const bool hasPlace = sphere.Radius > 0 && GetGridRect(centre - reach, centre + reach, rect);

    // A node that isn't in the grid may still know its cells, from its record or from UnRefKeepRef. It returns to them
    // and keeps its list of occluder zones, unless it now belongs in other cells.
    if (!IsEntered(node, place) && place.cells.x0 >= 0 && (!hasPlace || rect == place.cells)) {
        Enter(node, place, place.cells);
        return;
    }
    if (sphere.Radius <= 0) return;
    if (hasPlace && !(IsEntered(node, place) && rect == place.cells)) {
        UnRef(node, place);
        Enter(node, place, rect);
    }
    node->SetOccluderZones(0);
}

void SeadHandle_Z::Enter(Node_Z* node, GridPlace_Z& place, const Rect_Z& rect) {
    place = {-1, rect};
    for (s32 z = Max<s32>(rect.z0, 0); z < Min<s32>(rect.z1, nbZ); ++z) {
        for (s32 x = Max<s32>(rect.x0, 0); x < Min<s32>(rect.x1, nbX); ++x) {
            const s32 entry = GetFreeEntry();
            if (entry < 0) return;
            const s32 cell = z * nbX + x, next = cells[cell];
            entries[entry] = {next, -1, place.head, cell, node};
            if (next >= 0) entries[next].previous = entry;
            cells[cell] = place.head = entry;
        }
    }
}

void SeadHandle_Z::UnRef(Node_Z* node, GridPlace_Z& place) {
    if (IsEntered(node, place)) node->SetOccluderZones(0);
    while (IsEntered(node, place)) {
        Entry& entry = entries[place.head];
        (entry.previous < 0 ? cells[entry.cell] : entries[entry.previous].next) = entry.next;
        if (entry.next >= 0) entries[entry.next].previous = entry.previous;
        entry.node = nullptr;
        const s32 freed = std::exchange(place.head, entry.nextOfNode);
        entry.nextOfNode = std::exchange(freeHead, freed);
    }
    place = GridPlace_Z();
}

/// The index of an unused entry, or -1 when the heap is full. Enter then stops, and the node is missing from the
/// remaining cells.
s32 SeadHandle_Z::GetFreeEntry() {
    return freeHead < 0 ? entries.Add(Entry()) : std::exchange(freeHead, entries[freeHead].nextOfNode);
}

s32 SeadHandle_Z::SetZone(SeadZone_Z& zone, u32 required, u32 excluded) const {
    Node_Z* first = everywhere.Get();
    if (first && !first->HasFlag(NodeFlag::InZone))
        if (SeadZoneData_Z* record = zone.AddNode(first)) record->inside = true;
    Rect_Z rect;
    if (!GetGridRect(zone.min, zone.max, rect)) return 0;
    for (s32 z = rect.z0; z < rect.z1; ++z)
        for (s32 x = rect.x0; x < rect.x1; ++x)
            WalkCell(z * nbX + x, required, excluded, [&](Node_Z* node) { zone.AddNode(node); });
    zone.FindInside();
    if (zone.GetSize() > 0 && zone[0].node == first) zone[0].inside = true;
    return zone.GetSize();
}

// ---- What a camera sees

/// Sorts nodes into two lists: `others` gets the point lights and the nodes that the occluder hides, and `drawn` gets
/// the rest. Also collects point lights in `omnis`: see SetFrustrum.
class OccludedSeadHandle_Z::Sorter {
public:
    Sorter(OmnisInView& omnis, SeadZone_Z& drawn, SeadZone_Z& others, DrawInfo_Z& info)
        : omnis(omnis), drawn(drawn), others(others), info(info) {}

    void operator()(Node_Z* node) const {
        Omni_Z* omni = Omni_Z::Of(node);
        const u32 zones = node->GetOccluderZones();
        if (zones && info.occluder && info.occluder->IsListOccluded(zones, *info.occludedZones)) {
            others.AddNode(node);
        } else if (!omni) {
            drawn.AddNode(node);
        } else if (others.AddNode(node) && omni->HasFlag(ObjectFlag::SwitchedOn)) {
            ClipSphere_Z reach;
            if (!SphereVsFrustrum(info.camera->GetFrustrum(), info.worldToCamera, node->GetWorldSphere(), reach, 1))
                return;
            if (omnis.IsFull()) omnis.Remove(omnis.GetSize() - 1);
            Omni_Z::InFrustrum(reach.sphere, node, omni, omnis[omnis.Add({})]);
        }
    }

private:
    OmnisInView& omnis;
    SeadZone_Z& drawn;
    SeadZone_Z& others;
    DrawInfo_Z& info;
};

namespace {
/// The range of cells under a view, along X or along Z.
struct CellRun {
    f32 origin, cellSize, cellsPerUnit; ///< properties of the grid
    s32 nbCells;
    s32 first = 0, end = 0; ///< at least one cell; `end` is exclusive

    /// Sets the range to the cells between two positions.
    void Cover(f32 from, f32 to) {
        constexpr f32 AlmostOne = 0.99999988f;
        first = Clamp(CellAt(from), 0, nbCells - 1);
        end = Clamp(ToCell((to - origin) * cellsPerUnit + AlmostOne, nbCells), first + 1, nbCells);
    }
    s32 CellAt(f32 place) const { return ToCell((place - origin) * cellsPerUnit, nbCells); }
    f32 LineBefore(s32 cell) const { return origin + f32(cell) * cellSize; }
    bool Has(s32 cell) const { return cell >= first && cell < end; }
    s32 GetSize() const { return end - first; }

    /// Calls `visit` with each cell along the parts of a grid line that are inside the outline of the view.
    /// `crossings`: where the outline crosses the line. The parts go from the first crossing to the second, from the
    /// third to the fourth, and so on.
    template <class Visit>
    void ForEachBetween(const OccludedFrustum_Z::Crossings& crossings, Visit visit) const {
        for (s32 i = 0; i + 1 < crossings.GetSize(); i += 2) {
            const s32 last = Min(CellAt(crossings[i + 1]), end - 1);
            for (s32 cell = Max(CellAt(crossings[i]), first); cell <= last; ++cell) visit(cell);
        }
    }
};

/// Calls `visit` once for each cell that the view covers. It finds these cells along the grid lines that cross the
/// view. So it answers false when the view is within one cell, and no line crosses it.
template <class Visit>
bool VisitOutline(const OccludedFrustum_Z& view, const CellRun& columns, const CellRun& rows, BitArray_Z& visited,
                  Visit visit) {
    if (!visited.SetSize(columns.GetSize() * rows.GetSize())) return false;
    visited.ClearAllBits();
    bool any = false;
    const auto visitOnce = [&](s32 x, s32 z) {
        const s32 bit = (z - rows.first) * columns.GetSize() + x - columns.first;
        if (!columns.Has(x) || !rows.Has(z) || visited.GetBit(bit)) return;
        visited.SetBit(bit);
        any = true;
        visit(x, z);
    };
    OccludedFrustum_Z::Crossings crossings;
    for (s32 z = rows.first; z <= rows.end; ++z) {
        view.GetPtsOnLineY(rows.LineBefore(z), crossings);
        columns.ForEachBetween(crossings, [&](s32 x) { visitOnce(x, z - 1), visitOnce(x, z); });
    }
    for (s32 x = columns.first; x <= columns.end; ++x) {
        view.GetPtsOnLineX(columns.LineBefore(x), crossings);
        rows.ForEachBetween(crossings, [&](s32 z) { visitOnce(x - 1, z), visitOnce(x, z); });
    }
    return any;
}
} // namespace

s32 OccludedSeadHandle_Z::SetFrustrum(OmnisInView& omnis, SeadZone_Z& drawn, SeadZone_Z& others, DrawInfo_Z& info,
                                      u32 required, u32 excluded) const {
    // The rectangle of cells under the view.
    const Frustrum_Z& frustrum = info.camera->GetFrustrum();
    const Vec2f from = info.occluder ? frustrum.OccludedMin : frustrum.Ground.Min;
    const Vec2f to = info.occluder ? frustrum.OccludedMax : frustrum.Ground.Max;
    if (nbX == 0 || nbZ == 0 || to.x < min.x || to.y < min.y || from.x > max.x || from.y > max.y) return 0;
    const Vec2f cell((max.x - min.x) / f32(nbX), (max.y - min.y) / f32(nbZ));
    CellRun columns{min.x, cell.x, cellsPerUnit.x, nbX}, rows{min.y, cell.y, cellsPerUnit.y, nbZ};
    columns.Cover(from.x, to.x);
    rows.Cover(from.y, to.y);

    // With an occluder, visit only the cells under the part of the view that isn't hidden.
    const Sorter sort(omnis, drawn, others, info);
    const auto visit = [&](s32 x, s32 z) { WalkCell(z * nbX + x, required, excluded, sort); };
    const OccludedFrustum_Z& view = info.camera->GetOccludedFrustum();
    if (info.occluder && VisitOutline(view, columns, rows, visited, visit)) return drawn.GetSize();

    // Without an occluder, or when the outline is within one cell, visit all cells of the rectangle that aren't hidden.
    for (s32 z = rows.first; z < rows.end; ++z) {
        for (s32 x = columns.first; x < columns.end; ++x) {
            const Vec2f corner(columns.LineBefore(x), rows.LineBefore(z));
            if (!info.occluder || !info.occluder->IsOccludedRect(view, corner, corner + cell)) visit(x, z);
        }
    }
    return drawn.GetSize();
}
