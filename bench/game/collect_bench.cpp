#include "Game_Z.h"
#include "Hero.h"
#include "IT_COLLECT_G.h"
#include "SampleDisc.h"
#include "World_Z.h"
#include <benchmark/benchmark.h>

/// A whole frame in the attic with additional collectables. The numbers in the benchmark's name are how many there are,
/// and their height. At height 1, Nib sees many of them under the roof; at 9, they are far away. The difference from
/// the run without any is what the collectables cost.
static void Collectables(benchmark::State& state) {
    constexpr s32 InARow = 25;
    LevelPlay play("ATTIC");
    Hero nib(play);
    Game_Z& game = *nib.Agent().GetGame().Get();
    Node_Z& model = *FindNode("GLOW1");
    for (s32 i = 0; i < state.range(0); ++i) {
        const Node_ZHdl copy = model.Clone(true);
        model.GetParent()->AddSon(copy, false);
        copy.Get()->SetFromWorldTrans(
            {-3.6f + 0.3f * f32(i % InARow), f32(state.range(1)), -3.6f + 0.36f * f32(i / InARow)});
        copy.Get()->Update();
        game.CreateAgentForNode(copy.Get());
        copy.Get()->GetAgent().Get()->RegisterWithGame(Game_ZHdl(game.GetHandle()));
    }
    play.Seconds(1);
    for (auto _ : state) play.Frame();
    state.counters["collectables"] = IT_COLLECT_G::instances.GetSize();
}
BENCHMARK(Collectables)->Args({0, 1})->Args({500, 1})->Args({500, 9})->Unit(benchmark::kMicrosecond);
