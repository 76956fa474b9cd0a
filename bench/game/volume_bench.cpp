#include "Game_Z.h"
#include "Hero.h"
#include "SampleDisc.h"
#include <benchmark/benchmark.h>

/// A whole frame on the roof while Nib runs to and fro among a number of additional volumes: fires, lights, effects and
/// camera zones, half a unit apart. Those that hurt hang above his head. The difference from the run with none is what
/// they cost.
static void AmongVolumes(benchmark::State& state) {
    constexpr const char* Kinds[] = {"HEAT", "HOT", "RUSTLE", "ALLEY"};
    LevelPlay play("GUTTER");
    Hero nib(play);
    const Vec3f start = nib.Position();
    const s32 count = s32(state.range(0)), side = s32(std::ceil(std::sqrt(f32(count))));
    for (s32 i = 0; i < count; ++i) {
        const Node_ZHdl copy = FindNode(Kinds[i % 4])->Clone(true);
        FindNode("SUB_ROOT")->AddSon(copy, false);
        const Vec3f cell = {f32(i % side - side / 2), i % 4 ? 0.0f : 1.0f, f32(i / side - side / 2)};
        copy.Get()->SetTranslation(start + cell * 0.5f);
        copy.Get()->Changed();
        nib.Agent().GetGame().Get()->InitAgent(copy.Get());
    }

    f32 way = 1;
    for (auto _ : state) {
        if ((nib.Position().x - start.x) * way > 1) way = -way;
        nib.Steer({way, 0, 0});
        play.Frame();
    }
}
BENCHMARK(AmongVolumes)->Arg(0)->Arg(200)->Arg(800)->Unit(benchmark::kMicrosecond);
