// These changes were tried, but hardly save time with a crowd:
// - a finer grid for finding nearby things: cells one unit wide change nothing, cells half as wide are slower;
// - smaller vertex buffers;
// - letting figures share a pose: only 4 of 128 can;
// - skipping figures that are entirely out of view: only 2 of 216 are;
// - `-O3`: saves 8 %.
#include "ClassManager_Z.h"
#include "EnemyGenerator_G.h"
#include "Groups.h"
#include "SampleDisc.h"
#include "TextWriter.h"
#include "UserDefine_Z.h"
#include <benchmark/benchmark.h>

/// Places `count` copies of a node of the level in a square of this width.
static std::vector<Node_ZHdl> Scatter(const char* original, s32 count, const Vec3f& middle, f32 width) {
    const s32 side = s32(std::ceil(std::sqrt(f32(count))));
    std::vector<Node_ZHdl> copies;
    for (s32 i = 0; i < count; ++i) {
        Node_Z& copy = *copies.emplace_back(FindNode(original)->Clone(true)).Get();
        FindNode("SUB_ROOT")->AddSon(copies.back(), false);
        copy.SetTranslation(middle +
                            Vec3f(f32(i % side - side / 2), 0, f32(i / side - side / 2)) * (width / f32(side)));
        copy.Changed();
        copy.Update();
    }
    return copies;
}

/// A whole frame in the garden while Nib is among moths, earwigs and volumes. The moths patrol and chase him. The
/// number in the benchmark's name is how many moths there are. There are four times as many earwigs, and as many
/// volumes as earwigs. The difference from the run with one moth is what they all cost, including animation, but
/// without the graphics driver.
static void AmongACrowd(benchmark::State& state) {
    const s32 count = s32(state.range(0));
    LevelPlay play("GARDEN");
    Hero nib(play);
    const Vec3f place = Place("EARWIGS").Where() + VEC3F_BACK * 1.2f;
    Regroup("EARWIGS", "SwarmMeanGroupTriggerZone_G", "FIRST_EARWIG", {f32(4 * count)}, {2, 1, 1.5f});
    for (const Node_ZHdl& volume : Scatter("EARWIGS_BRICK", 4 * count, place, 4))
        nib.Agent().GetGame().Get()->InitAgent(volume.Get());

    const Handle_Z<UserDefine_Z> text(gData.ClassMgr->NewObject("UserDefine_Z"));
    LoadRecord(*text.Get(), TextWriter{"ROUND 0.3 0.5;CHASE;SEE_DIST 1;NEAR_ATTACK 0;FORCED;"});
    for (const Node_ZHdl& dummy : Scatter("Plot1", count, place + VEC3F_LEFT * 0.7f, 2.5f)) {
        dummy.Get()->SetUserDefine(text.Get());
        EnemyGenerator()->CreateDummy(1, dummy, Name_Z("MOTH"));
    }
    nib.PutAt(place);
    play.Seconds(2);

    for (auto _ : state) play.Frame();
    state.counters["enemies"] = double(std::ranges::count_if(Creatures_G::instances, &Creatures_G::IsEnemy));
}
// At most 100 moths: with 200, the nodes and bones would need more matrices than a level has.
BENCHMARK(AmongACrowd)->Arg(1)->Arg(25)->Arg(50)->Arg(100)->Unit(benchmark::kMicrosecond);
