/*
 * Reads the record of a curved surface, checks how its arrays refer to each other, and works out
 * shapes and flow from them. Load fills the arrays and empties them again if FindDamage objects,
 * so the shape functions index without tests of their own. Patches reach their points through
 * edges, and a flag tells from which end a patch reads each one. Materials come later: EndLoad
 * updates the links to the animations, and AfterEndLoad reads the materials through them.
 */
#include "Surface_Z.h"
#include "ColSurfaceCache_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"
#include "SeadIndex_Z.h"
#include <algorithm>

// ---- Lifecycle

Surface_Z* Surface_Z::Of(const Node_Z* node) {
    return ShownBy(node, SURFACE_Z) ? static_cast<Surface_Z*>(node->UseObject()) : nullptr;
}

Surface_Z::Surface_Z() {
    geometryType = SURFACE_Z;
    EnableFlag(ObjectFlag::Surface);
}

Surface_Z::~Surface_Z() { Surface_Z::Clean(); }

/// The record of Points_Z, the arrays in the order of this function, and a byte that tells whether an index follows.
void Surface_Z::Load(DataReader_Z& in) {
    // Keep the fade-out distance, which LoadLinks has read: Clean sets it to 0.
    const f32 kept = fadeOut;
    // The index must be deleted before a new pointer is stored below, and cache slots can be
    // released only while the old patches exist.
    Clean();
    fadeOut = kept;
    Points_Z::Load(in);
    LoadArray(in, walls, SurfaceCurve_Z::FileSize);
    LoadArray(in, wallTree, WallNode_Z::FileSize);
    LoadArray(in, patches, Patch::FileSize);
    LoadArray(in, edges, Edge_Z::FileSize);
    LoadArray(in, normals, 12, &DataReader_Z::V3);
    LoadArray(in, colors, 12, &DataReader_Z::V3);
    LoadArray(in, coordinates, 8, &DataReader_Z::V2);
    LoadArray(in, lists, 2, &DataReader_Z::U16);
    LoadArray(in, clingEdges, SurfaceCurve_Z::FileSize);
    if (in.U8() != 0) {
        index = new SeadIndex_Z;
        if (index)
            index->Load(in);
        else
            in.FailForRoom();
    }
    if (const char* damage = FindDamage()) in.Fail(damage);
    if (in.IsFailed()) Clean();
}

template <class Array>
static bool AreIn(std::span<const u16> indices, const Array& array) {
    return std::ranges::all_of(indices, [&](u16 i) { return i < array.GetSize(); });
}

const char* Surface_Z::FindDamage() const {
    constexpr s32 MaxPatches = 0x8000; // the index that finds patches stores their numbers in 16 bits with a sign
    if (patches.GetSize() > MaxPatches) return "too many patches";
    // One test covers all three coordinates: infinity and NaN survive the sum of squares. A
    // coordinate beyond about 1.8e19 is refused too, because its square overflows.
    for (const Vec3f& point : points)
        if (!std::isfinite(point.GetNorm2())) return "a point that is nowhere";
    for (const Edge_Z& edge : edges)
        if (!AreIn(edge.Ends, points) || !AreIn(edge.Inner, points)) return "an edge without its points";
    for (const Patch& patch : patches)
        if (!IsWhole(patch)) return "a patch with an index that leads nowhere";
    for (const auto* curves : {&walls, &clingEdges})
        for (const SurfaceCurve_Z& curve : *curves)
            if (curve.Edge >= u32(edges.GetSize())) return "a wall or cling edge without its curve";
    if (index && index->GetNbPatches() > patches.GetSize()) return "an index of patches that aren't there";
    return IsWallTreeWhole() ? nullptr : "walls that don't form a tree";
}

bool Surface_Z::IsWhole(const Patch& patch) const {
    // A triangle's fourth entries are not checked, so nothing may use them as indices.
    const size_t count = size_t(patch.GetNbEdges());
    // The entry at a list's position is its length, and its last entry must still be inside. With
    // 10 entries in lists, position 6 allows a length of 3 (6 + 3 = 9) but not 4.
    const auto isList = [&](u16 at) { return at == 0 || (at < lists.GetSize() && at + lists[at] < lists.GetSize()); };
    return AreIn({patch.Edges, count}, edges) && AreIn({patch.Colors, count}, colors) &&
           AreIn({patch.Normals, count}, normals) && AreIn({patch.Coordinates[0], count}, coordinates) &&
           AreIn({patch.Coordinates[1], count}, coordinates) && isList(patch.ZoneList) && isList(patch.NeighbourList) &&
           AreIn(GetNeighbours(patch), patches);
}

/// Whether all nodes exist and form a tree: no node has two parents, and the root has none.
bool Surface_Z::IsWallTreeWhole() const {
    BitArray_Z hasParent;
    if (!hasParent.SetSize(wallTree.GetSize())) return false;
    hasParent.ClearAllBits();
    for (const WallNode_Z& node : wallTree)
        for (s32 side = 0; side < 2; ++side) {
            if (!node.HasChild(side)) continue;
            const s32 child = node.Children[side];
            if (child < 0 || child >= (node.IsWall(side) ? walls.GetSize() : wallTree.GetSize())) return false;
            // Several nodes may name the same wall; only child nodes need a single parent.
            if (node.IsWall(side)) continue;
            // Refusing the root as a child and any second parent means that a walk down from node
            // 0 can't meet a node twice, so it ends.
            if (child == 0 || hasParent.GetBit(child)) return false;
            hasParent.SetBit(child);
        }
    return true;
}

void Surface_Z::EndLoad() {
    Points_Z::EndLoad();
    for (Patch& patch : patches) patch.MaterialAnim.Update();
}

void Surface_Z::AfterEndLoad() {
    for (Patch& patch : patches)
        if (const MaterialAnim_Z* animation = patch.MaterialAnim.Get()) patch.Material = animation->GetMaterial();
}

bool Surface_Z::MarkHandles() {
    if (!Points_Z::MarkHandles()) return false;
    for (const Patch& patch : patches) patch.MaterialAnim.MarkHandles();
    return true;
}

void Surface_Z::Clean() {
    Points_Z::Clean();
    delete std::exchange(index, nullptr);
    // This must come before the patches are flushed, since they alone hold the numbers of the
    // slots to release.
    for (const Patch& patch : patches)
        if (patch.ColCacheSlot != Patch::NotCached) gData.ColSurfaceCache->Release(patch.ColCacheSlot);
    patches.Flush();
    normals.Flush();
    colors.Flush();
    coordinates.Flush();
    edges.Flush();
    walls.Flush();
    clingEdges.Flush();
    wallTree.Flush();
    lists.Flush();
}

// ---- Shape

std::span<const u16> Surface_Z::GetList(u16 position) const {
    if (position >= lists.GetSize() || position + lists[position] >= lists.GetSize()) return {};
    return {lists.begin() + position + 1, lists[position]};
}

// With start 1 the curve runs backwards. The inner points swap along with the ends, because each
// belongs to the end beside it.
BezierCurve_Z Surface_Z::GetCurve(u32 edge, s32 start) const {
    const Edge_Z& e = edges[s32(edge)];
    return {points[e.Ends[start]], points[e.Inner[start]], points[e.Inner[1 - start]], points[e.Ends[1 - start]]};
}

const Vec3f& Surface_Z::GetCornerPoint(const Patch& patch, s32 corner) const {
    return points[edges[patch.Edges[corner]].Ends[patch.GetStartOf(corner)]];
}

// Needs a patch with four edges, as IsWhole leaves the fourth index of a triangle unchecked.
void Surface_Z::GetQuadPatchCtrlPoint(const Patch& patch, QuadCtrlPoint_Z& net) const {
    // Around the rim: each edge gives its start and its two inner points.
    static constexpr u8 Rim[4][3][2] = {
        {{0, 0}, {0, 1}, {0, 2}}, {{0, 3}, {1, 3}, {2, 3}}, {{3, 3}, {3, 2}, {3, 1}}, {{3, 0}, {2, 0}, {1, 0}}};
    for (s32 edge = 0; edge < 4; ++edge) {
        const BezierCurve_Z curve = GetCurve(patch.Edges[edge], patch.GetStartOf(edge));
        // The curve's fourth point is left out because the next edge starts there. Edges 2 and 3
        // run back along the last row and first column, so their places in Rim count down.
        for (s32 i = 0; i < 3; ++i) net.P[Rim[edge][i][0]][Rim[edge][i][1]] = Vec4f(curve.P[i]);
    }
    // Each inner point forms a parallelogram with the nearest corner and the two points of the rim between them.
    for (s32 row : {1, 2})
        for (s32 column : {1, 2}) {
            const s32 r = row == 1 ? 0 : 3, c = column == 1 ? 0 : 3;
            // Needs the finished rim. If the two rim points have heights 3 and 4 and the corner
            // has 2, the inner point gets 3 + 4 - 2 = 5.
            net.P[row][column] = Vec4f(Vec3f(net.P[row][c]) + Vec3f(net.P[r][column]) - Vec3f(net.P[r][c]));
        }
}

s32 Surface_Z::GetCorner(Vec3f* out) const {
    DynArray_Z<s32> uses;
    if (!uses.SetSize(points.GetSize())) return 0;
    std::ranges::fill(uses, 0);
    // Two edges of a patch meet at each of its corners, so a patch adds 2 there. A point that two
    // patches share reaches 4, and a control point that is no edge's end stays at 0.
    for (const Patch& patch : patches)
        for (s32 edge = 0; edge < patch.GetNbEdges(); ++edge)
            for (u16 end : edges[patch.Edges[edge]].Ends) ++uses[end];
    s32 count = 0;
    for (s32 i = 0; i < points.GetSize(); ++i)
        if (uses[i] == 2) out[count++] = points[i];
    return count;
}

bool Surface_Z::GetMapAnimVector(u32 patchIndex, Vec3f& out) const {
    if (patchIndex >= u32(patches.GetSize())) return false;
    const Patch& patch = patches[s32(patchIndex)];
    const MaterialAnim_Z* animation = patch.MaterialAnim.Get();
    if (!animation || animation->GetOffsetTrack().IsEmpty()) return false;
    Vec2f scroll;
    animation->GetOffsetTrack().GetDerivate(animation->GetTime(), scroll);

    // When the coordinates scroll, the picture moves the opposite way on the patch: by `a` times the vector from corner
    // 0 to corner 1, and `b` times the vector to corner 2.
    const auto at = [&](s32 corner) { return coordinates[patch.Coordinates[0][corner]]; };
    const Vec2f flow = scroll * -1, first = at(1) - at(0), second = at(2) - at(0);
    // Solves flow = a * first + b * second. With first (1, 0), second (1, 1) and scroll (0.5, 0),
    // flow is (-0.5, 0) and area 1, so a = -0.5 and b = 0: the picture moves back by half the way
    // from corner 0 to 1 per second. Coordinates without area give no movement, but the answer is
    // still true.
    const f32 area = Cross(first, second);
    const f32 a = area != 0 ? Cross(flow, second) / area : 0, b = area != 0 ? Cross(first, flow) / area : 0;
    const Vec3f& origin = GetCornerPoint(patch, 0);
    out = (GetCornerPoint(patch, 1) - origin) * a + (GetCornerPoint(patch, 2) - origin) * b;
    return true;
}
