/*
 * Writes the shapes, triangles and box tree of a mesh, and separately the mesh data with its
 * edges. The tree is made before the triangles are written, because building it reorders them and
 * its nodes refer to ranges of them. MeshDataWriter keeps the order it is given, since its edges
 * name faces by index.
 */
#include "MeshWriter.h"
#include "BoxTree.h"
#include <map>

MeshWriter::Sphere::operator ByteWriter() const { return ByteWriter().V3(centre).F32(radius).U32(flags).Name(name); }

MeshWriter::Box::operator ByteWriter() const {
    ByteWriter out;
    // Three unit axes, each followed by one coordinate of the centre, so the box lies along the
    // world's axes. The length of the half extents is the distance from the centre to a corner:
    // {1, 2, 2} gives 3.
    out.V3({1, 0, 0}).F32(centre.x).V3({0, 1, 0}).F32(centre.y).V3({0, 0, 1}).F32(centre.z);
    return out.V3(halfExtents).F32(halfExtents.GetNorm()).U32(flags).Name(name);
}

MeshWriter::Cylinder::operator ByteWriter() const {
    return ByteWriter().V3(base).F32(height).V3(VEC3F_UP).F32(radius).F32(1).U32(flags).Name(name);
}

/// Stored positions are multiples of 1/1024. Their x and z are rounded outwards, so that no crack opens between two
/// floors.
static f32 WithoutCrack(f32 value) {
    constexpr f32 Steps = 1024, Rounding = 0.01f;
    // Outwards means away from zero: 0.5003 is 512.3 steps and becomes 513 / 1024, and -0.5003
    // becomes -513 / 1024. Rounding keeps a value that is a hair above a step from moving a whole
    // step further.
    return std::copysign(std::ceil(Abs(value) * Steps - Rounding) / Steps, value);
}

MeshWriter::operator ByteWriter() const {
    ByteWriter out;
    out.U32(u32(points.size()));
    for (const Vec3f& p : points) out.V3(p);
    out.Zeros(7 * 4); // point records, morph targets and their base, pairs, normals, strips, strip extensions
    out.Links(materials).F32(fadeIn).F32(cut).S32(shadowSize).Zeros(12);

    out.List(spheres).List(boxes).List(cylinders);

    std::vector<Triangle> sorted = triangles;
    // A tree that was given is stored as it is, so its ranges must already fit the order of
    // `triangles`.
    const std::vector<TreeNode> nodes = tree.empty() ? BuildBoxTree(sorted, vertices) : tree;
    out.U32(u32(sorted.size()));
    for (const Triangle& t : sorted) out.U16(t.a).U16(t.b).U16(t.c).U16(t.material);
    out.U32(u32(nodes.size()));
    for (const TreeNode& node : nodes) {
        // Nodes count from 1 in the file; 0 is a leaf.
        const u32 children = node.first ? u32(node.first + 1) | u32(node.second + 1) << 16 : 0;
        // The first child is in the low half of `children`: nodes 1 and 2 give 0x00030002.
        out.V3(node.min).U32(children).V3(node.max).U16(node.firstTriangle).U16(node.nbTriangles);
    }
    out.U32(u32(vertices.size()));
    for (const Vec3f& v : vertices) out.Fixed16(WithoutCrack(v.x), 10).Fixed16(v.y, 10).Fixed16(WithoutCrack(v.z), 10);
    return out;
}

MeshDataWriter::operator ByteWriter() const {
    ByteWriter out(object), edges;
    out.U32(u32(vertices.size()));
    for (const Vec3f& v : vertices) out.V3(v).F32(1);
    out.U32(0);
    out.U32(u32(triangles.size()));
    u32 nbEdges = 0;
    std::map<std::pair<u32, u32>, u32> open; // edges with only one face so far
    for (u32 face = 0; face < triangles.size(); ++face) {
        const Triangle& t = triangles[face];
        out.U32(t.a).U32(t.b).U32(t.c).Zeros(20);
        for (const auto& [from, to] : {std::pair(t.a, t.b), std::pair(t.b, t.c), std::pair(t.c, t.a)}) {
            // Neighbours that wind the same way run along their shared edge in opposite
            // directions, hence the swapped key. Faces (0, 1, 2) and (2, 1, 3) meet at 1-2, which
            // is stored as faces 0, 1 and corners 1, 2.
            if (const auto other = open.find({to, from}); other != open.end()) {
                edges.U32(other->second).U32(face).U32(to).U32(from);
                ++nbEdges;
                open.erase(other);
            } else {
                open[{from, to}] = face;
            }
        }
    }
    // Edges that still have only one face are left out. The others were gathered apart because
    // their number comes first.
    return out.U32(nbEdges).Append(edges);
}
