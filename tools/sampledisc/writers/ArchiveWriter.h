/// Writes archives, for the sample disc and for tests.
///
///     ArchiveWriter attic;
///     attic.Add("Light_Z", "ATTIC>SUN", LinkBlock("SUN"), sun);
///     disc.Write("WORLD/ATTIC.DGC", attic.ToBytes());
#pragma once

#include "ByteWriter.h"

/// The beginning of every resource's links: its own name, by which the game finds it, and the resources that it needs.
/// Classes with more links append them, with the operations of ByteWriter.
class LinkBlock : public ByteWriter {
public:
    explicit LinkBlock(const std::string& ownName, const std::vector<std::string>& needs = {}) {
        Name(ownName).Links(needs);
    }
};

/// A primary archive, "name.DGC".
class ArchiveWriter {
public:
    /// Resources are stored in blocks of about this size. The reader keeps one block in memory at a time.
    explicit ArchiveWriter(u32 newBlockSize = 1 << 20) : blockSize(newBlockSize) {}

    /// `name` is what other resources link to, such as "ATTIC>FLOOR".
    ArchiveWriter& Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                       const ByteWriter& data = {});
    /// Adds a resource with packed data; needs an engine heap.
    ArchiveWriter& AddPacked(const std::string& cls, const std::string& name, const ByteWriter& links,
                             const ByteWriter& data);
    /// Begins a new block.
    ArchiveWriter& NextBlock();

    /// Whether there are more blocks than the program reads.
    bool IsFull() const;
    /// The whole file; an archive without resources is one sector.
    std::string ToBytes() const;

private:
    struct Block {
        ByteWriter resources;
        u32 count = 0;
        /// Bytes that the reader leaves free in front of the block, as space for unpacked data.
        u32 freeBefore = 0;
    };
    Block& RoomForOneMore();
    std::vector<Block> blocks;
    u32 blockSize;
};

/// A secondary archive, "name.STR". Each resource is a group of its own, which can be read by itself.
class StreamArchiveWriter {
public:
    /// `needs`: the numbers, from 0, of the resources that are read together with this one.
    StreamArchiveWriter& Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                             const ByteWriter& data = {}, const std::vector<s32>& needs = {});
    std::string ToBytes() const;

private:
    ByteWriter table;
    ByteWriter needed; ///< for each resource that needs others: how many, then their numbers
    ByteWriter groups;
    u32 count = 0;
    u32 largest = 0; ///< the largest group, in sectors
};
