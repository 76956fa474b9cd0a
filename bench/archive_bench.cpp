/// Loading an archive of 20 MB with 5,000 resources, each linked to two others, through the file service and the frame
/// loop. Beside it: the same file read in one piece, and each part copied to memory of its own.
///
/// Shares of a load in milliseconds: `disc` waiting for blocks, `create` making resources from them, `passes` resolving
/// links and ending the load.
#include "ABC_ScriptManager.h"
#include "ArchiveWriter.h"
#include "ClassManager_Z.h"
#include "Console_Z.h"
#include "Globals_Z.h"
#include "Manipulator_Z.h"
#include "Renderer_Z.h"
#include "ResourceObject_Z.h"
#include "StreamManager_Z.h"
#include "clock.h"
#include "disc.h"
#include "host_settings.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <memory>
#include <random>

namespace fs = std::filesystem;

namespace {
// 5,000 times 4,000 bytes make 20,000,000 bytes of content; names, links and lengths come on top
// of that in the file. Both benchmarks report this product as their bytes, so their rates can be
// compared.
constexpr u32 NbResources = 5'000, ResourceSize = 4'000;

struct Crate : ResourceObject_Z {
    // Shared by all crates, because ArchiveLoad needs the phase of the whole load. The first
    // EndLoad sets it, and it stays set until the next Engine clears it.
    static inline bool passesBegan = false;
    DynArray_Z<u8> content;
    void Load(DataReader_Z& in) override {
        // A record holds its length, here 4,000, and then the bytes. The array must have its size
        // before they are copied into it.
        content.SetSize(in.Count(1));
        in.Bytes(content.GetArrayPtr(), u32(content.GetSize()));
    }
    void EndLoad() override {
        ResourceObject_Z::EndLoad();
        passesBegan = true;
    }
};

/// The disc, written once for all runs.
class Disc {
public:
    Disc() {
        fs::create_directories(folder);
        ArchiveWriter archive;
        for (u32 i = 0; i < NbResources; ++i) {
            // The remainder closes the ring, so a link can't name a crate outside the archive:
            // crate 4,999 links to 0 and, because 4,999 * 7 = 34,993, to 4,993.
            const auto name = [](u32 number) { return "CRATES>" + std::to_string(number % NbResources); };
            archive.Add("Crate", name(i), LinkBlock(name(i), {name(i + 1), name(i * 7)}),
                        ByteWriter().U32(ResourceSize).Bytes(std::string(ResourceSize, char(i))));
        }
        // The stream is a temporary: the file is flushed and closed when this statement ends,
        // before a load opens it.
        std::ofstream(folder / "CRATES.DGC", std::ios::binary) << archive.ToBytes();
    }
    ~Disc() { fs::remove_all(folder); }

    // Initialised before the constructor's body, which already writes here. The random number
    // keeps apart two runs that go on at the same time.
    const fs::path folder = fs::temp_directory_path() / ("crates-" + std::to_string(std::random_device()()));
};
// The first call writes the archive, and the end of the program removes it. Neither benchmark
// measures this: one comes here with its timer paused, the other before its loop.
const Disc& TheDisc() {
    static const Disc disc;
    return disc;
}

/// As much engine as a load needs.
struct Engine {
    static constexpr u32 HeapSize = 64 << 20;
    // The size has to be a multiple of the alignment: 64 MiB are 16,384 times 4,096 bytes.
    void* heap = std::aligned_alloc(4096, HeapSize);

    Engine() {
        startClock(ClockMode::Virtual, 60);
        hostSettings().disc = TheDisc().folder;
        DVDInit();
        MemManager.Init(heap, HeapSize);
        gData.Cons = new Console_Z;
        gData.Cons->Init();
        gData.ClassMgr = new ClassManager_Z;
        gData.ManipulatorMgr = new ManipulatorManager_Z;
        gData.MainRdr = new Renderer_Z;
        gData.ScriptMgr = new ABC_ScriptManager;
        gData.StreamMgr = new StreamManager_Z;
        gData.StreamMgr->Init();
        RegisterClasses();
        gData.ScriptMgr->Init();
        gData.ClassMgr->RegisterClass("Crate", "ResourceObject_Z", NewObject_Z<Crate>);
        // The flag outlives an engine. If it stayed set, the next load would book all its creating
        // under `passes`.
        Crate::passesBegan = false;
    }
    ~Engine() {
        // The objects go while the managers still exist; the memory under MemManager is released
        // last of all.
        for (s32 i = 0; i < gData.ClassMgr->GetNbRecords(); ++i)
            gData.ClassMgr->DeleteHandle(gData.ClassMgr->HandleAt(i));
        delete gData.StreamMgr;
        delete gData.ScriptMgr;
        delete gData.MainRdr;
        delete gData.ManipulatorMgr;
        delete gData.ClassMgr;
        delete gData.Cons;
        gData = Globals();
        std::free(heap);
    }
};

double Now() {
    return std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count();
}
} // namespace

static void ArchiveLoad(benchmark::State& state) {
    double disc = 0, create = 0, passes = 0;
    for (auto _ : state) {
        state.PauseTiming();
        auto engine = std::make_unique<Engine>();
        state.ResumeTiming();
        gData.ClassMgr->OpenBigFile("CRATES", Name_Z("StreamAgent_Z"));
        while (gData.ClassMgr->IsBigFileOpened()) {
            // One turn is one frame. The time up to `arrived` counts as waiting; the rest goes to
            // `create` or `passes`. The flag is read after the update, so the update with the
            // first EndLoad already belongs to `passes`.
            const double start = Now();
            waitForRetrace();
            gData.StreamMgr->Update(1.0f / 60.0f);
            const double arrived = Now();
            gData.ManipulatorMgr->Update(1.0f / 60.0f);
            disc += arrived - start;
            (Crate::passesBegan ? passes : create) += Now() - arrived;
        }
        state.PauseTiming();
        if (gData.ClassMgr->GetNbLive() < s32(NbResources)) state.SkipWithError("not everything was loaded");
        // Without this, the engine would be torn down at the end of the loop's body, when the
        // timer runs again.
        engine.reset();
        state.ResumeTiming();
    }
    state.SetBytesProcessed(s64(state.iterations()) * NbResources * ResourceSize);
    // The sums cover all loads; kAvgIterations divides them, which gives milliseconds per load.
    const auto share = [](double sum) { return benchmark::Counter(sum, benchmark::Counter::kAvgIterations); };
    state.counters["disc"] = share(disc);
    state.counters["create"] = share(create);
    state.counters["passes"] = share(passes);
}
BENCHMARK(ArchiveLoad)->Unit(benchmark::kMillisecond)->UseRealTime();

static void PlainRead(benchmark::State& state) {
    const std::string path = (TheDisc().folder / "CRATES.DGC").string();
    const size_t size = fs::file_size(path);
    for (auto _ : state) {
        std::FILE* file = std::fopen(path.c_str(), "rb");
        std::unique_ptr<char[]> bytes(new char[size]);
        if (std::fread(bytes.get(), 1, size, file) != size) state.SkipWithError("the file can't be read");
        std::fclose(file);
        std::vector<std::unique_ptr<char[]>> parts(NbResources);
        // The blocks are cut at even steps, not where the resources lie. The last one ends at byte
        // 20,000,000, which is still inside the file because of its headers.
        for (u32 i = 0; i < NbResources; ++i) {
            parts[i].reset(new char[ResourceSize]);
            std::memcpy(parts[i].get(), &bytes[i * ResourceSize], ResourceSize);
        }
        benchmark::DoNotOptimize(parts.data());
    }
    state.SetBytesProcessed(s64(state.iterations()) * NbResources * ResourceSize);
}
BENCHMARK(PlainRead)->Unit(benchmark::kMillisecond)->UseRealTime();
