/// The store beside main memory, in blocks. This one holds nothing; a console with auxiliary RAM brings its own.
#pragma once

#include "Memory_Z.h"

class XRamManager_Z : public HeapObject_Z {
public:
    virtual ~XRamManager_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    /// Drops main-RAM copies that were not used for some frames.
    virtual void Update() {}
    virtual void Minimize() {}
    virtual s32 GetMemAllocated() { return 0; }

    /// A block's number, or -1 when nothing fits. `owner`: the raw handle whose data it holds, -1 for none.
    virtual s16 AllocBlock(s32, s32 owner = -1) { return -1; }
    /// The block's address in the store, -1 for no block.
    virtual s32 GetBlockPtr(s16) { return -1; }
    virtual s32 GetBlockSize(s16) { return -1; }
    virtual void FreeBlock(s16) {}
    /// The block's copy is in use at that frame.
    virtual void LockBlockAt(s16, s32 frame) {}
    /// A copy of the block in main memory, or null; give it back with EndGet.
    virtual u8* Get(s16, s32 frame) { return nullptr; }
    virtual void EndGet(u8* copy) { Z_Free(copy); }
    virtual void Read(u8* to, s32 from, u32 size) {}
    virtual void Write(const u8* from, s32 to, u32 size) {}
};
