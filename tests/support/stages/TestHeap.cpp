#include "TestHeap.h"
#include <cstdlib>
#include <gtest/gtest.h>

TestHeap::TestHeap(u32 size) : region(std::aligned_alloc(4096, (size + 4095) & ~4095u)) {
    MemManager.Init(region, size);
}

TestHeap::~TestHeap() {
    EXPECT_TRUE(Z_Verify()) << "the heap is damaged";
    MemManager.Shut(); // reports what leaked
    std::free(region);
}
