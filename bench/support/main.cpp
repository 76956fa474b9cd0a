// Google Benchmark's options, and --window: the frames of FrameMeter are then shown in a window.
#include "FrameMeter.h"
#include "video_output.h"
#include <cstdio>
#include <string_view>

int main(int argc, char** argv) {
    benchmark::Initialize(&argc, argv);
    inAWindow = argc == 2 && argv[1] == std::string_view("--window");
    if (!inAWindow && benchmark::ReportUnrecognizedArguments(argc, argv)) return 1;

    // The plays take the output that is open, although they ask for none.
    if (const std::string problem = inAWindow ? openVideo("Benchmarks") : ""; !problem.empty()) {
        std::fprintf(stderr, "%s\n", problem.c_str());
        return 1;
    }
    benchmark::RunSpecifiedBenchmarks();
    benchmark::Shutdown();
}
