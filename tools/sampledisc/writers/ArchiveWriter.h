/// Writes archives, for the sample disc and for tests.
///
///     ArchiveWriter attic;
///     attic.Add("Light_Z", "ATTIC>SUN", LinkBlock("SUN"), sun);
///     disc.Write("WORLD/ATTIC.DGC", attic.ToBytes());
#pragma once

#include "ByteWriter.h"

/// How every resource's links begin: its own name, by which the game searches, and the resources that it needs. Classes
/// that have more write it behind, with the operations of ByteWriter.
class LinkBlock : public ByteWriter {
public:
    explicit LinkBlock(const std::string& ownName, const std::vector<std::string>& needs = {}) {
        Name(ownName).Links(needs);
    }
};

/// A primary archive, "name.DGC".
class ArchiveWriter {
public:
    /// Resources are gathered in blocks of about this size: what the reader keeps in memory at a time.
    explicit ArchiveWriter(u32 newBlockSize = 1 << 20) : blockSize(newBlockSize) {}

    /// `name` is what other resources link to and what commands look for, such as "ATTIC>FLOOR".
    ArchiveWriter& Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                       const ByteWriter& data = {});
    /// The same with packed data; needs an engine heap.
    ArchiveWriter& AddPacked(const std::string& cls, const std::string& name, const ByteWriter& links,
                             const ByteWriter& data);
    /// What is added next begins a new block.
    ArchiveWriter& NextBlock();

    /// More than the program reads.
    bool IsFull() const;
    /// The whole file; an archive without resources is one sector.
    std::string ToBytes() const;

private:
    struct Block {
        ByteWriter resources;
        u32 count = 0;
        u32 room = 0; ///< in front of it, where its packed data is unpacked
    };
    Block& RoomForOneMore();
    std::vector<Block> blocks;
    u32 blockSize;
};

/// A secondary archive, "name.STR": every resource is a group of its own that is read by itself.
class StreamArchiveWriter {
public:
    /// `needs`: the numbers of the resources that are read along when this one is asked for, counted from 0.
    StreamArchiveWriter& Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                             const ByteWriter& data = {}, const std::vector<s32>& needs = {});
    std::string ToBytes() const;

private:
    ByteWriter table;
    ByteWriter needed; ///< for each list its length and the numbers
    ByteWriter groups;
    u32 count = 0;
    u32 largest = 0; ///< group, in sectors
};
