/// Allocates and frees memory on the engine heap.
///
/// The rules of the engine's memory:
/// - The heap is one block that the console provides at start-up. Nothing may allocate before `InitProgram` has called
///   `MemManager.Init()`. Whatever is still allocated at `MemManager.Shut()` is reported as a leak.
/// - Objects of the engine and the game are on this heap because they derive from `HeapObject_Z`; containers call
///   `Z_Alloc`. The global `operator new` uses the host's memory: drivers and the standard library call it, also on
///   other threads.
/// - When the heap is full, an allocation gives null, never an exception. Code that creates objects by class name, or
///   that takes a size from data, must test for it.
/// - Only the main thread may use the heap: there is no lock.
#pragma once

#include "NumberTypes.h"
#include <new>

/// The smallest alignment of a block. The compiler relies on it for `new`.
constexpr u32 MinAlign = 16;

/// Null when no block fits. The log names the tag of the first allocation that fails.
void* Z_Alloc(u32 size, const char* tag = "Anonymous Alloc", u32 align = MinAlign);
/// Allocates at the top of the largest free block, so that short-lived buffers don't split the memory between
/// long-lived blocks.
void* Z_AllocEnd(u32 size, u32 align = MinAlign);
/// Changes the size of a block, which may move. Null when it doesn't fit; the old block then stays valid. A null block
/// gives null.
void* Z_Realloc(void* block, u32 size);
/// Null is ignored.
void Z_Free(void* block);
/// Whether all blocks and lists of free blocks are consistent.
bool Z_Verify();

/// The base class of everything that is created with `new` on the engine heap. When the heap is full, `new` gives null
/// and no constructor runs.
class HeapObject_Z {
public:
    static void* operator new(size_t size) noexcept { return Z_Alloc(u32(size), "Anonymous New"); }
    static void* operator new(size_t size, std::align_val_t align) noexcept {
        return Z_Alloc(u32(size), "Anonymous New", u32(align));
    }
    static void* operator new(size_t, void* place) noexcept { return place; }
    static void* operator new[](size_t size) noexcept { return Z_Alloc(u32(size), "Anonymous New"); }
    static void operator delete(void* block) noexcept { Z_Free(block); }
    static void operator delete(void* block, std::align_val_t) noexcept { Z_Free(block); }
    static void operator delete(void*, void*) noexcept {}
    static void operator delete[](void* block) noexcept { Z_Free(block); }
};

/// The owner of the heap, with its counters. `MemManager` is the only instance.
class MemoryManager_Z {
public:
    /// Takes the heap from the console's free memory.
    void Init();
    /// Uses the given region as the heap.
    void Init(void* base, u32 size);
    /// Closes the heap, and reports blocks that were never freed. The allocator's own block may remain.
    void Shut();

    void* Alloc(u32 size, const char* tag, u32 align);
    void* AllocEnd(u32 size, u32 align);
    void* Realloc(void* block, u32 size);
    void Free(void* block);

    /// Measures every two seconds how much memory is in use, and keeps the highest value. True when it has measured.
    bool Update(f32 dt);
    void PrintStatus();

    u32 GetHeapSize() const { return u32(heapEnd - heapBase); }
    void* GetHeapBase() const { return heapBase; }
    /// The number of allocated blocks. It can be too high after an allocation has failed.
    s32 GetNbAlloc() const { return nbAlloc; }
    /// The number of calls to Alloc, AllocEnd and Realloc since the start. The difference between two frames tells how
    /// often the game has allocated. Failed calls are counted, too, except those to AllocEnd.
    s32 GetFrameNbAlloc() const { return nbAllocCalls; }
    u32 GetFreeMem() const;
    s32 GetFragments() const;
    u32 GetLargestFree() const;
    u32 GetMemUsed() const { return GetHeapSize() - GetFreeMem(); }
    u32 GetMaxMemUsed() const { return maxMemUsed; }

    void MarkMem(u32 mark);
    s32 ShowUnMarkedMem();
    void ShowMostNbMalloc();
    bool VerifyMem();
    // The next three functions find the allocated blocks that touch a range of addresses. FindAlloc writes two sizes of
    // each block to the log: how much of it can be used, and the whole with its header. FindAllocNb counts the blocks.
    // FindAllocID writes the sizes of block number `i` to `text`.
    void FindAlloc(const void* from, const void* to);
    s32 FindAllocNb(const void* from, const void* to);
    void FindAllocID(s32 i, char* text, u32 textSize, const void* from, const void* to);

private:
    u8* heapBase = nullptr;
    u8* heapEnd = nullptr;
    s32 nbAlloc = 0;
    s32 nbAllocCalls = 0;
    u32 maxMemUsed = 0;
    f32 sinceLook = 0; ///< seconds since the last measurement
};

extern constinit MemoryManager_Z MemManager;
