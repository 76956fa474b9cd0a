#include "CardCounters.h"
#include "Hero.h"
#include "Memory_Z.h"
#include "SampleDisc.h"

template <class Frame>
static void MeasureFrames(benchmark::State& state, Frame frame) {
    const CardCounters card(state);
    s32 allocations = 0;
    for (auto _ : state) {
        // The heap's count begins anew every two seconds.
        const s32 before = MemManager.GetFrameNbAlloc();
        frame();
        allocations += Max(MemManager.GetFrameNbAlloc() - before, 0);
    }
    state.counters["allocations"] = benchmark::Counter(allocations, benchmark::Counter::kAvgIterations);
}

/// A whole frame of the attic while Nib runs in a ring, with camera, HUD and sound. All is drawn, but the graphics card
/// is given no pixels to fill: this is the program's own time. Meshes that come back from auxiliary RAM, as they come
/// into view or reach, are all that should allocate.
static void NibRuns(benchmark::State& state) {
    LevelPlay play("ATTIC");
    Hero nib(play);
    const Vec3f middle = {0, 0, -0.6f}; // clear of the note, whose text would pause the game
    const auto frame = [&] {
        Vec3f out = nib.Position() - middle;
        const f32 tooFar = out.HGetNorm() - 1;
        out.CHNormalize();
        nib.Steer((VEC3F_UP ^ out) - out * tooFar);
        play.Frame();
    };
    // A few rounds, in which he sees everything once.
    for (s32 i = 0; i < Play::FramesIn(10); ++i) frame();

    MeasureFrames(state, frame);
    if (nib.GetState() != State::RUN) state.SkipWithError("Nib doesn't run");
}
BENCHMARK(NibRuns)->Unit(benchmark::kMicrosecond);

/// The same while he stands where he sees the most of a level, and nothing harms him.
static void NibLooks(benchmark::State& state, const char* level, const Vec3f& place, const Vec3f& front) {
    LevelPlay play(level);
    Hero nib(play);
    nib.PutAt(place, front);
    play.Seconds(6);
    MeasureFrames(state, [&] { play.Frame(); });
    if (!nib.Stands()()) state.SkipWithError("Nib doesn't stand");
}
BENCHMARK_CAPTURE(NibLooks, attic, "ATTIC", {0, 0, -2.6f}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(NibLooks, shed, "SHED", {0, 0, -2}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(NibLooks, gutter, "GUTTER", {0, 0, -1}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(NibLooks, study, "STUDY", {6, 0, 0.5f}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(NibLooks, garden, "GARDEN", {0.5f, 0, 0.5f}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(NibLooks, drain, "DRAIN", {-0.3f, 0.1f, -3.8f}, VEC3F_FRONT)->Unit(benchmark::kMicrosecond);
