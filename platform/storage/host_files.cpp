#include "host_files.h"
#include "host_settings.h"

#include <algorithm>
#include <strings.h>
#include <unistd.h>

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

} // namespace

std::optional<fs::path> hostPath(std::string_view name) {
    std::string clean(name);
    std::ranges::replace(clean, '\\', '/');
    if (clean.empty() || clean.front() == '/' || clean.find(':') != std::string::npos) return std::nullopt;

    fs::path path = hostSettings().userFolder;
    for (const fs::path& part : fs::path(clean)) {
        if (part == "..") return std::nullopt;
        if (!part.empty() && part != ".") path = findEntry(path, part);
    }
    if (path == hostSettings().userFolder) return std::nullopt;
    return path;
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
    std::error_code error;
    fs::create_directories(path->parent_path(), error);
    target = *path;
    temporary = *path;
    temporary += ".new";
    file = std::fopen(temporary.c_str(), "wbe");
    failed = false;
    return isOpen();
}

u32 HostFile::read(void* to, u32 size) { return file ? static_cast<u32>(std::fread(to, 1, size, file)) : 0; }

u32 HostFile::write(const void* from, u32 size) {
    const u32 done = file ? static_cast<u32>(std::fwrite(from, 1, size, file)) : 0;
    failed |= done != size;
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
    if (writing) failed |= std::fflush(file) != 0 || fsync(fileno(file)) != 0;
    std::fclose(file);
    file = nullptr;
    if (!writing) return true;

    std::error_code error;
    if (!failed) fs::rename(temporary, target, error);
    const bool kept = !failed && !error;
    if (!kept) fs::remove(temporary, error);
    target.clear();
    return kept;
}
