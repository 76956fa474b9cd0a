/// Builds a stored record out of big-endian fields. Most kinds of fields have the same names here as in DataReader_Z,
/// which reads them.
///
///     ByteWriter lamp;
///     lamp.Color3(warm).F32(0.8f).U32(2).V3({0, 1, 0}).V3({0, 2, 0});
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"
#include <string>
#include <vector>

class ByteWriter {
public:
    ByteWriter& U8(u8 value) { return Field(value, 1); }
    ByteWriter& S8(s8 value) { return Field(u8(value), 1); }
    ByteWriter& U16(u16 value) { return Field(value, 2); }
    ByteWriter& S16(s16 value) { return Field(u16(value), 2); }
    ByteWriter& U32(u32 value) { return Field(value, 4); }
    ByteWriter& S32(s32 value) { return Field(u32(value), 4); }
    ByteWriter& F32(f32 value);
    /// A fixed point number with `bits` bits after the point. A value that doesn't fit ends the program.
    ByteWriter& Fixed16(f32 value, u32 bits) { return S16(s16(ToFixed(value, bits, 0x7FFF))); }
    ByteWriter& Fixed8(f32 value, u32 bits) { return S8(s8(ToFixed(value, bits, 0x7F))); }
    ByteWriter& V2(const Vec2f& v) { return F32(v.x).F32(v.y); }
    ByteWriter& V3(const Vec3f& v) { return F32(v.x).F32(v.y).F32(v.z); }
    ByteWriter& V4(const Vec4f& v) { return F32(v.x).F32(v.y).F32(v.z).F32(v.w); }
    /// The number of vectors, then the vectors.
    ByteWriter& V2s(const std::vector<Vec2f>& vectors);
    ByteWriter& V3s(const std::vector<Vec3f>& vectors);
    ByteWriter& Q(const Quat& q) { return F32(q.x).F32(q.y).F32(q.z).F32(q.w); }
    ByteWriter& M44(const Mat4x4& matrix);
    ByteWriter& Color4(const Color& c) { return Color3(c).F32(c.a); }
    ByteWriter& Color3(const Color& c) { return F32(c.r).F32(c.g).F32(c.b); }

    /// An empty text is written as no name.
    ByteWriter& Name(const std::string& text) { return Name(Name_Z(text.c_str())); }
    ByteWriter& Name(const Name_Z& name) { return U32(name.GetID()); }
    /// The name of a resource that must exist when the archive has been loaded. An empty text links to nothing.
    ByteWriter& Link(const std::string& resource);
    /// The number of links, then the links.
    ByteWriter& Links(const std::vector<std::string>& resources);
    /// All resources to which the record links.
    const std::vector<std::string>& GetLinks() const { return links; }

    ByteWriter& Bytes(const void* data, size_t size) {
        return bytes.append(static_cast<const char*>(data), size), *this;
    }
    ByteWriter& Bytes(const std::string& data) { return bytes += data, *this; }
    /// The text, then zeros up to `size` bytes. The last byte is always zero.
    ByteWriter& Text(const std::string& text, size_t size);
    ByteWriter& Append(const ByteWriter& other);
    /// The number of records, then the records.
    template <class Record>
    ByteWriter& List(const std::vector<Record>& records) {
        U32(u32(records.size()));
        for (const Record& record : records) Append(record);
        return *this;
    }
    ByteWriter& Zeros(size_t count) { return bytes.append(count, '\0'), *this; }
    /// Zeros up to the next multiple of that size.
    ByteWriter& Pad(size_t multiple) { return Zeros((multiple - bytes.size() % multiple) % multiple); }

    /// Fills in a field that was written before its value was known.
    void SetU32(size_t offset, u32 value);

    u32 GetSize() const { return u32(bytes.size()); }
    const std::string& GetBytes() const { return bytes; }

private:
    static s32 ToFixed(f32 value, u32 bits, s32 highest);
    ByteWriter& Field(u64 value, u32 size);

    std::string bytes;
    std::vector<std::string> links;
};
