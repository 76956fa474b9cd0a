/// Loads an archive of 20 MB with 5,000 resources, each linked to two others, through the file service and the frame
/// loop. For comparison: the same file is read in one piece, and each part is copied to its own block of memory.
///
/// The counters are the parts of a load, in milliseconds: `disc` waits for blocks, `create` makes resources from them,
/// and `passes` resolves links and ends the load.
#include "ArchiveWriter.h"
#include "BareEngine.h"
#include "Console_Z.h"
#include "Renderer_Z.h"
#include "ResourceObject_Z.h"
#include "StreamManager_Z.h"
#include "TemporaryFolder.h"
#include "clock.h"
#include "disc.h"
#include "host_settings.h"
#include <benchmark/benchmark.h>
#include <chrono>
#include <cstdio>
#include <memory>

namespace {
// The size is both the length written in front of each record and the step at which PlainRead cuts
// the file, so a change here reaches both benchmarks.
constexpr u32 NbResources = 5'000, ResourceSize = 4'000;

struct Crate : ResourceObject_Z {
    static inline bool passesBegan = false;
    DynArray_Z<u8> content;
    void Load(DataReader_Z& in) override {
        content.SetSize(in.Count(1));
        in.Bytes(content.GetArrayPtr(), u32(content.GetSize()));
    }
    // The base class does its part first. ArchiveLoad looks at the flag only between updates, so
    // it doesn't matter which crate ends its load first.
    void EndLoad() override {
        ResourceObject_Z::EndLoad();
        passesBegan = true;
    }
};

/// The disc, written once for all runs.
struct Disc : TemporaryFolder {
    // The base class is constructed first, so the folder is there when the archive is written.
    Disc() {
        ArchiveWriter archive;
        for (u32 i = 0; i < NbResources; ++i) {
            // Numbers past the end start again at 0: crate 1,000 links to 1,001 and, because 7,000
            // % 5,000 = 2,000, to crate 2,000. Many links lead to crates that come later in the
            // archive.
            const auto name = [](u32 number) { return "CRATES>" + std::to_string(number % NbResources); };
            archive.Add("Crate", name(i), LinkBlock(name(i), {name(i + 1), name(i * 7)}),
                        ByteWriter().U32(ResourceSize).Bytes(std::string(ResourceSize, char(i))));
        }
        Write("CRATES.DGC", archive.ToBytes());
    }
};
// A static local, so that the 20 MB are built once, however often the benchmarks are repeated with
// new engines.
const Disc& TheDisc() {
    static const Disc disc;
    return disc;
}

/// The parts of the engine that a load needs.
struct Engine : BareEngine {
    // BareEngine's constructor has already run, and the class and script managers used below come
    // from it. The disc's folder is set before DVDInit and long before a file is opened.
    Engine() {
        startClock(ClockMode::Virtual, 60);
        hostSettings().disc = TheDisc().path;
        DVDInit();
        gData.Cons = new Console_Z;
        gData.Cons->Init();
        gData.MainRdr = new Renderer_Z;
        gData.StreamMgr = new StreamManager_Z;
        gData.StreamMgr->Init();
        RegisterClasses();
        gData.ScriptMgr->Init();
        // The archive names its records' class as text; this entry connects that name with the
        // function that creates a Crate.
        gData.ClassMgr->RegisterClass("Crate", "ResourceObject_Z", NewObject_Z<Crate>);
        Crate::passesBegan = false;
    }
    // The objects have to go here and not in the base class, whose destructor runs only after the
    // stream manager, the renderer and the console are deleted.
    ~Engine() {
        DeleteObjects();
        delete gData.StreamMgr;
        delete gData.MainRdr;
        delete gData.Cons;
    }
};

// The clock counts from an arbitrary point and never runs backwards, so only differences between
// two calls mean something.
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
        // The archive counts as open until its load has ended, so this loop also covers the frames
        // that resolve links after the last block has arrived.
        while (gData.ClassMgr->IsBigFileOpened()) {
            const double start = Now();
            waitForRetrace();
            gData.StreamMgr->Update(1.0f / 60.0f);
            const double arrived = Now();
            gData.ManipulatorMgr->Update(1.0f / 60.0f);
            disc += arrived - start;
            (Crate::passesBegan ? passes : create) += Now() - arrived;
        }
        state.PauseTiming();
        // A load that ends early would look fast. The count may be higher than 5,000, because
        // other objects can live beside the crates.
        if (gData.ClassMgr->GetNbLive() < s32(NbResources)) state.SkipWithError("not everything was loaded");
        engine.reset();
        state.ResumeTiming();
    }
    // The conversion comes first to keep the product in 64 bits: 215 loads already exceed what a
    // u32 can hold.
    state.SetBytesProcessed(s64(state.iterations()) * NbResources * ResourceSize);
    const auto share = [](double sum) { return benchmark::Counter(sum, benchmark::Counter::kAvgIterations); };
    state.counters["disc"] = share(disc);
    state.counters["create"] = share(create);
    state.counters["passes"] = share(passes);
}
// Waiting for a disc takes little processor time, so the wall clock decides here.
BENCHMARK(ArchiveLoad)->Unit(benchmark::kMillisecond)->UseRealTime();

static void PlainRead(benchmark::State& state) {
    const std::string path = (TheDisc().path / "CRATES.DGC").string();
    const size_t size = std::filesystem::file_size(path);
    for (auto _ : state) {
        std::FILE* file = std::fopen(path.c_str(), "rb");
        std::unique_ptr<char[]> bytes(new char[size]);
        if (std::fread(bytes.get(), 1, size, file) != size) state.SkipWithError("the file can't be read");
        std::fclose(file);
        std::vector<std::unique_ptr<char[]>> parts(NbResources);
        for (u32 i = 0; i < NbResources; ++i) {
            parts[i].reset(new char[ResourceSize]);
            std::memcpy(parts[i].get(), &bytes[i * ResourceSize], ResourceSize);
        }
        // The compiler has to assume that the blocks are read through this pointer, and can't drop
        // the copies. Both buffers are freed inside the loop, so their release is timed too.
        benchmark::DoNotOptimize(parts.data());
    }
    state.SetBytesProcessed(s64(state.iterations()) * NbResources * ResourceSize);
}
BENCHMARK(PlainRead)->Unit(benchmark::kMillisecond)->UseRealTime();
