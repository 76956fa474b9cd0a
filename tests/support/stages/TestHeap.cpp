/*
 * Lends the engine's memory manager a region from the system, and can use it up to make memory
 * scarce.
 */
#include "TestHeap.h"
#include <cstdlib>
#include <gtest/gtest.h>

// aligned_alloc wants a multiple of 4096, so 5000 becomes 8192, but the manager is told 5000.
TestHeap::TestHeap(u32 size) : region(std::aligned_alloc(4096, (size + 4095) & ~4095u)) {
    MemManager.Init(region, size);
}

TestHeap::~TestHeap() {
    EXPECT_TRUE(Z_Verify()) << "the heap is damaged";
    MemManager.Shut(); // reports what leaked
    std::free(region);
}

FullHeap::FullHeap(u32 left) {
    void* room = left > 0 ? Z_Alloc(left) : nullptr;
    for (u32 size = MemManager.GetHeapSize(); size > 0; size /= 2)
        while (void* block = size <= MemManager.GetLargestFree() ? Z_AllocEnd(size) : nullptr) taken.push_back(block);
    // Freed last, or the loop would have taken this room too.
    Z_Free(room);
}

FullHeap::~FullHeap() {
    for (void* block : taken) Z_Free(block);
}
