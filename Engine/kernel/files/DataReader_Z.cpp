/*
 * Reads move `pos` towards `end` through Skip, which checks how much is left. A fault ends in
 * Stop, which logs it and moves `pos` to the end, so later reads find nothing and give zeros.
 * Loaders can therefore read on and test IsFailed afterwards.
 */
#include "DataReader_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"
#include "String_Z.h"
#include <bit>
#include <cstring>

DataReader_Z::DataReader_Z(const void* data, u32 size, const DataSource_Z* source)
    : begin(static_cast<const u8*>(data)), pos(begin), end(begin + size), source(source) {}

void DataReader_Z::Fail(const char* why) {
    String_Z<256> damage;
    damage.Sprintf("is damaged at byte %u: %s", Offset(), why);
    Stop(damage);
}

void DataReader_Z::FailForRoom() { Stop("is incomplete: there is no room for it in memory"); }

void DataReader_Z::Stop(const char* why) {
    // Only the first fault is logged: the reads after it run out of bytes and would fail again.
    if (failed) return;
    failed = true;
    static constexpr DataSource_Z Memory;
    const DataSource_Z& from = source ? *source : Memory;
    LogLine("%s: resource %s of class %s %s", from.file, NameText(from.resource), NameText(from.className), why);
    pos = end; // so that nothing more is read
}

u64 DataReader_Z::Field(u32 bytes) {
    const u8* from = View(bytes);
    u64 value = 0;
    if (from)
        for (u32 i = 0; i < bytes; ++i) value = value << 8 | from[i];
    return value;
}

const u8* DataReader_Z::View(u32 count) {
    const u8* here = pos;
    return Skip(count) ? here : nullptr;
}

bool DataReader_Z::Skip(u32 count) {
    if (count > Left()) Fail("it ends too early");
    // On a failed reader, Left is 0, but a count of 0 still passes the test above.
    if (failed) return false;
    pos += count;
    return true;
}

void DataReader_Z::Bytes(void* out, u32 count) {
    u32 there = Min(count, Left());
    if (there) std::memcpy(out, pos, there);
    if (count > there) std::memset(static_cast<u8*>(out) + there, 0, count - there);
    // This comes last, since a failing Skip moves `pos` to the end.
    Skip(count);
}

s32 DataReader_Z::Count(u32 bytesEach, u32 max) {
    u32 count = U32();
    // In 32 bits, 0x40000000 elements of 4 bytes would wrap to 0 and pass.
    if (count <= max && u64(count) * bytesEach <= Left()) return s32(count);
    Fail("a count is too high");
    return 0;
}

DataReader_Z DataReader_Z::Sub(u32 count) {
    DataReader_Z sub = *this;
    // The copy keeps `begin`, so its offsets still count from the start of the record. If Skip
    // fails, the copy is empty. A later fault in it doesn't reach this reader.
    sub.end = Skip(count) ? pos : sub.pos;
    sub.failed = failed;
    return sub;
}

f32 DataReader_Z::F32() { return std::bit_cast<f32>(U32()); }

// With braces, the fields are read from left to right; with parentheses, their order would be undefined.
Vec2f DataReader_Z::V2() { return Vec2f{F32(), F32()}; }
Vec3f DataReader_Z::V3() { return Vec3f{F32(), F32(), F32()}; }
Vec4f DataReader_Z::V4() { return Vec4f{F32(), F32(), F32(), F32()}; }
Quat DataReader_Z::Q() { return Quat{F32(), F32(), F32(), F32()}; }
Color DataReader_Z::Color4() { return Color{F32(), F32(), F32(), F32()}; }

Mat4x4 DataReader_Z::M44() {
    Mat4x4 matrix;
    for (f32(&row)[4] : matrix.m)
        for (f32& value : row) value = F32();
    return matrix;
}
