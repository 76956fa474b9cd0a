/// What 500 agents with three behaviours each cost in a frame, when none, some or all of them get a message. For
/// comparison: 500 objects whose virtual function is called in every frame to see whether there is something to do.
#include "Agent_Z.h"
#include "BareEngine.h"
#include <benchmark/benchmark.h>
#include <memory>
#include <vector>

namespace {
constexpr s32 NbAgents = 500;
enum BenchMessage : s32 { msg_first = 100, msg_second, msg_third };

class Worker : public Agent_Z {
    AGENT_Z(Worker, Agent_Z, &Worker::First, &Worker::Second, &Worker::Third);

public:
    u32 done = 0;
    virtual void First() { done += Message(msg_first); }
    virtual void Second() { done += Message(msg_second); }
    virtual void Third() { done += Message(msg_third); }
};

struct Crowd : BareEngine {
    std::vector<Worker*> workers;

    Crowd() {
        RegisterAgents<Agent_Z, Worker>();
        for (s32 i = 0; i < NbAgents; ++i)
            workers.push_back(static_cast<Worker*>(gData.ScriptMgr->NewAgent("Worker").Get()));
    }
};
} // namespace

static void AgentsInAFrame(benchmark::State& state) {
    Crowd crowd;
    const s32 nbWoken = s32(state.range(0));
    for (auto _ : state) {
        for (s32 i = 0; i < nbWoken; ++i) crowd.workers[size_t(i * NbAgents / nbWoken)]->Receive(msg_second, {}, 0);
        gData.ScriptMgr->Update(1.0f / 60.0f);
    }
    state.SetItemsProcessed(state.iterations() * nbWoken);
}
BENCHMARK(AgentsInAFrame)->Arg(0)->Arg(50)->Arg(NbAgents);

static void AskEveryoneInAFrame(benchmark::State& state) {
    struct Asked {
        virtual ~Asked() = default;
        virtual void Update(f32) { done += pending; }
        bool pending = false;
        u32 done = 0;
    };
    std::vector<std::unique_ptr<Asked>> all;
    for (s32 i = 0; i < NbAgents; ++i) all.push_back(std::make_unique<Asked>());
    for (auto _ : state) {
        for (const auto& one : all) one->Update(1.0f / 60.0f);
        benchmark::ClobberMemory();
    }
}
BENCHMARK(AskEveryoneInAFrame);
