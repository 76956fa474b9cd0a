/// The files of the host that discs and scripts can name. All of them are in the user folder of the settings.
/// Absolute names, drive letters and ".." are refused, and for writing also links that lead out of the folder. So a
/// disc or a script can't write anywhere else.
#pragma once

#include "NumberTypes.h"
#include <cstdio>
#include <filesystem>
#include <fstream>
#include <optional>
#include <string_view>

/// The path of a name in the user folder; empty when the name would lead out of it. Backslashes count as slashes, and
/// an existing file is found in any letter case.
std::optional<std::filesystem::path> hostPath(std::string_view name);

/// Opens a file to read. The stream is closed if the path isn't a regular file: reading a pipe could wait for ever. The
/// same is true for a file of more than `longest` bytes. Give this limit if the file's words are read whole, because
/// somebody may have made a file that is a single word of gigabytes.
std::ifstream openFile(const std::filesystem::path& path, std::uintmax_t longest = UINTMAX_MAX);

/// Makes a new, empty file to write. Whatever had its name is removed first, so nothing is written through a link or
/// into a pipe. Null when the file can't be made, for example because a folder with files has that name; errno says
/// why.
std::FILE* makeFile(const std::filesystem::path& path);

/// An open file. A written file replaces the old one of its name only when it is closed and complete. So a full disk or
/// a crash leaves the old file as it was.
class HostFile {
public:
    HostFile() = default;
    HostFile(const HostFile&) = delete;
    HostFile& operator=(const HostFile&) = delete;
    ~HostFile() { close(); }

    bool openToRead(std::string_view name);
    bool openToWrite(std::string_view name);
    bool isOpen() const { return file != nullptr; }

    /// These answer how many bytes were read or written.
    u32 read(void* to, u32 size);
    u32 write(const void* from, u32 size);
    /// `origin` is as in fseek. Answers the new position, or -1.
    s32 seek(s32 offset, int origin);
    s32 size();

    /// False when a written file couldn't be kept; the log says why.
    bool close();

private:
    std::FILE* file = nullptr;
    std::filesystem::path target; ///< empty while reading
    std::filesystem::path temporary;
    int problem = 0; ///< errno of the first write that failed
};
