/*
 * Appends fields to one growing string and gathers beside it the resources to which the record
 * links. Numbers end up in Field, which puts the highest byte first. Append takes over the other
 * record's links along with its bytes, so nested records lose none.
 */
#include "ByteWriter.h"
#include <bit>
#include <cstdio>
#include <cstdlib>

ByteWriter& ByteWriter::Field(u64 value, u32 size) {
    while (size-- > 0) bytes += char(value >> 8 * size);
    return *this;
}

ByteWriter& ByteWriter::F32(f32 value) { return U32(std::bit_cast<u32>(value)); }

s32 ByteWriter::ToFixed(f32 value, u32 bits, s32 highest) {
    const f32 scaled = value * f32(1u << bits);
    // With 10 bits and a highest of 0x7FFF, 1.5 becomes 1536, and values from -32 to just below 32
    // fit. NaN fails the comparison and ends the program too.
    if (scaled >= f32(-highest - 1) && scaled < f32(highest + 1)) return s32(scaled);
    std::fprintf(stderr, "%g is too large for a fixed point number with %u fraction bits\n", double(value), bits);
    std::exit(EXIT_FAILURE);
}

ByteWriter& ByteWriter::M44(const Mat4x4& matrix) {
    for (const f32(&row)[4] : matrix.m)
        for (f32 value : row) F32(value);
    return *this;
}

ByteWriter& ByteWriter::Link(const std::string& resource) {
    if (!resource.empty()) links.push_back(resource);
    return Name(resource);
}

ByteWriter& ByteWriter::Links(const std::vector<std::string>& resources) {
    U32(u32(resources.size()));
    for (const std::string& resource : resources) Link(resource);
    return *this;
}

ByteWriter& ByteWriter::Append(const ByteWriter& other) {
    links.insert(links.end(), other.links.begin(), other.links.end());
    return Bytes(other.bytes);
}

ByteWriter& ByteWriter::Text(const std::string& text, size_t size) {
    // One byte is kept for the closing zero, so `size` must be at least 1: "ATTIC" in 4 bytes
    // becomes "ATT" and a zero.
    const std::string kept = text.substr(0, size - 1);
    return Bytes(kept).Zeros(size - kept.size());
}

void ByteWriter::SetU32(size_t offset, u32 value) { bytes.replace(offset, 4, ByteWriter().U32(value).bytes); }

ByteWriter& ByteWriter::V2s(const std::vector<Vec2f>& vectors) {
    U32(u32(vectors.size()));
    for (const Vec2f& v : vectors) V2(v);
    return *this;
}

ByteWriter& ByteWriter::V3s(const std::vector<Vec3f>& vectors) {
    U32(u32(vectors.size()));
    for (const Vec3f& v : vectors) V3(v);
    return *this;
}
