/// The interface to auxiliary RAM, which is divided into blocks. This base class is for a console that has none: it
/// never allocates a block. AramManager_Z manages real auxiliary RAM.
#pragma once

#include "Memory_Z.h"

class XRamManager_Z : public HeapObject_Z {
public:
    virtual ~XRamManager_Z() = default;
    virtual bool Init() { return true; }
    virtual void Shut() {}
    /// Frees main RAM: drops the copies of those blocks that haven't been used for some frames.
    virtual void Update() {}
    virtual void Minimize() {}
    virtual s32 GetMemAllocated() { return 0; }

    /// Allocates a block. Answers its number, or -1 when it doesn't fit. `owner`: the raw handle of the object that
    /// is loaded from the block when it is needed; -1 for none.
    virtual s16 AllocBlock(s32, s32 owner = -1) { return -1; }
    /// The block's address in auxiliary RAM; -1 when there is no such block.
    virtual s32 GetBlockPtr(s16) { return -1; }
    virtual s32 GetBlockSize(s16) { return -1; }
    virtual void FreeBlock(s16) {}
    /// Notes that the copy of the block in main RAM is used in this frame.
    virtual void LockBlockAt(s16, s32 frame) {}
    /// Copies the block to main memory. Answers the copy, or null when there is no room; give it back with EndGet.
    virtual u8* Get(s16, s32 frame) { return nullptr; }
    virtual void EndGet(u8* copy) { Z_Free(copy); }
    virtual void Read(u8* to, s32 from, u32 size) {}
    virtual void Write(const u8* from, s32 to, u32 size) {}
};
