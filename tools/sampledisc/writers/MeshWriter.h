/// Writes the part of a mesh that is the same on every console: vertices, materials and what is solid. The part that
/// draws it follows (MeshDrawingWriter).
///
///     MeshWriter floor{.vertices = {{0, 0, 0}, {0, 0, 1}, {1, 0, 0}}, .triangles = {{0, 1, 2}}};
///     floor.materials = {"PLANKS"};
#pragma once

#include "ObjectDataWriter.h"

struct MeshWriter {
    /// Solid on the side where its corners run counter-clockwise. In a display list, they run clockwise.
    struct Triangle {
        u16 a, b, c;
        u16 material = 0;
    };
    /// A node of the tree of boxes. A leaf has triangles; any other node has the numbers of two nodes that come after
    /// it.
    struct TreeNode {
        Vec3f min, max;
        u16 first = 0, second = 0;
        u16 firstTriangle = 0, nbTriangles = 0;
    };
    struct Sphere {
        Vec3f centre;
        f32 radius;
        u32 flags = 0;
        std::string name = {};

        operator ByteWriter() const;
    };
    struct Box {
        Vec3f centre, halfExtents;
        u32 flags = 0;
        std::string name = {};

        operator ByteWriter() const;
    };
    struct Cylinder {
        Vec3f base;
        f32 height, radius;
        u32 flags = 0;
        std::string name = {};

        operator ByteWriter() const;
    };

    /// Only for a mesh of a skin: its vertices before they are multiplied by SkinWriter::Finer.
    std::vector<Vec3f> points = {};
    std::vector<Vec3f> vertices = {};        ///< for drawing and for `triangles`; within 32 units
    std::vector<Triangle> triangles = {};    ///< for collision
    std::vector<TreeNode> tree = {};         ///< if empty, it is built from the triangles
    std::vector<std::string> materials = {}; ///< the link block must list them, too
    f32 fadeIn = 0, cut = 0;
    s32 shadowSize = 0;
    std::vector<Sphere> spheres = {};
    std::vector<Box> boxes = {};
    std::vector<Cylinder> cylinders = {};

    operator ByteWriter() const;
};

/// Writes the volume that casts a mesh's shadow. Its triangles must form a closed surface.
struct MeshDataWriter {
    struct Triangle {
        u32 a, b, c;
    };
    ObjectDataWriter object = {};
    std::vector<Vec3f> vertices = {};
    std::vector<Triangle> triangles = {};

    operator ByteWriter() const;
};
