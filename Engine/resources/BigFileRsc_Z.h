/// The form of an archive ("big file"): what its reader and whoever writes one agree on. Numbers are big-endian, names
/// are ids. A file is read in sectors.
///
/// Resources follow each other without gaps, each with this header:
///
///     u32 size        bytes of links and data behind the header
///     u32 link size
///     u32 data size   unpacked
///     u32 packed      not 0: the data is a stream for UnPack_Z
///     u32 class, u32 name
#pragma once

#include "NumberTypes.h"

constexpr u32 BigFileSector = 2048;
constexpr u32 BigFileRscHeaderSize = 24;
/// A primary archive's block table fills the rest of its first sector.
constexpr u32 BigFileMaxBlocks = 73;
/// Every archive begins with this text; one with any other is refused.
constexpr char BigFileVersion[] = "v1.06.63.01 - Mirtu Studio - Unified Stream Foundation";
