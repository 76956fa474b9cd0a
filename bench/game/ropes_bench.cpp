#include "Ropes.h"
#include "Ropes_G.h"
#include "SampleDisc.h"
#include <benchmark/benchmark.h>

/// Hangs `count` slack ropes, 2 units long, in rows of five. The first row is in the middle of the attic.
static void HangRopes(s64 count) {
    for (s32 i = 0; i < count; ++i)
        AddRope("ROPE" + std::to_string(i), {f32(i % 5) * 3 - 6, 1, f32(i / 5) * 2},
                {.through = {{-1, 0, 0}, {1, 0, 0}}, .sag = 0.1f}, "EQUILIBRE;RIGIDITE 0.5;TEXTURE TWINE");
}

/// What ropes cost in a frame in which Nib jumps and tries to catch one: all ropes are updated, and the nearest one to
/// the path of his jump is searched for. Nothing is drawn.
static void RopesSwingAndAreSought(benchmark::State& state) {
    LevelPlay play("ATTIC");
    HangRopes(state.range(0));
    Ropes_G& ropes = Ropes();
    Vec3f path[10], hit;
    for (s32 i = 0; i < 10; ++i) path[i] = {0, 0.9f, 0.1f * f32(i - 5)};
    for (auto _ : state) {
        ropes.Update(0.04f);
        benchmark::DoNotOptimize(
            ropes.GetNearestRopeFromArrayPos(path, &VEC3F_FRONT, 0.38f, ROPE_TYPE::Balance, hit, true));
    }
}
BENCHMARK(RopesSwingAndAreSought)->Arg(0)->Arg(50)->Unit(benchmark::kMicrosecond);

/// A whole frame with most of the ropes in view.
static void FrameWithRopes(benchmark::State& state) {
    LevelPlay play("ATTIC");
    const Hero nib(play);
    HangRopes(state.range(0));
    for (auto _ : state) play.Frame();
}
BENCHMARK(FrameWithRopes)->Arg(0)->Arg(50)->Unit(benchmark::kMicrosecond);
