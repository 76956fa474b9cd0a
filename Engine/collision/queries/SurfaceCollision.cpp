// How a patch surface answers collision queries.

#include "ColSurfaceCache_Z.h"
#include "ColTriangleCache_Z.h"
#include "Globals_Z.h"
#include "Node_Z.h"
#include "ObjectQueries.h"
#include "OverlapTests.h"
#include "PatchTests.h"
#include "SeadIndex_Z.h"
#include "Surface_Z.h"
#include "SweepTests.h"

// Three cells along a side need four points. An entry thus holds 16 points, 27 vectors for the
// cells and 33 for the edges, 76 in all.
constexpr s32 Level = ColSurfaceCache_Z::Level, Side = Level + 1;
static_assert(CurvePieces_Z::Count == Side);

// ---- Cutting patches

void Surface_Z::GetQuickCollisionEdges(u16 patch, Vec4f* out, s32 cellsU, s32 cellsV) const {
    // Writes the points row by row, so `out` needs room for (cellsU + 1) * (cellsV + 1) vectors.
    QuadCtrlPoint_Z net;
    GetQuadPatchCtrlPoint(patches[patch], net);
    net.ForGrid(cellsU, cellsV, [&](s32, s32, const Vec3f& point) { *out++ = Vec4f(point); });
}

/// The unit direction of a vector, with its length in w. All zeros when the vector is too short to have a direction.
static Vec4f DirectionAndLength(const Vec3f& v) {
    // Edges and cells of a patch can shrink to a point, and dividing by their length would then
    // give useless numbers.
    const f32 length = v.GetNorm();
    return length > NoLength ? Vec4f(v / length, length) : VEC4F_NULL;
}

// Fills an entry in three blocks: the grid's points, three vectors for each cell (its bounding
// sphere and two normals), and the edges. EntrySize and whatever reads an entry depend on this
// order, so they must change together.
void Surface_Z::FillColCache(Vec4f* entry, u16 patch) const {
    GetQuickCollisionEdges(patch, entry, Level, Level);
    const auto at = [&](s32 row, s32 column) { return Vec3f(entry[row * Side + column]); };
    Vec4f *cell = entry + Side * Side, *edge = cell + 3 * Level * Level;

    // Neighbouring cells share edges, and each edge is stored once. The top row comes first with 3
    // edges; then each row adds its left edge and three more for each cell, which makes 3 + 3 * (1
    // + 9) = 33.
    for (s32 column = 0; column < Level; ++column) *edge++ = DirectionAndLength(at(0, column + 1) - at(0, column));
    for (s32 row = 0; row < Level; ++row) {
        *edge++ = DirectionAndLength(at(row + 1, 0) - at(row, 0));
        for (s32 column = 0; column < Level; ++column) {
            const Vec3f a = at(row, column), b = at(row, column + 1);
            const Vec3f c = at(row + 1, column), d = at(row + 1, column + 1);
            const Vec3f centre = (a + b + c + d) * 0.25f;
            f32 radius2 = 0;
            // Compares squares, so that a cell needs only one square root.
            for (const Vec3f& corner : {a, b, c, d}) radius2 = Max(radius2, (corner - centre).GetNorm2());
            *cell++ = Vec4f(centre, std::sqrt(radius2));
            *cell++ = DirectionAndLength((c - a) ^ (d - a));
            *cell++ = DirectionAndLength((d - a) ^ (b - a));
            for (const Vec3f& way : {d - b, d - c, c - b}) *edge++ = DirectionAndLength(way);
        }
    }
}

Vec4f* Surface_Z::GetCollisionPtr(u16 patch) {
    // This must be a reference: the cache keeps the slot's address and writes to it when the entry
    // changes hands. The patches must therefore stay where they are in memory while they are
    // cached.
    u16& slot = patches[patch].ColCacheSlot;
    if (slot != Patch::NotCached) return gData.ColSurfaceCache->Use(slot);
    // Another patch may take over this entry later, so callers should use the pointer at once and
    // not keep it.
    Vec4f* entry = gData.ColSurfaceCache->GetFreeEntry(slot);
    FillColCache(entry, patch);
    return entry;
}

// Finds the point on the flat cells that queries use, not on the curved patch itself. A number out
// of range, or a patch that isn't a quad, gives the null vector.
Vec3f Surface_Z::GetLocalCoordFromPatchIdAndUV(u32 patch, const Vec2f& uv) {
    if (patch >= u32(patches.GetSize()) || !patches[s32(patch)].IsQuad()) return VEC3F_NULL;
    // Stays just below 3, so that a coordinate of 1 falls into the last cell, number 2. Cell 3
    // would read points beyond the grid.
    constexpr f32 Last = Level - 0.0001f;
    const f32 u = Clamp(uv.x * Level, 0.0f, Last), v = Clamp(uv.y * Level, 0.0f, Last);
    const s32 column = TruncToS32(u), row = TruncToS32(v);
    const f32 fu = u - f32(column), fv = v - f32(row);
    const Vec4f* cell = GetCollisionPtr(u16(patch)) + row * Side + column;
    const Vec3f a(cell[0]), b(cell[1]), c(cell[Side]), d(cell[Side + 1]);
    // The diagonal from b to c splits the cell in two triangles, and both formulas agree on it.
    // For uv (0.5, 0.5), u and v are 1.5, so the cell is (1, 1) with fu = fv = 0.5, and the second
    // formula gives the middle between b and c.
    return fu + fv < 1 ? a + (b - a) * fu + (c - a) * fv : d + (c - d) * (1 - fu) + (b - d) * (1 - fv);
}

// ---- Finding patches and walls. `visit` answers true to end the search.

static void Ask(SeadIndex_Z& index, const Segment_Z& segment) { index.RayCast(segment); }
static void Ask(SeadIndex_Z& index, const Sphere_Z& sphere) { index.SetZone(sphere); }

// With an index, visits only the patches that it finds for the shape; without one, visits them
// all. Either way the visitor has to test the patch's bounds itself. It must not search the same
// index, because the list of found patches is read during the loop.
template <class Shape, class Visit>
void Surface_Z::ForPatchesNear(const Shape& shape, Visit visit) {
    if (index) Ask(*index, shape);
    const s32 count = index ? s32(index->GetFound().size()) : patches.GetSize();
    for (s32 i = 0; i < count; ++i) {
        const u16 number = u16(index ? index->GetFound()[size_t(i)] : i);
        if (patches[number].IsQuad() && visit(patches[number], number)) return;
    }
}

// Walks the tree of walls depth first without recursion. Each stack entry remembers which side of
// its node comes next: at 0 the node's bounds are tested, at 2 both sides are done and the walk
// returns to the parent.
template <class Touches, class Visit>
void Surface_Z::ForWalls(Touches touches, Visit visit) const {
    if (wallTree.IsEmpty()) return;
    // The size of the stack. In a tree that is deeper than this, the stack gets full. A new node then overwrites the
    // last entry, and some walls aren't tested.
    constexpr s32 MaxDepth = 16;
    struct {
        s32 node, nextSide;
    } stack[MaxDepth] = {};
    for (s32 top = 0; top >= 0;) {
        const WallNode_Z& node = wallTree[stack[top].node];
        const s32 side = stack[top].nextSide++;
        if (side == 2 || (side == 0 && !touches(node.Sphere))) {
            --top;
            continue;
        }
        if (!node.HasChild(side)) continue;
        const s32 child = node.Children[side];
        // The same number means a wall or another node of the tree, depending on IsWall.
        if (!node.IsWall(side)) {
            top = Min(top + 1, MaxDepth - 1);
            stack[top] = {child, 0};
        } else if (touches(walls[child].Sphere) && visit(GetCurve(walls[child].Edge), child)) {
            return;
        }
    }
}

// Patches are tested unless the masks exclude them, but walls only if the masks include them. A
// query that excludes patches and doesn't mention walls therefore gets past this check, and finds
// nothing later.
static bool ExcludesBothKinds(ColMasks masks) {
    return masks.Excludes(ColKind::Patches) && masks.Excludes(ColKind::Walls);
}

// ---- Queries

bool Surface_Z::GetCollisionLines(Node_Z* node, ObjectDatas_Z* data, const Segment_Z& segment, ColLineResult_Z& result,
                                  ColMasks masks) {
    if (ExcludesBothKinds(masks)) return false;
    Segment_Z local;
    node->GetLocal(segment, local);
    CollisionReport_Z report;
    // Runs only after a test has reported a hit, and labels the report with the patch or wall.
    // With FirstNode it also ends the search, so the hit is then the first one found and not
    // necessarily the nearest.
    const auto note = [&](u64 hitFlags, s32 number) {
        report.Flags = hitFlags, report.Index = number;
        return masks.Includes(ColKind::FirstNode);
    };

    if (!masks.Excludes(ColKind::Patches) && SegmentVsSphere(segment, Loosen(node->GetWorldSphere())))
        ForPatchesNear(local, [&](const Patch& patch, u16 number) {
            // The cheap tests come first, because GetCollisionPtr may have to cut the patch and
            // push another one out of the cache.
            return SegmentVsSphere(local, Loosen(patch.Sphere)) && SegmentVsBox(local, Loosen(patch.Box)) &&
                   masks.Selects(patch.GetColFlag()) && LineVsPatch(local, GetCollisionPtr(number), report, Level) &&
                   note(patch.GetColFlag(), number);
        });
    // Walls stand upright, so a segment without any horizontal direction skips them.
    if (masks.Includes(ColKind::Walls) && (local.Direction.x != 0 || local.Direction.z != 0))
        ForWalls([&](const Sphere_Z& bounds) { return CylinderSphereVsSegment(Loosen(bounds), local); },
                 [&](const BezierCurve_Z& curve, s32 number) {
                     // Walls and patches write to the same report, so a wall's label replaces a
                     // patch's only when the wall test reports a hit.
                     return LineVsSplineCollide(local, curve.P, report, CurvePieces_Z::Step) &&
                            note(ColKind::Walls, number);
                 });
    return report.HasHit() && KeepNearerHit(result, report, node, this, data);
}

// Tests each piece of the wall with a fresh report, so one wall can give several contacts. Their
// index is 0 for every wall; unlike the hits of lines, they don't tell which wall was touched.
static void SphereVsWall(const Sphere_Z& sphere, const CurvePieces_Z& wall, ColSphereResults& contacts) {
    for (s32 k = 0; k < wall.Count; ++k) {
        CollisionReport_Z report;
        if (!SphereVsEdge(sphere, wall.Points[k], wall.Points[k + 1], report)) continue;
        AddContact(contacts) = {.Point = Vec3f(report.Point),
                                .Dist = report.Dist,
                                .Normal = Vec3f(report.Normal),
                                .Flags = ColKind::Walls,
                                .Index = 0};
    }
}

bool Surface_Z::GetCollisionSphere(Node_Z* node, ObjectDatas_Z*, const Sphere_Z& around, ColSphereResults& results,
                                   ColMasks masks) {
    if (ExcludesBothKinds(masks)) return false;
    const s32 before = results.GetSize();
    Sphere_Z local;
    node->GetLocal(around, local);
    // Ends only the search that is running: after a contact with a wall, the patches are still
    // looked at.
    const auto isDone = [&] { return masks.Includes(ColKind::FirstNode) && results.GetSize() > before; };

    if (masks.Includes(ColKind::Walls))
        ForWalls(
            [&](const Sphere_Z& bounds) {
                // Height doesn't count here. With radii of 3 and 1, a sphere 3.5 to the side
                // passes the test, even if it is 10 above the centre of the bounds.
                return (bounds.Centre - local.Centre).HGetNorm() < bounds.Radius + local.Radius;
            },
            [&](const BezierCurve_Z& curve, s32) {
                SphereVsWall(local, CurvePieces_Z(curve), results);
                return isDone();
            });
    if (!masks.Excludes(ColKind::Patches) && SphereVsSphere(local, sphere))
        ForPatchesNear(local, [&](const Patch& patch, u16 number) {
            if (!SphereVsBox(local, patch.Box) || !masks.Selects(patch.GetColFlag())) return false;
            const s32 first = results.GetSize();
            SphereVsPatch(local, GetCollisionPtr(number), results, Level, patch.GetColFlag());
            // One patch can add several contacts, and SphereVsPatch isn't told its number, so the
            // number is filled in afterwards.
            for (s32 i = first; i < results.GetSize(); ++i) results[i].Index = number;
            return isDone();
        });
    return UpdateLocalCollisionSphereSA(results, before, node);
}

// Treats each wall as a row of faces that extend without end along `up`, and keeps the nearest hit
// of the moving sphere in the report. It goes through the list of walls directly, without the
// tree.
void Surface_Z::SweepWalls(const Capsule_Z& capsule, const Vec3f& up, CollisionReport_Z& report) const {
    const auto uprightAt = [&](const Vec3f& foot) { return Segment_Z::Along(foot, up, 1); };
    const auto passes = [&](const Sphere_Z& bounds) {
        // Measures from the sphere's path to the upright line through the centre of the bounds;
        // which side the path passes on doesn't matter.
        return Abs(DistLineLine(capsule, uprightAt(bounds.Centre))) < capsule.Radius + bounds.Radius;
    };
    if (walls.IsEmpty() || !passes(sphere)) return;
    for (s32 i = 0; i < walls.GetSize(); ++i) {
        if (!passes(walls[i].Sphere)) continue;
        const CurvePieces_Z wall(GetCurve(walls[i].Edge));
        bool hit = false;
        // Goes one step beyond the faces: 4 pieces have 5 upright edges. Neighbouring pieces share
        // an edge, which is tested once.
        for (s32 k = 0; k <= wall.Count; ++k) {
            hit |= MovingSphereVsEdgeInfinyUp(capsule, uprightAt(wall.Points[k]), report);
            if (k < wall.Count)
                hit |= MovingSphereVsFaceInfinyUp(capsule, wall.Points[k], wall.Points[k + 1], up, report);
        }
        if (hit) report.Flags = ColKind::Walls, report.Index = i;
    }
}

bool Surface_Z::GetCollisionMovingSphere(Node_Z* node, ObjectDatas_Z* data, const Capsule_Z& capsule,
                                         ColLineResult_Z& result, ColMasks masks) {
    if (ExcludesBothKinds(masks)) return false;
    Capsule_Z local;
    node->GetLocal(capsule, local);
    // The smallest sphere around the whole path, for tests that take no capsule. A length of 6 and
    // a radius of 1 give a centre 3 along the path and a radius of 4.
    const Sphere_Z swept = {local.At(local.Length / 2), local.Length / 2 + local.Radius};
    CollisionReport_Z report;

    // Walls stand upright in the world, even when the node is tilted, so the world's up direction
    // is turned into the node's space.
    if (masks.Includes(ColKind::Walls)) SweepWalls(local, node->GetInverseRotationMatrix() * VEC3F_UP, report);
    if (!masks.Excludes(ColKind::Patches) && SphereVsCapsule(sphere, local))
        ForPatchesNear(swept, [&](const Patch& patch, u16 number) {
            if (masks.Selects(patch.GetColFlag()) && SphereVsBox(swept, patch.Box) &&
                MovingSphereVsPatch(local, GetCollisionPtr(number), report, Level))
                report.Flags = patch.GetColFlag(), report.Index = number;
            // Goes on through all the patches, because a later one may be hit earlier on the path.
            return false;
        });
    return report.HasHit() && KeepNearerHit(result, report, node, this, data);
}

// Finds the patches in the node's space, but passes on the sphere in world space, where the
// triangles are kept and tested.
s32 Surface_Z::GetCollisionTriangles(Node_Z* node, ObjectDatas_Z*, const Sphere_Z& around,
                                     DynArray_Z<TriangleFlag_Z, 8>& out, ColMasks masks) {
    if (masks.Excludes(ColKind::Patches)) return 0;
    Sphere_Z local;
    node->GetLocal(around, local);
    if (!SphereVsSphere(local, sphere)) return 0;
    const s32 before = out.GetSize();
    ForPatchesNear(local, [&](const Patch& patch, u16 number) {
        // A patch is taken unless the masks exclude its flags; the include mask isn't asked.
        if (SphereVsSphere(local, patch.Sphere) && SphereVsBox(local, patch.Box) && !masks.Excludes(patch.GetColFlag()))
            GetCollisionTrianglesFromPatch(node, around, number, out);
        return false;
    });
    return out.GetSize() - before;
}

// Fetches the patch's triangles from the cache, or builds them all on a miss, and then tests each
// one against the sphere. If the cache can't hold that many, the chain stays empty and the patch
// adds nothing.
void Surface_Z::GetCollisionTrianglesFromPatch(const Node_Z* node, const Sphere_Z& around, u16 patch,
                                               DynArray_Z<TriangleFlag_Z, 8>& out) const {
    ColTriangleCache_Z::Chain chain = gData.ColTriangleCache->Find(node, patch);
    if (!chain) {
        // Room for MaxSubdivision + 1 cells along each side, which have one point more. Should
        // GetNbCellsU or GetNbCellsV ever give more, the grid would overflow.
        constexpr s32 MaxSide = Patch::MaxSubdivision + 2;
        const s32 cellsU = patches[patch].GetNbCellsU(), cellsV = patches[patch].GetNbCellsV();
        Vec4f grid[MaxSide * MaxSide];
        GetQuickCollisionEdges(patch, grid, cellsU, cellsV);
        const auto at = [&](s32 row, s32 column) {
            return node->GetWorldMatrix() * Vec3f(grid[row * (cellsU + 1) + column]);
        };
        // A cell with the corners A B above C D gives the triangles C D B and C B A.
        s32 count = 0;
        chain = gData.ColTriangleCache->GetNew(node, patch, 2 * cellsU * cellsV);
        for (CollisionFastTriangle_Z& triangle : chain) {
            // Two triangles in a row belong to one cell. With cellsU = 4, triangle 11 is in cell
            // 5, at row 1 and column 1, and is the second of the two. Row and column must be
            // worked out before `count` goes up.
            const s32 row = count / 2 / cellsU, column = count / 2 % cellsU;
            const bool isFirst = count++ % 2 == 0;
            triangle.V0 = at(row + 1, column);
            triangle.V1 = isFirst ? at(row + 1, column + 1) : at(row, column + 1);
            triangle.V2 = isFirst ? at(row, column + 1) : at(row, column);
            // Needs all three corners, and has to run before GatherTriangle uses the triangle.
            triangle.ComputeOptims();
        }
    }
    // The cache holds the whole patch, not just what an earlier sphere touched, so each query has
    // to test the triangles again.
    for (const CollisionFastTriangle_Z& triangle : chain)
        GatherTriangle(triangle, patches[patch].GetColFlag(), around, out);
}
