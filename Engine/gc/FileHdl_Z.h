/// An open file of the disc, or of the host's write folder. What goes wrong is kept as a state for the disc error
/// screen.
#pragma once

#include "NumberTypes.h"

/// Why the disc can't be read.
enum DiscState_Z : u32 {
    DiscOk = 0,
    DiscFailed = 1, ///< no such file, or a refused command
    DiscNone = 2,
    DiscWrong = 3,
    DiscRetry = 4,
    DiscCoverOpen = 5,
    DiscFatal = 6
};

namespace FileMode {
enum : u32 { Read = 1, Write = 2, Unbuffered = 0x80 };
}

class FileHdl_Z {
public:
    FileHdl_Z() = default;
    ~FileHdl_Z() { Close(); }
    FileHdl_Z(const FileHdl_Z&) = delete;
    FileHdl_Z& operator=(const FileHdl_Z&) = delete;

    /// Writing always goes to the host's write folder.
    bool Open(const char* name, u32 mode);
    bool Close();
    bool IsOpened() const { return discEntry != -1 || hostFile != nullptr; }
    /// The bytes read, fewer at the end of the file; -1 when the disc can't be read.
    s32 Read(void* buffer, s32 size);
    s32 Write(const void* buffer, s32 size);
    /// The new position, or -1. On the disc the offset counts from the start, whatever the origin.
    s32 Seek(s32 offset, s32 origin);
    s32 GetSize();
    DiscState_Z GetError() const { return error; }
    void SetError(DiscState_Z state) { error = state; }

    static bool DoFileExists(const char* name);
    static bool DoFolderExists(const char*) { return true; }
    static s32 GetFileDate(const char*) { return -1; }
    static void SetFileDate(const char*, s32) {}
    /// Reads a known file: DiscOk once the disc is readable again.
    static DiscState_Z CheckDisk();

private:
    /// True when the name comes from the disc; `out` gets it with slashes, in upper case.
    static bool GetRealFileName(const char* name, char* out, u32 capacity);
    bool WaitIO();

    alignas(8) u8 discFile[64] = {}; ///< the disc library's record
    s32 position = 0;
    s32 discEntry = -1;
    void* hostFile = nullptr;
    DiscState_Z error = DiscOk;
};
