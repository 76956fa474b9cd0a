/// The form of an archive ("big file"): what its reader and whoever writes one agree on. Numbers are big-endian, names
/// are ids, and the file is read in sectors. Resources follow each other without gaps; BigFileRsc_Z reads one.
#pragma once

#include "DataReader_Z.h"
#include "DynArray_Z.h"
#include "Handle_Z.h"

constexpr u32 BigFileSector = 2048;
/// A primary archive's block table fills the rest of its first sector.
constexpr u32 BigFileMaxBlocks = 73;
/// Every archive begins with this text; one with any other is refused.
constexpr char BigFileVersion[] = "v1.06.63.01 - Mirtu Studio - Unified Stream Foundation";

/// The room that it has there.
constexpr u32 BigFileVersionSize = 256;
/// How often a refused header is read: a scratched disc may read well the next time.
constexpr u32 BigFileMaxTries = 3;

/// Null when this is the first sector of an archive; otherwise what is wrong with it.
const char* CheckBigFileHeader(const u8* sector, u32 size);
/// From the heap's end, where it parts nothing that stays; null when it doesn't fit.
u8* AllocBigFileBuffer(u32 size);

/// What one load has created, in the order of creation, and the three passes over it once everything is there.
class LoadedResources_Z {
public:
    void Add(const BaseObject_ZHdl& resource) { resources.Add(resource); }
    bool Contains(const BaseObject_ZHdl& resource) const { return resources.Contains(resource) >= 0; }
    s32 GetSize() const { return resources.GetSize(); }

    void BeginPasses();
    /// Goes on with the running pass, from the last created to the first, for about `budget` seconds; true when all
    /// three are done.
    bool RunPasses(f32 budget);
    void MarkHandles() const;
    void Flush() { resources.Flush(); }

private:
    DynArray_Z<BaseObject_ZHdl> resources;
    s32 pass = 0;
    s32 left = 0; ///< of this pass
};

/// A resource as it lies in a block that was read, and what became of it.
struct BigFileRsc_Z {
    /// Packed data is unpacked to the start of `newBuffer`, the memory in which the block lies, when it ends before the
    /// resource begins.
    BigFileRsc_Z(const char* file, u8* newBuffer, LoadedResources_Z& newLoaded)
        : source{file, {}, {}}, buffer(newBuffer), loaded(newLoaded) {}
    BigFileRsc_Z(const BigFileRsc_Z&) = delete; // its readers point to its source
    BigFileRsc_Z& operator=(const BigFileRsc_Z&) = delete;

    /// Takes the next resource; `block` goes on behind it, whatever comes of this one. False when it can't be one.
    bool Read(DataReader_Z& block);
    /// Says in the log that the resource is left out.
    void Refuse(const char* why) const;

    DataSource_Z source;
    DataReader_Z links;
    const u8* data = nullptr;
    u32 storedSize = 0;
    u32 dataSize = 0; ///< as its class reads it
    bool packed = false;
    bool mayDefer = false; ///< data that can wait stays in the archive until it is asked for
    u8* buffer;
    BaseObject_ZHdl object;
    LoadedResources_Z& loaded; ///< by the same load; it joins them
};
