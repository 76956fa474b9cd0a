/*
 * Packs strips and vertex arrays into the drawn part of a mesh. Strip gathers commands, and the
 * conversion to ByteWriter pads them and puts their size in front. MeshDrawingWriter then sets
 * these blocks between its arrays and the materials, which follow in the order of the lists.
 */
#include "DisplayListWriter.h"

DisplayListWriter& DisplayListWriter::Strip(const std::vector<Vertex>& vertices) {
    constexpr u8 TriangleStrip = 0x98;
    // The low bits of the command select the vertex format: 0x99 for Mesh, 0x9A for Skin.
    commands.U8(TriangleStrip | kind).U16(u16(vertices.size()));
    for (const Vertex& vertex : vertices) {
        commands.U16(vertex.position).U16(vertex.normal).U16(vertex.coordinate);
        if (kind == Mesh) commands.U16(vertex.coordinate); // the second texture has the same coordinates
    }
    return *this;
}

DisplayListWriter::operator ByteWriter() const {
    constexpr u32 Alignment = 32;
    const ByteWriter padded = ByteWriter(commands).Pad(Alignment);
    return ByteWriter().U32(padded.GetSize()).U32(padded.GetSize()).Append(padded);
}

MeshDrawingWriter::operator ByteWriter() const {
    ByteWriter out;
    // Counts single numbers, not pairs: 4 coordinates give 8.
    out.U32(u32(coordinates.size()) * 2);
    for (const Vec2f& uv : coordinates) out.Append(Stored(uv));
    out.U32(u32(normals.size()) * 3);
    for (const Vec3f& n : normals) out.Append(Stored(n));
    out.U32(u32(lists.size()));
    for (const List& list : lists) out.Append(list.commands);
    out.U32(u32(lists.size()));
    for (const List& list : lists) list.materialName.empty() ? out.U32(list.material) : out.Name(list.materialName);
    return out;
}
