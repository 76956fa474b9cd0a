/// The format of an archive ("big file"), for all code that reads or writes one. Numbers are big-endian, names are
/// stored as ids, and the file is read in sectors. A block of the file holds resources, one after the other without
/// gaps. BigFileRsc_Z reads a single resource.
#pragma once

#include "DataReader_Z.h"
#include "DynArray_Z.h"
#include "Handle_Z.h"

constexpr u32 BigFileSector = 2048;
/// The block table of a primary archive must fit into the rest of its first sector.
constexpr u32 BigFileMaxBlocks = 73;
/// Every archive begins with this text. An archive with any other text is refused.
constexpr char BigFileVersion[] = "v1.06.63.01 - Mirtu Studio - Unified Stream Foundation";

/// The bytes that are reserved for the version text.
constexpr u32 BigFileVersionSize = 256;
/// How often a header is read before it is refused for good: a scratched disc may be readable the next time.
constexpr u32 BigFileMaxTries = 3;

/// Null when this is the first sector of an archive; otherwise what is wrong with it.
const char* CheckBigFileHeader(const u8* sector, u32 size);
/// Allocates at the end of the largest free block, so that the buffer doesn't split free memory. Null when it doesn't
/// fit.
u8* AllocBigFileBuffer(u32 size);

/// The resources that one load has created. Once they are all there, three passes finish them: the first calls EndLoad
/// of each resource, the second AfterEndLoad, the third LoadDone.
class LoadedResources_Z {
public:
    void Add(const BaseObject_ZHdl& resource) { resources.Add(resource); }
    bool Contains(const BaseObject_ZHdl& resource) const { return resources.Contains(resource) >= 0; }
    s32 GetSize() const { return resources.GetSize(); }

    void BeginPasses();
    /// Continues the current pass for about `budget` seconds, or to its end. Each pass goes from the last resource to
    /// the first. True when all three are done.
    bool RunPasses(f32 budget);
    void MarkHandles() const;
    void Flush() { resources.Flush(); }

private:
    DynArray_Z<BaseObject_ZHdl> resources;
    s32 pass = 0;
    s32 left = 0; ///< resources that the current pass hasn't reached yet
};

/// A resource in a block that has been read, and the object that is made from it.
struct BigFileRsc_Z {
    /// `newBuffer`: the memory that holds the block. Packed data is unpacked to the start of this memory, if there is
    /// enough room in front of the packed data.
    BigFileRsc_Z(const char* file, u8* newBuffer, LoadedResources_Z& newLoaded)
        : source{file, {}, {}}, buffer(newBuffer), loaded(newLoaded) {}
    BigFileRsc_Z(const BigFileRsc_Z&) = delete; // `links` points to `source`
    BigFileRsc_Z& operator=(const BigFileRsc_Z&) = delete;

    /// Reads the next resource and moves `block` past it, even if it is damaged. False when it can't be loaded.
    bool Read(DataReader_Z& block);
    /// Logs that the resource is left out, and why.
    void Refuse(const char* why) const;

    DataSource_Z source;
    DataReader_Z links;
    const u8* data = nullptr;
    u32 storedSize = 0;
    u32 dataSize = 0; ///< after unpacking
    bool packed = false;
    bool mayDefer = false; ///< whether data that can wait stays in the archive until it is asked for
    u8* buffer;
    BaseObject_ZHdl object;
    LoadedResources_Z& loaded; ///< all resources of the same load; this one is added to them
};
