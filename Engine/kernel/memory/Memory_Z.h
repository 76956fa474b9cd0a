/// Taking and giving back memory of the engine heap.
///
/// The rules of the engine's memory:
/// - The heap is one block handed over at start-up; nothing allocates before `InitProgram` has called
///   `MemManager.Init()`, and whatever is left at `MemManager.Shut()` is reported as a leak.
/// - Engine and game objects live on it through `HeapObject_Z`, container storage through `Z_Alloc`. The global
///   `operator new` is the host's: drivers and the standard library use it, on threads of their own.
/// - A full heap gives null, never an exception; whoever creates by class name or with a size from data tests it.
/// - Main thread only: there is no lock.
#pragma once

#include "NumberTypes.h"
#include <new>

/// Every block is aligned at least so; the compiler relies on it for `new`.
constexpr u32 MinAlign = 16;

/// Null when no block fits; the tag then stands in the message.
void* Z_Alloc(u32 size, const char* tag = "Anonymous Alloc", u32 align = MinAlign);
/// The same from the top of the largest free block, so that short-lived buffers don't split what lives long.
void* Z_AllocEnd(u32 size, u32 align = MinAlign);
/// Null when it does not fit: the old block stays valid. A null block gives null.
void* Z_Realloc(void* block, u32 size);
/// Null is ignored.
void Z_Free(void* block);
/// The full check of every block and free list.
bool Z_Verify();

/// Base of everything created with `new` on the engine heap. On a full heap `new` gives null and no constructor runs.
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

/// The owner of the heap: bounds, counters and statistics. One instance, `MemManager`.
class MemoryManager_Z {
public:
    /// Takes the heap from the console's arena and fills it.
    void Init();
    /// Takes any region instead; tests use it.
    void Init(void* base, u32 size);
    /// The leak check: exactly one block, the allocator's own index, may remain.
    void Shut();

    void* Alloc(u32 size, const char* tag, u32 align);
    void* AllocEnd(u32 size, u32 align);
    void* Realloc(void* block, u32 size);
    void Free(void* block);

    /// Looks every two seconds how much is in use, and keeps the peak: true when it has looked.
    bool Update(f32 dt);
    void PrintStatus();

    u32 GetHeapSize() const { return u32(heapEnd - heapBase); }
    void* GetHeapBase() const { return heapBase; }
    /// Blocks that are out now.
    s32 GetNbAlloc() const { return nbAlloc; }
    /// Calls that took or moved memory, since the start: the difference tells what a frame allocates.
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
    // The blocks that touch a range of addresses.
    void FindAlloc(const void* from, const void* to);
    s32 FindAllocNb(const void* from, const void* to);
    void FindAllocID(s32 i, char* text, u32 textSize, const void* from, const void* to);

private:
    u8* heapBase = nullptr;
    u8* heapEnd = nullptr;
    s32 nbAlloc = 0;
    s32 nbAllocCalls = 0;
    u32 maxMemUsed = 0;
    f32 sinceLook = 0; ///< in seconds
};

extern constinit MemoryManager_Z MemManager;
