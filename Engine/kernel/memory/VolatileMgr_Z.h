/// Heap blocks with a limited life: they age with the frames and free themselves.
/// The frame loop ages the pool; nothing in this game takes a block from it.
#pragma once

#include "DynArray_Z.h"

class VolatileMgr_Z : public HeapObject_Z {
public:
    static constexpr s32 NbBlocks = 1280;
    enum State : s16 { New = -1, Free = 0, InUse = 1 };
    struct Block {
        void* memory = nullptr;
        u32 generation = 1; ///< tells a holder that the record has since served somebody else; never 0
        f32 lifetime = 0;
        f32 age = 0;
        s16 next = -1;
        s16 previous = -1;
        State state = New;
    };

    VolatileMgr_Z();
    ~VolatileMgr_Z();

    /// Ages the blocks in use by at most 0.05 seconds and frees those past their life.
    void UpdateVolatileBlocks(f32 dt);
    /// An index beyond the pool is ignored.
    void FreeVolatileBlock_Z(u32 index);
    void SetState(s32 index, State state);
    Block& GetBlock(s32 index) { return blocks[index]; }
    s32 GetFirst(State state) const { return first[state]; }
    void Minimize() {}

private:
    DynArray_Z<Block, 8> blocks;
    s32 first[2] = {-1, -1}; ///< the list of free blocks, and of those in use
};
