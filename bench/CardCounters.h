/// What a benchmark asked of the graphics card, as counters for each frame.
#pragma once

#include "graphics.h"
#include <benchmark/benchmark.h>

class CardCounters {
public:
    /// Counts from here on.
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
