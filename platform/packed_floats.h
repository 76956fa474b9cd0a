/// Numbers in the graphics processor's own forms: fixed-point values, and big-endian values inside display lists.
#pragma once

#include "NumberTypes.h"
#include <algorithm>
#include <bit>

/// Fixed point with `fractionBits` bits after the point: cut off towards zero, held at the ends of the type; 0 for NaN.
template <typename Packed>
Packed packFixed(f32 value, u32 fractionBits) {
    constexpr f32 lowest = -f32(1u << (sizeof(Packed) * 8 - 1)), highest = -lowest - 1.f;
    const f32 scaled = value * f32(1u << fractionBits);
    return scaled == scaled ? Packed(std::clamp(scaled, lowest, highest)) : Packed(0);
}
inline s16 packS16(f32 value, u32 fractionBits) { return packFixed<s16>(value, fractionBits); }
inline s8 packS8(f32 value, u32 fractionBits) { return packFixed<s8>(value, fractionBits); }
inline f32 unpackFixed(s32 packed, u32 fractionBits) { return f32(packed) / f32(1u << fractionBits); }

/// Big-endian stores for code that writes display lists itself; each answers the place behind what it wrote.
inline u8* storeU16(u8* to, u16 value) {
    to[0] = u8(value >> 8);
    to[1] = u8(value);
    return to + 2;
}
inline u8* storeU32(u8* to, u32 value) { return storeU16(storeU16(to, u16(value >> 16)), u16(value)); }
inline u8* storeFloat(u8* to, f32 value) { return storeU32(to, std::bit_cast<u32>(value)); }

inline u16 loadU16(const u8* from) { return u16(from[0] << 8 | from[1]); }
inline u32 loadU32(const u8* from) { return u32(loadU16(from)) << 16 | loadU16(from + 2); }
inline f32 loadFloat(const u8* from) { return std::bit_cast<f32>(loadU32(from)); }
