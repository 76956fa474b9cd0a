#include "disc.h"
#include "clock.h"
#include "console_os.h"
#include "event_log.h"
#include "host_files.h"
#include "host_settings.h"

#include <algorithm>
#include <cstring>
#include <deque>
#include <fcntl.h>
#include <map>
#include <mutex>
#include <string>
#include <unistd.h>
#include <vector>

namespace {

namespace fs = std::filesystem;

constexpr u32 Megabyte = 1u << 20;
constexpr u32 MostEntries = 20'000; ///< files and folders

struct Drive {
    std::mutex lock;

    std::vector<fs::path> files; ///< by entry number
    std::map<std::string, s32, std::less<>> entries;

    DriveStatus fault = DriveStatus::Ready;
    u32 failingReads = 0;
    u32 refusedReads = 0;
    u32 delay = 0; ///< retraces per megabyte
};

Drive& drive() {
    static Drive drive;
    return drive;
}

/// The name as it is in the index: upper case, single slashes, no "." and no "..".
std::string indexName(std::string_view path) {
    std::vector<std::string> folders;
    std::string word;
    for (size_t i = 0; i <= path.size(); ++i) {
        const char c = i < path.size() ? path[i] : '/';
        if (c != '/' && c != '\\') {
            word += c >= 'a' && c <= 'z' ? static_cast<char>(c - 'a' + 'A') : c;
            continue;
        }
        if (word == "..") {
            if (!folders.empty()) folders.pop_back();
        } else if (!word.empty() && word != ".") {
            folders.push_back(word);
        }
        word.clear();
    }
    std::string name;
    for (const std::string& folder : folders) name += (name.empty() ? "" : "/") + folder;
    return name;
}

/// Whether a link leads to one of the folders above it. Following it would never end.
bool leadsBack(const fs::path& link) {
    std::error_code error;
    const fs::path target = fs::canonical(link, error);
    for (fs::path folder = link.parent_path(); folder.has_relative_path(); folder = folder.parent_path())
        if (std::ranges::mismatch(target, fs::canonical(folder, error)).in1 == target.end()) return true;
    return false;
}

/// Whether a folder is hidden: its name begins with a dot. The index leaves such folders out, because tools keep their
/// own files there, sometimes thousands.
bool isHidden(const fs::path& folder) { return folder.filename().native().starts_with('.'); }

/// Whether the disc folder is gone, as after its USB stick was pulled out. Where a drive was mounted, an empty folder
/// may remain.
bool isFolderAway() {
    std::error_code error;
    return fs::is_empty(hostSettings().disc, error) || error;
}

void fetch(const Drive& drive, const DVDFileInfo& file) {
    u8* to = static_cast<u8*>(file.buffer);
    u32 done = 0;
    const int host = open(drive.files[file.entry].c_str(), O_RDONLY | O_CLOEXEC);
    while (host >= 0 && done < file.readLength) {
        const ssize_t got = pread(host, to + done, file.readLength - done, off_t{file.readOffset} + done);
        if (got <= 0) break;
        done += static_cast<u32>(got);
    }
    if (host >= 0) close(host);
    std::memset(to + done, 0, file.readLength - done);
}

/// Reads the bytes at once, and sets `readyAt`: until that retrace, the file's status is Busy.
void complete(const Drive& drive, DVDFileInfo& file) {
    fetch(drive, file);
    file.buffer = nullptr;
    file.readyAt = retraceCount();
    if (drive.delay == 0) return;
    const u64 duration = (u64{drive.delay} * file.readLength + Megabyte - 1) / Megabyte;
    file.readyAt += static_cast<u32>(std::max<u64>(duration, 1));
    expectAt(file.readyAt);
}

/// Forgets the file's command, so that a read that hangs can't write any more.
void drop(DVDFileInfo& file) {
    file.buffer = nullptr;
    file.readyAt = 0;
    file.mustRetry = false;
}

} // namespace

const char* findTopTextProblem(const char* name) {
    std::error_code error;
    for (fs::directory_iterator file(hostSettings().disc, error); !error && file != fs::directory_iterator();
         file.increment(error))
        if (indexName(file->path().filename().native()) == indexName(name)) {
            std::ifstream text = openFile(file->path());
            return !text.is_open() ? "can't be read" : (text >> std::ws).eof() ? "is empty" : nullptr;
        }
    return "is missing";
}

void DVDInit() {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    d.files.clear();
    d.entries.clear();

    // Search the upper folders first, and stop after MostEntries files and folders: with folders that link to each
    // other, the search would find the same files again and again.
    const fs::path& folder = hostSettings().disc;
    u32 left = MostEntries;
    std::error_code error;
    for (std::deque<fs::path> folders = {folder}; !folders.empty() && left > 0; folders.pop_front()) {
        for (fs::directory_iterator file(folders.front(), error);
             !error && file != fs::directory_iterator() && left > 0; file.increment(error), --left) {
            std::error_code dangling;
            if (file->is_regular_file(dangling))
                d.files.push_back(file->path());
            else if (file->is_directory(dangling) && !isHidden(file->path()) &&
                     !(file->is_symlink(dangling) && leadsBack(file->path())))
                folders.push_back(file->path());
        }
        if (error) reportProblem("Disc folder %s: %s\n", folders.front().c_str(), error.message().c_str());
    }
    if (left == 0) reportProblem("Disc folder %s: only the nearest %u files count\n", folder.c_str(), MostEntries);

    std::ranges::sort(d.files); // so that each file has the same number on every machine
    for (size_t i = 0; i < d.files.size(); ++i) {
        const std::string name = indexName(d.files[i].lexically_relative(folder).native());
        if (!d.entries.emplace(name, static_cast<s32>(i)).second)
            reportProblem("Disc: %s differs from another file only in letter case and is left out\n",
                          d.files[i].c_str());
    }
}

s32 DVDConvertPathToEntrynum(const char* path) {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    const auto found = d.entries.find(indexName(path));
    if (found != d.entries.end()) return found->second;
    logEvent(LogKind::Files, "missing %s", path);
    return -1;
}

bool DVDFastOpen(s32 entry, DVDFileInfo* file) {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    *file = {};
    if (entry < 0 || static_cast<size_t>(entry) >= d.files.size()) return false;

    std::error_code error;
    const auto length = fs::file_size(d.files[entry], error);
    if (error || length > 0x7FFFFFFF) return false;
    file->entry = entry;
    file->length = static_cast<u32>(length);
    logEvent(LogKind::Files, "open %s", d.files[entry].lexically_relative(hostSettings().disc).c_str());
    return true;
}

void DVDClose(DVDFileInfo* file) { *file = {}; }

bool DVDReadAsyncPrio(DVDFileInfo* file, void* buffer, u32 length, u32 offset, s32 priority) {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    drop(*file);
    if (file->entry < 0 || (offset >= file->length && length > 0)) return false;
    if (d.refusedReads > 0) {
        --d.refusedReads;
        return false;
    }

    file->buffer = buffer;
    file->readOffset = offset;
    file->readLength = length;
    if (d.fault != DriveStatus::Ready) return true; // the read hangs
    if (d.failingReads > 0) {
        --d.failingReads;
        file->buffer = nullptr;
        file->mustRetry = true;
    } else {
        complete(d, *file);
    }
    return true;
}

DriveStatus DVDGetCommandStatus(DVDFileInfo* file) {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    if (d.fault != DriveStatus::Ready) return d.fault;
    if (file->entry < 0 && isFolderAway()) return DriveStatus::NoDisc;
    if (file->mustRetry) return DriveStatus::Retry;
    if (file->buffer) complete(d, *file);
    return retraceCount() < file->readyAt ? DriveStatus::Busy : DriveStatus::Ready;
}

const DVDDiskID& DVDGetCurrentDiskID() {
    static constexpr DVDDiskID Id = {"NIBA", "00"};
    return Id;
}

void setDriveFault(DriveStatus fault) {
    Drive& d = drive();
    std::lock_guard guard(d.lock);
    d.fault = fault;
    if (fault == DriveStatus::Ready) d.failingReads = d.refusedReads = d.delay = 0;
}

void failNextReads(u32 count) {
    std::lock_guard guard(drive().lock);
    drive().failingReads = count;
}

void refuseNextReads(u32 count) {
    std::lock_guard guard(drive().lock);
    drive().refusedReads = count;
}

void setDriveDelay(u32 retracesPerMegabyte) {
    std::lock_guard guard(drive().lock);
    drive().delay = retracesPerMegabyte;
}
