/*
 * Adds counters, failure reports and a leak check on top of the s_ functions, which manage the
 * blocks themselves. The Z_ functions forward to MemManager. Its Init hands the region to the
 * allocator and resets the counters, so it must run before any other call; Shut looks for leaks
 * and then detaches the region. Failed requests end in ReportFullHeap, which shares its file-level
 * state with ReportHeapFor and GetNbHeapFailures.
 */
#include "Memory_Z.h"
#include "HeapReport_Z.h"
#include "Heap_Z.h"
#include "Invariant_Z.h"
#include "Log_Z.h"
#include "String_Z.h"
#include <algorithm>
#include <cstdio>
#include <cstring>
#include <utility>

constinit MemoryManager_Z MemManager;

static constinit u32 nbFailures = 0;
static constinit char archive[64] = ""; ///< the archive in the last call of ReportHeapFor
static constinit bool isTold = false;   ///< whether a full heap has been reported since then

u32 GetNbHeapFailures() { return nbFailures; }

void ReportHeapFor(const char* newArchive) {
    CopyText(archive, newArchive);
    isTold = false;
}

static void ReportFullHeap() {
    ++nbFailures;
    // Without an archive name the failure is only counted, and isTold stays false. With a name,
    // exchange sets the flag and answers its old value: of three failures in a row, the first is
    // logged and the other two return here.
    if (!*archive || std::exchange(isTold, true)) return;
    // Rounds up to whole megabytes: a heap of 24 MB plus one byte is shown as 25, one of exactly
    // 24 MB as 24.
    LogLine("%s: the game's memory of %u MB is full, and part of this will be missing; --heap MEGABYTES gives it more",
            archive, (MemManager.GetHeapSize() + (1 << 20) - 1) >> 20);
}

void* Z_Alloc(u32 size, const char* tag, u32 align) { return MemManager.Alloc(size, tag, align); }
void* Z_AllocEnd(u32 size, u32 align) { return MemManager.AllocEnd(size, align); }
void* Z_Realloc(void* block, u32 size) { return MemManager.Realloc(block, size); }
void Z_Free(void* block) { MemManager.Free(block); }
bool Z_Verify() { return MemManager.VerifyMem(); }

void MemoryManager_Z::Init(void* base, u32 size) {
    // The new heap is filled with this byte. Code that reads memory to which nothing was ever written then gets a
    // strange number instead of 0, and the mistake shows.
    constexpr u8 Unwritten = 0x0E;
    heapBase = static_cast<u8*>(base);
    heapEnd = heapBase + size;
    // The fill has to come before s_Init; afterwards it would overwrite the block headers that the
    // allocator keeps inside the region.
    std::memset(base, Unwritten, size);
    s_Init(base, size);
    nbAlloc = nbAllocCalls = 0;
    maxMemUsed = 0;
    sinceLook = 0;
    nbFailures = 0;
    ReportHeapFor("");
}

void MemoryManager_Z::Shut() {
    s32 nbLeaks = s_GetNbAllocatedBlocks() - s_GetNbIndexBlocks();
    if (!CHECK_Z(nbLeaks == 0, "Leaks Found")) {
        LogLine("%d blocks were never given back:", nbLeaks);
        // With all marks cleared, ShowUnMarkedMem lists blocks that were marked earlier, too.
        // These reports must precede the s_Init below, which drops the region.
        MarkMem(0);
        ShowUnMarkedMem();
        ShowMostNbMalloc();
    }
    heapBase = heapEnd = nullptr;
    s_Init(nullptr, 0);
}

void* MemoryManager_Z::Alloc(u32 size, const char* tag, u32 align) {
    void* mem = s_malloc(size, std::max(align, MinAlign));
    if (!mem) {
        // The message is built on the stack because the heap has no room. A long tag is cut off to
        // fit.
        char text[512];
        std::snprintf(text, sizeof text, "Not enough mem; alloc: %dkb \"%s\"", s32(size >> 10), tag);
        CHECK_Z(mem, text);
        ReportFullHeap();
    }
    ++nbAlloc;
    ++nbAllocCalls;
    return mem;
}

void* MemoryManager_Z::AllocEnd(u32 size, u32 align) {
    void* mem = s_malloc_end(size, std::max(align, MinAlign));
    if (!mem) return ReportFullHeap(), nullptr;
    ++nbAlloc;
    ++nbAllocCalls;
    return mem;
}

void* MemoryManager_Z::Realloc(void* block, u32 size) {
    void* mem = s_realloc(block, size);
    if (!mem) {
        char text[512];
        std::snprintf(text, sizeof text, "Not enough mem; re-alloc: %dkb", s32(size >> 10));
        CHECK_Z(mem, text);
        ReportFullHeap();
    }
    // nbAlloc stays as it is: one block replaces another, or the old one remains.
    ++nbAllocCalls;
    return mem;
}

void MemoryManager_Z::Free(void* block) {
    if (!block) return;
    s_free(block);
    --nbAlloc;
}

bool MemoryManager_Z::Update(f32 dt) {
    constexpr f32 Period = 2.0f;
    sinceLook += dt;
    // The surplus is dropped, not carried over: with steps of 0.3 seconds, the seventh reaches 2.1
    // and the count restarts at 0. Peaks between two measurements go unnoticed.
    if (sinceLook <= Period) return false;
    sinceLook = 0;
    maxMemUsed = std::max(maxMemUsed, GetMemUsed());
    return true;
}

void MemoryManager_Z::PrintStatus() {
    // Usage may have risen since the last measurement, so the peak shown is at least the current
    // use.
    LogNote("Memory: %u of %u kB used, %u at the peak, %d free blocks, the largest %u kB", GetMemUsed() >> 10,
            GetHeapSize() >> 10, std::max(GetMaxMemUsed(), GetMemUsed()) >> 10, GetFragments(), GetLargestFree() >> 10);
}

u32 MemoryManager_Z::GetFreeMem() const { return s_GetFreeMem(); }
s32 MemoryManager_Z::GetFragments() const { return s_GetNbFreeBlocks(); }
u32 MemoryManager_Z::GetLargestFree() const { return s_GetLargestFree(); }

void MemoryManager_Z::MarkMem(u32 mark) { s_MarkMem(mark); }
s32 MemoryManager_Z::ShowUnMarkedMem() { return s_ShowUnMarkedMem(); }
void MemoryManager_Z::ShowMostNbMalloc() { s_ShowMostNbMalloc(); }
bool MemoryManager_Z::VerifyMem() { return s_VerifyMem(); }

void MemoryManager_Z::FindAlloc(const void* from, const void* to) { s_findalloc(from, to); }
s32 MemoryManager_Z::FindAllocNb(const void* from, const void* to) { return s_getnbfindalloc(from, to); }
void MemoryManager_Z::FindAllocID(s32 i, char* text, u32 textSize, const void* from, const void* to) {
    s_getfindalloc(i, text, textSize, from, to);
}
