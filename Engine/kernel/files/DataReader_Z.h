/// Reads a stored record, field by field. Numbers are big-endian.
/// When the record is damaged or ends too early, the reader fails: from then on, it only gives zeros. The log then has
/// a line with the file, the resource and the offset.
/// Loaders should read counts with Count, which never trusts the file.
#pragma once

#include "Math_Z.h"
#include "Name_Z.h"
#include <functional>

/// Where a record comes from, for the log line.
struct DataSource_Z {
    const char* file = "memory";
    Name_Z className;
    Name_Z resource;
};

class DataReader_Z {
public:
    DataReader_Z() = default;
    DataReader_Z(const void* data, u32 size, const DataSource_Z* source = nullptr);

    u8 U8() { return u8(Field(1)); }
    s8 S8() { return s8(Field(1)); }
    u16 U16() { return u16(Field(2)); }
    s16 S16() { return s16(Field(2)); }
    u32 U32() { return u32(Field(4)); }
    s32 S32() { return s32(Field(4)); }
    u64 U64() { return Field(8); }
    f32 F32();
    Vec2f V2();
    Vec3f V3();
    Vec4f V4();
    Quat Q();
    Mat4x4 M44();
    Color Color4();
    Name_Z Name() { return Name_Z::FromID(U32()); }
    /// Copies bytes as they are stored. Missing ones become 0.
    void Bytes(void* out, u32 count);
    /// The next bytes as they are stored. The pointer is valid as long as the record. Null when there aren't that many
    /// bytes left.
    const u8* View(u32 count);

    /// Reads a count of elements, each of which takes at least `bytesEach` in the file. If the rest of the record is
    /// too short for them, or there are more than `max`, the reader fails and the answer is 0.
    s32 Count(u32 bytesEach, u32 max = 0x7FFFFFFF);
    /// A reader for the next `count` bytes. This reader continues after them.
    DataReader_Z Sub(u32 count);
    bool Skip(u32 count);
    /// Skips a count and that many elements.
    void SkipArray(u32 bytesEach) { Skip(u32(Count(bytesEach)) * bytesEach); }

    u32 Left() const { return u32(end - pos); }
    /// The position from the start of the whole record, even for a reader from Sub.
    u32 Offset() const { return u32(pos - begin); }
    bool IsFailed() const { return failed; }
    /// Makes the reader fail because the record is damaged. `why` says what is wrong with it, in a few words.
    void Fail(const char* why);
    /// Makes the reader fail because there is no room in memory for what the record describes.
    void FailForRoom();

private:
    u64 Field(u32 bytes);
    void Stop(const char* why);

    const u8* begin = nullptr;
    const u8* pos = nullptr;
    const u8* end = nullptr;
    const DataSource_Z* source = nullptr;
    bool failed = false;
};

/// Reads a count and makes the array that long. When there is no room for it, the array stays empty and the reader
/// fails.
template <class Array>
void LoadSize(DataReader_Z& in, Array& out, u32 bytesEach) {
    if (out.SetSize(in.Count(bytesEach))) return;
    out.SetSize(0);
    in.FailForRoom();
}
/// Reads a count and that many elements, each of which takes at least `bytesEach` in the file.
template <class Array>
void LoadArray(DataReader_Z& in, Array& out, u32 bytesEach) {
    LoadSize(in, out, bytesEach);
    for (auto& element : out) element.Load(in);
}
/// Reads an array whose elements don't load themselves:  LoadArray(in, points, 12, &DataReader_Z::V3);
template <class Array, class Read>
void LoadArray(DataReader_Z& in, Array& out, u32 bytesEach, Read read) {
    LoadSize(in, out, bytesEach);
    for (auto& element : out) element = std::invoke(read, in);
}
