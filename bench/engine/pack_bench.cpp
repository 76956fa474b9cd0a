// Compares the engine's compressor with zlib, on a megabyte of data that resembles an archive of the game.
#include "Pack_Z.h"
#include "TestHeap.h"
#include <benchmark/benchmark.h>
#include <random>
#include <vector>
#include <zlib.h>

namespace {

constexpr u32 Megabyte = 1 << 20;

/// A quarter each of script text, vertices, texels and sparse tables.
const std::vector<u8>& ArchiveData() {
    // Built on the first call and kept, so all the benchmarks here work on the same bytes. The
    // fixed seed makes them the same in every run of the program too.
    static const std::vector<u8> data = [] {
        std::vector<u8> bytes;
        std::mt19937 random(1);
        constexpr const char* Words[] = {"NewAgent ",  "Node_Z ", "SetPosition ", "WORLD", "Light_Z ", "0.5 ",
                                         "LoadWorld ", "1.0\n",   "door_",        "lamp_", "-12.25 ",  "\r\n"};
        // The inner loop finishes its word, so this quarter can end a few bytes late. The next
        // limits count from the start, so the surplus shortens the next quarter instead of adding
        // up.
        while (bytes.size() < Megabyte / 4)
            for (const char* c = Words[random() % std::size(Words)]; *c; ++c) bytes.push_back(u8(*c));
        // Three running coordinates, written as 16 bits with the high byte first. A step is
        // between -32 and 32, so the high byte seldom changes while the low one looks like noise.
        s32 place[3] = {};
        while (bytes.size() < Megabyte / 2)
            for (s32& p : place) {
                p += s32(random() % 65) - 32;
                bytes.push_back(u8(p >> 8));
                bytes.push_back(u8(p));
            }
        // Three times out of four, the new byte repeats an earlier one: the byte just before it,
        // or the one 256 places back, as if from the row above. Otherwise it is a fresh value
        // below 64.
        while (bytes.size() < Megabyte / 4 * 3)
            bytes.push_back(random() % 4 ? bytes[bytes.size() - 1 - random() % 2 * 255] : u8(random() % 64));
        while (bytes.size() < Megabyte) bytes.push_back(random() % 12 ? 0 : u8(random()));
        bytes.resize(Megabyte);
        return bytes;
    }();
    return data;
}

// Speed is counted in unpacked bytes for packing and unpacking alike, so the figures can be
// compared. A packed size of 262,144 is reported as 25 %.
void Report(benchmark::State& state, size_t packedSize) {
    state.SetBytesProcessed(state.iterations() * Megabyte);
    state.counters["packed%"] = 100.0 * double(packedSize) / Megabyte;
}

std::vector<u8> Deflated(s32 level) {
    // The worst case for this input, so compress2 has enough room. It then replaces size with the
    // length it really wrote, to which the vector is cut.
    uLongf size = compressBound(Megabyte);
    std::vector<u8> packed(size);
    compress2(packed.data(), &size, ArchiveData().data(), Megabyte, level);
    packed.resize(size);
    return packed;
}

void UnpackEngine(benchmark::State& state) {
    const TestHeap heap(16 * Megabyte);
    Pack_Z packer(Megabyte);
    // Packed once, outside the loop, so that only unpacking is timed.
    packer.Pack(ArchiveData().data(), Megabyte);
    std::vector<u8> out(Megabyte);
    for (auto _ : state) {
        UnPack_Z unpacked(packer.GetPacked(), packer.GetPackedSize(), out.data(), Megabyte);
        benchmark::DoNotOptimize(unpacked.IsValid());
    }
    // A wrong result would make the time meaningless. The comparison comes after the loop, where
    // it costs nothing.
    if (out != ArchiveData()) state.SkipWithError("the unpacked bytes differ");
    Report(state, packer.GetPackedSize());
}
BENCHMARK(UnpackEngine);

void UnpackInflate(benchmark::State& state) {
    const std::vector<u8> packed = Deflated(Z_DEFAULT_COMPRESSION);
    std::vector<u8> out(Megabyte);
    for (auto _ : state) {
        // Tells uncompress how much room there is, and is overwritten with the number of bytes
        // written, so it is set anew each time.
        uLongf size = Megabyte;
        benchmark::DoNotOptimize(uncompress(out.data(), &size, packed.data(), packed.size()));
    }
    Report(state, packed.size());
}
BENCHMARK(UnpackInflate);

void PackEngine(benchmark::State& state) {
    const TestHeap heap(16 * Megabyte);
    Pack_Z packer(Megabyte);
    for (auto _ : state) benchmark::DoNotOptimize(packer.Pack(ArchiveData().data(), Megabyte));
    Report(state, packer.GetPackedSize());
}
BENCHMARK(PackEngine)->Unit(benchmark::kMillisecond);

/// The number in the benchmark's name is the compression level: 6 is zlib's default; 9 searches most thoroughly, like
/// the engine's packer.
void PackDeflate(benchmark::State& state) {
    size_t size = 0;
    for (auto _ : state) size = Deflated(s32(state.range(0))).size();
    Report(state, size);
}
BENCHMARK(PackDeflate)->Arg(6)->Arg(9)->Unit(benchmark::kMillisecond);

} // namespace
