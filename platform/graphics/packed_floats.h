/// Numbers as they are in display lists, texels and picture files: the highest byte first.
#pragma once

#include "NumberTypes.h"
#include <bit>

/// Each of these answers the address after the bytes that it has written.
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
