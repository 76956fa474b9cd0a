/*
 * Wraps the requests to the file service in a status that can be polled: Open and Process start a
 * request, and Opened and Readed end it with its result.
 */
#include "GCStream_Z.h"
#include "BigFileRsc_Z.h"
#include "Globals_Z.h"
#include <algorithm>

bool GCStream_Z::Open(const char* path) {
    if (!gData.StreamMgr->Open(path, this)) return false;
    status = Running;
    return true;
}

// Rounds up: 5000 bytes take 3 sectors.
u32 GCStream_Z::GetNbSectors() const { return (size + BigFileSector - 1) / BigFileSector; }

bool GCStream_Z::Process(void* buffer, u32 sector, u32 count) {
    read = 0;
    // Answers true although nothing is read, because false would mean "try again later". The user
    // sees the failure through IsFailed.
    if (sector >= GetNbSectors()) {
        status = Failed;
        return true;
    }
    count = std::min(count, GetNbSectors() - sector);
    if (!gData.StreamMgr->Read(buffer, s32(sector * BigFileSector), s32(count * BigFileSector), this)) return false;
    status = Running;
    return true;
}

void GCStream_Z::Close() {
    if (IsRequesting() && gData.StreamMgr) gData.StreamMgr->Close(this, true);
    status = Idle;
}

void GCStream_Z::Opened(s32 error, s32 fileSize) {
    status = error ? Failed : Idle;
    size = error ? 0 : u32(fileSize);
}

void GCStream_Z::Readed(s32 error, s32 bytes, s32) {
    status = error ? Failed : Idle;
    read = error ? 0 : u32(bytes);
}
