/// Writes what the graphics processor reads: display lists, and the part of a mesh that is drawn.
#pragma once

#include "ByteWriter.h"

/// Strips of triangles over the arrays of a mesh. A triangle is seen from where its corners run clockwise: a strip
/// a, b, c, d shows on the side against (b - a) x (c - a), the other way round than a triangle that is touched. For the
/// side that looks at you: top left, top right, bottom left, bottom right.
///
///     DisplayListWriter().Strip({{0, 0, 0}, {1, 0, 1}, {2, 0, 2}, {3, 0, 3}})
class DisplayListWriter {
public:
    /// Places in the arrays of the mesh.
    struct Vertex {
        u16 position, normal, coordinate;
    };
    enum Kind : u8 { Mesh = 1, Skin = 2 }; ///< the vertex format

    explicit DisplayListWriter(Kind newKind = Mesh) : kind(newKind) {}
    DisplayListWriter& Strip(const std::vector<Vertex>& vertices);

    operator ByteWriter() const;

private:
    Kind kind;
    ByteWriter commands;
};

/// How the mesh is drawn; it stands behind the record of a mesh, whose packed vertices are the positions.
struct MeshDrawingWriter {
    struct List {
        DisplayListWriter commands;
        u32 material = 0;              ///< place among the materials of the mesh
        std::string materialName = {}; ///< in a mesh of a skin, instead
    };
    std::vector<Vec2f> coordinates; ///< within +-32
    std::vector<Vec3f> normals;     ///< of length 1
    std::vector<List> lists;

    operator ByteWriter() const;
    // One of them, as it is packed there.
    static ByteWriter Stored(const Vec2f& uv) { return ByteWriter().Fixed16(uv.x, 10).Fixed16(uv.y, 10); }
    static ByteWriter Stored(const Vec3f& normal) {
        return ByteWriter().Fixed8(normal.x, 6).Fixed8(normal.y, 6).Fixed8(normal.z, 6);
    }
};
