/// The engine's own compressor: groups of up to 30 items, literals and back-references. Archives and menu definitions
/// are packed with it; the packer's output never changes for the same input.
#pragma once

#include "Memory_Z.h"

/// Unpacks in its constructor. A damaged stream unpacks to zeros from the damage on, and IsValid answers false.
class UnPack_Z {
public:
    /// Unpacks into `out`, or into memory of its own when `out` is null. Never writes more than `outSize` bytes into
    /// `out` nor reads beyond `packedSize` bytes.
    UnPack_Z(const u8* packed, u32 packedSize, u8* out = nullptr, u32 outSize = 0);
    ~UnPack_Z() { Flush(); }
    UnPack_Z(const UnPack_Z&) = delete;
    UnPack_Z& operator=(const UnPack_Z&) = delete;

    bool IsValid() const { return valid; }
    u8* GetDatas() { return data; }
    u32 GetSize() const { return unpackedSize; }
    u32 GetPackedSize() const { return storedSize; }
    void Flush();

    /// The sizes that a packed stream announces; false when there is no whole header.
    static bool ReadHeader(const u8* packed, u32 packedSize, u32& unpackedSize, u32& storedSize);

private:
    u8* data = nullptr;
    u32 unpackedSize = 0;
    u32 storedSize = 0;
    bool owned = false;
    bool valid = false;
};

class Pack_Z {
public:
    /// `size`: of the largest input.
    explicit Pack_Z(u32 size) { Init(size); }
    ~Pack_Z() { Flush(); }
    Pack_Z(const Pack_Z&) = delete;
    Pack_Z& operator=(const Pack_Z&) = delete;

    void Init(u32 size);
    void Flush();
    /// The saving in percent, negative when packing made it longer. 0, and no packed bytes, when the input is larger
    /// than announced or there was no memory.
    s32 Pack(const u8* data, u32 size);
    const u8* GetPacked() const { return output; }
    u32 GetPackedSize() const { return packedSize; }

private:
    class Matcher; ///< knows where each three bytes were seen
    Matcher* matcher = nullptr;
    u8* output = nullptr;
    u32 capacity = 0; ///< of the input
    u32 packedSize = 0;
};
