// Patch surfaces: their record, their shape, and their collisions.
#include "ColSurfaceCache_Z.h"
#include "ColTriangleCache_Z.h"
#include "ObjectQueries.h"
#include "QueryMasks.h"
#include "Scenery.h"
#include "VectorMatchers.h"
#include <random>

namespace {

const SurfaceWriter::Look Ground = {.animation = "GROUND", .covers = {2, 2}};

/// A flat square, from the origin along +X and +Z.
Sheet Square(f32 side) { return Sheet::Flat({0, 0, 0}, {side, 0, 0}, {side, 0, side}, {0, 0, side}); }
// The inner control points lie at the thirds of the line, so the parameter moves along it evenly:
// from 0 to 3 they are 1 and 2, and the parameter 0.5 gives 1.5.
BezierCurve_Z Straight(const Vec3f& a, const Vec3f& b) { return {a, a + (b - a) / 3, b + (a - b) / 3, b}; }
f32 HeightOfHills(f32 x, f32 z) { return 0.3f * std::sin(x) + 0.2f * std::cos(z); }
// The sheet keeps the layout of the flat square, but each place gets its height from the same
// formula that the tests compare with. u and v run from 0 to 1 across the 8 units.
Sheet Hills() {
    Sheet hills = Square(8);
    hills.place = [](f32 u, f32 v) { return Vec3f(8 * u, HeightOfHills(8 * u, 8 * v), 8 * v); };
    return hills;
}

// Holds a node, and a record that the tests fill before Make turns it into a surface. Changing the
// record later affects only the next Make.
struct Surfaces : testing::Test {
    World world;
    Node_Z& node = world.AddNode("PLACE");
    SurfaceWriter record;

    Surfaces() { LoadLook("GROUND"); }
    // Loads the record as a new surface and hangs it on the node. A surface made earlier stays in
    // the world, and queries name their surface explicitly, so two of them can be compared under
    // the same transform. The node is placed before this call, because its update here brings in
    // the new position and scale.
    Surface_Z& Make(const char* name = "SURFACE") {
        Surface_Z& surface = LoadObject<Surface_Z>("Surface_Z", record.GetHeader(name), record);
        node.SetObject(&surface);
        node.Changed();
        node.Update();
        return surface;
    }
    // Each cast also makes sure that the returned answer agrees with the flag in the result.
    ColLineResult_Z Cast(Surface_Z& surface, const Vec3f& from, const Vec3f& to, ColMasks masks = BodyQuery) {
        ColLineResult_Z hit;
        EXPECT_EQ(surface.GetCollisionLines(&node, nullptr, {from, to}, hit, masks), hit.Hit);
        return hit;
    }
};

} // namespace

TEST_F(Surfaces, AreHitWhereTheirShapeIs) {
    record.AddSheet(Hills(), Ground);
    node.SetTranslation({10, 1, 0});
    node.SetScale(2);
    Surface_Z& hills = Make();
    ASSERT_GT(hills.GetPatches().GetSize(), ColSurfaceCache_Z::NbEntries) << "so that they take turns in the cache";
    // The same shape without its index must give the same patch for each ray below, which shows
    // that the index skips no patch that is hit.
    record.indexed = false;
    Surface_Z& plain = Make("WITHOUT_INDEX");

    std::mt19937 random(3);
    // Stays 0.2 away from the border of the 8 units, so that slanting rays and spheres don't reach
    // past the edge.
    std::uniform_real_distribution<f32> within(0.2f, 7.8f);
    for (s32 i = 0; i < 300; ++i) {
        const f32 x = within(random), z = within(random);
        // The ray starts 3 above the ground and slants by 0.5. Its end mirrors its start, so the
        // ground point is in the middle, about 3.04 from the start. Height and place are computed
        // in the surface's own space and then taken through the node.
        const Vec3f ground = node.GetWorldMatrix() * Vec3f(x, HeightOfHills(x, z), z),
                    above = ground + Vec3f(0.5f, 3, 0);
        const ColLineResult_Z hit = Cast(hills, above, ground + ground - above);
        ASSERT_TRUE(hit.Hit) << x << " " << z;
        EXPECT_LT((Vec3f(hit.Point) - ground).GetNorm(), 0.02f);
        EXPECT_NEAR(hit.Dist, (ground - above).GetNorm(), 0.02f);
        EXPECT_EQ(hit.Flags, 7u);
        EXPECT_EQ(hit.Index, Cast(plain, above, ground + ground - above).Index);
        EXPECT_FALSE(Cast(hills, ground - VEC3F_UP, ground + VEC3F_UP).Hit) << "from below";

        ColLineResult_Z swept;
        ASSERT_TRUE(
            hills.GetCollisionMovingSphere(&node, nullptr, {ground + VEC3F_UP, ground, 0.2f}, swept, BodyQuery));
        // On flat ground a sphere of radius 0.2 that starts 1 above it touches after 0.8. On a
        // slope of 0.3 it touches a little sooner, 0.209 above the point, hence the tolerance.
        EXPECT_NEAR(swept.Dist, 0.8f, 0.035f);
        ColSphereResults contacts;
        // Even on the steepest part of the hills, 0.25 straight up is still about 0.235 from the
        // ground, more than the radius of 0.2.
        EXPECT_FALSE(hills.GetCollisionSphere(&node, nullptr, {ground + VEC3F_UP * 0.25f, 0.2f}, contacts, BodyQuery));
        ASSERT_TRUE(hills.GetCollisionSphere(&node, nullptr, {ground + VEC3F_UP * 0.1f, 0.2f}, contacts, BodyQuery));
        // Several patches may touch the sphere where they meet; the nearest contact is the one
        // that matters.
        EXPECT_NEAR(std::ranges::min(contacts, {}, &ColSphereResult_Z::Dist).Dist, 0.1f, 0.025f);
    }
    // This ray would hit: world (12, 2) is (1, 1) in the surface's own space, well inside the
    // sheet. Only the masks turn it away.
    EXPECT_FALSE(Cast(hills, {12, 5, 2}, {12, -5, 2}, LiquidQuery).Hit);
    EXPECT_FALSE(Cast(hills, {12, 5, 2}, {12, -5, 2}, BodyQuery.Without(ColKind::Patches)).Hit);
}

TEST_F(Surfaces, KeepTheLastUsedPatchesInTheCache) {
    record.AddSheet(Square(8), Ground);
    Surface_Z& floor = Make();
    // Fills the cache with the first patches in order, which leaves patch 0 as the oldest. Using 0
    // again makes patch 1 the oldest, so 1 has to give way when 60 needs an entry.
    for (u16 patch = 0; patch < ColSurfaceCache_Z::NbEntries; ++patch) floor.GetCollisionPtr(patch);
    floor.GetCollisionPtr(0);
    floor.GetCollisionPtr(60);
    EXPECT_NE(floor.GetPatches()[0].ColCacheSlot, Patch::NotCached);
    EXPECT_EQ(floor.GetPatches()[1].ColCacheSlot, Patch::NotCached);

    // The new surface takes over the cache entries of the deleted one. This must not write into the deleted surface:
    // the sanitizer would notice.
    Surface_Z& next = Make("NEXT");
    world.Delete(floor.GetHandle());
    // The sheet has 8 x 8 patches, each 1 wide, numbered along X first. Patch 10 is column 2 of
    // row 1, so its coordinates (0.5, 1) lie at X 2.5 and Z 2.
    for (u16 patch = 0; patch < 64; ++patch)
        EXPECT_THAT(next.GetLocalCoordFromPatchIdAndUV(patch, {0.5f, 1}),
                    IsAt(Vec3f(f32(patch % 8) + 0.5f, 0, f32(patch / 8) + 1)));
}

TEST_F(Surfaces, HaveWallsWithoutATop) {
    // Five walls in a row along X, each with its foot at height 0 and its index equal to its
    // starting X.
    for (f32 x = 0; x < 5; ++x) record.AddWall(Straight({x, 0, 2}, {x + 1, 0, 2}));
    Surface_Z& fence = Make();
    for (s32 wall = 0; wall < 5; ++wall)
        for (f32 side : {-1.0f, 1.0f}) {
            // At height 20 the place is far above the foot, and it is tried from both sides of the
            // wall.
            const Vec3f at = {f32(wall) + 0.4f, 20, 2}, away = {0, 0, side};
            const ColLineResult_Z hit = Cast(fence, at + away, at - away);
            EXPECT_EQ(hit.Index, wall);
            EXPECT_EQ(hit.Flags, ColKind::Walls);
            EXPECT_THAT(Vec3f(hit.Point), IsAt(at));

            ColLineResult_Z swept;
            ASSERT_TRUE(fence.GetCollisionMovingSphere(&node, nullptr, {at + away, at, 0.25f}, swept, BodyQuery));
            // For a moving sphere the point is the centre at the moment of touching, one radius of
            // 0.25 in front of the wall.
            EXPECT_THAT(Vec3f(swept.Point), IsAt(at + away * 0.25f));
            ColSphereResults contacts;
            ASSERT_TRUE(fence.GetCollisionSphere(&node, nullptr, {at + away * 0.05f, 0.1f}, contacts, BodyQuery));
            // The normal points to the side the sphere is on, so it turns round with the side.
            EXPECT_THAT(contacts[0].Normal, IsAt(away));
        }
    EXPECT_FALSE(Cast(fence, {1, 1, 1}, {1, 1, 3}, SceneryQuery).Hit) << "only queries for walls find them";
    EXPECT_FALSE(Cast(fence, {1.5f, -1, 1}, {1.5f, -1, 3}).Hit) << "below its foot";
}

TEST_F(Surfaces, GiveTrianglesToRigidBodies) {
    record.AddSheet(Square(1), Ground);
    // The value 3 gives four steps in each direction: 4 * 4 squares of two triangles are the 32
    // expected below.
    record.patches[0].patch.Flags |= 3 << Patch::SubdivisionShiftU | 3 << Patch::SubdivisionShiftV;
    node.SetTranslation({0, 2, 0});
    Surface_Z& floor = Make();
    ColTriangleCache_Z cache;
    // The local cache takes the place of the shared one and must be taken out again before it goes
    // out of scope. Between the two points the test uses only EXPECT, because a failed ASSERT
    // would leave early and keep a pointer to a dead cache.
    ColTriangleCache_Z* const usual = std::exchange(gData.ColTriangleCache, &cache);
    DynArray_Z<TriangleFlag_Z, 8> found;
    const Sphere_Z all = {{0.5f, 2.1f, 0.5f}, 2};
    // The second round asks again with the cache already filled and must find the same triangles.
    for (s32 round = 0; round < 2; ++round) EXPECT_EQ(floor.GetCollisionTriangles(&node, nullptr, all, found, {}), 32);
    for (const TriangleFlag_Z& each : found) {
        EXPECT_THAT(each.Triangle.Normal, IsAt(VEC3F_UP));
        // The triangles are in world space: the node is raised by 2, and so is their plane.
        EXPECT_NEAR(each.Triangle.PlaneDist, 2, 1e-4f);
    }
    // The small squares are 0.25 wide. This sphere is inside the first one and clear of its
    // diagonal, so it meets one triangle only.
    EXPECT_EQ(floor.GetCollisionTriangles(&node, nullptr, {{0.06f, 2.01f, 0.06f}, 0.02f}, found, {}), 1);
    EXPECT_EQ(floor.GetCollisionTriangles(&node, nullptr, all, found, {0, PrimitiveFlag::Solid}), 0);
    gData.ColTriangleCache = usual;
}

TEST_F(Surfaces, FindTheNearestEdgeToClingTo) {
    record.AddSheet(Square(2), Ground);
    // Both edges run from X 2 down to X 0, so lengths along them count from the X 2 end.
    record.AddClingEdge(Straight({2, 0, 0.5f}, {0, 0, 0.5f}), ClingEdgeFlag::OtherSide);
    record.AddClingEdge(Straight({2, 0, 0}, {0, 0, 0}));
    node.SetTranslation({0, 1, 0});
    Surface_Z& ledge = Make();
    const auto reach = [&](const Vec3f& from) {
        ClingLineResult_Z grip;
        EXPECT_EQ(ledge.GetClingLines(&node, nullptr, {from, from + VEC3F_FRONT}, grip), grip.Found);
        return grip;
    };
    const ClingLineResult_Z grip = reach({0.6f, 1.02f, -0.2f});
    EXPECT_EQ(grip.Index, 1);
    EXPECT_THAT(grip.Point, IsAt({0.6f, 1, 0}));
    EXPECT_THAT(grip.Normal, IsAt(VEC3F_BACK));
    EXPECT_NEAR(grip.Along, 0.7f, 1e-4f);
    // This line starts past the first edge and meets the one with OtherSide, whose normal points
    // the opposite way.
    EXPECT_THAT(reach({0.6f, 1, 0.2f}).Normal, IsAt(VEC3F_FRONT));
    EXPECT_FALSE(reach({0.6f, 1.03f, -0.2f}).Found);

    Vec3f at;
    EXPECT_NEAR(ledge.GetEdgeLengthAndPosFromT(node.GetWorldMatrix(), 1, grip.Along, &at), 1.4f, 1e-3f);
    EXPECT_THAT(at, IsAt(grip.Point));
    // The way back from a length to a parameter: 0.6 of 2 is 0.3. A length of 5 is more than the
    // edge has, so the answer stops at its end.
    EXPECT_NEAR(ledge.GetEdgePosAndTFromLen(node.GetWorldMatrix(), 1, 0.6f, at), 0.3f, 1e-4f);
    EXPECT_EQ(ledge.GetEdgePosAndTFromLen(node.GetWorldMatrix(), 1, 5, at), 1);
    EXPECT_THAT(at, IsAt({0, 1, 0}));
}

TEST_F(Surfaces, KnowTheirCornersNeighboursAndFlow) {
    // In 4 units of time the offset moves by -1 and -2, that is -0.25 and -0.5 per unit. Each
    // repeat of the picture covers 2 units of ground, so it flows 0.5 and 1 the other way.
    LoadLook("RIVER", {}, {.duration = 4, .offset = {{0, {0, 0}}, {4, {-1, -2}}}});
    record.AddSheet(Square(2), {.animation = "RIVER", .covers = {2, 2}});
    // Patch 0 gets a look without movement, so it alone must report no flow.
    record.patches[0].animation = "GROUND";
    const Surface_Z& river = Make();

    std::vector<Vec3f> corners(record.points.size());
    ASSERT_EQ(river.GetCorner(corners.data()), 4);
    EXPECT_THAT(corners[3], IsAt({2, 0, 2}));
    // The sheet has 2 x 2 patches, and the one that touches patch 0 only at a corner counts as a
    // neighbour too.
    EXPECT_EQ(river.GetNeighbours(river.GetPatches()[0]).size(), 3u);

    Vec3f flow;
    EXPECT_FALSE(river.GetMapAnimVector(0, flow));
    ASSERT_TRUE(river.GetMapAnimVector(3, flow)) << "one whose edges are reversed";
    EXPECT_THAT(flow, IsAt({0.5f, 0, 1}));
}

TEST_F(Surfaces, KeepTheFadeDistanceOfTheirHeader) {
    record.AddSheet(Square(1), Ground);
    ObjectHeader header = record.GetHeader("PATH");
    header.fadeOut = 30;
    EXPECT_EQ(LoadObject<Surface_Z>("Surface_Z", header, record).GetFadeOut(), 30);
}

TEST_F(Surfaces, AreEmptyWhenAnIndexLeadsNowhere) {
    record.AddSheet(Square(1), Ground);
    record.AddWall(Straight(VEC3F_NULL, VEC3F_FRONT));
    // Each entry damages one thing in an otherwise good record: an index far out of range, one
    // normal too few for the indices that use them, or a coordinate that isn't a number.
    void (*const Damages[])(SurfaceWriter&) = {
        [](SurfaceWriter& r) { r.edges[1].Inner[1] = 999; },
        [](SurfaceWriter& r) { r.patches[0].patch.Edges[3] = 999; },
        [](SurfaceWriter& r) { r.patches[0].patch.Coordinates[1][2] = 999; },
        [](SurfaceWriter& r) { r.normals.pop_back(); },
        [](SurfaceWriter& r) { r.walls[0].Edge = 999; },
        [](SurfaceWriter& r) { r.points[2].y = NAN; },
    };
    std::vector<ByteWriter> records;
    for (const auto damage : Damages) {
        SurfaceWriter damaged = record;
        damage(damaged);
        records.push_back(damaged);
    }
    // The root of the wall tree becomes its own child.
    const size_t tree = 4 + 12 * record.points.size() + 12 + 4 + SurfaceCurve_Z::FileSize + 4;
    // A search that went down such a tree would never reach its end, so loading has to notice it.
    records.emplace_back(record).SetU32(tree + Sphere_Z::FileSize, WallNode_Z::NoChild << 1);

    // The surface starts out filled from the good record, so the first damaged load must also
    // clear what was there.
    Surface_Z& surface = Make();
    for (const ByteWriter& bytes : records) {
        LoadCutRecord(surface, bytes, 0);
        EXPECT_TRUE(surface.GetPatches().IsEmpty());
        // In the good record this ray crosses the wall at (0, 0.25, 0.5), so a wall left behind
        // would be hit.
        EXPECT_FALSE(Cast(surface, {1, 1, 0.5f}, {-1, -0.5f, 0.5f}).Hit);
    }
}
