// Compares the engine's heap with the host's, for the same work: a level's worth of small and large blocks stays
// allocated while others come and go.
#include "Heap_Z.h"
#include <benchmark/benchmark.h>
#include <cstdlib>
#include <random>
#include <vector>

namespace {

struct EngineHeap {
    static constexpr u32 Size = 256 << 20;
    void* region = std::aligned_alloc(4096, Size);
    EngineHeap() { s_Init(region, Size); }
    ~EngineHeap() {
        s_Init(nullptr, 0);
        std::free(region);
    }
    void* Alloc(u32 size) { return s_malloc(size, 16); }
    void* Realloc(void* block, u32 size) { return s_realloc(block, size); }
    void Free(void* block) { s_free(block); }
};

struct HostHeap {
    void* Alloc(u32 size) { return std::malloc(size); }
    void* Realloc(void* block, u32 size) { return std::realloc(block, size); }
    void Free(void* block) { std::free(block); }
};

/// The sizes of the blocks: nine small objects for each array of a few kilobytes, and sometimes a texture.
std::vector<u32> Sizes() {
    std::mt19937 random(1);
    std::vector<u32> sizes(1 << 16);
    for (u32& size : sizes) {
        u32 kind = random() % 200;
        size = kind == 0 ? 65'536 : kind < 20 ? 256 + random() % 8192 : 16 + random() % 240;
    }
    return sizes;
}

/// One step frees one block at random and allocates another in its place.
template <class Heap>
void AllocAndFree(benchmark::State& state) {
    const std::vector<u32> sizes = Sizes();
    Heap heap;
    std::vector<void*> blocks(size_t(state.range(0)));
    size_t next = 0;
    auto alloc = [&] { return heap.Alloc(sizes[next++ % sizes.size()]); };
    for (void*& block : blocks) block = alloc();
    std::minstd_rand random;
    auto step = [&] {
        void*& block = blocks[random() % blocks.size()];
        heap.Free(block);
        block = alloc();
        benchmark::DoNotOptimize(block);
    };
    for (size_t i = 0; i < 4 * blocks.size(); ++i) step(); // until the heap is as fragmented as it gets
    for (auto _ : state) step();
    for (void* block : blocks) heap.Free(block);
}
BENCHMARK(AllocAndFree<EngineHeap>)->Arg(1'000)->Arg(10'000)->Arg(50'000);
BENCHMARK(AllocAndFree<HostHeap>)->Arg(1'000)->Arg(10'000)->Arg(50'000);

/// Many lists that grow side by side, as they do while a level loads.
template <class Heap>
void GrowLists(benchmark::State& state) {
    Heap heap;
    for (auto _ : state) {
        void* lists[64] = {};
        for (void*& list : lists) list = heap.Alloc(128);
        for (u32 size = 256; size <= 8192; size += 128)
            for (void*& list : lists) list = heap.Realloc(list, size);
        for (void* list : lists) heap.Free(list);
    }
}
BENCHMARK(GrowLists<EngineHeap>)->Unit(benchmark::kMicrosecond);
BENCHMARK(GrowLists<HostHeap>)->Unit(benchmark::kMicrosecond);

} // namespace
