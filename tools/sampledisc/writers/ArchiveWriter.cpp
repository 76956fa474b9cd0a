#include "ArchiveWriter.h"
#include "BigFileRsc_Z.h"
#include "Pack_Z.h"
#include <algorithm>

constexpr u32 VersionSize = 256;

/// Writes a resource: sizes, class, name, links and data. `stored`: the data as it is in the file, packed or not.
static void WriteResource(ByteWriter& out, const std::string& cls, const std::string& name, const ByteWriter& links,
                          const ByteWriter& stored, u32 dataSize, bool isPacked) {
    out.U32(links.GetSize() + stored.GetSize()).U32(links.GetSize()).U32(dataSize).U32(isPacked);
    out.Name(cls).Name(name).Append(links).Append(stored);
}

// ---- Primary archive

ArchiveWriter& ArchiveWriter::NextBlock() {
    blocks.emplace_back();
    return *this;
}

bool ArchiveWriter::IsFull() const { return blocks.size() > BigFileMaxBlocks; }

ArchiveWriter& ArchiveWriter::Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                                  const ByteWriter& data) {
    WriteResource(RoomForOneMore().resources, cls, name, links, data, data.GetSize(), false);
    return *this;
}

ArchiveWriter& ArchiveWriter::AddPacked(const std::string& cls, const std::string& name, const ByteWriter& links,
                                        const ByteWriter& data) {
    Block& block = RoomForOneMore();
    Pack_Z packer(data.GetSize());
    packer.Pack(reinterpret_cast<const u8*>(data.GetBytes().data()), data.GetSize());
    // The reader unpacks to the start of its buffer, and must not overwrite the packed data before it has read it.
    const u32 start = block.resources.GetSize();
    block.freeBefore = std::max(block.freeBefore, data.GetSize() - std::min(data.GetSize(), start));
    WriteResource(block.resources, cls, name, links, ByteWriter().Bytes(packer.GetPacked(), packer.GetPackedSize()),
                  data.GetSize(), true);
    return *this;
}

ArchiveWriter::Block& ArchiveWriter::RoomForOneMore() {
    if (blocks.empty() || blocks.back().resources.GetSize() >= blockSize) NextBlock();
    ++blocks.back().count;
    return blocks.back();
}

/// First sector: version, flags (1: the blocks share a buffer), number of blocks, size of the read buffer, 20 bytes
/// unused, then 24 bytes for each block: number of resources, size, unused, place in a shared buffer, 8 bytes unused.
std::string ArchiveWriter::ToBytes() const {
    ByteWriter table, sectors;
    u32 largest = 0, flags = 0;
    for (const Block& block : blocks) {
        const u32 offset = AlignUp(block.freeBefore, 32u);
        const u32 start = sectors.GetSize();
        sectors.Append(block.resources).Pad(BigFileSector);
        const u32 size = sectors.GetSize() - start;
        table.U32(block.count).U32(size).U32(0).U32(offset).Zeros(8);
        largest = std::max(largest, offset + size);
        if (offset > 0) flags = 1;
    }
    ByteWriter out;
    out.Text(BigFileVersion, VersionSize).U32(flags).U32(u32(blocks.size())).U32(largest).Zeros(20);
    return out.Append(table).Pad(BigFileSector).Append(sectors).GetBytes();
}

// ---- Secondary archive

StreamArchiveWriter& StreamArchiveWriter::Add(const std::string& cls, const std::string& name, const ByteWriter& links,
                                              const ByteWriter& data, const std::vector<s32>& needs) {
    const u32 first = groups.GetSize() / BigFileSector;
    WriteResource(groups, cls, name, links, data, data.GetSize(), false);
    const u32 end = groups.Pad(BigFileSector).GetSize() / BigFileSector;
    largest = std::max(largest, end - first);

    table.U32(0).Name(name).S32(needs.empty() ? -1 : s32(needed.GetSize() / 4)).U32(first).U32(end);
    if (!needs.empty()) needed.U32(u32(needs.size()));
    for (s32 group : needs) needed.S32(group);
    ++count;
    return *this;
}

/// First sector: version, number of groups, number of 32-bit words in the lists of needed groups, number of sectors for
/// the table and these lists, first sector of the groups, first sector after them, 12 bytes unused, sizes of the two
/// read buffers. Then come the table, these lists and the groups.
std::string StreamArchiveWriter::ToBytes() const {
    ByteWriter tables;
    tables.Append(table).Append(needed).Pad(BigFileSector);
    const u32 tableSectors = tables.GetSize() / BigFileSector, start = 1 + tableSectors;
    const u32 buffer = largest * BigFileSector;

    ByteWriter out;
    out.Text(BigFileVersion, VersionSize).U32(count).U32(needed.GetSize() / 4).U32(tableSectors).U32(start);
    out.U32(start + groups.GetSize() / BigFileSector).Zeros(12).U32(std::max(buffer, tables.GetSize())).U32(buffer);
    return out.Pad(BigFileSector).Append(tables).Append(groups).GetBytes();
}
