/// Divides an area of memory into blocks. A new block takes the lowest gap that is large enough. The allocator knows
/// only offsets, so the area may be anywhere. Blocks never overlap and never move.
#pragma once

#include "Invariant_Z.h"
#include "Numbers_Z.h"

template <s32 NbAllocMax, u32 Unit, u32 AreaSize>
class ARamXAllocator_Z {
public:
    static constexpr s16 None = -1;

    ARamXAllocator_Z() { Reset(); }
    /// Frees all blocks.
    void Reset() {
        firstUsed = lastGapless = firstFree = None;
        nbTaken = 0;
        allocated = 0;
    }

    /// The new block's handle, or None when there is no room. Sizes are rounded up to whole units.
    s16 Alloc(s32 wanted) {
        if (wanted <= 0 || u32(wanted) > AreaSize || (firstFree == None && nbTaken == NbAllocMax)) return None;
        const u32 size = AlignUp(u32(wanted), Unit);

        // Look for a gap between the end of one block and the start of the next.
        s16 before = lastGapless, after = before == None ? firstUsed : blocks[before].next;
        u32 start = before == None ? 0 : blocks[before].start + blocks[before].size;
        while ((after == None ? AreaSize : blocks[after].start) - start < size) {
            if (after == None) return None;
            start = blocks[after].start + blocks[after].size;
            before = after;
            after = blocks[after].next;
        }

        const s16 handle = firstFree == None ? nbTaken++ : firstFree;
        if (handle == firstFree) firstFree = blocks[handle].next;
        if (before == lastGapless) lastGapless = handle;
        blocks[handle] = {start, size, before, after};
        (before == None ? firstUsed : blocks[before].next) = handle;
        if (after != None) blocks[after].previous = handle;
        allocated += size;
        return handle;
    }

    /// Frees the block. Does nothing for None.
    void Free(s16 handle) {
        if (!IsUsed(handle)) return;
        Block& block = blocks[handle];
        if (lastGapless != None && block.start <= blocks[lastGapless].start) lastGapless = block.previous;
        (block.previous == None ? firstUsed : blocks[block.previous].next) = block.next;
        if (block.next != None) blocks[block.next].previous = block.previous;
        allocated -= block.size;
        block = {.next = firstFree};
        firstFree = handle;
    }

    /// Whether the handle names a block. It may be None. Any other handle without a block is a mistake of the caller,
    /// which CHECK_Z reports.
    bool IsUsed(s16 handle) const {
        return handle >= 0 && CHECK_Z(handle < nbTaken && blocks[handle].size > 0, "this block isn't allocated");
    }
    u32 GetStart(s16 handle) const { return blocks[handle].start; }
    u32 GetSize(s16 handle) const { return blocks[handle].size; }
    u32 GetAllocated() const { return allocated; }

    /// The blocks in the order of their offsets; None after the last.
    s16 First() const { return firstUsed; }
    s16 Next(s16 handle) const { return blocks[handle].next; }

private:
    struct Block {
        u32 start = 0;
        u32 size = 0; ///< 0: the record is free
        s16 previous = None;
        s16 next = None; ///< the next block; in a free record, the next free record
    };

    Block blocks[NbAllocMax];
    s16 firstUsed;
    s16 lastGapless; ///< there is no gap before the end of this block, so the search begins there
    s16 firstFree;   ///< the first in the list of freed records
    s16 nbTaken;     ///< how many records have been in use since the last reset; the rest of `blocks` is free
    u32 allocated;
};
