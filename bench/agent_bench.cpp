/// What agents cost in a frame: 500 of them with three behaviours each, of which a few get a message, all of them, or
/// none. Beside it: 500 objects that are asked by a virtual function in every frame whether there is something to do.
#include "ABC_ScriptManager.h"
#include "Agent_Z.h"
#include "AnimationManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include <benchmark/benchmark.h>
#include <cstdlib>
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

// Sets up the managers in gData that the agents need, and takes them down again. The benchmark
// function may run several times in one process, so each Crowd must leave nothing behind for the
// next.
struct Crowd {
    std::vector<Worker*> workers;

    Crowd() {
        constexpr u32 HeapSize = 16 << 20;
        // The size, 16 MiB, is a multiple of the alignment, as aligned_alloc requires.
        MemManager.Init(heap = std::aligned_alloc(4096, HeapSize), HeapSize);
        gData.ClassMgr = new ClassManager_Z;
        gData.AnimMgr = new AnimationManager_Z;
        gData.ScriptMgr = new ABC_ScriptManager;
        RegisterAgents<Agent_Z, Worker>();
        for (s32 i = 0; i < NbAgents; ++i)
            workers.push_back(static_cast<Worker*>(gData.ScriptMgr->NewAgent("Worker").Get()));
    }
    ~Crowd() {
        // The agents go first, while ClassMgr still exists to delete them. Clearing gData then
        // drops the pointers to the deleted managers.
        for (Worker* worker : workers) gData.ClassMgr->DeleteHandle(worker->GetHandle());
        delete gData.ScriptMgr;
        delete gData.AnimMgr;
        delete gData.ClassMgr;
        gData = Globals();
        std::free(heap);
    }

private:
    void* heap;
};
} // namespace

static void AgentsInAFrame(benchmark::State& state) {
    Crowd crowd;
    const s32 nbWoken = s32(state.range(0));
    for (auto _ : state) {
        // Spreads the messages evenly over the crowd: for 50 of 500, the indices are 0, 10, 20 and
        // so on up to 490. For 0 the loop doesn't run, so nothing is divided by 0.
        for (s32 i = 0; i < nbWoken; ++i) crowd.workers[size_t(i * NbAgents / nbWoken)]->Receive(msg_second, {}, 0);
        gData.ScriptMgr->Update(1.0f / 60.0f);
    }
    state.SetItemsProcessed(state.iterations() * nbWoken);
}
BENCHMARK(AgentsInAFrame)->Arg(0)->Arg(50)->Arg(NbAgents);

static void AskEveryoneInAFrame(benchmark::State& state) {
    struct Asked {
        virtual ~Asked() = default;
        // As pending stays false, this adds 0 and the loop measures the asking alone.
        virtual void Update(f32) { done += pending; }
        bool pending = false;
        u32 done = 0;
    };
    std::vector<std::unique_ptr<Asked>> all;
    for (s32 i = 0; i < NbAgents; ++i) all.push_back(std::make_unique<Asked>());
    for (auto _ : state) {
        for (const auto& one : all) one->Update(1.0f / 60.0f);
        // Makes the compiler treat memory as read and written here, so that it can't drop the
        // stores to done or merge them across frames.
        benchmark::ClobberMemory();
    }
}
BENCHMARK(AskEveryoneInAFrame);
