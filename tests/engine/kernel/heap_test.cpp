/*
 * Checks the heap through its own s_ functions and through the Z_ calls and MemManager that sit on
 * top of it. A long random run compares the blocks with a record of their contents, and smaller
 * tests set up one layout each to examine placement, the list of free blocks, marks, ranges, peaks
 * and error reports. A test creates its TestHeap first and frees its blocks before that goes out
 * of scope. Many expected values depend on the heap's size and on the order of the allocations.
 */
#include "ExpectInvariant.h"
#include "Heap_Z.h"
#include "Invariant_Z.h"
#include "TestHeap.h"
#include <cstring>
#include <gtest/gtest.h>
#include <random>
#include <sanitizer/asan_interface.h>
#include <string>
#include <vector>

// Allocates, resizes and frees blocks at random, and remembers what each must hold. The heap is so small that it is
// often full: then blocks are resized in place, and the list of free blocks has no room to grow.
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
        // One block in eight may reach 20,000 bytes; the others stay below 200, and 0 is possible.
        u32 size = upTo(8) ? upTo(200) : upTo(20'000);
        // From 4 to 512, always a power of two.
        u32 align = 4u << upTo(8);
        // Below 4 allocates, 4 resizes and the rest frees. Out of 8 that is four allocations to
        // three frees, out of 12 it is four to seven.
        u32 work = upTo(step / 10'000 % 2 ? 12 : 8); // the heap fills up and empties in turn
        if (work < 4) {
            // The draw 0 takes the block from the end of the heap. The fill comes from the step,
            // so neighbours rarely hold the same byte and an overlap shows.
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
                    // Only the part that both sizes share must survive the move.
                    ASSERT_TRUE(holds(block, std::min(size, block.size)));
                    block.size = size;
                    std::memset(block.memory, block.fill, size);
                } else {
                    // The record stays unchanged, because a refused resize must leave the old
                    // block valid and intact.
                    ++refused;
                }
            } else {
                ASSERT_TRUE(holds(block, block.size));
                s_free(block.memory);
                // The last record fills the gap, which avoids shifting the others.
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
    // Free neighbours must have merged. Only the blocks that the heap uses for its own index may
    // still divide the free memory.
    EXPECT_EQ(s_GetNbFreeBlocks(), 1 + s_GetNbIndexBlocks());
}

TEST(Heap, TakesTheBestFitUnlessThatIsNearTheTop) {
    TestHeap heap(1 << 20);
    EXPECT_EQ(s_GetLargestFree(), (1u << 20) - 48);
    auto fence = [] { return s_malloc(16, 4); }; // keeps the holes apart
    std::vector<void*> rest;
    // The fences and the large block give four separate holes: 3000, 1000 and 1000 bytes low in
    // the heap, and 2000 bytes above the 900,000.
    void* loose = s_malloc(3000, 4);
    rest.push_back(fence());
    void* firstTight = s_malloc(1000, 4);
    rest.push_back(fence());
    void* secondTight = s_malloc(1000, 4);
    rest.push_back(fence());
    rest.push_back(s_malloc(900'000, 4));
    void* tightButHigh = s_malloc(2000, 4);
    rest.push_back(fence());
    for (void* hole : {loose, secondTight, firstTight, tightButHigh}) s_free(hole);

    rest.push_back(s_malloc(990, 4));
    EXPECT_EQ(rest.back(), firstTight) << "the lower of two that fit equally well";
    // The hole of 2000 would fit best but lies high, so the looser one of 3000 is taken.
    rest.push_back(s_malloc(1990, 4));
    EXPECT_EQ(rest.back(), loose) << "the top of the heap stays whole while a lower block fits";
    rest.push_back(s_malloc_end(100, 64));
    // The block ends less than 64 bytes below the top, which is the most that its alignment can
    // cost.
    EXPECT_GT(static_cast<u8*>(rest.back()) + 100 + 64, static_cast<u8*>(MemManager.GetHeapBase()) + (1 << 20));
    for (void* block : rest) s_free(block);
}

TEST(Heap, FindsHolesAgainThatItHadNoRoomToList) {
    TestHeap heap(100'000);
    std::vector<void*> blocks;
    while (void* block = s_malloc(40, 4)) blocks.push_back(block);
    // Makes many small holes in a full heap. The list of free blocks is too short for all of them, and has no room to
    // grow. Once the far end of the heap is free, the list can grow, and must contain every hole.
    constexpr size_t Holes = 100, Scattered = 2 * Holes;
    // The blocks with odd numbers stay allocated, so these holes can't merge.
    for (size_t i = 0; i < Scattered; i += 2) s_free(blocks[i]);
    EXPECT_LT(s_GetNbFreeBlocks(), s32(Holes));
    for (size_t i = Scattered; i < blocks.size(); ++i) s_free(blocks[i]);
    EXPECT_GE(s_GetNbFreeBlocks(), s32(Holes));
    EXPECT_TRUE(s_VerifyMem());
    for (size_t i = 1; i < Scattered; i += 2) s_free(blocks[i]);
}

TEST(Heap, FindsBlocksThatWereAllocatedSinceAMark) {
    TestHeap heap(100'000);
    void* old = Z_Alloc(50'000);
    void* rest = Z_Alloc(45'000); // no large free block is left
    s_MarkMem(1);
    void* blocks[] = {Z_Alloc(100), Z_Alloc(200), Z_Alloc(300)};
    Z_Free(blocks[1]);
    // Blocks 0 and 2 remain. The two older ones were allocated before the mark and don't count.
    EXPECT_EQ(s_ShowUnMarkedMem(), 2);
    EXPECT_TRUE(s_VerifyMem());

    for (void* block : {old, rest, blocks[0], blocks[2]}) Z_Free(block);
    EXPECT_EQ(s_GetNbAllocatedBlocks(), 0);
}

TEST(Heap, FindsTheBlocksThatTouchARange) {
    TestHeap heap(100'000);
    u8* blocks[3];
    for (u8*& block : blocks) block = static_cast<u8*>(Z_Alloc(1'000));
    EXPECT_EQ(MemManager.FindAllocNb(blocks[0] + 500, blocks[1] + 500), 2);
    EXPECT_EQ(MemManager.FindAllocNb(blocks[1] + 500, blocks[1] + 501), 1);
    char text[32] = "";
    // Indices count from 0 among the blocks that touch the range. Only one does, so index 1 leaves
    // the text empty.
    MemManager.FindAllocID(1, text, sizeof text, blocks[1] + 500, blocks[1] + 501);
    EXPECT_STREQ(text, "");
    MemManager.FindAllocID(0, text, sizeof text, blocks[1] + 500, blocks[1] + 501);
    // Compares only the first digits, so a size rounded up from 1000 to 1008 passes as well.
    EXPECT_TRUE(std::string(text).starts_with("| Size : 100")) << text;
    for (u8* block : blocks) Z_Free(block);
}

TEST(Heap, RecordsThePeakOfItsUseEveryTwoSeconds) {
    TestHeap heap(100'000);
    void* block = Z_Alloc(50'000);
    EXPECT_FALSE(MemManager.Update(1.5f));
    EXPECT_EQ(MemManager.GetMaxMemUsed(), 0u);
    // 1.5 and 1.0 seconds add up to more than two, so the use is recorded now, while the block
    // still exists.
    EXPECT_TRUE(MemManager.Update(1.0f));
    Z_Free(block);
    EXPECT_TRUE(MemManager.Update(2.5f));
    // The later record, made after the block was freed, must not lower the peak.
    EXPECT_GE(MemManager.GetMaxMemUsed(), 50'000u);
}

TEST(Heap, ReportsWhenItIsFull) {
    TestHeap heap(100'000);
    static std::string message;
    void* block = Z_Alloc(60'000);
    SetInvariantListener([](const char*, const char*, s32, const char* text) { message = text; });
    EXPECT_EQ(Z_Alloc(50'000, "Mesh"), nullptr);
    // Kilobytes are rounded down: 50,000 / 1024 is 48.8.
    EXPECT_EQ(message, "Not enough mem; alloc: 48kb \"Mesh\"");
    EXPECT_EQ(Z_Realloc(block, 0xFFFFFFFF), nullptr);
    EXPECT_EQ(message, "Not enough mem; re-alloc: 4194303kb");
    EXPECT_EQ(Z_AllocEnd(50'000), nullptr);
    // Put back before the last resize, which must succeed without a report. It also shows that the
    // refused resize left the block usable.
    SetInvariantListener(ReportInvariant);
    EXPECT_EQ(Z_Realloc(block, 90'000), block) << "grown in place";
    Z_Free(block);
}

TEST(Heap, RefusesToFreeABlockTwiceOrAForeignOne) {
    TestHeap heap;
    void* block = Z_Alloc(100);
    void* next = Z_Alloc(100);
    Z_Free(block);
    {
        ExpectInvariant refused;
        Z_Free(block);
        // A local variable, whose address never came from this heap.
        Z_Free(&heap);
        EXPECT_EQ(refused.Count(), 2);
    }
    EXPECT_TRUE(Z_Verify());
    Z_Free(next);
}

#ifdef __SANITIZE_ADDRESS__
TEST(Heap, EverythingAroundABlockIsPoisoned) {
    TestHeap heap;
    // With 13 bytes the block ends inside one of the sanitizer's units of eight, so the check just
    // past the end shows that the limit is exact to the byte.
    u8* block = static_cast<u8*>(Z_Alloc(13));
    EXPECT_FALSE(__asan_region_is_poisoned(block, 13));
    EXPECT_TRUE(__asan_address_is_poisoned(block - 1));
    EXPECT_TRUE(__asan_address_is_poisoned(block + 13));
    Z_Free(block);
    EXPECT_TRUE(__asan_address_is_poisoned(block));
}
#endif
