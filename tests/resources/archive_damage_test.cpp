/*
 * Builds small levels in memory, writes them as archive files, opens them with console commands
 * and checks that damaged ones do no harm. The same level goes into a primary and a secondary
 * archive, its resources tied together by name. After loading, the fixture resolves the handles,
 * updates the node tree and checks the handles, so that bad references come to light. The tests go
 * from a whole level, which must load without a word, over data of the wrong kind to random
 * damage.
 */
#include "AramManager_Z.h"
#include "ConsoleSession.h"
#include "LightWriter.h"
#include "MaterialWriter.h"
#include "MeshWriter.h"
#include "Mesh_Z.h"
#include "NodeWriter.h"
#include "Node_Z.h"
#include "ObjectHeader.h"
#include "TextWriter.h"
#include "WorldWriter.h"
#include "ZoneWriter.h"
#include <gtest/gtest.h>
#include <random>

namespace {

/// A small level with something of every kind, as a primary or a secondary archive.
template <class Archive>
void AddLevel(Archive& room) {
    // Refers to things by name, so the names here must match the entries added below; those may
    // come later in the archive.
    room.Add("World_Z", "ROOM", LinkBlock("ROOM"),
             WorldWriter{.nodes = {"ROOM>ROOT", "ROOM>SUN", "ROOM>BOX", "ROOM>LAMP"},
                         .root = "ROOM>ROOT",
                         .cameraZones = {"ROOM>VIEWS"},
                         .occluders = {"ROOM>WALLS"},
                         .zones = {"ROOM>GROUND"},
                         .subLevels = {{.range = {{{0, 0}, {1, 0}, {0, 1}}}, .companions = {0}}}});
    // The root names only its first son. The others follow through nextBrother, SUN to BOX to
    // LAMP, and previousBrother and parent lead back, so a change to the tree has to touch both
    // neighbours.
    room.Add("Node_Z", "ROOM>ROOT", LinkBlock("ROOT"), NodeWriter{.firstSon = "ROOM>SUN"});
    room.Add("Node_Z", "ROOM>SUN", LinkBlock("SUN"),
             NodeWriter{.parent = "ROOM>ROOT", .nextBrother = "ROOM>BOX", .object = "ROOM>LIGHT"});
    room.Add("Node_Z", "ROOM>BOX", LinkBlock("BOX"),
             NodeWriter{.parent = "ROOM>ROOT",
                        .previousBrother = "ROOM>SUN",
                        .nextBrother = "ROOM>LAMP",
                        .object = "ROOM>MESH",
                        .text = "ROOM>TEXT"});
    room.Add("Node_Z", "ROOM>LAMP", LinkBlock("LAMP"),
             NodeWriter{.parent = "ROOM>ROOT", .previousBrother = "ROOM>BOX", .object = "ROOM>OMNI"});
    room.Add("UserDefine_Z", "ROOM>TEXT", LinkBlock("TEXT"), TextWriter{"SEE_DIST 2;CHASE 1;"});
    room.Add("Txt_Z", "ROOM>POEM", LinkBlock("POEM"), TextWriter{"the lamp is lit"});

    room.Add("Light_Z", "ROOM>LIGHT", ObjectHeader{.name = "LIGHT", .defaultData = "ROOM>LIGHTDATA"}, LightWriter{});
    room.Add("LightData_Z", "ROOM>LIGHTDATA", LinkBlock("LIGHTDATA"), LightDataWriter{});
    room.Add("Omni_Z", "ROOM>OMNI", ObjectHeader{.name = "OMNI"}, OmniWriter{.materialAnim = "ROOM>GLOW"});
    // No node shows the fog. It is reached only when the handles are gone through.
    room.Add("HFog_Z", "ROOM>FOG", ObjectHeader{.name = "FOG", .defaultData = "ROOM>FOGDATA"}, FogWriter{});
    room.Add("HFogData_Z", "ROOM>FOGDATA", LinkBlock("FOGDATA"), FogDataWriter{});

    const MeshWriter mesh{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}},
                          .triangles = {{0, 1, 2}},
                          .materials = {"ROOM>CARD"},
                          .spheres = {{{0, 0, 0}, 1}},
                          .boxes = {{{0, 0, 0}, {1, 1, 1}}}};
    // CARD stands twice, as something the object needs and as a material in the mesh. The card
    // names its picture twice in the same way.
    room.Add("Mesh_Z", "ROOM>MESH",
             ObjectHeader{.name = "MESH", .needs = {"ROOM>CARD"}, .defaultData = "ROOM>MESHDATA"}, mesh);
    // The second triangle has the corners of the first in reverse order, so it faces the other
    // way.
    room.Add("MeshData_Z", "ROOM>MESHDATA", LinkBlock("MESHDATA"),
             MeshDataWriter{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, .triangles = {{0, 1, 2}, {2, 1, 0}}});
    room.Add("Material_Z", "ROOM>CARD", LinkBlock("CARD", {"ROOM>PICTURE"}),
             MaterialWriter{.bitmaps = {"ROOM>PICTURE"}});
    room.Add("Bitmap_Z", "ROOM>PICTURE", LinkBlock("PICTURE"), BitmapWriter(8, 8));
    room.Add("MaterialAnim_Z", "ROOM>GLOW", LinkBlock("GLOW"),
             MaterialAnimWriter{.duration = 1, .opacity = {{0, 1}, {1, 0}}, .material = "ROOM>CARD"});

    // Three points and the segments 0-1, 1-2 and 2-0, which close into a triangle. The ground, the
    // walls and the views share it.
    const ZoneWriter ground{.points = {{0, 0, 0}, {1, 0, 0}, {0, 0, 1}}, .zones = {{1, {{0, 1}, {1, 2}, {2, 0}}}}};
    room.Add("SplineZone_Z", "ROOM>GROUND", ObjectHeader{.name = "GROUND"}, ground);
    room.Add("Occluder_Z", "ROOM>WALLS", ObjectHeader{.name = "WALLS"}, OccluderWriter{ground, {{0}}});
    room.Add("CameraZone_Z", "ROOM>VIEWS", ObjectHeader{.name = "VIEWS"}, CameraZoneWriter{ground, {{}}, {{0}}});
}

struct DamagedArchives : testing::Test {
    ConsoleSession session;
    AramManager_Z store;

    DamagedArchives() {
        store.Init();
        gData.XRamMgr = &store;
        // As the console does it.
        gData.ClassMgr->RegisterClass("Mesh_Z", "Object_Z", NewObject_Z<Mesh_Z>);
        gData.ClassMgr->RegisterClass("MeshData_Z", "ObjectData_Z", NewObject_Z<MeshData_Z>);
        // Sends the data of meshes through the store, which is why the store is set up first.
        gData.ClassMgr->RegisterClassType("Mesh_Z", ClassFlag::DataInXRam, 0);
        session.Type("EnableBF Read");
    }
    /// Loads it, uses everything once, and lets it go.
    void Load(const char* command, const char* file, const std::string& bytes) {
        session.WriteFile(file, bytes);
        session.Type(command);
        // A failed ASSERT leaves only this method. A caller that loops has to ask HasFatalFailure
        // itself.
        ASSERT_TRUE(session.RunUntilReady()) << "it loads for ever";
        for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i) gData.ClassMgr->HandleAt(i).Get();
        // In a damaged level the root may be missing or be something other than a node. Null is a
        // proper result here, not a failure.
        auto* root = static_cast<Node_Z*>(FindResourcePtr(Name_Z("ROOM>ROOT"), LinkKind<Node_Z>()));
        if (root) root->Update();
        gData.ClassMgr->CheckHandles();
    }
};

} // namespace

TEST_F(DamagedArchives, WhatIsWholeIsQuiet) {
    ArchiveWriter room;
    AddLevel(room);
    testing::internal::CaptureStdout();
    session.WriteFile("ROOM.DGC", room.ToBytes());
    session.Type("OpenBF Room");
    EXPECT_TRUE(session.RunUntilReady());
    // Shows that the level itself is in order, so that trouble in the damaged rounds comes from
    // the damage.
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "");
}

/// Lights and fogs write into their data and are asked for it: nothing else may pass for them.
TEST_F(DamagedArchives, NothingIsTakenForALight) {
    ArchiveWriter room;
    room.Add("Node_Z", "ROOM>ROOT", LinkBlock("ROOT"), NodeWriter{.firstSon = "ROOM>SUN"});
    room.Add("Node_Z", "ROOM>SUN", LinkBlock("SUN"),
             NodeWriter{.firstSon = "ROOM>FACE", .object = "ROOM>LIGHT", .flags = NodeFlag::TransformChanged});
    room.Add("Node_Z", "ROOM>FACE", LinkBlock("FACE"),
             NodeWriter{.firstSon = "ROOM>SON", .object = "ROOM>POINTS", .flags = NodeFlag::TransformChanged});
    room.Add("Node_Z", "ROOM>SON", LinkBlock("SON"), NodeWriter{});
    // The light is a real one, but its data belongs to a mesh.
    room.Add("Light_Z", "ROOM>LIGHT", ObjectHeader{.name = "LIGHT", .defaultData = "ROOM>MESHDATA"}, LightWriter{});
    // The reverse case: a points object whose header claims the type of a light and the flag for
    // lighting its subtree.
    room.Add("Points_Z", "ROOM>POINTS",
             ObjectHeader{
                 .name = "POINTS", .defaultData = "ROOM>MESHDATA", .type = LIGHT_Z, .flags = ObjectFlag::LightsSubtree},
             ByteWriter().Zeros(16));
    room.Add("MeshData_Z", "ROOM>MESHDATA", LinkBlock("MESHDATA"),
             MeshDataWriter{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, .triangles = {{0, 1, 2}, {2, 1, 0}}});
    Load("OpenBF Room", "ROOM.DGC", room.ToBytes());
    // Opened again because Load has let the level go; this time it stays, to be looked at.
    session.Type("OpenBF Room");
    ASSERT_TRUE(session.RunUntilReady());
    Node_Z* root = static_cast<Node_Z*>(FindResourcePtr(Name_Z("ROOM>ROOT"), LinkKind<Node_Z>()));
    ASSERT_TRUE(root);
    root->Update();
    root->SetLighting(nullptr, nullptr, false);
    // SON lies below both false lights and would inherit one if either were accepted.
    EXPECT_EQ(root->GetByName(Name_Z("SON"), false).Get()->GetLight(), nullptr);
}

/// Some thousand ways to spoil a level: bytes, sizes and names changed, parts swapped, the end cut off.
TEST_F(DamagedArchives, DoNoHarm) {
    ArchiveWriter room(3000);
    StreamArchiveWriter stream;
    AddLevel(room);
    AddLevel(stream);
    for (s32 i = 0; i < 5; ++i)
        room.AddPacked("Txt_Z", "ROOM>" + std::to_string(i), LinkBlock("PACKED"), ByteWriter().U32(900).Zeros(900));
    // Kept unchanged: each round damages a copy, so the damage doesn't add up.
    const std::string whole[] = {room.ToBytes(), stream.ToBytes()};

    testing::internal::CaptureStdout();
    // The fixed seed gives the same damage in each run, so the number of a round is enough to find
    // it again.
    std::mt19937 random(7);
    // Gives 0 to limit - 1; the limit must not be 0.
    const auto below = [&random](size_t limit) { return size_t(random() % limit); };
    for (s32 round = 0; round < 2000 && !HasFatalFailure(); ++round) {
        SCOPED_TRACE("round " + std::to_string(round));
        // Even rounds take the primary archive and odd ones the secondary, to match the command at
        // the end of the round.
        std::string bytes = whole[round % 2];
        for (size_t changes = 1 + below(3); changes > 0; --changes) {
            // Headers and tables are hit often; the rest by whole words, as the records have them.
            const size_t at = below(4) ? 4 * below((bytes.size() - 32) / 4) : 256 + 4 * below(128);
            // `at` is a multiple of 4. Three times in four it lies anywhere up to 36 bytes before
            // the end, which leaves room for the 24 bytes of case 3; otherwise it lies between 256
            // and 764.
            switch (below(6)) {
            case 0: bytes[at] = char(random()); break;
            case 1: bytes.replace(at, 4, "\xFF\xFF\xFF\xFF"); break;
            // Flips a single bit in the last byte of a word, so the word stays close to what it
            // was.
            case 2: bytes[at + 3] ^= char(1 << below(8)); break;
            case 3: std::swap_ranges(&bytes[at], &bytes[at] + 24, &bytes[below(bytes.size() - 24)]); break;
            case 4: std::swap_ranges(&bytes[at], &bytes[at] + 4, &bytes[4 * below(bytes.size() / 4)]); break;
            // At least 3000 bytes remain, so the positions chosen by further changes of this round
            // still fit.
            case 5: bytes.resize(std::max<size_t>(below(bytes.size()), 3000)); break;
            }
        }
        if (round % 2)
            Load("OpenBFS Room", "ROOM.STR", bytes);
        else
            Load("OpenBF Room", "ROOM.DGC", bytes);
    }
    const std::string log = testing::internal::GetCapturedStdout();
    // Damaged levels may complain as they like; the log is of interest only if something failed.
    if (HasFailure()) std::fputs(log.c_str(), stdout);
}
