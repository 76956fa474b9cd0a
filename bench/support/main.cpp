// Takes Google Benchmark's options and --window, which shows the frames of FrameMeter in a window.
#include "FrameMeter.h"
#include "video_output.h"
#include <cstdio>
#include <string_view>

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    inAWindow = argc == 2 && argv[1] == std::string_view("--window");
    if (!inAWindow && benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;

    // A `Play` doesn't show a window of its own, but it uses this one if it is open.
    if (const std::string problem = inAWindow ? openVideo("Benchmarks") : ""; !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 1;
    }
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
