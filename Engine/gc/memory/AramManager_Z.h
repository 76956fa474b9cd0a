/// Keeps data in the console's auxiliary RAM, to save main memory. Sounds are played directly from there. A mesh or an
/// animation is copied to main memory when it is used; a copy that isn't used for some frames is dropped.
/// Blocks never overlap and never move. Each transfer is done when its call returns.
#pragma once

#include "ARamXAllocator_Z.h"
#include "XRamManager_Z.h"

class AramManager_Z final : public XRamManager_Z {
public:
    static constexpr s32 NbAllocMax = 1024;
    /// The last free blocks are left for sounds, speech and music, which can only be played from here. A mesh or an
    /// animation that finds no block stays in main memory.
    static constexpr s32 NbForSounds = NbAllocMax / 4;
    static constexpr u32 AreaSize = 0xF00000; // bytes
    static constexpr u32 Unit = 32;           ///< sizes and addresses are multiples of it

    bool Init() override;
    void Update() override { DropCopies(10); }
    void Minimize() override { DropCopies(1); }
    s32 GetMemAllocated() override { return s32(blocks.GetAllocated()); }

    s16 AllocBlock(s32 size, s32 owner = NoOwner) override;
    s32 GetBlockPtr(s16 handle) override;
    s32 GetBlockSize(s16 handle) override;
    void FreeBlock(s16 handle) override;
    void LockBlockAt(s16 handle, s32 frame) override;
    u8* Get(s16 handle, s32 frame) override;
    void Read(u8* to, s32 from, u32 size) override;
    void Write(const u8* from, s32 to, u32 size) override;

private:
    static constexpr s32 NoOwner = -1;
    static constexpr s32 NoCopy = -1;

    /// What a block holds.
    struct Content {
        s32 owner = NoOwner;  ///< handle of the resource that is copied back from it, or NoOwner
        s32 lastUse = NoCopy; ///< the frame in which the copy in main memory was last used
    };

    /// Drops the copies that were last used more than `frames` frames ago.
    void DropCopies(s32 frames);

    ARamXAllocator_Z<NbAllocMax, Unit, AreaSize> blocks;
    Content contents[NbAllocMax];
    u32 areaStart = 0;
};
