/// The engine's heap, for as long as this object exists. Memory that is still allocated at its end fails the test. Make
/// it the first field of a fixture, so that all others free their memory before the heap ends:
///     struct PathTest : testing::Test { TestHeap heap; ... };
#pragma once

#include "Memory_Z.h"

class TestHeap {
public:
    static constexpr u32 DefaultSize = 8 << 20;
    explicit TestHeap(u32 size = DefaultSize);
    ~TestHeap();
    TestHeap(const TestHeap&) = delete;
    TestHeap& operator=(const TestHeap&) = delete;

private:
    void* region;
};
