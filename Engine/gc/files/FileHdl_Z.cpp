/*
 * Opens, reads, writes and seeks one file, which lies either on the host or on the disc.
 * GetRealFileName tidies the name and tells where to look first; Open then sets hostFile or
 * isOnDisc, and the other methods choose their way by these two. A disc read is started as a
 * command and waited for, and the drive's status becomes a FileError_Z. CheckDisk tests the drive
 * with a file record of its own.
 */
#include "FileHdl_Z.h"
#include "Globals_Z.h"
#include "String_Z.h"
#include "disc.h"
#include "host_files.h"
#include "worker_threads.h"

#include <algorithm>
#include <string_view>

namespace {

// The drive serves a lower number first, so a check goes ahead of waiting file reads.
constexpr s32 FilePriority = 2;
constexpr s32 CheckPriority = 0;

/// How often CheckDisk tries to read before it gives up and answers DiscRetry.
constexpr s32 CheckAttempts = 5;

// Busy and Waiting would come out as DiscOk here, so the caller must filter them first, as
// WaitForCommand does.
FileError_Z StateOf(DriveStatus status) {
    switch (status) {
    case DriveStatus::Fatal: return DiscFatal;
    case DriveStatus::NoDisc: return DiscNone;
    case DriveStatus::CoverOpen: return DiscCoverOpen;
    case DriveStatus::WrongDisc: return DiscWrong;
    case DriveStatus::Retry: return DiscRetry;
    default: return DiscOk;
    }
}

FileError_Z WaitForCommand(DVDFileInfo& file) {
    while (true) {
        const DriveStatus status = DVDGetCommandStatus(&file);
        if (status != DriveStatus::Busy && status != DriveStatus::Waiting) return StateOf(status);
        OSYieldThread();
    }
}

// Expects an upper-case name, because the endings are compared exactly. With FilesFromDisc set,
// only scripts can come from the host, and only if ScriptsFromHost is set too.
bool IsFromHost(std::string_view name) {
    if (gData.HasGameFlag(GameFlag::FilesFromDisc))
        return gData.HasGameFlag(GameFlag::ScriptsFromHost) && name.ends_with(".TSC");
    constexpr std::string_view Developed[] = {".TSC", ".H", ".REV", ".GC"};
    return std::ranges::any_of(Developed, [name](std::string_view ending) { return name.ends_with(ending); });
}

} // namespace

DVDFileInfo& FileHdl_Z::DiscFile() {
    // The record lives in the raw bytes of discFile. The build stops if it outgrows them or needs
    // a stricter alignment than 8.
    static_assert(sizeof(DVDFileInfo) <= sizeof discFile && alignof(DVDFileInfo) <= 8);
    return *std::launder(reinterpret_cast<DVDFileInfo*>(discFile));
}

bool FileHdl_Z::GetRealFileName(const char* name, char* out, u32 capacity) {
    CopyText(out, capacity, name);
    std::replace(out, out + std::strlen(out), '\\', '/');
    // Must come before IsFromHost. "Data\a.tsc" becomes "DATA/A.TSC", which then matches ".TSC".
    UpperCase(out);
    return !IsFromHost(out);
}

bool FileHdl_Z::Open(const char* name, u32 mode) {
    Close();
    error = DiscOk;
    char realName[512];
    // GetRealFileName has to stand first: behind a false condition it would be skipped, and
    // realName would stay unfilled.
    const bool fromDisc = GetRealFileName(name, realName, sizeof realName) && !(mode & FileMode::FromHost);
    if (mode & FileMode::Write) {
        hostFile = new HostFile;
        if (hostFile->openToWrite(realName)) return true;
        Close();
        error = FileFailed;
        return false;
    }
    if (!(mode & FileMode::Read)) return false;

    // A developer's file in the user folder hides the one on the disc.
    if (!fromDisc) {
        hostFile = new HostFile;
        if (hostFile->openToRead(realName)) return true;
        // Drops the unopened host file. Otherwise hostFile would stay set, and the later calls
        // would go to it instead of the disc.
        Close();
    }
    if (mode & FileMode::FromHost) {
        error = FileFailed;
        return false;
    }
    DVDFileInfo& file = DiscFile();
    // Clears what an earlier file left behind, since WaitForCommand reads this record even when
    // the open fails.
    file = {};
    isOnDisc = DVDFastOpen(DVDConvertPathToEntrynum(realName), &file);
    if (isOnDisc) return true;
    // If the drive has a fault, report that instead of a missing file.
    error = WaitForCommand(file);
    if (error == DiscOk) error = FileFailed;
    return false;
}

// With nothing open, this only resets the fields and answers true, so Open can call it first. It
// leaves error alone. False means that the host file's own close failed.
bool FileHdl_Z::Close() {
    bool kept = true;
    if (isOnDisc) DVDClose(&DiscFile());
    if (hostFile) {
        kept = hostFile->close();
        delete hostFile;
    }
    isOnDisc = false;
    hostFile = nullptr;
    position = 0;
    return kept;
}

s32 FileHdl_Z::Read(void* buffer, s32 size) {
    error = IsOpened() ? DiscOk : FileFailed;
    if (error != DiscOk) return -1;
    if (size <= 0) return 0;
    if (hostFile) return s32(hostFile->read(buffer, u32(size)));

    // Cuts the read at the end of the file: with 100 bytes and position 90, a request for 32 reads
    // 10. At or past the end, the answer is 0 and not an error.
    const s32 length = std::min(size, GetSize() - position);
    if (length <= 0) return 0;
    const bool accepted = DVDReadAsyncPrio(&DiscFile(), buffer, u32(length), u32(position), FilePriority);
    error = accepted ? WaitForCommand(DiscFile()) : DiscRetry;
    if (error != DiscOk) return -1;
    // Moves only after a successful read, so a failed one can be repeated from the same place.
    position += length;
    return length;
}

s32 FileHdl_Z::Write(const void* buffer, s32 size) {
    return hostFile && size > 0 ? s32(hostFile->write(buffer, u32(size))) : 0;
}

s32 FileHdl_Z::Seek(s32 offset, SeekFrom origin) {
    if (hostFile) return hostFile->seek(offset, s32(origin));
    const s64 from = origin == SeekFrom::Start ? 0 : origin == SeekFrom::Current ? position : GetSize();
    // Added up in 64 bits, so that a large offset can't overflow before the range check. A target
    // past the end is accepted, and Read then answers 0.
    const s64 target = from + offset;
    if (!isOnDisc || target < 0 || target > 0x7FFFFFFF) return -1;
    position = s32(target);
    return position;
}

s32 FileHdl_Z::GetSize() {
    if (hostFile) return hostFile->size();
    return isOnDisc ? s32(DiscFile().length) : 0;
}

bool FileHdl_Z::DoFileExists(const char* name) {
    char realName[512];
    const bool fromDisc = GetRealFileName(name, realName, sizeof realName);
    return (!fromDisc && HostFile().openToRead(realName)) || DVDConvertPathToEntrynum(realName) != -1;
}

FileError_Z FileHdl_Z::CheckDisk() {
    // These are static because the drive completes an interrupted read when the disc is back. The next call of
    // CheckDisk then asks for the result, and doesn't start another read.
    static constinit DVDFileInfo file;
    static constinit u8 bytes[32] = {};
    static constinit bool isChecking = false;

    for (s32 attempt = 0; attempt < CheckAttempts; ++attempt) {
        if (!isChecking) {
            // Every disc of this program has the start-up script.
            if (!DVDFastOpen(DVDConvertPathToEntrynum("USER.TSC"), &file)) return DiscWrong;
            isChecking = DVDReadAsyncPrio(&file, bytes, sizeof bytes, 0, CheckPriority);
            // A read that the drive doesn't accept uses up one of the five attempts.
            if (!isChecking) continue;
        }
        const FileError_Z state = WaitForCommand(file);
        if (state == DiscOk) DVDClose(&file);
        // After DiscRetry the next attempt starts a new read. After states such as DiscNone or
        // DiscCoverOpen the flag stays set, because that read is still under way.
        if (state == DiscOk || state == DiscRetry) isChecking = false;
        if (state != DiscRetry) return state;
    }
    return DiscRetry;
}
