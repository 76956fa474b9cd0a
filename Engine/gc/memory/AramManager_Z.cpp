/*
 * Hands out blocks of auxiliary RAM and moves bytes in and out of them by DMA. A handle indexes
 * both the allocator's records and `contents`, so a block's owner and last use are found with it.
 * Get and LockBlockAt stamp a block with a frame, and DropCopies compares that stamp with the
 * frame counter.
 */
#include "AramManager_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "auxiliary_ram.h"

bool AramManager_Z::Init() {
    CHECK_Z(areaStart == 0, "ARamXAllocator_Z already initialised");
    areaStart = ARGetBaseAddress();
    blocks.Reset();

    // The area begins with a kilobyte of zeros, in front of all other blocks. Nothing in this program reads it.
    const u8 zeros[1024] = {};
    Write(zeros, GetBlockPtr(AllocBlock(sizeof zeros)), sizeof zeros);
    return true;
}

s16 AramManager_Z::AllocBlock(s32 size, s32 owner) {
    s32 nbFree = NbAllocMax;
    for (s16 i = blocks.First(); i >= 0; i = blocks.Next(i)) --nbFree;
    // With 1024 blocks and 256 kept back, a block with an owner is refused once 768 are in use.
    if (owner != NoOwner && nbFree <= NbForSounds) return -1;
    const s16 handle = blocks.Alloc(size);
    // Handles are reused, so the stamp of an earlier block must not survive here.
    if (handle >= 0) contents[handle] = {.owner = owner};
    return handle;
}

void AramManager_Z::FreeBlock(s16 handle) { blocks.Free(handle); }
s32 AramManager_Z::GetBlockPtr(s16 handle) {
    return blocks.IsUsed(handle) ? s32(areaStart + blocks.GetStart(handle)) : -1;
}
s32 AramManager_Z::GetBlockSize(s16 handle) { return blocks.IsUsed(handle) ? s32(blocks.GetSize(handle)) : -1; }

void AramManager_Z::LockBlockAt(s16 handle, s32 frame) {
    if (blocks.IsUsed(handle)) contents[handle].lastUse = frame;
}

u8* AramManager_Z::Get(s16 handle, s32 frame) {
    s32 size = GetBlockSize(handle);
    if (size < 0) return nullptr;
    // The allocator has rounded the size up to whole units, so Read accepts it.
    u8* copy = static_cast<u8*>(Z_Alloc(u32(size), "AramManager_Z::Get", Unit));
    if (!copy) return nullptr;
    Read(copy, GetBlockPtr(handle), u32(size));
    LockBlockAt(handle, frame);
    return copy;
}

void AramManager_Z::Read(u8* to, s32 from, u32 size) {
    CHECK_Z(u32(from) % Unit == 0, "AramManager_Z::Read Src not aligned");
    CHECK_Z(size % Unit == 0, "AramManager_Z::Read Size not aligned");
    ARStartDMA(ARDirection::ToMain, to, u32(from), size);
}

void AramManager_Z::Write(const u8* from, s32 to, u32 size) {
    CHECK_Z(u32(to) % Unit == 0, "AramManager_Z::Write Dest not aligned");
    ARStartDMA(ARDirection::ToAuxiliary, const_cast<u8*>(from), u32(to), size);
}

void AramManager_Z::DropCopies(s32 frames) {
    for (s16 i = blocks.First(); i >= 0; i = blocks.Next(i)) {
        Content& block = contents[i];
        if (block.owner == NoOwner || block.lastUse == NoCopy) continue;
        // With 10 frames, a copy last used in frame 100 is kept in frame 110 and is up for removal
        // from frame 111.
        if (s32(gData.FrameCount) - block.lastUse <= frames) continue;
        auto owner = BaseObject_ZHdl::FromU32(u32(block.owner));
        // A refusal leaves the stamp as it is, so the next call asks again.
        if (gData.ClassMgr->RemovedXRamResource(owner, HandleFlag::XRamLoaded)) block.lastUse = NoCopy;
    }
}
