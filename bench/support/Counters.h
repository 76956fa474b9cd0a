/// Counters for what a benchmark does with the graphics card and with the heap. They count from the point where they
/// are declared. The results are per iteration.
#pragma once

#include "Memory_Z.h"
#include "graphics.h"
#include <benchmark/benchmark.h>

class CardCounters {
public:
    explicit CardCounters(benchmark::State& state) : state(state) {}
    ~CardCounters() {
        Show("draws", &GraphicsCounts::drawCalls);
        Show("state changes", &GraphicsCounts::stateChanges);
        Show("textures", &GraphicsCounts::textureChanges);
        Show("converted vertices", &GraphicsCounts::convertedVertices);
    }

private:
    void Show(const char* name, u64 GraphicsCounts::*count) {
        const double total = double(graphicsCounts().*count - before.*count);
        state.counters[name] = benchmark::Counter(total, benchmark::Counter::kAvgIterations);
    }
    benchmark::State& state;
    const GraphicsCounts before = graphicsCounts();
};

class Allocations {
public:
    explicit Allocations(benchmark::State& state) : state(state) {}
    ~Allocations() {
        const double total = double(MemManager.GetFrameNbAlloc() - before);
        state.counters["allocations"] = benchmark::Counter(total, benchmark::Counter::kAvgIterations);
    }

private:
    benchmark::State& state;
    const s32 before = MemManager.GetFrameNbAlloc();
};
