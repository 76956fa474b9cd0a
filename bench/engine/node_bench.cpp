/// What it costs in a frame to update the nodes of a level when 200 of them have moved. The numbers in a benchmark's
/// name are the size of the level, and whether all nodes have one parent (0) or are in rooms of 50 (1). For comparison:
/// the same tree when everything has moved.
#include "BareEngine.h"
#include "Node_Z.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <random>
#include <vector>

namespace {
constexpr s32 NbMoved = 200;

struct Level : BareEngine {
    Node_Z* root;
    std::vector<Node_Z*> nodes;

    Level(s32 size, bool inRooms) {
        root = Add(nullptr);
        Node_Z* parent = root;
        for (s32 i = 1; i < size; ++i) {
            if (inRooms && i % 50 == 1) parent = root;
            Node_Z* node = Add(parent);
            if (inRooms && i % 50 == 1) parent = node;
            nodes.push_back(node);
        }
        std::shuffle(nodes.begin(), nodes.end(), std::mt19937(1));
        root->Update();
    }

private:
    static Node_Z* Add(Node_Z* parent) {
        const Node_ZHdl node(gData.ClassMgr->CreateNewHandle(new Node_Z, Name_Z("NODE"), -1, 0));
        if (parent) parent->AddSon(node, false);
        return node.Get();
    }
};
} // namespace

static void UpdateWhatMoved(benchmark::State& state) {
    Level level(s32(state.range(0)), state.range(1) != 0);
    f32 height = 0;
    for (auto _ : state) {
        height += 0.01f;
        for (s32 i = 0; i < NbMoved; ++i) {
            level.nodes[i]->SetTranslation({0, height, 0});
            level.nodes[i]->Changed();
        }
        level.root->Update();
    }
    benchmark::DoNotOptimize(level.nodes[0]->GetWorldMatrix());
}
BENCHMARK(UpdateWhatMoved)->ArgsProduct({{1000, 5000, 13000}, {0, 1}})->Unit(benchmark::kMicrosecond);

static void UpdateEverything(benchmark::State& state) {
    Level level(s32(state.range(0)), state.range(1) != 0);
    for (auto _ : state) {
        level.root->Changed();
        level.root->Update();
    }
}
BENCHMARK(UpdateEverything)->ArgsProduct({{5000}, {0, 1}})->Unit(benchmark::kMicrosecond);
