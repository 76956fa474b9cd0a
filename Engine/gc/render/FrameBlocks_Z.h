/// Memory for the vertices of figures and shadow volumes. Its blocks are freed when the deferred draws are done.
/// All blocks are in a single area of fixed size, so allocating them doesn't touch the heap.
#pragma once

#include "ARamXAllocator_Z.h"
#include "CacheState_Z.h"
#include "Log_Z.h"
#include "Memory_Z.h"
#include <utility>

class FrameBlocks_Z {
public:
    static constexpr s32 NbAllocMax = 4096;
    static constexpr u32 Unit = 32; ///< sizes are multiples of it
    static constexpr u32 AreaSize = 0x400000;

    ~FrameBlocks_Z() { Shut(); }
    /// False when the heap is full.
    bool Init() {
        if (!area) area = static_cast<u8*>(Z_Alloc(AreaSize, "FrameBlocks_Z", Unit));
        return area != nullptr;
    }
    void Shut() {
        blocks.Reset();
        Z_Free(area);
        area = nullptr;
    }

    /// A handle, or -1 when there is no room.
    s16 AllocBlock(s32 size) {
        const s16 handle = area ? blocks.Alloc(size) : s16(-1);
        if (handle < 0 && size > 0 && !std::exchange(saidTooMuch, true))
            LogLine("More figures and shadows are in view than there is room for: the rest isn't seen");
        return handle;
    }
    /// Frees the block. Does nothing for -1.
    void FreeBlock(s16 handle) { blocks.Free(handle); }
    /// Null for a handle that names no block.
    void* GetBlockPtr(s16 handle) { return blocks.IsUsed(handle) ? area + blocks.GetStart(handle) : nullptr; }

    /// Frees all blocks. Call it when their draws are done. Pass true for `newFrame` after the first scene of each
    /// frame, so that GetState().used counts each frame by itself.
    void InitBlock(bool newFrame) {
        const s32 used = s32(blocks.GetAllocated() / 1024);
        state.used = newFrame ? used : Max(state.used, used);
        state.peak = Max(state.peak, state.used);
        blocks.Reset();
    }
    /// In kilobytes: the most that was in use at once, in this frame and ever.
    const CacheState_Z& GetState() const { return state; }

private:
    u8* area = nullptr;
    ARamXAllocator_Z<NbAllocMax, Unit, AreaSize> blocks;
    CacheState_Z state = {.total = AreaSize / 1024};
    bool saidTooMuch = false;
};
