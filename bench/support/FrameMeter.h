/// Measures every frame of a `Play` while the meter exists, and tells the benchmark how long a frame took on average.
///
/// The benchmark's time is that of the main thread. Without a window, the program prepares its frames, but nothing is
/// drawn, so this is the program's own time. With a window, `wall_ms` and `worst_ms` show whether the game keeps its
/// frame rate, and `all_threads_ms` what a software driver costs.
#pragma once

#include "Memory_Z.h"
#include "Play.h"
#include "graphics.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <ctime>

/// Whether the benchmarks were started with --window.
inline bool inAWindow = false;

class FrameMeter : Play::Watcher {
public:
    FrameMeter(benchmark::State& state, Play& play) : state(state), play(play) {
        // Let the driver prepare everything for this view before the measurement starts.
        play.SetDrawing(inAWindow);
        play.Frames(Play::FramesUntilShown);
        draws = graphicsCounts().drawCalls;
        play.watchers.push_back(this);
    }
    ~FrameMeter() override {
        std::erase(play.watchers, static_cast<Play::Watcher*>(this));
        for (auto _ : state) state.SetIterationTime(sum.mainThread / frames);
        state.counters["frames"] = frames;
        state.counters["draws"] = double(graphicsCounts().drawCalls - draws) / frames;
        state.counters["allocations"] = double(sum.allocations) / frames;
        state.counters["worst_ms"] = 1000 * worst;
        if (!inAWindow) return;
        state.counters["wall_ms"] = 1000 * sum.wall / frames;
        state.counters["all_threads_ms"] = 1000 * sum.allThreads / frames;
    }

    /// Makes a benchmark run once, and report the times that the meter measures. Pass this function to the benchmark's
    /// `Apply`.
    static void Once(benchmark::internal::Benchmark* benchmark) {
        benchmark->Iterations(1)->UseManualTime()->Unit(benchmark::kMillisecond);
    }

private:
    struct Reading {
        double mainThread = 0, allThreads = 0, wall = 0; ///< seconds
        s32 allocations = 0;
    };
    static double Seconds(clockid_t clock) {
        timespec time{};
        clock_gettime(clock, &time);
        return double(time.tv_sec) + 1e-9 * double(time.tv_nsec);
    }
    static Reading Read() {
        return {Seconds(CLOCK_THREAD_CPUTIME_ID), Seconds(CLOCK_PROCESS_CPUTIME_ID), Seconds(CLOCK_MONOTONIC),
                MemManager.GetFrameNbAlloc()};
    }

    void BeforeFrame() override { start = Read(); }
    void AfterFrame() override {
        const Reading end = Read();
        const double mainThread = end.mainThread - start.mainThread, wall = end.wall - start.wall;
        sum.mainThread += mainThread;
        sum.allThreads += end.allThreads - start.allThreads;
        sum.wall += wall;
        sum.allocations += end.allocations - start.allocations;
        worst = std::max(worst, inAWindow ? wall : mainThread);
        ++frames;
    }

    benchmark::State& state;
    Play& play;
    Reading start, sum;
    double worst = 0;
    u64 draws = 0;
    s32 frames = 0;
};
