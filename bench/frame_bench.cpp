#include "Program_Z.h"
#include "host_settings.h"
#include <benchmark/benchmark.h>
#include <filesystem>
#include <fstream>

/// One frame of the main loop with nothing to show: what every frame pays before the game does anything.
static void EmptyFrame(benchmark::State& state) {
    const std::filesystem::path disc = std::filesystem::temp_directory_path() / "attic-empty-disc";
    std::filesystem::create_directories(disc);
    std::ofstream(disc / "USER.TSC") << "// nothing\n";
    HostSettings& settings = hostSettings();
    settings.disc = settings.userFolder = disc;
    settings.headless = true;

    InitProgram();
    ProgramStart();
    for (auto _ : state) {
        _CoreMainLoop();
        EndFrame();
    }
    CloseProgram();
    ShutProgram();
    std::filesystem::remove_all(disc);
}
BENCHMARK(EmptyFrame)->Unit(benchmark::kMicrosecond);
