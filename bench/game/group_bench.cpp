#include "Groups.h"
#include "SampleDisc.h"
#include <benchmark/benchmark.h>

/// A whole frame in the garden while Nib looks at a number of earwigs. All are in view, and they keep away from each
/// other. The difference from the run with one earwig is what they cost, including animation, but without the graphics
/// driver.
static void AmongSwarm(benchmark::State& state) {
    LevelPlay play("GARDEN");
    Hero nib(play);
    const auto& members =
        Regroup("EARWIGS", "SwarmMeanGroupTriggerZone_G", "FIRST_EARWIG", {f32(state.range(0))}, {2, 1, 1.5f})
            .GetMembers();
    nib.PutAt(Place("EARWIGS") + VEC3F_BACK * 1.2f);
    play.Seconds(2);

    for (auto _ : state) play.Frame();
    state.counters["moving"] =
        double(std::ranges::count_if(members, [](const auto& member) { return member.Get()->GetMover()->IsActive(); }));
}
BENCHMARK(AmongSwarm)->Arg(1)->Arg(200)->Arg(800)->Unit(benchmark::kMicrosecond);
