/// The engine's own compression, for resources in archives. A packed stream has groups of up to 30 items: single bytes,
/// and references to earlier bytes. The same input always gives the same packed bytes.
#pragma once

#include "Memory_Z.h"

/// Unpacks in its constructor. If the stream is damaged, the output is 0 from there on, and IsValid answers false.
class UnPack_Z {
public:
    /// Unpacks into `out`, or into memory of its own when `out` is null. Never writes more than `outSize` bytes to
    /// `out`, and never reads more than `packedSize` bytes.
    UnPack_Z(const u8* packed, u32 packedSize, u8* out = nullptr, u32 outSize = 0);
    ~UnPack_Z() { Flush(); }
    UnPack_Z(const UnPack_Z&) = delete;
    UnPack_Z& operator=(const UnPack_Z&) = delete;

    bool IsValid() const { return valid; }
    u8* GetDatas() { return data; }
    u32 GetSize() const { return unpackedSize; }
    u32 GetPackedSize() const { return storedSize; }
    void Flush();

    /// Reads both sizes from the header of a packed stream. False when the header isn't complete.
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
    /// `size`: the size of the largest input, in bytes.
    explicit Pack_Z(u32 size) { Init(size); }
    ~Pack_Z() { Flush(); }
    Pack_Z(const Pack_Z&) = delete;
    Pack_Z& operator=(const Pack_Z&) = delete;

    void Init(u32 size);
    void Flush();
    /// Packs the data. Answers by how many percent it has shrunk; a negative number means that it has grown. When the
    /// input is larger than announced or there is no memory, the answer is 0 and there are no packed bytes.
    s32 Pack(const u8* data, u32 size);
    const u8* GetPacked() const { return output; }
    u32 GetPackedSize() const { return packedSize; }

private:
    class Matcher; ///< finds repeated bytes
    Matcher* matcher = nullptr;
    u8* output = nullptr;
    u32 capacity = 0; ///< size of the largest input, in bytes
    u32 packedSize = 0;
};
