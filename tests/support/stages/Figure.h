/// A small figure, as records that a test may change: an arm that stands upright and faces -z. Its upper half follows
/// the bone HAND at height 1, and the two vertices at that height follow HAND and ELBOW alike.
///
///     Figure arm;
///     arm.object.factor = 0.5f;
///     Node_Z& node = arm.Show(world.AddNode("ARM"));
#pragma once

#include "ClassManager_Z.h"
#include "DisplayListWriter.h"
#include "FigureWriter.h"
#include "Globals_Z.h"
#include "MaterialWriter.h"
#include "Node_Z.h"
#include "ObjectHeader.h"
#include "Records.h"

struct Figure {
    std::string name = "ARM"; ///< its resources are called "ARM>..."
    SkeletonWriter skeleton{.bones = {{"BASE"}, {"ELBOW", 0}, {"HAND", 1, {0, 1, 0}}, {"THUMB", 1, {1, 0, 0}}},
                            .materials = {name + ">SLEEVE"},
                            .datas = {{name + ">PART", {"HAND"}}},
                            .morphs = {"FIST"},
                            .spheres = {{{{0, 0.5f, 0}, 0.25f, PrimitiveFlag::Solid}, "HAND"}},
                            .boxes = {{{VEC3F_NULL, VEC3F_ONE / 4, PrimitiveFlag::Solid}, "ELBOW"}}};
    std::vector<Vec3f> points = {{0.2f, 2, 0}, {-0.2f, 2, 0}, {0.2f, 1, 0}, {-0.2f, 1, 0}, {0.2f, 0, 0}, {-0.2f, 0, 0}};
    SkinWriter skin{.meshes = {name + ">MESH"},
                    .bones = {{"HAND", {{0, {{0, 1}, {1, 1}, {2, 0.5f}, {3, 0.5f}}, {{0, 1}}}}},
                              {"ELBOW", {{0, {{2, 0.5f}, {3, 0.5f}, {4, 1}, {5, 1}}}}}}};
    LodWriter object{.shadowSphere = {{VEC3F_NULL, 0.4f}},
                     .spheres = {{{0, 1, 0}, 1, PrimitiveFlag::Solid, "DURL"}},
                     .levels = {name + ">SKIN"},
                     .shadowObject = name + ">SKIN",
                     .animations = NameTableWriter()};
    LodDataWriter data{.levels = {name + ">SKELETON"}, .shadow = name + ">SKELETON"};
    u32 flags = ObjectFlag::IsActor | ObjectFlag::AnimationTable;

    /// Adds all records of the figure. The object that a node shows is called "ARM>OBJECT".
    template <class Archive>
    void AddTo(Archive& archive) const {
        const auto id = [&](const char* what) { return name + ">" + what; };
        const auto header = [&](u32 own, const std::string& defaultData) {
            return ObjectHeader{
                .name = name, .defaultData = defaultData, .flags = own | ObjectFlag::Draws, .halfExtents = {2, 2, 2}};
        };
        MeshWriter mesh{.points = points, .shadowSize = 16};
        for (const Vec3f& point : points) mesh.vertices.push_back(point * SkinWriter::Finer);
        const MeshDrawingWriter drawing{
            .coordinates = {{0, 0}},
            .normals = {VEC3F_BACK},
            .lists = {{DisplayListWriter(DisplayListWriter::Skin)
                           .Strip({{0, 0, 0}, {1, 0, 0}, {2, 0, 0}, {3, 0, 0}, {4, 0, 0}, {5, 0, 0}}),
                       0, "SLEEVE"}}};
        archive.Add("Material_Z", id("SLEEVE"), LinkBlock("SLEEVE"), MaterialWriter{.emissive = VEC3F_HALF});
        archive.Add("Mesh_Z", id("MESH"), header(ObjectFlag::SkinMesh, ""), ByteWriter(mesh).Append(drawing));
        archive.Add("MeshData_Z", id("PART"), LinkBlock("PART01"),
                    MeshDataWriter{.vertices = points, .triangles = {{0, 1, 4}, {4, 1, 0}}});
        archive.Add("Skel_Z", id("SKELETON"), LinkBlock(name), skeleton);
        archive.Add("Skin_Z", id("SKIN"), header(0, id("SKELETON")), skin);
        archive.Add("LodData_Z", id("DATA"), LinkBlock(name), data);
        archive.Add("Lod_Z", id("OBJECT"), header(flags, id("DATA")), object);
    }

    /// Loads the records as an archive would, unless they are already loaded, and makes the node show the figure.
    Node_Z& Show(Node_Z& node) const {
        struct {
            std::vector<BaseObject_Z*> loaded;
            void Add(const char* cls, const std::string& id, const ByteWriter& links, const ByteWriter& record) {
                loaded.push_back(gData.ClassMgr->NewResource(Name_Z(cls), Name_Z(id.c_str())).Get());
                DataReader_Z linkBytes = ReadFrom(links), bytes = ReadFrom(record);
                loaded.back()->LoadLinks(linkBytes);
                loaded.back()->Load(bytes);
                EXPECT_TRUE(bytes.IsFailed() || bytes.Left() == 0) << id;
            }
        } archive;
        const Name_Z shown((name + ">OBJECT").c_str());
        if (!FindResourcePtr(shown)) AddTo(archive);
        for (BaseObject_Z* each : archive.loaded) each->EndLoad();
        for (BaseObject_Z* each : archive.loaded) each->AfterEndLoad();
        node.SetObject(static_cast<Object_Z*>(FindResourcePtr(shown)));
        node.BuildNonShared();
        node.Changed();
        node.Update();
        return node;
    }
};
