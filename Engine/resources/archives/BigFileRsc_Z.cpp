/*
 * Checks archive headers, splits a block into its resources, and finishes loaded resources in
 * passes. Read takes one resource apart without copying: `links` and `data` point into the block,
 * so the block's memory must stay until both have been used.
 */
#include "BigFileRsc_Z.h"
#include "ClassManager_Z.h"
#include "Globals_Z.h"
#include "Log_Z.h"
#include "NameText_Z.h"

const char* CheckBigFileHeader(const u8* sector, u32 size) {
    if (size < BigFileSector || !sector[0]) return "BigFile not found..";
    // The comparison includes the terminating zero, so a longer text that merely begins the same
    // is refused too.
    const bool isOurs = std::memcmp(sector, BigFileVersion, sizeof BigFileVersion) == 0;
    return isOurs ? nullptr : "Wrong version of BigFile.. Rebuild them";
}

u8* AllocBigFileBuffer(u32 size) {
    constexpr u32 Align = 128;
    return static_cast<u8*>(Z_AllocEnd(size, Align));
}

/// Size of links and data after the header, size of the links, size of the data when unpacked, a flag for packed data,
/// class, name; the links; the data.
bool BigFileRsc_Z::Read(DataReader_Z& block) {
    const u32 size = block.U32(), linkSize = block.U32();
    dataSize = block.U32();
    packed = block.U32() != 0;
    source.className = block.Name();
    source.resource = block.Name();
    object = {};
    // Taking the whole resource out before the checks leaves `block` at the next one, even when
    // this one is refused.
    const u8* stored = block.View(size);
    if (!stored) return false;
    const char* wrong = nullptr;
    if (source.className.IsNull() || source.resource.IsNull()) wrong = "it has no name or no class";
    // The first test keeps `size - linkSize` from wrapping below 0. With a size of 100 and 40
    // bytes of links, unpacked data may have at most 60 bytes.
    if (linkSize > size || (!packed && dataSize > size - linkSize)) wrong = "its sizes don't fit";
    if (wrong) {
        Refuse(wrong);
        return false;
    }
    links = DataReader_Z(stored, linkSize, &source);
    data = stored + linkSize;
    storedSize = size - linkSize;
    return true;
}

void BigFileRsc_Z::Refuse(const char* why) const {
    LogLine("%s: resource %s of class %s is left out: %s", source.file, NameText(source.resource),
            NameText(source.className), why);
}

static constexpr void (BaseObject_Z::*Passes[])() = {&BaseObject_Z::EndLoad, &BaseObject_Z::AfterEndLoad,
                                                     &BaseObject_Z::LoadDone};

void LoadedResources_Z::BeginPasses() {
    pass = 0;
    left = resources.GetSize();
}

bool LoadedResources_Z::RunPasses(f32 budget) {
    const f32 start = GetAbsoluteTime();
    // The time is tested only after a resource, so each call makes progress even with a budget of
    // 0.
    do {
        if (left == 0) break;
        // Takes the pointer from the record: resolving the handle would load data that isn't needed yet.
        const HandleRec_Z* record = gData.ClassMgr->RecordOf(resources[--left]);
        if (record) (record->ObjPtr->*Passes[pass])();
    } while (SecondsBetween(start, GetAbsoluteTime()) < budget);
    if (left > 0) return false;
    // A call ends at most one pass, so even an empty list takes three calls.
    left = resources.GetSize();
    return ++pass == s32(std::size(Passes));
}

void LoadedResources_Z::MarkHandles() const {
    for (const BaseObject_ZHdl& resource : resources) gData.ClassMgr->MarkHandles(resource);
}
