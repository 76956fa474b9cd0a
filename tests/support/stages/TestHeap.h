/// An engine heap for as long as it lives. What is still allocated at its end fails the test.
///     struct PathTest : testing::Test { TestHeap heap; ... };   // first, so that everything else is gone before it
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
