#include "Game_Z.h"
#include "Hero.h"
#include "IT_COLLECT_G.h"
#include "SampleDisc.h"
#include "World_Z.h"
#include <benchmark/benchmark.h>

/// A whole frame of the attic with so many more collectables, spread under its roof where Nib can't take them. No
/// pixels are filled: the difference between the two runs is what they cost the program.
static void Collectables(benchmark::State& state) {
    constexpr s32 InARow = 25;
    LevelPlay play("ATTIC");
    Hero nib(play);
    Game_Z& game = *nib.Agent().GetGame().Get();
    Node_Z& model = *FindNode("GLOW1");
    for (s32 i = 0; i < state.range(0); ++i) {
        const Node_ZHdl copy = model.Clone(true);
        model.GetParent()->AddSon(copy, false, true);
        copy.Get()->SetFromWorldTrans({-3.6f + 0.3f * f32(i % InARow), 0.8f, -3.6f + 0.36f * f32(i / InARow)});
        copy.Get()->Update();
        game.CreateAgentForNode(copy.Get());
        copy.Get()->GetAgent().Get()->RegisterWithGame(Game_ZHdl(game.GetHandle()));
    }
    play.Seconds(1);
    for (auto _ : state) play.Frame();
    state.counters["collectables"] = IT_COLLECT_G::instances.GetSize();
}
BENCHMARK(Collectables)->Arg(0)->Arg(500)->Unit(benchmark::kMicrosecond);
