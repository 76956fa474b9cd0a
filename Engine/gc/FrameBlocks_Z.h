/// Memory that lasts until the viewport is finished: vertices which deferred draws read.
/// First fit in one block of fixed size; nothing here touches the heap per frame.
#pragma once

#include "Memory_Z.h"

class FrameBlocks_Z {
public:
    static constexpr s32 NbAllocMax = 256;
    static constexpr u32 Unit = 32; ///< sizes are multiples of it
    static constexpr u32 AreaSize = 0x40000;

    bool Init() { return true; }
    void Shut() {}
    /// A handle, or -1 when nothing fits.
    s16 AllocBlock(s32 size) { return -1; }
    /// -1 is ignored.
    void FreeBlock(s16 handle) {}
    /// Null for a handle that names no block.
    void* GetBlockPtr(s16 handle) { return nullptr; }
    /// Frees all.
    void InitBlock() {}
    // To build: the blocks.
};
