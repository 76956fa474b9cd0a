/*
 * Runs whole levels from archive to screen: loading, the grids that find nodes by place,
 * collision, drawing, lighting, and parts that come and go. Level writes an archive with a root
 * and a row of things, and the fixture loads it through the console and runs one frame, so that
 * the grids are filled before a test asks them. Views adds a camera and draws with it. Props note
 * what was drawn in static members, which the fixture clears because they outlive a test. Results
 * are compared by name, so the tests don't depend on pointers.
 */
#include "AnimFrameWriter.h"
#include "ArchiveWriter.h"
#include "ConsoleSession.h"
#include "DrawInfo_Z.h"
#include "Game_Z.h"
#include "NodeWriter.h"
#include "ObjectHeader.h"
#include "Occluder_Z.h"
#include "Omni_Z.h"
#include "Records.h"
#include "Renderer_Z.h"
#include "VectorMatchers.h"
#include "Warp_Z.h"
#include "WorldManager_Z.h"
#include "WorldWriter.h"
#include "ZoneWriter.h"
#include <gmock/gmock.h>
#include <map>

using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::UnorderedElementsAre;

namespace {
using Names = std::vector<std::string>;

/// A thing that can be seen and hit. It records which node was drawn.
struct Prop : Object_Z {
    static inline std::vector<Name_Z> drawn;
    static inline s32 nbLights = 0;
    void Draw(DrawInfo_Z& info, ObjectDatas_Z*) override {
        // Something may be drawn without a node, and then the object's own name is noted.
        drawn.push_back(info.node ? info.node->GetName() : GetName());
        nbLights += info.omniCandidates.GetSize();
    }
    /// The thing is hit like a flat plate through the centre of its sphere.
    bool GetCollisionLines(Node_Z* node, ObjectDatas_Z*, const Segment_Z& segment, ColLineResult_Z& result,
                           ColMasks) override {
        // The distance is measured along y, so this works for segments that go straight down, as
        // those of the tests do.
        const f32 distance = segment.Origin.y - node->GetWorldSphere().Centre.y;
        // A plate above the start, beyond the end or behind an earlier hit leaves the result
        // untouched.
        if (distance < 0 || distance > segment.Length || !result.IsNearer(distance)) return false;
        result.Hit = true, result.Dist = distance, result.Node = node;
        return true;
    }
};

struct Thing {
    std::string name;
    Vec3f place;
    // The radius of the bounding sphere, not the side of a box.
    f32 size = 0.5f;
    u32 flags = NodeFlag::Collides | NodeFlag::InverseStale | NodeFlag::InverseRotationStale;
};

/// A level with a root and things on its floor, which reaches from -8 to 8 in cells of 2.
struct Level {
    std::vector<Thing> things;
    WorldWriter world{};

    std::string ToBytes() const {
        ArchiveWriter archive;
        // The copy keeps the level unchanged, so ToBytes can be called again after a test has
        // edited the level.
        WorldWriter record = world;
        record.root = "ATTIC>ROOT";
        record.nodes = {record.root};
        // The root names its first son, and the sons are chained in both directions below. For
        // LAMP, CRATE and TABLE, the CRATE has LAMP before it and TABLE after it.
        NodeWriter root{.firstSon = things.empty() ? "" : "ATTIC>" + things[0].name};
        root.flags |= NodeFlag::TransformChanged;
        archive.Add("Node_Z", "ATTIC>ROOT", LinkBlock("ROOT"), root);
        for (size_t i = 0; i < things.size(); ++i) {
            const Thing& thing = things[i];
            const std::string id = "ATTIC>" + thing.name;
            NodeWriter node{.parent = "ATTIC>ROOT", .translation = thing.place, .object = id + "_SHAPE"};
            if (i > 0) node.previousBrother = "ATTIC>" + things[i - 1].name;
            if (i + 1 < things.size()) node.nextBrother = "ATTIC>" + things[i + 1].name;
            node.flags = thing.flags;
            record.nodes.push_back(id);
            archive.Add("Node_Z", id, LinkBlock(thing.name), node);
            archive.Add("Prop", id + "_SHAPE",
                        ObjectHeader{.name = thing.name, .halfExtents = Vec3f(1, 1, 1) * (thing.size / 1.7320508f)});
        }
        return archive.Add("World_Z", "ATTIC", LinkBlock("ATTIC"), record).ToBytes();
    }
};

struct Worlds : testing::Test {
    // The session must come first, because the constructor and the tests use what it has set up.
    ConsoleSession session;
    Level attic{.things = {{"LAMP", {-5, 0, -5}}, {"CRATE", {5, 0, 5}}, {"TABLE", {1, 0, 0}, 1.5f}}};

    Worlds() {
        gData.ClassMgr->RegisterClass("Prop", "Object_Z", NewObject_Z<Prop>);
        session.Type("EnableBF Read");
        Prop::drawn.clear();
        Prop::nbLights = 0;
    }

    /// Loads an archive, runs one frame, and answers its world.
    World_Z* Load(const std::string& archive) {
        session.WriteFile("ATTIC.DGC", archive);
        session.Type("OpenBF Attic");
        EXPECT_TRUE(session.RunUntilReady());
        World_Z* world = Find();
        // The first update enters the nodes into the grids. Without a world the caller gets null
        // and has to check it.
        if (world) world->Update(1.0f / 60);
        return world;
    }
    static World_Z* Find() { return gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z("ATTIC"))); }
    static void Remove(World_Z* world) { gData.WorldMgr->RemoveWorld(World_ZHdl(world->GetHandle()), true); }

    // Lists those found nodes that are inside of the zone and have one of the four known names, in
    // the order of the zone.
    static Names NamesOf(SeadZone_Z& zone) {
        Names names;
        for (const SeadZoneData_Z& found : zone)
            for (const char* name : {"LAMP", "CRATE", "TABLE", "CHAIR"})
                if (found.inside && found.node->GetName() == Name_Z(name)) names.emplace_back(name);
        return names;
    }
    static Names Near(World_Z& world, const Vec2f& min, const Vec2f& max) {
        // Takes nodes that collide and leaves out hidden ones. The zone ends with this function,
        // so the nodes are free for the next query.
        LocalZone_Z<16> zone(NodeFlag::Collides, NodeFlag::Hidden);
        zone.ValidZone(world.GetCollisionGrid(), min, max);
        return NamesOf(zone);
    }
};
} // namespace

TEST_F(Worlds, ComeFromTheirArchiveAndLeaveNothingBehind) {
    const std::string archive = attic.ToBytes();
    if (World_Z* first = Load(archive)) Remove(first); // tables have their final size from here on
    // These three values are the mark to which each round must return after its world is removed.
    const s32 nbLive = gData.ClassMgr->GetNbLive();
    const s32 nbBlocks = MemManager.GetNbAlloc();
    const u32 memory = MemManager.GetFreeMem();
    for (s32 round = 0; round < 3; ++round) {
        World_Z* world = Load(archive);
        ASSERT_NE(world, nullptr);
        // The name is stored in capitals, so the search must ignore case.
        Node_Z* lamp = world->GetNodeByName(Name_Z("lamp")).Get();
        ASSERT_NE(lamp, nullptr);
        EXPECT_EQ(lamp->GetWorldId(), 0);
        // The table's sphere spans x from -0.5 to 2.5 and reaches into the rectangle, although its
        // centre lies outside.
        EXPECT_THAT(Near(*world, {-8, -8}, {0, 8}), UnorderedElementsAre("LAMP", "TABLE"));

        lamp->SetTranslation({5, 0, 3});
        lamp->Changed();
        world->Update(1.0f / 60);
        // After the move the lamp must be gone from its old cells as well as listed in the new
        // ones.
        EXPECT_THAT(Near(*world, {-8, -8}, {-2, -2}), IsEmpty());
        EXPECT_THAT(Near(*world, {4, 2}, {6, 6}), UnorderedElementsAre("LAMP", "CRATE"));

        Remove(world);
        EXPECT_EQ(Find(), nullptr);
        EXPECT_EQ(gData.ClassMgr->GetNbLive(), nbLive);
        EXPECT_EQ(MemManager.GetNbAlloc(), nbBlocks);
        EXPECT_NEAR(MemManager.GetFreeMem(), memory, 64) << "except for the rounding of block sizes";
    }
}

TEST_F(Worlds, ForgetNodesThatLeave) {
    World_Z* world = Load(attic.ToBytes());
    ASSERT_NE(world, nullptr);
    const Vec2f all[2] = {{-8, -8}, {8, 8}};
    Node_Z* table = world->GetNodeByName(Name_Z("TABLE")).Get();
    // No update follows, so hiding and showing must take effect at once.
    table->Hide(false);
    EXPECT_THAT(Near(*world, all[0], all[1]), UnorderedElementsAre("LAMP", "CRATE"));
    table->UnHide(false);
    EXPECT_THAT(Near(*world, all[0], all[1]), UnorderedElementsAre("LAMP", "CRATE", "TABLE"));

    table->Remove(true, false);
    EXPECT_THAT(Near(*world, all[0], all[1]), UnorderedElementsAre("LAMP", "CRATE"));
    // -1 means that the node belongs to no world.
    EXPECT_EQ(table->GetWorldId(), -1);
    EXPECT_EQ(world->GetNodeByName(Name_Z("TABLE")).Get(), table) << "the level's list still has it";
}

TEST_F(Worlds, FindAChangedObjectWhoseNodeWasPlacedAtOnce) {
    World_Z& world = *Load(attic.ToBytes());
    Node_Z& lamp = *world.GetNodeByName(Name_Z("LAMP")).Get();
    lamp.SetTranslation({5, 0, -5});
    // The lamp has moved but is marked for its object alone. InitNode then places the tree ahead
    // of the update, which must still notice that the lamp needs other cells.
    lamp.Changed(NodeFlag::ObjectChanged);
    world.GetRoot().Get()->InitNode();
    world.Update(1.0f / 60);
    EXPECT_THAT(Near(world, {4, -6}, {6, -4}), ElementsAre("LAMP"));
}

TEST_F(Worlds, KeepTheCellsThatNodesWereStoredWith) {
    // The wall has no bounding sphere yet, so the grid can't compute its cells. It uses those that were stored with the
    // wall.
    Node_Z& wall = *Node_ZHdl(gData.ClassMgr->NewObject("Node_Z")).Get();
    SeadHandle_Z grid;
    LoadRecord(grid, GridWriter());
    // Cell 17 is column 1 in row 2 of a grid 8 cells wide: 2 * 8 + 1. The point (-5, -4) lies in
    // it, since (-5 + 8) / 2 = 1.5 and (-4 + 8) / 2 = 2.
    wall.GetCollisionPlace() = {17, {0, 0, 2, 3}};
    wall.SetOccluderZones(4);
    grid.Ref(&wall, wall.GetCollisionPlace());
    // Entering the node into the grid must not overwrite the zones it was stored with.
    EXPECT_EQ(wall.GetOccluderZones(), 4u);
    LocalZone_Z<4> zone(0, 0);
    zone.ValidZone(grid, {-5, -4}, {-5, -4});
    EXPECT_EQ(zone.GetSize(), 1);
    // A zone adds to what it has, so it must be emptied before the next query can show that the
    // wall is absent.
    zone.Flush();
    // This rectangle begins in column 2, right beside the wall's cell.
    zone.ValidZone(grid, {-3, -4}, {8, 8});
    EXPECT_EQ(zone.GetSize(), 0);
    grid.UnRef(&wall, wall.GetCollisionPlace());
    zone.ValidZone(grid, {-8, -8}, {8, 8});
    EXPECT_EQ(zone.GetSize(), 0);
}

TEST_F(Worlds, ListEachNodeOnceAndDropThoseThatDoNotFit) {
    World_Z* world = Load(attic.ToBytes());
    ASSERT_NE(world, nullptr);
    {
        LocalZone_Z<1> full(NodeFlag::Collides, 0);
        full.ValidZone(world->GetCollisionGrid(), {-8, -8}, {8, 8});
        // Three nodes are in reach but there is room for one. The others are dropped and the size
        // stays in range.
        EXPECT_EQ(full.GetSize(), 1);
        LocalZone_Z<8> rest(NodeFlag::Collides, 0);
        rest.ValidZone(world->GetCollisionGrid(), {-8, -8}, {8, 8});
        // The node held by `full` is passed over, which leaves 3 - 1 = 2. Both zones end with the
        // block, so the queries below see the three nodes again.
        EXPECT_EQ(rest.GetSize(), 2) << "only one open zone lists a node";
    }
    LocalZone_Z<8> zone(NodeFlag::Collides, 0);
    zone.ValidZone(world->GetCollisionGrid(), {0, 0}, {0, 0});
    EXPECT_THAT(NamesOf(zone), ElementsAre("TABLE"));
    zone.ValidZone(world->GetCollisionGrid(), {4, 4}, {5, 5});
    // The second query adds the crate behind the table that was already there.
    EXPECT_THAT(NamesOf(zone), ElementsAre("TABLE", "CRATE")) << "the zone grows";
}

TEST_F(Worlds, ListTheNodeOfTheirBackgroundFirstAtEveryPlace) {
    // The background is given as an object. The node that shows this object is the one listed at
    // each place.
    attic.world.backgrounds[0] = "ATTIC>CRATE_SHAPE";
    World_Z& world = *Load(attic.ToBytes());
    EXPECT_THAT(Near(world, {-6, -6}, {-4, -4}), ElementsAre("CRATE", "LAMP"));
    // The crate is both the background and in these cells, but it must be listed once.
    EXPECT_THAT(Near(world, {4, 4}, {6, 6}), ElementsAre("CRATE"));
}

TEST_F(Worlds, AreHitWhereTheirNodesAre) {
    // The chair hangs above the table, so a line from height 5 meets it after 2 units and the
    // table after 5.
    attic.things.push_back({"CHAIR", {1, 3, 0}});
    World_Z* world = Load(attic.ToBytes());
    ASSERT_NE(world, nullptr);
    const Segment_Z down({1, 5, 0}, {1, -5, 0});
    ColLineResult_Z hit;
    ASSERT_TRUE(world->GetCollisionLines(down, hit, {ColKind::Mesh | 1}));
    EXPECT_EQ(hit.Node->GetName(), Name_Z("CHAIR"));
    EXPECT_FLOAT_EQ(hit.Dist, 2);
    hit.Node->DisableFlag(NodeFlag::Collides);
    // `hit` still holds the distance of 2. The table at 5 is found only if the query starts
    // afresh.
    ASSERT_TRUE(world->GetCollisionLines(down, hit, {ColKind::Mesh | 1}));
    EXPECT_EQ(hit.Node->GetName(), Name_Z("TABLE"));
    // Nothing stands at (-1, 6), so the line ends without a hit.
    EXPECT_FALSE(world->GetCollisionLines(Segment_Z({-1, 5, 6}, {-1, -5, 6}), hit, {ColKind::Mesh | 1}));
}

TEST_F(Worlds, SurviveDamagedRecords) {
    struct Case {
        const char* what;
        std::function<void(WorldWriter&)> damage;
    } cases[] = {
        {"nine camera zones", [](WorldWriter& w) { w.cameraZones.assign(9, "ZONE"); }},
        {"a text of 257", [](WorldWriter& w) { w.subLevels = {{.text = std::string(257, 'x')}}; }},
        {"a grid with less cells than it says", [](WorldWriter& w) { w.collisionGrid.cells = 3; }},
        {"a grid with a negative side", [](WorldWriter& w) { w.drawGrid.across = -8, w.drawGrid.cells = 64; }},
    };
    for (const Case& damaged : cases) {
        SCOPED_TRACE(damaged.what);
        // Each case starts from the good level, so damages don't add up.
        Level broken = attic;
        damaged.damage(broken.world);
        testing::internal::CaptureStderr();
        World_Z* world = Load(broken.ToBytes());
        // The error must name the archive and say that a resource is at fault.
        EXPECT_THAT(testing::internal::GetCapturedStderr(), HasSubstr("Attic.DGC: resource"));
        ASSERT_NE(world, nullptr);
        // The world exists after a failed load but is empty, and queries on it must still work.
        EXPECT_TRUE(world->GetRoot().IsNull());
        EXPECT_THAT(Near(*world, {-8, -8}, {8, 8}), IsEmpty());
        // The next case loads a world of the same name, which must not meet this one.
        Remove(world);
    }
    // A collision grid without cells is valid, too. The level is loaded, but collision queries find nothing.
    Level flat = attic;
    flat.world.collisionGrid.across = flat.world.collisionGrid.along = 0;
    World_Z* world = Load(flat.ToBytes());
    ASSERT_NE(world, nullptr);
    EXPECT_FALSE(world->GetRoot().IsNull());
    EXPECT_THAT(Near(*world, {-8, -8}, {8, 8}), IsEmpty());
}

// ---- Drawing

namespace {
/// A camera in the level. `Open` loads the level and places the camera, `Look` moves it.
struct Views : Worlds {
    World_Z* world = nullptr;
    Node_ZHdl cameraNode;
    DrawInfo_Z info;

    void Open(const Vec3f& eye, const Vec3f& target) {
        world = Load(attic.ToBytes());
        ASSERT_NE(world, nullptr);
        cameraNode = Node_ZHdl(gData.ClassMgr->NewObject("Node_Z"));
        Camera_ZHdl camera(gData.ClassMgr->NewObject("Camera_Z"));
        cameraNode.Get()->SetObject(camera.Get());
        // The shape of the screen fits the viewport of 640 x 480 set below.
        Renderer_Z::SwitchScreen(Screen4x3);
        Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
        viewport.SetPosAndSize(0, 0, 640, 480);
        viewport.SetCamera(cameraNode);
        Look(eye, target);
    }
    // The order matters: the node is moved and updated first, then the viewport builds its planes
    // from it, and the view matrix is copied last. Copied earlier, it would still belong to the
    // old place.
    void Look(const Vec3f& eye, const Vec3f& target) {
        auto& camera = static_cast<Camera_Z&>(*cameraNode.Get()->GetObject());
        camera.SetTarget(target);
        cameraNode.Get()->SetTranslation(eye);
        cameraNode.Get()->Changed();
        cameraNode.Get()->Update();
        Viewport_Z& viewport = gData.MainRdr->GetViewport(0);
        viewport.UpdateFrustrum();
        info.viewport = &viewport;
        info.camera = &camera;
        info.cameraNode = cameraNode.Get();
        info.worldToCamera = camera.GetViewMatrix();
    }
    Names Draw() {
        // Clears the names but not the count of lights, which a test has to reset by itself.
        Prop::drawn.clear();
        world->Draw(info);
        Names names;
        for (const Name_Z& drawn : Prop::drawn)
            for (const char* name : {"LAMP", "CRATE", "TABLE", "CHAIR"})
                if (drawn == Name_Z(name)) names.emplace_back(name);
        return names;
    }
};
} // namespace

TEST_F(Views, ShowOnlyTheThingsInFrontOfTheCamera) {
    Open({1, 0, -7}, {1, 0, 0});
    // The crate is 4 to the side at a depth of 12 and is in view. The lamp is 6 to the side at a
    // depth of 2 and is not.
    EXPECT_THAT(Draw(), UnorderedElementsAre("TABLE", "CRATE"));
    Look({-5, 0, -7}, {-5, 0, 0});
    EXPECT_THAT(Draw(), UnorderedElementsAre("LAMP"));
    Look({0, 0, -7}, {0, 0, -20});
    EXPECT_THAT(Draw(), IsEmpty());
    // The camera turns back to where it saw two things, so the empty result comes from the hidden
    // scene.
    world->HideScene(true);
    Look({1, 0, -7}, {1, 0, 0});
    EXPECT_THAT(Draw(), IsEmpty());
}

TEST_F(Views, FitOnANodeOrItsObject) {
    Open({1, 0, -7}, {1, 0, 0});
    // The object now has another name than its node, so the search must look at objects too.
    world->GetNodeByName(Name_Z("CRATE")).Get()->GetObject()->SetName(Name_Z("SLATS"), false);
    info.viewport->SetWorld(World_ZHdl(world->GetHandle()));
    info.viewport->FitOnObject(Name_Z("SLATS"));
    // The camera stops before the crate at z = 5, less its radius of 0.5 and a gap of 2.5, which
    // gives z = 2.
    EXPECT_THAT(cameraNode.Get()->GetTranslation(), IsAt(5, 0, 5 - 0.5f - 2.5f));
}

TEST_F(Views, LeaveOutHiddenNodes) {
    // The flag is shifted by the number of the viewport. The crate is hidden in viewport 1, whose
    // bit in `worldViewports` is 2.
    attic.things[1].flags |= NodeFlag::NotInOneViewport << 1;
    Open({1, 0, -7}, {1, 0, 0});
    info.worldViewports = 1;
    EXPECT_THAT(Draw(), UnorderedElementsAre("TABLE", "CRATE"));
    info.worldViewports = 2;
    EXPECT_THAT(Draw(), UnorderedElementsAre("TABLE"));
    world->GetNodeByName(Name_Z("TABLE")).Get()->Hide(false);
    EXPECT_THAT(Draw(), IsEmpty());
}

TEST_F(Views, AlwaysShowNodesThatAreNeverClipped) {
    Open({1, 0, -7}, {1, 0, -20});
    const Node_ZHdl crate = world->GetNodeByName(Name_Z("CRATE"));
    world->NoFrustrumClipping(crate);
    // Entered twice, the crate must still be drawn once, and a single UnRef must take it out.
    world->NoFrustrumClipping(crate);
    EXPECT_THAT(Draw(), ElementsAre("CRATE"));
    world->UnRef(crate);
    EXPECT_THAT(Draw(), IsEmpty());
}

TEST_F(Views, ShowTheBackgroundWhereItsNodeStands) {
    attic.world.backgrounds[1] = "ATTIC>CRATE_SHAPE";
    // The camera looks away from the level, so what is drawn comes from the background alone.
    Open({1, 0, -7}, {1, 0, -20});
    EXPECT_THAT(Draw(), ElementsAre("CRATE"));
    const Vec3f place = info.worldToCamera * Vec3f(5, 0, 5);
    // The origin of the drawn object must land where the crate's node stands, at (5, 0, 5), as
    // seen by the camera.
    EXPECT_THAT(info.localToCamera * VEC3F_NULL, IsAt(place.x, place.y, place.z));
}

TEST_F(Views, StayAsTheyWereWhileLocked) {
    Open({1, 0, -2}, {1, 0, 0}); // so near that the table reaches beyond the screen's edge
    // The first Draw after this fixes the view. Moving the camera then changes nothing until the
    // flag is cleared.
    gData.ProgramFlags |= ProgramFlag::LockView;
    EXPECT_THAT(Draw(), ElementsAre("TABLE"));
    Look({-5, 0, -7}, {-5, 0, 0});
    EXPECT_THAT(Draw(), ElementsAre("TABLE"));
    gData.ProgramFlags &= ~u32(ProgramFlag::LockView);
    info.camera = static_cast<Camera_Z*>(cameraNode.Get()->GetObject());
    EXPECT_THAT(Draw(), UnorderedElementsAre("LAMP"));
}

TEST_F(Views, EndAtTheWallsOfTheOccluder) {
    Open({1, 0, -7}, {1, 0, 0});
    gData.ProgramFlags |= ProgramFlag::Occluder;
    // Two rooms with a wall between them, just behind the table.
    OccluderWriter rooms;
    // The rooms meet at z = 2. The table ends at z = 1.5 and stays in the first room, while the
    // crate at z = 5 is in the second.
    rooms.zones.points = {{-8, 3, -8}, {8, 3, -8}, {8, 3, 2}, {-8, 3, 2}, {8, 3, 8}, {-8, 3, 8}};
    rooms.zones.zones = {{3, {{0, 1}, {1, 2}, {2, 3, ZoneWriter::Wall}, {3, 0}}},
                         {3, {{3, 2, ZoneWriter::Wall}, {2, 4}, {4, 5}, {5, 3}}}};
    Occluder_ZHdl walls(gData.ClassMgr->NewObject("Occluder_Z"));
    LoadRecord(*walls.Get(), rooms);

    // The occlusion is computed for the present view, so it follows the placing of the camera.
    info.camera->DoOcclusion(walls);
    EXPECT_THAT(Draw(), ElementsAre("TABLE"));
    info.camera->NoOcclusion();
    // Look builds the view anew, without the walls.
    Look({1, 0, -7}, {1, 0, 0});
    EXPECT_THAT(Draw(), UnorderedElementsAre("TABLE", "CRATE"));
}

TEST_F(Views, AreLitByTheLampsThatReachThem) {
    attic.things.push_back({"CHAIR", {1, 0, 4}});
    attic.things.back().flags |= NodeFlag::NoOmnis;
    Open({1, 0, -7}, {1, 0, 0});
    Node_Z* lamp = world->GetNodeByName(Name_Z("LAMP")).Get();
    Handle_Z<Omni_Z> bulb(gData.ClassMgr->NewObject("Omni_Z"));
    // The light stands at (1, 0, 3). The table's sphere begins 3 - 1.5 = 1.5 away and the crate's
    // 4.47 - 0.5 = 3.97, so a reach of 4 touches both.
    bulb.Get()->SetEnd(4);
    // The light replaces the lamp's prop, so LAMP is no longer among the drawn names.
    lamp->SetObject(bulb.Get());
    lamp->SetTranslation({1, 0, 3});
    lamp->Changed();
    world->Update(1.0f / 60);
    EXPECT_THAT(Draw(), UnorderedElementsAre("TABLE", "CRATE", "CHAIR"));
    EXPECT_EQ(Prop::nbLights, 2) << "the chair takes none";
    // A reach of 1 ends before the table at 1.5. The chair is near enough but takes no such
    // lights.
    bulb.Get()->SetEnd(1);
    lamp->Changed();
    world->Update(1.0f / 60);
    Prop::nbLights = 0;
    Draw();
    EXPECT_EQ(Prop::nbLights, 0);
}

// ---- Parts of a level

TEST(SubLevels, ReachAsFarAsTheirPolygon) {
    TestHeap heap;
    SubWorldRange_Z corner;
    ByteWriter record = RangeWriter{{{0, 0}, {4, 0}, {0, 4}}};
    // The last number of the record is a count. It becomes 2, and two blocks of 64 bytes are added
    // to match it.
    record.SetU32(record.GetSize() - 4, 2);
    LoadRecord(corner, record.Zeros(2 * 64));
    EXPECT_TRUE(corner.Inside({1, 1}));
    // 3 + 3 is more than 4, so the point lies beyond the slanted side although it is within the
    // bounds.
    EXPECT_FALSE(corner.Inside({3, 3})) << "in the rectangle only";
    EXPECT_FALSE(corner.Inside({-1, 1}));
}

TEST_F(Worlds, CanGainAndLoseParts) {
    attic.world.subLevels = {{.id = 3, .companions = {1}, .covered = {2}, .further = {4, 5}}};
    World_Z* world = Load(attic.ToBytes());
    ASSERT_NE(world, nullptr);
    const SubWorldData_Z& entry = world->GetSubLevels()[0];
    EXPECT_EQ(entry.id, 3);
    EXPECT_THAT(entry.companions, ElementsAre(1));
    EXPECT_THAT(entry.covered, ElementsAre(2));

    ArchiveWriter cellar;
    NodeWriter chair{.translation = {-3, 0, 5}, .object = "CELLAR>CHAIR_SHAPE"};
    // The chair is stored as detached. It gets its parent when the part is shown, not when it is
    // loaded.
    chair.flags |= NodeFlag::Detached | NodeFlag::Animated;
    cellar.Add("Node_Z", "CELLAR>CHAIR", LinkBlock("CHAIR"), chair);
    cellar.Add("Prop", "CELLAR>CHAIR_SHAPE", ObjectHeader{.name = "CHAIR", .halfExtents = {1, 1, 1}});
    for (const char* name : {"CELLAR>ROCK", "CELLAR>CREAK"})
        cellar.Add("AnimFrame_Z", name, LinkBlock(name), AnimFrameWriter{.node = "CELLAR>CHAIR", .duration = 1});
    ByteWriter part;
    // One node is placed by this part: the chair from the cellar, below the root of the attic. The
    // two animations follow after the range.
    part.Zeros(20).U32(1).Name("ATTIC>ROOT").Name("CELLAR>CHAIR").U32(0).U32(0).Append(RangeWriter());
    part.U32(2).Name("CELLAR>ROCK").Name("CELLAR>CREAK");
    cellar.Add("SubWorld_Z", "CELLAR", LinkBlock("CELLAR"), part);
    session.WriteFile("CELLAR.DGC", cellar.ToBytes());
    session.Type("OpenBF Cellar");
    ASSERT_TRUE(session.RunUntilReady());
    session.Type("CloseBF");

    Game_ZHdl game(gData.ClassMgr->CreateNewHandle(new Game_Z, Name_Z("GAME"), -1, 0));
    game.Get()->SetGameWorld(World_ZHdl(world->GetHandle()), "ATTIC");
    // The handle is taken by name, since the part came in through the console.
    const SubWorld_ZHdl loaded(FindResource(Name_Z("CELLAR")));
    ASSERT_TRUE(loaded.IsValid());
    const Node_ZHdl placed(FindResource(Name_Z("CELLAR>CHAIR")));
    // Showing the part hangs the chair below the attic's root and clears the flag, and the update
    // then enters it into the grid.
    loaded.Get()->UnHide(game);
    world->Update(1.0f / 60);
    EXPECT_EQ(placed.Get()->GetParent(), world->GetRoot().Get());
    EXPECT_FALSE(placed.Get()->HasFlag(NodeFlag::Detached));
    EXPECT_THAT(Near(*world, {-4, 4}, {-2, 6}), ElementsAre("CHAIR"));

    loaded.Get()->Remove(game);
    EXPECT_THAT(Near(*world, {-4, 4}, {-2, 6}), IsEmpty());
    // The chair must be gone for good, not just out of the grid, so its handle is tested after
    // this call.
    gData.ClassMgr->CheckHandles();
    EXPECT_FALSE(placed.IsValid());
}

TEST_F(Views, DrawAMapOfThePartsAroundTheCamera) {
    // Stands in for the renderer and keeps the place of each text, so that the map can be checked
    // without a screen.
    struct Pen : Renderer_Z {
        void DrawString(const Vec2f& at, const char* text, const Color&, f32, f32) override { captions[text] = at; }
        std::map<std::string, Vec2f> captions;
    } pen;
    // The bounds of this triangle are 20 to 40 and 0 to 20. Its caption is expected in their
    // middle, at (30, 10).
    attic.world.subLevels = {{.id = 3, .range = {{{20, 0}, {40, 0}, {40, 20}}}}};
    Open(VEC3F_NULL, VEC3F_FRONT);
    gData.ProgramFlags |= ProgramFlag::DisplayStream;
    // The second heading is turned, which shows that the map turns with the camera. Its length is
    // 1: 0.36 + 0.64.
    for (const Vec3f& heading : {VEC3F_FRONT, Vec3f(0.6f, 0, -0.8f)}) {
        Look(VEC3F_NULL, heading);
        // The pen replaces the renderer for the drawing alone, because Look needs the viewport of
        // the usual one.
        Renderer_Z* const usual = std::exchange(gData.MainRdr, &pen);
        Draw();
        gData.MainRdr = usual;
        const Vec3f seen = info.worldToCamera * Vec3f(30, 0, 10);
        EXPECT_NEAR(pen.captions.at(" >3").x, seen.x, 0.01f) << "to the right";
        // Depth is negated because y grows downwards on the screen. With the first heading the
        // caption is at (30, -10).
        EXPECT_NEAR(pen.captions.at(" >3").y, -seen.z, 0.01f) << "ahead is upwards";
    }
}

// ---- Surroundings

TEST_F(Views, KeepTheirClipsAfterDrawingTheSurroundings) {
    gData.ClassMgr->RegisterClass("Warp_Z", "ResourceObject_Z", NewObject_Z<Warp_Z>);
    Open({1, 0, -7}, {1, 0, 0});
    // A sky: a box around the camera, 2 units wide, and a moon beyond the far plane of the level's camera.
    ByteWriter record;
    record.U32(0);
    for (f32 y : {-1.0f, 1.0f}) record.V3({-1, y, -1}).V3({1, y, -1}).V3({1, y, 1}).V3({-1, y, 1});
    record.Zeros(12 + 6 * 4).Name("ATTIC>TABLE").U32(0);
    Warp_Z& sky = *Handle_Z<Warp_Z>(gData.ClassMgr->NewObject("Warp_Z")).Get();
    LoadRecord(sky, record);
    sky.EndLoad();
    sky.LoadDone();
    Node_Z* moon = world->GetNodeByName(Name_Z("TABLE")).Get();
    // The moon is 207 units from the camera at z = -7. It is drawn only if the sky has a far plane
    // of its own.
    moon->SetFromWorldTrans({1, 0, 200});
    sky.Update();

    // A copy, not a reference, since drawing the sky changes the camera's clips for a while.
    const Frustrum_Z before = info.camera->GetFrustrum();
    // This third distance has to survive the drawing as well, so it gets a value that can be
    // recognised.
    info.camera->SetOccludedFarClip(20);
    sky.DrawScene(info);
    EXPECT_THAT(Prop::drawn, ElementsAre(Name_Z("TABLE")));
    EXPECT_EQ(info.camera->GetFarClip(), before.Far);
    EXPECT_EQ(info.camera->GetNearClip(), before.Near);
    EXPECT_EQ(info.camera->GetFrustrum().OccludedFar, 20);

    // The camera looks along Z. It can't see the face behind it, but it may see the one in front of it and those at its
    // sides.
    const Mat4x4& place = cameraNode.Get()->GetWorldMatrix();
    s32 nbSeen = 0;
    for (s32 face = 0; face < Warp_Z::NbFaces; ++face)
        nbSeen += sky.TestFaceVsFrustrum(before, place, info.worldToCamera, face);
    EXPECT_TRUE(sky.TestFaceVsFrustrum(before, place, info.worldToCamera, 4)) << "before the camera";
    EXPECT_FALSE(sky.TestFaceVsFrustrum(before, place, info.worldToCamera, 3)) << "behind it";
    // At least one face must be left out, or the test would prove nothing about clipping.
    EXPECT_LT(nbSeen, Warp_Z::NbFaces);
}
