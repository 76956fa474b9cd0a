/// The disc drive. The disc is a folder of the host; letter case in its names never matters.
///
/// A read is done when its call returns, but the drive says so only when it is ready: a delay keeps it busy, a fault
/// leaves the read hanging until the fault is gone and the read's own status is asked, or until its file is closed or
/// read again. Any thread may use the drive; a file record belongs to one thread at a time.
#pragma once

#include "NumberTypes.h"
#include <filesystem>

enum class DriveStatus : s32 {
    Fatal = -1,
    Ready = 0,
    Busy = 1,
    Waiting = 2,
    NoDisc = 4,
    CoverOpen = 5,
    WrongDisc = 6,
    Retry = 11, ///< the disc could not be read this time
};

/// An open file and its last command. Plain data: it may be copied while no command runs.
struct DVDFileInfo {
    s32 entry = -1;
    u32 length = 0;
    void* buffer = nullptr; ///< not null while a read hangs
    u32 readOffset = 0, readLength = 0;
    u32 readyAt = 0; ///< retrace
    bool mustRetry = false;
};

/// What is wrong with a text directly in the disc folder: "is missing"; null when it holds something. It needs no
/// index: to make one of a wrong folder may take long.
const char* findTopTextProblem(const char* name);
/// The index of the disc folder is made here; files that appear later are not on the disc.
void DVDInit();

/// The number of a file, or -1 when the disc does not hold it. Slashes or backslashes; ".." stays inside the disc.
s32 DVDConvertPathToEntrynum(const char* path);
bool DVDFastOpen(s32 entry, DVDFileInfo* file);
void DVDClose(DVDFileInfo* file);

/// Any offset and length will do. Bytes past the end of the file are zero; false when the whole read lies there.
bool DVDReadAsyncPrio(DVDFileInfo* file, void* buffer, u32 length, u32 offset, s32 priority);

DriveStatus DVDGetCommandStatus(DVDFileInfo* file);

struct DVDDiskID {
    char gameCode[5];
    char makerCode[3];
};
const DVDDiskID& DVDGetCurrentDiskID();

// ---- What a test can do to the drive

/// NoDisc, CoverOpen, WrongDisc or Fatal hold until Ready is set, which also ends everything below.
void setDriveFault(DriveStatus fault);
/// The next reads, so many, end with Retry.
void failNextReads(u32 count);
/// So many next reads are not accepted at all.
void refuseNextReads(u32 count);
/// Makes the drive slow: each megabyte takes so many retraces, and a smaller read its share, at least one.
void setDriveDelay(u32 retracesPerMegabyte);
