/*
 * Numbers and text bytes go through Pass, which checks the room left, and then mostly through Set,
 * which changes a field only when reading. While writing, Pass reads back the bytes it has just
 * put there, so Marker and Count need no separate path for writing. A failure sticks, so a caller
 * can test IsFailed once after a whole series of fields.
 */
#include "ProgressStream_G.h"
#include <algorithm>
#include <bit>
#include <cmath>

u32 ProgressStream_G::Pass(u32 value, size_t size) {
    if (size > bytes.size() - offset) failed = true;
    if (failed) return 0;
    u32 stored = 0;
    for (; size > 0; --size, ++offset) {
        // For 0x1234 in two bytes, the shifts are 8 and then 0, so 0x12 goes first and 0x34
        // second.
        if (out) out[offset] = u8(value >> 8 * (size - 1));
        stored = stored << 8 | bytes[offset];
    }
    return stored;
}

void ProgressStream_G::Field(u8& field) { Set(field, u8(Pass(field, 1))); }
void ProgressStream_G::Field(bool& field) { Set(field, Pass(field, 1) != 0); }
void ProgressStream_G::Field(u16& field) { Set(field, u16(Pass(field, 2))); }
void ProgressStream_G::Field(u32& field) { Set(field, Pass(field, 4)); }
void ProgressStream_G::Field(s32& field) { Set(field, s32(Pass(u32(field), 4))); }
void ProgressStream_G::Field(Name_Z& field) { Set(field, Name_Z::FromID(Pass(field.GetID(), 4))); }
void ProgressStream_G::Field(Quat& field) { Fields(field.x, field.y, field.z, field.w); }

void ProgressStream_G::Field(f32& field) {
    const f32 stored = std::bit_cast<f32>(Pass(std::bit_cast<u32>(field), 4));
    if (!std::isfinite(stored)) failed = true;
    Set(field, stored);
}

void ProgressStream_G::Clamped(s32& field, s32 lowest, s32 highest) {
    Set(field, std::clamp(s32(Pass(u32(field), 4)), lowest, highest));
}

void ProgressStream_G::Text(char* field, size_t capacity, size_t size) {
    const size_t length = std::strlen(field);
    for (size_t i = 0; i < size; ++i) {
        const char stored = char(Pass(i < length ? u8(field[i]) : 0u, 1));
        if (i < capacity) Set(field[i], stored);
    }
    Set(field[std::min(size, capacity - 1)], '\0');
}

void ProgressStream_G::Reserved(size_t size) {
    for (; size > 0; --size) Pass(0, 1);
}

void ProgressStream_G::Marker() {
    constexpr u32 Mark = 0xF0F0F0F0;
    if (Pass(Mark, 4) != Mark) failed = true;
}

s32 ProgressStream_G::Count(s32 count, size_t bytesEach) {
    const u32 stored = Pass(u32(count), 4);
    // Dividing avoids an overflow of the product: with 100 bytes left and 8 for each entry, 12
    // fit. A negative count becomes a huge unsigned number, so it fails too.
    if (stored > (bytes.size() - offset) / bytesEach) failed = true;
    return failed ? 0 : s32(stored);
}
