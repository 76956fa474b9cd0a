/*
 * Keeps a fixed array of blocks on two doubly linked lists, one free and one in use, linked by
 * index with -1 as the end. SetState moves a block between them without a search.
 * UpdateVolatileBlocks ages the blocks in use and passes expired ones to FreeVolatileBlock_Z,
 * which releases the memory and puts the block back on the free list.
 */
#include "VolatileMgr_Z.h"
#include <algorithm>

VolatileMgr_Z::VolatileMgr_Z() {
    blocks.SetSize(NbBlocks);
    for (s32 i = 0; i < blocks.GetSize(); ++i) SetState(i, Free);
}

VolatileMgr_Z::~VolatileMgr_Z() {
    while (first[InUse] >= 0) FreeVolatileBlock_Z(u32(first[InUse]));
}

void VolatileMgr_Z::SetState(s32 index, State state) {
    Block& block = blocks[index];
    if (block.state == state) return;
    // A new block is on no list yet, and `first` has no element for state -1.
    if (block.state != New) {
        if (block.previous >= 0)
            blocks[block.previous].next = block.next;
        else
            first[block.state] = block.next;
        if (block.next >= 0) blocks[block.next].previous = block.previous;
    }
    block.state = state;
    block.previous = block.next = -1;
    if (state == New) return;
    block.next = s16(first[state]);
    if (block.next >= 0) blocks[block.next].previous = s16(index);
    first[state] = index;
}

void VolatileMgr_Z::UpdateVolatileBlocks(f32 dt) {
    // A frame adds at most this many seconds to a block's age, so that one long frame doesn't free new blocks.
    constexpr f32 LongestStep = 0.05f;
    dt = std::min(dt, LongestStep);
    for (s32 i = first[InUse], next; i >= 0; i = next) {
        Block& block = blocks[i];
        // Read before the block can be freed: SetState then relinks it, and its `next` would lead
        // into the free list.
        next = block.next;
        block.age += dt;
        if (block.age > block.lifetime) FreeVolatileBlock_Z(u32(i));
    }
}

void VolatileMgr_Z::FreeVolatileBlock_Z(u32 index) {
    if (index >= u32(blocks.GetSize())) return;
    Block& block = blocks[s32(index)];
    Z_Free(block.memory);
    block.memory = nullptr;
    block.generation = block.generation == 0xFFFF ? 1 : block.generation + 1;
    SetState(s32(index), Free);
}
