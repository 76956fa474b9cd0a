/// An open file of the disc, or of the host's write folder. What goes wrong is kept as a state for the disc error
/// screen.
#pragma once

#include "NumberTypes.h"

class HostFile;
struct DVDFileInfo;

/// Why the disc can't be read.
enum DiscState_Z : u32 {
    DiscOk = 0,
    DiscFailed = 1, ///< no such file; nothing is wrong with the disc
    DiscNone = 2,
    DiscWrong = 3,
    DiscRetry = 4,
    DiscCoverOpen = 5,
    DiscFatal = 6
};

namespace FileMode {
enum : u32 {
    Read = 1,
    Write = 2,
    FromHost = 0x40, ///< reads what was written, and never the disc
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

    /// Writing always goes to the host's write folder.
    bool Open(const char* name, u32 mode);
    /// False when what was written could not be kept.
    bool Close();
    bool IsOpened() const { return isOnDisc || hostFile != nullptr; }
    /// The bytes read, fewer at the end of the file; -1 when the disc can't be read.
    s32 Read(void* buffer, s32 size);
    /// The bytes written.
    s32 Write(const void* buffer, s32 size);
    /// The new position, or -1.
    s32 Seek(s32 offset, SeekFrom origin);
    s32 GetSize();
    /// Why the last Open or Read failed.
    DiscState_Z GetError() const { return error; }

    static bool DoFileExists(const char* name);
    /// Reads a known file: DiscOk once the disc is readable again.
    static DiscState_Z CheckDisk();
    /// True when the name comes from the disc; `out` gets it with slashes, in upper case.
    static bool GetRealFileName(const char* name, char* out, u32 capacity);

private:
    DVDFileInfo& DiscFile();

    alignas(8) u8 discFile[48] = {}; ///< the disc library's record
    bool isOnDisc = false;
    s32 position = 0; ///< on the disc
    HostFile* hostFile = nullptr;
    DiscState_Z error = DiscOk;
};
