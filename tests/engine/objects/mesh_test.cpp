/*
 * Loads meshes from records written in memory, whole and damaged, and checks what they keep.
 * Several tests start from the `Stairs` record, change some fields and load it into the fixture's
 * one `mesh`, at times more than once, so a load also has to replace what the one before left.
 * Others draw the mesh to see its alpha, or set up chosen lights by hand to see which way its
 * shadow goes.
 */
#include "ClassManager_Z.h"
#include "DrawInfo_Z.h"
#include "Material_Z.h"
#include "MeshWriter.h"
#include "Mesh_Z.h"
#include "ObjectHeader.h"
#include "Records.h"
#include "VectorMatchers.h"
#include "World.h"

namespace {

/// Two steps of a staircase. Each is a leaf of the collision tree.
MeshWriter Stairs() {
    // Node 0 has the nodes 1 and 2 as children. A leaf has 0 for both children, then its first
    // triangle and the number of them. The fourth number of a triangle is its material.
    return {.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}, {1, 0.5f, 0}, {1, 0.5f, 1}, {2, 0.5f, 0}},
            .triangles = {{0, 1, 2}, {3, 4, 5, 1}},
            .tree = {{{0, 0, 0}, {2, 0.5f, 1}, 1, 2},
                     {{0, 0, 0}, {1, 0, 1}, 0, 0, 0, 1},
                     {{1, 0.5f, 0}, {2, 0.5f, 1}, 0, 0, 1, 1}},
            .materials = {"PLANKS", "CARPET"}};
}

struct Meshes : testing::Test {
    World world;
    Mesh_Z& mesh = *world.Enter(new Mesh_Z, "STAIRS").Get();
};

TEST_F(Meshes, CanBeEmptiedAndLoadedAgain) {
    MeshWriter record = Stairs();
    record.fadeIn = 2;
    record.cut = 40;
    record.shadowSize = 12;
    record.spheres = {{{0, 1, 0}, 0.5f, 0x8000, "ACTION"}};
    record.boxes = {{{1, 2, 3}, {1, 2, 2}, 2}};
    record.cylinders = {{{4, 0, 0}, 3, 0.25f, 7, "POLE"}};
    const ByteWriter header = ObjectHeader{.name = "STAIRS", .fadeOut = 30};
    DataReader_Z links = ReadFrom(header);
    mesh.LoadLinks(links);
    // The second visit shows that Clean left nothing behind: a tree added to the old one would
    // have more than 3 nodes.
    for (s32 visit = 0; visit < 2; ++visit) {
        LoadRecord(mesh, record);
        EXPECT_EQ(mesh.GetFade().Cut, 40.0f);
        EXPECT_EQ(mesh.GetShadowSize(), 12);
        EXPECT_THAT(mesh.GetColVertices()[5].Get(), IsAt(2, 0.5f, 0));
        ASSERT_EQ(mesh.GetColTree().GetNodes().GetSize(), 3);
        EXPECT_EQ(mesh.GetColTree().GetNodes()[0].Child[1], 2);
        EXPECT_EQ(mesh.GetColTree().GetNodes()[2].FirstTriangle, 1);
        EXPECT_EQ(mesh.GetColTree().GetTriangles()[1].Material, 1);
        EXPECT_EQ(mesh.GetColSpheres()[0].Name, Name_Z("ACTION"));
        // Half extents of 1 2 2 have the length 3.
        EXPECT_EQ(mesh.GetColBoxes()[0].Shape.BoundRadius, 3.0f);
        EXPECT_EQ(mesh.GetColCylinders()[0].Shape.Radius, 0.25f);
        EXPECT_EQ(mesh.GetColCylinders()[0].Flags, 7u);

        mesh.Clean();
        EXPECT_EQ(mesh.GetColVertices().GetSize() + mesh.GetMaterials().GetSize(), 0);
        // Clean takes the lists but not the fade values. The fade-out came with the header, which
        // is read once before the loop, so the next load couldn't bring it back.
        EXPECT_EQ(mesh.GetFade().In, 2.0f);
        EXPECT_EQ(mesh.GetFadeOut(), 30.0f);
    }
}

TEST_F(Meshes, KeepTheirMaterialsAlive) {
    const BaseObject_ZHdl planks = gData.ClassMgr->NewResource(Name_Z("Material_Z"), Name_Z("PLANKS"));
    LoadRecord(mesh, Stairs());
    mesh.EndLoad();
    EXPECT_EQ(mesh.GetMaterials()[0].GetHandle(), planks);
    // CARPET was never made. Its place stays null, so that the triangles' material numbers still
    // fit.
    EXPECT_EQ(mesh.GetMaterials()[1].Get(), nullptr) << "not loaded";
    world.Keep(mesh.GetHandle());
    // The mesh is the one thing kept here, so PLANKS survives because the mesh passes it on.
    world.Collect();
    world.Collect();
    EXPECT_TRUE(planks.IsValid());

    mesh.Clean(); // out to auxiliary RAM and back
    LoadRecord(mesh, Stairs());
    // Clean dropped the materials, so their names have to be looked up again.
    mesh.EndLoadLinks();
    EXPECT_EQ(mesh.GetMaterials()[0].GetHandle(), planks);
}

TEST_F(Meshes, StayEmptyWhenTheirRecordIsDamaged) {
    const struct {
        const char* fault;
        void (*damage)(MeshWriter&);
    } cases[] = {
        {"a node is its own grandson",
         [](MeshWriter& m) {
             // Node 1 names itself as a child; a walk down this tree would never end.
             m.tree[1] = {{}, {}, 1, 2};
         }},
        {"a child outside the tree", [](MeshWriter& m) { m.tree[0].second = 3; }},
        {"a leaf beyond the triangles", [](MeshWriter& m) { m.tree[2].nbTriangles = 2; }},
        {"a vertex that isn't there", [](MeshWriter& m) { m.triangles[1].c = 6; }},
        {"a material that isn't there", [](MeshWriter& m) { m.materials.pop_back(); }},
    };
    // Gives the first damaged record something to wipe out.
    LoadRecord(mesh, Stairs());
    for (const auto& [fault, damage] : cases) {
        MeshWriter record = Stairs();
        record.cut = 5;
        damage(record);
        LoadCutRecord(mesh, record, 0);
        EXPECT_EQ(mesh.GetColTree().GetNodes().GetSize(), 0) << fault;
        EXPECT_EQ(mesh.GetColVertices().GetSize(), 0) << fault;
        // The record says 5, so plain numbers are set back too, not just the lists.
        EXPECT_EQ(mesh.GetFade().Cut, 0.0f) << fault;
    }
    LoadCutRecord(mesh, Stairs());
    EXPECT_EQ(mesh.GetColTree().GetNodes().GetSize(), 0);
}

TEST_F(Meshes, FadeWithTheirDistance) {
    Node_Z& node = world.AddNode("STAIRS");
    node.SetScale(2);
    world.Run();
    const Handle_Z<ObjectDatas_Z> data(world.Create("LightData_Z", "DATA"));
    const struct {
        f32 fadeIn, cut, dataAlpha, distance, alpha;
    } cases[] = {
        {0, 0, 1, 1000, 0.77f},                     // no fading: the draw keeps its alpha
        {0, 0, 0.5f, 1000, 0.5f},                   // an alpha below 1 in the node's data replaces it
        {0, 10, 1, 30, 1},                          // visible up to `cut`, multiplied by LodFadeDist, which is 3
        {0, 10, 1, 30.1f, 0},      {4, 0, 1, 8, 0}, // fades in from 8 on: `fadeIn` times the node's scale
        {4, 0, 0.5f, 8.5f, 0.25f},                  //
        {4, 0, 1, 9, 1},
    };
    for (const auto& [fadeIn, cut, dataAlpha, distance, alpha] : cases) {
        MeshWriter record = Stairs();
        record.fadeIn = fadeIn;
        record.cut = cut;
        LoadRecord(mesh, record);
        DrawInfo_Z info;
        info.node = &node;
        info.cameraPosition = Vec4f(0, 0, distance, 1);
        info.LodFadeDist = 3;
        info.InvDTang = 1;
        // Differs from each alpha that the fading cases expect, so it shows whether Draw wrote
        // one.
        info.alpha = 0.77f;
        data.Get()->SetDfltColorAlpha(dataAlpha);
        // Fading in takes one unit: at 8.5 it is half done, and times the data's 0.5 that gives
        // 0.25. The far limit is 10 * 3 = 30, where the mesh is still visible.
        mesh.Draw(info, data.Get());
        EXPECT_NEAR(info.alpha, alpha, 1e-4f) << "at " << distance << ", cut at " << cut << ", in at " << fadeIn;
    }
}

TEST_F(Meshes, ReadTheMaterialNamesOfASkin) {
    ByteWriter strips;
    strips.Zeros(6 * 4).U32(2);
    for (u16 strip = 0; strip < 2; ++strip) strips.U32(1).U16(strip).U32(7).U32(0);
    const ByteWriter rest = ByteWriter().Zeros(2 * 4 + 6 * 4 + 6 * 4);
    LoadRecord(mesh, ByteWriter(strips).Append(rest));
    // Makes the loader expect the material names after the strips. If it read names without the
    // flag, or passed them over with it, the rest would be taken from the wrong place.
    mesh.EnableFlag(ObjectFlag::SkinMesh);
    LoadRecord(mesh, ByteWriter(strips).Name("SKIN").Name("CLOTHE").Append(rest));
}

TEST_F(Meshes, SkipTheShapesThatNothingDraws) {
    Points_Z& points = *static_cast<Points_Z*>(world.Create("Points_Z", "FACE").Get());
    const auto record = [](u32 nbPoints) {
        ByteWriter out;
        out.U32(nbPoints);
        // z holds the number of points, so a point tells which record it came from.
        for (u32 i = 0; i < nbPoints; ++i) out.V3({f32(i), 0, f32(nbPoints)});
        return out.U32(1).Zeros(16).U32(0).U32(2).Name("SMILE").U32(1).Zeros(16).Name("FROWN").U32(0);
    };
    LoadRecord(points, record(5));
    LoadRecord(points, record(2));
    ASSERT_EQ(points.GetPoints().GetSize(), 2);
    EXPECT_THAT(points.GetPoints()[1], IsAt(1, 0, 2));
    points.Clean();
    EXPECT_EQ(points.GetPoints().GetSize(), 0);
}

// ---- Shadow volumes

MeshDataWriter Tetrahedron() {
    // A closed body: each edge lies between two faces, so 4 faces with 3 sides have 4 * 3 / 2 = 6
    // edges.
    return {.vertices = {{0, 0, 0}, {1, 0, 0}, {0, 1, 0}, {0, 0, 1}},
            .triangles = {{0, 2, 1}, {0, 1, 3}, {0, 3, 2}, {1, 2, 3}}};
}

TEST_F(Meshes, CastTheirShadowAwayFromTheLights) {
    Node_Z& node = world.AddNode("STAIRS");
    node.SetRotation(Quat(1.5707963f, VEC3F_RIGHT));
    world.Run();
    DrawInfo_Z info;
    info.node = &node;
    const auto lit = [&](std::initializer_list<Vec3f> lights) {
        info.chosenOmnis.Empty();
        info.omnis.Empty();
        for (const Vec3f& position : lights) {
            OmniStruct_Z light{};
            light.position = position;
            light.start2 = 1;
            // These are squared distances: the light fades from 1 to 25, so it ends 5 away and a
            // lamp at 6 adds nothing.
            light.inverseRange2 = 1.0f / (25 - 1);
            // The chosen list points into `omnis`, which is why the two are emptied together.
            info.chosenOmnis.Add(&info.omnis[info.omnis.Add(light)]);
        }
        return MeshVolume_Z::GetExtrusionDir(info);
    };
    EXPECT_THAT(lit({{0, 0, 2}}), IsAt(0, 0, -1));
    EXPECT_EQ(lit({{0, 0, 2}}).w, 0.0f);
    EXPECT_THAT(lit({{0, 0, 1}, {1, 0, 0}}), IsAt(-0.7071f, 0, -0.7071f));
    // The result is in the node's own space, so the world's down is turned back by the node's
    // rotation.
    const Vec3f down = node.GetInverseRotationMatrix() * VEC3F_DOWN;
    EXPECT_THAT(lit({}), IsAt(down.x, down.y, down.z));
    EXPECT_THAT(lit({{0, 0, 2}, {0, 0, -2}}), IsAt(down.x, down.y, down.z)) << "the lights cancel each other";
    EXPECT_THAT(lit({{0, 0, 6}}), IsAt(down.x, down.y, down.z)) << "out of reach";
    // w tells the cases apart: 0 for a direction got from lights, 1 for plain down.
    EXPECT_EQ(lit({}).w, 1.0f);
}

TEST(ShadowVolume, IsEmptyWhenAFaceNamesAMissingVertex) {
    World world;
    const Handle_Z<MeshData_Z> data = world.Enter(new MeshData_Z, "DATA");
    LoadRecord(*data.Get(), Tetrahedron());
    const MeshVolume_Z& volume = data.Get()->GetVolume();
    ASSERT_EQ(volume.Edges.GetSize(), 6);
    EXPECT_EQ(volume.Faces[3].Vertices[2], 3u);
    EXPECT_NE(volume.Edges[0].Faces[0], volume.Edges[0].Faces[1]);

    MeshDataWriter broken = Tetrahedron();
    // The vertices run from 0 to 3, so 4 is the first missing one. `volume` is a reference and
    // sees this load too; the good faces and their edges have to go as well.
    broken.triangles[2].b = 4;
    LoadCutRecord(*data.Get(), broken, 0);
    EXPECT_EQ(volume.Vertices.GetSize() + volume.Faces.GetSize() + volume.Edges.GetSize(), 0);
}

} // namespace
