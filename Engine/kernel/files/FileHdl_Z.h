/// An open file, on the disc or in the host's write folder. It remembers what went wrong, for the disc error screen.
#pragma once

#include "NumberTypes.h"

class HostFile;
struct DVDFileInfo;

/// What went wrong when a file was opened or read. The values from DiscNone to DiscFatal are faults of the disc or its
/// drive.
enum FileError_Z : u32 {
    DiscOk = 0,
    FileFailed = 1, ///< the fault is with the file; for example, it is missing
    DiscNone = 2,   ///< no disc in the drive
    DiscWrong = 3,
    DiscRetry = 4,
    DiscCoverOpen = 5,
    DiscFatal = 6
};

namespace FileMode {
enum : u32 {
    Read = 1,
    Write = 2,
    FromHost = 0x40, ///< reads only from the write folder, never from the disc
    Unbuffered = 0x80
};
}

enum class SeekFrom : u32 { Start = 0, Current = 1, End = 2 };

class FileHdl_Z {
public:
    FileHdl_Z() = default;
    ~FileHdl_Z() { Close(); }
    FileHdl_Z(const FileHdl_Z&) = delete;
    FileHdl_Z& operator=(const FileHdl_Z&) = delete;

    /// Opens a file to read or to write it (FileMode). Files are always written to the host's write folder.
    bool Open(const char* name, u32 mode);
    /// False when the written data couldn't be saved.
    bool Close();
    bool IsOpened() const { return isOnDisc || hostFile != nullptr; }
    /// Answers how many bytes were read, fewer at the end of the file; -1 after an error.
    s32 Read(void* buffer, s32 size);
    /// Answers how many bytes were written.
    s32 Write(const void* buffer, s32 size);
    /// The new position, or -1.
    s32 Seek(s32 offset, SeekFrom origin);
    s32 GetSize();
    /// Why the last Open or Read failed.
    FileError_Z GetError() const { return error; }

    static bool DoFileExists(const char* name);
    /// Tries to read a file that every disc has. DiscOk when the disc can be read.
    static FileError_Z CheckDisk();
    /// Writes the file's name to `out` as the disc has it: in upper case and with slashes. True when the file is only
    /// looked for on the disc; false when it is looked for in the write folder first.
    static bool GetRealFileName(const char* name, char* out, u32 capacity);

private:
    DVDFileInfo& DiscFile();

    alignas(8) u8 discFile[48] = {}; ///< the disc library's record of this file
    bool isOnDisc = false;
    s32 position = 0; ///< the read position in a file on the disc
    HostFile* hostFile = nullptr;
    FileError_Z error = DiscOk;
};
