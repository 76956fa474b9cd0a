/// The disc drive. The disc is a folder of the host; letter case in its names never matters.
///
/// - Normally, a read is done when its call returns. With setDriveDelay, the drive still answers Busy for some time
///   afterwards.
/// - During a fault, a read hangs: nothing is copied yet. Once the fault is gone, the next DVDGetCommandStatus for the
///   file completes the read. Closing the file, or starting another read from it, cancels the read that hangs.
/// - Any thread may use the drive, but a DVDFileInfo belongs to one thread at a time.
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
    u32 readyAt = 0; ///< the retrace at which the read is done
    bool mustRetry = false;
};

/// Says what is wrong with a text file in the top folder of the disc, such as "is missing". Null when the file can be
/// read and has any text in it. This function doesn't need the index (DVDInit), which may take long to make for a
/// folder that isn't a disc.
const char* findTopTextProblem(const char* name);
/// Makes the index of the disc folder. Files that are added to the folder later aren't found.
void DVDInit();

/// The number of a file, or -1 when the disc doesn't have it. Slashes and backslashes both work; ".." can't leave the
/// disc.
s32 DVDConvertPathToEntrynum(const char* path);
bool DVDFastOpen(s32 entry, DVDFileInfo* file);
void DVDClose(DVDFileInfo* file);

/// Reads any number of bytes from any offset. Bytes after the end of the file are zero. False when all of them would be
/// after the end, or when the drive refuses the read.
bool DVDReadAsyncPrio(DVDFileInfo* file, void* buffer, u32 length, u32 offset, s32 priority);

/// The drive's fault or, if it has none, the state of the file's last read. If the file couldn't be opened because the
/// whole disc folder is away, the answer is NoDisc.
DriveStatus DVDGetCommandStatus(DVDFileInfo* file);

struct DVDDiskID {
    char gameCode[5];
    char makerCode[3];
};
const DVDDiskID& DVDGetCurrentDiskID();

// ---- What a test can do to the drive

/// Sets a fault: NoDisc, CoverOpen, WrongDisc or Fatal. It lasts until Ready is set. Ready also ends what the functions
/// below have set.
void setDriveFault(DriveStatus fault);
/// The next `count` reads end with Retry.
void failNextReads(u32 count);
/// The next `count` reads aren't accepted at all.
void refuseNextReads(u32 count);
/// Makes the drive slow: each megabyte takes this many retraces. A smaller read takes less, but at least one retrace.
void setDriveDelay(u32 retracesPerMegabyte);
