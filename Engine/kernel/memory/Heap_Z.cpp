#include "Heap_Z.h"
#include "Invariant_Z.h"
#include "Log_Z.h"
#include <algorithm>
#include <bit>
#include <cstdio>
#include <cstring>

#if __has_include(<sanitizer/asan_interface.h>)
#include <sanitizer/asan_interface.h>
#else // clang can be installed without this header
#define ASAN_POISON_MEMORY_REGION(place, size) ((void)(place), (void)(size))
#define ASAN_UNPOISON_MEMORY_REGION(place, size) ((void)(place), (void)(size))
#endif

// In sanitizer builds, the heap is poisoned, except for allocated memory and the record of free blocks at its start.
// Only these two functions can still read and write the block headers.
__attribute__((no_sanitize_address)) static u32 ReadWord(const void* place) { return *static_cast<const u32*>(place); }
__attribute__((no_sanitize_address)) static void WriteWord(void* place, u32 word) { *static_cast<u32*>(place) = word; }

namespace {

bool IsInHeap(const void* place);

constexpr u32 HeaderSize = 8;
constexpr u32 MaxAlign = 512;
/// If less than this is left of a block after an allocation, the rest stays a part of it, unless a free block follows.
constexpr u32 MinRemainder = 32;

/// The header in front of every block. A block's size isn't stored: it is the distance to the next block.
///
/// word 0: free flag, mark flag, previous block (30 bits); word 1: alignment code (3 bits), next block (29 bits).
/// A neighbour is stored as (offset from the heap's start >> 2) + NoBlock; NoBlock itself means that there is none.
/// In front of aligned memory, there can be a number below NoBlock instead (see PlaceMemory). Word 1 is never below
/// NoBlock, so GetRealPtr can tell the two apart.
class s_MEM_BLOCK {
public:
    static constexpr u32 NoBlock = 0x400;

    s_MEM_BLOCK* GetPrev() const { return Decode(ReadWord(words) & PrevMask); }
    s_MEM_BLOCK* GetNext() const { return Decode(ReadWord(words + 1) & NextMask); }
    void SetPrev(const s_MEM_BLOCK* block) { Change(0, PrevMask, Encode(block)); }
    void SetNext(const s_MEM_BLOCK* block) { Change(1, NextMask, Encode(block)); }
    bool GetFree() const { return ReadWord(words) & FreeFlag; }
    void SetFree(bool free) { Change(0, FreeFlag, free ? FreeFlag : 0); }
    bool GetMarked() const { return ReadWord(words) & MarkFlag; }
    void SetMarked(bool marked) { Change(0, MarkFlag, marked ? MarkFlag : 0); }
    u32 GetAlign() const { return 4u << (ReadWord(words + 1) >> AlignBit); }
    void SetAlign(u32 align) { Change(1, ~NextMask, u32(std::countr_zero(align) - 2) << AlignBit); }

    /// Header included.
    u32 GetSize() const;
    u32 GetUsableSize() const { return GetSize() - HeaderSize - GetAlignDecal(); }
    /// The distance from the end of the header to the first aligned byte.
    u32 GetAlignDecal() const { return u32(-(reinterpret_cast<uintptr_t>(this) + HeaderSize) & (GetAlign() - 1)); }
    u8* Start() const { return reinterpret_cast<u8*>(const_cast<s_MEM_BLOCK*>(this)); }
    u8* End() const { return Start() + GetSize(); }
    u8* Memory() const { return Start() + HeaderSize + GetAlignDecal(); }

    /// The block of allocated memory; null outside the heap. The word in front of the memory is either the last word of
    /// the header, or the distance by which the memory was shifted to align it.
    static s_MEM_BLOCK* GetRealPtr(void* memory) {
        u8* header = static_cast<u8*>(memory) - HeaderSize;
        if (!IsInHeap(header)) return nullptr;
        u32 shift = ReadWord(header + 4);
        return reinterpret_cast<s_MEM_BLOCK*>(shift < NoBlock ? header - shift : header);
    }

    /// Creates a block at `place`, between this one and the next. It is neither free nor marked.
    s_MEM_BLOCK* AddAfter(u8* place) {
        auto* block = reinterpret_cast<s_MEM_BLOCK*>(place);
        s_MEM_BLOCK* next = GetNext();
        WriteWord(block->words, Encode(this));
        WriteWord(block->words + 1, Encode(next));
        SetNext(block);
        if (next) next->SetPrev(block);
        return block;
    }
    void MergeNext() {
        s_MEM_BLOCK* next = GetNext()->GetNext();
        SetNext(next);
        if (next) next->SetPrev(this);
    }
    void Clear() {
        WriteWord(words, NoBlock);
        WriteWord(words + 1, NoBlock);
    }

private:
    static constexpr u32 FreeFlag = 1u << 31, MarkFlag = 1u << 30, PrevMask = MarkFlag - 1;
    static constexpr u32 AlignBit = 29, NextMask = (1u << AlignBit) - 1;

    static s_MEM_BLOCK* Decode(u32 field);
    static u32 Encode(const s_MEM_BLOCK* block);
    void Change(s32 word, u32 mask, u32 value) { WriteWord(words + word, (ReadWord(words + word) & ~mask) | value); }

    u32 words[2];
};

/// The lists of free blocks: an array for each of ten size classes. The largest block comes first; of equally large
/// ones, the one at the highest address. This record is at the heap's start, but the arrays aren't.
/// An entry is size << 32 | offset, so that a search needn't read the headers, which are all over the heap.
class s_FREE_MEM_BUCKETS {
public:
    static constexpr s32 NbBuckets = 10;
    static constexpr s32 FirstCapacity = 16;

    void Init();
    /// Finds a free block that fits, and removes it from the lists. Takes the smallest one or, if that is above the
    /// address BestFitLimit, the one with the lowest address. Null when none fits.
    s_MEM_BLOCK* TakeBlock(u32 blockSize);
    s_MEM_BLOCK* GetLargest() const;
    void AddBlock(s_MEM_BLOCK* block);
    void RemoveBlock(s_MEM_BLOCK* block);
    bool IsListed(const s_MEM_BLOCK* block) const { return FindPlace(FindBucket(block->GetSize()), block) >= 0; }
    /// Makes the arrays longer when one of them is nearly full.
    void Extend();

    bool HasArraysInHeap() const { return arrays != 0; }
    s32 GetNbBlocks() const;
    /// Calls `visit(block)` for every block, the largest first.
    template <class Visit>
    void ForEach(Visit visit) const {
        for (s32 bucket = NbBuckets - 1; bucket >= 0; --bucket)
            for (s32 i = 0; i < counts[bucket]; ++i) visit(BlockAt(Array(bucket)[i]));
    }

private:
    /// Entries kept free in every array, since one operation can add a few blocks before the arrays can grow.
    static constexpr s32 Spare = 6;

    static s32 FindBucket(u32 blockSize);
    static s_MEM_BLOCK* BlockAt(u64 entry);
    static u64 EntryOf(const s_MEM_BLOCK* block);
    u64* Array(s32 bucket) const;
    /// How many entries of the bucket come before this one.
    s32 CountBefore(s32 bucket, u64 entry) const;
    /// The block's index in the bucket, or -1.
    s32 FindPlace(s32 bucket, const s_MEM_BLOCK* block) const;
    s_MEM_BLOCK* Take(s32 bucket, s32 place);
    void ListAllBlocks();

    u32 arrays; ///< offset of the arrays in the heap; 0 while they are in TMPmem
    s32 capacity;
    s32 counts[NbBuckets];
};
static_assert(sizeof(s_FREE_MEM_BUCKETS) == 48);

u8* StartOfMemory = nullptr;
u8* EndOfMemory = nullptr;
/// An ordinary allocation uses a block above this address only when no lower one fits, so that the top of the heap
/// isn't split.
u8* BestFitLimit = nullptr;
s_FREE_MEM_BUCKETS* FreeBuckets = nullptr;
u64 TMPmem[s_FREE_MEM_BUCKETS::NbBuckets * s_FREE_MEM_BUCKETS::FirstCapacity];
bool NeedToExtend = false;
bool IsReallocating = false;
/// Whether some free blocks aren't listed, because their array was full and the heap had no room for a longer one. They
/// are listed as soon as the arrays can grow.
bool HasUnlistedBlocks = false;

// ---- Blocks

s_MEM_BLOCK* s_MEM_BLOCK::Decode(u32 field) {
    return field == NoBlock ? nullptr : reinterpret_cast<s_MEM_BLOCK*>(StartOfMemory + (u64(field - NoBlock) << 2));
}
u32 s_MEM_BLOCK::Encode(const s_MEM_BLOCK* block) {
    return NoBlock + (block ? u32(block->Start() - StartOfMemory) >> 2 : 0);
}
u32 s_MEM_BLOCK::GetSize() const {
    const s_MEM_BLOCK* next = GetNext();
    return u32((next ? next->Start() : EndOfMemory) - Start());
}

s_MEM_BLOCK* FirstBlock() { return reinterpret_cast<s_MEM_BLOCK*>(StartOfMemory + sizeof(s_FREE_MEM_BUCKETS)); }
bool IsInHeap(const void* place) { return place >= StartOfMemory && place < EndOfMemory; }

/// Whether the headers of the block and its neighbours are consistent.
bool s_QuickTestIntegrity(const s_MEM_BLOCK* block) {
    if (!block || !IsInHeap(block)) return false;
    const s_MEM_BLOCK* previous = block->GetPrev();
    const s_MEM_BLOCK* next = block->GetNext();
    if (previous && (!IsInHeap(previous) || previous->GetNext() != block)) return false;
    return !next || (IsInHeap(next) && next->GetPrev() == block);
}

// ---- The index of free blocks

s_MEM_BLOCK* s_FREE_MEM_BUCKETS::BlockAt(u64 entry) {
    return reinterpret_cast<s_MEM_BLOCK*>(StartOfMemory + u32(entry));
}
u64 s_FREE_MEM_BUCKETS::EntryOf(const s_MEM_BLOCK* block) {
    return u64(block->GetSize()) << 32 | u32(block->Start() - StartOfMemory);
}
u64* s_FREE_MEM_BUCKETS::Array(s32 bucket) const {
    u64* first = arrays ? reinterpret_cast<u64*>(StartOfMemory + arrays) : TMPmem;
    return first + bucket * capacity;
}
s32 s_FREE_MEM_BUCKETS::CountBefore(s32 bucket, u64 entry) const {
    // A binary search without branches, since a processor can't predict them.
    const u64* begin = Array(bucket);
    const u64* at = begin;
    u32 left = u32(counts[bucket]);
    while (left > 0) {
        u32 half = (left + 1) / 2;
        at += half & (0u - u32(at[half - 1] > entry));
        left -= half;
    }
    return s32(at - begin);
}

void s_FREE_MEM_BUCKETS::Init() {
    arrays = 0;
    capacity = FirstCapacity;
    std::fill_n(counts, NbBuckets, 0);
}

/// The size classes: below 32 bytes of memory, below 64, ... below 8 kB, and all others.
s32 s_FREE_MEM_BUCKETS::FindBucket(u32 blockSize) {
    return std::clamp(s32(std::bit_width(blockSize - HeaderSize)) - 5, 0, NbBuckets - 1);
}

s_MEM_BLOCK* s_FREE_MEM_BUCKETS::TakeBlock(u32 blockSize) {
    // `fitting`: how many blocks of the bucket are large enough. They come first, and the last of them is the smallest.
    s32 bucket = FindBucket(blockSize);
    s32 fitting = CountBefore(bucket, u64(blockSize) << 32);
    while (fitting == 0 && ++bucket < NbBuckets) fitting = counts[bucket];
    if (fitting == 0) return nullptr;
    const s_MEM_BLOCK* lowest = BlockAt(Array(bucket)[fitting - 1]);
    if (lowest->Start() < BestFitLimit) return Take(bucket, fitting - 1);

    s32 lowestBucket = bucket, lowestPlace = fitting - 1;
    for (s32 i = bucket; i < NbBuckets; ++i) {
        s32 end = i == bucket ? fitting : counts[i];
        for (s32 place = 0; place < end; ++place) {
            const s_MEM_BLOCK* block = BlockAt(Array(i)[place]);
            if (block >= lowest) continue;
            lowest = block;
            lowestBucket = i;
            lowestPlace = place;
        }
    }
    return Take(lowestBucket, lowestPlace);
}

s_MEM_BLOCK* s_FREE_MEM_BUCKETS::Take(s32 bucket, s32 place) {
    u64* array = Array(bucket);
    s_MEM_BLOCK* block = BlockAt(array[place]);
    std::copy(array + place + 1, array + counts[bucket], array + place);
    --counts[bucket];
    block->SetFree(false);
    return block;
}

s_MEM_BLOCK* s_FREE_MEM_BUCKETS::GetLargest() const {
    for (s32 bucket = NbBuckets - 1; bucket >= 0; --bucket)
        if (counts[bucket] > 0) return BlockAt(Array(bucket)[0]);
    return nullptr;
}

void s_FREE_MEM_BUCKETS::AddBlock(s_MEM_BLOCK* block) {
    block->SetFree(true);
    s32 bucket = FindBucket(block->GetSize());
    s32& count = counts[bucket];
    if (count >= capacity - Spare) NeedToExtend = true;
    if (count == capacity) {
        HasUnlistedBlocks = true;
        return;
    }
    u64 entry = EntryOf(block);
    u64* place = Array(bucket) + CountBefore(bucket, entry);
    u64* end = Array(bucket) + count++;
    std::copy_backward(place, end, end + 1);
    *place = entry;
}

void s_FREE_MEM_BUCKETS::RemoveBlock(s_MEM_BLOCK* block) {
    s32 bucket = FindBucket(block->GetSize());
    s32 place = FindPlace(bucket, block);
    if (place >= 0)
        Take(bucket, place);
    else
        block->SetFree(false);
}

s32 s_FREE_MEM_BUCKETS::FindPlace(s32 bucket, const s_MEM_BLOCK* block) const {
    u64 entry = EntryOf(block);
    s32 place = CountBefore(bucket, entry);
    return place < counts[bucket] && Array(bucket)[place] == entry ? place : -1;
}

void s_FREE_MEM_BUCKETS::Extend() {
    if (IsReallocating || !NeedToExtend) return;
    IsReallocating = true;
    s32 newCapacity = capacity * 3 / 2;
    auto* newArrays = static_cast<u8*>(s_malloc(u32(NbBuckets * newCapacity) * sizeof(u64), alignof(u64)));
    if (newArrays) { // else the next operation tries again
        for (s32 bucket = 0; bucket < NbBuckets; ++bucket)
            std::copy_n(Array(bucket), counts[bucket], reinterpret_cast<u64*>(newArrays) + bucket * newCapacity);
        u8* oldArrays = arrays ? StartOfMemory + arrays : nullptr;
        arrays = u32(newArrays - StartOfMemory);
        capacity = newCapacity;
        s_free(oldArrays);
        NeedToExtend = false;
        if (HasUnlistedBlocks) ListAllBlocks();
    }
    IsReallocating = false;
}

void s_FREE_MEM_BUCKETS::ListAllBlocks() {
    HasUnlistedBlocks = false;
    for (s_MEM_BLOCK* block = FirstBlock(); block; block = block->GetNext())
        if (block->GetFree() && !IsListed(block)) AddBlock(block);
}

s32 s_FREE_MEM_BUCKETS::GetNbBlocks() const {
    s32 total = 0;
    for (s32 count : counts) total += count;
    return total;
}

// ---- Allocating

constexpr u32 RoundUp4(u32 value) { return (value + 3) & ~3u; }

/// The size that a block needs to hold the memory, whatever its address. 0 when no block can hold it.
u32 NeededSize(u32 size, u32 align) {
    if (!CHECK_Z((align & (align - 1)) == 0 && align <= MaxAlign, "Unknown alignment")) return 0;
    if (size >= u32(EndOfMemory - StartOfMemory)) return 0;
    return RoundUp4(size) + align + 4;
}

/// Aligns the memory in a block that was just taken from the free lists. Answers the memory's address.
u8* PlaceMemory(s_MEM_BLOCK* block, u32 align) {
    block->SetAlign(align);
    u8* memory = block->Memory();
    if (u32 shift = block->GetAlignDecal()) WriteWord(memory - 4, shift);
    return memory;
}

/// Frees what is beyond the first `used` bytes of an allocated block, unless that is too little (MinRemainder).
void s_SplitToAllocAndFreeBlock(s_MEM_BLOCK* block, u32 used) {
    u32 rest = block->GetSize() - used;
    s_MEM_BLOCK* next = block->GetNext();
    if (next && next->GetFree()) {
        if (rest == 0) return;
        FreeBuckets->RemoveBlock(next);
        block->MergeNext();
    } else if (rest < MinRemainder) {
        return;
    }
    FreeBuckets->AddBlock(block->AddAfter(block->Start() + used));
}

/// The last step of every allocation: lets the caller use the memory.
void* HandOut(s_MEM_BLOCK* block, u8* memory, u32 size) {
    block->SetMarked(false);
    ASAN_UNPOISON_MEMORY_REGION(memory, size);
    FreeBuckets->Extend();
    return memory;
}

} // namespace

void s_Init(void* base, u32 size) {
    if (StartOfMemory) ASAN_UNPOISON_MEMORY_REGION(StartOfMemory, EndOfMemory - StartOfMemory);
    IsReallocating = NeedToExtend = HasUnlistedBlocks = false;
    StartOfMemory = static_cast<u8*>(base);
    EndOfMemory = StartOfMemory + size;
    BestFitLimit = StartOfMemory + (u64(size) * 4 / 5 & ~u64(7));
    FreeBuckets = static_cast<s_FREE_MEM_BUCKETS*>(base);
    if (!base) return;
    ASAN_POISON_MEMORY_REGION(base, size);
    ASAN_UNPOISON_MEMORY_REGION(base, sizeof(s_FREE_MEM_BUCKETS));
    FreeBuckets->Init();
    FirstBlock()->Clear();
    FreeBuckets->AddBlock(FirstBlock());
}

void* s_malloc(u32 size, u32 align) {
    if (!CHECK_Z(FreeBuckets, "There is no heap")) return nullptr;
    align = std::max(RoundUp4(align), 4u);
    u32 needed = NeededSize(size, align);
    s_MEM_BLOCK* block = needed ? FreeBuckets->TakeBlock(needed) : nullptr;
    if (!block || !CHECK_Z(s_QuickTestIntegrity(block), "Memory Integrity Error (Alloc) !")) return nullptr;

    u8* memory = PlaceMemory(block, align);
    s_SplitToAllocAndFreeBlock(block, u32(memory - block->Start()) + RoundUp4(size));
    return HandOut(block, memory, size);
}

void* s_malloc_end(u32 size, u32 align) {
    if (!CHECK_Z(FreeBuckets, "There is no heap")) return nullptr;
    align = std::max(RoundUp4(align), 4u);
    u32 needed = NeededSize(size, align);
    s_MEM_BLOCK* block = FreeBuckets->GetLargest();
    if (!needed || !block || block->GetSize() < needed) return nullptr;
    if (!CHECK_Z(s_QuickTestIntegrity(block), "Memory Integrity Error (Alloc End)!")) return nullptr;

    FreeBuckets->RemoveBlock(block);
    if (block->GetSize() <= needed + MinRemainder) return HandOut(block, PlaceMemory(block, align), size);
    u8* memory = block->End() - RoundUp4(size);
    memory -= reinterpret_cast<uintptr_t>(memory) & (align - 1);
    s_MEM_BLOCK* top = block->AddAfter(memory - HeaderSize);
    top->SetAlign(align);
    FreeBuckets->AddBlock(block);
    return HandOut(top, memory, size);
}

void s_free(void* memory) {
    if (!memory) return;
    s_MEM_BLOCK* block = s_MEM_BLOCK::GetRealPtr(memory);
    if (!CHECK_Z(s_QuickTestIntegrity(block) && !block->GetFree(), "Memory error: Free of an invalid block !")) return;
    ASAN_POISON_MEMORY_REGION(block, block->GetSize());

    s_MEM_BLOCK* previous = block->GetPrev();
    if (previous && previous->GetFree()) {
        FreeBuckets->RemoveBlock(previous);
        previous->MergeNext();
        block = previous;
    }
    s_MEM_BLOCK* next = block->GetNext();
    if (next && next->GetFree()) {
        FreeBuckets->RemoveBlock(next);
        block->MergeNext();
    }
    FreeBuckets->AddBlock(block);
    FreeBuckets->Extend();
}

void* s_realloc(void* memory, u32 size) {
    if (!memory) return nullptr;
    s_MEM_BLOCK* block = s_MEM_BLOCK::GetRealPtr(memory);
    if (!CHECK_Z(s_QuickTestIntegrity(block) && !block->GetFree(), "Memory Integrity Error (Realloc) !"))
        return nullptr;

    u32 usable = block->GetUsableSize();
    if (void* moved = s_malloc(size, block->GetAlign())) {
        ASAN_UNPOISON_MEMORY_REGION(memory, usable);
        std::memcpy(moved, memory, std::min(usable, size));
        s_free(memory);
        return moved;
    }

    // No other block fits: grow into the free block that follows, or shrink in place.
    if (size >= u32(EndOfMemory - StartOfMemory)) return nullptr;
    u32 used = RoundUp4(size) + HeaderSize + block->GetAlignDecal();
    if (used > block->GetSize()) {
        s_MEM_BLOCK* next = block->GetNext();
        if (!next || !next->GetFree() || block->GetSize() + next->GetSize() < used) return nullptr;
        FreeBuckets->RemoveBlock(next);
        block->MergeNext();
    }
    s_SplitToAllocAndFreeBlock(block, used);
    ASAN_POISON_MEMORY_REGION(block, block->GetSize());
    return HandOut(block, static_cast<u8*>(memory), size);
}

// ---- Diagnostics

bool s_VerifyMem() {
    if (!FreeBuckets) return true;
    bool sound = true;
    FreeBuckets->ForEach([&](const s_MEM_BLOCK* block) { sound = sound && s_QuickTestIntegrity(block); });
    if (!sound) return false;
    s32 nbFree = 0;
    for (const s_MEM_BLOCK* block = FirstBlock(); block; block = block->GetNext()) {
        const s_MEM_BLOCK* next = block->GetNext();
        if (!s_QuickTestIntegrity(block) || (next && next <= block)) return false;
        if (!block->GetFree()) continue;
        ++nbFree;
        if (next && next->GetFree()) return false;
        if (!FreeBuckets->IsListed(block) && !HasUnlistedBlocks) return false;
    }
    return nbFree == FreeBuckets->GetNbBlocks() || HasUnlistedBlocks;
}

/// Calls `visit(block)` for every allocated block, in address order.
template <class Visit>
static void ForEachAllocated(Visit visit) {
    if (!FreeBuckets) return;
    for (s_MEM_BLOCK* block = FirstBlock(); block; block = block->GetNext())
        if (!block->GetFree()) visit(block);
}

void s_MarkMem(u32 mark) {
    ForEachAllocated([mark](s_MEM_BLOCK* block) { block->SetMarked(mark & 1); });
}

static void TellSizes(const s_MEM_BLOCK* block, char* text, u32 textSize) {
    std::snprintf(text, textSize, "| Size : %d/%d |", s32(block->GetUsableSize()), s32(block->GetSize()));
}

static void Show(const s_MEM_BLOCK* block) {
    char text[64];
    TellSizes(block, text, sizeof text);
    LogLine("%s", text);
}

s32 s_ShowUnMarkedMem() {
    s32 count = 0;
    ForEachAllocated([&count](const s_MEM_BLOCK* block) {
        if (block->GetMarked()) return;
        Show(block);
        ++count;
    });
    return count;
}

template <class Visit>
static void ForEachTouching(const void* from, const void* to, Visit visit) {
    ForEachAllocated([&](const s_MEM_BLOCK* block) {
        const auto* begin = reinterpret_cast<const u8*>(block);
        if (begin <= to && begin + block->GetSize() >= from) visit(block);
    });
}

s32 s_getnbfindalloc(const void* from, const void* to) {
    s32 count = 0;
    ForEachTouching(from, to, [&count](const s_MEM_BLOCK*) { ++count; });
    return count;
}

void s_getfindalloc(s32 i, char* text, u32 textSize, const void* from, const void* to) {
    ForEachTouching(from, to, [&](const s_MEM_BLOCK* block) {
        if (i-- == 0) TellSizes(block, text, textSize);
    });
}

void s_findalloc(const void* from, const void* to) { ForEachTouching(from, to, Show); }

u32 s_GetFreeMem() {
    u32 total = 0;
    if (FreeBuckets) FreeBuckets->ForEach([&total](const s_MEM_BLOCK* block) { total += block->GetSize(); });
    return total;
}

s32 s_GetNbFreeBlocks() { return FreeBuckets ? FreeBuckets->GetNbBlocks() : 0; }

u32 s_GetLargestFree() {
    const s_MEM_BLOCK* largest = FreeBuckets ? FreeBuckets->GetLargest() : nullptr;
    return largest ? largest->GetSize() : 0;
}

s32 s_GetNbAllocatedBlocks() {
    s32 count = 0;
    ForEachAllocated([&count](const s_MEM_BLOCK*) { ++count; });
    return count;
}

s32 s_GetNbIndexBlocks() { return FreeBuckets && FreeBuckets->HasArraysInHeap() ? 1 : 0; }

void s_ShowMostNbMalloc() {
    constexpr s32 MaxSizesShown = 50;
    if (!FreeBuckets) return;
    u32 size = 0;
    s32 count = 0, shown = 0;
    auto show = [&] {
        if (count > 0 && shown++ < MaxSizesShown) LogNote("%d free of %u bytes", count, size);
    };
    FreeBuckets->ForEach([&](const s_MEM_BLOCK* block) {
        if (block->GetSize() != size) {
            show();
            size = block->GetSize();
            count = 0;
        }
        ++count;
    });
    show();
}
