/// Files of the host that the program may write: all of them lie below the user folder of the settings.
/// Absolute names, drive letters and ".." are refused, and links that lead out of it when they would be written to, so
/// no name from a disc or a script reaches anything else.
#pragma once

#include "NumberTypes.h"
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string_view>

/// Where a name lies in the user folder, or nothing when it would lead out of it. Backslashes count as slashes, and a
/// file that exists is found whatever its letter case.
std::optional<std::filesystem::path> hostPath(std::string_view name);

/// To read; closed for what is no file, as reading a pipe would wait for ever.
std::ifstream openFile(const std::filesystem::path& path);

/// A new and empty file to write, in the place of whatever had its name. That may have been a link, a second name of
/// another file or a pipe: only the name is gone, and nothing is written through it. Null when it can't be made, as
/// where a folder with something in it stands; errno says why.
std::FILE* makeFile(const std::filesystem::path& path);

/// One open file. A written file replaces the old one of its name when it is closed, and only when all of it was
/// written: a full disk or a crash leaves the old one as it was.
class HostFile {
public:
    HostFile() = default;
    HostFile(const HostFile&) = delete;
    HostFile& operator=(const HostFile&) = delete;
    ~HostFile() { close(); }

    bool openToRead(std::string_view name);
    bool openToWrite(std::string_view name);
    bool isOpen() const { return file != nullptr; }

    /// The bytes moved.
    u32 read(void* to, u32 size);
    u32 write(const void* from, u32 size);
    /// Origin as in fseek. The new position, or -1.
    s32 seek(s32 offset, int origin);
    s32 size();

    /// False, and a line in the log, when what was written could not be kept.
    bool close();

private:
    std::FILE* file = nullptr;
    std::filesystem::path target; ///< empty while reading
    std::filesystem::path temporary;
    int problem = 0; ///< errno of the first write that failed
};
