/// Writes the parts of figures: skeletons, skins, objects with levels of detail, and their data.
///
///     SkeletonWriter arm{.bones = {{"BASE"}, {"ELBOW", 0, {0, 1, 0}}}, .datas = {{"ARM>MESH_DATA"}}};
///     SkinWriter sleeve{.meshes = {"ARM>MESH"}, .bones = {{"ELBOW", {{.vertices = {{0, 1}, {1, 0.5f}}}}}}};
#pragma once

#include "MeshWriter.h"
#include "Sphere_Z.h"
#include <map>
#include <optional>

/// Animations or sounds: resources by number.
using NameTableWriter = std::map<s32, std::string>;

struct SkeletonWriter {
    struct Bone {
        std::string name;
        s32 parent = -1; ///< index of the parent, which is lower than this bone's; -1 for the first bone
        Vec3f translation = VEC3F_NULL;
        Quat rotation = QUAT_NULL;
        Vec3f scale = VEC3F_ONE;
        std::string text = {}; ///< name of the resource that has the bone's text
    };
    struct Data {
        std::string resource;
        std::vector<std::string> bones = {};
    };
    template <class Shape>
    struct OnBone {
        Shape shape;
        std::string bone;
    };

    ObjectDataWriter object = {};
    Sphere_Z sphere = {VEC3F_NULL, 1};
    std::vector<Bone> bones = {};
    std::vector<std::string> materials = {};
    std::vector<Data> datas = {}; ///< one for each mesh of the skin
    std::vector<std::string> morphs = {};
    std::vector<OnBone<MeshWriter::Sphere>> spheres = {}, namedSpheres = {};
    std::vector<OnBone<MeshWriter::Box>> boxes = {};

    /// A bone's place in the skeleton.
    Mat4x4 WorldMatrix(s32 bone) const;
    operator ByteWriter() const;
};

struct SkinWriter {
    /// Multiply the positions of a skin's mesh by this before they are written. Such a mesh stores them this much finer
    /// than other meshes.
    static constexpr f32 Finer = 4;

    struct Weight {
        u32 index;
        f32 weight;
    };
    struct Blend {
        s16 mesh = 0;
        std::vector<Weight> vertices = {}, normals = {};
    };
    struct Bone {
        std::string name;
        std::vector<Blend> blends = {};
    };

    std::vector<std::string> meshes = {};
    std::vector<Bone> bones = {};
    NameTableWriter animations = {}, sounds = {};

    operator ByteWriter() const;
};

struct LodWriter {
    std::optional<MeshWriter::Sphere> shadowSphere = {};
    s32 shadowBone = -1; ///< the BoneId of the bone that `shadowSphere` follows
    std::vector<MeshWriter::Sphere> spheres = {};
    std::vector<MeshWriter::Box> boxes = {};
    std::vector<MeshWriter::Cylinder> cylinders = {};
    f32 fadeIn = 0, cut = 0, factor = 1;
    std::vector<std::string> levels = {};
    std::string shadowObject = {};
    /// Must be set if the object has ObjectFlag::AnimationTable, and only then.
    std::optional<NameTableWriter> animations = {};
    NameTableWriter sounds = {};
    std::string text = {};

    operator ByteWriter() const;
};

struct LodDataWriter {
    ObjectDataWriter object = {};
    std::vector<std::string> levels = {};
    std::string shadow = {};

    operator ByteWriter() const { return ByteWriter(object).Links(levels).Link(shadow).U8(0); }
};
