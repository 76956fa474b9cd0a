/// A pool of heap blocks that are freed automatically when their lifetime is over.
/// The frame loop updates the pool, but nothing in this game takes a block from it.
#pragma once

#include "DynArray_Z.h"

class VolatileMgr_Z : public HeapObject_Z {
public:
    static constexpr s32 NbBlocks = 1280;
    enum State : s16 { New = -1, Free = 0, InUse = 1 };
    struct Block {
        void* memory = nullptr;
        u32 generation = 1; ///< changes when the memory is freed, so that an earlier user notices; never 0
        f32 lifetime = 0;
        f32 age = 0;
        s16 next = -1;
        s16 previous = -1;
        State state = New;
    };

    VolatileMgr_Z();
    ~VolatileMgr_Z();

    /// Adds `dt`, at most 0.05 seconds, to the age of the blocks in use. Frees those whose lifetime is over.
    void UpdateVolatileBlocks(f32 dt);
    /// An index beyond the pool is ignored.
    void FreeVolatileBlock_Z(u32 index);
    void SetState(s32 index, State state);
    Block& GetBlock(s32 index) { return blocks[index]; }
    s32 GetFirst(State state) const { return first[state]; }
    void Minimize() {}

private:
    DynArray_Z<Block, 8> blocks;
    s32 first[2] = {-1, -1}; ///< the first free block, and the first one in use
};
