/// What a handle costs, compared with a plain pointer: 100,000 living objects are visited, in the order of their
/// creation (0) or in a random one (1), and one field of each is read.
#include "BareEngine.h"
#include <algorithm>
#include <benchmark/benchmark.h>
#include <random>
#include <vector>

namespace {
constexpr s32 NbObjects = 100'000;

struct Crowd : BareEngine {
    struct Person : BaseObject_Z {
        u32 age = 1;
    };
    std::vector<Handle_Z<Person>> handles;
    std::vector<Person*> pointers;

    explicit Crowd(bool shuffled) {
        for (s32 i = 0; i < NbObjects; ++i)
            handles.emplace_back(gData.ClassMgr->CreateNewHandle(new Person, Name_Z("PERSON"), -1, 0));
        if (shuffled) std::shuffle(handles.begin(), handles.end(), std::mt19937(1));
        for (const auto& handle : handles) pointers.push_back(handle.Get());
    }
};
} // namespace

static void HandleGetPtr(benchmark::State& state) {
    Crowd crowd(state.range(0));
    for (auto _ : state) {
        u32 sum = 0;
        for (const auto& handle : crowd.handles)
            if (const Crowd::Person* person = handle.Get()) sum += person->age;
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * NbObjects);
}
BENCHMARK(HandleGetPtr)->Arg(0)->Arg(1);

static void PlainPointer(benchmark::State& state) {
    Crowd crowd(state.range(0));
    for (auto _ : state) {
        u32 sum = 0;
        for (const Crowd::Person* person : crowd.pointers)
            if (person) sum += person->age;
        benchmark::DoNotOptimize(sum);
    }
    state.SetItemsProcessed(state.iterations() * NbObjects);
}
BENCHMARK(PlainPointer)->Arg(0)->Arg(1);
