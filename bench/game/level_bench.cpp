#include "GameLogicAgent_G.h"
#include "SampleDisc.h"
#include "ScriptManager_G.h"
#include "ScriptPlay.h"
#include <benchmark/benchmark.h>

/// Measures the program's own time from PlayLevel to the level's first frame. The player waits longer (`waited_ms`),
/// because the command console usually runs only one line per frame.
static void LevelStart(benchmark::State& state, const char* level) {
    LevelPlay play(level);
    const auto isActivated = [] {
        const GameLogicAgent_G* logic = ScriptMgr().GetGameLogicAgent();
        return logic && logic->IsActivated();
    };
    double frames = 0;
    for (auto _ : state) {
        const u32 first = gData.FrameCount;
        if (!play.Run(std::string("PlayLevel ") + level) || !play.Frame() || !play.Until(isActivated))
            state.SkipWithError("the level didn't start");
        frames += gData.FrameCount - first;
        state.PauseTiming();
        play.UntilIn(level);
        state.ResumeTiming();
    }
    frames /= double(state.iterations());
    state.counters["frames"] = frames;
    state.counters["waited_ms"] = 1000 * frames / Play::FramesIn(1);
}
BENCHMARK_CAPTURE(LevelStart, attic, "ATTIC")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LevelStart, garden, "GARDEN")->Unit(benchmark::kMillisecond);

/// A frame of the main loop with nothing to show: what every frame costs before the game does anything.
static void EmptyFrame(benchmark::State& state) {
    ScriptPlay play;
    for (auto _ : state) play.Frame();
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);
