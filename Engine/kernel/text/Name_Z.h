/// A name, stored only as a 32-bit id that is computed from its text. Upper and lower case make no difference. Data
/// files contain these ids, so the computation must never change.
#pragma once

#include "NumberTypes.h"
#include "String_Z.h"
#include <array>

namespace NameDetail {
constexpr std::array<u32, 256> MakeCrcTable() {
    std::array<u32, 256> table{};
    for (u32 i = 0; i < 256; ++i) {
        u32 rest = i << 24;
        for (s32 bit = 0; bit < 8; ++bit) rest = (rest << 1) ^ (rest & 0x80000000 ? 0x04C11DB7u : 0u);
        table[i] = rest;
    }
    return table;
}
inline constexpr std::array<u32, 256> Crc32Tab = MakeCrcTable();
} // namespace NameDetail

class Name_Z {
public:
    constexpr Name_Z() = default;
    /// A null or empty text gives the null name.
    constexpr explicit Name_Z(const char* text) : id(text ? GetID(text, 0) : 0) {}
    static constexpr Name_Z FromID(u32 id) {
        Name_Z name;
        name.id = id;
        return name;
    }

    constexpr u32 GetID() const { return id; }
    constexpr bool IsNull() const { return id == 0; }
    constexpr bool operator==(const Name_Z& other) const = default;

    /// The id of a text. With the id of another text as the seed, it is the id of that text followed by this one.
    /// Crc32Tab is made for shifting left but used for shifting right, so no standard checksum gives the same ids.
    static constexpr u32 GetID(const char* text, u32 seed) {
        u32 h = seed;
        for (; *text; ++text) h = (h >> 8) ^ NameDetail::Crc32Tab[(h ^ CharToLower(u8(*text))) & 0xFF];
        return h;
    }
    /// The checksum of a block of bytes. It treats upper-case letters as lower case, too, and saved games depend on
    /// that.
    static constexpr u32 GetID(const u8* bytes, u32 count, u32 seed) {
        u32 h = seed;
        for (u32 i = 0; i < count; ++i) h = (h << 8) ^ NameDetail::Crc32Tab[(h >> 24) ^ CharToLower(bytes[i])];
        return h;
    }

private:
    u32 id = 0;
};
