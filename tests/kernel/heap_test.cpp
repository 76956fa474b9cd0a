#include "ExpectInvariant.h"
#include "Heap_Z.h"
#include "TestHeap.h"
#include <cstring>
#include <gtest/gtest.h>
#include <map>
#include <random>
#include <vector>

// Random work on the heap, beside a shadow copy of what every block must hold. The heap is small, so that it is full
// again and again: then blocks are resized in place and the index has no room to grow.
TEST(Heap, KeepsEveryBlockThroughALongRandomMix) {
    TestHeap heap(1 << 20);
    struct Block {
        u8* memory;
        u32 size;
        u8 fill;
    };
    std::vector<Block> blocks;
    std::mt19937 random(1);
    auto upTo = [&](u32 limit) { return random() % limit; };
    auto holds = [](const Block& block, u32 size) {
        for (u32 i = 0; i < size; ++i)
            if (block.memory[i] != block.fill) return false;
        return true;
    };

    s32 refused = 0;
    for (int step = 0; step < 200'000; ++step) {
        u32 size = upTo(8) ? upTo(200) : upTo(20'000);
        u32 align = 4u << upTo(8);
        u32 work = upTo(step / 10'000 % 2 ? 12 : 8); // the heap fills up and empties in turn
        if (work < 4) {
            Block block{static_cast<u8*>(work ? s_malloc(size, align) : s_malloc_end(size, align)), size, u8(step)};
            if (block.memory) {
                ASSERT_EQ(reinterpret_cast<uintptr_t>(block.memory) % align, 0u);
                std::memset(block.memory, block.fill, size);
                blocks.push_back(block);
            } else {
                ++refused;
            }
        } else if (!blocks.empty()) {
            Block& block = blocks[upTo(u32(blocks.size()))];
            if (work == 4) {
                if (void* moved = s_realloc(block.memory, size)) {
                    block.memory = static_cast<u8*>(moved);
                    ASSERT_TRUE(holds(block, std::min(size, block.size)));
                    block.size = size;
                    std::memset(block.memory, block.fill, size);
                } else {
                    ++refused;
                }
            } else {
                ASSERT_TRUE(holds(block, block.size));
                s_free(block.memory);
                block = blocks.back();
                blocks.pop_back();
            }
        }
        ASSERT_TRUE(step % 100 || s_VerifyMem()) << "after step " << step;
    }
    EXPECT_GT(refused, 0) << "the heap was never full";
    for (const Block& block : blocks) {
        EXPECT_TRUE(holds(block, block.size));
        s_free(block.memory);
    }
    EXPECT_EQ(s_GetNbFreeBlocks(), 1 + s_GetNbIndexBlocks());
}
