/// Finds the nodes in a square of a level, which has 5,000 nodes on 500 by 500 units. The number in a benchmark's name
/// is the side of the square: as large as a character's step, a room or a view. For comparison: every node is tested.
#include "BareEngine.h"
#include "Records.h"
#include "SeadHandle_Z.h"
#include "WorldWriter.h"
#include <benchmark/benchmark.h>
#include <random>
#include <vector>

namespace {
constexpr s32 NbNodes = 5'000, MaxFound = 4'096;
constexpr f32 Size = 500;

struct Level : BareEngine {
    SeadHandle_Z grid;
    std::vector<Node_Z*> nodes;
    std::mt19937 random{1};

    Level() {
        LoadRecord(grid, GridWriter{.min = {0, 0}, .max = {Size, Size}, .across = 100, .along = 100});
        for (s32 i = 0; i < NbNodes; ++i) {
            Node_ZHdl handle(gData.ClassMgr->CreateNewHandle(new Node_Z, Name_Z("NODE"), -1, 0));
            nodes.push_back(handle.Get());
            Place(*handle.Get());
        }
    }
    ~Level() { DeleteObjects(); } // before their grid is gone
    Vec2f Somewhere() {
        std::uniform_real_distribution<f32> place(0, Size);
        return {place(random), place(random)};
    }
    void Place(Node_Z& node) {
        const Vec2f p = Somewhere();
        node.SetWorldSphere({{p.x, 0, p.y}, 1});
        grid.Ref(&node, node.GetCollisionPlace());
    }
};
} // namespace

static void WorldGridQuery(benchmark::State& state) {
    Level level;
    const Vec2f side(f32(state.range(0)), f32(state.range(0)));
    s64 found = 0;
    for (auto _ : state) {
        LocalZone_Z<MaxFound> zone(NodeFlag::Collides, NodeFlag::Hidden);
        const Vec2f corner = level.Somewhere();
        zone.ValidZone(level.grid, corner, corner + side);
        for (const SeadZoneData_Z& near : zone) found += near.inside;
    }
    state.counters["found"] = benchmark::Counter(double(found), benchmark::Counter::kAvgIterations);
}
BENCHMARK(WorldGridQuery)->Arg(2)->Arg(20)->Arg(100);

static void EveryNode(benchmark::State& state) {
    Level level;
    const f32 side = f32(state.range(0)), radius = side * 0.70710677f;
    s64 found = 0;
    for (auto _ : state) {
        const Vec2f centre = level.Somewhere() + Vec2f(side, side) * 0.5f;
        for (const Node_Z* node : level.nodes) {
            if (!node->HasFlag(NodeFlag::Collides) || node->HasFlag(NodeFlag::Hidden)) continue;
            const Sphere_Z& sphere = node->GetWorldSphere();
            const f32 x = sphere.Centre.x - centre.x, z = sphere.Centre.z - centre.y, reach = sphere.Radius + radius;
            found += x * x + z * z < reach * reach;
        }
    }
    state.counters["found"] = benchmark::Counter(double(found), benchmark::Counter::kAvgIterations);
}
BENCHMARK(EveryNode)->Arg(2)->Arg(20)->Arg(100);

/// Moves a node to other cells each time.
static void WorldGridMove(benchmark::State& state) {
    Level level;
    for (auto _ : state) level.Place(*level.nodes[0]);
}
BENCHMARK(WorldGridMove);
