/// Writes what the graphics processor reads: display lists, and the part of a mesh that is drawn.
#pragma once

#include "ByteWriter.h"

/// Strips of triangles, from the arrays of a mesh. A triangle is visible from the side where its corners run clockwise.
/// To show a face from the front, give its corners as top left, top right, bottom left, bottom right.
///
///     DisplayListWriter().Strip({{0, 0, 0}, {1, 0, 1}, {2, 0, 2}, {3, 0, 3}})
class DisplayListWriter {
public:
    /// Indices into the arrays of the mesh.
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

/// How a mesh is drawn. Write it after the mesh's MeshWriter, whose `vertices` are the positions for the display lists.
struct MeshDrawingWriter {
    struct List {
        DisplayListWriter commands;
        u32 material = 0;              ///< its index among the materials of the mesh
        std::string materialName = {}; ///< instead of the index, in a mesh of a skin
    };
    std::vector<Vec2f> coordinates; ///< in the picture, within +-32
    std::vector<Vec3f> normals;     ///< of length 1
    std::vector<List> lists;

    operator ByteWriter() const;
    // A single coordinate or normal, packed as in the record.
    static ByteWriter Stored(const Vec2f& uv) { return ByteWriter().Fixed16(uv.x, 10).Fixed16(uv.y, 10); }
    static ByteWriter Stored(const Vec3f& normal) {
        return ByteWriter().Fixed8(normal.x, 6).Fixed8(normal.y, 6).Fixed8(normal.z, 6);
    }
};
