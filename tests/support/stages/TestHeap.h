/// The engine's heap, for as long as this object exists. Memory that is still allocated at its end fails the test. Make
/// it the first field of a fixture, so that all others free their memory before the heap ends:
///     struct PathTest : testing::Test { TestHeap heap; ... };
#pragma once

#include "Memory_Z.h"
#include <vector>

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

/// Leaves the engine's heap only one free block of about `left` bytes, for as long as this object exists.
class FullHeap {
public:
    explicit FullHeap(u32 left = 0);
    ~FullHeap();
    FullHeap(const FullHeap&) = delete;
    FullHeap& operator=(const FullHeap&) = delete;

private:
    std::vector<void*> taken;
};
