#include "Console_Z.h"
#include "GameLogicAgent_G.h"
#include "Program_Z.h"
#include "ScriptManager_G.h"
#include "host_settings.h"
#include <benchmark/benchmark.h>
#include <filesystem>

/// The frames that pass until a level is activated; 0 when it never is.
static s32 PlayUntilActivated(const char* level) {
    constexpr s32 MostFrames = 500;
    if (!RunLine("PlayLevel %s", level)) return 0;
    for (s32 frames = 1; frames < MostFrames; ++frames) {
        _CoreMainLoop();
        EndFrame();
        if (const GameLogicAgent_G* logic = ScriptMgr().GetGameLogicAgent(); logic && logic->IsActivated())
            return frames;
    }
    return 0;
}

/// From PlayLevel to a level's first frame: our own time, and beside it what the player waits because the console runs
/// one line a frame.
static void LevelStart(benchmark::State& state, const char* level) {
    constexpr s32 StartUpFrames = 100;
    constexpr double MillisecondsAFrame = 40;
    HostSettings& settings = hostSettings();
    settings.disc = SAMPLE_DISC;
    settings.userFolder = std::filesystem::temp_directory_path() / "attic-level-start";
    settings.headless = true;
    std::filesystem::create_directories(settings.userFolder);
    InitProgram();
    ProgramStart();
    for (s32 frame = 0; frame < StartUpFrames; ++frame) {
        _CoreMainLoop();
        EndFrame();
    }

    s32 frames = 0;
    for (auto _ : state) frames = PlayUntilActivated(level);
    if (frames == 0) state.SkipWithError("the level didn't start");
    state.counters["frames"] = frames;
    state.counters["waited_ms"] = frames * MillisecondsAFrame;

    CloseProgram();
    ShutProgram();
    std::filesystem::remove_all(settings.userFolder);
}
BENCHMARK_CAPTURE(LevelStart, Attic, "ATTIC")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(LevelStart, Shed, "SHED")->Unit(benchmark::kMillisecond);
