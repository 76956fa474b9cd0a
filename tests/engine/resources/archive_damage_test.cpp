/*
 * Builds a small level by hand, as a primary archive and as a streamed one, and checks that the
 * engine reads it without a word when it is whole and survives it when it is damaged. AddLevel
 * calls AddScenery and AddMotion and ties their resources together by name. The fixture then takes
 * each archive down one path: Load reads it and queries its collisions, Visit plays, draws and
 * searches it, and Remove takes the world out and checks the handles. The level and the helpers
 * share fixed names such as "ROOM>FILM" and "BOX", so a name changed on one side must be changed
 * on the other.
 */
#include "AStar_Z.h"
#include "AnimFrameWriter.h"
#include "AnimationWriter.h"
#include "AramManager_Z.h"
#include "CameraZone_Z.h"
#include "ConsoleSession.h"
#include "DisplayListWriter.h"
#include "Figure.h"
#include "FontWriter.h"
#include "GraphWriter.h"
#include "Graph_Z.h"
#include "LightWriter.h"
#include "MaterialWriter.h"
#include "MeshWriter.h"
#include "NodeWriter.h"
#include "Node_Z.h"
#include "ObjectHeader.h"
#include "ObjectQueries.h"
#include "Occluder_Z.h"
#include "ParticlesWriter.h"
#include "RtcPlayer_Z.h"
#include "RtcWriter.h"
#include "SceneryWriters.h"
#include "SplineWriter.h"
#include "Spline_Z.h"
#include "Stage.h"
#include "SuperSpray_Z.h"
#include "SurfaceWriter.h"
#include "TextWriter.h"
#include "Track_Z.h"
#include "VolumeWriter.h"
#include "WorldManager_Z.h"
#include "WorldWriter.h"
#include "ZoneWriter.h"
#include <gtest/gtest.h>
#include <random>

namespace {

/// Adds the sky, and in front of the camera the node "ROOM>POND" with its descendants.
template <class Archive>
void AddScenery(Archive& room) {
    SurfaceWriter pond;
    pond.AddSheet(Sheet::Flat({0, 0, 0}, {2, 0, 0}, {2, 0, 1}, {0, 0, 1}), {.animation = "ROOM>GLOW"});
    // Each wall has its lower and upper corners in the same place, so it has a length but no
    // height. The three walls join end to end along x = 1, from z = 0 to z = 3, and so run on past
    // the sheet, which ends at z = 1.
    for (f32 z : {0.0f, 1.0f, 2.0f}) pond.AddWall({{{1, 0, z}, {1, 0, z}, {1, 0, z + 1}, {1, 0, z + 1}}});
    pond.AddClingEdge({{{1, 0, 0}, {1, 0, 0}, {0, 0, 1}, {0, 0, 1}}});
    const RotShapeWriter weeds{.shapes = {{VEC3F_NULL, 1, 1, 0}}, .animations = {"ROOM>GLOW"}};
    room.Add("Surface_Z", "ROOM>POND_OBJECT", pond.GetHeader("POND"), pond);
    room.Add("RotShape_Z", "ROOM>WEEDS_OBJECT",
             ObjectHeader{.defaultData = "ROOM>WEEDS_DATA", .halfExtents = VEC3F_ONE}, weeds);
    room.Add("RotShapeData_Z", "ROOM>WEEDS_DATA", LinkBlock("WEEDS"), weeds.GetData());
    room.Add("Flare_Z", "ROOM>GLARE_OBJECT", ObjectHeader{.defaultData = "ROOM>GLARE_DATA", .halfExtents = VEC3F_ONE},
             FlareWriter{.elements = {{"ROOM>GLOW"}}});
    room.Add("FlareData_Z", "ROOM>GLARE_DATA", LinkBlock("GLARE"), ObjectDataWriter{});
    room.Add("Emiter_Z", "ROOM>SPRAY", ObjectHeader{}, EmiterWriter{});
    room.Add("Tree_Z", "ROOM>OAK", ObjectHeader{}, TreeWriter{.objects = {"ROOM>CARD"}, .branches = {{}}});
    room.Add("Warp_Z", "ROOM>SKY", LinkBlock("SKY"), WarpWriter{.faces = {"ROOM>GLOW", "", "", "ROOM>GLOW"}});

    // The three nodes form a chain, POND over WEEDS over GLARE, in which each names just its first
    // son. AddLevel hangs the chain into the tree by making POND the first son of SUN.
    room.Add("Node_Z", "ROOM>POND", LinkBlock("POND"),
             NodeWriter{.firstSon = "ROOM>WEEDS", .object = "ROOM>POND_OBJECT"});
    room.Add("Node_Z", "ROOM>WEEDS", LinkBlock("WEEDS"),
             NodeWriter{.firstSon = "ROOM>GLARE", .translation = {2, 0, 1}, .object = "ROOM>WEEDS_OBJECT"});
    room.Add("Node_Z", "ROOM>GLARE", LinkBlock("GLARE"),
             NodeWriter{.rotation = {0, 1, 0, 0}, .object = "ROOM>GLARE_OBJECT"});
}

/// Adds the volume "ROOM>GATE", the animation that it starts, and a move for a skeleton.
template <class Archive>
void AddMotion(Archive& room) {
    const CurveKeys<Vec3f> rise = {{0, VEC3F_NULL}, {1, VEC3F_UP * 0.1f}};
    // The second key is a half turn, as its real part is zero. Both animations below share these
    // curves, one for a node and one for a bone.
    const Keys<Quat> turn = {{0, QUAT_NULL}, {1, {0, 1, 0, 0}}};
    // The volume hangs on the node that its own animation moves: GATE carries VOLUME, VOLUME names
    // LIFT, and LIFT names GATE. AddLevel must list LIFT in the world and make GATE a son of BOX,
    // or the loop isn't part of the level.
    room.Add("Node_Z", "ROOM>GATE", LinkBlock("GATE"), NodeWriter{.object = "ROOM>VOLUME"});
    room.Add("CollisionVol_Z", "ROOM>VOLUME", ObjectHeader{.halfExtents = VEC3F_ONE},
             VolumeWriter{.nodes = {"ROOM>BOX"}, .nodeAnims = {"ROOM>LIFT"}});
    room.Add("AnimFrame_Z", "ROOM>LIFT", LinkBlock("LIFT"),
             AnimFrameWriter{
                 .node = "ROOM>GATE", .flags = 0x47, .translation = rise, .rotation = turn, .notes = {{0, {75}}}});
    room.Add("Animation_Z", "ROOM>WAVE", LinkBlock("WAVE"),
             AnimationWriter{.bones = {{.name = "ELBOW", .translation = rise, .rotation = turn}}});
}

/// A small level with resources of many kinds, as a primary or a secondary archive.
template <class Archive>
void AddLevel(Archive& room) {
    // The world names resources that are added after it. That works because links are resolved by
    // name once the records are read, so the order of the Add calls is free. FILM, ORBIT and
    // FOUNTAIN are not named here: the fixture looks up the first two by name, and the film brings
    // in the third.
    room.Add("World_Z", "ROOM", LinkBlock("ROOM"),
             WorldWriter{
                 .nodes = {"ROOM>ROOT", "ROOM>POND", "ROOM>WEEDS", "ROOM>GLARE", "ROOM>SUN", "ROOM>BOX", "ROOM>LAMP"},
                 .root = "ROOM>ROOT",
                 .animations = {"ROOM>LIFT"},
                 .cameraZones = {"ROOM>VIEWS"},
                 .graphs = {"ROOM>WAYS"},
                 .occluders = {"ROOM>WALLS"},
                 .zones = {"ROOM>GROUND"},
                 .subLevels = {{.range = {{{0, 0}, {1, 0}, {0, 1}}}, .companions = {0}}},
                 .warp = "ROOM>SKY",
                 .objectLibrary = "ROOM>THINGS"});
    AddScenery(room);
    AddMotion(room);
    room.Add("Node_Z", "ROOM>ROOT", LinkBlock("ROOT"),
             NodeWriter{.firstSon = "ROOM>SUN", .flags = NodeFlag::TransformChanged});
    // Brothers are linked in both directions, SUN to BOX to LAMP and back. Whoever inserts a node
    // between them has to change nextBrother on one side and previousBrother on the other.
    room.Add(
        "Node_Z", "ROOM>SUN", LinkBlock("SUN"),
        NodeWriter{.parent = "ROOM>ROOT", .firstSon = "ROOM>POND", .nextBrother = "ROOM>BOX", .object = "ROOM>LIGHT"});
    room.Add("Node_Z", "ROOM>BOX", LinkBlock("BOX"),
             NodeWriter{.parent = "ROOM>ROOT",
                        .firstSon = "ROOM>GATE",
                        .previousBrother = "ROOM>SUN",
                        .nextBrother = "ROOM>LAMP",
                        .object = "ROOM>MESH",
                        .text = "ROOM>TEXT"});
    room.Add("Node_Z", "ROOM>LAMP", LinkBlock("LAMP"),
             NodeWriter{
                 .parent = "ROOM>ROOT", .firstSon = "ROOM>EYE", .previousBrother = "ROOM>BOX", .object = "ROOM>OMNI"});
    room.Add("Node_Z", "ROOM>EYE", LinkBlock("EYE"),
             NodeWriter{.parent = "ROOM>LAMP", .firstSon = "ROOM>ARM", .object = "ROOM>CAMERA"});
    room.Add("Node_Z", "ROOM>ARM", LinkBlock("ARM"), NodeWriter{.parent = "ROOM>EYE", .object = "ARM>OBJECT"});
    Figure().AddTo(room);
    room.Add("Camera_Z", "ROOM>CAMERA", ObjectHeader{.name = "CAMERA"}, ByteWriter().F32(1).F32(0).Link("ROOM>BOX"));
    room.Add("GameObj_Z", "ROOM>THINGS", LinkBlock("THINGS"), ByteWriter().Links({"ROOM>BOX"}));
    room.Add("UserDefine_Z", "ROOM>TEXT", LinkBlock("TEXT"), TextWriter{"SEE_DIST 2;CHASE 1;"});
    room.Add("Txt_Z", "ROOM>POEM", LinkBlock("POEM"), TextWriter{"the lamp is lit"});

    room.Add("Light_Z", "ROOM>LIGHT", ObjectHeader{.name = "LIGHT", .defaultData = "ROOM>LIGHTDATA"}, LightWriter{});
    room.Add("LightData_Z", "ROOM>LIGHTDATA", LinkBlock("LIGHTDATA"), LightDataWriter{});
    room.Add("Omni_Z", "ROOM>OMNI",
             ObjectHeader{.name = "OMNI", .flags = ObjectFlag::SwitchedOn | ObjectFlag::Spot, .halfExtents = VEC3F_ONE},
             OmniWriter{.materialAnim = "ROOM>GLOW"});
    room.Add("HFog_Z", "ROOM>FOG", ObjectHeader{.name = "FOG", .defaultData = "ROOM>FOGDATA"}, FogWriter{});
    room.Add("HFogData_Z", "ROOM>FOGDATA", LinkBlock("FOGDATA"), FogDataWriter{});

    // The first three triangles are the same face, with its corners rotated: 0 1 2, 1 2 0 and 2 0
    // 1. The fourth, 2 1 0, runs the other way round and so faces down, while the others face up.
    // With that, queries meet the face from both sides.
    const MeshWriter mesh{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                          .triangles = {{0, 1, 2}, {1, 2, 0}, {2, 0, 1}, {2, 1, 0}},
                          .materials = {"ROOM>CARD"},
                          .spheres = {{{0, 0, 0}, 1, 2}},
                          .boxes = {{{0, 0, 0}, {1, 1, 1}, 2}},
                          .cylinders = {{{0, 0, 0}, 1, 0.1f, 2}}};
    // The strip has one corner for each vertex. The middle index stays 0 because there is a single
    // normal, while the outer two run from 0 to 2, through the three vertices and the three
    // coordinates. A higher index would point past these lists.
    const MeshDrawingWriter drawing{.coordinates = {{0, 0}, {1, 0}, {0, 1}},
                                    .normals = {{0, 1, 0}},
                                    .lists = {{DisplayListWriter().Strip({{0, 0, 0}, {1, 0, 1}, {2, 0, 2}})}}};
    room.Add(
        "Mesh_Z", "ROOM>MESH",
        ObjectHeader{.name = "MESH", .needs = {"ROOM>CARD"}, .defaultData = "ROOM>MESHDATA", .halfExtents = VEC3F_ONE},
        ByteWriter(mesh).Append(drawing));
    room.Add("MeshData_Z", "ROOM>MESHDATA", LinkBlock("MESHDATA"),
             MeshDataWriter{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, .triangles = {{0, 1, 2}, {2, 1, 0}}});
    room.Add("Material_Z", "ROOM>CARD", LinkBlock("CARD", {"ROOM>PICTURE"}),
             MaterialWriter{.bitmaps = {"ROOM>PICTURE"}});
    room.Add("Bitmap_Z", "ROOM>PICTURE", LinkBlock("PICTURE"), BitmapWriter(8, 8));
    room.Add("Fonts_Z", "ROOM>FONT", LinkBlock("FONT", {"ROOM>CARD"}),
             FontWriter{.pages = {"ROOM>CARD"}}.AddRow("AB", 0, {1, 1}, {3, 3}));
    room.Add("MaterialAnim_Z", "ROOM>GLOW", LinkBlock("GLOW"),
             MaterialAnimWriter{.duration = 1, .opacity = {{0, 1}, {1, 0}}, .material = "ROOM>CARD"});

    const SplineWriter orbit{.through = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}};
    room.Add("Spline_Z", "ROOM>ORBIT", orbit.Header("ORBIT"), orbit);
    // The graph takes its places from the points of the spline. Its arcs join 0 to 1 and 1 to 2,
    // so a path between places 0 and 2 has to lead through 1, which gives the search in
    // FollowPaths more than one step to find.
    room.Add("Graph_Z", "ROOM>WAYS", ObjectHeader{.name = "WAYS"},
             GraphWriter{.places = orbit.through, .arcs = {{0, 1}, {1, 2}}, .gridSize = 2});

    const ParticlesWriter spray{{{.maxParticles = 8,
                                  .rate = 200,
                                  .wobbleAmplitude = 0.1f,
                                  .flags = EmitterFlag::Bounce,
                                  .particleCurve = {{0, {1, 1, 1, 1}}, {1, {2, 1, 1, 0}}},
                                  .material = "ROOM>CARD"}},
                                {Mat4x4::Identity()}};
    room.Add("Particles_Z", "ROOM>DROPS", spray.GetHeader("SPRAY", "ROOM>SPRAYDATA"), spray);
    room.Add("ParticlesData_Z", "ROOM>SPRAYDATA", LinkBlock("SPRAYDATA"), spray.GetData());
    room.Add("Node_Z", "ROOM>FOUNTAIN", LinkBlock("FOUNTAIN"), NodeWriter{.object = "ROOM>DROPS"});
    // Tracks refer to nodes by their index in this list: 0 is LAMP, although its entry is called
    // BOX, 1 is EYE and 2 is FOUNTAIN. So the omni track has to keep index 0, where the node with
    // the omni is, and PlayFilm relies on index 2 for the particles. A new entry belongs at the
    // end.
    room.Add("Rtc_Z", "ROOM>FILM", LinkBlock("FILM"),
             RtcWriter{.nodes = {{"BOX", "ROOM>LAMP", true}, {"EYE", "ROOM>EYE"}, {"FX", "ROOM>FOUNTAIN", false, 0}},
                       .nodeTracks = {{.node = 1, .translation = {{0, VEC3F_NULL}, {1, VEC3F_UP}}}},
                       .cameraTracks = {{.name = "EYE", .node = 1, .fov = {{0, 1}}}},
                       .omniTracks = {{.node = 0, .color = {{0, VEC3F_ONE}}}},
                       .messages = {{0.1f, {12}}, {0.2f, {13, 1}}, {0.3f, {.id = 45, .name = "EYE"}}}});

    // The edges 0-1, 1-2 and 2-0 close the triangle. The occluder and the camera zone below are
    // built upon the same outline, so a change to it moves all three.
    const ZoneWriter ground{.points = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, .zones = {{1, {{0, 1}, {1, 2}, {2, 0}}}}};
    room.Add("SplineZone_Z", "ROOM>GROUND", ObjectHeader{.name = "GROUND"}, ground);
    room.Add("Occluder_Z", "ROOM>WALLS", ObjectHeader{.name = "WALLS"}, OccluderWriter{ground, {{0}}});
    room.Add("CameraZone_Z", "ROOM>VIEWS", ObjectHeader{.name = "VIEWS"}, CameraZoneWriter{ground, {{}}, {{0}}});
}

struct DamagedArchives : testing::Test {
    ConsoleSession session;
    AramManager_Z store;
    HeadlessRenderer screen;

    DamagedArchives() {
        store.Init();
        gData.XRamMgr = &store;
        session.Type("EnableBF Read");
    }
    // The body of a destructor runs before the members are destroyed. So the store, to which
    // gData.XRamMgr points, still exists while the handles are checked.
    ~DamagedArchives() override { gData.ClassMgr->CheckHandles(); }

    /// Loads an archive, and uses all of its resources once.
    World_Z* Load(const char* command, const char* file, const std::string& bytes) {
        session.WriteFile(file, bytes);
        session.Type(command);
        // This is an EXPECT because the ASSERT macros can't be used in a function that returns a
        // value. After a load that never ends, the test therefore goes on with whatever has been
        // read.
        EXPECT_TRUE(session.RunUntilReady()) << "it loads for ever";
        // Some data is read only when its handle is first used, so each handle is followed once to
        // make the engine parse that data too. The count is asked for anew at each step, so
        // records that appear during the loop are visited as well.
        for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i) gData.ClassMgr->HandleAt(i).Get();
        // The world is null when the damage has hit its record or its name. Callers must expect
        // that, and Remove accepts it.
        World_Z* level = gData.WorldMgr->GetWorld(gData.WorldMgr->GetWorldByName(Name_Z("ROOM")));
        if (level) level->Update(FrameTime), Touch(*level);
        return level;
    }
    /// Makes collision queries in the level, and one for the path of a sound around its walls.
    static void Touch(World_Z& level) {
        constexpr ColMasks All = {~u64(ColKind::FirstNode)};
        const Capsule_Z way({0.2f, 2, 0.1f}, {0.6f, -0.5f, 0.7f}, 0.3f);
        // The sphere reaches down to y = 0.2 - 0.5 = -0.3, so it cuts the plane y = 0 in which the
        // triangle of the mesh lies. Below its centre, x + z = 0.6 is less than 1, which is inside
        // that triangle. Moved much higher, it would no longer touch the mesh in the mesh's own
        // space.
        const Sphere_Z body({0.3f, 0.2f, 0.3f}, 0.5f);
        ColLineResult_Z hits[8];
        ColSphereResults contacts;
        ClingLineResult_Z edge;
        WorldZone_Z zone(level);
        level.GetCollisionLines(zone, way, hits[0], All);
        level.GetCollisionMovingSphere(zone, way, hits[0], All);
        level.GetCollisionSphere(zone, body, contacts, All);
        // The limit of 8 is the size of the array. The two must change together, or the query
        // could write past the end of hits.
        level.GetCollisions(zone, body, VEC3F_DOWN, 1, hits, 8, All);
        level.GetClingLines(zone, Segment_Z(VEC3F_NULL, {1, 0, 1}), edge);

        DynArray_Z<TriangleFlag_Z, 8> triangles;
        DynArray_Z<BoxFlag_Z, 8> boxes;
        // This switch is global, so it is on just for the loop and is turned off again below. Left
        // on, it would carry over into the following rounds and change what their queries do.
        gData.TriangleCollision = true;
        for (const SeadZoneData_Z& found : zone)
            if (Object_Z* object = found.node->UseObject()) {
                object->GetCollisionTriangles(found.node, found.objectDatas, body, triangles, All);
                object->GetCollisionBoxes(found.node, found.objectDatas, body, boxes, All);
            }
        gData.TriangleCollision = false;
        Track_Z track;
        // The handle leads to nothing when the damage has hit the walls or the world's link to
        // them, so it is tested before its use.
        if (Occluder_Z* walls = level.GetOccluder().Get()) walls->OccludeTrack(way.Origin, body.Centre, 1, track);
    }
    /// Plays a cutscene in the level, draws the level, and asks it for a camera and for paths. False when the node BOX
    /// isn't drawn.
    bool Visit(World_Z& level) {
        const Node_ZHdl tripod(gData.ClassMgr->NewObject("Node_Z"));
        Camera_Z& camera = *Camera_ZHdl(gData.ClassMgr->NewObject("Camera_Z")).Get();
        camera.SetTarget({2, 0.2f, 1});
        tripod.Get()->SetObject(&camera);
        // The camera stands at the height of its target, y = 0.2, and so looks level across the
        // ground. The node is updated here because it belongs to no world whose update would do
        // it.
        tripod.Get()->SetFromWorldTrans({0.3f, 0.2f, 0.3f});
        tripod.Get()->Update();

        PlayFilm(level);

        Viewport_Z& viewport = screen.renderer.GetViewport(0);
        viewport.SetCamera(tripod);
        viewport.SetWorld(World_ZHdl(level.GetHandle()));
        // The frustum depends on the camera and its node, so it is computed after both are set,
        // and before anything is culled or drawn with it.
        viewport.UpdateFrustrum();
        camera.DoOcclusion(level.GetOccluder());
        screen.renderer.BeginRender();
        // The qualified name calls the version of the base class, even if the class of this
        // renderer overrides Draw.
        screen.renderer.Renderer_Z::Draw(FrameTime);
        screen.renderer.EndRender(FrameTime);

        CameraZoneInterpolData_Z film;
        level.GetCameraFromNode(tripod, VEC3F_UP, film);
        FollowPaths(level);
        const Node_ZHdl box = level.GetNodeByName(Name_Z("BOX"));
        // Drawing sets the flag, so it is read after EndRender. A damaged level may have lost the
        // node, hence the test of the handle.
        return box.IsValid() && box.Get()->HasFlag(NodeFlag::Drawn);
    }
    /// Plays the cutscene without a viewport, while its third node emits particles.
    static void PlayFilm(const World_Z& level) {
        const BaseObject_ZHdl film = FindResource(Name_Z("ROOM>FILM"));
        // Damage can give the name of the film to an object of another class. The class is
        // compared before the handle is turned into one for an Rtc_Z, as the conversion itself
        // doesn't ask.
        if (gData.ClassMgr->GetClassName(film) != Name_Z("Rtc_Z")) return;
        RtcPlayer_Z& player = *RtcPlayer_ZHdl(gData.ClassMgr->NewObject("RtcPlayer_Z")).Get();
        PlayParticles_Z& spray = *PlayParticles_ZHdl(gData.ClassMgr->NewObject("SuperSpray_Z")).Get();
        player.InitRtc(World_ZHdl(level.GetHandle()), Rtc_ZHdl(film), {}, {}, -1);
        player.Start({});
        spray.SetNode(player.GetNode(2));
        // Three steps of 0.2 take the film to 0.6, past its last message at 0.3 and through more
        // than half of the track that moves EYE.
        for (s32 i = 0; i < 3; ++i) spray.Update(0.2f), player.Update(0.2f);
        player.Deactivate();
    }
    static void FollowPaths(const World_Z& level) {
        const auto* orbit = static_cast<Object_Z*>(FindResourcePtr(Name_Z("ROOM>ORBIT"), LinkKind<Object_Z>()));
        // LinkKind vouches for an Object_Z, but not for a spline. The geometry type decides that,
        // and without it the cast below could treat another object as a Spline_Z. The point itself
        // is thrown away, as the call alone is the test.
        if (Vec3f point; orbit && orbit->GetGeometryType() == SPLINE_Z)
            static_cast<const Spline_Z*>(orbit)->GetValueOnTrack(0.7f, point);

        GraphLevel_Z* ways = level.GetGraph() ? level.GetGraph()->GetIndLevel(0) : nullptr;
        // An empty graph has no nearest node, so the search would have nowhere to start.
        if (!ways || ways->GetNodeCount() == 0) return;
        GraphVertex_Z *from = ways->GetNearestNode(VEC3F_NULL), *to = ways->GetNearestNode(VEC3F_FRONT);
        AStar_Z search(8);
        search.Init(from);
        search.GetPathFromNode(ways, from, to, 10, false);
    }
    // The handles are checked even without a world, because an archive whose world was lost may
    // still have loaded other resources, and those have to go too.
    static void Remove(World_Z* level) {
        if (level) gData.WorldMgr->RemoveWorld(World_ZHdl(level->GetHandle()), false);
        gData.ClassMgr->CheckHandles();
    }
    static constexpr f32 FrameTime = 1.0f / 60;
};

} // namespace

TEST_F(DamagedArchives, AnIntactArchiveReportsNothing) {
    ArchiveWriter room;
    AddLevel(room);
    gData.ProgramFlags |= ProgramFlag::Occluder;
    testing::internal::CaptureStderr();
    World_Z* level = Load("OpenBF Room", "ROOM.DGC", room.ToBytes());
    ASSERT_TRUE(level);
    EXPECT_TRUE(Visit(*level));
    // The log is compared before Remove, so it covers loading, queries, film and drawing, but not
    // the removal.
    EXPECT_EQ(testing::internal::GetCapturedStderr(), "");
    Remove(level);
}

/// Lights and fogs write into their data. So the engine must not treat an object of another class as a light, or data
/// of another class as a light's data, even if a damaged archive says so.
TEST_F(DamagedArchives, NoOtherObjectIsTakenForALight) {
    ArchiveWriter room;
    room.Add("Node_Z", "ROOM>ROOT", LinkBlock("ROOT"), NodeWriter{.firstSon = "ROOM>SUN"});
    // SUN has a real light with the data of a mesh, and FACE below it has an object that calls
    // itself a light but is of another class. SON hangs under both, so a light taken from either
    // would show up there.
    room.Add("Node_Z", "ROOM>SUN", LinkBlock("SUN"),
             NodeWriter{.firstSon = "ROOM>FACE", .object = "ROOM>LIGHT", .flags = NodeFlag::TransformChanged});
    room.Add("Node_Z", "ROOM>FACE", LinkBlock("FACE"),
             NodeWriter{.firstSon = "ROOM>SON", .object = "ROOM>POINTS", .flags = NodeFlag::TransformChanged});
    room.Add("Node_Z", "ROOM>SON", LinkBlock("SON"), NodeWriter{});
    room.Add("Light_Z", "ROOM>LIGHT", ObjectHeader{.name = "LIGHT", .defaultData = "ROOM>MESHDATA"}, LightWriter{});
    room.Add("Points_Z", "ROOM>POINTS",
             ObjectHeader{
                 .name = "POINTS", .defaultData = "ROOM>MESHDATA", .type = LIGHT_Z, .flags = ObjectFlag::SwitchedOn},
             ByteWriter().Zeros(16));
    room.Add("MeshData_Z", "ROOM>MESHDATA", LinkBlock("MESHDATA"),
             MeshDataWriter{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, .triangles = {{0, 1, 2}, {2, 1, 0}}});
    // The archive has no world, so Load returns null and makes no queries. The test drives the
    // nodes itself, starting from the root.
    Load("OpenBF Room", "ROOM.DGC", room.ToBytes());
    Node_Z* root = static_cast<Node_Z*>(FindResourcePtr(Name_Z("ROOM>ROOT"), LinkKind<Node_Z>()));
    ASSERT_TRUE(root);
    root->Update();
    // The walk starts without a light, so one that arrives at SON can only come from the nodes in
    // between.
    root->SetLighting(nullptr, nullptr, false);
    EXPECT_EQ(root->GetByName(Name_Z("SON"), false).Get()->GetLight(), nullptr);
}

/// Damages a level in 2,000 ways: changes bytes, sizes and names, swaps parts, cuts off the end.
TEST_F(DamagedArchives, DoNoHarm) {
    ArchiveWriter room(3000);
    StreamArchiveWriter stream;
    gData.ProgramFlags |= ProgramFlag::Occluder;
    AddLevel(room);
    AddLevel(stream);
    // The level has no packed resources of its own. These five give the damage something to hit in
    // the unpacking, each with 900 zeros behind their count. Only the primary archive gets them.
    for (s32 i = 0; i < 5; ++i)
        room.AddPacked("Txt_Z", "ROOM>" + std::to_string(i), LinkBlock("PACKED"), ByteWriter().U32(900).Zeros(900));
    const std::string whole[] = {room.ToBytes(), stream.ToBytes()};

    // These are names in the form in which they stand in an archive, so that they can be searched
    // for among its bytes.
    std::vector<std::string> names;
    for (const char* name : {"ROOM>ROOT", "ROOM>BOX", "ROOM>LIGHT", "ROOM>LIGHTDATA", "ROOM>MESH", "ROOM>MESHDATA",
                             "ROOM>CARD", "ROOM>PICTURE", "ROOM>WALLS", "ROOM>VIEWS", "ARM>OBJECT", "ARM>DATA",
                             "ARM>SKELETON", "ARM>SKIN", "ARM>PART", "Node_Z", "Light_Z", "Mesh_Z", "Occluder_Z"})
        names.push_back(ByteWriter().Name(name).GetBytes());

    testing::internal::CaptureStderr();
    // The seed is fixed and the standard defines the output of mt19937, so each run makes the same
    // damage. Limits are applied with a plain remainder, because the results of the standard
    // distributions differ between libraries. The generator runs on from round to round: to repeat
    // one round, the earlier ones must run too.
    std::mt19937 random(7);
    const auto below = [&random](size_t limit) { return size_t(random() % limit); };
    for (s32 round = 0; round < 2000 && !HasFatalFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        std::string bytes = whole[round % 2];
        for (size_t changes = 1 + below(3); changes > 0; --changes) {
            // About every fourth time, `at` is in the headers and tables. It is always the start of a word, because the
            // records consist of words.
            const size_t at = below(4) ? 4 * below((bytes.size() - 32) / 4) : 256 + 4 * below(128);
            switch (below(7)) {
            case 0: bytes[at] = char(random()); break;
            // Read as a number, this word is -1 or the highest unsigned value, which tries out
            // counts, sizes and offsets.
            case 1: bytes.replace(at, 4, "\xFF\xFF\xFF\xFF"); break;
            case 2: bytes[at + 3] ^= char(1 << below(8)); break;
            case 3: std::swap_ranges(&bytes[at], &bytes[at] + 24, &bytes[below(bytes.size() - 24)]); break;
            case 4: std::swap_ranges(&bytes[at], &bytes[at] + 4, &bytes[4 * below(bytes.size() / 4)]); break;
            // The floor of 3,000 bytes keeps later changes in bounds. In the header range, `at` is
            // at most 256 + 4 * 127 = 764, and the longest swap ends 24 bytes after that.
            case 5: bytes.resize(std::max<size_t>(below(bytes.size()), 3000)); break;
            case 6: {
                // The search runs from `at` to the end, so the same pair of names can hit
                // different records. If the name doesn't occur there, this change does nothing.
                const size_t name = bytes.find(names[below(names.size())], at);
                if (name != std::string::npos) bytes.replace(name, 4, names[below(names.size())]);
                break;
            }
            }
        }
        World_Z* level = round % 2 ? Load("OpenBFS Room", "ROOM.STR", bytes) : Load("OpenBF Room", "ROOM.DGC", bytes);
        // Five is odd, so the visited rounds alternate between the two kinds: round 0 is a primary
        // archive, round 5 a secondary one. The result is ignored, since a damaged level needn't
        // show its box.
        if (level && round % 5 == 0) Visit(*level);
        // A resource that is still loaded is not read again from the next archive. Without the
        // removal, later rounds would keep this round's objects and skip their own damaged ones.
        Remove(level);
    }
    // The damage makes the engine log a lot, so the log is printed only if a round has failed.
    const std::string log = testing::internal::GetCapturedStderr();
    if (HasFailure()) std::fputs(log.c_str(), stdout);
}
