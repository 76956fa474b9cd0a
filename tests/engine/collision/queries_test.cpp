// Collision queries on meshes and worlds, and the path of a sound around walls.
#include "ColTriangleCache_Z.h"
#include "Dice.h"
#include "GameLevel.h"
#include "MaterialWriter.h"
#include "MeshWriter.h"
#include "Mesh_Z.h"
#include "Occluder_Z.h"
#include "OverlapTests.h"
#include "QueryMasks.h"
#include "SweepTests.h"
#include "Track_Z.h"
#include "VectorMatchers.h"
#include "ZoneWriter.h"

namespace {

constexpr u32 Solid = PrimitiveFlag::Solid;

struct Queries : testing::Test {
    // Gives the two materials their collision flags. A BodyQuery finds the 7 of STONE but not the
    // 0xA of WATER, and the flags of a triangle hit come back as 7.
    Queries() {
        for (const auto& [name, flags] : {std::pair("STONE", 7u), {"WATER", 0xAu}})
            LoadRecord(*gData.ClassMgr->NewResource(Name_Z("Material_Z"), Name_Z(name)).Get(),
                       MaterialWriter{.colFlag = flags});
    }
    // The switch is global and one test turns it on, so it is turned off again for the tests that
    // follow.
    ~Queries() override { gData.TriangleCollision = false; }

    // Loads a mesh the way the engine does: the object header with its bounds, then the record,
    // then EndLoad. The half extents have to enclose the vertices. In the triangles, material 0 is
    // STONE and 1 is WATER.
    Mesh_Z& AddMesh(MeshWriter record, const Vec3f& halfExtents = VEC3F_ONE * 3) {
        Mesh_Z& mesh = *world.Enter(new Mesh_Z, "MESH").Get();
        const ByteWriter header = ObjectHeader{.name = "MESH", .halfExtents = halfExtents};
        DataReader_Z links = ReadFrom(header);
        mesh.LoadLinks(links);
        record.materials = {"STONE", "WATER"};
        LoadRecord(mesh, record);
        mesh.EndLoad();
        return mesh;
    }
    Node_Z& Place(Mesh_Z& mesh, const Vec3f& place, f32 scale = 1, const Quat& turn = QUAT_NULL) {
        Node_Z& node = world.AddNode("THING", level.GetRoot().Get(), place);
        node.SetObject(&mesh);
        node.SetScale(scale);
        node.SetRotation(turn);
        // The new scale and rotation are announced before the root is updated, so that queries
        // work with the final world matrix.
        node.Changed();
        level.GetRoot().Get()->Update();
        return node;
    }
    // One triangle at height 0, wound so that its front faces up.
    static MeshWriter Floor() { return {.vertices = {{-2, 0, -2}, {0, 0, 2}, {2, 0, -2}}, .triangles = {{0, 1, 2}}}; }

    World world;
    ColTriangleCache_Z& cache = *gData.ColTriangleCache;
    World_Z& level = *AddWorld("ATTIC");
    ColLineResult_Z hit;
    ColSphereResults contacts;
    // Starts at height 9, so a hit at distance d lies at height 9 - d.
    const Segment_Z down{{0, 9, 0}, {0, -9, 0}};
};

// Compares the world's queries with a plain loop over all triangles, for 300 random ways through a
// heap of 600 triangles. The loop works in world space, on the same vertices and node matrix.
TEST_F(Queries, TheTreeFindsTheSameAsTestingEveryTriangle) {
    Dice dice;
    MeshWriter heap;
    for (u16 i = 0; i < 600; ++i) {
        const Vec3f middle = dice.Within(2.5f);
        // Corners stay within 2.5 + 0.5 = 3 of the middle, which fits the default half extents of
        // AddMesh.
        for (s32 corner = 0; corner < 3; ++corner) heap.vertices.push_back(middle + dice.Within(0.5f));
        heap.triangles.push_back({u16(3 * i), u16(3 * i + 1), u16(3 * i + 2), u16(i % 5 == 0)});
    }
    Mesh_Z& mesh = AddMesh(heap);
    // Without a tree of some size, the comparison would say little about walking through it.
    ASSERT_GT(mesh.GetColTree().GetNodes().GetSize(), 300);
    const Node_Z& node = Place(mesh, {1, 2, -1}, 1, dice.Turn());
    const auto at = [&](u16 vertex) { return node.GetWorldMatrix() * mesh.GetColVertices()[vertex].Get(); };

    s32 nbHits = 0;
    for (s32 round = 0; round < 300 && !HasFailure(); ++round) {
        SCOPED_TRACE(round);
        const Vec3f from = dice.Within(4);
        // Every third way leads straight down, which makes two components of its direction zero.
        // The others go in random directions.
        const Capsule_Z way(from, round % 3 ? dice.Within(4) : from + VEC3F_DOWN * 5, dice.Between(0.05f, 0.8f));
        CollisionReport_Z line, sweep;
        ColSphereResults all;
        for (const MeshWriter::Triangle& t : heap.triangles) {
            if (t.material != 0) continue; // skip water, which a BodyQuery doesn't find
            // Both reports keep the nearest hit over the whole loop, while `all` gathers each
            // contact.
            SegmentVsTri(way, at(t.a), at(t.b), at(t.c), line);
            MovingSphereVsTri(way, at(t.a), at(t.b), at(t.c), sweep);
            SphereVsTri({from, way.Radius}, at(t.a), at(t.b), at(t.c), all, 0);
        }
        WorldZone_Z zone(level);
        ASSERT_EQ(level.GetCollisionLines(zone, way, hit, BodyQuery), line.HasHit());
        if (line.HasHit()) {
            ++nbHits;
            EXPECT_THAT(hit.Point, IsAt(Vec3f(line.Point)));
            EXPECT_THAT(hit.Normal, IsAt(Vec3f(line.Normal)));
            EXPECT_EQ(hit.Flags, 7u);
        }
        level.GetCollisionMovingSphere(zone, way, hit, BodyQuery);
        // A report that found nothing still has Nothing as its distance, so one comparison covers
        // hits and misses.
        EXPECT_NEAR(hit.Hit ? hit.Dist : CollisionReport_Z::Nothing, sweep.Dist, 1e-3f);
        level.GetCollisionSphere(zone, {from, way.Radius}, contacts, BodyQuery);
        EXPECT_EQ(contacts.GetSize(), all.GetSize());
    }
    // Guards against a heap so sparse that the rounds would agree on nothing but misses.
    EXPECT_GT(nbHits, 30);
}

// The floor is moved by its own half extents, so its corner at (-half, 0, -half) lands exactly on
// the vertical line through the origin. Its bounds have no height either. The many sizes bring
// different roundings, and none of them may turn this touch into a miss.
TEST_F(Queries, ALineDownToTheCornerOfAFloorHitsIt) {
    for (f32 half = 0.25f; half <= 2; half += 0.05f) {
        const Vec3f reach(half, 0, half);
        const MeshWriter floor{.vertices = {{-half, 0, -half}, {-half, 0, half}, {half, 0, half}, {half, 0, -half}},
                               .triangles = {{0, 1, 2}, {0, 2, 3}}};
        Node_Z& node = Place(AddMesh(floor, reach), reach);
        hit = {};
        EXPECT_TRUE(node.GetObject()->GetCollisionLines(&node, nullptr, down, hit, BodyQuery)) << half;
    }
}

TEST_F(Queries, MasksChooseAmongTheShapesOfAMesh) {
    MeshWriter record = Floor();
    record.spheres = {{{0, 2.5f, 0}, 0.5f, PrimitiveFlag::Carry}, {{0, 1.5f, 0}, 0.5f, Solid}};
    record.boxes = {{{0, 1, 0}, VEC3F_HALF, Solid}};
    record.cylinders = {{VEC3F_NULL, 1, 0.5f, Solid}};
    // A scale of 2 doubles all heights. The solid sphere ends at (1.5 + 0.5) * 2 = 4, the one with
    // Carry at 6, the box at 3, the cylinder at 2, and the triangle stays at 0. Each case expects
    // the highest shape that its masks let through.
    Node_Z& node = Place(AddMesh(record), VEC3F_NULL, 2);
    const struct {
        ColMasks masks;
        f32 height; ///< -1 for no hit
        u64 flags;
    } Cases[] = {
        {BodyQuery, 4, ColKind::MeshSpheres | Solid},
        {BodyQuery.With(PrimitiveFlag::Carry), 6, ColKind::MeshSpheres | PrimitiveFlag::Carry},
        {ShadowQuery, 3, ColKind::MeshBoxes | Solid},
        {{ColKind::MeshCylinders | Solid}, 2, ColKind::MeshCylinders | Solid},
        {{ColKind::Mesh | PrimitiveFlag::StopsCamera}, 0, 7},
        {ThingQuery, -1, 0},
    };
    for (const auto& test : Cases) {
        hit = {};
        EXPECT_NEAR(level.GetCollisionLines(down, hit, test.masks) ? 9 - hit.Dist : -1, test.height, 1e-4f);
        EXPECT_EQ(hit.Flags, test.flags);
        WorldZone_Z zone(level);
        level.GetCollisionMovingSphere(zone, {down.Origin, down.GetEnd(), 0.25f}, hit, test.masks);
        // The moving sphere stops with its centre 0.25 above the shape, so its height is 9 - 0.25
        // - Dist.
        EXPECT_NEAR(hit.Hit ? 8.75f - hit.Dist : -1, test.height, 1e-4f);
    }
    node.SetObjectDatas(ObjectDatas_ZHdl(world.Create("MeshData_Z", "DATA")));
    node.GetObjectDatas()->HideObject(0);
    // Hiding the object takes it out of the world's queries, but asking the object directly below
    // still yields its solid sphere. The radius comes back in world size, 0.5 * 2 = 1, and the
    // sphere with Carry is left out by the masks.
    EXPECT_FALSE(level.GetCollisionLines(down, hit, BodyQuery));
    DynArray_Z<SphereFlag_Z, 8> spheres;
    ASSERT_EQ(node.GetObject()->GetCollisionSpheres(&node, node.GetObjectDatas(), {{0, 4, 0}, 1}, spheres, BodyQuery),
              1);
    EXPECT_EQ(spheres[0].Sphere.Radius, 1);
}

TEST_F(Queries, ContactsInTheSameDirectionAreMerged) {
    Mesh_Z& floor = AddMesh(Floor());
    Place(floor, {0, -0.4f, 0});
    Node_Z& deepest = Place(floor, {0, -0.3f, 0});
    // Half a turn about X makes the triangle face down, so its contact points the other way and
    // must not merge with those of the floors.
    Node_Z& ceiling = Place(floor, {0, 0.45f, 0}, 1, Quat(1, 0, 0, 0));
    const Sphere_Z body(VEC3F_NULL, 0.5f);
    EXPECT_TRUE(level.GetCollisionSphere(body, contacts, BodyQuery));
    EXPECT_EQ(contacts.GetSize(), 3);
    EXPECT_TRUE(level.GetCollisionSphere(body, contacts, BodyQuery.With(ColKind::FirstNode)));
    EXPECT_EQ(contacts.GetSize(), 1);

    EXPECT_TRUE(level.GetCollisionSphere(body, contacts, BodyQuery.With(ColKind::MergeContacts)));
    ASSERT_EQ(contacts.GetSize(), 2);
    // The floors are 0.4 and 0.3 away, so the body sinks in by 0.1 and 0.2. The merged depth is
    // weighted by depth: (0.1 * 0.1 + 0.2 * 0.2) / (0.1 + 0.2) = 0.05 / 0.3. The point is weighted
    // alike: (0.1 * -0.4 + 0.2 * -0.3) / 0.3 = -1/3. The node is that of the deeper contact.
    EXPECT_NEAR(contacts[0].Dist, 0.5f - 0.05f / 0.3f, 1e-4f);
    EXPECT_THAT(contacts[0].Point, IsAt(0, -1.0f / 3, 0));
    EXPECT_EQ(contacts[0].Node, &deepest);
    EXPECT_EQ(contacts[0].Flags, ColKind::MergeContacts | 7);
    EXPECT_THAT(contacts[1].Normal, IsAt(VEC3F_DOWN));
    EXPECT_EQ(contacts[1].Node, &ceiling);

    ColSphereResults behind;
    // The centre of the body is 0.1 behind this contact, and the filter passes nothing on. The two
    // contacts from before must be gone from the result as well.
    behind.Add({.Point = {0, 0.1f, 0}, .Dist = -0.1f, .Normal = VEC3F_UP, .Flags = 0x400});
    World_Z::FilterSphereResult(body, behind, contacts);
    EXPECT_EQ(contacts.GetSize(), 0);
}

TEST_F(Queries, AFullArrayReplacesItsLastContact) {
    Node_Z& node = Place(AddMesh(Floor()), {0, 5, 0});
    while (!contacts.IsFull()) contacts.Add({.Point = VEC3F_NULL, .Dist = 0, .Normal = VEC3F_UP, .Node = &node});
    // The first sphere is 1 above the floor and misses, so the answer is false although the array
    // holds contacts. The second is 0.1 above it, and its contact takes the place of the last one,
    // at index 255, while index 254 keeps its own.
    EXPECT_FALSE(node.GetObject()->GetCollisionSphere(&node, nullptr, {{0, 6, 0}, 0.5f}, contacts, BodyQuery));
    EXPECT_TRUE(node.GetObject()->GetCollisionSphere(&node, nullptr, {{0, 5.1f, 0}, 0.5f}, contacts, BodyQuery));
    EXPECT_THAT(contacts[254].Point, IsAt(0, 0, 0));
    EXPECT_THAT(contacts[255].Point, IsAt(0, 5, 0));
}

TEST_F(Queries, NodesWithTheSameNameGetTheirOwnTriangles) {
    Mesh_Z& floor = AddMesh(Floor());
    DynArray_Z<TriangleFlag_Z, 8> found;
    // Adds to `found` without clearing it, so the results of several calls can be compared by
    // index.
    const auto gather = [&](Node_Z& node) {
        return floor.GetCollisionTriangles(&node, nullptr, {node.GetWorldTranslation(), 1}, found, BodyQuery);
    };
    Node_Z &low = Place(floor, VEC3F_NULL), &high = Place(floor, {0, 5, 0});
    // With TriangleCollision off, no triangles are gathered.
    EXPECT_EQ(gather(low), 0);
    gData.TriangleCollision = true;
    // Both nodes share the mesh and the name "THING". The lower one is asked again after the
    // higher one, and must not be given triangles at height 5.
    ASSERT_EQ(gather(low) + gather(high) + gather(low), 3);
    EXPECT_EQ(found[1].Triangle.V0.y, 5);
    EXPECT_EQ(found[2].Triangle.V0.y, 0);
    EXPECT_EQ(found[2].Flags, 7u);
}

TEST_F(Queries, TheCacheGivesUpItsOldestTriangles) {
    const Node_Z* node = level.GetRoot().Get();
    // Adds one part more than there are entries, so part 0, the oldest, has to go while part 1
    // stays.
    for (u32 part = 0; part <= ColTriangleCache_Z::NbEntries; ++part) ASSERT_TRUE(cache.GetNew(node, part, 2));
    EXPECT_FALSE(cache.Find(node, 0));
    EXPECT_TRUE(cache.Find(node, 1));
    s32 count = 0;
    // The earlier parts hold two triangles each, so one part of 1000 pushes out many of them,
    // oldest first: 244 is gone and 245 is still there. Writing to each triangle shows that all
    // 1000 can be used.
    for (CollisionFastTriangle_Z& triangle : cache.GetNew(node, 300, 1000)) triangle.Radius = f32(count++);
    EXPECT_EQ(count, 1000);
    EXPECT_FALSE(cache.Find(node, 244));
    EXPECT_TRUE(cache.Find(node, 245));
    // A part larger than the whole cache is refused. One of exactly its size still fits.
    EXPECT_FALSE(cache.GetNew(node, 301, ColTriangleCache_Z::NbSlots + 1));
    EXPECT_TRUE(cache.GetNew(node, 301, ColTriangleCache_Z::NbSlots));
}

TEST_F(Queries, ATreeThatWouldTakeForEverIsRefused) {
    MeshWriter twice = Floor(), deep = Floor();
    twice.materials = deep.materials = {"STONE"};
    // Both children of each node are the same next node, so a walk through 40 levels would reach
    // the last one 2^40 times, although the tree has just 41 nodes.
    for (u16 i = 0; i < 40; ++i) twice.tree.push_back({-VEC3F_ONE, VEC3F_ONE, u16(i + 1), u16(i + 1)});
    twice.tree.push_back({});
    // Each step adds a node and a leaf, and the node's second child is the next such node. That
    // makes a chain 100 levels deep, with no node used twice.
    for (u16 i = 0; i < 200; i += 2) deep.tree.insert(deep.tree.end(), {{{}, {}, u16(i + 1), u16(i + 2)}, {}});
    deep.tree.push_back({});
    for (const MeshWriter& record : {twice, deep}) {
        Mesh_Z& mesh = *world.Enter(new Mesh_Z, "MESH").Get();
        LoadCutRecord(mesh, record, 0);
    }
}

/// Three rooms of 2 by 2 in an L. The path from the first to the last leads through the one at the corner.
TEST_F(Queries, ASoundGoesRoundTheCorner) {
    constexpr auto Passage = ZoneWriter::Passage;
    // An edge between two rooms appears in both, in opposite directions, and each side names the
    // room behind it: 1 to 4 leads from room 0 to room 1, and 4 to 1 leads back.
    ZoneWriter rooms{.points = {{0, 0, 0}, {2, 0, 0}, {4, 0, 0}, {0, 0, 2}, {2, 0, 2}, {4, 0, 2}, {2, 0, 4}, {4, 0, 4}},
                     .zones = {{5, {{0, 1}, {1, 4, Passage, 1}, {4, 3}, {3, 0}}},
                               {5, {{1, 2}, {2, 5}, {5, 4, Passage, 2}, {4, 1, Passage, 0}}},
                               {5, {{4, 5, Passage, 1}, {5, 7}, {7, 6}, {6, 4}}}}};
    Occluder_Z& walls = *world.Enter(new Occluder_Z, "WALLS").Get();
    LoadRecord(walls, OccluderWriter{rooms});
    const Vec3f source(1, 0, 1), listener(3, 0, 3);
    Track_Z track;
    track.distance = (source - listener).GetNorm();
    EXPECT_FALSE(walls.OccludeTrack(listener, source, 2, track)) << "out of earshot";
    track.farDistance = 10;
    ASSERT_TRUE(walls.OccludeTrack(listener, source, 2, track));
    // The path goes through the middles of the two passages, (2, 0, 1) and (3, 0, 2): 1 + sqrt(2)
    // + 1. The factor is this length divided by the straight distance.
    EXPECT_NEAR(track.occlusion.factor * track.distance, 2 + std::sqrt(2.0f), 1e-4f);
    EXPECT_EQ(track.occlusion.sourceZone, 0);
    // Source and listener are in the same room, so there is nothing to go around, and the track
    // keeps what the last call wrote.
    EXPECT_FALSE(walls.OccludeTrack(source, source, 0, track));
    EXPECT_EQ(track.occlusion.listenerZone, 2) << "the track is unchanged";

    // With other flags on the corner room, no path is left, and the factor goes back to 1.
    rooms.zones[1].flags = 4;
    LoadRecord(walls, OccluderWriter{rooms});
    EXPECT_FALSE(walls.OccludeTrack(listener, source, 2, track));
    EXPECT_EQ(track.occlusion.factor, 1);
}

} // namespace
