#include "card_folder.h"
#include "console_os.h"
#include "host_files.h"

#include <algorithm>
#include <bit>
#include <cerrno>
#include <charconv>
#include <cstring>
#include <fcntl.h>
#include <map>
#include <optional>
#include <sstream>
#include <sys/file.h>
#include <unistd.h>

namespace {

namespace fs = std::filesystem;

constexpr char CardText[] = "card.txt", BytesEnding[] = ".save", StatusEnding[] = ".status", NewEnding[] = ".new";
constexpr u32 UsualSectorSize = 8192, LargestSize = 16 << 20, UsualSize = LargestSize;
constexpr u32 LongestText = 64 << 10; ///< of card.txt and .status files, which have about 100 bytes
constexpr size_t GameCodeLength = 4, MakerCodeLength = 2, NameStart = GameCodeLength + MakerCodeLength + 1;

/// The two host files that hold one file of the card, and the new versions that will replace them.
///
/// A store writes newBytes, then newStatus, and renames them in the same order. If it is cut short, the files that are
/// left tell how far it got:
/// - newStatus alone: newBytes has already become `bytes`, so newStatus must still become `status`.
/// - newBytes, with or without newStatus: nothing has been renamed, and both are dropped.
struct HostFiles {
    explicit HostFiles(const fs::path& stem)
        : bytes(stem.native() + BytesEnding), status(stem.native() + StatusEnding),
          newBytes(bytes.native() + NewEnding), newStatus(status.native() + NewEnding) {}

    bool isStatusLate() const {
        // Only a regular file counts. A link to one isn't ours.
        std::error_code error;
        return fs::symlink_status(newStatus, error).type() == fs::file_type::regular &&
               fs::symlink_status(newBytes, error).type() == fs::file_type::not_found;
    }
    /// Finishes or undoes a store that was cut short.
    bool tidy() const {
        if (isStatusLate()) return std::rename(newStatus.c_str(), status.c_str()) == 0;
        return erase(newStatus) && erase(newBytes);
    }
    static bool erase(const fs::path& file) { return std::remove(file.c_str()) == 0 || errno == ENOENT; }

    fs::path bytes, status, newBytes, newStatus;
};

/// The name of the host files for a file of the card, without the extension. Characters that aren't safe in a file name
/// become %XX.
std::string stemOf(const CardStatus& file) {
    std::string stem = std::string(file.gameCode) + file.makerCode + '-';
    for (const char c : std::string_view(file.name)) {
        char code[4];
        std::snprintf(code, sizeof code, "%%%02X", u8(c));
        stem += c >= ' ' && c <= '~' && !std::strchr("/\\%", c) ? std::string(1, c) : code;
    }
    return stem;
}

std::optional<CardStatus> fileOfStem(const std::string& stem) {
    if (stem.size() <= NameStart) return std::nullopt;
    CardStatus file;
    stem.copy(file.gameCode, GameCodeLength);
    stem.copy(file.makerCode, MakerCodeLength, GameCodeLength);
    for (size_t from = NameStart, to = 0; from < stem.size() && to < CardMaxName; ++from, ++to) {
        u8 c = u8(stem[from]);
        if (c == '%' && from + 2 < stem.size()) {
            std::from_chars(&stem[from + 1], &stem[from + 3], c, 16);
            from += 2;
        }
        file.name[to] = char(c);
    }
    return stemOf(file) == stem ? std::optional(file) : std::nullopt;
}

std::vector<CardStatus> listFiles(const fs::path& folder) {
    std::map<std::string, CardStatus> sorted;
    std::error_code error;
    for (fs::directory_iterator entry(folder, error); !error && entry != fs::end(entry); entry.increment(error)) {
        const std::string stem = entry->path().stem();
        std::optional<CardStatus> file = fileOfStem(stem);
        std::error_code notAFile;
        const std::uintmax_t length = entry->file_size(notAFile);
        if (!file || notAFile || entry->path().extension() != BytesEnding) continue;
        file->length = u32(std::min<std::uintmax_t>(length, LargestSize));
        file->changed = entry->last_write_time(notAFile).time_since_epoch().count();
        sorted[stem] = *file;
    }
    std::vector<CardStatus> files;
    for (const auto& [stem, file] : sorted) files.push_back(file);
    return files;
}

/// Reads a value from a line that begins with the wanted name.
template <class T>
bool readLine(std::istream& text, std::string_view wanted, T& value) {
    std::string name;
    return text >> name >> value && name == wanted;
}

CardPictures readStatus(const HostFiles& host) {
    std::ifstream text = openFile(host.isStatusLate() ? host.newStatus : host.status, LongestText);
    CardPictures pictures;
    u16 banner = 0;
    if (readLine(text, "comment-address", pictures.commentAddress) &&
        readLine(text, "icon-address", pictures.iconAddress) && readLine(text, "banner-format", banner) &&
        readLine(text, "icon-formats", pictures.iconFormats) && readLine(text, "icon-speeds", pictures.iconSpeeds)) {
        pictures.bannerFormat = u8(banner);
        return pictures;
    }
    return {};
}

std::string statusText(const CardPictures& pictures) {
    std::ostringstream text;
    text << "comment-address " << pictures.commentAddress << "\nicon-address " << pictures.iconAddress
         << "\nbanner-format " << u32(pictures.bannerFormat) << "\nicon-formats " << pictures.iconFormats
         << "\nicon-speeds " << pictures.iconSpeeds << '\n';
    return text.str();
}

/// Writes a file, and returns when the bytes are on the host's disk.
bool writeThrough(const fs::path& path, const void* bytes, size_t size) {
    std::FILE* file = makeFile(path);
    if (!file) return false;
    const bool written =
        std::fwrite(bytes, 1, size, file) == size && std::fflush(file) == 0 && fsync(fileno(file)) == 0;
    return std::fclose(file) == 0 && written;
}

bool writeThrough(const fs::path& path, const std::string& text) {
    return writeThrough(path, text.data(), text.size());
}

/// Locks a folder as long as this object exists, so that several programs may share a card.
class Locked {
public:
    Locked(const fs::path& folder, int how) : handle(open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)) {
        // Wait for two seconds at most: the program that holds the lock may have been stopped. The pause is in
        // microseconds.
        constexpr int Tries = 2000, Pause = 1000;
        for (int i = 0; i < Tries && (isRefused = flock(handle, how | LOCK_NB) != 0 && errno == EWOULDBLOCK); ++i)
            usleep(Pause);
        if (isRefused) errno = EBUSY;
    }
    ~Locked() {
        if (handle >= 0) close(handle);
    }
    Locked(const Locked&) = delete;
    explicit operator bool() const { return !isRefused; }
    void keepRenames() const { fsync(handle); }

private:
    int handle;
    bool isRefused = false;
};

/// Reports that a file of the card, or its folder, can't be written; errno says why.
CardResult cantWrite(const fs::path& what) {
    const int reason = errno;
    reportProblem("On the memory card, %s can't be written: %s\n", what.c_str(), std::strerror(reason));
    const bool hasNoRoom = reason == ENOSPC || reason == EDQUOT || reason == EFBIG;
    return hasNoRoom ? CardResult::NoSpace : CardResult::IoError;
}

bool makeFolder(const fs::path& folder) {
    std::error_code error;
    fs::create_directories(folder, error);
    errno = error.value();
    return !error;
}

} // namespace

bool CardFolder::canBeRead() const { return access(path.c_str(), R_OK | X_OK) == 0 || errno != EACCES; }

bool CardFolder::scan() {
    sectorSize = UsualSectorSize;
    size = UsualSize;
    files.clear();
    if (std::ifstream text = openFile(path / CardText, LongestText); text.is_open()) {
        std::string condition;
        if (!readLine(text, "sector-size", sectorSize) || !readLine(text, "size", size) ||
            !readLine(text, "condition", condition) || condition != "good" || !std::has_single_bit(sectorSize) ||
            sectorSize > size || size > LargestSize)
            return false;
    }
    const Locked card(path, LOCK_SH);
    files = listFiles(path);
    for (CardStatus& file : files) file.pictures = readStatus(HostFiles(path / stemOf(file)));
    return files.size() <= CardMaxFiles;
}

bool CardFolder::read(const CardStatus& file, std::span<u8> bytes) const {
    const fs::path name = HostFiles(path / stemOf(file)).bytes;
    if (openFile(name).read(reinterpret_cast<char*>(bytes.data()), std::ssize(bytes))) return true;
    reportProblem("The save %s can't be read\n", name.c_str());
    return false;
}

CardResult CardFolder::store(const CardStatus& file, std::span<const u8> bytes) const {
    const HostFiles host(path / stemOf(file));
    if (!makeFolder(path)) return cantWrite(path);
    const Locked card(path, LOCK_EX);
    const bool stored = card && host.tidy() && writeThrough(host.newBytes, bytes.data(), bytes.size()) &&
                        writeThrough(host.newStatus, statusText(file.pictures)) &&
                        std::rename(host.newBytes.c_str(), host.bytes.c_str()) == 0;
    const CardResult result = stored ? CardResult::Ready : cantWrite(host.bytes);
    if (card) host.tidy();
    card.keepRenames();
    return result;
}

CardResult CardFolder::remove(const CardStatus& file) const {
    const HostFiles host(path / stemOf(file));
    const Locked card(path, LOCK_EX);
    const bool removed = card && host.tidy() && HostFiles::erase(host.bytes) && HostFiles::erase(host.status);
    return removed ? CardResult::Ready : cantWrite(host.bytes);
}

CardResult CardFolder::format() const {
    for (const CardStatus& file : listFiles(path))
        if (const CardResult result = remove(file); result != CardResult::Ready) return result;
    const std::string text =
        "sector-size " + std::to_string(UsualSectorSize) + "\nsize " + std::to_string(UsualSize) + "\ncondition good\n";
    const fs::path file = path / CardText, newFile = file.native() + NewEnding;
    const bool made =
        makeFolder(path) && writeThrough(newFile, text) && std::rename(newFile.c_str(), file.c_str()) == 0;
    return made ? CardResult::Ready : cantWrite(file);
}
