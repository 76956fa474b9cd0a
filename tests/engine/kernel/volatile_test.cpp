/*
 * Blocks move from the free list to the list in use, age with each update, and give up their
 * memory once their lifetime has passed.
 */
#include "TestHeap.h"
#include "VolatileMgr_Z.h"
#include <gtest/gtest.h>

TEST(VolatileBlocks, AgeWithTheFramesAndFreeThemselves) {
    TestHeap heap;
    VolatileMgr_Z pool;
    auto take = [&](f32 lifetime) {
        s32 index = pool.GetFirst(VolatileMgr_Z::Free);
        auto& block = pool.GetBlock(index);
        block.memory = Z_Alloc(100);
        block.lifetime = lifetime;
        block.age = 0;
        pool.SetState(index, VolatileMgr_Z::InUse);
        return index;
    };
    s32 brief = take(0.12f), lasting = take(10), other = take(0.12f);
    EXPECT_EQ(brief, VolatileMgr_Z::NbBlocks - 1);
    // The generation wraps to 1 and skips 0.
    pool.GetBlock(brief).generation = 0xFFFF;

    // The ages after the three updates are 0.05, 0.10 and 0.15, so a lifetime of 0.12 ends with
    // the third.
    pool.UpdateVolatileBlocks(1.0f); // a long frame counts as 0.05 seconds
    pool.UpdateVolatileBlocks(0.05f);
    EXPECT_NE(pool.GetBlock(brief).memory, nullptr);
    pool.UpdateVolatileBlocks(0.05f);
    EXPECT_EQ(pool.GetBlock(brief).memory, nullptr);
    EXPECT_EQ(pool.GetBlock(brief).generation, 1u);
    EXPECT_EQ(pool.GetBlock(other).generation, 2u);
    EXPECT_EQ(pool.GetFirst(VolatileMgr_Z::InUse), lasting);
    pool.FreeVolatileBlock_Z(VolatileMgr_Z::NbBlocks); // an unknown block is ignored
}
