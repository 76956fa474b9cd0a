/*
 * Turns names into paths below the user folder, and reads and writes files there. hostPath checks
 * a name and matches it to existing entries; both open functions of HostFile go through it.
 * Written bytes go to a temporary file, which close moves over the target only if no write failed,
 * so a failure leaves the old file in place. A non-empty `target` marks a file that is open for
 * writing.
 */
#include "host_files.h"
#include "console_os.h"
#include "host_settings.h"

#include <algorithm>
#include <cerrno>
#include <cstring>
#include <fcntl.h>
#include <strings.h>
#include <unistd.h>
#include <utility>

namespace {

namespace fs = std::filesystem;

/// The entry of a folder with this name in whatever letter case; the name itself when there is none.
fs::path findEntry(const fs::path& folder, const fs::path& name) {
    std::error_code error;
    if (fs::exists(folder / name, error)) return folder / name;
    for (const auto& entry : fs::directory_iterator(folder, error))
        if (strcasecmp(entry.path().filename().c_str(), name.c_str()) == 0) return entry.path();
    return folder / name;
}

/// Whether a folder is really outside of the user folder, because of links.
bool leadsOut(const fs::path& folder) {
    std::error_code error;
    const fs::path user = fs::weakly_canonical(hostSettings().userFolder, error);
    const fs::path inside = fs::weakly_canonical(folder, error).lexically_relative(user);
    // The user folder itself gives "." and passes. A link to a folder beside it gives a path such
    // as "../other".
    return inside.empty() || *inside.begin() == "..";
}

bool refuse(const fs::path& file, const char* why) {
    reportProblem("%s can't be written: %s\n", file.c_str(), why);
    return false;
}

} // namespace

std::optional<fs::path> hostPath(std::string_view name) {
    std::string clean(name);
    std::ranges::replace(clean, '\\', '/');
    if (clean.empty() || clean.front() == '/' || clean.find(':') != std::string::npos) return std::nullopt;

    fs::path path = hostSettings().userFolder;
    // Each part is matched inside the folder found so far: "data\A.TXT" can lead to Data/a.txt.
    // Parts that don't exist keep their spelling, so new files can be named too.
    for (const fs::path& part : fs::path(clean)) {
        if (part == "..") return std::nullopt;
        if (!part.empty() && part != ".") path = findEntry(path, part);
    }
    if (path == hostSettings().userFolder) return std::nullopt;
    return path;
}

std::ifstream openFile(const fs::path& path, std::uintmax_t longest) {
    std::error_code error;
    // If the size can't be read, file_size gives the largest possible value, which is above any
    // smaller limit.
    if (!fs::is_regular_file(path, error) || fs::file_size(path, error) > longest) return {};
    return std::ifstream(path, std::ios::binary);
}

std::FILE* makeFile(const fs::path& path) {
    // Removing the old entry first means that a link is replaced, not followed. O_EXCL then fails
    // if another entry has appeared in between.
    if (std::remove(path.c_str()) != 0 && errno != ENOENT) return nullptr;
    const int handle = open(path.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, 0666);
    return handle < 0 ? nullptr : fdopen(handle, "wb");
}

bool HostFile::openToRead(std::string_view name) {
    close();
    std::error_code error;
    const auto path = hostPath(name);
    if (path && fs::is_regular_file(*path, error)) file = std::fopen(path->c_str(), "rbe");
    return isOpen();
}

bool HostFile::openToWrite(std::string_view name) {
    close();
    const auto path = hostPath(name);
    if (!path) return false;
    // This must come before create_directories, which would follow the link and make folders
    // outside.
    if (leadsOut(path->parent_path())) return refuse(*path, "a link leads out of the user folder");
    std::error_code error;
    fs::create_directories(path->parent_path(), error);
    temporary = *path;
    temporary += ".new";
    file = makeFile(temporary);
    if (!file) return refuse(temporary, std::strerror(errno));
    target = *path;
    problem = 0;
    return true;
}

u32 HostFile::read(void* to, u32 size) { return file ? static_cast<u32>(std::fread(to, 1, size, file)) : 0; }

u32 HostFile::write(const void* from, u32 size) {
    const u32 done = file ? static_cast<u32>(std::fwrite(from, 1, size, file)) : 0;
    // The first problem is kept for the message in close; later writes that succeed don't clear
    // it.
    if (done != size && problem == 0) problem = errno ? errno : EIO;
    return done;
}

s32 HostFile::seek(s32 offset, int origin) {
    if (!file || std::fseek(file, offset, origin) != 0) return -1;
    return static_cast<s32>(std::ftell(file));
}

s32 HostFile::size() {
    if (!file) return 0;
    const long position = std::ftell(file);
    const s32 end = seek(0, SEEK_END);
    std::fseek(file, position, SEEK_SET);
    return end;
}

bool HostFile::close() {
    if (!file) return true;
    const bool writing = !target.empty();
    // The bytes must be on the disk before the rename, or a crash could leave the target's name on
    // incomplete content.
    if (writing && problem == 0 && (std::fflush(file) != 0 || fsync(fileno(file)) != 0)) problem = errno;
    std::fclose(file);
    file = nullptr;
    if (!writing) return true;

    const fs::path written = std::exchange(target, {});
    if (problem == 0 && std::rename(temporary.c_str(), written.c_str()) == 0) return true;
    if (problem == 0) problem = errno;
    std::remove(temporary.c_str());
    return refuse(written, std::strerror(problem));
}
