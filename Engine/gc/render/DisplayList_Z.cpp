/*
 * Owns a block of commands that is either loaded or recorded, and replays it. How it got there
 * decides how Call treats the vertices: a loaded list may keep its converted vertices, a recorded
 * one has them converted at each call. Whatever replaces the commands first releases the kept
 * vertices, which belong to the old ones.
 */
#include "DisplayList_Z.h"
#include "DataReader_Z.h"
#include "Numbers_Z.h"

DisplayList_Z& DisplayList_Z::operator=(DisplayList_Z&& other) noexcept {
    std::swap(data, other.data);
    std::swap(size, other.size);
    std::swap(used, other.used);
    std::swap(life, other.life);
    std::swap(kept, other.kept);
    return *this;
}

DisplayList_Z::~DisplayList_Z() { Z_Free(data); }

void DisplayList_Z::Load(DataReader_Z& in) {
    const u32 size = in.U32();
    const u32 length = in.U32();
    const u8* bytes = in.View(size);
    if (!bytes || !SetSize(size)) return;
    if (size > 0) std::memcpy(data, bytes, size);
    if (length > size) in.Fail("more commands than storage");
    // A length of 96 with 64 bytes of storage fails the load, and is cut to 64 so that Call can't
    // run past the block.
    used = Min(length, size);
    life = Life::Lasting;
}

bool DisplayList_Z::SetSize(u32 newSize) {
    kept.Release();
    used = 0;
    if (newSize == size) return true;
    Z_Free(data);
    data = newSize > 0 ? static_cast<u8*>(Z_Alloc(newSize)) : nullptr;
    size = data ? newSize : 0;
    return size == newSize;
}

void DisplayList_Z::BeginRecord() {
    kept.Release();
    beginList({data, size});
}

void DisplayList_Z::EndRecord() {
    used = endList();
    life = Life::Fleeting;
}

void DisplayList_Z::Call() {
    if (life == Life::Bent) return callBentList({data, used}, kept);
    callList({data, used}, life == Life::Lasting ? &kept : nullptr);
}
