/*
 * Hands out blocks of auxiliary RAM and copies data to and from them by DMA. A fixed table
 * describes the blocks, and two lists run through it by `next`: the used entries in order of
 * address, and the free entries. Gaps aren't stored but follow from the neighbours in the used
 * list. Init must come first, as it sets the area and chains the free entries. The functions at
 * the end serve callers that know a block by its address instead of its handle.
 */
#include "AramManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Numbers_Z.h"
#include "auxiliary_ram.h"

bool AramManager_Z::Init() {
    CHECK_Z(areaStart == 0, "ARamXAllocator_Z already initialised");
    areaStart = ARGetBaseAddress();
    areaEnd = areaStart + AreaSize;
    firstUsed = None;
    firstFree = 0;
    allocated = 0;
    for (s16 i = 0; i < NbAllocMax; ++i) {
        blocks[i] = {};
        blocks[i].next = i + 1 < NbAllocMax ? s16(i + 1) : None;
    }

    // The first kilobyte holds zeros for good.
    const u8 zeros[1024] = {};
    // The table is still empty, so this block gets handle 0 and starts at areaStart. Its handle
    // isn't kept.
    Write(zeros, GetBlockPtr(AllocBlock(sizeof zeros)), sizeof zeros, false);
    return true;
}

// Tests only the upper bound, so callers must rule out negative handles first, as those below do.
bool AramManager_Z::IsUsed(s16 handle) const {
    return CHECK_Z(handle < NbAllocMax && blocks[handle].size > 0, "this auxiliary-RAM block isn't allocated");
}

s16 AramManager_Z::AllocBlock(s32 wanted, s32 owner, s32) {
    if (wanted <= 0 || u32(wanted) > AreaSize || firstFree == None) return None;
    u32 size = AlignUp(u32(wanted), Unit);

    // The first gap that is large enough, between the end of one block and the start of the next.
    s16 before = None, after = firstUsed;
    u32 start = areaStart;
    // Suppose A fills offsets 0 to 1024, B starts at 3072, and 2048 bytes are wanted. The gap
    // before A is 0, the one after it 2048, so the block goes to 1024. The list must stay sorted,
    // or the unsigned difference would wrap and look like a huge gap.
    while ((after == None ? areaEnd : blocks[after].start) - start < size) {
        if (after == None) return None;
        start = blocks[after].start + blocks[after].size;
        before = after;
        after = blocks[after].next;
    }

    s16 handle = firstFree;
    // `next` serves both lists, so the free list must move on before the entry is overwritten.
    firstFree = blocks[handle].next;
    // With NoCopy, DropCopies passes over the block until LockBlockAt notes a frame.
    blocks[handle] = {NoCopy, owner, start, size, before, after};
    (before == None ? firstUsed : blocks[before].next) = handle;
    if (after != None) blocks[after].previous = handle;
    allocated += size;
    return handle;
}

// Freed space needs no merging, since gaps are worked out from the neighbours. The entry goes to
// the head of the free list, so the next allocation reuses this handle.
void AramManager_Z::FreeBlock(s16 handle) {
    if (handle < 0 || !IsUsed(handle)) return;
    Block& block = blocks[handle];
    (block.previous == None ? firstUsed : blocks[block.previous].next) = block.next;
    if (block.next != None) blocks[block.next].previous = block.previous;
    allocated -= block.size;
    block = {};
    block.next = firstFree;
    firstFree = handle;
}

s32 AramManager_Z::GetBlockPtr(s16 handle) { return handle < 0 || !IsUsed(handle) ? -1 : s32(blocks[handle].start); }
s32 AramManager_Z::GetBlockSize(s16 handle) { return handle < 0 || !IsUsed(handle) ? -1 : s32(blocks[handle].size); }

void AramManager_Z::LockBlockAt(s16 handle, s32 frame) {
    if (handle >= 0 && IsUsed(handle)) blocks[handle].lastUse = frame;
}

// Answers a new heap copy, or null for a bad handle or a full heap. The size is the rounded one,
// as Read demands, so the copy may be longer than what was asked of AllocBlock.
u8* AramManager_Z::Get(s16 handle, s32 frame) {
    s32 size = GetBlockSize(handle);
    if (size < 0) return nullptr;
    u8* copy = static_cast<u8*>(Z_Alloc(u32(size), "AramManager_Z::Get", "ARAM_Z", 0, Unit));
    if (!copy) return nullptr;
    Read(copy, GetBlockPtr(handle), u32(size), false);
    LockBlockAt(handle, frame);
    return copy;
}

void AramManager_Z::Read(u8* to, s32 from, u32 size, bool) {
    CHECK_Z(u32(from) % Unit == 0, "AramManager_Z::Read Src not aligned");
    CHECK_Z(size % Unit == 0, "AramManager_Z::Read Size not aligned");
    ARStartDMA(ARDirection::ToMain, to, u32(from), size);
}

void AramManager_Z::Write(const u8* from, s32 to, u32 size, bool) {
    CHECK_Z(u32(to) % Unit == 0, "AramManager_Z::Write Dest not aligned");
    ARStartDMA(ARDirection::ToAuxiliary, const_cast<u8*>(from), u32(to), size);
}

void AramManager_Z::DropCopies(s32 frames) {
    for (s16 i = firstUsed; i != None; i = blocks[i].next) {
        Block& block = blocks[i];
        if (block.owner == NoOwner || block.lastUse == NoCopy) continue;
        // With `frames` 50 at frame 500, a block last used at 450 stays and one from 449 is
        // dropped.
        if (s32(gData.FrameCount) - block.lastUse <= frames) continue;
        auto owner = BaseObject_ZHdl::FromU32(u32(block.owner));
        // If the owner doesn't let go, lastUse stays and the next call tries again.
        if (gData.ClassMgr->RemovedXRamResource(owner, HandleFlag::XRamLoaded)) block.lastUse = NoCopy;
    }
}

// Only the exact start of a block matches, not an address inside it.
s16 AramManager_Z::FindBlock(s32 address) const {
    s16 handle = firstUsed;
    while (handle != None && s32(blocks[handle].start) != address) handle = blocks[handle].next;
    return handle;
}

// A failed allocation comes out as -1, because GetBlockPtr answers that for a negative handle.
s32 AramManager_Alloc(s32 size) { return gData.XRamMgr->GetBlockPtr(gData.XRamMgr->AllocBlock(size)); }

void AramManager_Free(s32 address) {
    auto* manager = static_cast<AramManager_Z*>(gData.XRamMgr);
    s16 block = manager->FindBlock(address);
    if (CHECK_Z(block >= 0, "ARAM Block Not Found : Moved or Released.")) manager->FreeBlock(block);
}
